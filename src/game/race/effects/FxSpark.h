#pragma once
#include <vector>
#include "engine/animation/Timeline.h"
#include "engine/particles/ParticleSettings.h"
#include "game/race/effects/FxBase.h"

namespace KovraEngine::Vehicles {
class Vehicle;
}

// Sparks where the car scrapes along an obstacle, or a single burst on impact. They start at the corner of the car that is nearest
// to the contact.
class FxSpark : public FxBase, public engine::TimeControlled {
 public:
  ENUM_IN_CLASS(eDirection, undefined, corner0, corner1, corner2, corner3)  // corners in the order of collisionCorners
  bool IsWallKnock = false;                                                 // an impact instead of scraping
  bool alignToCorners = true;
  // p: amount, 0 to 1. time: s of game time, or of a timeline.
  void SetAmount(engine::Vector3 worldPosition, float p, float time);
  void SetAmount(eDirection direction, float p, float time);
  void SetSparksQuality(float qualityMultiplier);

  void TriggerCrash() override {}
  void Clear() override {}
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
  void AtControlStart() override { isTimeControlled = true; }
  void AtControlTime(float time) override;
  void AtControlStop() override {
    isTimeControlled = false;
    SetAmountAndTime(/*amount=*/0, /*time=*/0, /*timeFadeOut=*/0);
    UpdateAmount(0);
  }

  engine::Ref<engine::ParticleSystem> particleScratchLines;
  engine::Ref<engine::ParticleSystem> particleScratchTip;
  engine::Ref<engine::ParticleSystem> particleScratchBurst;

 protected:
  void UpdateAmount(float p) override;

 private:
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle();
  bool IsVehicleCrashing();
  void AlignToCorner(engine::Vector3 corner);
  engine::Ref<KovraEngine::Vehicles::Vehicle> vehicle;
  engine::Vector3 previousPosition{0};     // of the car
  engine::Vector3 lastMovement{0, 0, -1};  // of the car, in m
  eDirection directionLast = eDirection::undefined;
  bool isTimeControlled = false;
  engine::Vector2 currentMinMaxParticles{700, 1000};  // per second
};

// Several bursts of sparks in a row. The quality setting determines the number of sparks.
class FxSparkBursts : public FxBase, public engine::TimeControlled {
 public:
  void TriggerCrash() override {}
  void Clear() override {}
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  engine::Ref<engine::ParticleSystem> _sparks;

 protected:
  using Bursts = std::vector<engine::ParticleSettings::Burst>;
  virtual const Bursts& FullQualityBursts() const = 0;
  Bursts GetBursts(float amplitude) const;
  float quality = 1;
};

// Sparks when the car crashes or is rammed.
class FxCrashingSpark : public FxSparkBursts {
 public:
  void Emit();
  void AtControlStart() override { Emit(); }

 protected:
  const Bursts& FullQualityBursts() const override;
};

// Sparks under the car when it lands.
class FxLandingSpark : public FxSparkBursts {
 public:
  void Emit(float amplitude);  // 0 to 1; no effect while the sparks of the last landing are visible
  void AtControlStart() override { Emit(defaultAmplitude); }
  void Declare(engine::Declaration& d) override;
  float defaultAmplitude = 1;  // for timelines
  engine::Ref<engine::ParticleSystem> _sideSparks;

 protected:
  const Bursts& FullQualityBursts() const override;
};
