#pragma once
#include "core/RandomNorv.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"

// What falls round a camera, by how fast it moves. It does nothing before it has one.
class WeatherController : public engine::Component {
 public:
  float m_MaxSpeed = 20;  // m/s
  // drops or flakes close before the camera, whose child they are
  std::vector<engine::Ref<engine::ParticleSystem>> m_ScreenParticles;

  void SetCamera(engine::Ref<engine::Camera> to) { camera = to; }
  engine::Ref<engine::Camera> Camera() const { return camera; }
  bool IsSetup() const { return bool(camera); }

  void Declare(engine::Declaration& d) override;

 protected:
  void ShowScreenParticles(bool show);
  void Emit(bool emit);  // of those before the camera
  void MeasureSpeed();
  void UpdateScreenParticleEmitterSizes();  // they fill the picture, whatever its shape and its lens
  void TurnNewParticles();                  // away from the middle of the screen, the more the faster
  virtual float SpeedShare() const;

  bool isActive = true;
  float speed = 0, speedShare = 0;  // m/s, eased; 0 to 1
  engine::Vector3 lastPosition{0};

 private:
  engine::Ref<engine::Camera> camera;
};
