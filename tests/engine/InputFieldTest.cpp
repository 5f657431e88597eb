/*
 * Drives text fields as a player would, with fed keys, typed text, compositions and presses, and
 * compares text, caret and selection with what is expected. The fixture builds a field in a test
 * world, turns a string of steps into input calls, and writes the field's state back as one
 * string, so that a case is little more than two strings. A field has to be selected, by call or
 * by a press, before the steps can edit it. The tests look at its text after a frame, while the
 * input's own key state can be asked right after feeding.
 */
#include "engine/ui/InputField.h"

#include <gtest/gtest.h>

#include <map>
#include <sstream>

#include "engine/core/Layers.h"
#include "engine/render/Window.h"
#include "engine/ui/Image.h"
#include "tests/support/engine/TestUi.h"

using namespace engine;

namespace {

class InputFieldTest : public testing::Test, public TestUi {
protected:
    InputField& Field(Rect box, bool multiline = false) {
        auto& field = Add<Image>("field", box).Owner().Add<InputField>();
        auto& label = Add<Text>("text", {0, 0, box.width, box.height}, &field.Owner());
        // A press on the letters has to reach the image behind them, which is on the same object
        // as the field.
        label.raycastTarget = false;
        field.label = label;
        field.multiline = multiline;
        return field;
    }

    /// On the screen, the place before that UTF-16 unit of a field's text.
    static Vec2 Before(const InputField& field, int unit) {
        // The layout is brought up to date first, or the caret would be measured in an older text.
        // The point returned lies half a unit right of the caret and half its height below its
        // top, so it is inside the line and nearest to this place between two characters.
        RectNode& rect = field.label->GetRect();
        field.label->UpdateLayout();
        TextLayout::Caret caret = field.label->Layout().CaretAt(unit, rect.LocalRect());
        return Vec2(rect.ToWorld({caret.top, 0})) + Vec2(0.5f, -caret.height / 2);
    }

    /// The field's text with its caret, "|", and the other end of what is selected, "^".
    static std::string State(const InputField& field) {
        // Caret() and Anchor() count bytes of the UTF-8 text here, unlike the UTF-16 units that
        // Before() takes. The mark further back is put in first, as an insertion would shift a
        // place behind it. With "abcd", caret 2 and anchor 4, the text becomes "abcd^" and then
        // "ab|cd^". Where both are equal nothing is selected, and "^" is left out.
        std::string text = field.GetText();
        bool after = field.Anchor() > field.Caret();
        if (after) text.insert(field.Anchor(), "^");
        text.insert(field.Caret(), "|");
        if (field.Anchor() < field.Caret()) text.insert(field.Anchor(), "^");
        return text;
    }

    /// One word a step; all that lies between two frames ("/") happens in one. A word without a mark is typed text,
    /// "<Left" a key, "^Left" one with Shift, "@C" one with Control, "~ha" what an input method has so far. "(3"
    /// presses before the third character, ")5" lets go before the fifth, "!" presses beside the field.
    void Do(const InputField& field, const std::string& steps) {
        // A key that a new step needs has to be added here: at() throws for an unknown name, which
        // fails the test.
        static const std::map<std::string, Key> keys{{"Left", Key::Left},
                                                     {"Right", Key::Right},
                                                     {"Up", Key::Up},
                                                     {"Down", Key::Down},
                                                     {"Home", Key::Home},
                                                     {"End", Key::End},
                                                     {"Back", Key::Backspace},
                                                     {"Delete", Key::Delete},
                                                     {"Return", Key::Return},
                                                     {"A", Key::A},
                                                     {"C", Key::C},
                                                     {"V", Key::V},
                                                     {"X", Key::X}};
        std::istringstream words(steps);
        for (std::string word; words >> word;) {
            std::string rest = word.substr(1);
            Key held = word[0] == '^' ? Key::Shift : word[0] == '@' ? Key::Control : Key::None;
            if (word == "/") {
                Frame();
            } else if (word == "!") {
                Tap({1000, 600});
            } else if (word[0] == '(') {
                // The number counts from zero, so "(2" presses between the second and the third
                // character. The place is read from the label as it is now, which is why the cases
                // put a "/" between typing and pressing.
                Down(Before(field, std::stoi(rest)));
            } else if (word[0] == ')') {
                // The move comes before the release so that the field sees a drag to this place.
                // With the number of the press, as in "(1 )1", it is a plain click.
                MoveTo(Before(field, std::stoi(rest)));
                Up(Before(field, std::stoi(rest)));
            } else if (word[0] == '~') {
                Input::FeedComposition(rest);
            } else if (word[0] == '<' || held != Key::None) {
                // The modifier goes down before the key and up after it, so that the key's press
                // falls within it.
                Input::FeedKey(held, true);
                Input::FeedKey(keys.at(rest), true);
                Input::FeedKey(keys.at(rest), false);
                Input::FeedKey(held, false);
            } else {
                Input::FeedText(word);
            }
        }
        // Works off what was fed last, so callers can look at the field right away.
        Frame();
    }
};

}  // namespace

TEST_F(InputFieldTest, KeysCompositionsAndClicksEditTheText) {
    struct Case {
        const char *steps, *state;
        const char* shown = nullptr;  // where it isn't the text
    };
    // The second case goes "ab|", "|ab", "c|ab", "ca|b", "cad|b". A composition shows in the label
    // but isn't part of GetText() until it is finished, hence the third string: "a ~한" leaves the
    // text at "a" while the label reads "a한".
    const Case cases[] = {
        {"abcdef <Back <Back <Back xyz", "abcxyz|"},
        {"ab <Left <Left c <Right d", "cad|b"},
        {"검剑 <Left <Back <Delete a", "a|"},
        // Selections.
        {"abcd ^Left ^Left", "ab|cd^"},
        {"abcd ^Left ^Left x", "abx|"},
        {"abcd <Home ^Right ^Right <Delete", "|cd"},
        {"abcd <Home ^End <Left", "|abcd"},
        {"abcd @A <Back", "|"},
        {"MMMMMMMM / (2 )6", "MM^MMMM|MM"},
        {"MMMM / (1 )1 x", "Mx|MMM"},
        {"MMMM / (1 )1 ^End @X <Home @V", "MMM|M"},
        {"ab @A @C <Right @V @V", "ababab|"},
        {"@V", "|"},
        // A syllable grows, is finished by the next, and by a click.
        {"a ~ㅎ ~하 ~한", "a|", "a한"},
        {"ab <Left ~ㅎ ~하 ~한 ~ 한 ~ㄱ", "a한|b", "a한ㄱb"},
        {"ab @A ~ni", "|", "ni"},
        {"a ~ni'hao ~ 你好 !", "a你好|"},
        {"a ~한 !", "a한|"},
        {"MM ~한 / (1 )1 한 x", "Mx|M한"},
        {"a ~한 ~", "a|"},
        // Keys that the input method leaves alone overtake the text that they end.
        {"~한 <Left _ ~ 한 b", "_b|한"},
    };
    auto& field = Field({0, 0, 300, 40});
    for (const Case& item : cases) {
        // The cases share one field and one clipboard. Both are emptied, or "@V" alone would paste
        // what an earlier case had copied.
        field.SetText("");
        window::SetClipboard("");
        Pointers::Select(&field.Owner());
        Do(field, item.steps);
        EXPECT_EQ(State(field), item.state) << item.steps;
        EXPECT_EQ(field.label->text, item.shown ? item.shown : field.GetText()) << item.steps;
        Pointers::Select(nullptr);
    }
}

TEST_F(InputFieldTest, ArrowsGoThroughTheLinesAndTheCaretStaysInside) {
    auto& field = Field({0, 0, 300, 60}, true);
    Pointers::Select(&field.Owner());
    // Up leaves the end of "MMMM" for the end of the shorter "MM" above it.
    Do(field, "MMMM <Return MM <Return MMMM <Up");
    EXPECT_EQ(State(field), "MMMM\nMM|\nMMMM");
    // The next Up starts from where the caret is now, behind two letters, and not from the four of
    // the last line, so the anchor stands at 2.
    Do(field, "<Up ^Down");
    EXPECT_EQ(State(field), "MM^MM\nMM|\nMMMM");
    Do(field, "<Home x <Down <End y");
    EXPECT_EQ(State(field), "MMMM\nxMM\nMMMMy|");
    // Makes 23 lines, far more than a height of 60 can show, so the text has to scroll for the
    // caret to stay in view.
    for (int i = 0; i < 20; ++i) Do(field, "<Return M");
    auto caretIsInside = [&] {
        // The caret's byte offset serves as a UTF-16 unit only because the text is plain ASCII.
        Vec2 caret = Before(field, static_cast<int>(field.Caret()));
        return caret.y > 0 && caret.y < 60;
    };
    EXPECT_TRUE(caretIsInside());
    for (int i = 0; i < 22; ++i) Do(field, "<Up");
    EXPECT_TRUE(caretIsInside());
    EXPECT_EQ(field.Caret(), 1u);
}

TEST_F(InputFieldTest, TheClipboardLeadsFromOneFieldToAnother) {
    // The first field has several lines and the second has one, so the line break that is copied
    // arrives as a space.
    auto &from = Field({0, 0, 300, 40}, true), &to = Field({0, 100, 300, 40});
    Pointers::Select(&from.Owner());
    Do(from, "one <Return two @A @C");
    Tap(Before(to, 0));
    Do(to, "@V !");
    EXPECT_EQ(to.GetText(), "one two");
}

TEST_F(InputFieldTest, AKeyBelongsToTheGameOrToTheField) {
    auto& field = Field({0, 0, 300, 40});
    // Pressed before the field is selected, so this press belongs to the game until its release.
    Input::FeedKey(Key::W, true);
    Pointers::Select(&field.Owner());
    Frame();
    // The held key repeats: the game keeps it, and nothing is typed.
    Input::FeedKey(Key::W, true);
    Input::FeedText("w");
    EXPECT_TRUE(Input::KeyHeld(Key::W));
    Input::FeedKey(Key::W, false);
    EXPECT_FALSE(Input::KeyHeld(Key::W));
    // A new press while the field is selected is the field's: it types, and the game sees neither
    // KeyDown nor KeyHeld. One "w" in the end shows that the text fed with the repeat above was
    // dropped.
    Input::FeedKey(Key::W, true);
    Input::FeedText("w");
    EXPECT_FALSE(Input::KeyHeld(Key::W) || Input::KeyDown(Key::W));
    Frame();
    EXPECT_EQ(field.GetText(), "w");
    // Return ended the edit: held on, it opens no chat.
    Input::FeedKey(Key::Return, true);
    Frame();
    EXPECT_FALSE(Input::IsTyping());
    Input::FeedKey(Key::Return, true);
    EXPECT_FALSE(Input::KeyTyped(Key::Return));
    // A release and a new press are what gives Return back to the game; the repeat above didn't
    // count as typed.
    Input::FeedKey(Key::Return, false);
    Input::FeedKey(Key::Return, true);
    EXPECT_TRUE(Input::KeyDown(Key::Return));
}

TEST_F(InputFieldTest, AHiddenPanelsFieldIsNoLongerSelected) {
    NameLayers({"Default", "outui"});
    auto& field = Field({0, 0, 300, 40});
    Pointers::Select(&field.Owner());
    Frame();
    EXPECT_TRUE(Input::IsTyping());
    // Nobody calls Select(nullptr) here: the next frame itself finds the field on the other layer
    // and drops the selection, which ends the typing too.
    field.Owner().SetLayerOfTree(1);
    Frame();
    EXPECT_FALSE(Input::IsTyping() || Pointers::Selected());
    NameLayers({"Default"});
}
