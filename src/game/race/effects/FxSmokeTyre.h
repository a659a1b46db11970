#pragma once
#include "core/RandomNorv.h"
#include "game/race/effects/FxBase.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace KovraEngine {
class DriftHandling;
struct WheelData;
}  // namespace KovraEngine

// The smoke of one surface: particle systems as one, as many particles as the quality allows.
class FxSmokeTyreParticles : public engine::Component {
 public:
  void Play();
  void Stop();
  bool IsPlaying() const { return mIsPlaying; }
  void SetEmissionRateModifier(float modifier);  // factor on the rate
  float thickness = 1;                           // factor on that
  void SetSide(bool isLeft);                     // made for the right side, it is mirrored on the left

  void AtCreation() override;

 private:
  struct ParticleSetup {
    engine::Ref<engine::ParticleSystem> system;
    int MaxParticles;
  };
  std::vector<ParticleSetup> mParticleSetup;
  bool mIsPlaying = false, isLeft = false;
};

// What one tyre throws up: smoke on asphalt when it slides, dust, spray or snow also from mere speed.
class FxSmokeTyre : public FxBase {
 public:
  struct SurfaceEffect {
    Kovra::RoadSurfaceType SurfaceType = Kovra::RoadSurfaceType::None;
    engine::Ref<FxSmokeTyreParticles> ParticleSystem;
    FloatRange CarSpeedRange;  // m/s over which speed alone raises it
    void Declare(engine::Declaration& d);
  };
  std::vector<SurfaceEffect> m_SurfaceEffects;  // the last one of a surface counts
  int WheelIndex = 0;                           // front left, front right, rear left, rear right

  void SetEmissionRateMultiplier(float to) { mEmissionRateMultiplier = engine::Clamp01(to); }
  void SetWheelData(const KovraEngine::WheelData* to);  // in place of the car's own; it must outlast this
  Kovra::RoadSurfaceType CurrentSurfaceType() const { return mCurrentSurfaceType; }
  engine::Ref<FxSmokeTyreParticles> CurrentParticles() const { return mCurrentEffect ? mCurrentEffect->ParticleSystem : nullptr; }
  const SurfaceEffect* GetSurfaceEffectByType(Kovra::RoadSurfaceType type) const;  // none

  void TriggerCrash() override { SetAmount(0, .3f); }
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;

 protected:
  void UpdateAmount(float amount) override;

 private:
  void ActivateEffectForSurfaceType(Kovra::RoadSurfaceType type);
  float mEmissionRateMultiplier = 1, mEmissionRateModifier = 0, mEmissionQualityMultiplier = 0;
  const KovraEngine::WheelData* mWheelData = nullptr;
  engine::Ref<KovraEngine::DriftHandling> mCarHandling;
  Kovra::RoadSurfaceType mCurrentSurfaceType = Kovra::RoadSurfaceType::None;
  Kovra::RoadSurfaceType mShownType = Kovra::RoadSurfaceType::None;  // what it is in this weather
  const SurfaceEffect* mCurrentEffect = nullptr;
};
