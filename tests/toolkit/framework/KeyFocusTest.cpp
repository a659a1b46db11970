#include <optional>
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Keys.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/RichTextLinkSelector.h"

using namespace engine;
using namespace world;

// Yellow buttons are the main buttons of a screen. If there is only one, Return presses it without a frame.

// If the frame contains no usable control for a second, KeyFocus::ChooseForPlayer moves the frame to a usable control.
static constexpr double timeUntilFrame = 1.5;  // s

TEST_F(Keys, ReturnPressesTheOnlyYellowButton) {
  Show(YellowButton("Yellow", 0, 200) + QuietButton("Quiet", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "Yellow");
}

TEST_F(Keys, ReturnIgnoresYellowButtonsThatCannotBePressed) {
  const Ref<SceneObject> choice = Show(YellowButton("First", 0, 200) + YellowButton("Second", 0, -200));
  const Ref<SceneObject> second = choice->FindDescendant("Second");
  second->SetActive(false);
  EXPECT_EQ(PressedBy({Key::Return}), "First") << "a hidden button counts as a choice";
  second->SetActive(true);
  second->Get<Button>()->SetInteractable(false);
  Tap({5, 5});  // a touch hides the frame
  EXPECT_EQ(PressedBy({Key::Return}), "First") << "a disabled button counts as a choice";
}

TEST_F(Keys, ReturnDoesNotChooseBetweenTwoYellowButtons) {
  Show(YellowButton("First", 0, 200) + YellowButton("Second", 0, -200) + QuietButton("Quiet", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Quiet");
}

TEST_F(Keys, MovingTheMouseDoesNotCancelReturn) {
  Show(YellowButton("A", 0, 0));
  Input::KeyDown(Key::Return);
  Frames(3);
  Input::MouseMove({5, 5});
  Frames(3);
  Input::KeyUp(Key::Return);
  Frames(3);
  EXPECT_EQ(pressed, "A");
}

TEST_F(Keys, TheFrameIsHiddenWhileItsButtonIsInvisible) {
  const Ref<SceneObject> choice = Show(YellowButton("Next", 0, 0, R"("CanvasGroup": { "alpha": 0 })"));
  const Ref<SceneObject> frame = Frame();
  for (bool isVisible : {false, true}) {
    choice->FindDescendant("Next")->Get<CanvasGroup>()->SetAlpha(isVisible);
    Press({Key::Return});
    Play(timeUntilFrame);
    EXPECT_EQ(frame->IsActive(), isVisible);
  }
}

//    A      B
//   Bar    Off    can't be pressed
//     Amount      a slider
//       C         yellow, so the frame begins here
TEST_F(Keys, ArrowsMoveTheFrameBetweenControls) {
  const std::string slider =
      R"("use": "widgets/slider", "rect": ["center", 0, 0, 600, 72], "Slider": { "max": 3, "wholeNumbers": true })";
  const Ref<SceneObject> choice = Show(QuietButton("A", -250, 300) + QuietButton("B", 250, 300) + QuietButton("Bar", -250, 150) +
      QuietButton("Off", 250, 150, R"("KovraButton": { "interactable": false })") + Element("Amount", slider) +
      YellowButton("C", 0, -300));
  choice->FindDescendant("Bar")->Get<Button>()->SetEnabled(false);  // like the bar of a car's condition, if the car needs no repair
  ShowFrame();
  EXPECT_EQ(PressedBy({Key::Up, Key::Up, Key::Return}), "A");
  EXPECT_EQ(PressedBy({Key::Right, Key::Return, Key::Left, Key::Return}), "B A");
  const RectTransform &frame = *RectOf(SceneObject::Find("Frame")), &framed = *RectOf(choice->FindDescendant("A"));
  EXPECT_LT(Distance(Vector2(frame.Position()), Vector2(framed.Position())), 1);
  EXPECT_GT(frame.Width(), framed.Width());
  EXPECT_LT(frame.Height(), framed.Height() + 50);

  EXPECT_EQ(PressedBy({Key::Down, Key::Right, Key::Right}), "");  // the keys reach the slider, and move it to the right
  EXPECT_EQ(choice->FindDescendant("Amount")->Get<Slider>()->Value(), 2);
  EXPECT_EQ(PressedBy({Key::Return}), "C") << "Return presses the slider";
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "C");
}

TEST_F(Keys, ReturnContinuesAgainAfterAnArrowLeadsNowhere) {
  // A view that can be touched anywhere to continue.
  const std::string wholeScreen = R"("rect": "fill", "Image": {}, "KovraButton": { "returnKey": "GoesOn" })";
  Show(Element("Anywhere", wholeScreen) + QuietButton("Small", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "Anywhere");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Small");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Anywhere");  // Down finds no control, and removes the frame
}

TEST_F(Keys, APopupTakesTheFrameAndReturnsIt) {
  Show(QuietButton("A", 0, 300) + QuietButton("B", 0, -300));
  ShowFrame();
  EXPECT_EQ(PressedBy({Key::Up, Key::Down, Key::Return}), "B");
  const auto cover = Show(Cover("Cover") + YellowButton("Over", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "Over");
  cover->Destroy();
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "B");
}

TEST_F(Keys, ARotationResetsTheFramesEarlierPositions) {
  // In landscape, this button stands where B was in portrait.
  const std::string movingButton = R"("use": "widgets/button-quiet", "rect": ["bottom-left", 340, 608, 400, 104], )"
                                   R"("rect@portrait": ["center", 0, 0, 400, 104])";
  Show(YellowButton("A", 0, 300) + Element("Elsewhere", movingButton) + QuietButton("B", 0, -300));
  ShowFrame();
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Return}), "B");
  const auto cover = Show(Cover("Cover") + YellowButton("Over", 0, 0));
  Play(.5);
  ResizeScreen(landscapeScreen);
  Play(.5);
  cover->Destroy();
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "A");
}

TEST_F(Keys, APopupOverAnotherReturnsTheFrame) {
  const Ref<KeyFocus> keys = SceneObject::FindInScenes<KeyFocus>();
  UIPopupManager::CreatePopup<UIPopupBase>(UIPopupType::Races_VersusEnter);  // any popup with a close button
  Play(1);
  Press({Key::Down, Key::Up});
  ASSERT_TRUE(keys->Chosen());
  const std::string chosen = keys->Chosen()->name;
  EXPECT_EQ(chosen, "CloseButton");
  UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), nullptr);
  Play(1);
  Press({Key::Left, Key::Return});
  Play(1);
  EXPECT_EQ(popups->ActivePopups().size(), 1u);
  EXPECT_EQ(keys->Chosen() ? keys->Chosen()->name : "", chosen);
}

TEST_F(Keys, ControlsBeyondTheScreenCannotBePressed) {
  const std::string buttonLeftOfTheScreen = R"("use": "widgets/button-quiet", "rect": ["left", -398, 0, 400, 104])";
  Show(Element("Waiting", buttonLeftOfTheScreen) + Cover("Cover"));
  Press({Key::Return});
  Play(timeUntilFrame);
  EXPECT_EQ(PressedBy({Key::Return}), "") << "a button outside the screen can be pressed";
}

TEST_F(Keys, SteeringAtTheEndOfARaceChoosesNothing) {
  NotingScreen::isRace = true;
  Go(UIScreenType::Game);
  Input::KeyDown(Key::Up);
  Play(.5);
  Go(UIScreenType::GameEnd);  // isRace only concerns the screen Game
  Show(QuietButton("A", 0, 300) + YellowButton("GoOn", 0, -300));
  Play(2);
  Input::KeyUp(Key::Up);
  EXPECT_EQ(PressedBy({Key::Return}), "GoOn");
  EXPECT_EQ(PressedBy({Key::Up, Key::Return}), "A");
}

TEST_F(Keys, ArrowsSteerWhileAHintIsOpen) {
  Go(UIScreenType::Game);
  // Any message with two buttons.
  const auto hint = UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), nullptr);
  Play(1);
  EXPECT_EQ(PressedBy({Key::Left, Key::Left}), "");
  const Ref<KeyFocus> keys = SceneObject::FindInScenes<KeyFocus>();
  const std::string chosen = keys->Chosen() ? keys->Chosen()->name : "";
  NotingScreen::isRace = true;
  Play(1);
  Press({Key::Right, Key::Right});
  EXPECT_TRUE(hint);
  ASSERT_TRUE(keys->Chosen());
  EXPECT_EQ(keys->Chosen()->name, chosen);
}

TEST_F(Keys, LinksInTextsAreReachableButNeverChosenAutomatically) {
  const std::string textWithLinks = R"("rect": ["center", 0, 0, 800, 100], )"
                                    R"("TextLabel": { "text": "Read <link=a>this</link> and <link=b>that</link>" })";
  const Ref<SceneObject> choice = Show(Element("Text", textWithLinks) + QuietButton("Below", 0, -300));
  const Ref<SceneObject> text = choice->Child("Text");
  for (const int link : {0, 1})
    RichTextLinkSelector::SetupLinkSelector(text)->SetLinkPressedAction(
        To(this, [this, link] { Record("link " + std::to_string(link)); }), link);
  ShowFrame();
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
  EXPECT_EQ(PressedBy({Key::Up, Key::Left, Key::Return}), "link 0");
  EXPECT_EQ(PressedBy({Key::Right, Key::Return}), "link 1");
  text->Get<TextLabel>()->SetText("It is gone");
  Play(timeUntilFrame);
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
}

TEST_F(Keys, TheFrameIsHiddenDuringTransitions) {
  Show(YellowButton("A", 0, 0));
  Press({Key::Down});
  const Ref<SceneObject> frame = Frame();
  EXPECT_TRUE(frame->IsActive());
  UIScreenManager::SwitchScreen(UIScreenType::Game);
  Frames(1);
  EXPECT_TRUE(UIScreenManager::Transitioning());
  EXPECT_FALSE(frame->IsActive()) << "the frame is shown between two screens";
}

TEST_F(Keys, TheFrameIsHiddenOnceItsButtonIsCovered) {
  const Ref<SceneObject> choice = Show(List(320, ListRow("A", 0) + ListRow("B", -100)) + Cover("Cover"));
  choice->Child("Cover")->SetActive(false);
  ShowFrame();
  Press({Key::Down});
  const Ref<SceneObject> frame = Frame();
  for (const bool isCovered : {false, true}) {
    choice->Child("Cover")->SetActive(isCovered);
    Frames(1);
    EXPECT_EQ(frame->IsActive(), !isCovered) << "the frame doesn't follow its button";
  }
}

TEST_F(Keys, QuickPressesIgnoreWhatTheFirstPressUncovers) {
  const std::string coverWithButton = R"("rect": "fill", "Image": {}, "children": { )" + QuietButton("Close", 0, -300) + "}";
  const Ref<SceneObject> choice = Show(YellowButton("Race", 0, 300) + Element("Cover", coverWithButton));
  subscriptions.push_back(
      choice->FindDescendant("Close")->Get<Button>()->onClick.Add([&] { choice->Child("Cover")->SetActive(false); }));
  ShowFrame();
  Play(1);
  for (int i = 0; i < 3; ++i) {
    Input::KeyDown(Key::Return);
    Frames(3);
    Input::KeyUp(Key::Return);
    Frames(10);
  }
  EXPECT_EQ(pressed, "Close");

  Frames(30);  // after a pause, the uncovered button can be pressed
  pressed.clear();
  EXPECT_EQ(PressedBy({Key::Return}), "Race");
}

TEST_F(Keys, ButtonsThatSpendMoneyAreNeverChosenAutomatically) {
  Show(YellowButton("Pay", 0, 0, R"("KovraButton": { "returnKey": "OnlyChosen" })") + QuietButton("Close", 0, 300));
  EXPECT_EQ(PressedBy({Key::Return, Key::Return, Key::Return}), "");
  Play(1);
  EXPECT_EQ(PressedBy({Key::Return}), "Close");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Pay");
}

TEST_F(Keys, PressingOnlyReturnDoesNotQuit) {
  using UI::Popups::MessagePopup;
  std::optional<MessagePopup::MessageResponse> answer;
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Droid_QuitApp(),
      To(this, [&](Ref<UIPopupBase> popup) { answer = popup.As<MessagePopup>()->Response(); }));
  Play(1);
  Press({Key::Return, Key::Return});  // no button is framed yet
  Play(1);
  Press({Key::Return});  // now the frame is on "No"
  EXPECT_EQ(answer, MessagePopup::MessageResponse::Cancel);
}
