#include "game/race/effects/FxDoor.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/physics/HingeJoint.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Scope, engine::Ref, engine::Vector3;

REGISTER(FxDoor);
REGISTER(DoorHinge);

static constexpr float doorThickness = .2f;  // m, of the collider
static constexpr float hoodThickness = .1f;  // m, of the collider

// Least and greatest angle in degrees by which the bonnet and the doors open.
static constexpr engine::Vector2 hoodLimits(-.7f, -70);
static constexpr engine::Vector2 leftDoorLimits(1, 70);
static constexpr engine::Vector2 rightDoorLimits(1, -70);  // opens towards negative angles, so 1 lets it swing a little inwards

void DoorHinge::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(hingeType);
}

static engine::Bounds WorldBoundsOfMeshes(engine::SceneObject& object) {
  std::optional<engine::Bounds> bounds;
  for (Ref<engine::MeshRenderer> renderer : object.All<engine::MeshRenderer>(Scope::Descendants, engine::Inactive::Include)) {
    if (bounds) bounds->Encapsulate(renderer->WorldBounds());
    else bounds = renderer->WorldBounds();
  }
  return bounds.value_or(engine::Bounds());
}

void FxDoor::SetupDoor(DCar::eDoorType doorType) {
  const engine::Transform& transform = *object->Transform();
  defaultPosition = transform.LocalPosition();
  defaultRotation = transform.LocalRotation();
  const engine::Bounds bounds = WorldBoundsOfMeshes(*object);
  hingeType = GetHingeType(bounds);

  Vector3 size = bounds.Size();
  if (hingeType == eHingeType::hood) size.y = hoodThickness;
  else size.x = doorThickness;
  Ref<engine::BoxCollider> box = SceneObjectExtensions::GetOrAddComponent<engine::BoxCollider>(object);
  box->SetSize(size);
  box->SetCenter(transform.InverseTransformPoint(bounds.center));
  box->SetEnabled(false);  // Vehicle enables the door's collision box when the car crashes
  AttachToHinge(doorType);
}

// Determines the type of the hinge by the object's name, else by its shape.
FxDoor::eHingeType FxDoor::GetHingeType(const engine::Bounds& bounds) const {
  using enum eHingeType;
  const std::string name = engine::ToLower(object->name);
  if (name.find("hood") != name.npos) return hood;
  if (name == "doorl") return doorLeft;
  if (name == "doorr") return doorRight;
  const Vector3 extents = bounds.extents;
  const bool isThin = extents.x <= extents.y && extents.x <= extents.z;  // doors are thin when seen from the front
  if (!isThin) return hood;
  const bool isLeftOfCar = cachedVehicle && bounds.center.x < engine::PositionOf(*cachedVehicle).x;
  return isLeftOfCar ? doorLeft : doorRight;
}

// Returns the axis in the door's local space. Most doors turn about a vertical axis, scissor doors about the car's transverse one,
// and gullwing doors about the longitudinal one.
static Vector3 HingeAxis(DCar::eDoorType doorType, bool isLeft) {
  const float side = isLeft ? 1 : -1;
  switch (doorType) {
    case DCar::eDoorType::Suicide: return -engine::Vector3Up;
    case DCar::eDoorType::Scissor: return engine::Vector3Right * side;
    case DCar::eDoorType::Gullwing: return -engine::Vector3Forward;
    case DCar::eDoorType::BackAngled: return engine::Normalized(Vector3(-.5f * side, -1, 0));
    case DCar::eDoorType::Butterfly: return engine::Normalized(Vector3(.5f * side, 1, 0));
    default: return engine::Vector3Up;
  }
}

void FxDoor::AttachToHinge(DCar::eDoorType doorType) {
  using enum eHingeType;
  SetEnabled(false);
  if (!cachedVehicle) return;
  for (Ref<DoorHinge> hinge : cachedVehicle->object->All<DoorHinge>(Scope::Descendants, engine::Inactive::Include)) {
    if (hinge->hingeType != hingeType) continue;
    SetEnabled(true);
    hingePosition = object->Transform()->InverseTransformPoint(hinge->object->Transform()->Position());
    hingeAxis = hingeType == hood ? engine::Vector3Right : HingeAxis(doorType, hingeType == doorLeft);
    if (hingeType == hood) hingeLimits = hoodLimits;
    else hingeLimits = hingeType == doorLeft ? leftDoorLimits : rightDoorLimits;
    return;
  }
}

void FxDoor::TriggerCrash() {
  Ref<KovraEngine::DriftHandling> handling = object->Get<KovraEngine::DriftHandling>(Scope::Ancestors, engine::Inactive::Include);
  // Doors only swing in races.
  if (!IsEnabled() || cachedHingeJoint || !GameEngine::InstanceOrDefault() || !handling || !handling->carRB) return;

  cachedRigidbody = object->Add<engine::RigidBody>();
  cachedRigidbody->SetMass(looseMass);
  cachedRigidbody->SetVelocity(handling->carRB->Velocity());

  cachedHingeJoint = object->Add<engine::HingeJoint>();
  cachedHingeJoint->SetConnectedBody(handling->carRB);
  cachedHingeJoint->SetAnchor(hingePosition);
  cachedHingeJoint->SetAxis(hingeAxis);
  cachedHingeJoint->SetLimits(hingeLimits.x, hingeLimits.y);
  cachedHingeJoint->SetUseLimits(true);
}

void FxDoor::Clear() {
  if (cachedHingeJoint) cachedHingeJoint->Destroy();
  if (cachedRigidbody) cachedRigidbody->Destroy();
  object->Transform()->SetLocalPosition(defaultPosition);
  object->Transform()->SetLocalRotation(defaultRotation);
}
