#pragma once
#include <vector>
#include "core/Ranges.h"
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

// An item that the player collects by driving through it: it flies into the car, which lights up in the item's colour.
class Collectable : public engine::Component {
 public:
  COLLECTABLE_TYPE collectableType = COLLECTABLE_TYPE::Cash;
  float value = 1;   // s of time, points of health, or fraction of the boost meter
  float radius = 1;  // m; determines the height above the ground
  engine::Color fxColor;
  engine::Ref<CollectablePath> path;  // the path that created it, and its index there
  int pathIndex = -1;

  // Returns the position. With snapToGround, moves it above the ground below, if there is any.
  static engine::Vector3 GetSpawnPosition(engine::Vector3 position, bool snapToGround, engine::Ref<Collectable> collectable);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 protected:
  virtual void OnCollect(engine::Ref<engine::Collider> collider);

 private:
  engine::Routine FlyInto(engine::Ref<engine::Collider> collider);
  engine::Ref<engine::SphereCollider> sphereCollider;
  bool isCollecting = false;
};

// Places collectables along the path on its object, in rows across it. Collecting all of them in order earns the bonus.
class CollectablePath : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate;
  engine::Ref<Collectable> bonusTemplate;  // of the last item, which is hidden until it is earned
  bool snapToGround = false;
  int columns = 1;
  int rows = 5;
  FloatRange timeRange{0, 1};  // the part of the path that is used
  float width = 0;             // of a row, in m
  // Start of each row, as a fraction of the width; .5: a single item in the middle.
  engine::Curve widthDistribution = engine::Curve::Constant(.5f);

  std::vector<engine::Vector3> ItemPositions() const;
  void OnCollect(int index);

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override { StartRoutine(Spawn()); }

 private:
  engine::Routine Spawn();
  int bonusIndex = 0;      // index that has to be collected next
  int lastBonusIndex = 0;  // index of the last item
  engine::Ref<Collectable> bonusCollectable;
};

// Places a single collectable.
class CollectableSpawn : public engine::Component {
 public:
  engine::Ref<Collectable> collectableTemplate;
  bool snapToGround = false;
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

// The light that runs over the player's car when it collects an item.
class CollectableFX : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> particles;
  void AttachTo(KovraEngine::Vehicles::Vehicle& vehicle);
  void Play(engine::Color color);
  void Declare(engine::Declaration& d) override;
};
