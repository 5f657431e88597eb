-- What the client asks the scripts for: texts, messages to the player, and what stands in for a missing model.
Common = {}

Common.language = Orvex.CommonSetting.Instance:GetStringValue('Language') or 'English'
local texts = require('Lua/Text/' .. Common.language)
local separator = Orvex.LocalizeDocument.PARAM_SP_CHAR

-- The text with that number, and a list of values for {0}, {1} ...
function Common.Phrase(id, values)
    return ((texts[id] or '#' .. id):gsub('{(%d+)}', function(index) return values[index + 1] end))
end

-- The same with values joined by "&", as native code has them. Players' names may have an "&" of their own: they want
-- a list.
function Common.GetDoc(id, param)
    if param == nil or param == '' then return texts[id] or '#' .. id end
    local values = {}
    for value in (param .. separator):gmatch('(.-)' .. separator) do values[#values + 1] = value end
    return Common.Phrase(id, values)
end

-- `call` gets what the event carries, for as long as the program runs. A panel hears by `Panel.Hear`.
function Common.Hear(event, call)
    Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent[event], function(_, parameter) call(parameter) end, false)
end

-- `fields` are those of the parameter; without them the event carries nothing.
function Common.Raise(event, fields)
    local manager, id = Orvex.CoreEntry.gEventMgr, Orvex.GameEvent[event]
    if not fields then return manager:TriggerEvent(id) end
    local parameter = Orvex.EventParameter.Get()
    for name, value in pairs(fields) do parameter[name] = value end
    manager:TriggerEvent(id, parameter)
end

-- The power in a fight, as it is shown: 12,345,678.
function Common.PowerToText(power)
    local digits = ('%.0f'):format(power):reverse():gsub('%d%d%d', '%0,'):reverse()
    return (digits:gsub('^(-?),', '%1'))
end

-- One line that goes away by itself; a new one takes its place. No panel: it stays when others come.
local tip
function Common.ShowTips(message)
    if tip then tip.Close() end
    local asset = Orvex.CoreEntry.gResLoader:LoadResource('UI/Prefabs/Common/TipLine')
    tip = SceneObject.Instantiate(asset):GetComponent('Orvex.LuaBehaviour'):GetEnvTable()
    tip.Open(message)
    Panel.OnTip()
end
Common.ShowNotice = Common.ShowTips

-- A question in the dialog "UICommonTk"; a new one takes its place. Without a text for cancelling there is one button.
function Common.ShowTipDlg(title, text, onOk, onCancel, okText, cancelText)
    Panel.Open('UICommonTk').Ask(title, text, {text = okText, call = onOk}, {text = cancelText, call = onCancel})
end

function Common.ShowTipSinginDlg(title, text, onOk) Common.ShowTipDlg(title, text, onOk, nil, Common.GetDoc(2), '') end

-- How far the player is with what it gathers, `time` in milliseconds. `onDone` is called, too, when it breaks off.
function Common.ShowSliderProgress(title, time, onDone)
    local bar = SceneObject.Instantiate(Orvex.CoreEntry.gResLoader:LoadResource('UI/Prefabs/Common/Progress'))
    bar:SurviveSceneLoads()  -- or `onDone` would never come
    Panel.Text(bar, 'View/Title', title)
    Panel.Part(bar, 'View'):GetComponent('Orvex.CommonProgress'):SetInfo(time)
    local gathering, left = 16, time / 1000
    local function Look()
        left = left - 0.1
        if left > 0 and Orvex.NPCTools.PlayerState == gathering then return Tween.Wait(0.1):OnDone(Look) end
        SceneObject.Destroy(bar)
        if onDone then onDone() end
    end
    Tween.Wait(0.1):OnDone(Look)
end

function Common.TipHeroModelShow() Common.ShowTips(Common.GetDoc(1518)) end
function Common.ReconnectSwitchLine()
    Account.SendReceipts()
    Common.ShowTips(Common.GetDoc(1105))
    -- What the server tells of these only adds to what is known.
    Orvex.PlayerData.Instance.EquipMgr.mEquipAttinfo = {}
    Orvex.PlayerData.Instance.MailDataMgr:ReSet()
    ModelManager:InitPlayerData()  -- answers may have been lost, too
    Quests.OnLinkBack()
    Trials.OnLinkBack()
    Community.OnLinkBack()
end
function Common.ShowAssetLoadInfo(path) Common.ShowTips(Common.GetDoc(1106, path)) end

-- For what lacks its own model: 1 player, 2 follower, 3 pet, 4 monster, 5 villager, 6 thing to collect, 7 cart,
-- 8 patrol, 9 weapon, 10 wings, 11 mount.
local defaultModels = {[1] = 101, [2] = 171, [3] = 205, [4] = 201, [5] = 301, [6] = 401, [7] = 501, [8] = 301,
                       [9] = 151, [10] = 161, [11] = 501}
local firstOfJob = {[1] = 100, [9] = 150}

function Common.GetDefaultModelId(actorType, param)
    local job = firstOfJob[actorType] and math.tointeger(param) or 0
    if job > 0 and t_model[firstOfJob[actorType] + job] then return firstOfJob[actorType] + job end
    return defaultModels[actorType] or 0
end

function Common.GetDefaultModelPath(actorType)
    if actorType == 9 then return 'Models/Trap' end  -- here it is a trap
    local model = t_model[Common.GetDefaultModelId(actorType, 0)]
    return model and model.skl
end

function Common.CanCollectByNumLimit(collectionServerId) return true end
function Common.GetDebugTraceback() return debug.traceback() end
function Common.GetMateName() return nil end

function Common.GetLuaGameEventName(eventId) return 'event ' .. eventId end
