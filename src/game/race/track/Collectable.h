#pragma once
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"

namespace engine {
class SphereCollider;
}

// Cash, gold and secrets have no effect yet.
ENUM(COLLECTABLE_TYPE, Cash = 1, Gold, Time, Health, Boost, Objective, Secret)

class CollectablePath;

// An item that the player collects by driving through it: it flies into the car, which lights up in the item's colour.
class Collectable : public engine::Component {
 public:
  COLLECTABLE_TYPE collectableType = COLLECTABLE_TYPE::Cash;
  float value = 1;   // what the player gets, depending on the type: s of time, points of health, or a fraction of the boost meter
  float radius = 1;  // m; determines the height above the ground
  engine::Color fxColor;
  engine::Ref<CollectablePath> path;  // the path that created it; null: none
  int pathIndex = -1;                 // its position on that path

  // Returns the position for a new collectable. With snapToGround, it is above the ground at `position`: the height depends on the
  // collectable's radius, and is 1 m if the collectable is null.
  static engine::Vector3 GetSpawnPosition(engine::Vector3 position, bool snapToGround, engine::Ref<Collectable> collectable);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;

 private:
  void OnCollect();
  engine::Routine FlyInto(engine::Ref<engine::Collider> collider);
  engine::Ref<engine::SphereCollider> sphereCollider;
  bool isCollecting = false;
};
