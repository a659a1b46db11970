/*
 * Checks sequences, which run tweens, pauses and callbacks on one common timeline. Each test
 * builds a sequence, lets simulated time pass, and then compares the panel's position or the text
 * that the callbacks recorded. The timeline runs without a call to Play; only a rewound sequence
 * waits for one.
 */
#include "engine/animation/Sequence.h"
#include "tests/engine/animation/TweenFixture.h"
using namespace engine;
using namespace world;

struct SequenceTest : TweenFixture {};

TEST_F(SequenceTest, AppendStartsAfterAndJoinTogetherWithTheLastTween) {
  Ref<Sequence> show = Sequence::Create();
  show->Append(Tween::AnchorMoveX(panel, 10, .2f)->SetEase(Ease::Linear));
  show->Join(Tween::AnchorMoveY(panel, 10, .1f));
  // The pause counts from the end of the longer tween: x moves from 0 to 0.2 s and again from 0.3
  // to 0.5 s.
  show->AppendInterval(.1f);
  show->Append(Tween::AnchorMoveX(panel, 20, .2f)->SetEase(Ease::Linear));  // starts where the first one ends

  Play(.1);
  EXPECT_NEAR(panel->AnchoredPosition().x, 5, .1f) << "half of the first tween";
  EXPECT_EQ(panel->AnchoredPosition().y, 10) << "the joined tween has ended";
  Play(.3);
  EXPECT_NEAR(panel->AnchoredPosition().x, 15, .1f) << "half of the last tween";
  Play(.2);
  EXPECT_EQ(panel->AnchoredPosition().x, 20);
  EXPECT_FALSE(show) << "a sequence is destroyed at its end";
}

TEST_F(SequenceTest, CallsCallbacksAtTheirTime) {
  Ref<Sequence> show = Sequence::Create();
  show->AppendCallback(Record("first "));
  show->AppendInterval(.2f);
  show->AppendCallback(Record("second "));
  show->OnComplete(Record("end"));
  Play(.1);
  EXPECT_EQ(calls, "first ");
  Play(.2);
  EXPECT_EQ(calls, "first second end");
}

TEST_F(SequenceTest, CompletingEarlyCanSkipPendingCallbacks) {
  for (const bool withCallbacks : {false, true}) {
    calls = "";
    // The first pass left the panel at 10, where the tween would have nothing to move.
    panel->SetAnchoredPosition({0, 0});
    Ref<Sequence> show = Sequence::Create();
    show->AppendCallback(Record("first "))->AppendInterval(.1f);
    show->Append(Tween::AnchorMoveX(panel, 10, .2f));
    show->AppendCallback(Record("pending "));
    show->OnComplete(Record("end"));
    // Lets the callback at time 0 run, so that only "pending " depends on how the sequence is
    // completed.
    Frames();
    if (withCallbacks) show->CompleteWithCallbacks();
    else show->Complete();
    EXPECT_EQ(panel->AnchoredPosition().x, 10);
    EXPECT_EQ(calls, withCallbacks ? "first pending end" : "first end");
  }
}

TEST_F(SequenceTest, ItsCallbacksWaitForPlayAfterRewind) {
  Ref<Sequence> show = Sequence::Create();
  show->AppendCallback(Record("a "));
  show->Append(Tween::AnchorMoveX(panel, 10, .1f)->OnStart(Record("start ")));
  // Otherwise the sequence would be destroyed at its end and couldn't be rewound.
  show->SetAutoKill(false);
  Play(.2);
  EXPECT_EQ(calls, "a start ");

  show->Rewind();
  // Rewinding also pauses. The callback at time 0 must not run until Play is called.
  Play(.2);
  EXPECT_EQ(calls, "a start ");
  EXPECT_EQ(panel->AnchoredPosition().x, 0);

  show->Play();
  Play(.2);
  EXPECT_EQ(calls, "a start a start ");
}

TEST_F(SequenceTest, LoopsRestoreStartValues) {
  Ref<Sequence> show = Sequence::Create();
  show->Append(Tween::AnchorMoveX(panel, 10, .1f)->SetEase(Ease::Linear));
  show->AppendCallback(Record("loop "));
  show->SetLoops(3);
  Play(.14);
  EXPECT_NEAR(panel->AnchoredPosition().x, 4, .1f) << "0.04 s of the second loop, which takes 0.1 s for a distance of 10";
  Play(.2);
  EXPECT_EQ(calls, "loop loop loop ");
  EXPECT_EQ(panel->AnchoredPosition().x, 10);
}

TEST_F(SequenceTest, LoopsContinueWithoutDestroyedTargets) {
  const Ref<RectTransform> other = RectOf(SceneObject::Create("Other"));
  Ref<Sequence> show = Sequence::Create();
  show->Append(Tween::AnchorMoveX(panel, 10, .1f))->Join(Tween::AnchorMoveX(other, 10, .1f));
  // -1 repeats without end, so the sequence still has to exist below.
  show->SetLoops(-1);
  Play(.06);
  other->object->Destroy();
  // Reaches 0.26 s, in the third loop, so the sequence has started over twice without the
  // destroyed target.
  Play(.2);
  EXPECT_TRUE(show);
  EXPECT_GT(panel->AnchoredPosition().x, 0);
}
