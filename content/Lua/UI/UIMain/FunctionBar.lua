-- The menu: a button for each panel that has an icon, and the way out. Injected: menu, holder.
local function Open(isOpen)
    holder:SetActive(isOpen)
    self.object.node.parent:Find('ActivityBar').object:SetActive(not isOpen)  -- which lies in its place
    Panel.Icon(menu, nil, isOpen and 'Common:panelOn' or 'Common:panel')
    Panel.Icon(menu, 'Icon', isOpen and 'Common:close' or 'Common:menu')
    for _, part in ipairs {{'Icon', 'Image'}, {'Label', 'Text'}} do
        Panel.Part(menu, part[1]):GetComponent(part[2]).color = Palette.Find(isOpen and 'accent' or 'text')
    end
end

local function Leave()
    if Trials.WayOut() then return Trials.AskToLeave() end
    Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(1104), function()
        Orvex.CoreEntry.netMgr.Reconnect:onBtnGotoLogin()
    end, nil, Common.GetDoc(2), Common.GetDoc(3))
end

local function ShowNews()
    local isAny = false
    for name, news in pairs(Panel.news) do
        local is = news.has()
        Panel.Part(holder, name .. '/RedMark'):SetActive(is)
        isAny = isAny or is
    end
    Panel.Part(menu, 'RedMark'):SetActive(isAny)
end

function Start()
    local entries = {}
    for _, row in pairs(t_MainPanelUI) do
        if row.icon then entries[#entries + 1] = row end
    end
    table.sort(entries, function(one, other) return one.id < other.id end)
    entries[#entries + 1] = {icon = 'run', title = 10008, call = Leave}
    Panel.Fill(holder, entries, function(button, row)
        -- What was picked up flies to the one named "Bag".
        button.name = row.panelName == 'UIBag' and 'Bag' or row.panelName or 'Leave'
        Panel.Icon(button, 'Icon', 'Common:' .. row.icon)
        Panel.Text(button, 'Label', Common.GetDoc(row.title))
        Panel.Click(button, nil, function()
            Open(false)
            if row.call then return row.call() end
            local panels = Orvex.MainPanelMgr.Instance
            if CommonTools.PrefabIsReady(row.prefabPath) then return panels:Open(row.panelName) end
            panels:OpenAsyn(row.panelName)
        end)
    end)
    Panel.Click(menu, nil, function() Open(not holder.active) end)
    for _, news in pairs(Panel.news) do
        for _, event in ipairs(news.events) do Panel.Hear(self, event, ShowNews) end
    end
    ShowNews()
end
