-- The panels of the interface. `type`: 1 one at a time, 2 a dialog over it. Those of a lower `enumLayerType` are in
-- front. `fullview`: nothing of the world is seen behind it.
t_MainPanelUI = {
    [1] = {id = 1, panelName = 'NPCCommonTkPanel', type = 1, prefabPath = 'UI/Prefabs/NPC/NPCCommonTkPanel',
           enumLayerType = 3},
    [2] = {id = 2, panelName = 'UIResDownload', type = 2, prefabPath = 'UI/Prefabs/Common/UIResDownload',
           enumLayerType = 2},
    [3] = {id = 3, panelName = 'UIWeiManEffect', type = 2, fullview = true,
           prefabPath = 'UI/Prefabs/Common/UIWeiManEffect', enumLayerType = 1},
    [4] = {id = 4, panelName = 'UIMain', type = 1, prefabPath = 'UI/Prefabs/FieldHud', enumLayerType = 9},
    [5] = {id = 5, panelName = 'LoginPanel', type = 1, prefabPath = 'UI/Prefabs/LoginPanel', enumLayerType = 9},
    [6] = {id = 6, panelName = 'PanelLoadingWindow', type = 1, fullview = true,
           prefabPath = 'UI/Prefabs/LoadingScreen', enumLayerType = 1},
    [7] = {id = 7, panelName = 'UIRoleSelect', type = 1, prefabPath = 'UI/Prefabs/LoginPanel', enumLayerType = 9},
    [8] = {id = 8, panelName = 'MainScreen', type = 1, prefabPath = 'UI/Prefabs/UIMain', enumLayerType = 9},
    [9] = {id = 9, panelName = 'UIBag', type = 1, prefabPath = 'UI/Prefabs/Bag', enumLayerType = 4},
    [10] = {id = 10, panelName = 'UISkill', type = 1, prefabPath = 'UI/Prefabs/Skills', enumLayerType = 4},
    [41] = {id = 41, panelName = 'UIGM', type = 2, prefabPath = 'UI/Prefabs/GM', enumLayerType = 3},
    [42] = {id = 42, panelName = 'UIRule', type = 2, prefabPath = 'UI/Prefabs/Rule', enumLayerType = 3},
}
