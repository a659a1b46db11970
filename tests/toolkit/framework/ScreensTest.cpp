#include "engine/interface/Controls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/KeyFocus.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIModuleGroup.h"
#include "toolkit/widgets/RichTextLinkSelector.h"
#include "ui/home/Header.h"
using namespace engine;
using namespace world;
using T = UIScreenType;

REGISTER(NotingScreen);

struct Screens : Interface {};

TEST_F(Screens, StartsWithTheFirstScreen) {
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Startup);
  EXPECT_FALSE(UIScreenManager::Transitioning());
  EXPECT_TRUE(UIScreenManager::GetLoadingScreen());
  EXPECT_FALSE(UIScreenManager::GetScreen(T::Home));  // other screens are created on demand
  EXPECT_FALSE(UIScreenManager::GetLoadingScreen()->object->IsActive());
}

TEST_F(Screens, TheHistoryRestoresScreensWithTheirTags) {
  Go(T::Home);
  UIScreenManager::GetScreen<NotingScreen>(T::Home)->tag = "garage";
  Go(T::Game);
  EXPECT_FALSE(UIScreenManager::GetScreen(T::Home));  // destroyed when left
  NotingScreen::log.clear();
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Home);
  EXPECT_THAT(NotingScreen::log, testing::EndsWith("HomeScreen(garage) "));
  EXPECT_EQ(UIScreenManager::LastScreen(), T::Startup);
  EXPECT_EQ(UIScreenManager::LastScreenRaw(), T::Game);
  Go(T::Rewards, false);  // without a history entry
  EXPECT_EQ(UIScreenManager::LastScreen(), T::Startup);
  Back();
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Startup);
}

TEST_F(Screens, TheHistoryKeepsTheTenNewest) {
  for (int i = 0; i < 12; ++i) Go(i % 2 ? T::Home : T::Game);
  int steps = 0;
  for (; UIScreenManager::LastScreen() != T::None && steps < 20; ++steps) Back();
  EXPECT_EQ(steps, 10);
}

TEST_F(Screens, AForcedSwitchReplacesTheRunningOne) {
  UIScreenManager::SwitchScreen(T::Home);
  EXPECT_TRUE(UIScreenManager::Transitioning());
  UIScreenManager::SwitchScreen(T::Rewards);  // ignored
  EXPECT_EQ(UIScreenManager::NextScreen(), T::Home);
  UIScreenManager::SwitchScreen(T::Game, {.forceIfTransitioning = true});
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Game);
  EXPECT_TRUE(UIScreenManager::GetScreen(T::Game)->object->IsActive());
  EXPECT_FALSE(UIScreenManager::GetScreen(T::Startup));
}

TEST_F(Screens, AReloadCreatesTheScreenAgain) {
  Go(T::Home);
  const Ref<UIScreenBase> before = UIScreenManager::GetScreen(T::Home);
  UIScreenManager::ReloadCurrentScreen(std::string("tab"));
  Play(.5);
  ASSERT_TRUE(!before && UIScreenManager::GetScreen(T::Home));
  EXPECT_TRUE(UIScreenManager::GetScreen(T::Home)->object->IsActive());
  EXPECT_THAT(NotingScreen::log, testing::EndsWith("HomeScreen(tab) "));
  screens->SetDestroyOnClosed(false);  // otherwise a reload opens the old screen again
  const Ref<UIScreenBase> kept = UIScreenManager::GetScreen(T::Home);
  UIScreenManager::ReloadCurrentScreen({});
  Play(.5);
  ASSERT_TRUE(kept);
  EXPECT_TRUE(kept->object->IsActive());
}

TEST_F(Screens, ADestroyedScreenCanBeOpenedAgain) {
  UIScreenManager::SwitchScreenInstant(T::Game);
  Play(.5);
  UIScreenManager::DestroyScreen(T::Game);
  Frames();
  UIScreenManager::SwitchScreenInstant(T::Game);
  Play(.5);
  ASSERT_TRUE(UIScreenManager::GetScreen(T::Game));
  EXPECT_TRUE(UIScreenManager::GetScreen(T::Game)->object->IsActive());
  EXPECT_NE(UIScreenManager::LastScreen(), T::Game);  // the history leads to another screen
}

TEST_F(Screens, TheBackKeyRespectsLocksSpinnerAndPopups) {
  Go(T::Home);
  UIScreenManager::LockUIInput(true);
  PressEscape();
  UIScreenManager::LockUIInput(false);
  UI::Spinner::ShowInstantly();
  PressEscape();
  UI::Spinner::Hide();
  Play(2);
  const auto question = UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), {});
  Play(1);
  PressEscape();
  Play(1);
  EXPECT_FALSE(question);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Home);
  PressEscape();
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::Startup);
  Go(T::GameEnd);
  PressEscape();
  Play(.5);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), T::GameEnd);
}

// Records the names of the buttons that are pressed.
struct Keys : Screens {
  Keys() { UI::Header::Instance()->object->SetActive(false); }
  Ref<SceneObject> Show(const std::string& children) {
    Templates::SetText("test/Choice", "{ \"rect\": \"fill\", \"children\": {" + children + "} }");
    const Ref<SceneObject> choice = Templates::Make("test/Choice", screens->Canvas()->object);
    for (const auto& button : choice->All<Button>(Scope::Descendants, Inactive::Include))
      heard.push_back(button->onClick.Add([this, name = button->object->name] { pressed += name; }));
    Play(.3);
    return choice;
  }
  std::string After(std::initializer_list<Key> keys) {
    for (const Key key : keys) {
      Input::KeyDown(key);
      Input::KeyUp(key);
      Play(.5);
    }
    return std::exchange(pressed, "");
  }
  std::string pressed;
  std::vector<Subscription> heard;
};

TEST_F(Keys, ReturnPressesTheOnlyYellowButton) {
  const Ref<SceneObject> choice = Show(R"("First": { "use": "widgets/button", "rect": ["center", 0, 200, 400, 104] },
      "Second": { "use": "widgets/button", "rect": ["center", 0, -200, 400, 104] },
      "Quiet": { "use": "widgets/button-quiet", "rect": ["center", 0, 0, 400, 104] })");
  choice->FindDescendant("Second")->SetActive(false);
  EXPECT_EQ(After({Key::Return}), "First");
  choice->FindDescendant("Second")->SetActive(true);
  choice->FindDescendant("Second")->Get<Button>()->SetInteractable(false);
  Tap({5, 5});  // a touch hides the frame
  EXPECT_EQ(After({Key::Return}), "First") << "the other one can't be used";
  choice->FindDescendant("Second")->Get<Button>()->SetInteractable(true);
  Tap({5, 5});
  EXPECT_EQ(After({Key::Return}), "") << "the player has to choose, and sees the frame now";
  EXPECT_EQ(After({Key::Down, Key::Return}), "Quiet");
}

TEST_F(Keys, MovingTheMouseDoesNotCancelReturn) {
  Show(R"("A": { "use": "widgets/button", "rect": ["center", 0, 0, 400, 104] })");
  Input::KeyDown(Key::Return);
  Frames(3);
  Input::MouseMove({5, 5});
  Frames(3);
  Input::KeyUp(Key::Return);
  Frames(3);
  EXPECT_EQ(pressed, "A");
}

TEST_F(Keys, TheFrameIsHiddenWhileItsButtonIsInvisible) {
  const Ref<SceneObject> choice =
      Show(R"("Next": { "use": "widgets/button", "rect": ["center", 0, 0, 400, 104], "CanvasGroup": { "alpha": 0 } })");
  const Ref<SceneObject> frame = SceneObject::FindInScenes<KeyFocus>()->object->Child("Frame");
  for (bool isSeen : {false, true}) {
    choice->FindDescendant("Next")->Get<CanvasGroup>()->SetAlpha(isSeen);
    After({Key::Return});
    Play(1.5);
    EXPECT_EQ(frame->IsActive(), isSeen);
  }
}

TEST_F(Keys, ArrowsMoveTheFrameBetweenControls) {
  const Ref<SceneObject> choice = Show(R"("A": { "use": "widgets/button-quiet", "rect": ["center", -250, 300, 400, 104] },
      "B": { "use": "widgets/button-quiet", "rect": ["center", 250, 300, 400, 104] },
      "Off": { "use": "widgets/button-quiet", "rect": ["center", 250, 150, 400, 104], "KovraButton": { "interactable": false } },
      "Bar": { "use": "widgets/button-quiet", "rect": ["center", -250, 150, 400, 104] },
      "Amount": { "use": "widgets/slider", "rect": ["center", 0, 0, 600, 72], "Slider": { "max": 3, "wholeNumbers": true } },
      "C": { "use": "widgets/button", "rect": ["center", 0, -300, 400, 104] })");
  choice->FindDescendant("Bar")->Get<Button>()->SetEnabled(false);  // like the bar of a car's condition, if the car needs no repair
  EXPECT_EQ(After({Key::Up, Key::Up, Key::Up, Key::Return}), "A") << "it shows itself round the yellow one; then past the slider";
  EXPECT_EQ(After({Key::Right, Key::Return, Key::Left, Key::Return}), "BA");
  const RectTransform &frame = *RectOf(SceneObject::Find("Frame")), &framed = *RectOf(choice->FindDescendant("A"));
  EXPECT_LT(Distance(Vector2(frame.Position()), Vector2(framed.Position())), 1);
  EXPECT_GT(frame.Width(), framed.Width());
  EXPECT_LT(frame.Height(), framed.Height() + 50);
  EXPECT_EQ(After({Key::Down, Key::Right, Key::Right}), "");
  EXPECT_EQ(choice->FindDescendant("Amount")->Get<Slider>()->Value(), 2);
  EXPECT_EQ(After({Key::Return}), "C") << "a slider isn't pressed";
  EXPECT_EQ(After({Key::Down, Key::Return}), "C");
}

TEST_F(Keys, ListsScrollWithTheFrame) {
  std::string rows;
  for (int i = 1; i <= 9; ++i)
    rows += "\"R" + std::to_string(i) + "\": { \"use\": \"widgets/button-quiet\", \"rect\": [\"top\", 0, " +
        std::to_string(-100 * (i - 1)) + ", 400, 90] },";
  const Ref<SceneObject> choice = Show(
      R"("List": { "rect": ["center", 0, 0, 500, 320], "Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" },
      "children": { "All": { "rect": ["top", 0, 0, 500, 900], "children": { )" +
      rows + R"( } } } },
      "Below": { "use": "widgets/button-quiet", "rect": ["center", 0, -400, 400, 104] })");
  After({Key::Up, Key::Up, Key::Up, Key::Up});
  EXPECT_EQ(After({Key::Return}), "R1");
  Tween::AnchorMoveY(&RectOf(*choice->FindDescendant("All")), 0, 9);  // the list is still gliding to an earlier target
  EXPECT_EQ(After({Key::Down, Key::Down, Key::Down, Key::Down, Key::Down, Key::Return}), "R6");
  EXPECT_EQ(After({Key::Down, Key::Down, Key::Down, Key::Down, Key::Return}), "Below");
  Input::KeyDown(Key::Up);  // and is held
  Play(3);
  Input::KeyUp(Key::Up);
  Play(.5);
  EXPECT_EQ(After({Key::Return}), "R1");
}

TEST_F(Keys, TheFrameLeavesAListOnlyAtItsEnd) {
  Show(
      R"("List": { "rect": ["center", 0, 0, 500, 320], "Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" },
      "children": { "All": { "rect": ["top", 0, 0, 500, 1400], "children": {
        "A": { "use": "widgets/button-quiet", "rect": ["top", 0, 0, 400, 90] },
        "B": { "use": "widgets/button-quiet", "rect": ["top", 0, -600, 400, 90] } } } } },
      "Below": { "use": "widgets/button-quiet", "rect": ["center", -50, -250, 400, 104] })");
  After({Key::Up, Key::Up, Key::Up});
  EXPECT_EQ(After({Key::Return, Key::Down, Key::Return}), "AB") << "the button below the list is nearer";
  EXPECT_EQ(After({Key::Left, Key::Return, Key::Up, Key::Return}), "BelowB") << "nobody has to see all of it first";
  for (int i = 0; i < 9; ++i) After({Key::Down});
  EXPECT_EQ(After({Key::Return}), "Below") << "once all was seen";
}

// As in the garage, where the next cars lie behind a heading.
TEST_F(Keys, ArrowsReachRowsThatAListCreatesWhileScrolling) {
  const Ref<SceneObject> list = Show(
      R"("List": { "rect": ["center", 0, 0, 500, 320], "Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" },
      "children": { "All": { "rect": ["top", 0, 0, 500, 900], "children": {
        "A": { "use": "widgets/button-quiet", "rect": ["top", 0, -200, 400, 90] },
        "B": { "use": "widgets/button-quiet", "rect": ["top", 0, -400, 400, 90] } } } } })");
  const Ref<SceneObject> content = list->FindDescendant("All"), row = list->FindDescendant("B");
  const Subscription rows = Canvas::LaidOut.Add([&] { row->SetActive(RectOf(*content).AnchoredPosition().y > 40); });
  After({Key::Up, Key::Up});
  EXPECT_EQ(After({Key::Return, Key::Down, Key::Return}), "AB");
}

TEST_F(Keys, ArrowsReachALinkBelowALongText) {
  Show(
      R"("Reader": { "rect": ["center", 0, 0, 500, 320], "Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" },
      "children": { "All": { "rect": ["top", 0, 0, 500, 900], "children": {
        "Link": { "use": "widgets/button-quiet", "rect": ["bottom", 0, 0, 400, 90] } } } } },
      "Below": { "use": "widgets/button-quiet", "rect": ["center", 0, -250, 400, 104] })");
  After({Key::Down, Key::Down, Key::Up});
  for (int i = 0; i < 6; ++i) After({Key::Down});
  EXPECT_EQ(After({Key::Return, Key::Down, Key::Return}), "LinkBelow");
}

TEST_F(Keys, ReturnContinuesAgainAfterAnArrowLeadsNowhere) {
  Show(R"("Anywhere": { "rect": "fill", "Image": {}, "KovraButton": { "returnKey": "GoesOn" } },
      "Small": { "use": "widgets/button-quiet", "rect": ["center", 0, 0, 400, 104] })");
  EXPECT_EQ(After({Key::Return, Key::Down, Key::Return, Key::Down, Key::Return}), "AnywhereSmallAnywhere");
}

TEST_F(Keys, APressCanScrollTheListElsewhere) {
  const Ref<SceneObject> choice = Show(
      R"("List": { "rect": ["center", 0, 0, 500, 320], "Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" },
      "children": { "All": { "rect": ["top", 0, 0, 500, 900], "children": {
        "First": { "use": "widgets/button-quiet", "rect": ["top", 0, 0, 400, 90] },
        "Fold": { "use": "widgets/button-quiet", "rect": ["top", 0, -100, 400, 90] } } } } })");
  RectTransform& list = RectOf(*choice->FindDescendant("All"));
  heard.push_back(choice->FindDescendant("Fold")->Get<Button>()->onClick.Add([&list] { Tween::AnchorMoveY(&list, 80, .2f); }));
  After({Key::Up, Key::Up});
  EXPECT_EQ(After({Key::Down, Key::Return}), "Fold");
  EXPECT_NEAR(list.AnchoredPosition().y, 80, 1);
}

TEST_F(Keys, APopupTakesTheFrameAndReturnsIt) {
  Show(R"("A": { "use": "widgets/button-quiet", "rect": ["center", 0, 300, 400, 104] },
      "B": { "use": "widgets/button-quiet", "rect": ["center", 0, -300, 400, 104] })");
  EXPECT_EQ(After({Key::Down, Key::Up, Key::Down, Key::Return}), "B");
  const auto cover =
      Show(R"("Cover": { "rect": "fill", "Image": {} }, "Over": { "use": "widgets/button", "rect": ["center", 0, 0, 400, 104] })");
  EXPECT_EQ(After({Key::Return}), "Over");
  cover->Destroy();
  Play(.5);
  EXPECT_EQ(After({Key::Return}), "B");
}

TEST_F(Keys, ARotationResetsTheFramesEarlierPositions) {
  Show(R"("A": { "use": "widgets/button", "rect": ["center", 0, 300, 400, 104] },
      "B": { "use": "widgets/button-quiet", "rect": ["center", 0, -300, 400, 104] },
      "Elsewhere": { "use": "widgets/button-quiet", "rect": ["bottom-left", 340, 608, 400, 104], "rect@portrait": ["center", 0, 0, 400, 104] })");
  EXPECT_EQ(After({Key::Down, Key::Down, Key::Down, Key::Return}), "B");
  const auto cover =
      Show(R"("Cover": { "rect": "fill", "Image": {} }, "Over": { "use": "widgets/button", "rect": ["center", 0, 0, 400, 104] })");
  Play(.5);
  Screen::SetDeviceSize(1920, 1080);
  Play(.5);
  cover->Destroy();
  Play(.5);
  EXPECT_EQ(After({Key::Return}), "A");
}

TEST_F(Keys, APopupOverAnotherReturnsTheFrame) {
  const Ref<KeyFocus> keys = SceneObject::FindInScenes<KeyFocus>();
  UIPopupManager::CreatePopup<UIPopupBase>(UIPopupType::Races_VersusEnter);
  Play(1);
  After({Key::Down, Key::Up});
  ASSERT_TRUE(keys->Chosen());
  const std::string chosen = keys->Chosen()->name;
  EXPECT_EQ(chosen, "CloseButton");
  UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), nullptr);
  Play(1);
  After({Key::Left, Key::Return});
  Play(1);
  EXPECT_EQ(popups->ActivePopups().size(), 1u);
  EXPECT_EQ(keys->Chosen() ? keys->Chosen()->name : "", chosen);
}

TEST_F(Keys, TheFrameReturnsToTheListItemLastOpened) {
  const Ref<SceneObject> choice =
      Show(R"("List": { "rect": ["center", 0, 0, 500, 320], "Image": {}, "ScrollView": { "content": "All" },
      "children": { "All": { "rect": ["top", 0, 0, 500, 320], "children": {
        "A": { "use": "widgets/button-quiet", "rect": ["top", 0, 0, 400, 90] },
        "B": { "use": "widgets/button-quiet", "rect": ["top", 0, -100, 400, 90] },
        "C": { "use": "widgets/button-quiet", "rect": ["top", 0, -200, 400, 90] } } } } },
      "Below": { "use": "widgets/button-quiet", "rect": ["center", 0, -300, 400, 90] },
      "Page": { "rect": "fill", "active": false, "Image": {}, "children": {
        "D": { "use": "widgets/button-quiet", "rect": ["center", 0, 110, 400, 90] },
        "E": { "use": "widgets/button-quiet", "rect": ["center", 0, -110, 400, 90] } } })");
  EXPECT_EQ(After({Key::Down, Key::Down, Key::Down, Key::Return}), "C");
  const auto showPage = [&](bool isShown) {
    choice->Child("Page")->SetActive(isShown);
    Play(1.5);
  };
  showPage(true);
  EXPECT_EQ(After({Key::Up, Key::Up, Key::Return}), "D");
  showPage(false);
  EXPECT_EQ(After({Key::Return}), "C");
  EXPECT_EQ(After({Key::Down, Key::Return}), "Below");
  showPage(true);
  showPage(false);
  EXPECT_EQ(After({Key::Return}), "Below") << "the list was left before";
}

TEST_F(Keys, ControlsBeyondTheScreenCannotBePressed) {
  Show(R"("Waiting": { "use": "widgets/button-quiet", "rect": ["left", -398, 0, 400, 104] },
      "Cover": { "rect": "fill", "Image": {} })");
  After({Key::Return});
  Play(1.5);
  EXPECT_EQ(After({Key::Return}), "") << "a popup covers the screen, not what lies outside";
}

TEST_F(Keys, SteeringAtTheEndOfARaceChoosesNothing) {
  NotingScreen::isRace = true;
  Go(T::Game);
  Input::KeyDown(Key::Up);
  Play(.5);
  Go(T::GameEnd);
  Show(R"("A": { "use": "widgets/button-quiet", "rect": ["center", 0, 300, 400, 104] },
      "GoOn": { "use": "widgets/button", "rect": ["center", 0, -300, 400, 104] })");
  Play(2);
  Input::KeyUp(Key::Up);
  EXPECT_EQ(After({Key::Return}), "GoOn");
  EXPECT_EQ(After({Key::Up, Key::Return}), "A");
}

TEST_F(Keys, ArrowsSteerWhileAHintIsOpen) {
  Go(T::Game);
  const auto hint =
      UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), nullptr);  // any with two buttons
  Play(1);
  EXPECT_EQ(After({Key::Left, Key::Left}), "");
  const Ref<KeyFocus> keys = SceneObject::FindInScenes<KeyFocus>();
  const std::string asked = keys->Chosen() ? keys->Chosen()->name : "";
  NotingScreen::isRace = true;
  Play(1);
  After({Key::Right, Key::Right});
  EXPECT_TRUE(hint);
  ASSERT_TRUE(keys->Chosen());
  EXPECT_EQ(keys->Chosen()->name, asked);
}

TEST_F(Keys, LinksInTextsAreReachableButNeverChosenAutomatically) {
  const Ref<SceneObject> choice = Show(
      R"("Text": { "rect": ["center", 0, 0, 800, 100], "TextLabel": { "text": "Read <link=a>this</link> and <link=b>that</link>" } },
      "Below": { "use": "widgets/button-quiet", "rect": ["center", 0, -300, 400, 104] })");
  const Ref<SceneObject> text = choice->Child("Text");
  for (const int link : {0, 1})
    RichTextLinkSelector::SetupLinkSelector(text)->SetLinkPressedAction(
        To(this, [this, link] { pressed += std::to_string(link); }), link);
  EXPECT_EQ(After({Key::Up, Key::Return, Key::Up, Key::Left, Key::Return, Key::Right, Key::Return}), "Below01");
  text->Get<TextLabel>()->SetText("It is gone");
  Play(1.5);
  EXPECT_EQ(After({Key::Return}), "Below");
}

TEST_F(Keys, TheFrameIsHiddenDuringTransitions) {
  Show(R"("A": { "use": "widgets/button", "rect": ["center", 0, 0, 400, 104] })");
  After({Key::Down});
  const Ref<SceneObject> frame = SceneObject::FindInScenes<KeyFocus>()->object->Child("Frame");
  EXPECT_TRUE(frame->IsActive());
  UIScreenManager::SwitchScreen(T::Game);
  Frames(1);
  EXPECT_TRUE(UIScreenManager::Transitioning());
  EXPECT_FALSE(frame->IsActive()) << "the picture between two screens has nothing to press";
}

TEST_F(Keys, TheFrameIsHiddenOnceItsButtonIsCovered) {
  const Ref<SceneObject> choice =
      Show(R"("List": { "rect": ["center", 0, 0, 500, 320], "Image": {}, "ScrollView": { "content": "All" },
      "children": { "All": { "rect": ["top", 0, 0, 500, 320], "children": {
        "A": { "use": "widgets/button-quiet", "rect": ["top", 0, 0, 400, 90] },
        "B": { "use": "widgets/button-quiet", "rect": ["top", 0, -100, 400, 90] } } } } },
      "Cover": { "rect": "fill", "active": false, "Image": {} })");
  After({Key::Down, Key::Down});
  const Ref<SceneObject> frame = SceneObject::FindInScenes<KeyFocus>()->object->Child("Frame");
  for (const bool isCovered : {false, true}) {
    choice->Child("Cover")->SetActive(isCovered);
    Frames(1);
    EXPECT_EQ(frame->IsActive(), !isCovered) << "it stood on the picture that comes while the next screen loads";
  }
}

TEST_F(Keys, ADoublePressIgnoresWhatTheFirstPressUncovers) {
  const Ref<SceneObject> choice = Show(R"("Race": { "use": "widgets/button", "rect": ["center", 0, 300, 400, 104] },
      "Cover": { "rect": "fill", "Image": {}, "children": {
        "Close": { "use": "widgets/button-quiet", "rect": ["center", 0, -300, 400, 104] } } })");
  heard.push_back(choice->FindDescendant("Close")->Get<Button>()->onClick.Add([&] { choice->Child("Cover")->SetActive(false); }));
  After({Key::Down});
  Play(1);
  for (const int frames : {10, 30}) {
    Input::KeyDown(Key::Return);
    Frames(3);
    Input::KeyUp(Key::Return);
    Frames(frames);
  }
  EXPECT_EQ(pressed, "Close");
  pressed.clear();
  EXPECT_EQ(After({Key::Return}), "Race");
}

TEST_F(Keys, ButtonsThatSpendMoneyAreNeverChosenAutomatically) {
  Show(R"("Pay": { "use": "widgets/button", "rect": ["center", 0, 0, 400, 104], "KovraButton": { "returnKey": "OnlyChosen" } },
      "Close": { "use": "widgets/button-quiet", "rect": ["center", 0, 300, 400, 104] })");
  EXPECT_EQ(After({Key::Return, Key::Return, Key::Return}), "");
  Play(1);
  EXPECT_EQ(After({Key::Return}), "Close");
  EXPECT_EQ(After({Key::Down, Key::Return}), "Pay");
}

TEST_F(Keys, PressingOnlyReturnDoesNotQuit) {
  using UI::Popups::MessagePopup;
  std::optional<MessagePopup::MessageResponse> answer;
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Droid_QuitApp(),
      To(this, [&](Ref<UIPopupBase> popup) { answer = popup.As<MessagePopup>()->Response(); }));
  Play(1);
  After({Key::Return, Key::Return});
  Play(1);
  After({Key::Return});
  EXPECT_EQ(answer, MessagePopup::MessageResponse::Cancel);
}

TEST_F(Screens, InputLocksAreReleased) {
  UIScreenManager::LockUIInput(true);
  {  // overlapping locks
    UIInputLockScope lock(true);
    UIScreenManager::LockUIInput(false);
    EXPECT_TRUE(screens->IsInputLocked());
    EXPECT_FALSE(root->Get<PointerDispatcher>(Scope::Descendants, Inactive::Include)->IsEnabled()) << "nothing can be touched";
  }
  EXPECT_FALSE(screens->IsInputLocked());
  screens->OverrideInputLock(.5f);
  Play(.3);
  EXPECT_TRUE(screens->IsInputLocked());
  Play(.3);
  EXPECT_FALSE(screens->IsInputLocked());
  UIScreenManager::LockUIInput(true);
  Go(T::Home);
  EXPECT_FALSE(screens->IsInputLocked()) << "another screen can always be used";
}

// ---- fader and spinner

TEST_F(Screens, TheFaderHoldsForItsDelayAndThenCatchesUp) {
  Play(1);
  auto fader = root->FindDescendant("Fader");
  auto shade = fader->Child("Image")->Get<Image>();
  auto canvas = fader->Get<Canvas>();
  UI::Fader::GotoBlack();
  EXPECT_EQ(shade->Alpha(), 1);
  EXPECT_TRUE(canvas->IsEnabled());
  EXPECT_TRUE(UI::Fader::IsFaderOnScreen());
  EXPECT_FALSE(UI::Fader::IsFading());
  UI::Fader::SetFadeDelay(.1f);
  UI::Fader::FadeToClear(.5f);
  Play(.08);
  EXPECT_EQ(shade->Alpha(), 1);
  Play(.06);
  EXPECT_NEAR(shade->Alpha(), .74f, .06f);
  Play(.6);
  EXPECT_EQ(shade->Alpha(), 0);
  EXPECT_FALSE(canvas->IsEnabled());
  EXPECT_TRUE(shade->IsTouchTarget());
  EXPECT_FALSE(UI::Fader::IsFading()) << "whoever waits for its end goes on";
  fader->Get<UI::Fader>()->FlashFullWhite(.3f);
  EXPECT_NEAR(shade->Alpha(), .47f, .01f);
  EXPECT_FALSE(shade->IsTouchTarget());  // the pause button remains usable beneath it
  Play(.5);
  EXPECT_FALSE(canvas->IsEnabled());

  const auto ring = fader->Child("Waiting")->Get<CanvasGroup>();
  UI::Fader::GotoBlack();
  Play(.2);
  EXPECT_EQ(ring->Alpha(), 0);
  Play(.6);
  EXPECT_EQ(ring->Alpha(), 1) << "a black that stays shows that the game goes on";
  for (const bool isBlack : {false, true}) {
    if (isBlack) UI::Fader::FadeToBlack(.1f);
    else UI::Fader::FadeToClear(.1f);
    Play(.3);
    EXPECT_EQ(shade->Alpha(), isBlack);
  }
}

TEST_F(Screens, ASwitchBehindTheLoadingScreenDoesNotFadeFromBlack) {
  Play(1);
  UI::Fader::GotoBlack();
  UIScreenManager::SwitchScreen(T::Home, {.forceIfTransitioning = true});
  for (int frame = 0; frame < 30; ++frame) {
    Frames(1);
    EXPECT_FALSE(UI::Fader::IsFading());
  }
  EXPECT_FALSE(UI::Fader::IsFaderOnScreen());
}

TEST_F(Screens, AShortWaitShowsNoSpinner) {
  auto group = root->FindDescendant("Spinner")->Get<CanvasGroup>();
  UI::Spinner::Show();
  EXPECT_TRUE(UI::Spinner::IsVisible());  // for the back key, from the request on
  EXPECT_EQ(root->FindDescendant("MessageLabel")->Get<TextLabel>()->Text(), "Connecting");
  Play(1);
  EXPECT_EQ(group->Alpha(), 0);
  UI::Spinner::Hide();
  Frames(2);
  EXPECT_FALSE(UI::Spinner::IsVisible());
  UI::Spinner::Show();
  Play(3.1);
  EXPECT_EQ(group->Alpha(), 1);
  for (const bool stillWaits : {true, false}) {  // a question appears in between
    UI::Spinner::Interrupt(nullptr);
    Play(2);
    EXPECT_FALSE(UI::Spinner::IsVisible());
    if (!stillWaits) UI::Spinner::Hide();
    UI::Spinner::EndInterruption();
    Play(2);
    EXPECT_EQ(UI::Spinner::IsVisible(), stillWaits);
  }
}

// ---- modules

namespace {
struct Page : UIModule {};
}  // namespace

TEST_F(Screens, AModuleGroupShowsOneModuleAtATime) {
  auto group = Make<UIModuleGroup>();
  auto page = [&] {
    auto made = SceneObject::Create("Page", root);
    made->Add<CanvasGroup>();
    return made->Add<Page>();
  };
  Ref<Page> a = page(), b = page();
  group->AddModule(a);
  group->AddModule(b);
  group->AddModule(a);
  EXPECT_EQ(group->ModulesCount(), 2);
  EXPECT_EQ(group->CurrentModule(), a);
  EXPECT_FALSE(group->GetModule(2));
  EXPECT_FALSE(group->GetModule(-1));
  int opened = 0, closed = 0;
  auto hears = a->onOpened.Add([&] { ++opened; }), hearsToo = a->onClosed.Add([&] { ++closed; });
  b->SetVisible(true, Transition::Instant);
  EXPECT_FALSE(a->IsVisible());
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(group->CurrentModule(), b);
  a->SetVisible(true, Transition::Animated);
  EXPECT_EQ(opened, 1);
  EXPECT_TRUE(a->IsOpening());
  EXPECT_TRUE(b->IsClosing());
  Play(.06);
  EXPECT_GT(a->CanvasGroup()->Alpha(), .3f);
  EXPECT_TRUE(b->IsVisible());
  Frames(4, .03);
  EXPECT_TRUE(a->IsVisibleAndNotTransitioning());
  EXPECT_FALSE(b->IsVisible());
  EXPECT_EQ(a->CanvasGroup()->Alpha(), 1);     // not above 1, otherwise translucent parts would hide what lies behind them
  b->SetVisible(false, Transition::Animated);  // already hidden: no-op
  EXPECT_FALSE(b->IsTransitioning());
}
