// Updates a proxy for a new car without replacing its objects, so that references to them remain valid. They get the look and the
// pose of the new car's objects:
//   parts              of the part in the same slot
//   pieces of a part   of the piece with the same name, or else with the same marker, such as "[paint]"
//   wheels             of the wheel at the same position in the list; the same goes for their pieces
// Objects that the new car lacks are destroyed. Those that it has in addition are adopted: they move from the car to the proxy.
#include "core/extensions/SceneExtensions.h"
#include "game/vehicle/assembly/VehicleProxy.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

using Objects = std::vector<Ref<SceneObject>>;

// ---- single objects

void VehicleProxy::RefreshObject(SceneObject& object, SceneObject& newObject) {
  CopyAppearance(object, newObject);
  object.name = newObject.name;
  engine::Transform& transform = *object.Transform();
  const engine::Transform& newTransform = *newObject.Transform();
  transform.SetLocalPosition(newTransform.LocalPosition());
  transform.SetLocalRotation(newTransform.LocalRotation());
  transform.SetLocalScale(newTransform.LocalScale());
}

void VehicleProxy::Adopt(Ref<SceneObject> newObject, Ref<SceneObject> parent) {
  newObject->SetParent(parent);
  DetachFromVehicle(*newObject);
}

// Adopts an object at the same path below the proxy as it had below the car.
void VehicleProxy::AdoptAtSamePath(TransformRef newObject, const Vehicle& vehicle) {
  std::vector<std::string> path;  // from the object's parent upwards
  for (Ref<SceneObject> ancestor = newObject->object->Parent(); ancestor != vehicle.object; ancestor = ancestor->Parent()) {
    if (ancestor == object) return;  // the object was adopted together with its parent
    path.push_back(ancestor->name);
  }
  Ref<SceneObject> parent = object;
  for (auto name = path.rbegin(); name != path.rend(); ++name) {
    const Ref<SceneObject> child = parent->Child(*name);
    parent = child ? child : SceneObject::Create(*name, parent);
  }
  Adopt(newObject->object, parent);
}

// ---- parts

// Returns the end of a piece's name in brackets, which says what material it has, such as "[paint]".
static std::string MarkerOf(const SceneObject& piece) {
  const size_t start = piece.name.rfind('[');
  return start == std::string::npos ? "" : piece.name.substr(start);
}

// Returns the visible children of a part.
static Objects PiecesOf(const SceneObject& part) {
  Objects pieces = SceneObjectExtensions::ChildrenOf(part);
  std::erase_if(pieces, [](Ref<SceneObject> piece) { return !piece->Get<engine::MeshRenderer>(); });
  return pieces;
}

// Removes the piece with the same name from the list, or else one with the same marker, and returns it. Returns null if there is
// none.
static Ref<SceneObject> TakeCounterpart(Objects& newPieces, const SceneObject& piece) {
  const std::string marker = MarkerOf(piece);
  const auto hasSameName = [&](Ref<SceneObject> newPiece) { return newPiece->name == piece.name; };
  const auto hasSameMarker = [&](Ref<SceneObject> newPiece) { return !marker.empty() && MarkerOf(*newPiece) == marker; };
  auto found = std::ranges::find_if(newPieces, hasSameName);
  if (found == newPieces.end()) found = std::ranges::find_if(newPieces, hasSameMarker);
  if (found == newPieces.end()) return nullptr;
  const Ref<SceneObject> counterpart = *found;
  newPieces.erase(found);
  return counterpart;
}

void VehicleProxy::RefreshPart(SceneObject& part, SceneObject& newPart) {
  RefreshObject(part, newPart);
  Objects newPieces = PiecesOf(newPart);
  for (Ref<SceneObject> piece : PiecesOf(part)) {
    if (const Ref<SceneObject> counterpart = TakeCounterpart(newPieces, *piece)) RefreshObject(*piece, *counterpart);
    else piece->Destroy();
  }
  for (Ref<SceneObject> additionalPiece : newPieces) Adopt(additionalPiece, &part);
}

void VehicleProxy::RefreshParts(Vehicle& vehicle) {
  std::vector<PartState> newParts = PartsOf(vehicle);
  for (const PartState& part : std::exchange(parts, {})) {
    if (!part.transform) continue;  // destroyed together with another part; the new part replaces it as a whole
    const auto newPart = std::ranges::find(newParts, part.partType, &PartState::partType);
    if (newPart == newParts.end()) {
      part.transform->object->Destroy();
      continue;
    }
    RefreshPart(*part.transform->object, *newPart->transform->object);
    parts.push_back(part);
    newParts.erase(newPart);
  }
  for (const PartState& additionalPart : newParts) {
    AdoptAtSamePath(additionalPart.transform, vehicle);
    parts.push_back(additionalPart);
  }
}

// ---- wheels

void VehicleProxy::RefreshWheelPieces(SceneObject& wheel, SceneObject& newWheel) {
  const Objects pieces = SceneObjectExtensions::ChildrenOf(wheel);
  const Objects newPieces = SceneObjectExtensions::ChildrenOf(newWheel);
  const size_t commonCount = std::min(pieces.size(), newPieces.size());
  for (size_t i = 0; i < commonCount; ++i) {
    RefreshObject(*pieces[i], *newPieces[i]);
    RefreshWheelPieces(*pieces[i], *newPieces[i]);
  }
  for (size_t i = commonCount; i < pieces.size(); ++i) pieces[i]->Destroy();
  for (size_t i = commonCount; i < newPieces.size(); ++i) Adopt(newPieces[i], &wheel);
}

void VehicleProxy::RefreshWheels(Vehicle& vehicle) {
  const std::vector<TransformRef> newWheels = WheelsOf(vehicle);
  for (size_t i = newWheels.size(); i < wheels.size(); ++i)
    if (wheels[i]) wheels[i]->object->Destroy();
  wheels.resize(newWheels.size());
  for (size_t i = 0; i < wheels.size(); ++i) {
    if (!wheels[i]) {
      wheels[i] = newWheels[i];
      AdoptAtSamePath(newWheels[i], vehicle);
      continue;
    }
    const engine::Quaternion steering = wheels[i]->LocalRotation();  // restored after RefreshObject, which overwrites it
    RefreshObject(*wheels[i]->object, *newWheels[i]->object);
    wheels[i]->SetLocalRotation(steering);
    RefreshWheelPieces(*wheels[i]->object, *newWheels[i]->object);
  }
}

}  // namespace KovraEngine::Vehicles
