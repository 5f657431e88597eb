-- The settings have a page for the account only where the publisher's service is. Injected: tab.
function Awake() tab:SetActive(Orvex.SDKMgr.Instance.HasService) end
