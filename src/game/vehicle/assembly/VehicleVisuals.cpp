#include "game/vehicle/assembly/VehicleVisuals.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "game/vehicle/assembly/VehicleOptimizer.h"

using engine::Inactive, engine::Ref, engine::Resources, engine::SceneObject, engine::Scope;

namespace KovraEngine::Vehicles {

REGISTER(VehicleVisuals);

// The parts that have models of their own and are attached to the body.
static constexpr std::array bodyAttachments{
    DPart::ePartType::Front, DPart::ePartType::Hood, DPart::ePartType::Side, DPart::ePartType::Rear, DPart::ePartType::Wing};

void VehicleVisuals::Slot::Declare(engine::Declaration& d) {
  OPTIONAL(part);
  OPTIONAL(active);
}
void VehicleVisuals::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(hasBrakes);
  OPTIONAL(slots);
  OPTIONAL(body);
  OPTIONAL(collider);
  OPTIONAL(wheels);
}
// A copied car shows copies of the original's models. This marks its parts as changed, so that the next apply builds its own.
void VehicleVisuals::AtLoaded() { hasDirtyParts = bool(Body()); }
void VehicleVisuals::AtDestruction() { CancelApplyVisualsJob(); }

// ---- slots

VehicleVisuals& VehicleVisuals::SetPart(Type partType, Row<DPart> part) {
  if (part && part->partType != partType) {
    engine::LogError("[VehicleVisuals] Attempted to assign part " + part->id + " as " +
        std::string(engine::EnumNames<Type>::Of(partType)) + ". This is not allowed.");
    return *this;
  }
  Slot& slot = SlotOf(partType);
  const Row<DPart> previousPart = std::exchange(slot.part, part);
  slot.isDirty |= part != previousPart;
  hasDirtyParts |= slot.isDirty;
  // The tyres depend on the car. They are also built again if the same car is set.
  if (partType == Type::Car) SlotOf(Type::Tyre).isDirty = true;
  if (slot.isDirty) PartChanged(partType, part, previousPart);  // if the part wasn't built yet, listeners are notified again
  return *this;
}

VehicleVisuals& VehicleVisuals::SetFromDescriptor(const VehicleDescriptor& descriptor) {
  for (Type type : VehicleDescriptor::AllSlots) SetPart(type, descriptor.GetPart(type));
  return *this;
}

void VehicleVisuals::MarkAllPartsDirty() {
  for (Slot& slot : slots) slot.isDirty = true;
  hasDirtyParts = true;
}

void VehicleVisuals::DestroyModel(Ref<engine::Transform>& model) {
  if (model) model->object->Destroy();
  model = nullptr;
}

// ---- applying

// Prepares all slots for building, and marks the parts that depend on a changed car. Returns false if nothing has changed, or if
// the slot for the car is empty.
bool VehicleVisuals::BeginApply() {
  if (isOptimized) MarkAllPartsDirty();
  if (!hasDirtyParts) return false;
  isOptimized = false;
  if (!collider) collider = SceneObject::Create("collider", object)->Transform();
  for (Slot& slot : slots) DestroyModel(slot.pending);

  Slot& car = SlotOf(Type::Car);
  if (!car.part) {
    engine::LogError("[VehicleVisuals] Failed to apply visuals: No car body type has been assigned.");
    return false;
  }
  if (!body) car.isDirty = true;
  if (!car.isDirty) return true;
  for (Type type : bodyAttachments) SlotOf(type).isDirty = true;
  SlotOf(Type::Tyre).isDirty = true;
  return true;
}

bool VehicleVisuals::NeedsModel(Type type) const { return IsPartDirty(type) && !GetPartAssetPath(GetPart(type)).empty(); }

void VehicleVisuals::ApplyVisuals() {
  CancelApplyVisualsJob();
  if (!BeginApply()) return;
  const auto load = [](const std::string& path) { return path.empty() ? nullptr : Resources::Load<SceneObject>(path); };
  if (IsPartDirty(Type::Car)) AddPendingModel(Type::Car, load(GetPartAssetPath(Body())));
  for (Type type : bodyAttachments)
    if (NeedsModel(type)) AddPendingModel(type, load(GetPartAssetPath(GetPart(type))));
  const WheelPaths wheel = WheelModelPaths();
  FinishApply({.rim = load(wheel.rim), .tyre = load(wheel.tyre), .brake = load(wheel.brake), .caliper = load(wheel.caliper)});
}

Ref<engine::RunningRoutine> VehicleVisuals::ApplyVisualsAsync() {
  if (!hasDirtyParts) return nullptr;
  CancelApplyVisualsJob();
  job = VehicleBuilder::Instance()->StartRoutine(ApplyVisualsJob());  // not on the car itself, which may be inactive
  return job;
}

// A model that is being loaded in the background.
struct ModelLoad {
  std::string path;                                              // empty: there is no model
  engine::Shared<engine::ResourceRequest<SceneObject>> request;  // null without a model

  explicit ModelLoad(const std::string& path) : path(path) {
    if (!path.empty()) request = Resources::LoadAsync<SceneObject>(path);
  }
  Ref<SceneObject> Result() const {
    if (!request) return nullptr;
    const Ref<SceneObject> model = request->Result();
    return model ? model : Resources::Load<SceneObject>(path);  // reloads a model that was unloaded meanwhile
  }
};

// The same steps as in ApplyVisuals, over several frames.
engine::Routine VehicleVisuals::ApplyVisualsJob() {
  if (!BeginApply()) co_return;
  if (IsPartDirty(Type::Car)) {
    const ModelLoad load(GetPartAssetPath(Body()));
    co_await load.request;
    AddPendingModel(Type::Car, load.Result());
  }

  // Starts all other loads together, so that loading times overlap.
  std::vector<std::pair<Type, ModelLoad>> loads;
  for (Type type : bodyAttachments)
    if (NeedsModel(type)) loads.emplace_back(type, GetPartAssetPath(GetPart(type)));
  const WheelPaths wheel = WheelModelPaths();
  const ModelLoad rim(wheel.rim), tyre(wheel.tyre), brake(wheel.brake), caliper(wheel.caliper);

  for (const auto& [type, load] : loads) {
    co_await load.request;
    AddPendingModel(type, load.Result());
  }
  co_await rim.request;
  co_await tyre.request;
  co_await brake.request;
  co_await caliper.request;

  job = nullptr;  // cleared first, so that listeners find the job complete
  FinishApply({.rim = rim.Result(), .tyre = tyre.Result(), .brake = brake.Result(), .caliper = caliper.Result()});
}

void VehicleVisuals::CancelApplyVisualsJob() {
  if (job) job->Stop();
  job = nullptr;
  for (Slot& slot : slots) DestroyModel(slot.pending);
}

// Replaces the models of all dirty slots, and adapts the car to the new models.
void VehicleVisuals::FinishApply(const WheelModels& wheelModels) {
  ReplaceModels(wheelModels);
  NotifyRebuiltHandlers();
  SetupTransforms();
  Vehicle& vehicle = *object->Get<Vehicle>();
  if (body) vehicle.ProcessColliders();
  vehicle.RefreshMeshRendererList();
  vehicle.ApplyMaterials();

  // Only Car and Tyre are reported according to what has changed. The other slots always count as changed.
  PartTypeMask updated{Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing, Type::Rim, Type::Paint, Type::Decal};
  if (IsPartDirty(Type::Car)) {
    updated.Set(Type::Car);
    updated.Set(Type::Tyre);
  }
  for (Slot& slot : slots) slot.isDirty = false;
  hasDirtyParts = false;
  VisualChangesApplied(*this, updated);
}

void VehicleVisuals::ReplaceModels(const WheelModels& wheelModels) {
  StoreAddons();  // otherwise, the add-ons would be destroyed with the old models
  const bool changesWheels = IsPartDirty(Type::Tyre) || IsPartDirty(Type::Rim);
  if (changesWheels) DestroyWheels();
  for (Slot& slot : slots) {
    if (!slot.isDirty) continue;
    DestroyModel(slot.active);
    slot.active = std::exchange(slot.pending, nullptr);
    if (slot.active) slot.active->object->SetActive(true);
  }
  if (IsPartDirty(Type::Car)) {
    body = GetPartTransform(Type::Car);
    const Ref<VehicleWindow> marker = body ? body->object->Get<VehicleWindow>(Scope::Descendants, Inactive::Include) : nullptr;
    window = marker ? marker->object->Transform() : nullptr;
  }
  if (changesWheels) BuildWheels(wheelModels);
  RestoreAddons();
}

void VehicleVisuals::Optimize() {
  if (isOptimized) return;
  isOptimized = true;
  VehicleOptimizer::Optimize(*object->Get<Vehicle>());
}

// ---- attachments

// Returns the path from the root to the object's parent; empty if that is the root itself.
static std::string PathOfParent(const SceneObject& object, const SceneObject& root) {
  std::string path;
  for (Ref<SceneObject> ancestor = object.Parent(); ancestor && ancestor.Get() != &root; ancestor = ancestor->Parent())
    path = ancestor->name + (path.empty() ? "" : "/" + path);
  return path;
}

void VehicleVisuals::StoreAddons() {
  addons.clear();
  for (Ref<Component> component : object->All<Component>(Scope::Descendants, Inactive::Include)) {
    if (!dynamic_cast<IVehicleTemplateAddon*>(component.Get())) continue;
    const engine::Transform& transform = *component->object->Transform();
    addons.push_back({.object = component->object,
        .parentPath = PathOfParent(*component->object, *object),
        .position = transform.LocalPosition(),
        .rotation = transform.LocalRotation(),
        .scale = transform.LocalScale()});
  }
  // Detaches the add-ons only after the loop above, since each path includes the names of all ancestors.
  for (const Addon& addon : addons) addon.object->SetParent(nullptr);
}

void VehicleVisuals::RestoreAddons() {
  for (const Addon& addon : addons) {
    if (!addon.object) continue;
    const Ref<SceneObject> parent = addon.parentPath.empty() ? Ref<SceneObject>(object) : object->Child(addon.parentPath);
    if (!parent) {
      addon.object->DestroyAtFrameEnd();
      continue;
    }
    addon.object->SetParent(parent);
    engine::Transform& transform = *addon.object->Transform();
    transform.SetLocalPosition(addon.position);
    transform.SetLocalRotation(addon.rotation);
    transform.SetLocalScale(addon.scale);
  }
  addons.clear();
}

void VehicleVisuals::NotifyRebuiltHandlers() {
  for (Ref<SceneObject> ancestor = object; ancestor; ancestor = ancestor->Parent()) {
    const std::vector<Ref<IVehicleRebuiltHandler>> handlers = ancestor->All<IVehicleRebuiltHandler>();
    for (const Ref<IVehicleRebuiltHandler>& handler : handlers)
      if (handler) handler->OnVehicleRebuilt(*object->Get<Vehicle>());
    if (!handlers.empty()) return;
  }
}

// ---- not called by the game yet

VehicleVisuals& VehicleVisuals::SetFromVisuals(Ref<VehicleVisuals> visuals) {
  if (!visuals) return *this;
  for (Type type : VehicleDescriptor::AllSlots) SetPart(type, visuals->GetPart(type));
  return *this;
}

VehicleVisuals& VehicleVisuals::RemoveParts(PartTypeMask partTypes) {
  for (Type type : VehicleDescriptor::AllSlots) {
    if (!partTypes.IsSet(type)) continue;
    Slot& slot = SlotOf(type);
    DestroyModel(slot.active);
    DestroyModel(slot.pending);
    slot.isDirty |= bool(slot.part);
    slot.part = nullptr;
    hasDirtyParts |= slot.isDirty;
  }
  if (partTypes.IsSet(Type::Car) || partTypes.IsSet(Type::Tyre) || partTypes.IsSet(Type::Rim)) DestroyWheels();
  return *this;
}
VehicleVisuals& VehicleVisuals::RemoveAllParts(bool includeBody) {
  PartTypeMask types = PartTypeMask::All();
  if (!includeBody) types.Unset(Type::Car);
  return RemoveParts(types);
}

std::vector<Ref<engine::Transform>> VehicleVisuals::PartTransforms() const {
  std::vector<Ref<engine::Transform>> models;
  for (const Slot& slot : slots)
    if (slot.active) models.push_back(slot.active);
  return models;
}

void VehicleVisuals::SetPartTransform(Type type, Ref<engine::Transform> model) {
  Slot& slot = SlotOf(type);
  if (slot.active == model) return;
  DestroyModel(slot.active);
  DestroyModel(slot.pending);
  slot.active = model;
  if (model) model->object->SetParent(object);
}

}  // namespace KovraEngine::Vehicles
