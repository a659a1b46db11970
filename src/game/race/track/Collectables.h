#pragma once
#include "core/RandomNorv.h"
#include "engine/core/Curve.h"
#include "engine/core/Routine.h"
#include "game/race/track/Paths.h"

namespace engine {
class ParticleSystem;
class SphereCollider;
}  // namespace engine
namespace KovraEngine::Vehicles {
class Vehicle;
}

ENUM(COLLECTABLE_TYPE, Cash = 1, Gold, Time, Health, Boost, Objective, Secret)

class CollectablePath;

// Something that the player picks up by driving through it: it flies into the car, which lights up in its colour.
class Collectable : public engine::Component {
 public:
  COLLECTABLE_TYPE collectableType = COLLECTABLE_TYPE::Cash;
  float value = 1;   // s of time, points of health, share of the boost
  float radius = 1;  // m that it keeps from the ground
  engine::Colour fxColor;
  engine::Ref<CollectablePath> path;  // that it was laid out on, and its number there
  int pathIndex = -1;

  // Above the ground below there, if it is to be, and if there is any.
  static engine::Vector3 GetSpawnPosition(engine::Vector3 position, bool snapToGround, engine::Ref<Collectable> collectable);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 protected:
  virtual void OnCollect(engine::Ref<engine::Collider> by);

 private:
  engine::Routine FlyInto(engine::Ref<engine::Collider> by);
  engine::Ref<engine::SphereCollider> sphereCollider;
  bool isCollecting = false;
};

// Lays collectables out along the path on its object, in rows across it. Whoever takes all of them in their order gets the bonus.
class CollectablePath : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate, bonusTemplate;  // the second: comes last, hidden until it is won
  bool snapToGround = false;
  int columns = 1, rows = 5;
  FloatRange timeRange{0, 1};  // of the path
  float width = 0;             // m of a row
  // by row: where it begins, as a share of the width; .5: one in the middle
  engine::Curve widthDistribution = engine::Curve::Constant(.5f);

  std::vector<engine::Vector3> Places() const;
  void OnCollect(int index);

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { StartRoutine(Spawn()); }

 private:
  engine::Routine Spawn();
  int bonusIndex = 0, lastBonusIndex = 0;  // that must come next; of the last one
  engine::Ref<Collectable> bonusCollectable;
};

// A single one.
class CollectableSpawn : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate;
  bool snapToGround = false;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

// The light that runs over the player's car when it takes something up.
class CollectableFX : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> particles;
  void AttachTo(KovraEngine::Vehicles::Vehicle& vehicle);
  void Play(engine::Colour color);
  void Declare(engine::Declaration& d) override;
};
