-- What there is to do beside the quests. Injected: bar.
local stages, treasures = Orvex.ResLevelData.Instance, Orvex.TreasureMgr.Instance
local entries = {
    {icon = 'gate', text = 10450, panel = 'DungeonPanel'},
    {icon = 'steps', text = 10451, panel = 'UIResLevel',
     hasNews = function() return stages.IsInit and stages:MainRedMark() end},
    {icon = 'arena', text = 10452, panel = 'UIArena'},
    {icon = 'scroll', text = 10453, panel = 'UITongJi'},
    {icon = 'chest', text = 10436, panel = 'UIZhenBaoGe',
     hasNews = function()
         for map in pairs(t_zhenbaoMap) do
             if treasures:IsHaveSubmitItem(map) then return true end
         end
         return false
     end},
}

function OnShow()
    Panel.Fill(bar, entries, function(button, entry)
        Panel.Part(button, 'RedMark'):SetActive(entry.hasNews ~= nil and entry.hasNews())
    end)
end

function Awake()
    Panel.Fill(bar, entries, function(button, entry)
        button.name = entry.panel
        Panel.Icon(button, 'Icon', 'Common:' .. entry.icon)
        Panel.Text(button, 'Label', Common.GetDoc(entry.text))
        Panel.Click(button, nil, function() Panel.Open(entry.panel) end)
    end)
    for _, event in ipairs {'RESLEVEL_INIT', 'RESLEVEL_REFRESH', 'RESLEVEL_SWEEP', 'RESLEVEL_END', 'PLAYER_LV',
                            'CC_ZhenBaoGeUpdate', 'BAG_INFO', 'BAG_ITEM_ADD', 'BAG_ITEM_DEL'} do
        Panel.Hear(self, 'GE_' .. event, OnShow)
    end
end
