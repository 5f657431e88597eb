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

-- The game server pays out what the receipt names.
Common.Hear('GE_THIRDPARTY_PAY', function(event)
    local package = event and event.intParameter1
    -- A store that sends its receipts itself names no package.
    if not package or event.intParameter ~= 1 or not t_diamond[package] then return end
    local receipt = ('%d#%d'):format(package, os.time())
    local request = Orvex.MsgData_cIAPVerify()
    request.Size, request.ReceiptData = #receipt, receipt
    Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_IAPVerify, request)
    service:TrackRechargeSuccessEvent(package)
    Common.ShowTips(Common.GetDoc(10630))
end)
