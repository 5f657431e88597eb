-- The role grows, rides, dresses, and takes what has no panel through request and answer.
local core = Orvex.CoreEntry
local role = Orvex.PlayerData.Instance
local function Player() return core.gActorMgr.MainPlayer end

-- Asks, and waits for what the answer makes true.
local function Ask(what, request, isDone)
    if isDone() then Show.Log(what .. ' was so before') end
    request()
    return Show.WaitFor(what, isDone, 10)
end
local function Picture(name, after)
    Show.Wait(after or 1)
    Show.Picture('build/play/role_' .. name .. '.png')
end

Show.WaitFor('the player', function() return Player() ~= nil and not Orvex.MapMgr.Instance.IsLoading end, 90)
core.gAutoAIMgr.IsSuspend = true
Show.Wait(2)
Show.Log(('%s, level %d, %d gold, power %d'):format(role.Name, role.BaseAttr.Level, role.UnbindGold,
         role.BaseAttr.Power))

Show.Order('me earn 0 500')

local panels = Orvex.MainPanelMgr.Instance
local function Look(name, path)
    panels:Open('UIMain')
    Show.Tap('UIMain', 'FunctionBar/Menu')
    Show.Tap('UIMain', 'FunctionBar/FunctionBarHolder/' .. path)
    Picture(name)
end

-- Gems, pills, magic key.
Ask('a slot for gems', function() role.StoneData.ReqSlotOpen(3) end, function() return role.StoneData:IsOpen(3) end)
local pills = role.mPerfusionMgr:GetEnumTypeValue(1)
Ask('a pill', function() role.mPerfusionMgr.SendUseAttrDanRequest(1) end,
    function() return role.mPerfusionMgr:GetEnumTypeValue(1) > pills end)
local keys = role.MagicKeyDataMgr
local stars = keys:GetMasterMagicKeyStar()
local guid = next(keys.mMagicKeyInfo)
Ask('a star of the ' .. keys:GetMagickeyName(keys:GetMasterMagicKey(), stars),
    function() Orvex.NetLogicGame.Instance:SendMagkicKeyStarLevelUp(guid) end,
    function() return keys:GetMasterMagicKeyStar() > stars end)

-- A robe from the role's panel, and a special weapon.
Picture('plain')
Look('panel', 'UIRole')
Show.Tap('UIRole', 'Frame/Tabs/Clothes')
Ask('a robe', function() Show.Tap('UIRole', 'Frame/List/Viewport/Content/1') end,
    function() return role.FashionDress == 2 end)
Picture('clothes')
Ask('what lies below it', function() Show.Tap('UIRole', 'Frame/List/Viewport/Content/2') end,
    function() return role.FashionState == 1 end)
Picture('hidden')

-- A step on each way that gold pays.
Look('growth', 'UIGrowth')
for way, name in ipairs {'the rank', 'a special weapon', 'a cape', 'inner power'} do
    Show.Tap('UIGrowth', 'Frame/List/Viewport/Content/' .. way)
    Picture('growth' .. way)
    if way > 1 then
        local attack, defence = role.BaseAttr.Attack, role.BaseAttr.Defence
        Ask(name, function() Show.Tap('UIGrowth', 'Frame/Main') end,
            function() return role.BaseAttr.Attack + role.BaseAttr.Defence > attack + defence end)
    end
end
panels:Open('UIMain')
Picture('dressed')

-- A seal for the sword's set; the sword is shown to others, who see it as it is.
local bag, pieces = ModelManager.BagDataModel, Orvex.EquipDataMgr
local sword = bag:GetItemInfo(1, 0)
Show.Order('me give 1006')
Show.WaitFor('a seal', function() return bag:GetItemNumber(0, 1006) > 0 end, 10)
Ask('the set', function()
    for slot = 0, 39 do
        local item = bag:GetItemInfo(0, slot)
        if item and item.ID == 1006 then return pieces.Send_CS_EquipGroup(sword.UID, item.UID) end
    end
end, function() return bag:GetEquipCurGroupNum(1) == 1 end)
Look('bag', 'Bag')
Look('forge', 'UIForge')
Ask('a stronger slot', function() Show.Tap('UIForge', 'Frame/Smelt') end,
    function() return pieces.Instance:GetEquipPosInfo(0).level == 1 end)
Ask('a level of the set', function() Show.Tap('UIForge', 'Frame/Raise') end,
    function() return pieces.Instance:EquipAttrInfo(sword.UID).group2Level == 1 end)
panels:Open('UIMain')
local said
Common.Hear('GE_CHAT_MESSAGE', function() said = role.ChatData:GetAllMessages(0)[1] end)
role.ChatData:SendChatMessageRequest(Orvex.ChatChannel.CHAT_CHANNEL_WORLD, 0, 'Look: <1-0>')
Show.WaitFor('the link', function() return said and said.Text:find('param=2,') end, 10)
Chat.Follow(said.Text:match('param=(2,[^>]+)'))
Picture('link')
panels:Close('UIItemTip')

-- Wolves until the next level, which opens the mounts. The magic key helps.
local helped = 0
Common.Hear('GE_UseMagicKeySkill', function() helped = helped + 1 end)
Show.Order('me place 74 58')
Show.Wait(1)
core.gAutoAIMgr.IsSuspend = false
core.gAutoAIMgr.AutoFight = true
Show.WaitFor('level 2', function() return role.BaseAttr.Level >= 2 end, 180)
Show.WaitFor('the first task of the day', function() return Growth.HasReward() end, 60)
core.gAutoAIMgr.AutoFight = false
core.gAutoAIMgr.IsSuspend = true
Look('tasks', 'UIGrowth')
Show.Tap('UIGrowth', 'Frame/List/Viewport/Content/1')
Ask('a higher rank', function() Show.Tap('UIGrowth', 'Frame/Main') end,
    function() return role.mTitleMgr.info.id == 2 end)
Show.Log(role.mTitleMgr:GetCurLordText(2, true))
Ask('its reward', function() Show.Tap('UIGrowth', 'Frame/View/Tasks/Viewport/Content/1') end,
    function() return role.mTitleMgr:IsRewardGet(1) end)
panels:Open('UIMain')
Show.Log(('%d gold now; the magic key has helped %d times'):format(role.UnbindGold, helped))
Show.WaitFor('the mounts', function() return role.FuncData:IsFunctionOpen(3) and role.RideData.Stage == 1 end, 10)
Show.Order('me place 48 48')
Show.Wait(2)
Ask('the ride', function() role.RideData:SendChangeRideStateRequest(1) end,
    function() return role.RideData.RideState == 1 and Player().IsRiding end)
Picture('riding')
Orvex.SkillCastMgr.Instance:CastSkill(1002)
Show.WaitFor('its end by a skill', function() return role.RideData.RideState == 0 and not Player().IsRiding end, 10)
Picture('on_foot')

-- Somebody else, where one can fight.
Travel.To(1002)
Show.WaitFor('the other map', function()
    return Orvex.MapMgr.Instance.EnterMapId == 1002 and not Orvex.MapMgr.Instance.IsLoading
end, 60)
local other = Orvex.OtherPlayerData.Instance
local stranger
Show.WaitFor('a traveller', function()
    for _, actor in ipairs(core.gActorMgr:GetAllPlayerActors()) do
        if actor ~= Player() and actor.ServerID > 500000 then stranger = actor end
    end
    return stranger ~= nil
end, 60)
Ask('what ' .. stranger.mBaseAttr.Name .. ' wears',
    function() Panel.Open('UIOtherPlayer').ShowPlayer(stranger.ServerID) end,
    function() return other:GetEquipID(2) > 0 end)
Picture('other')
Show.Log(t_equip[other:GetEquipID(2)].name)
-- Travellers never fight with players: a rival does.
Show.Order('rival player 1')
local rival
Show.WaitFor('a rival', function()
    for _, actor in ipairs(core.gActorMgr:GetAllPlayerActors()) do
        if actor.mBaseAttr.Name == 'Ren' then rival = actor end
    end
    return rival ~= nil
end)
Look('rules', 'UIRole')
Show.Tap('UIRole', 'Frame/Tabs/Fights')
Show.Log(role:IsCanAttack(rival) and 'could be attacked in peace' or 'is safe in peace')
Ask('another PK rule', function() Show.Tap('UIRole', 'Frame/List/Viewport/Content/6') end,
    function() return role.CurPKMode == 6 end)
Picture('at_war')
Show.Log(role:IsCanAttack(rival) and 'can be attacked now' or 'is still safe')
Show.Log('the end')
