#pragma once
#include "engine/animation/Animator.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Camera.h"

namespace UI {

// A 3D stage with its own camera, which renders to a texture for a screen of the training.
class TrainingStage : public engine::Component {
 public:
  // Has to be called when the stage is built.
  void SetParts(engine::Ref<engine::Camera> camera, engine::Ref<engine::Animator> animator) {
    m_Camera = camera;
    m_Animator = animator;
  }
  void ShowIn(engine::Ref<engine::RawImage> image) {  // from now on, the image shows the stage
    targetImage = image;
    UpdateResolution();
  }

  void AtCreation() override { UpdateCamera(); }
  void EachFrame() override { UpdateResolution(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Ref<engine::Animator> m_Animator;  // animates the objects on the stage

 private:
  void UpdateCamera();      // enables the camera if there is a texture to render to
  void UpdateResolution();  // adapts the texture to the image's size, which changes when the device is rotated

  engine::Ref<engine::RawImage> targetImage;
  engine::Owned<engine::RenderTexture> renderTexture;
  engine::Ref<engine::Camera> m_Camera;
};

// The background of the introduction: a car in the dark, on a disc that lights up.
class TrainingIntro3DView : public TrainingStage {
 public:
  void PlayAnimation() { m_Animator->SetBool("On", true); }
};

// The background of the race list: the loan car, which slides in when the screen opens for the first time.
class TrainingBackdropEnvironment : public TrainingStage {
 public:
  void PlayReveal() { m_Animator->Play("Reveal"); }                      // the car slides in
  void PlayIdle() { m_Animator->Play("Reveal", /*normalizedTime=*/1); }  // shows the car in its final position at once
};

}  // namespace UI
