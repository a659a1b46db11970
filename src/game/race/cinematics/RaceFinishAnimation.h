#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace engine {
class ParticleSystem;
class PhysicMaterial;
}  // namespace engine

namespace KovraEngine {

namespace Vehicles {
class Vehicle;
}
class VehicleAnimationSwapper;

// The scene after a race, for victory or defeat: an animation drives the player's car into the picture, and its tyres smoke
// depending on the ground.
class RaceFinishAnimation : public engine::Component {
 public:
  struct SurfaceEffect {
    Kovra::RoadSurfaceType SurfaceType = Kovra::RoadSurfaceType::Asphalt;
    engine::Ref<engine::ParticleSystem> ParticleSystem;  // played where the car stops
    engine::Ref<engine::PhysicMaterial> PhysicMaterial;  // identifies this surface
    bool Continuous = false;                             // on this surface, the tyres smoke until the car stops
    void Declare(engine::Declaration& d);
  };

  engine::Routine SetupAndPlay(engine::Ref<Vehicles::Vehicle> vehicle);  // ends when the animation begins

  // ---- called by the animation
  void StartSmoke();  // when the car stops: smoke rises from the ground there, instead of from the tyres
  void StopSmoke();   // stops both kinds of smoke

  // ---- set in the scene
  std::vector<SurfaceEffect> m_SurfaceParticleFx;
  engine::Ref<VehicleAnimationSwapper> m_VehicleSwapper;
  // Despite its name, not for tests: the surface that is assumed for ground with an unknown material.
  Kovra::RoadSurfaceType m_TestSurfaceType = Kovra::RoadSurfaceType::Asphalt;

  void Declare(engine::Declaration& d) override;
  void AtLoaded() override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  const SurfaceEffect* EffectOf(Kovra::RoadSurfaceType type) const;  // null if there is none
  Kovra::RoadSurfaceType GetSurfaceTypeByPhysicMaterial(engine::Ref<engine::PhysicMaterial> mtl) const;
  void BindWheels(Vehicles::Vehicle& car);
  void AimCamera();
  void UpdateWheelContacts();
  void SmokeTyres();

  std::vector<WheelData> mWheelData;
  size_t mRearRight = 0;  // index of the rear right wheel; the ground below it decides which smoke rises where the car stops
  bool mTyresSmoke = false;
  engine::Ref<engine::ParticleSystem> mActiveFinalParticles;  // smoke where the car has stopped
};

}  // namespace KovraEngine
