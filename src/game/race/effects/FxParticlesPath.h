#pragma once
#include "core/RandomNorv.h"
#include "engine/animation/Timeline.h"
#include "game/race/effects/FxSmokeTyre.h"
#include "game/race/effects/FxSpark.h"
#include "game/race/track/Paths.h"

// Effects for timelines, which look as if something had left them on its way. They are reckoned anew for each moment, and
// the same moment always shows the same particles.
namespace KovraEngine {

// How particles lie along a path: from the end of the range, where they are oldest, back to its start.
struct FxParticlesPathEmission {
  uint32_t randomSeed = 0;
  int emissionRate = 100;               // births along the range
  int maxParticles = 1000;              // of each system
  float timeAlongPath = 0;              // s between the first birth and the last
  int groundMask = 0;                   // layers on which they are set down; 0: they stay on the path
  float groundRaycastHeightBuffer = 5;  // m above the path from which the ground is looked for
  float groundRaycastDistance = 0;      // m below it; 0: however deep
  float groundRaycastOffset = 0;        // m above the ground
  FloatRange timeRange{0, 1};           // of the path's time

  void Emit(engine::ParticleSystem& system, const PathBase& path, float time, FloatRange range,
      engine::Vector3 pathOffset = engine::Vector3Zero) const;
  void Declare(engine::Declaration& d);

 private:
  bool RaycastGround(engine::Vector3& position) const;  // false: there is none
};

// Any particles along a path.
class FxParticlesPath : public engine::Component, public engine::TimeControlled {
 public:
  engine::Ref<PathBase> path;
  engine::Ref<engine::SceneObject> particles;  // with all that is below it
  FxParticlesPathEmission emission;
  void AtControlTime(float time) override;
  void Declare(engine::Declaration& d) override;
};

// What tyres have thrown up since they came along a path.
class FxSmokeTyrePath : public engine::Component, public engine::TimeControlled {
 public:
  Kovra::RoadSurfaceType surfaceType = Kovra::RoadSurfaceType::None;
  engine::Ref<PathBase> smokePath;
  std::vector<engine::Ref<FxSmokeTyre>> smokeTyres;
  FxParticlesPathEmission emission;
  void AtControlTime(float time) override;
  void Declare(engine::Declaration& d) override;

 private:
  void ChooseSmoke();
  Kovra::RoadSurfaceType currentSurfaceType = Kovra::RoadSurfaceType::None;
  std::vector<engine::Ref<FxSmokeTyreParticles>> smokeParticles;  // of each tyre that has some for the surface
};

// Sparks that fly where its object looks, without a car.
class FxSparkEmitter : public engine::Component, public engine::TimeControlled {
 public:
  engine::Ref<FxSpark> sparks;
  float amount = 1;  // 0 to 1
  bool isWallKnock = false;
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
