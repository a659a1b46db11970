#include "engine/animation/Animator.h"
#include "engine/core/Value.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/RectTransform.h"
#include "engine/interface/Template.h"
#include "tests/World.h"
#include "tests/engine/animation/CardBox.h"
using namespace engine;
using namespace world;

namespace {

// A case whose lid moves while it opens. "Turn" is a loop with an event. The case stays in "Shut" while `locked` is set.
struct AnimatorTest : testing::Test {
  AnimatorTest() {
    AnimatorController::Add("case", ReadJson(R"--({
      "states": {
        "Idle": { "loops": true, "length": 1 },
        "Turn": { "loops": true, "length": 1, "events": { "0.5": "Spit" } },
        "Open": {
          "tag": "busy", "length": 1, "next": "Idle",
          "tracks": { "Lid": { "x": [[0, 0], [1, 10]], "scaleX": [[0, 1], [1, 3]] } },
          "events": { "0.3": "Spit", "0.7": ["Flip(1)", "Flip(2)"] }
        },
        "Shut": { "length": 1 }
      },
      "transitions": [
        { "from": "Idle", "to": "Open", "when": "open" },
        { "to": "Shut", "when": "locked" },
        { "from": "Shut", "to": "Idle", "when": "!locked" }
      ] })--"));
    box = Make<CardBox>();
    lid = RectOf(SceneObject::Create("Lid", box->object));
    lid->SetAnchoredPosition({5, 0});
    animator = box->object->Add<Animator>();
    animator->SetController("case");
  }
  Ref<CardBox> box;
  Ref<RectTransform> lid;
  Ref<Animator> animator;
};

}  // namespace

TEST_F(AnimatorTest, ReportsEnteredAndLeftStates) {
  std::string told;
  const Subscription changes = animator->StateChanged.Add([&](const std::string& state, Animator::StateChange change) {
    told += (change == Animator::StateChange::Entered ? "+" : "-") + state + " ";
  });
  animator->SetTrigger("open");
  Play(.5);
  animator->Play("Idle");  // interrupts the animation "Open"
  EXPECT_EQ(told, "-Idle +Open -Open +Idle ");
  told.clear();
  animator->SetBool("locked", true);
  Play(.5);
  EXPECT_EQ(told, "-Idle +Shut ") << "it enters the state only once, however long it is locked";
  animator->SetBool("locked", false);
  Play(.5);
  EXPECT_EQ(animator->CurrentState(), "Idle");
}

TEST_F(AnimatorTest, CanFadeToAStateBeforeItsObjectWasActive) {
  Templates::SetText("test/HiddenCase", R"({ "active": false, "Animator": { "controller": "case" } })");
  const Ref<Animator> hidden = Templates::Make("test/HiddenCase", nullptr)->Get<Animator>();
  hidden->CrossFade("Shut", .1f);
  EXPECT_EQ(hidden->CurrentState(), "Shut");
}

TEST_F(AnimatorTest, ClipsAnimateObjectsAndRaiseEachEventOnce) {
  Play(.5);
  EXPECT_EQ(animator->CurrentState(), "Idle");
  animator->SetTrigger("open");
  Play(.5);
  EXPECT_TRUE(animator->HasTag("busy"));
  EXPECT_NEAR(lid->AnchoredPosition().x, 10, .3f);  // relative to its initial position
  EXPECT_NEAR(lid->LocalScale().x, 2, .1f);
  EXPECT_EQ(lid->LocalScale().y, 1);
  EXPECT_EQ(box->heard, "spit ");
  Play(1);
  EXPECT_EQ(box->heard, "spit flip1 flip2 ");
  EXPECT_EQ(animator->CurrentState(), "Idle");
  EXPECT_EQ(lid->AnchoredPosition().x, 5);
  animator->Play("Open");
  Frames(20, .1);  // independent of the frame rate
  EXPECT_EQ(box->heard, "spit flip1 flip2 spit flip1 flip2 ");
  box->heard = "";
  animator->Play("Turn");
  Play(2.6);
  EXPECT_EQ(box->heard, "spit spit spit ") << "a looping clip calls its event in each loop";
}

TEST_F(AnimatorTest, ALoopShorterThanAFrameRaisesItsEventInEachRound) {
  animator->Play("Turn");
  animator->Update(3.6f);
  EXPECT_EQ(box->heard, "spit spit spit spit ") << "at 0.5, 1.5, 2.5 and 3.5 s";
}

TEST_F(AnimatorTest, AListenerMayEnterAnotherState) {
  const Subscription changes = animator->StateChanged.Add([&](const std::string& state, Animator::StateChange change) {
    if (state == "Open" && change == Animator::StateChange::Entered) animator->Play("Turn", /*normalizedTime=*/.25f);
  });
  animator->Play("Open", /*normalizedTime=*/.5f);
  EXPECT_EQ(animator->CurrentState(), "Turn");
  EXPECT_EQ(animator->NormalizedTime(), .25f);
}

TEST(Animator, AnAnimatedScaleMultipliesThatOfTheObject) {
  AnimatorController::Add(
      "swell", ReadJson(R"--({ "states": { "Swell": { "length": 1, "tracks": { "": { "scale": [[0, 1], [1, 2]] } } } } })--"));
  const Ref<SceneObject> mirrored = SceneObject::Create("mirrored");
  mirrored->Transform()->SetLocalScale({-1, 3, 1});
  const Ref<Animator> animator = mirrored->Add<Animator>();
  animator->SetController("swell");
  animator->Play("Swell", /*normalizedTime=*/1);
  animator->Update(0);
  EXPECT_EQ(mirrored->Transform()->LocalScale(), Vector3(-2, 6, 2));
}

// Regression: the object flickered while it was upside down.
TEST(Animator, TumblingObjectsRotateEvenly) {
  constexpr float turnPerFrame = 700 * float(frameTime);  // degrees; the clip turns by 700 in a second
  AnimatorController::Add(
      "tumble", ReadJson(R"--({ "states": { "Fall": { "length": 1, "tracks": { "": { "turnX": [[0, 0], [1, 700]] } } } } })--"));
  const Ref<SceneObject> rock = SceneObject::Create("rock");
  rock->Add<Animator>()->SetController("tumble");
  Frames();
  for (int i = 0; i < 40; ++i) {
    const Vector3 nose = rock->Transform()->Forward(), side = rock->Transform()->Right();
    Frames();
    EXPECT_NEAR(std::acos(Dot(nose, rock->Transform()->Forward())) * Rad2Deg, turnPerFrame, .1f) << i;
    EXPECT_NEAR(Dot(side, rock->Transform()->Right()), 1, .001f) << i;
  }
}

// A layout may move the anchor during the animation. The element has to end beside the anchor, not where it was at the start.
TEST_F(AnimatorTest, AnimatedElementsFollowTheirAnchors) {
  const Ref<RectTransform> whole = RectOf(box->object);
  lid->SetAnchorMin({1, 0});
  lid->SetAnchorMax({1, 0});
  lid->SetAnchoredPosition({-5, 0});
  animator->Play("Open");
  Frames(5);
  whole->SetSizeDelta({800, 100});
  Play(1.1);
  EXPECT_EQ(lid->AnchoredPosition(), Vector2(-5, 0));
}

TEST_F(AnimatorTest, AnimationsAdaptWhenTheScreenIsTurned) {
  animator->SetTrigger("open");
  Play(.5);
  Canvas::shape = eShape::Portrait;
  lid->SetAnchoredPosition({100, 0});  // as its template does
  Play(.3);
  EXPECT_NEAR(lid->AnchoredPosition().x, 100 + 8, .5f) << "0.8 s of the clip, which moves by 10 in a second";
  Play(1);
  EXPECT_EQ(lid->AnchoredPosition().x, 100);
}

TEST_F(AnimatorTest, AStateStartedLateSkipsEarlierEvents) {
  animator->Play("Open", /*normalizedTime=*/.5f);
  animator->Update(0);
  EXPECT_NEAR(lid->AnchoredPosition().x, 10, .01f);  // the pose applies at once, without any events
  EXPECT_EQ(box->heard, "");
  Play(1);
  EXPECT_EQ(box->heard, "flip1 flip2 ");
  animator->Play("Open", 1);
  animator->Update(0);
  EXPECT_NEAR(lid->AnchoredPosition().x, 15, .01f);
}

TEST_F(AnimatorTest, RestartsWhenReactivatedUnlessItKeepsItsState) {
  for (const bool keepsState : {false, true}) {
    animator->SetKeepStateOnDisable(keepsState);
    animator->Play("Open");
    Play(.2);
    box->object->SetActive(false);
    box->object->SetActive(true);
    EXPECT_EQ(animator->HasTag("busy"), keepsState);
  }
}

TEST_F(AnimatorTest, UsesTheSelectedClock) {
  Clock::scale = 0;
  animator->Play("Open");
  Play(.5);
  EXPECT_EQ(box->heard, "");
  animator->SetUnscaled(true);
  Play(.5);
  EXPECT_EQ(box->heard, "spit ");
}

TEST(AnimatorController, RefusesMissingStates) {
  EXPECT_THROW(AnimatorController::Read("a", ReadJson(R"({ "states": { "A": { "next": "B" } } })")), std::invalid_argument);
  EXPECT_THROW(AnimatorController::Read("a", ReadJson("{}")), std::invalid_argument);
}
