#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;
using namespace world;

namespace {

struct Buttons : BareInterface {
  Buttons() {
    a = MakeButton("A", 100);
    b = MakeButton("B", 600);
    Frames(reactionTime);
  }
  Ref<KovraButton> MakeButton(const std::string& name, float y) {
    auto object = Templates::Make("widgets/button", screens->Canvas()->object);
    object->name = name;
    RectOf(object)->SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 0}, .position = {100, y}, .size = {400, 100}});
    Ref<KovraButton> button = object->Get<KovraButton>();
    subscriptions.push_back(button->onClick.Add([this] { ++clicks; }));
    return button;
  }
  static constexpr int reactionTime = 12;  // frames, after which buttons in lists have reacted, too
  static constexpr Vector2 onA{200, 150};
  static constexpr Vector2 onB{200, 650};
  Ref<KovraButton> a;
  Ref<KovraButton> b;
  std::vector<Subscription> subscriptions;
  int clicks = 0;
};

struct ListButton : KovraButton {  // gives access to a field that only templates set
  static void MarkAsPartOfList(KovraButton& button) { button.*(&ListButton::partOfScrollingList) = true; }
};

// Destroys its object when a button calls Start.
class SelfDestruction : public Component {
 public:
  void Start() { object->Destroy(); }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    CALL(Start);
  }
};
REGISTER(SelfDestruction);

}  // namespace

TEST_F(Buttons, GlowInTheirNewSizeAfterARotation) {
  RectTransform& plate = RectOf(*a->object);
  Tap(onA, 1);
  // As if the template gave the button another size in landscape.
  const Subscription subscription = Canvas::resized.Add([&](bool) { plate.SetSize({200, 80}); });
  Screen::SetDeviceSize(1920, 1080);
  Frames(5);
  Input::TouchDown(0, PointerDispatcher::CenterOf(*a->object));
  Frames(2);
  const Ref<SceneObject> glow = a->object->Parent()->Child("AGlow");
  ASSERT_TRUE(glow);
  EXPECT_EQ(RectOf(*glow).Size(), plate.Size());
}

TEST_F(Buttons, GlowAddsLightInsteadOfCoveringThem) {
  Input::TouchDown(0, onA);
  Frames(2);
  const Ref<SceneObject> glow = a->object->Parent()->Child("AGlow");
  ASSERT_TRUE(glow);
  EXPECT_NE(glow->Get<Graphic>()->GetMaterial(), a->object->Get<Graphic>()->GetMaterial());
}

TEST_F(Buttons, OnlyOneIsPressedAtATime) {
  int presses = 0;
  const Subscription subscription = b->onPressDown.Add([&] { ++presses; });
  Input::TouchDown(0, onA);
  Frames(2);
  Tap(onB, 1);
  EXPECT_EQ(presses, 0);
  EXPECT_EQ(clicks, 0);
  Input::TouchUp(0);
  Frames(2);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, APressEndsWhenTheGameLosesTheFocus) {
  int presses = 0;
  const Subscription subscription = b->onPressDown.Add([&] { ++presses; });
  Input::TouchDown(0, onA);
  Frames(2);
  a->AtFocus(false);
  Tap(onB, 1);
  EXPECT_EQ(presses, 1) << "the first button should no longer block the second one";
}

TEST_F(Buttons, AClickPlaysItsSoundEvenIfItDestroysTheButton) {
  KovraAudio::AudioManager::Initialize();
  Templates::SetText("self-destruction",
      R"({ "SelfDestruction": {}, "children": { "Button": { "use": "widgets/button", "KovraButton": { "onClick": "Start" } } } })");
  const Ref<SceneObject> page = Templates::Make("self-destruction", screens->Canvas()->object);
  page->Get<KovraButton>(Scope::Descendants)->Press();
  EXPECT_FALSE(page);
  EXPECT_TRUE(Data_Audio::sounds().UIMidClick()->IsPlaying());
}

TEST_F(Buttons, AQuickTapShrinksAndGrows) {
  Input::TouchDown(0, onA);
  Frames();
  Input::TouchUp(0);
  float smallest = 1;
  for (int i = 0; i < 40; ++i) {
    Frames();
    smallest = std::min(smallest, a->rect.LocalScale().x);
  }
  EXPECT_NEAR(smallest, .95f, .001f);
  EXPECT_EQ(a->rect.LocalScale().x, 1);
}

TEST_F(Buttons, CanAppearWithAnAnimation) {
  a->PlayRevealAnimation();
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
  a->object->SetActive(false);
  a->object->SetActive(true);
  EXPECT_EQ(a->rect.LocalScale().x, 1);
}

TEST_F(Buttons, SlidingOffCancelsThePress) {
  Input::TouchDown(0, onA);
  Frames(2);
  Input::TouchMove(0, {900, 900});
  Play(.5);
  EXPECT_EQ(a->rect.LocalScale().x, 1) << "the button should look released";
  Input::TouchMove(0, onA);
  Frames(2);
  Input::TouchUp(0);
  Frames(2);
  EXPECT_EQ(clicks, 0);
  Tap(onB);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, AFlickOffAButtonInAListDoesNotBlockOthers) {
  constexpr Vector2 insideRightEdge{498, 150}, beyondRightEdge{506, 150};
  ListButton::MarkAsPartOfList(*a);
  Input::TouchDown(0, insideRightEdge);
  Frames();
  Input::TouchMove(0, beyondRightEdge);
  Frames();
  Input::TouchUp(0);
  Frames(reactionTime);
  Tap(onB);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, AButtonInAListDisabledWhilePressedDoesNotBlockOthers) {
  ListButton::MarkAsPartOfList(*a);
  Input::TouchDown(0, onA);
  Frames();
  a->SetInteractable(false);
  Input::TouchUp(0);
  Frames(reactionTime);
  Tap(onB);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, StaySmallWhilePressedAndClickWhenReleased) {
  Input::TouchDown(0, onA);
  Frames(reactionTime);
  EXPECT_LT(a->rect.LocalScale().x, 1);
  EXPECT_EQ(clicks, 0);
  Input::TouchUp(0);
  Frames(reactionTime);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, NeitherShrinkNorClickWhileDisabled) {
  a->SetInteractable(false);
  Input::TouchDown(0, onA);
  Frames(reactionTime);
  EXPECT_EQ(a->rect.LocalScale().x, 1);
  Input::TouchUp(0);
  Frames(reactionTime);
  EXPECT_EQ(clicks, 0);
}

// Buttons in lists react after a short delay, in which the player may switch to another page.
TEST_F(Buttons, ButtonsThatSlideAwayIgnoreThePress) {
  const Ref<SceneObject> page = SceneObject::Create("Page", screens->Canvas()->object);
  const Ref<CanvasGroup> group = page->Add<CanvasGroup>();
  a->object->SetParent(page);
  ListButton::MarkAsPartOfList(*a);
  for (const bool stays : {true, false}) {
    clicks = 0;
    Tap(onA);
    group->SetBlocksTouches(stays);
    Frames(reactionTime);
    EXPECT_EQ(clicks, stays ? 1 : 0);
  }
}

TEST_F(Buttons, AButtonHiddenWhilePressedDoesNotBlockOthers) {
  Input::TouchDown(0, onA);
  Frames(2);
  a->object->SetActive(false);
  Input::TouchUp(0);
  Frames(2);
  Tap(onB);
  EXPECT_EQ(clicks, 1);
}

TEST_F(Buttons, AHoldIsReportedInEachFrameAfterHalfASecond) {
  int holds = 0;
  a->OnHold = {a.Get(), [&] { ++holds; }};
  Input::TouchDown(0, onA);
  Play(.4);
  EXPECT_EQ(holds, 0);
  Play(.3);
  EXPECT_GT(holds, 5);
}
