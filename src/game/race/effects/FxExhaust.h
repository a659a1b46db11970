#pragma once
#include <array>
#include "game/race/effects/FxBase.h"

class DCar;
namespace engine {
class Light;
}

enum class FxNitroStrength { None, Low, Mid, High };

// A single flame, which also lights its surroundings.
class FXNitro : public engine::Component {
 public:
  void Play();
  void Stop();  // existing particles burn out
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Ref<engine::ParticleSystem> m_ParticleSystem;
  engine::Ref<engine::Light> glow;
};

// An exhaust pipe, with a flame for each boost strength. "Nitro" stands for these flames. They don't use the amount of FxBase.
class FxExhaust : public FxBase {
 public:
  void PlayNitro(FxNitroStrength strength);
  void StopNitro() { InternalStopNitro(Flame::BurnsOut); }
  // Points the pipe backwards, and outwards by the car's boostFlameAngle. leftSide: whether the pipe is on the car's left side
  void SetNitroAngleOffset(const DCar& car, bool leftSide);
  void SetNitroAngle(float degrees);  // angle by which the flames point down, relative to the pipe
  void ResetNitroAngle();             // returns to the angle of a driving car
  engine::Ref<FXNitro> GetNitroFx(FxNitroStrength strength) const;

  void TriggerCrash() override { InternalStopNitro(Flame::Vanishes); }
  void Clear() override {}
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

  // ---- set by the template: the flame of each strength
  engine::Ref<FXNitro> m_NitroLowPower;
  engine::Ref<FXNitro> m_NitroMidPower;
  engine::Ref<FXNitro> m_NitroHighPower;

 private:
  enum class Flame { BurnsOut, Vanishes };
  void InternalStopNitro(Flame flame);
  std::array<engine::Ref<FXNitro>, 3> Flames() const { return {m_NitroLowPower, m_NitroMidPower, m_NitroHighPower}; }
  FxNitroStrength mActiveNitroStrength = FxNitroStrength::None;
  engine::Ref<FXNitro> mActiveNitroFx;                       // the flame that burns now, or null
  engine::Ref<engine::SceneObject> mActiveNitroSceneObject;  // the last flame, also while it burns out
};
