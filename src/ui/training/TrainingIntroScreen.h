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
  void PlayDiskRevealAnimation() {  // called by this screen's animation at the moment when the disc lights up
    if (mBackdropView) mBackdropView->PlayAnimation();
  }
  void OnClickBypass();  // called by a press anywhere; starts the race once the text has been visible for m_BypassTimeout

  engine::Routine OnScreenOpen() override;
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine StartIntro();
  engine::Routine StartRace();
  engine::Ref<TrainingIntro3DView> mBackdropView;
  engine::Ref<engine::Animator> mAnimator;
  engine::Ref<KovraButton> m_BypassButton;
  engine::Ref<engine::RawImage> m_BackdropImage;
  float m_AnimationDelay = 1;           // time in s from the fade-in until the text appears
  float m_BypassTimeout = 2;            // time in s from the text's appearance until a press can start the race
  std::optional<double> mTimeRevealed;  // real time in s at which the text appeared; empty before
  bool mRaceStarting = false;
};

}  // namespace UI
