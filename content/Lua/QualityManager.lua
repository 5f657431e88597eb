-- How much the device is asked for: by its class, 1 a weak one, 3 a strong one, until the player says otherwise.
QualityManager = {}

local levels = {
    {quality = 1, shown = 5, most = 15, radius = 20, modelRadius = 6},
    {quality = 2, shown = 10, most = 30, radius = 30, modelRadius = 8},
    {quality = 3, shown = 20, most = 50, radius = 40, modelRadius = 12},
}
local level = levels[2]
local stored = Settings.Current

function QualityManager.InitDeviceQuality()
    level = levels[stored:GetInt('set_quality')] or levels[Orvex.SettingMgr.GetPhoneQuality()]
end
function QualityManager.GetQuality() return level.quality end
function QualityManager.GetDisplayNum() return stored:GetInt('set_players', level.shown) end
function QualityManager.GetMaxNum() return level.most end
function QualityManager.GetMaxRadius() return level.radius end
function QualityManager.GetMaxModelRadius() return level.modelRadius end

-- Effects, materials and shadows follow at once, the first time once all scripts are there.
function QualityManager.Apply()
    local settings = Orvex.SettingMgr.Instance
    settings:InitDeviceQuality()
    settings.PicSetting = level.quality
    Orvex.CoreEntry.bModelShow = QualityManager.GetDisplayNum() > 0
end

-- From 1, the lowest, to 3.
function QualityManager.SetQuality(quality)
    stored:SetInt('set_quality', quality)
    QualityManager.Apply()
end

-- How many other players are shown where players fight; 0: nowhere any.
function QualityManager.SetDisplayNum(number)
    stored:SetInt('set_players', number)
    Orvex.SettingMgr.Instance.ActorDisplayNum = number
    Orvex.CoreEntry.bModelShow = number > 0
    Common.Raise('GE_SETTING_ACTORDISPLAYNUM')
end
