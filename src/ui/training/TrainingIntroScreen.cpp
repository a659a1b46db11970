/*
 * Plays the intro that leads to the first training race, as a chain of routines. OnScreenOpen
 * turns the picture black, loads the 3D stage behind it and begins StartIntro, which fades in and
 * starts the reveal. A press on the bypass button then leads to StartRace, which fades out, frees
 * the stage and starts the race. The two halves meet in mTimeRevealed: while it is empty, presses
 * are ignored.
 */
#include "ui/training/TrainingIntroScreen.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/race/modes/DTraining.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "ui/training/TrainingScreen.h"

using namespace engine;

namespace UI {

REGISTER(TrainingIntroScreen);

void TrainingIntroScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(m_BypassButton);
  FIELD(m_BackdropImage);
  FIELD(m_AnimationDelay);
  FIELD(m_BypassTimeout);
  CALL(PlayDiskRevealAnimation);
}

void TrainingIntroScreen::AtCreation() {
  UIScreenBase::AtCreation();
  mAnimator = object->Get<Animator>();
  m_BypassButton->onClick.Add<&TrainingIntroScreen::OnClickBypass>(this);
}

void TrainingIntroScreen::AtDestruction() {
  // The stage is a copy made by LoadStage, so this screen has to destroy it. It is null if nothing
  // was loaded.
  if (mBackdropView) mBackdropView->object->Destroy();
}

Routine TrainingIntroScreen::OnScreenOpen() {
  KovraAudio::AudioManager::PlayArrivalMusic();
  co_await UIScreenBase::OnScreenOpen();
  Fader::GotoBlack();
  co_await NextFrame();  // draws the black picture before the stage is loaded
  co_await LoadStage();
  co_await NextFrame();  // draws the stage for the first time, which takes longer, before the picture appears
  // Not awaited, so the opening of the screen is complete before the intro has played.
  StartRoutine(StartIntro());
}

Routine TrainingIntroScreen::LoadStage() {
  const auto request = Resources::LoadAsync<TrainingIntro3DView>(ResourceDirectory::uiBackdrops + "Backdrop_TrainingIntro");
  co_await request;
  if (request->Result()) {
    mBackdropView = request->Result()->object->Copy()->Get<TrainingIntro3DView>();
    mBackdropView->ShowIn(m_BackdropImage);
  }
  // If the stage couldn't be loaded, the image is turned off and the intro goes on without it.
  m_BackdropImage->SetEnabled(bool(mBackdropView));
}

Routine TrainingIntroScreen::StartIntro() {
  co_await Fader::WaitFadeToClear(1);
  while (Spinner::IsVisible() || Spinner::IsTransitioning()) co_await NextFrame();
  co_await RealSeconds(m_AnimationDelay);
  // Set only now, so the waiting time for a bypass doesn't include the fade, the spinner or the
  // delay.
  mTimeRevealed = Clock::realTime;
  mAnimator->SetBool("Reveal", true);
  Data_Audio::sounds().UIDossier()->Play();
}

void TrainingIntroScreen::OnClickBypass() {
  // With a timeout of 2 s and a reveal at 10 s, presses count from 12 s on.
  const bool couldReadText = mTimeRevealed && Clock::realTime - *mTimeRevealed >= m_BypassTimeout;
  if (!couldReadText || mRaceStarting) return;
  Data_Audio::sounds().UIDossier()->Stop();
  StartRoutine(StartRace());
}

Routine TrainingIntroScreen::StartRace() {
  // Set before the fade, so that another press during its .5 s doesn't start the race twice.
  mRaceStarting = true;
  co_await Fader::WaitFadeToBlack(.5f);
  // Comes after the fade, so the player doesn't see the stage vanish, and before UnloadUnused,
  // which can't free what the stage still uses.
  if (mBackdropView) mBackdropView->object->Destroy();
  co_await Resources::UnloadUnused();
  TrainingScreen::SetInitialProgress(0);  // the training screen opens after the race, and animates the progress beyond this value
  DTraining::Start(Data_Gameplay::TrainingRaces().Item(0));
}

}  // namespace UI
