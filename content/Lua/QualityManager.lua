-- How much the device is asked for, by its class: 1 a weak one, 3 a strong one.
QualityManager = {}

local levels = {
    {quality = 1, shown = 5, most = 15, radius = 20, modelRadius = 6},
    {quality = 2, shown = 10, most = 30, radius = 30, modelRadius = 8},
    {quality = 3, shown = 20, most = 50, radius = 40, modelRadius = 12},
}
local level = levels[2]

function QualityManager.InitDeviceQuality() level = levels[Orvex.SettingMgr.GetPhoneQuality()] end
function QualityManager.GetQuality() return level.quality end
function QualityManager.GetDisplayNum() return level.shown end
function QualityManager.GetMaxNum() return level.most end
function QualityManager.GetMaxRadius() return level.radius end
function QualityManager.GetMaxModelRadius() return level.modelRadius end
