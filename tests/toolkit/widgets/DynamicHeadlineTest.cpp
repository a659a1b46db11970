/*
 * Plays the animations that reveal and hide a headline, and checks the label's alpha and the bar's
 * fill. PlayAnimation looks for the bar shortly after the start and then lets the animation run
 * out, so its result tells whether one was started at all.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/DynamicHeadline.h"

using namespace engine;
using namespace world;

namespace {

struct Headlines : BareInterface {
  Headlines() { label->SetText("You win"); }

  // Plays to the end of the animation, in which a bar sweeps over the headline. Returns false if there was none.
  bool PlayAnimation() {
    // Early enough to catch the bar in the middle of its sweep. The second played afterwards is
    // long enough for it to finish.
    Play(.15);
    const bool isBarVisible = bar->FillAmount() > 0;
    Play(1);
    return isBarVisible;
  }

  const Ref<DynamicHeadline> headline = Create<DynamicHeadline>("widgets/headline");
  const Ref<TextLabel> label = headline->Label();
  const Ref<Image> bar = headline->object->Child("Mask")->Get<Image>();
};

}  // namespace

TEST_F(Headlines, AppearBehindABar) {
  headline->Animate();
  // No frame has passed yet, so Animate itself must hide the label. Otherwise the text would flash
  // up before the bar covers it.
  EXPECT_EQ(label->Alpha(), 0);
  EXPECT_TRUE(PlayAnimation());
  EXPECT_EQ(label->Alpha(), 1);
  EXPECT_EQ(bar->FillAmount(), 0);
}

TEST_F(Headlines, AppearOnlyOncePerText) {
  headline->Animate();
  EXPECT_TRUE(PlayAnimation());
  headline->Animate();
  EXPECT_FALSE(PlayAnimation());
}

TEST_F(Headlines, AppearWhileTheGameIsPaused) {
  // Stops scaled time. The animation can only advance if it runs on unscaled time.
  Clock::scale = 0;
  headline->Animate();
  EXPECT_TRUE(PlayAnimation());
}

TEST_F(Headlines, Disappear) {
  headline->Animate();
  EXPECT_TRUE(PlayAnimation());
  headline->AnimateDisappear({.speedMultiplier = 2});
  EXPECT_TRUE(PlayAnimation());
  EXPECT_EQ(label->Alpha(), 0);
}

TEST_F(Headlines, CanAppearAgainAfterADisappearance) {
  headline->Animate();
  Play(.1);
  // The headline is still appearing after 0.1 s, so this call comes in the middle of an animation.
  // The option lets the same text appear again afterwards, despite the rule of once per text.
  headline->AnimateDisappear({.allowAnimateInFollowOn = true});
  Play(3);  // longer than both animations
  EXPECT_EQ(label->Alpha(), 1);
}
