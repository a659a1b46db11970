#include <initializer_list>
#include <optional>
#include "engine/interface/Controls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/KeyFocus.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/RichTextLinkSelector.h"
#include "ui/home/Header.h"

using namespace engine;
using namespace world;
using T = UIScreenType;

namespace {

// ---- parts of a template. Positions are in units: of buttons from the middle of the screen, of rows from the top of their list.

std::string Element(const std::string& name, const std::string& properties) { return "\"" + name + "\": { " + properties + " }, "; }

std::string ButtonAt(const std::string& position, const std::string& widget, const std::string& more) {
  return "\"use\": \"" + widget + "\", \"rect\": [" + position + "]" + (more.empty() ? "" : ", " + more);
}
std::string YellowButton(const std::string& name, int x, int y, const std::string& more = "") {
  const std::string position = "\"center\", " + std::to_string(x) + ", " + std::to_string(y) + ", 400, 104";
  return Element(name, ButtonAt(position, "widgets/button", more));
}
std::string QuietButton(const std::string& name, int x, int y, const std::string& more = "") {
  const std::string position = "\"center\", " + std::to_string(x) + ", " + std::to_string(y) + ", 400, 104";
  return Element(name, ButtonAt(position, "widgets/button-quiet", more));
}
std::string ListRow(const std::string& name, int y) {
  return Element(name, ButtonAt("\"top\", 0, " + std::to_string(y) + ", 400, 90", "widgets/button-quiet", ""));
}
// A list in the middle of the screen, which shows 320 units of its content. The content is named "All".
std::string List(int contentHeight, const std::string& rows) {
  const std::string content =
      Element("All", "\"rect\": [\"top\", 0, 0, 500, " + std::to_string(contentHeight) + "], \"children\": { " + rows + " }");
  return Element("List",
      R"("rect": ["center", 0, 0, 500, 320], "Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" },
      "children": { )" +
          content + "}");
}
std::string Cover(const std::string& name) { return Element(name, R"("rect": "fill", "Image": {})"); }

// Records the names of the buttons that are pressed.
struct Keys : Interface {
  Keys() { UI::Header::Instance()->object->SetActive(false); }
  Ref<SceneObject> Show(const std::string& elements) {
    Templates::SetText("test/Choice", "{ \"rect\": \"fill\", \"children\": {" + elements + "} }");
    const Ref<SceneObject> choice = Templates::Make("test/Choice", screens->Canvas()->object);
    for (const auto& button : choice->All<Button>(Scope::Descendants, Inactive::Include))
      subscriptions.push_back(button->onClick.Add([this, name = button->object->name] { pressed += name; }));
    Play(.3);
    return choice;
  }
  // Presses the keys one after another, and returns the names of the buttons that react.
  std::string PressedBy(std::initializer_list<Key> keys) {
    for (const Key key : keys) {
      Input::KeyDown(key);
      Input::KeyUp(key);
      Play(.5);
    }
    return std::exchange(pressed, "");
  }
  void Press(std::initializer_list<Key> keys) { PressedBy(keys); }
  static Ref<SceneObject> Frame() { return SceneObject::FindInScenes<KeyFocus>()->object->Child("Frame"); }

  std::string pressed;
  std::vector<Subscription> subscriptions;
};

TEST_F(Keys, ReturnPressesTheOnlyYellowButton) {
  const Ref<SceneObject> choice =
      Show(YellowButton("First", 0, 200) + YellowButton("Second", 0, -200) + QuietButton("Quiet", 0, 0));
  choice->FindDescendant("Second")->SetActive(false);
  EXPECT_EQ(PressedBy({Key::Return}), "First");
  choice->FindDescendant("Second")->SetActive(true);
  choice->FindDescendant("Second")->Get<Button>()->SetInteractable(false);
  Tap({5, 5});  // a touch hides the frame
  EXPECT_EQ(PressedBy({Key::Return}), "First") << "the second button can't be used";
  choice->FindDescendant("Second")->Get<Button>()->SetInteractable(true);
  Tap({5, 5});
  EXPECT_EQ(PressedBy({Key::Return}), "") << "the player has to choose, and sees the frame now";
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
    Play(1.5);
    EXPECT_EQ(frame->IsActive(), isVisible);
  }
}

TEST_F(Keys, ArrowsMoveTheFrameBetweenControls) {
  const Ref<SceneObject> choice = Show(QuietButton("A", -250, 300) + QuietButton("B", 250, 300) +
      QuietButton("Off", 250, 150, R"("KovraButton": { "interactable": false })") + QuietButton("Bar", -250, 150) +
      R"("Amount": { "use": "widgets/slider", "rect": ["center", 0, 0, 600, 72], "Slider": { "max": 3, "wholeNumbers": true } }, )" +
      YellowButton("C", 0, -300));
  choice->FindDescendant("Bar")->Get<Button>()->SetEnabled(false);  // like the bar of a car's condition, if the car needs no repair
  EXPECT_EQ(PressedBy({Key::Up, Key::Up, Key::Up, Key::Return}), "A")
      << "the frame begins at the yellow button, and passes the slider";
  EXPECT_EQ(PressedBy({Key::Right, Key::Return, Key::Left, Key::Return}), "BA");
  const RectTransform &frame = *RectOf(SceneObject::Find("Frame")), &framed = *RectOf(choice->FindDescendant("A"));
  EXPECT_LT(Distance(Vector2(frame.Position()), Vector2(framed.Position())), 1);
  EXPECT_GT(frame.Width(), framed.Width());
  EXPECT_LT(frame.Height(), framed.Height() + 50);
  EXPECT_EQ(PressedBy({Key::Down, Key::Right, Key::Right}), "");
  EXPECT_EQ(choice->FindDescendant("Amount")->Get<Slider>()->Value(), 2);
  EXPECT_EQ(PressedBy({Key::Return}), "C") << "a slider isn't pressed";
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "C");
}

TEST_F(Keys, ListsScrollWithTheFrame) {
  std::string rows;
  for (int i = 1; i <= 9; ++i) rows += ListRow("R" + std::to_string(i), -100 * (i - 1));
  const Ref<SceneObject> choice = Show(List(900, rows) + QuietButton("Below", 0, -400));
  Press({Key::Up, Key::Up, Key::Up, Key::Up});
  EXPECT_EQ(PressedBy({Key::Return}), "R1");
  Tween::AnchorMoveY(&RectOf(*choice->FindDescendant("All")), 0, 9);  // the list is still gliding to an earlier target
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Down, Key::Down, Key::Down, Key::Return}), "R6");
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Down, Key::Down, Key::Return}), "Below");
  Input::KeyDown(Key::Up);  // and is held
  Play(3);
  Input::KeyUp(Key::Up);
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "R1");
}

TEST_F(Keys, TheFrameLeavesAListOnlyAtItsEnd) {
  Show(List(1400, ListRow("A", 0) + ListRow("B", -600)) + QuietButton("Below", -50, -250));
  Press({Key::Up, Key::Up, Key::Up});
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "AB") << "although the button below the list is nearer";
  EXPECT_EQ(PressedBy({Key::Left, Key::Return, Key::Up, Key::Return}), "BelowB") << "sideways, the frame leaves a list at once";
  for (int i = 0; i < 9; ++i) Press({Key::Down});
  EXPECT_EQ(PressedBy({Key::Return}), "Below") << "at the end of the list";
}

// As in the garage, where the next cars lie behind a heading.
TEST_F(Keys, ArrowsReachRowsThatAListCreatesWhileScrolling) {
  const Ref<SceneObject> list = Show(List(900, ListRow("A", -200) + ListRow("B", -400)));
  const Ref<SceneObject> content = list->FindDescendant("All"), row = list->FindDescendant("B");
  const Subscription rows = Canvas::LaidOut.Add([&] { row->SetActive(RectOf(*content).AnchoredPosition().y > 40); });
  Press({Key::Up, Key::Up});
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "AB");
}

TEST_F(Keys, ArrowsReachALinkBelowALongText) {
  Show(List(900, R"("Link": { "use": "widgets/button-quiet", "rect": ["bottom", 0, 0, 400, 90] }, )") +
      QuietButton("Below", 0, -250));
  Press({Key::Down, Key::Down, Key::Up});
  for (int i = 0; i < 6; ++i) Press({Key::Down});
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return}), "LinkBelow");
}

TEST_F(Keys, ReturnContinuesAgainAfterAnArrowLeadsNowhere) {
  Show(R"("Anywhere": { "rect": "fill", "Image": {}, "KovraButton": { "returnKey": "GoesOn" } }, )" + QuietButton("Small", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return, Key::Down, Key::Return, Key::Down, Key::Return}), "AnywhereSmallAnywhere");
}

TEST_F(Keys, APressCanScrollTheListElsewhere) {
  const Ref<SceneObject> choice = Show(List(900, ListRow("First", 0) + ListRow("Fold", -100)));
  RectTransform& list = RectOf(*choice->FindDescendant("All"));
  subscriptions.push_back(
      choice->FindDescendant("Fold")->Get<Button>()->onClick.Add([&list] { Tween::AnchorMoveY(&list, 80, .2f); }));
  Press({Key::Up, Key::Up});
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Fold");
  EXPECT_NEAR(list.AnchoredPosition().y, 80, 1);
}

TEST_F(Keys, APopupTakesTheFrameAndReturnsIt) {
  Show(QuietButton("A", 0, 300) + QuietButton("B", 0, -300));
  EXPECT_EQ(PressedBy({Key::Down, Key::Up, Key::Down, Key::Return}), "B");
  const auto cover = Show(Cover("Cover") + YellowButton("Over", 0, 0));
  EXPECT_EQ(PressedBy({Key::Return}), "Over");
  cover->Destroy();
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "B");
}

TEST_F(Keys, ARotationResetsTheFramesEarlierPositions) {
  Show(YellowButton("A", 0, 300) + QuietButton("B", 0, -300) +
      R"("Elsewhere": { "use": "widgets/button-quiet", "rect": ["bottom-left", 340, 608, 400, 104], "rect@portrait": ["center", 0, 0, 400, 104] }, )");
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Down, Key::Return}), "B");
  const auto cover = Show(Cover("Cover") + YellowButton("Over", 0, 0));
  Play(.5);
  Screen::SetDeviceSize(1920, 1080);
  Play(.5);
  cover->Destroy();
  Play(.5);
  EXPECT_EQ(PressedBy({Key::Return}), "A");
}

TEST_F(Keys, APopupOverAnotherReturnsTheFrame) {
  const Ref<KeyFocus> keys = SceneObject::FindInScenes<KeyFocus>();
  UIPopupManager::CreatePopup<UIPopupBase>(UIPopupType::Races_VersusEnter);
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

TEST_F(Keys, TheFrameReturnsToTheListItemLastOpened) {
  const Ref<SceneObject> choice = Show(List(320, ListRow("A", 0) + ListRow("B", -100) + ListRow("C", -200)) +
      QuietButton("Below", 0, -300) + R"("Page": { "rect": "fill", "active": false, "Image": {}, "children": {
        "D": { "use": "widgets/button-quiet", "rect": ["center", 0, 110, 400, 90] },
        "E": { "use": "widgets/button-quiet", "rect": ["center", 0, -110, 400, 90] } } }, )");
  EXPECT_EQ(PressedBy({Key::Down, Key::Down, Key::Down, Key::Return}), "C");
  const auto showPage = [&](bool isShown) {
    choice->Child("Page")->SetActive(isShown);
    Play(1.5);
  };
  showPage(true);
  EXPECT_EQ(PressedBy({Key::Up, Key::Up, Key::Return}), "D");
  showPage(false);
  EXPECT_EQ(PressedBy({Key::Return}), "C");
  EXPECT_EQ(PressedBy({Key::Down, Key::Return}), "Below");
  showPage(true);
  showPage(false);
  EXPECT_EQ(PressedBy({Key::Return}), "Below") << "the player had left the list before";
}

TEST_F(Keys, ControlsBeyondTheScreenCannotBePressed) {
  Show(R"("Waiting": { "use": "widgets/button-quiet", "rect": ["left", -398, 0, 400, 104] }, )" + Cover("Cover"));
  Press({Key::Return});
  Play(1.5);
  EXPECT_EQ(PressedBy({Key::Return}), "") << "a popup covers the screen, not what lies outside";
}

TEST_F(Keys, SteeringAtTheEndOfARaceChoosesNothing) {
  NotingScreen::isRace = true;
  Go(T::Game);
  Input::KeyDown(Key::Up);
  Play(.5);
  Go(T::GameEnd);
  Show(QuietButton("A", 0, 300) + YellowButton("GoOn", 0, -300));
  Play(2);
  Input::KeyUp(Key::Up);
  EXPECT_EQ(PressedBy({Key::Return}), "GoOn");
  EXPECT_EQ(PressedBy({Key::Up, Key::Return}), "A");
}

TEST_F(Keys, ArrowsSteerWhileAHintIsOpen) {
  Go(T::Game);
  const auto hint =
      UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_QuitRace(), nullptr);  // any with two buttons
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
  const Ref<SceneObject> choice = Show(
      R"("Text": { "rect": ["center", 0, 0, 800, 100], "TextLabel": { "text": "Read <link=a>this</link> and <link=b>that</link>" } }, )" +
      QuietButton("Below", 0, -300));
  const Ref<SceneObject> text = choice->Child("Text");
  for (const int link : {0, 1})
    RichTextLinkSelector::SetupLinkSelector(text)->SetLinkPressedAction(
        To(this, [this, link] { pressed += std::to_string(link); }), link);
  EXPECT_EQ(PressedBy({Key::Up, Key::Return, Key::Up, Key::Left, Key::Return, Key::Right, Key::Return}), "Below01");
  text->Get<TextLabel>()->SetText("It is gone");
  Play(1.5);
  EXPECT_EQ(PressedBy({Key::Return}), "Below");
}

TEST_F(Keys, TheFrameIsHiddenDuringTransitions) {
  Show(YellowButton("A", 0, 0));
  Press({Key::Down});
  const Ref<SceneObject> frame = Frame();
  EXPECT_TRUE(frame->IsActive());
  UIScreenManager::SwitchScreen(T::Game);
  Frames(1);
  EXPECT_TRUE(UIScreenManager::Transitioning());
  EXPECT_FALSE(frame->IsActive()) << "the picture between two screens has nothing to press";
}

TEST_F(Keys, TheFrameIsHiddenOnceItsButtonIsCovered) {
  const Ref<SceneObject> choice =
      Show(List(320, ListRow("A", 0) + ListRow("B", -100)) + R"("Cover": { "rect": "fill", "active": false, "Image": {} }, )");
  Press({Key::Down, Key::Down});
  const Ref<SceneObject> frame = Frame();
  for (const bool isCovered : {false, true}) {
    choice->Child("Cover")->SetActive(isCovered);
    Frames(1);
    EXPECT_EQ(frame->IsActive(), !isCovered) << "as when the next screen loads";
  }
}

TEST_F(Keys, ADoublePressIgnoresWhatTheFirstPressUncovers) {
  const Ref<SceneObject> choice = Show(YellowButton("Race", 0, 300) + R"("Cover": { "rect": "fill", "Image": {}, "children": {
        "Close": { "use": "widgets/button-quiet", "rect": ["center", 0, -300, 400, 104] } } }, )");
  subscriptions.push_back(
      choice->FindDescendant("Close")->Get<Button>()->onClick.Add([&] { choice->Child("Cover")->SetActive(false); }));
  Press({Key::Down});
  Play(1);
  for (const int frames : {10, 30}) {
    Input::KeyDown(Key::Return);
    Frames(3);
    Input::KeyUp(Key::Return);
    Frames(frames);
  }
  EXPECT_EQ(pressed, "Close");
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
  Press({Key::Return, Key::Return});
  Play(1);
  Press({Key::Return});
  EXPECT_EQ(answer, MessagePopup::MessageResponse::Cancel);
}

}  // namespace
