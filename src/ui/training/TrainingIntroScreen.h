#pragma once
#include <optional>
#include "engine/animation/Animator.h"
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/training/TrainingStage.h"

namespace UI {

// The first screen of a new player: introduces the task in a few lines. A press starts the first race.
class TrainingIntroScreen : public UIScreenBase {
 public:
  TrainingIntroScreen() { screenType = UIScreenType::TrainingIntro; }
  // Lights up the disc in the background. Called by the animation that reveals the text.
  void PlayDiskRevealAnimation() {
    if (mBackdropView) mBackdropView->PlayAnimation();
  }
  // Called by a press anywhere. Starts the race once the text has been visible for m_BypassTimeout.
  void OnClickBypass();

  engine::Routine OnScreenOpen() override;
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine LoadStage();
  engine::Routine StartIntro();  // fades in, then reveals the text
  engine::Routine StartRace();

  // ---- set by the template
  engine::Ref<KovraButton> m_BypassButton;  // covers the screen
  engine::Ref<engine::RawImage> m_BackdropImage;
  float m_AnimationDelay = 1;  // s from the end of the fade-in until the text appears
  float m_BypassTimeout = 2;   // s from the text's appearance until a press can start the race

  // ---- state
  engine::Ref<TrainingIntro3DView> mBackdropView;
  engine::Ref<engine::Animator> mAnimator;
  std::optional<double> mTimeRevealed;  // real time in s at which the text appeared; empty before
  bool mRaceStarting = false;
};

}  // namespace UI
