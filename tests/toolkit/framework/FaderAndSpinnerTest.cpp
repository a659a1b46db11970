/*
 * Checks the fader, which covers the screen with a shade for fades and flashes, and the spinner
 * shown during waits. The tests call the static functions or the fader component, play a stretch
 * of time, and then read the alpha, the canvas and the touch state of the objects in the
 * interface. Many of them check a moment before a change is due and another after it.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"

using namespace engine;
using namespace world;

namespace {

struct Fading : Interface {
  Fading() { Play(1); }
  // These members are initialized after the base class has created root and before the
  // constructor's body plays its second, so the lookups rely on objects that the template
  // contains.
  const Ref<SceneObject> fader = root->FindDescendant("Fader");
  const Ref<Image> shade = fader->Child("Image")->Get<Image>();
  const Ref<Canvas> canvas = fader->Get<Canvas>();
};

TEST_F(Fading, GotoBlackCoversTheScreenAtOnce) {
  UI::Fader::GotoBlack();
  EXPECT_EQ(shade->Alpha(), 1);
  EXPECT_TRUE(canvas->IsEnabled());
  EXPECT_TRUE(UI::Fader::IsFaderOnScreen());
  EXPECT_FALSE(UI::Fader::IsFading());
}

TEST_F(Fading, ADelayedFadeCatchesUp) {
  UI::Fader::GotoBlack();
  UI::Fader::SetFadeDelay(.1f);
  UI::Fader::FadeToClear(.5f);
  Play(.08);
  EXPECT_EQ(shade->Alpha(), 1);
  Play(.06);
  // The alpha should be about 1 - .14 / .5 = .72. A fade that only began after the delay would be
  // at 1 - .04 / .5 = .92, outside the tolerance.
  EXPECT_NEAR(shade->Alpha(), .74f, .06f);  // after .14 s of .5 s, as if the fade had begun without the delay
  Play(.6);
  EXPECT_EQ(shade->Alpha(), 0);
  EXPECT_FALSE(canvas->IsEnabled());
  EXPECT_TRUE(shade->IsTouchTarget());
  EXPECT_FALSE(UI::Fader::IsFading()) << "routines still wait for the end of the fade";
}

TEST_F(Fading, AFlashLetsTouchesThrough) {
  fader->Get<UI::Fader>()->FlashFullWhite(.3f);
  EXPECT_NEAR(shade->Alpha(), .47f, .01f);  // Fader::fullFlash
  EXPECT_FALSE(shade->IsTouchTarget()) << "the pause button can't be used beneath it";
  Play(.5);
  EXPECT_FALSE(canvas->IsEnabled());
}

TEST_F(Fading, AFlashDoesNotHideThatTheScreenTurnedBlack) {
  fader->Get<UI::Fader>()->FlashFullWhite(.3f);
  Play(.1);
  UI::Fader::GotoBlack();
  // Long enough to pass the moment at which the flash would have ended, .3 s after its start, so
  // an end that still cleared the screen would show.
  Play(.5);
  EXPECT_TRUE(UI::Fader::IsFaderOnScreen()) << "screens don't fade back";
}

TEST_F(Fading, AFlashWithoutDurationEndsTheRunningOne) {
  const Ref<UI::Fader> flashes = fader->Get<UI::Fader>();
  flashes->FlashFullWhite(.3f);
  flashes->FlashFullWhite(0);
  const Ref<RunningRoutine> waiting = flashes->StartRoutine(flashes->WaitForFadeToComplete());
  Play(.1);
  // An empty reference counts as finished, as does a routine that is done.
  EXPECT_TRUE(!waiting || waiting->IsDone()) << "routines still wait for the end of the flash";
  EXPECT_FALSE(canvas->IsEnabled());
}

TEST_F(Fading, ALongBlackShowsARing) {
  const Ref<CanvasGroup> ring = fader->Child("Waiting")->Get<CanvasGroup>();
  UI::Fader::GotoBlack();
  Play(.2);
  EXPECT_EQ(ring->Alpha(), 0);
  Play(.6);
  EXPECT_EQ(ring->Alpha(), 1) << "the game seems to hang";
}

TEST_F(Fading, FadesWorkAfterALongBlack) {
  UI::Fader::GotoBlack();
  Play(.8);
  // Clearing comes first because the screen is black at this point; the second round then fades
  // back from clear to black.
  for (const bool isBlack : {false, true}) {
    if (isBlack) UI::Fader::FadeToBlack(.1f);
    else UI::Fader::FadeToClear(.1f);
    Play(.3);
    EXPECT_EQ(shade->Alpha(), isBlack ? 1 : 0);
  }
}

TEST_F(Fading, ASwitchBehindTheLoadingScreenDoesNotFadeFromBlack) {
  UI::Fader::GotoBlack();
  UIScreenManager::SwitchScreen(UIScreenType::Home, {.forceIfTransitioning = true});
  for (int frame = 0; frame < 30; ++frame) {  // longer than the change of screens
    Frames(1);
    // Checked in each frame, since a short fade in between would be over by the last check.
    EXPECT_FALSE(UI::Fader::IsFading());
  }
  EXPECT_FALSE(UI::Fader::IsFaderOnScreen());
}

struct Spinning : Interface {
  const Ref<CanvasGroup> group = root->FindDescendant("Spinner")->Get<CanvasGroup>();
};

TEST_F(Spinning, AShortWaitShowsNoSpinner) {
  UI::Spinner::Show();
  // Visible here means that a wait is registered: it is true at once, while the alpha stays 0
  // until the delay has passed.
  EXPECT_TRUE(UI::Spinner::IsVisible()) << "the back key works during the request";
  EXPECT_EQ(root->FindDescendant("MessageLabel")->Get<TextLabel>()->Text(), "Connecting");
  Play(1);
  EXPECT_EQ(group->Alpha(), 0);
  UI::Spinner::Hide();
  Frames(2);
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(Spinning, AppearsWhileTheGameIsPaused) {
  Clock::scale = 0;
  UI::Spinner::Show();
  Play(UI::Spinner::DelayBeforeVisible + 1.1);
  EXPECT_EQ(group->Alpha(), 1);
}

TEST_F(Spinning, ReturnsAfterAnInterruptionIfTheWaitGoesOn) {
  UI::Spinner::Show();
  Play(UI::Spinner::DelayBeforeVisible + 1.1);
  EXPECT_EQ(group->Alpha(), 1);
  // The round that still waits comes first, as it leaves the spinner visible for the next
  // interruption. In the second round, Hide is called during the interruption, so its end must not
  // bring the spinner back.
  for (const bool stillWaits : {true, false}) {
    UI::Spinner::Interrupt(nullptr);  // a question appears
    Play(2);
    EXPECT_FALSE(UI::Spinner::IsVisible());
    if (!stillWaits) UI::Spinner::Hide();
    UI::Spinner::EndInterruption();
    Play(2);
    EXPECT_EQ(UI::Spinner::IsVisible(), stillWaits);
  }
}

}  // namespace
