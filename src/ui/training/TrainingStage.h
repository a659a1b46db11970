#pragma once
#include "engine/animation/Animator.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Camera.h"

namespace UI {

// A car on a stage of its own, seen by a camera into a picture that a screen of the training shows.
class TrainingStage : public engine::Component {
 public:
  void Connect(engine::Ref<engine::Camera> camera, engine::Ref<engine::Animator> animator) {
    m_Camera = camera;
    m_Animator = animator;
  }
  void ShowIn(engine::Ref<engine::RawImage> image) {
    shownIn = image;
    Fit();
  }

  void AtCreation() override { Connect(); }
  void EachFrame() override { Fit(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<engine::Animator> m_Animator;  // of the car

 private:
  void Connect();  // the camera is on while it has a picture to draw into
  void Fit();      // the picture to the image, which changes when the player turns the device
  engine::Ref<engine::RawImage> shownIn;
  engine::Owned<engine::RenderTexture> picture;
  engine::Ref<engine::Camera> m_Camera;
};

// Behind the introduction: a disc in the dark that lights up.
class TrainingIntro3DView : public TrainingStage {
 public:
  void PlayAnimation() { m_Animator->SetBool("On", true); }
};

// Behind the list of races: the car on loan, which slides in when it is seen for the first time.
class TrainingBackdropEnvironment : public TrainingStage {
 public:
  void PlayReveal() { m_Animator->Play("Reveal"); }
  void PlayIdle() { m_Animator->Play("Reveal", 0, 1); }
};

}  // namespace UI
