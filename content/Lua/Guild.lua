-- Tells those who lead the guild that somebody waits for their answer.
Panel.News('UIGuild', function()
    local guild = Orvex.PlayerData.Instance.GuildData
    local info = guild.GuildInfo
    return info ~= nil and info.Pos >= Orvex.GuildJobType.GUILD_POS_ELDER and
           (info.ApplyNum > 0 or info.AllianceGuildId == 0 and #guild.AllianceApplysList > 0)
end, 'GE_GUILD_INFO', 'GE_GUILD_APPLY_NUMBER', 'GE_GUILD_APPLY_LIST', 'GE_GUILD_VERIFY_APPLY', 'GE_GUILD_CHANGE_POS',
           'GE_GUILD_CHANGE_LEADER', 'GE_GUILD_ALLIANCE_APPLY_LIST', 'GE_GUILD_ALLIANCE_VERIFY_APPLY',
           'GE_GUILD_CREATE_ALLIANCE', 'GE_GUILD_QUIT', 'GE_GUILD_KICK_MEMBER', 'GE_GUILD_DISMISS')
