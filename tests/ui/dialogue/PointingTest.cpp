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
  void PressRace() {
    Tap(PointerDispatcher::CenterOf(*race->object));
    Frames(2);
  }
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
  PressRace();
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
  PressRace();
  EXPECT_EQ(startCount, 1);
  EXPECT_EQ(closedCount, 1);
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_GT(LowestBackgroundOpacityWithin(1), .4f);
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
  Input::TouchDown(0, PointerDispatcher::CenterOf(*race->object));
  Play(.1f);
  popup->RepositionFingerPopup(&race->rect);
  Input::TouchUp(0);
  Play(.1f);
  EXPECT_TRUE(popup);
  EXPECT_EQ(startCount, 0);
  PressRace();
  EXPECT_FALSE(popup);
  EXPECT_EQ(startCount, 1);
}

TEST_F(Pointing, TheElementReturnsWhenAnotherFingerPointsAtIt) {
  ConversationPopup::ShowFingerPopup(&race->rect, {.darkenBG = false});
  Play(1);
  const auto next = ConversationPopup::ShowFingerPopup(&race->rect);  // replaces the first popup
  Play(1);
  EXPECT_EQ(race->object->Parent(), next->object);
}

TEST_F(Pointing, TheElementReturnsUnpressedWhenThePopupIsClosed) {
  ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  UIPopupManager::CloseAllActivePopups();
  Frames(2);
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_EQ(startCount, 0);
}

TEST_F(Pointing, TheElementIsDestroyedIfItsScreenIsGone) {
  ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  home->Destroy();
  UIPopupManager::CloseAllActivePopups();
  Frames(2);
  EXPECT_FALSE(race);
}

// ---- the panel

namespace {

struct PanelOverTheElement : Pointing {
  PanelOverTheElement() {
    popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo());
    Play(1);
    race->rect.SetPosition(Panel().Position());
    EXPECT_TRUE(IsElementCovered());
    popup->currentPanel->KeepClearOf(race->rect);
  }
  RectTransform& Panel() const { return *popup->currentPanel->repositionPanel; }
  bool IsElementCovered() const {
    const Vector2 overlap = BoxOnScreen(Panel()).Intersection(BoxOnScreen(race->rect)).Size();
    return overlap.x > 0 && overlap.y > 0;
  }
  Ref<ConversationPopup> popup;
};

}  // namespace

TEST_F(PanelOverTheElement, MovesAsideOnce) {
  EXPECT_FALSE(IsElementCovered());
  const Vector2 position = Panel().AnchoredPosition();
  popup->currentPanel->KeepClearOf(race->rect);
  EXPECT_EQ(Panel().AnchoredPosition(), position);
}

TEST_F(PanelOverTheElement, StaysClearOfItAfterARotation) {
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    ResizeScreen(size);
    Play(.2);
    EXPECT_FALSE(IsElementCovered()) << "width " << size.x;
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
  // Opened by its type, as the game does.
  const auto popup = UIPopupManager::Open(UIPopupType::Conversation, line, CountClosing()).As<ConversationPopup>();
  ASSERT_TRUE(popup);
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_EventInfo()->Body());
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_FALSE(UIPopupManager::Open(UIPopupType::Conversation, line, CountClosing())) << "two conversations are open at once";
  UIPopupManager::CloseAllActivePopups();
  EXPECT_EQ(closedCount, 1);
}
