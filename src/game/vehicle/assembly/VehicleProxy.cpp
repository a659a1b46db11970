/*
 * Gives an object the look of a car without keeping the car itself. A complete Vehicle is built
 * from a descriptor, its pieces are taken over or used to refresh existing ones, and then it is
 * destroyed. Since the pieces must outlive it, their meshes and materials are replaced with copies
 * that all proxies share. Rebuild controls this order, and the references to parts, wheels and
 * effects are collected along the way.
 */
#include "game/vehicle/assembly/VehicleProxy.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Quality.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Material, engine::Mesh, engine::MeshRenderer, engine::Owned, engine::Scope, engine::Ref, engine::SceneObject;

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

// ---- the car

void VehicleProxy::CarDefinition::SetCar(Row<DCar> to) {
  // Both fields change together, so a descriptor from the previous car can't remain. A null row
  // empties both.
  carId = to ? to->id : "";
  descriptor = to ? to->GetDefaultSerializedDescriptor() : "";
}
// A stored descriptor takes precedence over the default of the car's row. If the id isn't in the
// sheet either, the result is empty, and InstantiateVehicle builds nothing from that.
std::string VehicleProxy::CarDefinition::GetDescriptor() const {
  if (!descriptor.empty()) return descriptor;
  const Row<DCar> row = Data_Cars::car().Item(carId);
  return row ? row->GetDefaultSerializedDescriptor() : "";
}

Ref<VehicleProxy> VehicleProxy::Create(
    const std::string& name, Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment) {
  const Ref<VehicleProxy> proxy = SceneObject::Create(name)->Add<VehicleProxy>();
  proxy->car = {.purpose = purpose, .environment = environment};
  // The car must be set before Rebuild, because InstantiateVehicle reads purpose and environment
  // from it.
  proxy->car.SetCar(carData);
  proxy->Rebuild({.keepHierarchy = false});
  return proxy;
}
// Takes over name, car, purpose and environment. The descriptor is the car's default one, which
// SetCar fills in.
Ref<VehicleProxy> VehicleProxy::Create(const Vehicle& vehicle) {
  return Create(vehicle.object->name, vehicle.CarData, vehicle.BuildOptions().Purpose, vehicle.BuildOptions().Environment);
}

// Builds a car beside the proxy, with the same position, rotation and size.
Ref<Vehicle> VehicleProxy::InstantiateVehicle(const std::string& descriptor) const {
  if (descriptor.empty()) return nullptr;
  using enum DLevel::eEnvironment;
  const bool hasOwnMaterials = car.environment == LosAngeles || car.environment == Siberia;  // elsewhere: materials of the garage
  const VehicleBuildOptions options{.Purpose = car.purpose,
      .Environment = hasOwnMaterials ? car.environment : Garage,
      .Quality = Data_Common::Quality().EditorTools()};  // the best quality, since scenery is built only once
  const Ref<Vehicle> vehicle = VehicleBuilder::Build(descriptor, options);
  if (!vehicle) return nullptr;
  // The parent comes first, because the local scale copied below only gives the same size under
  // the same parent.
  vehicle->object->SetParent(object->Parent());
  const engine::Transform& place = *object->Transform();
  vehicle->object->Transform()->SetPositionAndRotation(place.Position(), place.Rotation());
  vehicle->object->Transform()->SetLocalScale(place.LocalScale());
  return vehicle;
}

// ---- taking over a new car

void VehicleProxy::Rebuild(const VehicleDescriptor& descriptor, RebuildOptions options) {
  Rebuild(InstantiateVehicle(descriptor.Serialize()), options);
}

// Without keepHierarchy, the old pieces are removed even if there is no new vehicle, which leaves
// the proxy empty. With it, a null vehicle leaves the proxy unchanged.
void VehicleProxy::Rebuild(Ref<Vehicle> vehicle, RebuildOptions options) {
  if (!options.keepHierarchy)
    while (!object->Children().empty()) object->Children().back()->Destroy();
  if (!vehicle) return;
  object->layer = Layers::Vehicle;
  // This can also happen with keepHierarchy, when the proxy has no pieces yet. There is nothing to
  // refresh then, so it takes the whole car.
  if (object->Children().empty()) {
    TakeOver(*vehicle);
  } else {
    RefreshParts(*vehicle);
    RefreshWheels(*vehicle);
  }
  CollectEffects();
  SetShadows(shadows);
  // Comes last, since the steps above still read from the car. Pieces that were taken over are now
  // children of the proxy and aren't destroyed with it.
  vehicle->object->Destroy();
}

// Slots without a model are left out, so an index in this list is not a slot number. Use partType
// to find a part.
std::vector<VehicleProxy::PartState> VehicleProxy::PartsOf(Vehicle& vehicle) {
  std::vector<PartState> found;
  for (DPart::ePartType type : VehicleDescriptor::AllSlots)
    if (const TransformRef part = vehicle.Visuals()->GetPartTransform(type)) found.push_back({type, part});
  return found;
}
// The regular wheels come first, followed by the cosmetic ones.
std::vector<VehicleProxy::TransformRef> VehicleProxy::WheelsOf(const Vehicle& vehicle) {
  std::vector<TransformRef> found = vehicle.WheelTransforms;
  found.insert(found.end(), vehicle.CosmeticWheels.begin(), vehicle.CosmeticWheels.end());
  return found;
}

void VehicleProxy::TakeOver(Vehicle& vehicle) {
  parts = PartsOf(vehicle);
  wheels = WheelsOf(vehicle);
  TransformCollider = vehicle.TransformCollider;
  while (!vehicle.object->Children().empty()) vehicle.object->Children().front()->SetParent(object);
  // Works on the proxy's descendants, so the pieces must have been moved here before.
  DetachFromVehicle(*object);
}

// Searches the current hierarchy, so it has to run again whenever pieces were replaced.
void VehicleProxy::CollectEffects() {
  TyreFx = object->All<FxSmokeTyre>(Scope::Descendants);
  ExhaustFx = object->All<FxExhaust>(Scope::Descendants);
  GlassFx = object->All<FxGlassParticles>(Scope::Descendants);
  SparkFront = object->Get<FxCrashingSpark>(Scope::Descendants);
  SparkRear = object->Get<FxLandingSpark>(Scope::Descendants);
  SparkPoint = object->Get<FxSpark>(Scope::Descendants);
  DamageSmoke = object->Get<FxDamageSmoke>(Scope::Descendants);
}

// The flag only controls whether shadows are cast; receiving them stays on. It isn't stored here,
// and Rebuild applies the value of the shadows field again.
void VehicleProxy::SetShadows(bool enabled) {
  for (Ref<MeshRenderer> renderer : object->All<MeshRenderer>(Scope::Descendants)) {
    renderer->castsShadow = enabled;
    renderer->receivesShadow = true;
  }
}

// ---- copies of meshes and materials, which outlive the car and are shared by all proxies

static Owned<Mesh> CopyOf(const Mesh& from) {
  Owned<Mesh> copy(new Mesh);
  copy->name = from.name;
  copy->vertices = from.vertices;
  copy->triangles = from.triangles;
  copy->submeshStarts = from.submeshStarts;
  copy->Changed();
  // Set after Changed(), so that the source's bounds are the ones that remain.
  copy->bounds = from.bounds;  // can be larger than the vertices need
  // The shadow mesh is copied as well, because it would otherwise still belong to the source.
  if (from.shadow) copy->shadow = CopyOf(*from.shadow);
  return copy;
}
static Owned<Material> CopyOf(const Material& from) { return from.Copy(); }

// The first call for a source makes the copy, and later calls return the same one. Ten proxies
// with the same rim mesh therefore share one copy. The map owns the copies, so callers must not
// destroy them.
template <class T> static Ref<T> SharedCopy(Ref<T> source) {
  static engine::Static<std::unordered_map<Ref<T>, Owned<T>>> copies;
  if (!source) return nullptr;
  Owned<T>& copy = copies[source];
  if (!copy) copy = CopyOf(*source);
  return copy.get();
}

void VehicleProxy::CopyAppearance(SceneObject& target, SceneObject& source) {
  const Ref<MeshRenderer> to = target.Get<MeshRenderer>();
  const Ref<MeshRenderer> from = source.Get<MeshRenderer>();
  if (!to || !from) return;
  // Collected in a separate list, because target and source can be the same object, as in
  // DetachFromVehicle. The list being read is then also the one that gets replaced.
  std::vector<Ref<Material>> materials;
  for (Ref<Material> material : from->materials) materials.push_back(SharedCopy(material));
  to->mesh = SharedCopy(from->mesh);
  to->materials = materials;
  to->SetPropertyBlock(from->GetPropertyBlock());
}

// Includes inactive pieces, which would otherwise still use the car's own meshes and materials
// when they are shown later.
void VehicleProxy::DetachFromVehicle(SceneObject& object) {
  for (Ref<MeshRenderer> renderer : object.All<MeshRenderer>(Scope::Descendants, engine::Inactive::Include))
    CopyAppearance(*renderer->object, *renderer->object);
}

}  // namespace KovraEngine::Vehicles
