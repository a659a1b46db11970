#include "game/vehicle/assembly/VehicleProxy.h"
#include "core/Layers.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Quality.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Material, engine::Mesh, engine::MeshRenderer, engine::Owned, engine::Scope, engine::Ref, engine::SceneObject,
    engine::Transform;

namespace KovraEngine::Vehicles {

REGISTER(VehicleProxy);

void VehicleProxy::CarDefinition::Declare(engine::Declaration& d) {
  FIELD(carId);
  FIELD(descriptor);
  FIELD(purpose);
  FIELD(environment);
}
void VehicleProxy::PartState::Declare(engine::Declaration& d) {
  FIELD(partType);
  FIELD(transform);
}
void VehicleProxy::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(car);
  FIELD(shadows);
  FIELD(parts);
  FIELD(wheels);
}

void VehicleProxy::CarDefinition::SetCar(Row<DCar> to) {
  carId = to ? to->id : "";
  descriptor = to ? to->GetDefaultSerializedDescriptor() : "";
}
std::string VehicleProxy::CarDefinition::GetDescriptor() const {
  const Row<DCar> row = Data_Cars::car().Item(carId);
  return !descriptor.empty() || !row ? descriptor : row->GetDefaultSerializedDescriptor();
}

Ref<VehicleProxy> VehicleProxy::Create(
    const std::string& name, Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment) {
  Ref<VehicleProxy> proxy = SceneObject::Create(name)->Add<VehicleProxy>();
  proxy->car = {.purpose = purpose, .environment = environment};
  proxy->car.SetCar(carData);
  proxy->Rebuild({.keepHierarchy = false});
  return proxy;
}

Ref<VehicleProxy> VehicleProxy::Create(const Vehicle& vehicle) {
  return Create(vehicle.object->name, vehicle.CarData, vehicle.BuildOptions().Purpose, vehicle.BuildOptions().Environment);
}
void VehicleProxy::Rebuild(const VehicleDescriptor& descriptor, RebuildOptions options) {
  Rebuild(InstantiateVehicle(descriptor.Serialize()), options);
}

Ref<Vehicle> VehicleProxy::InstantiateVehicle(const std::string& descriptor) const {
  if (descriptor.empty()) return nullptr;
  using enum DLevel::eEnvironment;
  const bool hasCarMaterials =
      car.environment == LosAngeles || car.environment == Siberia;  // elsewhere, cars have the garage's materials
  Ref<Vehicle> vehicle = VehicleBuilder::Build(descriptor,
      {.Purpose = car.purpose,
          .Environment = hasCarMaterials ? car.environment : Garage,
          .Quality = Data_Common::Quality().EditorTools()});  // the best quality, since scenery is built only once
  if (!vehicle) return nullptr;
  vehicle->object->SetParent(object->Parent());
  Transform &vehicleTransform = *vehicle->object->Transform(), &ownTransform = *object->Transform();
  vehicleTransform.SetPositionAndRotation(ownTransform.Position(), ownTransform.Rotation());
  vehicleTransform.SetLocalScale(ownTransform.LocalScale());
  return vehicle;
}

// ---- copies of meshes and materials, which outlive the car and are shared by all proxies

static Owned<Mesh> CopyOf(const Mesh& from) {
  Owned<Mesh> copy(new Mesh);
  copy->name = from.name;
  copy->vertices = from.vertices;
  copy->triangles = from.triangles;
  copy->submeshStarts = from.submeshStarts;
  copy->Changed();
  copy->bounds = from.bounds;  // can be larger than the vertices need
  if (from.shadow) copy->shadow = CopyOf(*from.shadow);
  return copy;
}
static Owned<Material> CopyOf(const Material& from) { return from.Copy(); }

template <class T> static Ref<T> SharedCopy(Ref<T> source) {
  static engine::Static<std::unordered_map<Ref<T>, Owned<T>>> copies;
  if (!source) return nullptr;
  Owned<T>& copy = copies[source];
  if (!copy) copy = CopyOf(*source);
  return copy.get();
}

static void CopyAppearance(SceneObject& target, SceneObject& source) {
  Ref<MeshRenderer> to = target.Get<MeshRenderer>(), from = source.Get<MeshRenderer>();
  if (!to || !from) return;
  to->mesh = SharedCopy(from->mesh);
  std::vector<Ref<Material>> materials;
  for (Ref<Material> material : from->materials) materials.push_back(SharedCopy(material));
  to->materials = materials;
  to->SetPropertyBlock(from->GetPropertyBlock());
}
// Replaces the meshes and materials of an object and its descendants by copies, which outlive the car.
static void DetachFromVehicle(SceneObject& part) {
  for (Ref<MeshRenderer> renderer : part.All<MeshRenderer>(Scope::Descendants, engine::Inactive::Include))
    CopyAppearance(*renderer->object, *renderer->object);
}

static void CopyNameAndPlace(Transform& to, const Transform& from) {
  to.object->name = from.object->name;
  to.SetLocalPosition(from.LocalPosition());
  to.SetLocalScale(from.LocalScale());
}
static void CopyNameAndPose(Transform& to, const Transform& from) {
  CopyNameAndPlace(to, from);
  to.SetLocalRotation(from.LocalRotation());
}

// ---- taking over a new car

std::vector<VehicleProxy::PartState> VehicleProxy::PartsOf(Vehicle& vehicle) {
  std::vector<PartState> found;
  for (int type = 0; type < int(DPart::ePartType::MAX); ++type)
    if (TransformRef part = vehicle.Visuals()->GetPartTransform(DPart::ePartType(type)))
      found.push_back({DPart::ePartType(type), part});
  return found;
}
std::vector<VehicleProxy::TransformRef> VehicleProxy::WheelsOf(const Vehicle& vehicle) {
  std::vector<TransformRef> found = vehicle.WheelTransforms;
  found.insert(found.end(), vehicle.CosmeticWheels.begin(), vehicle.CosmeticWheels.end());
  return found;
}

void VehicleProxy::Rebuild(Ref<Vehicle> vehicle, RebuildOptions options) {
  const bool updatesObjects = options.keepHierarchy && !object->Children().empty();
  if (!options.keepHierarchy)
    while (!object->Children().empty()) object->Children().back()->Destroy();
  if (!vehicle) return;
  object->layer = Layers::Vehicle;
  if (updatesObjects) {
    RefreshParts(*vehicle);
    RefreshWheels(*vehicle);
  } else {
    TakeOver(*vehicle);
  }
  CollectEffects();
  SetShadows(shadows);
  vehicle->object->Destroy();
}

void VehicleProxy::TakeOver(Vehicle& vehicle) {
  parts = PartsOf(vehicle);
  wheels = WheelsOf(vehicle);
  while (!vehicle.object->Children().empty()) vehicle.object->Children().front()->SetParent(object);
  DetachFromVehicle(*object);
  TransformCollider = vehicle.TransformCollider;
}

void VehicleProxy::CollectEffects() {
  TyreFx = object->All<FxSmokeTyre>(Scope::Descendants);
  ExhaustFx = object->All<FxExhaust>(Scope::Descendants);
  GlassFx = object->All<FxGlassParticles>(Scope::Descendants);
  SparkFront = object->Get<FxCrashingSpark>(Scope::Descendants);
  SparkRear = object->Get<FxLandingSpark>(Scope::Descendants);
  SparkPoint = object->Get<FxSpark>(Scope::Descendants);
  DamageSmoke = object->Get<FxDamageSmoke>(Scope::Descendants);
}

void VehicleProxy::SetShadows(bool enabled) {
  for (Ref<MeshRenderer> renderer : object->All<MeshRenderer>(Scope::Descendants)) {
    renderer->castsShadow = enabled;
    renderer->receivesShadow = true;
  }
}

// ---- updating existing objects

// With keepHierarchy, the proxy's objects stay, so that references to them remain valid. They only get the look of the new car:
//   parts              from the part in the same slot
//   pieces of a part   from the piece with the same name, or else with the same marker
//   wheels             from the wheel at the same position in the list, and so do their pieces

// Moves a part to the same path below the proxy as it had below the car.
void VehicleProxy::MoveToSamePath(TransformRef part, Vehicle& vehicle) {
  std::vector<Ref<SceneObject>> ancestors;
  for (Ref<SceneObject> ancestor = part->object->Parent(); ancestor && ancestor != vehicle.object; ancestor = ancestor->Parent()) {
    if (ancestor == object) return;  // its parent has been moved already
    ancestors.push_back(ancestor);
  }
  Ref<SceneObject> parent = object;
  for (auto ancestor = ancestors.rbegin(); ancestor != ancestors.rend(); ++ancestor) {
    Ref<SceneObject> next = parent->Child((*ancestor)->name);
    parent = next ? next : SceneObject::Create((*ancestor)->name, parent);
  }
  part->object->SetParent(parent);
  DetachFromVehicle(*part->object);
}

// Returns the end of a piece's name in brackets, which says what material it has, such as "[paint]".
static std::string Marker(const SceneObject& piece) {
  const size_t start = piece.name.rfind('[');
  return start == std::string::npos ? "" : piece.name.substr(start);
}

using Objects = std::vector<Ref<SceneObject>>;

static Objects ChildrenOf(const Transform& parent) {
  Objects children;
  for (auto& child : parent.object->Children()) children.push_back(child.get());
  return children;
}

// Returns the visible children of a part.
static Objects PiecesOf(const Transform& part) {
  Objects pieces = ChildrenOf(part);
  std::erase_if(pieces, [](Ref<SceneObject> piece) { return !piece->Get<MeshRenderer>(); });
  return pieces;
}

// Finds the piece with the same name, or else with the same marker. Returns the end of the list if there is none.
static Objects::iterator FindCounterpart(Objects& pieces, const SceneObject& wanted) {
  const auto sameName = std::ranges::find_if(pieces, [&](Ref<SceneObject> piece) { return piece->name == wanted.name; });
  const std::string marker = Marker(wanted);
  if (sameName != pieces.end() || marker.empty()) return sameName;
  return std::ranges::find_if(pieces, [&](Ref<SceneObject> piece) { return Marker(*piece) == marker; });
}

static void RefreshPart(Transform& part, Transform& from) {
  CopyNameAndPose(part, from);
  Objects newPieces = PiecesOf(from);
  for (Ref<SceneObject> piece : PiecesOf(part)) {
    const auto counterpart = FindCounterpart(newPieces, *piece);
    if (counterpart == newPieces.end()) {
      piece->Destroy();
      continue;
    }
    CopyAppearance(*piece, **counterpart);
    CopyNameAndPose(*piece->Transform(), *(*counterpart)->Transform());
    newPieces.erase(counterpart);
  }
  for (Ref<SceneObject> piece : newPieces) {  // new pieces without a counterpart
    piece->SetParent(part.object);
    DetachFromVehicle(*piece);
  }
}

static void RefreshPiecesOfWheel(Transform& wheel, Transform& from) {
  const Objects ownChildren = ChildrenOf(wheel), newChildren = ChildrenOf(from);
  for (size_t i = 0; i < std::max(ownChildren.size(), newChildren.size()); ++i) {
    if (i >= newChildren.size()) ownChildren[i]->Destroy();
    else if (i >= ownChildren.size()) {
      newChildren[i]->SetParent(wheel.object);
      DetachFromVehicle(*newChildren[i]);
    } else {
      CopyAppearance(*ownChildren[i], *newChildren[i]);
      CopyNameAndPose(*ownChildren[i]->Transform(), *newChildren[i]->Transform());
      RefreshPiecesOfWheel(*ownChildren[i]->Transform(), *newChildren[i]->Transform());
    }
  }
}

// Updates the appearance and the position of a wheel, but not its rotation.
static void RefreshWheel(Transform& wheel, Transform& from) {
  CopyAppearance(*wheel.object, *from.object);
  CopyNameAndPlace(wheel, from);
  RefreshPiecesOfWheel(wheel, from);
}

void VehicleProxy::RefreshParts(Vehicle& vehicle) {
  std::vector<PartState> newParts = PartsOf(vehicle), updatedParts;
  for (PartState& old : parts) {
    auto match = std::ranges::find(newParts, old.partType, &PartState::partType);
    if (match == newParts.end()) {
      if (old.transform) old.transform->object->Destroy();
      continue;
    }
    if (!old.transform) continue;  // destroyed together with another part; the new part replaces it as a whole
    RefreshPart(*old.transform, *match->transform);
    updatedParts.push_back(old);
    newParts.erase(match);
  }
  for (PartState& part : newParts) {
    MoveToSamePath(part.transform, vehicle);
    updatedParts.push_back(part);
  }
  parts = std::move(updatedParts);
}

void VehicleProxy::RefreshWheels(Vehicle& vehicle) {
  const std::vector<TransformRef> newWheels = WheelsOf(vehicle);
  for (size_t i = newWheels.size(); i < wheels.size(); ++i)
    if (wheels[i]) wheels[i]->object->Destroy();
  wheels.resize(newWheels.size());
  for (size_t i = 0; i < wheels.size(); ++i) {
    if (wheels[i]) RefreshWheel(*wheels[i], *newWheels[i]);
    else {
      wheels[i] = newWheels[i];
      MoveToSamePath(newWheels[i], vehicle);
    }
  }
}

}  // namespace KovraEngine::Vehicles
