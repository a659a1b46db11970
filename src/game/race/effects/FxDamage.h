#pragma once
#include "engine/animation/Timeline.h"
#include "engine/particles/ParticleSystem.h"
#include "game/race/effects/FxBase.h"

namespace KovraEngine::Vehicles {
class Vehicle;
}

// Smoke from a car that was rammed and drives on.
class FxDamageSmoke : public FxBase {
 public:
  void EmitSmoke(int hitsRemaining, int maxHits, float scale);
  void TriggerCrash() override { Clear(); }
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  engine::Ref<engine::ParticleSystem> particles;
};

// A crash bursts the windows, and pieces come off the car.
class FxGlassParticles : public FxBase, public engine::TimeControlled {
 public:
  void Setup(KovraEngine::Vehicles::Vehicle& vehicle, engine::Ref<engine::MeshRenderer> window);
  void TriggerCrash() override;
  void Clear() override;
  void AtControlStart() override;  // breaks them, until
  void AtControlStop() override { Clear(); }
  void Declare(engine::Declaration& d) override;
  engine::Ref<engine::ParticleSystem> particleSystemGlass, particleSystemCarParts;

 private:
  engine::Ref<engine::MeshRenderer> meshFilterGlass;  // the window, hidden while it is broken
};

// What bursts out of a car as it crashes: an object that plays its effects whenever it is switched on.
class FxBurst : public engine::Component, public IFxCar {
 public:
  void TriggerCrash() override;
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  engine::Ref<engine::SceneObject> burst;
  bool onlyTakenDown = false;  // other crashes leave it whole
};

// Pieces that spin less each time they hit the ground.
class FxCarParticles : public engine::Component, public engine::ParticleListener {
 public:
  float collisionRotationDecay = .7f;  // share of the spin that is left
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtParticleHit(engine::ParticleSystem& system) override;

 private:
  engine::MinMax rotation;  // as it is made
};
