-- Tells those who lead the guild that somebody waits for their answer.
Panel.News('UIGuild', function()
    local guild = Orvex.PlayerData.Instance.GuildData
    local info = guild.GuildInfo
    return info ~= nil and info.Pos >= Orvex.GuildJobType.GUILD_POS_ELDER and
           (info.ApplyNum > 0 or info.AllianceGuildId == 0 and #guild.AllianceApplysList > 0)
end, 'GE_GUILD_INFO', 'GE_GUILD_APPLY_NUMBER', 'GE_GUILD_APPLY_LIST', 'GE_GUILD_VERIFY_APPLY', 'GE_GUILD_CHANGE_POS',
           'GE_GUILD_CHANGE_LEADER', 'GE_GUILD_ALLIANCE_APPLY_LIST', 'GE_GUILD_ALLIANCE_VERIFY_APPLY',
           'GE_GUILD_CREATE_ALLIANCE', 'GE_GUILD_QUIT', 'GE_GUILD_KICK_MEMBER', 'GE_GUILD_DISMISS')

-- A record without a guild: the role was put out while its link was away.
Common.Hear('GE_GUILD_INFO', function()
    local guild = Orvex.PlayerData.Instance.GuildData
    if guild.GuildID == 0 then guild:ClearData() end
end)

-- The bonus that the role has drawn and paid for, until it takes it or leaves it.
table.insert(Community.questions, function()
    local guild = Orvex.PlayerData.Instance.GuildData
    local drawn = guild.TempAidAttr
    if not drawn then return end
    return 10726, {drawn.Att, drawn.Def, drawn.MaxHP, drawn.SubDef}, function(op) guild:SendAidOPRequest(op) end, true
end)
Common.Hear('GE_GUILD_AID_BAP', Community.Ask)
