#pragma once
#include "engine/animation/TimelineTracks.h"
#include "engine/particles/ParticleSettings.h"
#include "game/race/effects/FxBase.h"

namespace KovraEngine::Vehicles {
class Vehicle;
}

// Sparks where the car scrapes along an obstacle, or a single burst on impact. They start at the corner of the car that is nearest
// to the contact.
class FxSpark : public FxBase, public engine::TimeControlled {
 public:
  // Corners in the order of Vehicle::Data.collisionCorners: front left, front right, rear right, rear left.
  ENUM_IN_CLASS(eDirection, undefined, corner0, corner1, corner2, corner3)

  bool IsWallKnock = false;                                  // an impact instead of scraping
  bool alignToCorners = true;                                // moves the sparks to the corner; false: they stay at this object
  engine::Ref<engine::ParticleSystem> particleScratchLines;  // long sparks while the car scrapes along something
  engine::Ref<engine::ParticleSystem> particleScratchTip;    // glow where it touches the obstacle
  engine::Ref<engine::ParticleSystem> particleScratchBurst;  // burst of sparks at an impact

  // p: amount, 0 to 1. time: s of game time, or of a timeline.
  void SetAmount(engine::Vector3 worldPosition, float p, float time);  // at the corner that is nearest to this position
  void SetAmount(eDirection direction, float p, float time);

  void TriggerCrash() override {}
  void Clear() override {}
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;
  void AtControlStart() override { isTimeControlled = true; }
  void AtControlTime(float time) override;
  void AtControlStop() override;

 protected:
  void UpdateAmount(float p) override;

 private:
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle();  // searched for on first use; null for sparks without a car
  bool IsVehicleCrashing();
  void SetSparksQuality(float qualityMultiplier);
  void Scrape(float p, engine::MinMax size);  // starts or continues the lines of sparks
  void Burst(engine::MinMax size);
  void AlignToCorner(engine::Vector3 corner);
  engine::Ref<KovraEngine::Vehicles::Vehicle> vehicle;
  engine::Vector3 previousPosition{0};     // where the car was before
  engine::Vector3 lastMovement{0, 0, -1};  // the car's last movement, in m
  eDirection directionLast = eDirection::undefined;
  bool isTimeControlled = false;
  engine::MinMax currentMinMaxParticles;  // number of sparks per second, for the smallest and the largest amount
};
