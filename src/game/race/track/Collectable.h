#pragma once
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"

class CollectablePath;
namespace engine {
class SphereCollider;
}

// Cash, gold and secrets have no effect yet.
ENUM(COLLECTABLE_TYPE, Cash = 1, Gold, Time, Health, Boost, Objective, Secret)

// An item that the player collects by driving through it: it flies into the car, which lights up in the item's colour.
class Collectable : public engine::Component {
 public:
  COLLECTABLE_TYPE collectableType = COLLECTABLE_TYPE::Cash;
  float value = 1;   // what the player gets, depending on the type: s of time, points of health, or a fraction of the boost meter
  float radius = 1;  // m; determines the height above the ground
  engine::Color fxColor;

  // ---- set by the CollectablePath that creates the item; items that stand alone have none
  engine::Ref<CollectablePath> path;
  int pathIndex = -1;  // number of the item on the path, from 0

  // Returns the place for a new collectable: `position`, or with snapToGround, the place above the ground there. The height depends
  // on the collectable's radius.
  static engine::Vector3 GetSpawnPosition(engine::Vector3 position, bool snapToGround, engine::Ref<Collectable> collectable);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 private:
  engine::Routine FlyInto(engine::Ref<engine::Collider> car);
  void OnCollect();  // gives the player what the item is worth
  engine::Ref<engine::SphereCollider> sphereCollider;
  bool isCollecting = false;
};
