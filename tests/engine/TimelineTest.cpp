/*
 * Plays small scenes built from JSON and checks the order in which their clips and events begin
 * and end. NoteBehaviour and NoteEvent add to the string events, a word or name at the beginning
 * and the same with a slash at the end, and the tests compare it after letting time pass. A clip
 * "x" also calls meanwhile, through which a test acts on the player from inside a clip. Both
 * variables outlast a test, so the fixture clears events, and meanwhile must be set before an "x"
 * is played.
 */
#include "engine/timeline/Timeline.h"

#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/timeline/Sequencer.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

std::string events;
std::function<void(TimelinePlayer&)> meanwhile;  // done by the clip "x"

struct NoteBehaviour : ClipBehaviour {
    std::string word;
    Ref<Node> place;

    void Begin() override {
        // Noted before the clip acts or throws, so that a failing one shows up as well.
        events += word + (place ? "@" + place->Name() : "") + " ";
        if (word == "x") meanwhile(*player);
        if (word == "!") throw std::runtime_error("a clip that fails");
    }
    void End() override { events += "/" + word + " "; }
    static void Fields(auto& type) {
        type.template Field<&NoteBehaviour::word>().template Field<&NoteBehaviour::place>();
    }
};

struct NoteEvent : SequencerEvent {
    float grows = 0;
    void FireEvent() override { events += Owner().Name() + " "; }
    // Stretches the event while it is under way; a duration that is longer already stays.
    void ProcessEvent(float) override { duration = std::max(duration, grows); }
    void EndEvent() override { events += "/" + Owner().Name() + " "; }
    static void Describe(TypeBuilder<NoteEvent>& type) {
        type.Name("NoteEvent").Base<SequencerEvent>().Field<&NoteEvent::grows>();
    }
};

class TimelineTest : public testing::Test, public TestWorld {
protected:
    TimelineTest() {
        RegisterTimelineTypes();
        RegisterTypes<ClipTrack<NoteBehaviour>, NoteEvent>();
        events.clear();
    }
    static TimelinePlayer& Make(const std::string& clips) {
        // The track is a template, so the JSON takes its registered name from the type.
        const std::string& track = TypeOf<ClipTrack<NoteBehaviour>>().name;
        const auto scene = ReadTemplate("Scene",
                                        R"({"name": "Scene", "components": [{"type": "TimelinePlayer"},
            {"type": ")" + track + R"(", "clips": [)" +
                                            clips + R"(]}],
            "children": [{"name": "Gate", "components": [{"type": "ActivationTrack", "bound": "Gate/Lamp",
                "clips": [{"start": 0.1, "duration": 0.2}]}], "children": [{"name": "Lamp", "active": false}]}]})",
                                        {});
        return *Instantiate(scene->Root()).Get<TimelinePlayer>();
    }
};

}  // namespace

TEST_F(TimelineTest, ClipsBeginInTheirOrderAndEndInTime) {
    // The clips are listed out of order. They begin by their start, and the two at 0.1 in the
    // order of the list, "!" before "b".
    TimelinePlayer& player = Make(
        R"({"start": 0.3, "word": "c"}, {"word": "a", "duration": 0.2, "place": "Gate"}, {"start": 0.1, "word": "!"},
           {"start": 0.1, "word": "b", "duration": 0.5})");
    const SceneObject& lamp = player.GetNode().FindChild("Gate/Lamp")->Owner();
    Pass(0.1f);
    EXPECT_EQ(events, "") << "it waits to be played";
    player.Play();
    Frame();
    EXPECT_EQ(events, "a@Gate ");
    EXPECT_FALSE(lamp.IsActive());
    // A little past 0.14 "a" still runs, while "!" has begun and ended in one step, as it has no
    // duration. The lamp is on from 0.1 to 0.3.
    Pass(0.14f);
    EXPECT_EQ(events, "a@Gate ! b /! ") << "one that fails stops no other";
    EXPECT_TRUE(lamp.IsActive());
    // Past 0.34 "a" has ended at 0.2 and "c" has come and gone at 0.3. The player goes on because
    // "b" lasts until 0.1 + 0.5 = 0.6.
    Pass(0.2f);
    EXPECT_EQ(events, "a@Gate ! b /! /a c /c ");
    EXPECT_FALSE(lamp.IsActive());
    EXPECT_TRUE(player.IsPlaying());
    Pass(0.3f);
    EXPECT_EQ(events, "a@Gate ! b /! /a c /c /b ");
    EXPECT_FALSE(player.IsPlaying());

    // Of a long frame nothing is lost.
    events.clear();
    player.Play();
    Frame(0.01f);
    // One step covers all the rest. Beginnings come first and the ends follow in the same order,
    // so "c" begins before "/a", although 0.2 lies before 0.3.
    Frame(10);
    Frame();
    EXPECT_EQ(events, "a@Gate ! b c /a /! /b /c ");
}

TEST_F(TimelineTest, AClipMayStopReplayOrRemoveItsScene) {
    struct Case {
        const char* what;
        std::function<void(TimelinePlayer&)> act;
        const char* events;
    };
    // The new run begins "x" again, which calls the same function; without this flag it would
    // start over without end.
    bool isFirst = true;
    const Case cases[] = {
        {"stopped", [](TimelinePlayer& player) { player.Stop(); }, "a x /a /x "},
        {"played anew",
         [&](TimelinePlayer& player) {
             if (std::exchange(isFirst, false)) player.Play();
         },
         "a x /a /x a x /a /x z /z "},
        {"removed", [](TimelinePlayer& player) { DestroyNow(player.Owner()); }, "a x /a /x "},
        {"switched off", [](TimelinePlayer& player) { player.Owner().SetActive(false); }, "a x /a /x "},
    };
    for (const Case& one : cases) {
        events.clear();
        meanwhile = one.act;
        Make(R"({"word": "a"}, {"word": "x"}, {"start": 0.1, "word": "z"})").Play();
        // Long enough for "z" at 0.1, so where it is missing the run was over.
        Pass(0.4f);
        EXPECT_EQ(events, one.events) << one.what;
    }
}

TEST_F(TimelineTest, ASequenceFiresItsEvents) {
    // "long" fires although its object is switched off, while "never" doesn't, because its
    // component is disabled. Without a fireTime an event comes at the start.
    const auto scene = ReadTemplate("Scene", R"({"name": "Scene", "components": [{"type": "Sequencer"}], "children": [
        {"name": "late", "components": [{"type": "NoteEvent", "fireTime": 0.2}]},
        {"name": "long", "active": false, "components": [{"type": "NoteEvent", "grows": 0.4}]},
        {"name": "never", "components": [{"type": "NoteEvent", "enabled": false}]},
        {"name": "lamp", "active": false},
        {"name": "light", "components": [{"type": "ActivationEvent", "AffectedObject": "lamp", "duration": 0.1}]}]})",
                                    {});
    auto& sequence = *Instantiate(scene->Root()).Get<Sequencer>();
    const SceneObject& lamp = sequence.GetNode().FindChild("lamp")->Owner();
    sequence.Play();
    Frame();
    EXPECT_TRUE(lamp.IsActive());
    // By now "late" has come and gone at 0.2 and the lamp went off after 0.1. The sequence still
    // plays because "long" has stretched itself to 0.4.
    Pass(0.26f);
    EXPECT_EQ(events, "long late /late ");
    EXPECT_FALSE(lamp.IsActive());
    EXPECT_TRUE(sequence.IsPlaying());
    Pass(0.2f);
    EXPECT_EQ(events, "long late /late /long ");
    EXPECT_FALSE(sequence.IsPlaying());
}
