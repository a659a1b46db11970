#pragma once
#include <vector>
#include "core/Ranges.h"
#include "game/race/effects/FxBase.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace KovraEngine {
class DriftHandling;
struct WheelData;
}  // namespace KovraEngine

// The smoke for one surface: several particle systems that are controlled as one. The quality setting limits their particles.
class FxSmokeTyreParticles : public engine::Component {
 public:
  void Play();
  void Stop();
  bool IsPlaying() const { return mIsPlaying; }
  float thickness = 1;                           // factor of the emission rate, set once for each tyre
  void SetEmissionRateModifier(float modifier);  // factor of the emission rate, which changes all the time
  void SetSide(bool toLeft);                     // the effect is made for the right side, and mirrored on the left

  void AtCreation() override;

 private:
  struct ParticleSetup {
    engine::Ref<engine::ParticleSystem> system;
    int MaxParticles;  // largest number of particles at full graphics quality
  };
  std::vector<ParticleSetup> mParticleSetup;
  bool mIsPlaying = false;
  bool isLeft = false;
};

// The smoke, dust, spray or snow of one tyre. A tyre smokes on asphalt when it slides; the other effects also depend on speed.
class FxSmokeTyre : public FxBase {
 public:
  struct SurfaceEffect {
    Kovra::RoadSurfaceType SurfaceType = Kovra::RoadSurfaceType::None;
    engine::Ref<FxSmokeTyreParticles> ParticleSystem;
    FloatRange CarSpeedRange;  // m/s; the effect grows over this range even without sliding
    void Declare(engine::Declaration& d);
  };
  std::vector<SurfaceEffect> m_SurfaceEffects;  // the last entry for a surface wins; fixed from the first frame on
  int WheelIndex = 0;                           // 0 to 3: front left, front right, rear left, rear right

  void SetEmissionRateMultiplier(float to) { mEmissionRateMultiplier = engine::Clamp01(to); }  // lower for rivals
  void SetWheelData(const KovraEngine::WheelData* to);  // replaces the car's own data; must outlive this object
  Kovra::RoadSurfaceType CurrentSurfaceType() const { return mCurrentSurfaceType; }
  engine::Ref<FxSmokeTyreParticles> CurrentParticles() const { return mCurrentEffect ? mCurrentEffect->ParticleSystem : nullptr; }
  const SurfaceEffect* GetSurfaceEffectByType(Kovra::RoadSurfaceType type) const;  // null if none

  static constexpr float fadeOutTime = .3f;  // s in which the smoke fades after a crash
  void TriggerCrash() override { SetAmount(0, fadeOutTime); }
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;

 protected:
  void UpdateAmount(float amount) override;

 private:
  bool HasSurfaceChanged(Kovra::RoadSurfaceType type) const;
  void ActivateEffectForSurfaceType(Kovra::RoadSurfaceType type);
  float mEmissionRateMultiplier = 1;     // set for the car, 0 to 1
  float mEmissionQualityMultiplier = 0;  // set for the graphics quality
  float mEmissionRateModifier = 0;       // emission rate: the current amount (0 to 1) times both factors above
  const KovraEngine::WheelData* mWheelData = nullptr;
  engine::Ref<KovraEngine::DriftHandling> mCarHandling;
  Kovra::RoadSurfaceType mCurrentSurfaceType = Kovra::RoadSurfaceType::None;  // below the wheel
  // Surface whose effect is shown: in rain or snow, not always the one below the wheel.
  Kovra::RoadSurfaceType mEffectSurfaceType = Kovra::RoadSurfaceType::None;
  const SurfaceEffect* mCurrentEffect = nullptr;  // points into m_SurfaceEffects
};
