/*
 * Checks the state machine that plays animation clips: which state it is in, how clips pose
 * objects, and when they call operations of components. Most tests share a box with a lid and the
 * controller "case". They set a parameter or call Play, let simulated time pass, then compare the
 * lid's pose, the current state or the calls that the box recorded. Update(0) applies a pose
 * without moving the time on, which allows exact expectations.
 */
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

// A case whose lid moves and grows while it opens. "Turn" is a loop with an event. The case stays in "Shut" while `locked` is set.
struct AnimatorTest : testing::Test {
  static constexpr float lidPosition = 5;   // x of the lid while the case is closed
  static constexpr float lidMovement = 10;  // change of x during the animation "Open", which takes 1 s

  AnimatorTest() {
    // The first state, "Idle", is where the animator starts. The transition to "Shut" has no
    // "from", so it applies in whichever state the animator is. Track values are relative to the
    // rest pose: x is added to it, scale multiplies it.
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
    // The clip finds its target by this name, which has to match the key in "tracks".
    lid = RectOf(SceneObject::Create("Lid", box->object));
    lid->SetAnchoredPosition({lidPosition, 0});
    animator = box->object->Add<Animator>();
    animator->SetController("case");
  }

  Ref<CardBox> box;
  Ref<RectTransform> lid;
  Ref<Animator> animator;
};

}  // namespace

TEST_F(AnimatorTest, ReportsEnteredAndLeftStates) {
  std::string reports;
  // The listener writes to a local variable, so the subscription is declared after it and thus
  // destroyed before it.
  const Subscription changes = animator->StateChanged.Add([&](const std::string& state, Animator::StateChange change) {
    reports += (change == Animator::StateChange::Entered ? "+" : "-") + state + " ";
  });
  animator->SetTrigger("open");
  Play(.5);
  EXPECT_EQ(reports, "-Idle +Open ");
  // Play reports both changes before it returns; no frame passes before the next check.
  animator->Play("Idle");  // interrupts the animation "Open"
  EXPECT_EQ(reports, "-Idle +Open -Open +Idle ");
}

// The transition to "Shut" also matches while the animator is already in "Shut". If it were taken
// again in each frame, the count would exceed 2.
TEST_F(AnimatorTest, EntersAStateOnceWhileItsConditionHolds) {
  int changes = 0;
  const Subscription count = animator->StateChanged.Add([&](const std::string&, Animator::StateChange) { ++changes; });
  animator->SetBool("locked", true);
  Play(.5);
  EXPECT_EQ(animator->CurrentState(), "Shut");
  EXPECT_EQ(changes, 2) << "left Idle, entered Shut";

  animator->SetBool("locked", false);
  Play(.5);
  EXPECT_EQ(animator->CurrentState(), "Idle");
}

TEST_F(AnimatorTest, CanFadeToAStateBeforeItsObjectWasActive) {
  Templates::SetText("test/HiddenCase", R"({ "active": false, "Animator": { "controller": "case" } })");
  const Ref<Animator> hidden = Templates::Make("test/HiddenCase", nullptr)->Get<Animator>();
  // The target counts as the current state as soon as the fade begins, not when it ends.
  hidden->BlendInto("Shut", .1f);
  EXPECT_EQ(hidden->CurrentState(), "Shut");
}

TEST_F(AnimatorTest, AClipMovesAndScalesAnObjectFromItsRestPose) {
  animator->Play("Open", /*normalizedTime=*/.5f);
  animator->Update(0);
  EXPECT_NEAR(lid->AnchoredPosition().x, lidPosition + .5f * lidMovement, .01f);
  EXPECT_NEAR(lid->LocalScale().x, 2, .01f) << "halfway from 1 to 3";
  // The clip has a track for scaleX only, so y has to stay untouched.
  EXPECT_EQ(lid->LocalScale().y, 1);

  // At exactly 1, the clip's last pose still shows: x = 5 + 10 = 15. The change to "Idle" must not
  // come first.
  animator->Play("Open", /*normalizedTime=*/1);
  animator->Update(0);
  EXPECT_NEAR(lid->AnchoredPosition().x, lidPosition + lidMovement, .01f);
}

TEST_F(AnimatorTest, ContinuesWithTheNextStateAfterAClip) {
  animator->SetTrigger("open");
  Play(.5);
  EXPECT_TRUE(animator->HasTag("busy"));
  // 1.5 s in all, past the clip's end at 1 s.
  Play(1);
  EXPECT_EQ(animator->CurrentState(), "Idle");
  EXPECT_EQ(lid->AnchoredPosition().x, lidPosition) << "the new state restores the rest pose";
}

TEST_F(AnimatorTest, AClipCallsEachOfItsEventsOnceAtAnyFrameRate) {
  // Either frame time gets 2 s, twice the clip's length. With frames of 0.1 s, the events at 0.3
  // and 0.7 fall on the border between two frames, where rounding could skip or repeat them.
  for (const double frame : {.02, .1}) {
    box->calls = "";
    animator->Play("Open");
    Frames(int(std::lround(2 / frame)), frame);
    EXPECT_EQ(box->calls, "spit flip1 flip2 ") << frame;
  }
}

TEST_F(AnimatorTest, ALoopingClipCallsItsEventInEachLoop) {
  animator->Play("Turn");
  Play(2.6);
  EXPECT_EQ(box->calls, "spit spit spit ") << "at 0.5, 1.5 and 2.5 s";
}

TEST_F(AnimatorTest, ALoopShorterThanAFrameCallsItsEventInEachLoop) {
  animator->Play("Turn");
  // A single update spans three ends of the loop, and has to call the event for each loop it
  // passes.
  animator->Update(3.6f);
  EXPECT_EQ(box->calls, "spit spit spit spit ") << "at 0.5, 1.5, 2.5 and 3.5 s";
}

TEST_F(AnimatorTest, AListenerMayEnterAnotherState) {
  const Subscription changes = animator->StateChanged.Add([&](const std::string& state, Animator::StateChange change) {
    // This calls Play while the outer Play is still reporting. The inner call has to win: the
    // outer one must not put back its own state or its time of .5. The condition keeps the
    // listener from reacting to the changes that it causes itself.
    if (state == "Open" && change == Animator::StateChange::Entered) animator->Play("Turn", /*normalizedTime=*/.25f);
  });
  animator->Play("Open", /*normalizedTime=*/.5f);
  EXPECT_EQ(animator->CurrentState(), "Turn");
  EXPECT_EQ(animator->NormalizedTime(), .25f);
}

TEST(Animator, AnAnimatedScaleMultipliesThatOfTheObject) {
  // The empty track name stands for the animator's own object. Its scale (-1, 3, 1) is doubled to
  // (-2, 6, 2), so a mirrored object stays mirrored.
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
  // Starts the clip before the first measurement. The frames measured below have to fit into its
  // one second, as the expected turn holds only while it runs.
  Frames();
  for (int i = 0; i < 40; ++i) {
    const Vector3 nose = rock->Transform()->Forward();
    const Vector3 side = rock->Transform()->Right();
    Frames();
    EXPECT_NEAR(std::acos(Dot(nose, rock->Transform()->Forward())) * Rad2Deg, turnPerFrame, .1f) << i;
    // The turn is about the object's x axis, so that axis must not move, even when the pitch
    // passes 90°.
    EXPECT_NEAR(Dot(side, rock->Transform()->Right()), 1, .001f) << i;
  }
}

// A layout may move the anchor during the animation. The element has to end beside the anchor, not where it was at the start.
TEST_F(AnimatorTest, AnimatedElementsFollowTheirAnchors) {
  lid->SetAnchorMin({1, 0});
  lid->SetAnchorMax({1, 0});
  lid->SetAnchoredPosition({-5, 0});
  animator->Play("Open");
  Frames(5);
  RectOf(box->object)->SetSizeDelta({800, 100});  // moves the right edge, to which the lid is anchored
  // Long enough to end the clip, after which the offset from the anchor has to be exactly the old
  // one.
  Play(1.1);
  EXPECT_EQ(lid->AnchoredPosition(), Vector2(-5, 0));
}

TEST_F(AnimatorTest, AnimationsAdaptWhenTheScreenIsTurned) {
  animator->SetTrigger("open");
  Play(.5);
  Canvas::shape = eShape::Portrait;
  constexpr float portraitPosition = 100;
  // Written in the middle of the clip, this becomes the new rest position: 100 + .8 · 10 = 108 at
  // 0.8 s, and 100 at the end.
  lid->SetAnchoredPosition({portraitPosition, 0});  // as its template does
  Play(.3);
  EXPECT_NEAR(lid->AnchoredPosition().x, portraitPosition + .8f * lidMovement, .5f) << "after 0.8 s of the clip";
  Play(1);
  EXPECT_EQ(lid->AnchoredPosition().x, portraitPosition);
}

TEST_F(AnimatorTest, AStateStartedLateSkipsEarlierEvents) {
  animator->Play("Open", /*normalizedTime=*/.5f);
  // Starting at .5 passes over the event at 0.3, which must not be made up for.
  animator->Update(0);
  EXPECT_EQ(box->calls, "");
  Play(1);
  EXPECT_EQ(box->calls, "flip1 flip2 ");
}

TEST_F(AnimatorTest, RestartsWhenReactivatedUnlessItKeepsItsState) {
  for (const bool keepsState : {false, true}) {
    animator->SetKeepStateOnDisable(keepsState);
    animator->Play("Open");
    Play(.2);
    box->object->SetActive(false);
    box->object->SetActive(true);
    // Only "Open" has the tag "busy". After 0.2 s it can't have ended by itself, so a missing tag
    // means that the animator restarted in "Idle".
    EXPECT_EQ(animator->HasTag("busy"), keepsState);
  }
}

TEST_F(AnimatorTest, UsesTheSelectedClock) {
  Clock::scale = 0;
  animator->Play("Open");
  Play(.5);
  EXPECT_EQ(box->calls, "");
  animator->SetUnscaled(true);
  Play(.5);
  // Only 0.5 s have counted, enough for the event at 0.3 but not for those at 0.7. The time spent
  // on the stopped clock isn't added later.
  EXPECT_EQ(box->calls, "spit ");
}

TEST(AnimatorController, RefusesMissingStates) {
  // "next" names a state that isn't defined. This has to fail on reading, not when the clip ends.
  EXPECT_THROW(AnimatorController::Read("a", ReadJson(R"({ "states": { "A": { "next": "B" } } })")), std::invalid_argument);
  EXPECT_THROW(AnimatorController::Read("a", ReadJson("{}")), std::invalid_argument);
}
