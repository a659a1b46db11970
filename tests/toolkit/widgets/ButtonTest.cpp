/*
 * Drives real buttons with simulated touches and checks their clicks, scale, sound and glow. The
 * fixture places the buttons at fixed pixels and adds the clicks of all of them to one counter, so
 * a test can tell that a press was lost or that another button stayed blocked. Touches take effect
 * as frames run, so tests let frames pass between touching, moving and lifting a finger. Buttons
 * in scrolling lists react later and need a longer wait.
 */
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;
using namespace world;

namespace {

// Two buttons, A and B. Positions are in pixels, from the bottom left.
struct Buttons : BareInterface {
  static constexpr int reactionTime = 12;  // frames, after which buttons in lists have reacted, too
  static constexpr Vector2 onA{200, 150};
  static constexpr Vector2 onB{200, 650};
  static constexpr Vector2 besideButtons{900, 900};
  static constexpr int secondFinger = 1;

  Buttons() {
    a = MakeButton("A", {100, 100});
    b = MakeButton("B", {100, 600});
    Frames(reactionTime);
  }
  Ref<KovraButton> MakeButton(const std::string& name, Vector2 corner, const std::string& path = "widgets/button") {
    const Ref<SceneObject> object = Templates::Make(path, screens->Canvas()->object);
    object->name = name;
    // With anchors and pivot at the bottom left, the corner is the button's position: A covers x
    // 100 to 500 and y 100 to 200, so onA (200, 150) hits it. Keep the touch points in step with
    // these numbers.
    RectOf(object)->SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .position = corner, .size = {400, 100}});
    const Ref<KovraButton> button = object->Get<KovraButton>();
    subscriptions.push_back(button->onClick.Add([this] { ++clicks; }));
    return button;
  }
  static void Press(Vector2 point, int frames = 2) {
    Input::TouchDown(0, point);
    Frames(frames);
  }
  static void Release(int frames = 2) {
    Input::TouchUp(0);
    Frames(frames);
  }

  Ref<KovraButton> a;
  Ref<KovraButton> b;
  int clicks = 0;  // on any button
  // Kept as long as the fixture, because the callbacks count into its clicks.
  std::vector<Subscription> subscriptions;
};

// A third button, which is part of a scrolling list: it reacts after a short delay.
struct ButtonsInLists : Buttons {
  static constexpr Vector2 onListed{200, 1150};
  Ref<KovraButton> listed;
  ButtonsInLists() {
    Templates::SetText("test/listed", R"({ "use": "widgets/button", "KovraButton": { "partOfScrollingList": true } })");
    listed = MakeButton("Listed", {100, 1100}, "test/listed");
    Frames(reactionTime);
  }
};

// Destroys its object when a button calls Start.
class SelfDestruction : public Component {
 public:
  void Start() { object->Destroy(); }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    // Lets a template name Start as the target of a button's onClick.
    CALL(Start);
  }
};
REGISTER(SelfDestruction);

}  // namespace

// ---- a press

TEST_F(Buttons, StaySmallWhilePressedAndClickWhenReleased) {
  Press(onA, reactionTime);
  EXPECT_LT(a->rect.LocalScale().x, 1);
  EXPECT_EQ(clicks, 0);
  Release(reactionTime);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, NeitherShrinkNorClickWhileDisabled) {
  a->SetInteractable(false);
  Press(onA, reactionTime);
  EXPECT_EQ(a->rect.LocalScale().x, 1);
  Release(reactionTime);
  EXPECT_EQ(clicks, 0);
}

TEST_F(Buttons, ShrinkAndGrowEvenAfterAQuickTap) {
  constexpr int animation = 40;  // frames; enough to shrink and grow
  Press(onA, 1);
  // The finger is lifted after a single frame, long before the button can have shrunk completely.
  Input::TouchUp(0);
  float smallest = 1;
  for (int i = 0; i < animation; ++i) {
    Frames();
    // The smallest scale is collected frame by frame, since the button is back at full size when
    // the loop ends.
    smallest = std::min(smallest, a->rect.LocalScale().x);
  }
  EXPECT_NEAR(smallest, .95f, .001f);
  EXPECT_EQ(a->rect.LocalScale().x, 1);
}

TEST_F(Buttons, SlidingOffCancelsThePress) {
  Press(onA);
  Input::TouchMove(0, besideButtons);
  Play(.5);
  EXPECT_EQ(a->rect.LocalScale().x, 1) << "the button should look released";
  // Returning to the button with the same finger must not revive the cancelled press.
  Input::TouchMove(0, onA);
  Frames(2);
  Release();
  EXPECT_EQ(clicks, 0);
}

TEST_F(Buttons, AClickPlaysItsSoundEvenIfItDestroysTheButton) {
  KovraAudio::AudioManager::Initialize();
  Templates::SetText("self-destruction",
      R"({ "SelfDestruction": {}, "children": { "Button": { "use": "widgets/button", "KovraButton": { "onClick": "Start" } } } })");
  const Ref<SceneObject> page = Templates::Make("self-destruction", screens->Canvas()->object);
  page->Get<KovraButton>(Scope::Descendants)->Press();
  // Destroying the page empties this reference, which proves that Start ran. The button is gone
  // with its page, yet the sound must still be playing.
  EXPECT_FALSE(page);
  EXPECT_TRUE(Data_Audio::sounds().UIMidClick()->IsPlaying());
}

TEST_F(Buttons, AHoldIsReportedInEachFrameAfterHalfASecond) {
  int holds = 0;
  a->OnHold = {a.Get(), [&] { ++holds; }};
  Input::TouchDown(0, onA);
  Play(.4);
  EXPECT_EQ(holds, 0);
  // Now 0.7 s have passed, 0.2 s more than a hold needs. One report per frame makes about ten in
  // that time; one report per hold would fail.
  Play(.3);
  EXPECT_GT(holds, 5);
}

// ---- only one button is pressed at a time

TEST_F(Buttons, RefuseASecondFingerWhileAnotherButtonIsPressed) {
  int pressesOfB = 0;
  const Subscription subscription = b->onPressDown.Add([&] { ++pressesOfB; });
  Press(onA);
  // The first finger still holds A here. B must not even report a press, and A must still click
  // when its own finger is lifted.
  Tap(onB, secondFinger);
  EXPECT_EQ(pressesOfB, 0);
  EXPECT_EQ(clicks, 0);
  Release();
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, ACancelledPressDoesNotBlockOthers) {
  Press(onA);
  Input::TouchMove(0, besideButtons);
  Frames(2);
  Input::TouchMove(0, onA);
  Frames(2);
  Release();
  Tap(onB);
  // The click is B's: the press of A was cancelled when the finger slid off, although it was
  // lifted over A.
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, APressDoesNotBlockOthersOnceTheGameLosesTheFocus) {
  int pressesOfB = 0;
  const Subscription subscription = b->onPressDown.Add([&] { ++pressesOfB; });
  Press(onA);
  // The first finger is never lifted, so only the loss of focus can end the press of A.
  a->AtFocus(false);
  Tap(onB, secondFinger);
  EXPECT_EQ(pressesOfB, 1);
}

TEST_F(Buttons, AButtonHiddenWhilePressedDoesNotBlockOthers) {
  Press(onA);
  a->object->SetActive(false);
  // A is already hidden when the finger is lifted, so hiding it has to end the press.
  Release();
  Tap(onB);
  EXPECT_EQ(clicks, 1);
}

// ---- in scrolling lists

TEST_F(ButtonsInLists, ClickAfterADelay) {
  Tap(onListed);
  Frames(reactionTime);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonsInLists, DoNotClickIfTheirPageIsLeftDuringTheDelay) {
  const Ref<SceneObject> page = SceneObject::Create("Page", screens->Canvas()->object);
  const Ref<CanvasGroup> group = page->Add<CanvasGroup>();
  // Under the page's group, the button can be cut off from touches together with its page.
  listed->object->SetParent(page);
  Tap(onListed);
  // The finger is already up, but the delayed click is still to come. It has to be dropped.
  group->SetBlocksTouches(false);
  Frames(reactionTime);
  EXPECT_EQ(clicks, 0);
}

TEST_F(ButtonsInLists, AFlickOffTheButtonDoesNotBlockOthers) {
  // The listed button covers x 100 to 500, so these points are 2 pixels inside its edge and 6
  // pixels outside.
  constexpr Vector2 insideRightEdge{498, 1150};
  constexpr Vector2 beyondRightEdge{506, 1150};
  Press(insideRightEdge, 1);
  Input::TouchMove(0, beyondRightEdge);
  Frames();
  Release(reactionTime);
  Tap(onB);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonsInLists, AButtonDisabledWhilePressedDoesNotBlockOthers) {
  // A single frame, so that the button is disabled soon after the touch, within the time that
  // listed buttons take to react.
  Press(onListed, 1);
  listed->SetInteractable(false);
  Release(reactionTime);
  Tap(onB);
  // B's click is the only one; the disabled button adds none.
  EXPECT_EQ(clicks, 1);
}

// ---- the glow of a pressed button, which is an object beside it

TEST_F(Buttons, GlowInTheirNewSizeAfterARotation) {
  // Gives the button a chance to make its glow at 400 × 100, before the size changes to 200 × 80.
  Tap(onA);
  // Stands for a template that gives the button another size in landscape.
  const Subscription subscription = Canvas::resized.Add([&](bool) { a->rect.SetSize({200, 80}); });
  ResizeScreen(landscapeScreen);
  Frames(5);
  // The centre is computed again, as onA was chosen for the size and screen before the rotation.
  Press(PointerDispatcher::CenterOf(*a->object));
  const Ref<SceneObject> glow = a->object->Parent()->Child("AGlow");
  ASSERT_TRUE(glow);
  EXPECT_EQ(RectOf(*glow).Size(), a->rect.Size());
}

TEST_F(Buttons, GlowAddsLightInsteadOfCoveringThem) {
  Press(onA);
  const Ref<SceneObject> glow = a->object->Parent()->Child("AGlow");
  ASSERT_TRUE(glow);
  // Compares materials only: the glow must not be drawn with the one that the button itself uses.
  EXPECT_NE(glow->Get<Graphic>()->GetMaterial(), a->object->Get<Graphic>()->GetMaterial());
}

// ---- appearing with an animation

TEST_F(Buttons, CanAppearWithAnAnimation) {
  a->PlayRevealAnimation();
  // No frame has run yet, so the button must be small at once; otherwise it would flash up in full
  // size.
  EXPECT_LT(a->rect.LocalScale().x, .1f);
  Play(.6);
  EXPECT_EQ(a->rect.LocalScale().x, 1);
  Tap(onA);
  Play(.3);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, HaveTheirFullSizeIfHiddenWhileAppearing) {
  a->PlayRevealAnimation();
  Play(.1);
  // Hidden 0.1 s into the animation. The full size must be back as soon as the button is active
  // again, without a frame in between.
  a->object->SetActive(false);
  a->object->SetActive(true);
  EXPECT_EQ(a->rect.LocalScale().x, 1);
}
