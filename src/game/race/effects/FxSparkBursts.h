#pragma once
#include <vector>
#include "engine/animation/TimelineTracks.h"
#include "engine/particles/ParticleSettings.h"
#include "game/race/effects/FxBase.h"

// Several bursts of sparks in a row. The quality setting determines the number of sparks.
class FxSparkBursts : public FxBase, public engine::TimeControlled {
 public:
  engine::Ref<engine::ParticleSystem> _sparks;
  void TriggerCrash() override {}
  void Clear() override {}
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 protected:
  using Bursts = std::vector<engine::ParticleSettings::Burst>;
  Bursts GetBursts(Bursts atFullQuality, float amplitude) const;  // amplitude: 0 to 1

 private:
  float quality = 1;  // share of the sparks that the graphics settings allow
};

// Sparks when the car crashes or is rammed: DriftCarDamage calls Emit at each hit.
class FxCrashingSpark : public FxSparkBursts {
 public:
  void Emit();
  void AtControlStart() override { Emit(); }
};

// Sparks under the car when it lands.
class FxLandingSpark : public FxSparkBursts {
 public:
  void Emit(float amplitude);                                 // 0 to 1; no effect while the sparks of the last landing are visible
  void AtControlStart() override { Emit(defaultAmplitude); }  // called by timelines
  void Declare(engine::Declaration& d) override;
  float defaultAmplitude = 1;                       // amount of sparks when a timeline starts the burst
  engine::Ref<engine::ParticleSystem> _sideSparks;  // to both sides of the car; always the full number
};
