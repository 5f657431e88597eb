-- The role's mailbox. Injected: list, page, delete, take.
local mails, hub = Orvex.PlayerData.Instance.MailDataMgr, Orvex.NetLogicGame.Instance
local fill
local ids = {}        -- in the order of the list
local chosen, number  -- the id of the mail on the page, and where it stands there

-- A mail brings its own words, or the number of those in t_mail.
local function Title(mail)
    local text = t_mail[mail.mailTxtId]
    return text and text.title or Community.Plain(mail:GetTitle())
end

local function ShowRow(row, id)
    local mail = mails:GetMailVo(id)
    Panel.Icon(row, 'Icon', mail.item == 1 and 'Common:chest' or 'Common:mail')
    Panel.Text(row, 'Label', Title(mail), mail.read == 0 and 'text' or 'soft')
    Panel.Text(row, 'Note', mail:GetSendTime():sub(1, 10))
    Panel.Part(row, 'RedMark'):SetActive(mail.read == 0 or mail.item == 1)
end

local function ShowPage()
    local mail = mails:GetMailVo(chosen or 0)
    local opened, text, items = mail.openMail, t_mail[mail.mailTxtId], {}
    for _, item in ipairs(opened and mail.item == 1 and opened.items or {}) do
        local row = item.itemid ~= 0 and item.itemcount ~= 0 and Chat.ItemRow(item.itemid)
        if row then
            items[#items + 1] = {id = item.itemid, icon = row.icon, quality = row.quality, count = item.itemcount}
        end
    end
    page:SetActive(opened ~= nil)
    Panel.Enable(take, nil, #items > 0)
    Panel.Enable(delete, nil, opened ~= nil and mail.item ~= 1)
    if not opened then return end
    Panel.Text(page, 'Title', Title(mail))
    Panel.Text(page, 'Note', mail:GetSendTime())
    Panel.Text(page, 'Words', text and text.words or Community.Paragraphs(opened:GetContnet()))
    Panel.Fill(Panel.Part(page, 'Items'), items, function(slot, item)
        Panel.Slot(slot, item)
        Panel.OnlyClick(slot, nil, function() Panel.Open('UIItemTip').Show(item.id) end)
    end)
end

local function Choose(id, i)
    chosen, number = id, i
    if not mails:GetMailVo(id).openMail then hub:SendReqOpenMail(id) end
    ShowPage()
end

-- The chosen mail stays chosen, wherever it stands now; once it is gone the next one is, or else the one before.
local function ShowAll()
    local all, places, next = mails:GetMail(), {}, nil
    for i, id in ipairs(all) do places[id] = i end
    for i = number or 1, #ids do next = next or places[ids[i]] end
    for i = (number or 1) - 1, 1, -1 do next = next or places[ids[i]] end
    ids, chosen = all, nil
    fill(ids, next or 1)
    if #ids == 0 then ShowPage() end
end

function Awake()
    fill = Panel.List(list, ShowRow, Common.GetDoc(10365), Choose)
    Panel.Click(take, nil, function() hub:SendReqGetMailItem {chosen} end, {'GE_GetMailItemResult'})
    Panel.Click(delete, nil, function() hub:SendReqDelMail {chosen} end, {'GE_DelMail'})
    Panel.Hear(self, 'GE_GetMailResult', ShowAll)
    Panel.Hear(self, 'GE_DelMail', ShowAll)
    Panel.Hear(self, 'GE_OpenMailResult', function()
        fill()
        ShowPage()
    end)
    Panel.Hear(self, 'GE_GetMailItemResult', function(event)
        for _, answer in ipairs(event.msgParameter.items) do
            if answer.result == -1 then
                Common.ShowTips(Common.GetDoc(1602))
                hub:SendReqOpenMail(answer.id)  -- some of it may have found room
            end
        end
        fill()
        ShowPage()
    end)
end

function OnShow() ShowAll() end
