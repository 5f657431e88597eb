-- The player's account with the publisher's service, and what is bought there.
Account = {}

local service = Orvex.SDKMgr.Instance

-- 1 Google, 2 Facebook, 3 Naver, 4 guest, 5 Apple.
function Account.Name(kind) return Common.GetDoc(10600 + kind) end

-- What the login request tells of the account, by its name in ThirdParty_ParamType; empty without the service.
function Account.Tell(what) return service:GetExtName(Orvex.ThirdParty_ParamType[what]) end

-- Asks for the agreement first, if the player hasn't given it; that logs in by itself.
function Account.Enter()
    if service:IsAgree() then return service:Login() end
    service:ShowAgreeDialog()
end

local onestore, apple, galaxy = 2, 3, 4

-- As the store of this build has it.
function Account.Price(package)
    local store = service:GetPayType()
    if store == onestore or store == galaxy then
        return Common.GetDoc(10629, Panel.Number(package.buy_android // 100))
    end
    return Common.GetDoc(10628, ('%.2f'):format((store == apple and package.buy_ios or package.buy_android) / 110000))
end

local settings = Orvex.PlayerUtil
local unanswered = 'receipts'  -- kept of each role

function Account.Buy(package) service:Pay(package) end

local function Verify(receipt)
    local request = Orvex.MsgData_cIAPVerify()
    request.Size, request.ReceiptData = #receipt, receipt
    Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_IAPVerify, request)
end

-- The game server pays out what a receipt names, once. The link often dies behind a store's window: receipts are sent
-- again at each login and reconnect until the server has answered for them.
function Account.SendReceipts()
    if not Orvex.PlayerData.Instance.DataIsInited then return end
    for receipt in settings.GetString(unanswered, ''):gmatch('[^,]+') do Verify(receipt) end
end
Common.Hear('GE_INIT_DATA_LOAD', Account.SendReceipts)

Common.Hear('GE_XY_RECHARGE_MSG', function(event)
    local answered, left = event and event.msgParameter.data, {}
    for receipt in settings.GetString(unanswered, ''):gmatch('[^,]+') do
        if receipt ~= answered then left[#left + 1] = receipt end
    end
    settings.SetString(unanswered, table.concat(left, ','))
    settings.Save()
end)

Common.Hear('GE_THIRDPARTY_PAY', function(event)
    local package = event and event.intParameter1
    -- A store that sends its receipts itself names no package.
    if not package or event.intParameter ~= 1 or not t_diamond[package] then return end
    -- Stores take their time: the player may be in the game as another role by then. "JQ_1_role_server_time".
    local order, kept = event.stringParameter, Settings.Current
    local buyer = order:match('^JQ_1_(%d+)_')
    local key = buyer and buyer .. '_' .. unanswered or settings.GetRoleKey(unanswered)
    local receipt, receipts = package .. '#' .. order, kept:GetText(key, '')
    if not (',' .. receipts .. ','):find(',' .. receipt .. ',', 1, true) then
        kept:SetText(key, receipts .. ',' .. receipt)
    end
    settings.Save()
    Account.SendReceipts()
    service:TrackRechargeSuccessEvent(package)
    Common.ShowTips(Common.GetDoc(10630))
end)
