#pragma once
#include "game/data/cars/DCar.h"
#include "game/race/effects/FxBase.h"

namespace engine {
class HingeJoint;
class RigidBody;
}  // namespace engine
namespace KovraEngine::Vehicles {
class Vehicle;
}

// A door or a bonnet (hood) that comes loose in a crash and swings on its hinge.
class FxDoor : public engine::Component, public IFxCar {
 public:
  static constexpr float looseMass = .05f;  // t, while it swings
  ENUM_IN_CLASS(eHingeType, hood, doorLeft, doorRight)
  void SetVehicle(engine::Ref<KovraEngine::Vehicles::Vehicle> to) { cachedVehicle = to; }
  // Measures the door, prepares its collider and finds its hinge. Call this when the door is in its place on the car, but before
  // the car is rotated, since the door is measured along the world's axes.
  void SetupDoor(DCar::eDoorType doorType);
  void TriggerCrash() override;
  void Clear() override;

 private:
  // Determines the type by the object's name, else by its shape. bounds: of the door, in world space
  eHingeType GetHingeType(const engine::Bounds& bounds) const;
  void AttachToHinge(DCar::eDoorType doorType);  // a door without a hinge stays shut
  engine::Ref<KovraEngine::Vehicles::Vehicle> cachedVehicle;
  eHingeType hingeType = eHingeType::hood;

  // The hinge in the door's local space.
  engine::Vector3 hingePosition{0};
  engine::Vector3 hingeAxis{0, 0, 1};

  engine::Vector2 hingeLimits{0};  // degrees

  // Pose of the closed door.
  engine::Vector3 defaultPosition{0};
  engine::Quaternion defaultRotation{1, 0, 0, 0};

  // These components exist only while the door swings.
  engine::Ref<engine::RigidBody> cachedRigidbody;
  engine::Ref<engine::HingeJoint> cachedHingeJoint;
};

// Marks the position of a hinge.
class DoorHinge : public engine::Component {
 public:
  FxDoor::eHingeType hingeType = FxDoor::eHingeType::hood;
  void Declare(engine::Declaration& d) override;
};
