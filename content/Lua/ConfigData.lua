-- The game's tables. Each file makes global tables of rows by number, "t_item" and the like; the client asks for rows
-- through the getters below.
for _, name in ipairs {'Roles', 'Creatures', 'Items', 'Skills', 'Maps', 'Tasks', 'Consts', 'Common', 'Panels'} do
    require('Lua/Config/' .. name)
end

-- A getter for the rows of a table.
local function Rows(name)
    local rows = assert(_G[name], name)
    return function(id) return rows[id] end
end

ConfigData = {
    LoginConfig = {GetAudioDesc = Rows 't_audio', GetMapCfg = Rows 't_map'},
    RoleConfig = {
        GetModel = Rows 't_model',
        GetPlayerInfoCfg = Rows 't_playerinfo',
        GetEquipCfg = Rows 't_equip',
        GetNewWingCfg = Rows 't_wing',
        GetNewWingSkinCfg = Rows 't_wingskin',
        GetFashionsCfg = Rows 't_fashion',
        GetShenBingCfg = Rows 't_shenbing',
        GetShenBingSkinCfg = Rows 't_shenbingskin',
    },
    PlayerInfoConfig = {
        GetLevelUpInfoCfg = Rows 't_levelup',
        GetRobotCfg = Rows 't_robot',
        GetRobotCount = function() return #t_robot + 1 end,
        GetStatusInfoCfg = Rows 't_status',
    },
    DungeonConfig = {GetMonsterCfg = Rows 't_monster'},
    NpcConfig = {GetNPCCfg = Rows 't_npc'},
    ItemConfig = {
        BagInitSize = 40,
        StorageInitSize = 20,
        GetItemCfg = Rows 't_item',
        GetPacketCostCfg = Rows 't_packetcost',
        GetStorageCostCfg = Rows 't_storagecost',
        GetShopIdByItem = function(id) return t_item[id] and t_item[id].shop or 0 end,
    },
    EquipConfig = {GetEquipGroupCfg = Rows 't_equipgroup', GetEquipstarupCfg = Rows 't_equipstarup'},
    FootConfig = {GetfootprintCfg = Rows 't_footprint'},
    ShieldConfig = {GetShieldCfg = Rows 't_shield'},
    HorseConfig = {
        GetHorseCfg = Rows 't_horse',
        GetHorseSkinCfg = Rows 't_horseskin',
        GetShadowCfg = Rows 't_shadow',
    },
    MingLunConfig = {GetMinglunModelID = function(id) return t_minglun[id] and t_minglun[id].model or 0 end},
    HeroConfig = {
        GetHeroCfg = Rows 't_hero',
        GetHeroEffectCfg = Rows 't_heroeffect',
        GetHeroTalkCfg = Rows 't_herotalk',
        GetHeroTalkCount = function() return #t_herotalk end,
    },
    SkillConfig = {
        GetSkillTable = Rows 't_skill',
        GetPassiveSkillTable = Rows 't_passiveskill',
        GetSkillGroupIndexTable = Rows 't_skillgroup',
        GetEffectTable = Rows 't_effect',
        GetBuffTable = Rows 't_buff',
        GetBuffFlyTable = Rows 't_bufffly',
        GetMonsterSkillTable = Rows 't_monsterskill',
        GetSkillActionTable = Rows 't_skillaction',
        GetSkilllimitTable = Rows 't_skilllimit',
        NormalAttack = {{t_skill[1001]}, {t_skill[2001]}, {t_skill[3001]}, {t_skill[1001]}},
        -- One for each of the buttons 2 to 5, by t_skillgroup.
        SkillList = {{t_skill[1002], t_skill[1003], t_skill[1009], t_skill[1010]},
                     {t_skill[2002], t_skill[2003], t_skill[3005], t_skill[3006]},
                     {t_skill[3002], t_skill[3003], t_skill[3005], t_skill[3006]},
                     {t_skill[1002], t_skill[1008], t_skill[1009], t_skill[1010]}},
    },
    TaskConfig = {
        GetMainTask = Rows 't_maintask',
        GetDailyTask = Rows 't_dailytask',
        GetAgainstTask = Rows 't_againsttask',
        GetGuildTask = Rows 't_guildtask',
        GetBranchTask = Rows 't_branchtask',
        GetTransformTask = Rows 't_transformtask',
        GetCollectCfg = Rows 't_collection',
        GetTrapCfg = Rows 't_trap',
    },
    TongJiConfig = {GetTongjiTask = Rows 't_tongjitask'},
    MagicKeyConfig = {
        GetMagicKeyDataNewCfg = Rows 't_magickey',
        GetMagicKeyDesc = function(id, star)
            local row = t_magickey[id]
            return row and ('%s +%d'):format(row.name, star) or ''
        end,
    },
    TitleConfig = {GetGuanZhiCfg = Rows 't_guanzhi'},
    NeigongConfig = {GetNeigongTable = Rows 't_neigong'},
    TreasureConfig = {GetZhenBaoCfg = Rows 't_zhenbao'},
    MapConfig = {
        DungeonType = {3, 4, 12, 14, 20, 31, 32, 41, 45},
        GetPositionCfg = Rows 't_position',
        GetDoorCfg = Rows 't_door',
    },
    AngelConfig = {GetChangeCfg = Rows 't_change'},
    ConstsConfig = {
        GetConsts = Rows 't_consts',
        GetNameConsts = function(name) return t_constsbyname[name] end,
        NameToValue = t_constsbyname,
    },
    CommonConfig = {
        GetCommonCfg = function(name, id) return _G[name] and _G[name][id] end,
        GetSysNoticeCfg = Rows 't_sysnotice',
        GetCampCfg = Rows 't_camp',
        GetTeamTargetCfg = Rows 't_teamtarget',
        GetPortalCfg = Rows 't_portal',
        FuncOpen = t_funcopen,
        FuncOrder = {1, 2, 3},
        Animation = t_animation,
    },
    ChatConfig = {GetNoticeCfg = Rows 't_notice', GetEmojiIcon = function(key) return t_emoji[key] or '' end},
    DailyConfig = {GetDailyCfg = Rows 't_daily'},
    ActivityConfig = {GetActivityCfg = Rows 't_activity', GetWorldBossCfg = Rows 't_worldboss'},
    RechargeConfig = {GetDiamondCfg = Rows 't_diamond'},
    GuildConfig = {GetGuildPos = Rows 't_guildpos'},
}
