#pragma once
#include "game/race/effects/FxBase.h"

class DCar;
namespace engine {
class Light;
}

enum class FxNitroStrength { None, Low, Mid, High };

// One flame. It lights what is round about.
class FXNitro : public engine::Component {
 public:
  void Play();
  void Stop();  // what burns burns out
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Ref<engine::ParticleSystem> m_ParticleSystem;
  engine::Ref<engine::Light> glow;
};

// An exhaust pipe, with a flame for each strength of boost.
class FxExhaust : public FxBase {
 public:
  void PlayNitro(FxNitroStrength strength);
  void StopNitro() { InternalStopNitro(false); }
  void SetNitroAngle(float degrees);                         // that the flames point down
  void SetNitroAngleOffset(const DCar& car, bool leftSide);  // turns the pipe as the car's flames go
  engine::Ref<FXNitro> GetNitroFx(FxNitroStrength strength) const;

  void TriggerCrash() override { InternalStopNitro(true); }
  void Clear() override {}
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  engine::Ref<FXNitro> m_NitroLowPower, m_NitroMidPower, m_NitroHighPower;

 private:
  void InternalStopNitro(bool deactivate);
  FxNitroStrength mActiveNitroStrength = FxNitroStrength::None;
  engine::Ref<FXNitro> mActiveNitroFx;
  engine::Ref<engine::SceneObject> mActiveNitroSceneObject;
};
