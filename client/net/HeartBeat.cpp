/*
 * Sends a heartbeat after each gap, waits for the reply and gives the link up after too many waits
 * in a row. StepHeartBeat drives the states Gap, Waiting and Lost; OnReceiveHearBeat only leaves a
 * flag and a delay under m_replies.lock, which the next step picks up. Here only ResetHeartBeat
 * leads out of Lost.
 */
#include "client/assets/settings/CommonSetting.h"
#include "client/core/tools/UiUtil.h"
#include "client/net/LinkKeeper.h"
#include "client/net/NetMgr.h"

/// How the client notices a link that has fallen silent, and how long a message takes.
namespace Orvex {

void NetMgr::LoadSettings() {
    const CommonSetting& settings = CommonSetting::Instance();
    HEART_BEAT_CHECK = settings.GetBoolValue("HEART_BEAT_CHECK");
    HEAR_BEAT_GAP = settings.FloatOr("HEART_BEAT_GAP", 5);
    HEAR_BEAT_TIME_OUT = settings.FloatOr("HEART_BEAT_TIMEOUT", 10);
    HEART_BEAT_LOST_MAX = settings.FloatOr("HEART_BEAT_LOST_MAX", 3);
}

void NetMgr::ResetHeartBeat() {
    // With the gap count at 0 the next step sends at once, unless the net is still connecting.
    m_HearBeatState = HearBeatState::Gap;
    m_HearBeatGapCount = 0;
    m_HearBeatTimeOutCount = 0;
    std::lock_guard guard(m_replies.lock);
    m_replies.arrived = false;
    m_replies.delay.clear();
}

void NetMgr::StepHeartBeat() {
    {
        // The lock is held for this block only, because SendHeartBeat takes it again further down.
        // The flag is cleared even in Lost, so a late reply does not count after a reset.
        std::lock_guard guard(m_replies.lock);
        // A reply may still come while the link is given up.
        if (std::exchange(m_replies.arrived, false) && m_HearBeatState != HearBeatState::Lost) {
            m_HearBeatState = HearBeatState::Gap;
            m_HearBeatGapCount = HEAR_BEAT_GAP;
            m_HearBeatTimeOutCount = 0;
        }
    }
    const engine::Time& time = engine::World::Current().time;
    if (m_HearBeatState == HearBeatState::Gap) {
        m_HearBeatGapCount -= time.delta;
        // It would be lost before there is a link, and the next one comes after the time-out.
        if (m_HearBeatGapCount <= 0 && !m_net->IsConnecting()) SendHeartBeat();
    } else if (m_HearBeatState == HearBeatState::Waiting) {
        // While the net is held the send time moves along, so that this time does not count
        // towards the time-out.
        if (m_net->IsHeld()) m_HearBeatSendTimeStamp = time.real;
        if (time.real - m_HearBeatSendTimeStamp > static_cast<double>(HEAR_BEAT_TIME_OUT)) OnHeartBeatTimeOut();
    }
}

void NetMgr::SendHeartBeat() {
    m_HearBeatState = HearBeatState::Waiting;
    m_HearBeatSendTimeStamp = engine::RealNow();
    {
        // Set before the send, so that a quick reply is not measured from the heartbeat before.
        std::lock_guard guard(m_replies.lock);
        m_replies.sentAt = NowTicks();
    }
    MsgData_cHeartBeat request;
    request.Time = UiUtil::GetNowTimeStamp();
    send(NetMsgDef::C_HEART_BEAT, request);
}

// A reply sets the count back to 0, so only time-outs in a row add up. With a time-out of 10 and a
// maximum of 3, a silent link is given up after about 30 seconds, as the gap of 0 makes the next
// step send again. Without HEART_BEAT_CHECK it goes on trying.
void NetMgr::OnHeartBeatTimeOut() {
    ++m_HearBeatTimeOutCount;
    m_HearBeatState = HearBeatState::Gap;
    m_HearBeatGapCount = 0;
    if (!HEART_BEAT_CHECK || static_cast<float>(m_HearBeatTimeOutCount) < HEART_BEAT_LOST_MAX) return;
    LinkKeeper::CloseReason = -1;
    m_HearBeatState = HearBeatState::Lost;
    m_net->SetConnectted(false);
    m_net->SetTerminateFlag();
    if (m_reconnect) m_reconnect->onConnectedClose();
}

void NetMgr::OnReceiveHearBeat(int64_t tick, const MsgData_sHeartBeat&) {
    constexpr int64_t ticksPerMillisecond = 10000;
    std::lock_guard guard(m_replies.lock);
    m_replies.arrived = true;
    // A difference of 250000 ticks gives 25 milliseconds; the division drops the fraction.
    AddHearBeatDelay(static_cast<int32_t>((tick - m_replies.sentAt) / ticksPerMillisecond));
}

// The caller must hold m_replies.lock. The oldest delay goes once there are more than five.
void NetMgr::AddHearBeatDelay(int32_t delay) {
    constexpr size_t most = 5;
    m_replies.delay.push_back(delay);
    if (m_replies.delay.size() > most) m_replies.delay.erase(m_replies.delay.begin());
}

std::vector<int32_t> NetMgr::HearBeatDelay() const {
    std::lock_guard guard(m_replies.lock);
    return m_replies.delay;
}

}  // namespace Orvex
