/*
 * Tests the finger popup, which takes a button out of its screen and holds it while pointing at
 * it, and conversations that point at an element or make room for it. The Pointing fixture builds
 * a column of three buttons and counts the clicks on the middle one. The tests lift that button,
 * then press it, rotate the screen, or replace or close the popup, and check whose child the
 * button is, where it lies and what was counted. Some steps need a few frames to take effect, so a
 * test lets these pass before it looks.
 */
#include "tests/ui/dialogue/Conversation.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

namespace {

// A screen with three buttons. Conversations point at the middle one, "Race", and lift it into their popup.
struct Pointing : Conversation {
  Pointing() {
    home = SceneObject::Create("Home", screens->Canvas()->object);
    RectOf(*home).Stretch();
    home->Add<VerticalLayout>();
    // The order matters: "Race" gets sibling index 1, which IsInItsPlace expects after its return.
    for (const char* name : {"First", "Race", "Last"}) Templates::Make("widgets/button", home)->name = name;
    race = home->Child("Race")->Get<KovraButton>();
    race->onClick.Add<&Pointing::CountClick>(this);
    Frames(2);  // until the buttons are in their places
  }
  void CountClick() { ++clickCount; }
  void PressRace() {
    // Taps at the button's place on the screen instead of calling its handler, so the touch has to
    // find the button inside the popup too.
    Tap(PointerDispatcher::CenterOf(*race->object));
    Frames(2);
  }
  bool IsInItsPlace() const {
    // Tests the reference first, so that a destroyed button gives false instead of being used.
    const bool isMiddleButton = race && race->object->Parent() == home && race->object->SiblingIndex() == 1;
    return isMiddleButton && home->Children().size() == 3;  // no placeholder is left
  }

  Ref<SceneObject> home;
  Ref<KovraButton> race;
  int clickCount = 0;
};

}  // namespace

// ---- lifting the element

TEST_F(Pointing, TheLiftedElementStaysWhereItWas) {
  // Must be read before the popup opens, since the button changes its parent then.
  const Vector3 initialPosition = race->rect.Position();
  const auto finger = ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  EXPECT_EQ(race->object->Parent(), finger->object);
  EXPECT_LT(Distance(race->rect.Position(), initialPosition), 1);
  // The button itself is now a child of the popup, so the three children are "First", a
  // placeholder and "Last". Without the placeholder the layout would close the gap.
  EXPECT_EQ(home->Children().size(), 3) << "there is no placeholder for the element";
}

TEST_F(Pointing, APressReturnsTheElementAndClicksIt) {
  // Counts the closing separately from the click, because one press must cause exactly one of
  // both.
  const auto finger = ConversationPopup::ShowFingerPopup(&race->rect, {.closed = CountClosing()});
  Play(1);
  PressRace();
  EXPECT_FALSE(finger);
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_EQ(clickCount, 1);
  EXPECT_EQ(closedCount, 1);
}

TEST_F(Pointing, ATapBesideTheElementHasNoEffect) {
  const auto finger = ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  // Far from the button. The popup must stay, as this kind of popup waits for its element.
  Tap({540, 100});
  EXPECT_TRUE(finger);
  EXPECT_EQ(clickCount, 0);
}

TEST_F(Pointing, APressCanOpenTheNextFinger) {
  const Ref<KovraButton> last = home->Child("Last")->Get<KovraButton>();
  // Opens the second popup from inside the click that ends the first one, so both popups change
  // hands during one event.
  const auto subscription = race->onClick.Add([&] { ConversationPopup::ShowFingerPopup(&last->rect); });
  // Only this popup gets the callback, so closedCount tells nothing about the second one, which
  // stays open.
  ConversationPopup::ShowFingerPopup(&race->rect, {.closed = CountClosing()});
  Play(1);
  PressRace();
  EXPECT_EQ(clickCount, 1);
  EXPECT_EQ(closedCount, 1);
  EXPECT_TRUE(IsInItsPlace());
  EXPECT_NE(last->object->Parent(), home);
  EXPECT_GT(LowestBackgroundOpacityWithin(1), .4f) << "the screen flashes up between the two";
  EXPECT_FALSE(logged.Has("was used")) << "a destroyed object was used";
}

TEST_F(Pointing, ATouchWhileTheElementIsReplacedDoesNotBlockTheButton) {
  const auto popup = ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  // Begins a press that can't end normally, because the element is replaced before the finger is
  // lifted.
  Input::TouchDown(0, PointerDispatcher::CenterOf(*race->object));
  Play(.1f);
  popup->RepositionFingerPopup(&race->rect);  // as screens do after a rotation
  Input::TouchUp(0);
  Play(.1f);
  // The interrupted touch must count neither as a press nor as a reason to close.
  EXPECT_TRUE(popup);
  EXPECT_EQ(clickCount, 0);
  // A complete press afterwards must work, which shows that the button isn't still waiting for the
  // end of the old touch.
  PressRace();
  EXPECT_FALSE(popup);
  EXPECT_EQ(clickCount, 1);
}

// ---- returning the element

TEST_F(Pointing, TheElementReturnsWhenAnotherFingerPointsAtIt) {
  ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  // At this moment the button is still inside the first popup. It must be taken out before that
  // popup goes, and lifted again by the new one.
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
  EXPECT_EQ(clickCount, 0);
}

TEST_F(Pointing, TheElementIsDestroyedIfItsScreenIsGone) {
  ConversationPopup::ShowFingerPopup(&race->rect);
  Play(1);
  // Removes the home screen together with the placeholder while the button is in the popup, which
  // leaves it no place to return to.
  home->Destroy();
  UIPopupManager::CloseAllActivePopups();
  Frames(2);
  EXPECT_FALSE(race);
}

TEST_F(Pointing, AConversationReplacesAFingerPopup) {
  const auto finger = ConversationPopup::ShowFingerPopup(&race->rect, {.darkenBG = false});
  // A finger popup gives way, whereas an open conversation would refuse another one.
  EXPECT_TRUE(ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo()));
  EXPECT_FALSE(finger);
  // Checked without letting a frame pass: the button must be back as soon as the conversation has
  // opened.
  EXPECT_TRUE(IsInItsPlace());
}

TEST_F(Pointing, TheElementAdaptsToARotation) {
  // The two places differ in anchor, offset and size, so an element that merely kept its portrait
  // values would fail.
  Templates::SetText("test/start", R"({ "rect": ["left", 20, 0, 400, 100], "rect@landscape": ["right", -20, 0, 800, 90] })");
  const Ref<RectTransform> element = RectOf(Templates::Make("test/start", screens->Canvas()->object));
  const auto expectLandscapePlace = [&] {
    const Box box = BoxOnScreen(*element);
    // Anchored right with an offset of -20, so its right edge lies 20 pixels before the edge of
    // the screen.
    EXPECT_NEAR(box.max.x, landscapeScreen.x - 20, 1);
    EXPECT_NEAR(box.Size().x, 800, 1);
    EXPECT_NEAR(box.Size().y, 90, 1);
  };
  const auto finger = ConversationPopup::ShowFingerPopup(element);
  Play(1);
  ResizeScreen(landscapeScreen);
  Play(.2);
  // The element must follow the rotation while it is still in the popup, where its parent isn't
  // the one it was laid out for.
  EXPECT_EQ(element->object->Parent(), finger->object);
  expectLandscapePlace();
  UIPopupManager::CloseAllActivePopups();
  Frames(2);
  EXPECT_EQ(element->object->Parent(), screens->Canvas()->object);
  // Checked again, since the return could bring back the portrait values from before it was
  // lifted.
  expectLandscapePlace();
}

// ---- the hand

TEST_F(Pointing, TheHandCoversNoText) {
  const Ref<SceneObject> text = Templates::Make("text/body", screens->Canvas()->object);
  text->Get<TextLabel>()->SetText("What a race it will be");
  text->Get<TextLabel>()->SetAlign({.5f, .5f});
  RectOf(*text).SetSize({400, 60});
  const Ref<SceneObject> popup = ConversationPopup::ShowFingerPopup(&race->rect)->object;
  // A plain reference into the popup, valid as long as the popup stays open, which it does until
  // the end of the test.
  RectTransform& finger = RectOf(*popup->FindDescendant("Finger"));

  const Box button = race->rect.Rect();
  // These are coordinates of the button's own space, which is why TransformPoint converts them
  // before the text is placed.
  const float belowButton = button.min.y - 60, aboveButton = button.max.y + 60;
  // The text moves while the popup stays open, so the hand must change sides in response.
  for (const float y : {belowButton, aboveButton}) {
    RectOf(*text).SetPosition(race->rect.TransformPoint(Vector3(button.Center().x, y, 0)));
    Play(1);
    // Tests the centre of the hand, so a slight overlap at its edge is allowed.
    EXPECT_FALSE(BoxOnScreen(RectOf(*text)).Contains(BoxOnScreen(finger).Center())) << "text at " << y;
  }
}

// ---- the panel of a conversation that points at an element

TEST_F(Pointing, TheContinueArrowShowsOnlyIfATouchContinues) {
  // Makes the race button the target that has to be pressed, so a tap elsewhere must not continue.
  const TutorialPopupSettings pressRace{.TutorialTarget = &race->rect, .ButtonEnabled = true};
  struct Case {
    const char* name;
    ConversationPopupSettings settings;
    bool canTouchContinue;
  };
  const Case cases[] = {
      {"only talks", {}, true},
      {"waits for a press of the element", {.BlockClickThrough = true, .TutorialSettings = pressRace}, false},
      {"lets touches through", {.IgnoreInput = true}, false},
  };
  for (const auto& [name, settings, canTouchContinue] : cases) {
    const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_CustomiseInfo_1(), settings);
    AwaitPanel();
    // The arrow and the real effect of a tap are compared with the same flag. An arrow that
    // promises a tap which does nothing would fail, and so would a missing arrow.
    EXPECT_EQ(popup->object->FindDescendant("GoOn")->IsActive(), canTouchContinue) << name;
    Tap({540, 100});
    // A tap that continues ends this conversation, which turns the reference false.
    const bool hasContinued = !popup;
    EXPECT_EQ(hasContinued, canTouchContinue) << name;
    CloseAllPopups();
  }
}

namespace {

// A conversation whose panel covers the element, until KeepClearOf moves the panel aside.
struct PanelOverTheElement : Pointing {
  PanelOverTheElement() {
    popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo());
    Play(1);
    // Moves the button under the panel on purpose. The check below makes sure that they overlap;
    // otherwise the tests would pass without the panel having moved.
    race->rect.SetPosition(Panel().Position());
    EXPECT_TRUE(IsElementCovered());
    popup->currentPanel->KeepClearOf(race->rect);
  }
  RectTransform& Panel() const { return *popup->currentPanel->repositionPanel; }
  bool IsElementCovered() const {
    const Vector2 overlap = BoxOnScreen(Panel()).Intersection(BoxOnScreen(race->rect)).Size();
    // Both directions must overlap. Boxes that lie side by side share some height but no width,
    // and don't cover each other.
    return overlap.x > 0 && overlap.y > 0;
  }
  Ref<ConversationPopup> popup;
};

}  // namespace

TEST_F(PanelOverTheElement, MovesAsideOnce) {
  EXPECT_FALSE(IsElementCovered());
  const Vector2 position = Panel().AnchoredPosition();
  // The panel is already clear, so a second call must not push it further.
  popup->currentPanel->KeepClearOf(race->rect);
  EXPECT_EQ(Panel().AnchoredPosition(), position);
}

TEST_F(PanelOverTheElement, StaysClearOfItAfterARotation) {
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    // KeepClearOf isn't called again after the change of size, so the panel has to remember the
    // element and make room by itself.
    ResizeScreen(size);
    Play(.2);
    EXPECT_FALSE(IsElementCovered()) << "width " << size.x;
  }
}
