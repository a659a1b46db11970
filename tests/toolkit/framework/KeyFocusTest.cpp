// The frame around the control that the player has chosen with the arrow keys. It begins at the yellow button, if there is one.
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Keys.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/RichTextLinkSelector.h"

using namespace engine;
using namespace world;
using UI::Popups::MessagePopup;

// If the framed control can't be used, the frame moves to another control after a second, see KeyFocus::ChooseForPlayer.
static constexpr double timeUntilFrameMoves = 1.5;  // s

// ---- moving the frame

namespace {

//    A      B
//   Bar    Off    can't be pressed
//     Amount      a slider from 0 to 3
//       C         yellow, so the frame begins here
struct ManyControls : Keys {
  Ref<SceneObject> choice;
  // Bar and Off are unusable in different ways: the Button component of Bar is disabled, while Off
  // keeps its component but isn't interactable. The frame has to skip both.
  ManyControls() {
    const std::string usable = QuietButton("A", -250, 300) + QuietButton("B", 250, 300) + YellowButton("C", 0, -300);
    const std::string unusable =
        QuietButton("Bar", -250, 150) + QuietButton("Off", 250, 150, R"("KovraButton": { "interactable": false })");
    const std::string slider =
        R"("use": "widgets/slider", "rect": ["center", 0, 0, 600, 72], "Slider": { "max": 3, "wholeNumbers": true })";
    choice = Show(usable + unusable + Element("Amount", slider));
    // In the game, the bar of a car's condition is disabled like this if the car needs no repair.
    choice->FindDescendant("Bar")->Get<Button>()->SetEnabled(false);
    ShowFrame();
  }
};

}  // namespace

TEST_F(ManyControls, ArrowsMoveTheFrameToTheNextUsableControl) {
  // The first Up leads from C to the slider, the second to A, past Bar in the row between them.
  EXPECT_EQ(PressedBy({Key::Up, Key::Up, Key::Return}), "A");
  // The result lists only the presses of this call, in their order, so the A pressed above isn't
  // in it again.
  EXPECT_EQ(PressedBy({Key::Right, Key::Return, Key::Left, Key::Return}), "B A");
}

TEST_F(ManyControls, TheFrameSurroundsItsControl) {
  Press({Key::Up, Key::Up});
  const RectTransform& frame = RectOf(*Frame());
  const RectTransform& control = RectOf(*choice->FindDescendant("A"));
  EXPECT_LT(Distance(Vector2(frame.Position()), Vector2(control.Position())), 1);
  EXPECT_GT(frame.Width(), control.Width());
  // Together with the width above, this keeps the frame close to its control: wider than the
  // button, but less than 50 units taller.
  EXPECT_LT(frame.Height(), control.Height() + 50);
}

TEST_F(ManyControls, ArrowsMoveASlider) {
  // Up frames the slider, and each Right then adds one whole step, from 0 to 2, instead of moving
  // the frame.
  Press({Key::Up, Key::Right, Key::Right});
  EXPECT_EQ(choice->FindDescendant("Amount")->Get<Slider>()->Value(), 2);
  EXPECT_EQ(PressedBy({Key::Return}), "C") << "Return presses the slider";
  // Down isn't used up by the slider as Left and Right are, so the frame can leave it for C.
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "C");
}

TEST_F(Keys, ControlsBeyondTheScreenCannotBePressed) {
  const std::string leftOfTheScreen = R"("use": "widgets/button-quiet", "rect": ["left", -398, 0, 400, 104])";
  Show(Element("Outside", leftOfTheScreen) + Cover("Cover"));
  Press({Key::Return});
  // Gives the frame time to look for another control. There is none that can be used, so the next
  // Return must record nothing either.
  Play(timeUntilFrameMoves);
  EXPECT_EQ(PressedBy({Key::Return}), "");
}

// ---- links in texts

namespace {

struct Links : Keys {
  Ref<SceneObject> text;
  Links() {
    const std::string textWithLinks = R"("rect": ["center", 0, 0, 800, 100], )"
                                      R"("TextLabel": { "text": "Read <link=a>this</link> and <link=b>that</link>" })";
    text = Show(Element("Text", textWithLinks) + QuietButton("Below", 0, -300))->Child("Text");
    // Both calls work on the same text object. The number passed with the action is the link's
    // position in the text, from 0, and not the id in its tag.
    for (const int link : {0, 1})
      RichTextLinkSelector::SetupLinkSelector(text)->SetLinkPressedAction(
          To(this, [this, link] { Record("link " + std::to_string(link)); }), link);
    ShowFrame();
  }
};

}  // namespace

TEST_F(Links, AreFramedOnlyByTheArrowKeys) {
  // Neither control is yellow, yet the frame begins at the button and not at a link.
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
  // Left makes the result independent of which of the two links Up arrives at.
  EXPECT_EQ(PressedBy({Key::Up, Key::Left, Key::Return}), "link 0");
  EXPECT_EQ(PressedBy({Key::Right, Key::Return}), "link 1");
}

TEST_F(Links, LoseTheFrameWhenTheTextChanges) {
  EXPECT_EQ(PressedBy({Key::Up, Key::Left, Key::Right, Key::Return}), "link 1");
  // The framed link no longer exists after this, so the frame has to find another control, and the
  // button is the only one left.
  text->Get<TextLabel>()->SetText("No links");
  Play(timeUntilFrameMoves);
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
}

// ---- when the frame is hidden

TEST_F(Keys, TheFrameIsHiddenWhileItsButtonIsInvisible) {
  // An alpha of 0 leaves the button active, so this differs from a button that is switched off.
  const Ref<SceneObject> choice = Show(YellowButton("Next", 0, 0, R"("CanvasGroup": { "alpha": 0 })"));
  Press({Key::Return});
  Play(timeUntilFrameMoves);
  EXPECT_FALSE(Frame()->IsActive());
  choice->FindDescendant("Next")->Get<CanvasGroup>()->SetAlpha(1);
  Press({Key::Return});
  Play(timeUntilFrameMoves);
  EXPECT_TRUE(Frame()->IsActive());
}

TEST_F(Keys, TheFrameIsHiddenDuringTransitions) {
  Show(YellowButton("A", 0, 0));
  ShowFrame();
  EXPECT_TRUE(Frame()->IsActive());
  UIScreenManager::SwitchScreen(UIScreenType::Game);
  // A single frame is enough: the frame must disappear as soon as the transition begins, not after
  // the usual delay.
  Frames(1);
  EXPECT_TRUE(UIScreenManager::Transitioning());
  EXPECT_FALSE(Frame()->IsActive());
}

TEST_F(Keys, TheFrameIsHiddenOnceItsButtonIsCovered) {
  const Ref<SceneObject> choice = Show(List(320, ListRow("A", 0) + ListRow("B", -100)) + Cover("Cover"));
  // The cover has to be off at first, or the arrow keys couldn't frame a row. Switching it on then
  // covers a control that already has the frame.
  choice->Child("Cover")->SetActive(false);
  Press(Key::Down, 2);
  EXPECT_TRUE(Frame()->IsActive());
  choice->Child("Cover")->SetActive(true);
  Frames(1);
  EXPECT_FALSE(Frame()->IsActive());
}

// ---- popups

TEST_F(Keys, APopupTakesTheFrameAndReturnsIt) {
  Show(QuietButton("A", 0, 300) + QuietButton("B", 0, -300));
  ShowFrame();
  // Up and then Down leads to B from either button, so the test doesn't depend on where the frame
  // began.
  EXPECT_EQ(PressedBy({Key::Up, Key::Down, Key::Return}), "B");
  const Ref<SceneObject> popup = Show(Cover("Cover") + YellowButton("Over", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "Over");
  popup->Destroy();
  Play(.5);
  // B was chosen by the player before the popup opened, and has to be framed again without another
  // arrow key.
  EXPECT_EQ(PressedBy({Key::Return}), "B");
}

TEST_F(Keys, APopupOverAnotherReturnsTheFrame) {
  UIPopupManager::CreatePopup<UIPopupBase>(UIPopupType::Races_VersusEnter);  // any popup with a close button
  Play(1);
  // The arrow keys move the frame to the close button, which is the position to be restored later.
  Press({Key::Down, Key::Up});
  EXPECT_EQ(FramedControl(), "CloseButton");
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), nullptr);
  Play(1);
  // Return presses a button of the message, which closes it. The first popup must stay open, hence
  // the count of 1 below.
  Press({Key::Left, Key::Return});
  Play(1);
  EXPECT_EQ(popups->ActivePopups().size(), 1u);
  EXPECT_EQ(FramedControl(), "CloseButton");
}

TEST_F(Keys, ARotationResetsTheFramesEarlierPositions) {
  // In landscape, this button stands where B was in portrait.
  const std::string movingButton = R"("use": "widgets/button-quiet", "rect": ["bottom-left", 340, 608, 400, 104], )"
                                   R"("rect@portrait": ["center", 0, 0, 400, 104])";
  // On a portrait screen of 1080 by 1920 units, the lower left corner of B, if it is 400 by 104,
  // is at 540 - 200 = 340 and 960 - 300 - 52 = 608. These are the numbers of Elsewhere in
  // landscape.
  Show(YellowButton("A", 0, 300) + Element("Elsewhere", movingButton) + QuietButton("B", 0, -300));
  ShowFrame();
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Return}), "B");
  const Ref<SceneObject> popup = Show(Cover("Cover") + YellowButton("Over", 0, 0));
  Play(.5);
  // The rotation happens while the popup has the frame. If the remembered position were still used
  // afterwards, Return would press Elsewhere; after a reset, the frame begins at the yellow button
  // again.
  SetPortrait(false);
  Play(.5);
  popup->Destroy();
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "A");
}

// ---- races, in which the arrow keys drive the car

TEST_F(Keys, SteeringAtTheEndOfARaceChoosesNothing) {
  RecordingScreen::isRace = true;
  Go(UIScreenType::Game);
  // The key stays down from the race until the buttons of the end screen have been there for 2 s.
  // Only a new press of Up, after the key was released, may move the frame from GoOn to A.
  Input::KeyDown(Key::Up);
  Play(.5);
  Go(UIScreenType::GameEnd);
  Show(QuietButton("A", 0, 300) + YellowButton("GoOn", 0, -300));
  Play(2);
  Input::KeyUp(Key::Up);
  EXPECT_EQ(PressedBy({Key::Return}), "GoOn");
  EXPECT_EQ(PressedBy({Key::Up, Key::Return}), "A");
}

TEST_F(Keys, ArrowsSteerWhileAHintIsOpen) {
  Go(UIScreenType::Game);
  // Any message with two buttons.
  const auto hint = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), nullptr);
  Play(1);
  // Outside a race, the arrow keys frame a button of the message without pressing it, hence the
  // empty result.
  EXPECT_EQ(PressedBy({Key::Left, Key::Left}), "");
  const std::string framedBefore = FramedControl();
  // From here on, the same open message must ignore the arrow keys.
  RecordingScreen::isRace = true;
  Play(1);
  Press({Key::Right, Key::Right});
  EXPECT_TRUE(hint);
  // Without this check, the comparison below would also hold if nothing had been framed at all.
  EXPECT_NE(framedBefore, "");
  EXPECT_EQ(FramedControl(), framedBefore);
}
