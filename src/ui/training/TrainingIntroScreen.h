#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "ui/framework/KovraButton.h"
#include "ui/framework/UIScreenBase.h"

namespace UI {

// What stands behind the training's introduction: a disc in the dark that lights up, seen by a camera of its own.
class TrainingIntro3DView : public engine::Component {
 public:
  void Connect(engine::Ref<engine::Camera> camera, engine::Ref<engine::Animator> disk) { m_Camera = camera, m_DiskAnimator = disk; }
  void SetResolution(int width, int height);           // pixels; the same again keeps the picture
  void PlayAnimation();
  engine::Ref<engine::Camera> Camera() const { return m_Camera; }
  engine::Ref<engine::RenderTexture> RenderTexture() const { return mRenderTexture.get(); }

  void AtCreation() override { Connect(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Connect();                                      // the camera is on while it has a picture to draw into
  engine::Owned<engine::RenderTexture> mRenderTexture;
  engine::Ref<engine::Camera> m_Camera;
  engine::Ref<engine::Animator> m_DiskAnimator;
};

// The very first screen of a new player: the task in a few lines. A press leads to the first race.
class TrainingIntroScreen : public UIScreenBase {
 public:
  TrainingIntroScreen() { screenType = UIScreenType::TrainingIntro; }
  void PlayDiskRevealAnimation() { if (mBackdropView) mBackdropView->PlayAnimation(); }          // called by the reveal
  void OnClickBypass();                                // not before the reveal, nor shortly after it

  engine::Routine OnScreenOpen() override;
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine StartIntro();
  engine::Routine StartRace();
  void Skip();

  engine::Ref<TrainingIntro3DView> mBackdropView;
  engine::Ref<engine::Animator> mAnimator;
  engine::Ref<KovraButton> m_BypassButton;
  engine::Ref<engine::RawImage> m_BackdropImage;
  float m_BypassTimeout = 2, m_AnimationDelay = 1;     // s of real time
  double mTimeOpened = 0;                              // s of real time, of the reveal
  bool mAllowBypass = false, mRaceStarting = false;
};

}  // namespace UI
