/*
 * Keeps the role's fashions in a map by ID, fed by server messages and read by the getters that
 * Describe hands to scripts. RegisterNetMsg has to run before the first message, or the map stays
 * empty. Requests go out through Send and leave the map alone; a dress answer is only passed on as
 * an event.
 */
#include "client/features/player/FashionData.h"

#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Appearance.h"
#include "engine/core/Describe.h"

namespace Orvex {

void FashionData::RegisterNetMsg() {
    Hear<&FashionData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    Hear<&FashionData::OnInfo>(NetMsgDef::S_FASHION_INFO, this);
    Hear<&FashionData::OnDress>(NetMsgDef::S_FASHION_DRESS, this);
}

// Merges: a fashion that the message doesn't name stays as it is.
void FashionData::OnInfo(const MsgData_sFashionsInfo& info) {
    for (const MsgData_sFashionVO& fashion : info.Fashions) {
        // A Time of 0 takes the fashion out, so ID 7 with Time 0 leaves no entry 7. Otherwise a
        // fresh copy takes its place, and whoever still holds the old pointer keeps the old
        // values.
        mFashions.erase(fashion.ID);
        if (fashion.Time != 0) mFashions[fashion.ID] = std::make_shared<MsgData_sFashionVO>(fashion);
    }
    Raise(GE_FASHION_INFO);
}

// Raised whatever the result is, so listeners have to look at it themselves.
void FashionData::OnDress(const MsgData_sDressFashion& dress) {
    EventParameterPtr parameter = EventParameter::Get(dress.Result);
    parameter->intParameter1 = dress.ID;
    parameter->intParameter2 = dress.OP;
    Raise(GE_FASHION_DRESS, parameter);
}

void FashionData::OnCleanup() {
    mFashions.clear();
    // Power comes from PlayerData::OnPower, not from the messages heard here.
    Power = 0;
}

std::vector<int32_t> FashionData::GetAllFashion() const {
    std::vector<int32_t> ids;
    // The map is ordered, so the IDs come out ascending.
    for (auto& [id, fashion] : mFashions) ids.push_back(id);
    return ids;
}

std::shared_ptr<MsgData_sFashionVO> FashionData::GetFashionInfo(int32_t id) const {
    auto found = mFashions.find(id);
    return found == mFashions.end() ? nullptr : found->second;
}

std::vector<std::shared_ptr<MsgData_sFashionVO>> FashionData::GetTimeLimitFashion() const {
    std::vector<std::shared_ptr<MsgData_sFashionVO>> limited;
    for (auto& [id, fashion] : mFashions)
        if (fashion->Time > 0) limited.push_back(fashion);
    return limited;
}

void FashionData::SendDressRequest(int id, int op) { Send<MsgData_cDressFashion>("", id, op); }
void FashionData::SendSetStateRequest(int state) { Send<MsgData_cUpdateFashionState>("", state); }

void FashionData::Describe(engine::TypeBuilder<FashionData>& type) {
    type.Property<&FashionData::Instance>()
        .Property<&FashionData::Power>()
        .Property<&FashionData::mFashions>()
        .Method<&FashionData::GetAllFashion>()
        .Method<&FashionData::GetFashionInfo>()
        .Method<&FashionData::GetTimeLimitFashion>()
        .Method<&FashionData::SendDressRequest>()
        .Method<&FashionData::SendSetStateRequest>();
}

}  // namespace Orvex
