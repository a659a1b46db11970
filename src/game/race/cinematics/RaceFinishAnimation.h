#pragma once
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

// The scene after a race, won or lost: an animation drives the player's car into the picture, and its tyres smoke as the
// ground below them lets them.
class RaceFinishAnimation : public engine::Component {
 public:
  struct SurfaceEffect {
    Kovra::RoadSurfaceType SurfaceType = Kovra::RoadSurfaceType::Asphalt;
    engine::Ref<engine::ParticleSystem> ParticleSystem;  // where the car comes to rest
    engine::Ref<engine::PhysicMaterial> PhysicMaterial;  // of such ground
    bool Continuous = false;                             // tyres smoke on it all the time
    void Declare(engine::Declaration& d);
  };

  engine::Routine SetupAndPlay(engine::Ref<Vehicles::Vehicle> vehicle);  // ends as the animation begins
  void StartSmoke();                                                     // the animation's own
  void StopSmoke();
  Kovra::RoadSurfaceType GetSurfaceTypeByPhysicMaterial(
      engine::Ref<engine::PhysicMaterial> mtl, Kovra::RoadSurfaceType defaultSurfaceType) const;

  // ---- set in the scene
  std::vector<SurfaceEffect> m_SurfaceParticleFx;
  engine::Ref<VehicleAnimationSwapper> m_VehicleSwapper;
  Kovra::RoadSurfaceType m_TestSurfaceType = Kovra::RoadSurfaceType::Asphalt;  // of ground whose material isn't known

  void Declare(engine::Declaration& d) override;
  void AtLoaded() override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  const SurfaceEffect* EffectOf(Kovra::RoadSurfaceType type) const;  // the last one of a surface counts
  void FeelGround();
  void SmokeTyres();
  std::vector<WheelData> mWheelData;  // of the car's wheels
  size_t mRearRight = 0;
  bool mReady = false, mPlayingSurfaceFx = false;
  engine::Ref<engine::ParticleSystem> mActiveFinalParticles;
};

}  // namespace KovraEngine
