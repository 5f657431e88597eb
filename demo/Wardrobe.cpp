/*
 * Keeps what each role rides, wears and wields, and answers the client's requests about it. One
 * Wardrobe per role holds this state, and the handlers that AddWardrobe registers share the
 * collection of them. A handler changes the role's Wardrobe, answers its own client, and passes
 * what other players can see to GameLink::Show. That method notes the look, copies it into the
 * account's list of roles and tells the clients around.
 */
#include "client/net/records/Appearance.h"
#include "client/net/records/Login.h"
#include "client/net/records/OtherPlayer.h"
#include "demo/Attributes.h"
#include "demo/Features.h"
#include "demo/RoleState.h"

/// What a role rides and wears over its equipment: mounts, fashions, the special weapon and the cape.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t fine = 0, refused = 1;
// Looks and requests name these by ID alone. The robe is the one fashion that Dress accepts, and
// the horse is a mount that ChangeMount accepts beside those of the stages.
constexpr int32_t festivalRobe = 2, whiteHorse = 101;  // rows that every role has
constexpr int32_t forever = -1;

// Mount, weapon and cape are held as the very messages that tell of them, so telling the client is
// just sending the member, and a change to the state is a change to the next message.
struct Wardrobe {
    MsgData_sRideInfo ride;
    MsgData_sMagicWeaponInfo weapon;
    MsgData_sPiFengInfo cape;
    int32_t fashion = 0;       // that is worn
    int32_t fashionState = 0;  // 1: hidden
};

// What has changed of a player's looks.
enum Look : int32_t { Ride = 6, FashionDress = 12, SpecialWeapon = 14, FashionState = 51 };

// Stage 0 stands for a role without a mount. Since opening sets it to 1, later levels don't add
// the white horse again. The message goes out in either case.
void OpenMounts(GameLink& link, MsgData_sRideInfo& ride) {
    constexpr int mounts = 3;  // the function
    if (ride.Stage == 0 && link.Gained().level >= link.Rows().Number("t_funcopen", mounts, "level")) {
        // Stage and RideID start equal because the mount of a stage has that stage's number as its
        // ID.
        ride.Stage = ride.RideID = 1;
        MsgData_sFeatureRide& special = ride.FeatureRideList.emplace_back();
        special.RideID = whiteHorse;
        special.Time = forever;
        special.Level = 1;
        ride.FeatureRideCount = 1;
    }
    link.Send(ride);
}

void TellRide(GameLink& link, const Wardrobe& own) {
    MsgData_sChangeRideState change;
    change.RideState = own.ride.RideState;
    link.Send(change);
    // On foot the look is 0, though RideID keeps the chosen mount for the next ride.
    link.Show(Ride, change.RideState ? own.ride.RideID : 0);
    link.Send(Attributes(link.role, EnEntType_Player, {{EStatType::eaSpeed, link.Speed()}}));
}

void Mount(GameLink& link, const MsgData_cChangeRideState& request, Wardrobe& own) {
    const bool rides = request.RideState == 1;
    // Getting off is possible in a shape or when dead; getting on isn't. A role without a mount is
    // ignored, and a refused request gets no answer.
    if (own.ride.Stage == 0 || (rides && (link.hasShape || link.life <= 0))) return;
    own.ride.RideState = rides;
    TellRide(link, own);
}

void ChangeMount(GameLink& link, const MsgData_cChangeRide& request, Wardrobe& own) {
    // At stage 3 the IDs 1, 2, 3 and 101 pass; 4 is ignored without an answer.
    if (request.ID != whiteHorse && (request.ID < 1 || request.ID > own.ride.Stage)) return;
    MsgData_sChangeRideId change;
    change.ID = own.ride.RideID = request.ID;
    change.State = own.ride.RideState;
    link.Send(change);
    // Others see the new mount only while it is ridden. Otherwise TellRide shows it once the role
    // gets on.
    if (change.State == 1) link.Show(Ride, change.ID);
}

/// Each star costs the same. Behind the last stage there is nothing to feed for.
void FeedMount(GameServer& server, GameLink& link, const MsgData_cRideLvlUp& request, Wardrobe& own) {
    constexpr int32_t starsOfStage = 3, mounts = 1;
    MsgData_sRideInfo& ride = own.ride;
    const bool hasNext = link.Rows().Number("t_horse", ride.Stage + 1, "id") > 0;
    const std::vector<int> price = link.Rows().List("t_horse", ride.Stage, "consume_item");  // what, and how many
    MsgData_sRideLvlUpInfo reply;
    // Take comes last, so that nothing is taken from a role that has no mount or no further stage.
    // A price that isn't a pair of item and number costs nothing.
    if (ride.Stage == 0 || !hasNext || (price.size() == 2 && !server.Take(link, price[0], price[1]))) {
        reply.Result = refused;
    } else if (++ride.UpLevelNum, ++ride.StarProgress == starsOfStage) {
        // At stage 1 with 2 stars, the next feeding makes the third star: stars go back to 0, and
        // stage and mount both become 2. The new mount replaces whichever was chosen, the white
        // horse too.
        ride.StarProgress = 0;
        ride.RideID = ++ride.Stage;
        if (ride.RideState == 1) link.Show(Ride, ride.RideID);
    }
    // These are the current values after a refusal as well, so the client can take them over
    // without looking at the result.
    reply.RideLevel = ride.Stage;
    reply.StarProgress = ride.StarProgress;
    reply.UpType = request.Type;
    reply.UpLevelNum = ride.UpLevelNum;
    link.Send(reply);
    MsgData_sModleFightChange power;
    power.ModleType = mounts;
    // Stage 2 with 1 star gives 210. Stars stay below 3 here, so a new stage outweighs the stars
    // that it resets: 1 with 2 stars is 120, 2 with none is 200.
    power.Value = 100 * ride.Stage + 10 * ride.StarProgress;
    link.Send(power);
}

// The list is the same for each role. What differs, whether the robe is worn and whether it is
// hidden, goes out as looks.
void TellFashions(GameLink& link, const Wardrobe& own) {
    MsgData_sFashionsInfo fashions;
    MsgData_sFashionVO& robe = fashions.Fashions.emplace_back();
    robe.ID = festivalRobe;
    robe.Time = forever;
    robe.Level = 1;
    fashions.Count = 1;
    link.Send(fashions);
    link.Show(FashionState, own.fashionState);
    link.Show(FashionDress, own.fashion);
}

void Dress(GameLink& link, const MsgData_cDressFashion& request, Wardrobe& own) {
    constexpr int32_t putOn = 1;
    MsgData_sDressFashion reply;
    reply.Result = request.ID == festivalRobe ? fine : refused;
    reply.ID = request.ID;
    reply.OP = request.OP;
    link.Send(reply);
    // An OP other than putOn takes the robe off, which is look 0. A refused ID leaves the worn
    // fashion alone.
    if (reply.Result == fine) link.Show(FashionDress, own.fashion = request.OP == putOn ? request.ID : 0);
}

void HideFashions(GameLink& link, const MsgData_cUpdateFashionState& request, Wardrobe& own) {
    // Any state but 0 counts as hidden. The worn fashion isn't touched, so it is there again when
    // shown.
    link.Show(FashionState, own.fashionState = request.State != 0);
}

/// Of the role's special weapon at that level.
int32_t WeaponRow(const GameLink& link, int32_t level) { return 100 * link.job + level; }

void TellWeapon(GameLink& link, const Wardrobe& own) {
    link.Send(own.weapon);
    // Rows go by job and level: job 2 at level 3 gives the rows 201 and 203. The strength follows
    // the level reached, not the model shown.
    link.Strengthen(Source::SpecialWeapon,
                    Strength::Of(link.Rows(), "t_shenbing", WeaponRow(link, 1), WeaponRow(link, own.weapon.level)));
    // Model level 0 means that there is no weapon to show yet.
    if (own.weapon.modelLevel == 0) return;
    MsgData_sMagicWeaponChangeModel shown;
    shown.level = own.weapon.modelLevel;
    link.Send(shown);
    link.Show(SpecialWeapon, shown.level);
}

void ImproveWeapon(GameLink& link, const MsgData_cMagicWeaponLevelUp&, Wardrobe& own) {
    MsgData_sMagicWeaponLevelUp reply;
    // The price stands in the row of the next level. If it can't be paid, level, model and count
    // stay as they are, and the answer carries the old count.
    reply.result = link.Pay("t_shenbing", WeaponRow(link, own.weapon.level + 1)) ? fine : refused;
    if (reply.result == fine) {
        own.weapon.modelLevel = ++own.weapon.level;  // it is in the hand at once
        ++own.weapon.uplevelNum;
        TellWeapon(link, own);
    }
    reply.uplevelNum = own.weapon.uplevelNum;
    link.Send(reply);
}

void ChangeWeapon(GameLink& link, const MsgData_cMagicWeaponChangeModel& request, Wardrobe& own) {
    // A role may show the model of a lower level that it has reached; its strength stays. Levels
    // out of range are ignored.
    if (request.level < 1 || request.level > own.weapon.level) return;
    own.weapon.modelLevel = request.level;
    TellWeapon(link, own);
}

void TellCape(GameLink& link, const Wardrobe& own) {
    link.Send(own.cape);
    // Unlike the weapon's, these rows don't depend on the job: the level is the row.
    link.Strengthen(Source::Cape, Strength::Of(link.Rows(), "t_shield", 1, own.cape.level));
}

void ImproveCape(GameLink& link, const MsgData_cPiFengLevelUp&, Wardrobe& own) {
    MsgData_sPiFengLevelUp reply;
    reply.result = link.Pay("t_shield", own.cape.level + 1) ? fine : refused;
    if (reply.result == fine) {
        // The new level is worn at once, even if the role had chosen a lower one.
        own.cape.useLevel = ++own.cape.level;
        TellCape(link, own);
    }
    reply.level = own.cape.level;
    link.Send(reply);
}

void ChangeCape(GameLink& link, const MsgData_cPiFengChangeModel& request, Wardrobe& own) {
    MsgData_sPiFengChangeModel reply;
    // This one answers a refusal too, repeating the level that was asked for.
    reply.result = request.level <= own.cape.level ? fine : refused;
    reply.level = request.level;
    if (reply.result == fine) own.cape.useLevel = request.level;
    link.Send(reply);
}

/// For the choice of a role, which knows of nothing hidden.
void Remember(MsgData_sLoginRole& role, std::map<int32_t, int32_t> looks) {
    constexpr int32_t dress = 3, weapon = 4, wing = 19;
    // Reading a key that is missing puts a 0 into the map. As the map is a copy, the looks of the
    // link don't grow by this.
    role.Dress = looks[dress];
    role.Weapon = looks[weapon];
    role.Wing = looks[wing];
    role.MagicWeapon = looks[SpecialWeapon];
    role.FashionDress = looks[FashionState] ? 0 : looks[FashionDress];
}

}  // namespace

// The look is stored first, because Remember reads it from there. Only the account's entry with
// this role's ID is updated.
void GameLink::Show(int32_t what, int32_t value) {
    looks[what] = value;
    for (MsgData_sLoginRole& own : m_server.m_accounts[account])
        if (own.ID == role) Remember(own, looks);
    MsgData_sPlayerShowChanged change;
    change.RoleID = role;
    change.Type = what;
    change.Value = value;
    m_server.ForEachLink([&](GameLink& link) {
        // A link needn't have its own role among those it sees, so it is named separately.
        if (&link == this || link.view.seen.contains(role)) link.Send(change);
    });
}

void AddWardrobe(GameServer& server) {
    // Each handler below captures this same collection, so a change made by one is seen by the
    // others.
    auto all = MakeRoles<Wardrobe>();
    // A role comes in on foot, whatever it did when it left. Its stage, stars and chosen mount
    // stay.
    server.OnLogin([all](GameLink& link) { (*all)[link.role].ride.RideState = 0; });
    server.OnLink([all](GameLink& link) {
        const Wardrobe& own = (*all)[link.role];
        TellWeapon(link, own);
        TellCape(link, own);
        TellFashions(link, own);
        TellRide(link, own);
    });
    // Looks up by role ID rather than by link, as the role asked about is another one.
    server.TellMount = [all](int64_t role, MsgData_sOtherMountInfoRet& mount) {
        const MsgData_sRideInfo& own = (*all)[role].ride;
        mount.RideLevel = own.Stage;
        mount.StarProgress = own.StarProgress;
        mount.RideSelect = own.RideID;
    };
    server.OnLevel([all](GameLink& link) { OpenMounts(link, (*all)[link.role].ride); });
    Answer(server, all, Mount);
    Answer(server, all, ChangeMount);
    // Registered by hand because feeding needs the server to take the items; the other handlers
    // get by with link, request and wardrobe.
    server.On(NetMsgDef::C_RIDE_LEVEL_UP, [all, &server](GameLink& link, const Request& request) {
        FeedMount(server, link, Unpacked<MsgData_cRideLvlUp>(request), (*all)[link.role]);
    });
    Answer(server, all, Dress);
    Answer(server, all, HideFashions);
    Answer(server, all, ImproveWeapon);
    Answer(server, all, ChangeWeapon);
    Answer(server, all, ImproveCape);
    Answer(server, all, ChangeCape);
}

}  // namespace demo
