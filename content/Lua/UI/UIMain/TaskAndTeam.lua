-- One tab for each page. Injected: tabs, pages.
function Start()
    Panel.Tabs(tabs, function(chosen)
        for i = 1, pages.node.childCount do pages.node:GetChild(i - 1).object:SetActive(i == chosen) end
    end)(1)
end
