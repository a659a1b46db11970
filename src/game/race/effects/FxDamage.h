#pragma once
#include "engine/animation/TimelineTracks.h"
#include "engine/particles/ParticleSystem.h"
#include "game/race/effects/FxBase.h"

namespace KovraEngine::Vehicles {
class Vehicle;
}

// Smoke from a car that was rammed but still drives.
class FxDamageSmoke : public FxBase {
 public:
  // Starts the smoke. There is none after the last hit, which wrecks the car.
  //   maxHits: has no effect
  //   scale:   1 is the size for a wheelbase of 5 m
  void EmitSmoke(int hitsRemaining, int maxHits, float scale);
  void TriggerCrash() override { Clear(); }
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  engine::Ref<engine::ParticleSystem> particles;
};

// Shatters the windows and throws off car parts in a crash.
class FxGlassParticles : public FxBase, public engine::TimeControlled {
 public:
  void Setup(KovraEngine::Vehicles::Vehicle& vehicle, engine::Ref<engine::MeshRenderer> window);  // window: null if it has none
  void TriggerCrash() override;
  void Clear() override;
  void AtControlStart() override;  // breaks the windows until AtControlStop
  void AtControlStop() override { Clear(); }
  void Declare(engine::Declaration& d) override;
  engine::Ref<engine::ParticleSystem> particleSystemGlass;
  engine::Ref<engine::ParticleSystem> particleSystemCarParts;

 private:
  engine::Ref<engine::MeshRenderer> meshFilterGlass;  // in spite of its name, the window; hidden while broken
};

// An object that is activated when the car crashes. Its effects start with every activation.
class FxBurst : public engine::Component, public IFxCar {
 public:
  void TriggerCrash() override;
  void Clear() override;
  void Declare(engine::Declaration& d) override;
  engine::Ref<engine::SceneObject> burst;
  bool onlyTakenDown = false;  // only for takedowns, not for other crashes
};

// Reduces the spin of particles, such as thrown-off car parts, with each impact on the ground. Needs a particle system on the same
// object.
class FxCarParticles : public engine::Component, public engine::ParticleListener {
 public:
  float collisionRotationDecay = .7f;  // share of the spin that remains after an impact; one impact slows all particles
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtParticleHit(engine::ParticleSystem& system) override;

 private:
  engine::MinMax originalSpin;
};
