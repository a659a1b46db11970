#include "tests/ui/dialogue/Conversation.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

namespace {

// A screen with three buttons, of which a conversation points at the middle one.
struct Pointing : Conversation {
  Pointing() {
    home = SceneObject::Create("Home", screens->Canvas()->object);
    RectOf(*home).Stretch();
    home->Add<VerticalLayout>();
    for (const char* name : {"First", "Race", "Last"}) Templates::Make("widgets/button", home)->name = name;
    race = home->Child("Race")->Get<KovraButton>();
    race->onClick.Add<&Pointing::Start>(this);
    Frames(2);
    initialPosition = race->rect.Position();
  }
  void Start() { ++startCount; }
  bool IsInItsPlace() {
    return race && race->object->Parent() == home && race->object->SiblingIndex() == 1 && home->Children().size() == 3;
  }
  Ref<SceneObject> home;
  Ref<KovraButton> race;
  Vector3 initialPosition;
  int startCount = 0;
};

}  // namespace

TEST_F(Pointing, TheLiftedElementCanBePressed) {
  auto finger = ConversationPopup::ShowFingerPopup(&race->rect, {.closed = CountClosing()});
  Play(1);
  EXPECT_EQ(race->object->Parent(), finger->object);
  EXPECT_EQ(home->Children().size(), 3);
  EXPECT_LT(Distance(race->rect.Position(), initialPosition), 1);
  Tap({540, 100});  // a tap elsewhere has no effect
  EXPECT_TRUE(finger);
  Tap(Vector2(race->rect.ToScreen()(race->rect.Rect().Center())));
  Frames(2);
  EXPECT_FALSE(finger);
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_EQ(startCount, 1);
  EXPECT_EQ(closedCount, 1);
}

TEST_F(Pointing, APressCanOpenTheNextFinger) {
  const Ref<KovraButton> last = home->Child("Last")->Get<KovraButton>();
  const auto subscription = race->onClick.Add([&] { ConversationPopup::ShowFingerPopup(&last->rect); });
  ConversationPopup::ShowFingerPopup(&race->rect, {.closed = CountClosing()});
  Play(1);
  CapturedLog logged;
  Tap(Vector2(race->rect.ToScreen()(race->rect.Rect().Center())));
  EXPECT_EQ(startCount, 1);
  EXPECT_EQ(closedCount, 1);
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_GT(LowestOpacityWithin(1), .4f);
  EXPECT_NE(last->object->Parent(), home);
  EXPECT_FALSE(logged.Has("was used")) << "a destroyed object was used";
}

TEST_F(Pointing, TheHandCoversNoText) {
  const Ref<SceneObject> text = Templates::Make("text/body", screens->Canvas()->object);
  text->Get<TextLabel>()->SetText("What a race it will be");
  text->Get<TextLabel>()->SetAlign({.5f, .5f});
  RectOf(*text).SetSize({400, 60});
  const Ref<SceneObject> hand = ConversationPopup::ShowFingerPopup(&race->rect)->object->FindDescendant("Hand");
  const Box button = race->rect.Rect();
  for (const float y : {button.min.y - 60, button.max.y + 60}) {
    text->Get<RectTransform>()->SetPosition(race->rect.TransformPoint(Vector3(button.Center().x, y, 0)));
    Play(1);
    const Ref<RectTransform> finger = hand->FindDescendant("Finger")->Get<RectTransform>();
    const Vector2 middle(finger->ToScreen()(finger->Rect().Center()));
    EXPECT_FALSE(RectOf(*text).Rect().Contains(RectOf(*text).FromScreen(middle))) << y;
  }
}

TEST_F(Pointing, ATouchDuringARotationDoesNotBlockTheButton) {
  const auto popup = ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  const Vector2 buttonCentre(race->rect.ToScreen()(race->rect.Rect().Center()));
  Input::TouchDown(0, buttonCentre);
  Play(.1f);
  popup->RepositionFingerPopup(&race->rect);
  Input::TouchUp(0);
  Play(.1f);
  EXPECT_TRUE(popup);
  EXPECT_EQ(startCount, 0);
  Tap(buttonCentre);
  Frames(2);
  EXPECT_FALSE(popup);
  EXPECT_EQ(startCount, 1);
}

TEST_F(Pointing, TheElementReturnsHoweverThePopupIsClosed) {
  ConversationPopup::ShowFingerPopup(&race->rect, {.darkenBG = false});
  Play(1);
  auto next = ConversationPopup::ShowFingerPopup(&race->rect);  // replaces the first one
  Play(1);
  EXPECT_EQ(race->object->Parent(), next->object);
  UIPopupManager::CloseAllActivePopups();
  Frames(2);
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_EQ(startCount, 0);
  next = ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  home->Destroy();  // destroys the element's screen, so there is no place to return to
  UIPopupManager::CloseAllActivePopups();
  Frames(2);
  EXPECT_FALSE(race);
}

TEST_F(Pointing, ThePanelDoesNotCoverTheElement) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo());
  Play(1);
  ConversationPopupBaseModule& panel = *popup->currentPanel;
  const auto onScreen = [](const RectTransform& rect) {
    return Box{rect.ToScreen()(rect.Rect().min), rect.ToScreen()(rect.Rect().max)};
  };
  const auto overlap = [&] {  // 0 or less if panel and button don't overlap
    const Vector2 size = onScreen(*panel.repositionPanel).Intersection(onScreen(race->rect)).Size();
    return std::min(size.x, size.y);
  };
  race->rect.SetPosition(panel.repositionPanel->Position());
  ASSERT_GT(overlap(), 0);
  panel.KeepClearOf(race->rect);
  EXPECT_LE(overlap(), 0);
  const Vector2 position = panel.repositionPanel->AnchoredPosition();
  panel.KeepClearOf(race->rect);  // no-op, since nothing overlaps
  EXPECT_EQ(panel.repositionPanel->AnchoredPosition(), position);
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    Play(.2);
    EXPECT_LE(overlap(), 0) << "width " << width;
  }
}

TEST_F(Pointing, TheContinueArrowShowsOnlyIfATouchContinues) {
  enum Kind { OnlyTalks, PointsAtAButton, LetsTouchesThrough };
  for (const Kind kind : {OnlyTalks, PointsAtAButton, LetsTouchesThrough}) {
    ConversationPopupSettings settings;
    settings.BlockClickThrough = true;
    settings.IgnoreInput = kind == LetsTouchesThrough;
    if (kind == PointsAtAButton) settings.TutorialSettings = {.TutorialTarget = &race->rect, .ButtonEnabled = true};
    const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_CustomiseInfo_1(), settings);
    Play(1.5);
    EXPECT_EQ(popup->object->FindDescendant("GoOn")->IsActive(), kind == OnlyTalks) << kind;
    Tap({540, 100});
    Play(1);
    EXPECT_EQ(!popup, kind == OnlyTalks) << kind;
    if (popup) popup->ClosePopup();
    Play(1);
  }
}

TEST_F(Pointing, TheElementIsRepositionedAfterARotation) {
  Templates::SetText("test/start", R"({ "rect": ["left", 20, 0, 400, 100], "rect@landscape": ["right", -20, 0, 800, 90] })");
  const Ref<RectTransform> element = RectOf(Templates::Make("test/start", screens->Canvas()->object));
  ConversationPopup::ShowFingerPopup(element);
  Play(1);
  Screen::SetDeviceSize(1920, 1080);
  Play(.2);
  const auto expectLandscapePlace = [&] {
    EXPECT_NEAR(element->ToScreen()(element->Rect().min).x, 1100, 1);
    EXPECT_EQ(element->Size(), Vector2(800, 90));
  };
  EXPECT_NE(element->object->Parent(), screens->Canvas()->object);
  expectLandscapePlace();
  UIPopupManager::CloseAllActivePopups();
  Frames(2);
  EXPECT_EQ(element->object->Parent(), screens->Canvas()->object);
  expectLandscapePlace();
}

TEST_F(Pointing, AConversationReplacesAFingerPopup) {
  ConversationPopup::ShowFingerPopup(&race->rect, {.darkenBG = false});
  const ConversationLine line(Rows().Tutorial_EventInfo());
  const auto popup =
      UIPopupManager::Open(UIPopupType::Conversation, line, CountClosing()).As<ConversationPopup>();  // as the game does
  ASSERT_TRUE(popup);
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_EventInfo()->Body());
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_FALSE(UIPopupManager::Open(UIPopupType::Conversation, line, CountClosing()));
  UIPopupManager::CloseAllActivePopups();
  EXPECT_EQ(closedCount, 1);
}
