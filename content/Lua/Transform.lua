-- What changes of profession do to skills, and the other shape that players take.
ModelManager.TransformModel = {
    -- Of a change's row.
    GetLevel = function(change) return t_transfer[change] and t_transfer[change].level or 0 end,
    -- A skill grows with who casts it.
    GetSkillLevel = function(role)
        local player = Orvex.PlayerData.Instance
        if role == player.RoleID then return player.BaseAttr.TransferLevel end
        local actor = Orvex.CoreEntry.gActorMgr:GetActorByServerID(role)
        return actor and actor.mBaseAttr.TransferLevel or 0
    end,
}

-- The passive skill that stands for it by then: `transfer_skills` of its row, by level. 0 for most.
function ModelManager.TransformModel.GetTranSkillID(role, skill)
    local row = t_skill[skill]
    local others = row and row.transfer_skills
    return others and others[ModelManager.TransformModel.GetSkillLevel(role)] or 0
end

-- Whose model is loaded ahead.
ModelManager.AngelModel = {GetAngelID = function() return 1 end}
