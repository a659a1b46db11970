#pragma once
#include <vector>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"

// Base of rain and snow around a camera, which depend on the camera's speed. Without a camera (see IsSetup), they do nothing.
class WeatherController : public engine::Component {
 public:
  float m_MaxSpeed = 20;  // m/s at which the effects reach their full strength

  // Drops or flakes directly in front of the camera, as children of the camera.
  std::vector<engine::Ref<engine::ParticleSystem>> m_ScreenParticles;

  void SetCamera(engine::Ref<engine::Camera> to) { camera = to; }
  engine::Ref<engine::Camera> Camera() const { return camera; }
  bool IsSetup() const { return bool(camera); }

  void Declare(engine::Declaration& d) override;

 protected:
  void ShowScreenParticles(bool show);      // switches the screen particles on or off, including those in the air
  void SetEmitting(bool emit);              // starts or stops the emission of screen particles; existing particles still fall
  void UpdateScreenParticleEmitterSizes();  // makes the emitters fill the picture, for any aspect ratio and field of view
  void RotateNewParticles();                // away from the centre of the screen, more so at higher speed

  void MeasureSpeed();                         // updates speed, speedFraction and lastPosition; call it in each frame
  virtual float ComputeSpeedFraction() const;  // 0 to 1; overridden for cameras that never move

  float speed = 0;                  // m/s, eased
  float speedFraction = 0;          // speed as a share of m_MaxSpeed, 0 to 1
  engine::Vector3 lastPosition{0};  // where the camera was in the last frame
  bool isActive = true;             // false if there is no new rain or snow, although the component is enabled

  template <class F> void EachScreenEmitter(F call) {
    for (auto& particles : m_ScreenParticles)
      if (particles) call(*particles);
  }

 private:
  engine::Ref<engine::Camera> camera;
};
