#pragma once
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Curve.h"

namespace KovraEngine {

// Shakes the virtual camera on the same object for a limited time, by adding noise.
class CameraRumble : public engine::Component {
 public:
  void Play(float duration) { Play(1, 1, duration); }                     // s
  void Play(float amplitudeScale, float frequencyScale, float duration);  // an amplitudeScale of 0 ends the current rumble

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;  // switched off between rumbles

  // ---- not called by the game yet
  void SetRumbleProfile(const engine::NoiseProfile* to) { profile = to; }

 private:
  void SwitchNoise(bool on);
  void SetStrength(float strength);
  engine::Ref<engine::VirtualCamera> vcam;

  // ---- set on the template, for all rumbles
  engine::Curve strengthOverTime = engine::Curve::Ease(0, 1, 1, 0);  // factor on amplitude and frequency during a rumble
  float amplitude = 1;                                               // factor on the amplitude of the noise profile
  float frequency = 1;                                               // factor on its frequency

  // ---- the current rumble
  const engine::NoiseProfile* profile = &engine::NoiseProfile::Handheld();
  float amplitudeScale = 1;  // further factors, see Play
  float frequencyScale = 1;
  float duration = 0;  // s
  float timeLeft = 0;  // s
};

}  // namespace KovraEngine
