#pragma once
#include <cstdint>
#include <vector>
#include "core/Ranges.h"
#include "engine/animation/TimelineTracks.h"
#include "game/race/effects/FxSmokeTyre.h"
#include "game/race/effects/FxSpark.h"
#include "game/race/track/Paths.h"

// Effects for timelines: particles that look as if an object had left them along its path. They are recalculated for each point in
// time, so the same time always shows the same particles.
namespace KovraEngine {

// Distributes particles along a path, as if an object had driven from the end of timeRange to its start: the oldest particles are
// at the end.
struct FxParticlesPathEmission {
  uint32_t randomSeed = 0;
  int emissionRate = 100;               // number of particles along the range, despite its name
  int maxParticles = 1000;              // largest number of particles per particle system
  float timeAlongPath = 0;              // s between the first and the last particle
  int groundMask = 0;                   // layers on to which particles are dropped, or left out; 0: they stay on the path
  float groundRaycastHeightBuffer = 5;  // height in m above the path at which the search for the ground starts
  float groundRaycastDistance = 0;      // m below the path; 0: unlimited
  float groundRaycastOffset = 0;        // m above the ground
  FloatRange timeRange{0, 1};           // in spite of its name, part of the path, 0 to 1; for tyres, it begins at the tyre

  // Shows the particles as they are some time after the last one was emitted.
  //   time:       s since the last particle was emitted
  //   range:      part of the path, 0 to 1; usually timeRange
  //   pathOffset: m from the path, in its own axes
  void Emit(engine::ParticleSystem& system, const PathBase& path, float time, FloatRange range,
      engine::Vector3 pathOffset = engine::Vector3Zero) const;
  void Declare(engine::Declaration& d);

 private:
  bool RaycastGround(engine::Vector3& position) const;  // puts the position on the ground; returns false if there is none
};

// Shows any particle systems along a path.
class FxParticlesPath : public engine::Component, public engine::TimeControlled {
 public:
  engine::Ref<PathBase> path;
  engine::Ref<engine::SceneObject> particles;  // including its children
  FxParticlesPathEmission emission;
  void AtControlTime(float time) override;
  void Declare(engine::Declaration& d) override;
};

// Smoke and dust that tyres have left along a path.
class FxSmokeTyrePath : public engine::Component, public engine::TimeControlled {
 public:
  Kovra::RoadSurfaceType surfaceType = Kovra::RoadSurfaceType::None;  // None: no smoke
  engine::Ref<PathBase> smokePath;
  std::vector<engine::Ref<FxSmokeTyre>> smokeTyres;
  FxParticlesPathEmission emission;
  void AtControlTime(float time) override;
  void Declare(engine::Declaration& d) override;

 private:
  void ChooseSmoke();
  Kovra::RoadSurfaceType currentSurfaceType = Kovra::RoadSurfaceType::None;  // surface for which smokeParticles was chosen
  std::vector<engine::Ref<FxSmokeTyreParticles>> smokeParticles;  // the tyres' smoke effects for the current road surface
};

// Sparks without a car. They fly in the forward direction of the object.
class FxSparkEmitter : public engine::Component, public engine::TimeControlled {
 public:
  engine::Ref<FxSpark> sparks;
  float amount = 1;          // 0 to 1
  bool isWallKnock = false;  // a single burst instead of continuous sparks
  void AtControlStart() override {
    if (sparks) sparks->AtControlStart();
  }
  void AtControlTime(float time) override;
  void AtControlStop() override {
    if (sparks) sparks->AtControlStop();
  }
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
