-- The role's magic keys, which it makes and polishes. Injected: list, picture, page, money, make, polish.
local keys, net = Orvex.PlayerData.Instance.MagicKeyDataMgr, Orvex.NetLogicGame.Instance
local view, fill, chosen, number  -- `chosen` is the key that the page shows; its place in the list

local function Name(key) return keys:GetMagickeyName(key.magickeyID, key.starCount) end

local function ShowRow(part, key)
    Panel.Icon(part, 'Icon', t_item[key.magickeyID].icon)
    Panel.Text(part, 'Label', t_item[key.magickeyID].name)
    Panel.Text(part, 'Note', Common.GetDoc(10037, tostring(key.level)))
end

local function ShowStars(star, power, skill)
    local next, attack = t_keystar[star + 1], 0
    for i = 1, math.min(star, #t_keystar) do attack = attack + t_keystar[i].atk end
    Panel.Figures(page, 'Figures', {
        {Common.GetDoc(10536), ('%d / %d'):format(star, #t_keystar)},
        {Common.GetDoc(1709), tostring(attack), next and '+' .. next.atk},
        {Common.GetDoc(10203), Panel.Number(power)},
        skill and {skill.name, ''},
    })
    Panel.Text(polish, 'Label', next and Common.GetDoc(10771, tostring(next.gold)) or Common.GetDoc(10984))
    Panel.Enable(polish, nil, next ~= nil)
end

local function ShowPage(key, i)
    local id, star = key.magickeyID, key.starCount
    chosen, number = key, i
    view:SetModel(keys:GetMagickeyModelByStar(id, star), keys:GetMagickeyModelScale(id), false)
    Panel.Heading(page, 'Heading', t_item[id], Name(key), Common.GetDoc(10037, tostring(key.level)))
    Panel.Text(page, 'Words', Common.GetDoc(10533))
    ShowStars(star, key.FightPower, t_skill[key.activeSkillID])
end

-- The model also has those of the account's other roles: the own ones lie in the bag.
local function Own()
    local own = {}
    for guid, key in pairs(keys.mMagicKeyInfo) do
        local item = t_item[key.magickeyID] and ModelManager.BagDataModel:GetItemInfoByUID(guid)
        if item and item.Bag == Orvex.BagType.TIEM_BAG_TYPE_MAGICKEY then own[#own + 1] = key end
    end
    return own
end

local function Show()
    local rows = Own()
    table.sort(rows, function(one, other) return one.magickeyID < other.magickeyID end)
    fill(rows, number or 1)
    if #rows == 0 then Panel.Enable(polish, nil, false) end
end

-- The first kind that the role lacks.
local function Make()
    local own, missing = {}, nil
    for _, key in ipairs(Own()) do own[key.magickeyID] = true end
    for id, row in pairs(t_magickey) do
        if not own[id] and (not missing or id < missing.id) then missing = row end
    end
    if not missing then return Common.ShowTips(Common.GetDoc(10539)) end
    Panel.Buy(Common.GetDoc(10534), missing.price, function() net:SendMakeMagicKey(missing.id, 1, 0, 0) end,
              Common.GetDoc(10538, tostring(missing.price)))
end

local function Polish()
    local missing = Growth.Missing(t_keystar[chosen.starCount + 1])
    if missing then return Common.ShowTips(missing) end
    net:SendMagkicKeyStarLevelUp(chosen.guid)
end

function Awake()
    Panel.Money(self, money)
    view = picture:GetComponent('Orvex.MagicKeyDrag')
    fill = Panel.List(list, ShowRow, Common.GetDoc(10537), ShowPage)
    Panel.Click(make, nil, Make, {'GE_SC_MAKEMAGICKEY'})
    Panel.Click(polish, nil, Polish, {'GE_SC_MAGICKEYSTARLEVELUP'})
    Panel.Tap(picture, function() view:ShowSkillActionAnimation('idle') end)
    for _, event in ipairs {'MAKEMAGICKEY', 'MAGICKEYSTARLEVELUP'} do
        Panel.Hear(self, 'GE_SC_' .. event, function(answer)
            Show()
            if answer.msgParameter.result ~= 0 then return Common.ShowTips(Common.GetDoc(10052)) end
            view:ShowSkillActionAnimation('idle')
        end)
    end
end

function OnShow()
    picture:SetActive(true)
    Show()
end

function OnHide() picture:SetActive(false) end
