-- Asks about the first who wants to be a friend. Those who came meanwhile wait in the panel's list, without a question of
-- their own.
local friends, listed = Orvex.PlayerData.Instance.FriendData, {}

table.insert(Community.questions, function()
    for _, role in ipairs(friends.AddApplyList) do
        if not listed[role.ID] and not friends:IsInBlackList(role.ID) then
            return 10318, {Community.Plain(role.Name)}, function(op)
                friends.SendApproveOnRequest(role.ID, op)
                friends:RemoveAddApplyInfo(role.ID)
                listed = {}
                for _, other in ipairs(friends.AddApplyList) do listed[other.ID] = true end
                Common.Raise 'GE_FRIEND_ADD_APPLY'
            end
        end
    end
end)
Common.Hear('GE_CLEANUP_USER_DATA', function() listed = {} end)
Panel.News('UIFriends', function() return #friends.AddApplyList > 0 end, 'GE_FRIEND_ADD_APPLY', 'GE_UI_OPEN')
