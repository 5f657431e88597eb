-- What the player can set, a page for each tab. Injected: tabs, pages. What else a page shows is up to a script of its
-- own, whose OnEnable is called whenever it comes into sight.
local core, quality = Orvex.CoreEntry, Orvex.SettingMgr.Instance
local choose, show, chosen

local function SetSound(isOn)
    Settings.Current:SetInt('set_sound', isOn and 1 or 0)
    core.cfg_bEaxToggle, core.bMusicToggle = isOn, isOn
    Orvex.SoundMgr.Volume = isOn and 1 or 0
end

-- An option of auto-fight, which each role has for itself. Its row has its name.
local function OfFight(name)
    return {get = function() return core.gAutoAIMgr.Config[name] end,
            set = function(value) core.gAutoAIMgr.Config[name] = value end}
end

local options = {
    Picture = {
        Quality = {choices = {10566, 10567, 10568}, get = function() return quality.PicSetting end,
                   set = QualityManager.SetQuality},
        Players = {most = 50, get = function() return quality.ActorDisplayNum end, set = QualityManager.SetDisplayNum},
    },
    Sound = {Sound = {get = function() return core.cfg_bEaxToggle end, set = SetSound}},
    Fight = {
        KeepLifePercent = {
            most = 100, words = 10570,
            get = function() return math.floor(core.gAutoAIMgr.Config.KeepLifePercent * 100 + 0.5) end,
            set = function(value) core.gAutoAIMgr.Config.KeepLifePercent = value / 100 end,
        },
    },
}
for _, name in ipairs {'BuyPotion', 'Relive', 'AutoTeamAccpet', 'AutoTarget', 'UseSpecialSkill'} do
    options.Fight[name] = OfFight(name)
end

function Awake()
    show = {}
    for name, rows in pairs(options) do show[name] = Panel.Options(Panel.Part(pages, name), rows) end
    choose = Panel.Tabs(tabs, function(i)
        chosen = i
        for page = 1, pages.node.childCount do
            local part = pages.node:GetChild(page - 1).object
            part:SetActive(page == i)
            if page == i and show[part.name] then show[part.name]() end
        end
    end)
end

function OnShow() choose(chosen or 1) end
function OnHide() Settings.Current:Save() end
