#include "game/vehicle/assembly/VehicleVisuals.h"
#include "engine/core/Register.h"
#include "engine/core/Scene.h"
#include "engine/storage/Resources.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleOptimizer.h"

using engine::Inactive, engine::Ref, engine::Resources, engine::SceneObject, engine::Scope;

namespace KovraEngine::Vehicles {

REGISTER(VehicleVisuals);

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
  for (int type = 0; type < int(Type::MAX); ++type) SetPart(Type(type), descriptor.GetPart(Type(type)));
  return *this;
}
VehicleVisuals& VehicleVisuals::SetFromVisuals(Ref<VehicleVisuals> visuals) {
  for (int type = 0; visuals && type < int(Type::MAX); ++type) SetPart(Type(type), visuals->GetPart(Type(type)));
  return *this;
}
VehicleVisuals& VehicleVisuals::RemoveParts(PartTypeMask partTypes) {
  for (int type = 0; type < int(Type::MAX); ++type) {
    if (!partTypes.IsSet(Type(type))) continue;
    Slot& slot = SlotOf(Type(type));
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
void VehicleVisuals::MarkAllPartsDirty() {
  for (Slot& slot : slots) slot.isDirty = true;
  hasDirtyParts = true;
}
void VehicleVisuals::DestroyModel(Ref<engine::Transform>& model) {
  if (!model) return;
  model->object->Destroy();
  model = nullptr;
}

// ---- applying

void VehicleVisuals::Optimize() {
  if (isOptimized) return;
  isOptimized = true;
  VehicleOptimizer::Optimize(*object->Get<Vehicle>());
}

void VehicleVisuals::CancelApplyVisualsJob() {
  if (job) job->Stop();
  job = nullptr;
  for (Slot& slot : slots) DestroyModel(slot.pending);
}

// Prepares all slots for building, and marks the parts that depend on a changed car. Returns false if nothing has changed, or if
// the slot for the car is empty.
bool VehicleVisuals::BeginApply() {
  if (isOptimized) MarkAllPartsDirty();
  if (!hasDirtyParts) return false;
  isOptimized = false;
  if (!collider) collider = SceneObject::Create("collider", object)->Transform();
  for (Slot& slot : slots) DestroyModel(slot.pending);
  if (!SlotOf(Type::Car).part) {
    engine::LogError("[VehicleVisuals] Failed to apply visuals: No car body type has been assigned.");
    return false;
  }
  if (!body) SlotOf(Type::Car).isDirty = true;
  if (SlotOf(Type::Car).isDirty)  // the other parts are children of the body
    for (Type type : BodyAttachments) SlotOf(type).isDirty = true;
  SlotOf(Type::Tyre).isDirty |= SlotOf(Type::Car).isDirty;
  return true;
}

// Slots that are reported as updated after each change. Listeners that refresh only for some slots, such as the lights for front
// and rear, then do so whatever has changed.
static constexpr PartTypeMask alwaysUpdated{DPart::ePartType::Front, DPart::ePartType::Hood, DPart::ePartType::Side,
    DPart::ePartType::Rear, DPart::ePartType::Wing, DPart::ePartType::Rim, DPart::ePartType::Paint, DPart::ePartType::Decal};

void VehicleVisuals::ApplyVisuals() {
  CancelApplyVisualsJob();
  if (!BeginApply()) return;
  auto load = [](const std::string& path) { return path.empty() ? nullptr : Resources::Load<SceneObject>(path); };
  if (SlotOf(Type::Car).isDirty) AddPendingModel(Type::Car, load(GetPartAssetPath(Body())));
  for (Type type : BodyAttachments)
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

// Returns the loaded model, or null if there was nothing to load. Loads it again if it was unloaded meanwhile.
static Ref<SceneObject> ModelOf(const engine::Shared<engine::ResourceRequest<SceneObject>>& load, const std::string& path) {
  if (!load) return nullptr;
  const Ref<SceneObject> model = load->Result();
  return model ? model : Resources::Load<SceneObject>(path);
}

// The same steps as in ApplyVisuals, over several frames.
engine::Routine VehicleVisuals::ApplyVisualsJob() {
  using Load = engine::Shared<engine::ResourceRequest<SceneObject>>;
  if (!BeginApply()) co_return;
  if (SlotOf(Type::Car).isDirty) {
    const Load load = Resources::LoadAsync<SceneObject>(GetPartAssetPath(Body()));
    co_await load;
    AddPendingModel(Type::Car, ModelOf(load, GetPartAssetPath(Body())));
  }

  // Starts all other loads together, so that loading times overlap.
  std::vector<std::pair<Type, Load>> loads;
  for (Type type : BodyAttachments)
    if (NeedsModel(type)) loads.emplace_back(type, Resources::LoadAsync<SceneObject>(GetPartAssetPath(GetPart(type))));
  const auto start = [](const std::string& path) { return path.empty() ? Load() : Resources::LoadAsync<SceneObject>(path); };
  const WheelPaths wheel = WheelModelPaths();
  const Load rim = start(wheel.rim), tyre = start(wheel.tyre), brake = start(wheel.brake), caliper = start(wheel.caliper);

  for (auto& [type, load] : loads) {
    co_await load;
    AddPendingModel(type, ModelOf(load, GetPartAssetPath(GetPart(type))));
  }
  co_await rim;
  co_await tyre;
  co_await brake;
  co_await caliper;
  const WheelModels models{.rim = ModelOf(rim, wheel.rim),
      .tyre = ModelOf(tyre, wheel.tyre),
      .brake = ModelOf(brake, wheel.brake),
      .caliper = ModelOf(caliper, wheel.caliper)};

  job = nullptr;  // cleared first, so that listeners find the job complete
  FinishApply(models);
}

// Replaces the models of all changed slots, and adapts the car to the new ones.
void VehicleVisuals::FinishApply(const WheelModels& wheelModels) {
  Vehicle& vehicle = *object->Get<Vehicle>();
  PartTypeMask updated = alwaysUpdated;
  if (SlotOf(Type::Car).isDirty) {
    updated.Set(Type::Car);
    updated.Set(Type::Tyre);
  }

  // Replaces the old models.
  StoreAddons();  // otherwise, the add-ons would be destroyed with the old models
  const bool changesWheels = SlotOf(Type::Tyre).isDirty || SlotOf(Type::Rim).isDirty;
  if (changesWheels) DestroyWheels();
  for (Slot& slot : slots) {
    if (!slot.isDirty) continue;
    DestroyModel(slot.active);
    slot.active = std::exchange(slot.pending, nullptr);
    if (slot.active) slot.active->object->SetActive(true);
  }
  if (SlotOf(Type::Car).isDirty) {
    body = SlotOf(Type::Car).active;
    Ref<VehicleWindow> windowMarker = body ? body->object->Get<VehicleWindow>(Scope::Descendants, Inactive::Include) : nullptr;
    window = windowMarker ? windowMarker->object->Transform() : nullptr;
  }
  if (changesWheels) BuildWheels(wheelModels);
  RestoreAddons();

  // Adapts the car to the new models.
  NotifyRebuiltHandlers();
  SetupTransforms();
  if (body) vehicle.ProcessColliders();  // takes the collision meshes out of the model, before the renderers are listed
  vehicle.RefreshMeshRendererList();
  vehicle.ApplyMaterials();

  for (Slot& slot : slots) slot.isDirty = false;
  hasDirtyParts = false;
  VisualChangesApplied(*this, updated);
}

// ---- attachments

static std::string PathOfParent(Ref<SceneObject> part, const SceneObject& root) {
  std::string path;
  for (Ref<SceneObject> ancestor = part->Parent(); ancestor && ancestor.Get() != &root; ancestor = ancestor->Parent())
    path = ancestor->name + (path.empty() ? "" : "/" + path);
  return path;
}

void VehicleVisuals::StoreAddons() {
  addons.clear();
  for (Ref<Component> part : object->All<Component>(Scope::Descendants, Inactive::Include)) {
    if (!dynamic_cast<IVehicleTemplateAddon*>(part.Get())) continue;
    const engine::Transform& transform = *part->object->Transform();
    addons.push_back(
        {part, PathOfParent(part->object, *object), transform.LocalPosition(), transform.LocalScale(), transform.LocalRotation()});
  }
  // Detaches the add-ons only after the loop above, since this changes the objects that the loop visits.
  for (Addon& addon : addons) addon.component->object->SetParent(nullptr);
}

void VehicleVisuals::RestoreAddons() {
  for (Addon& addon : addons) {
    if (!addon.component) continue;
    Ref<SceneObject> parent = addon.path.empty() ? Ref<SceneObject>(object) : object->Child(addon.path);
    if (!parent) {
      addon.component->object->DestroyAtFrameEnd();
      continue;
    }
    addon.component->object->SetParent(parent);
    engine::Transform& transform = *addon.component->object->Transform();
    transform.SetLocalPosition(addon.position);
    transform.SetLocalRotation(addon.rotation);
    transform.SetLocalScale(addon.scale);
  }
  addons.clear();
}

// Notifies the handlers on the nearest object that has any.
void VehicleVisuals::NotifyRebuiltHandlers() {
  for (Ref<SceneObject> ancestor = object; ancestor; ancestor = ancestor->Parent()) {
    bool isHandled = false;
    for (Ref<Component> part : ancestor->All<Component>())
      if (auto* handler = dynamic_cast<IVehicleRebuiltHandler*>(part.Get())) {
        handler->OnVehicleRebuilt(*object->Get<Vehicle>());
        isHandled = true;
      }
    if (isHandled) return;
  }
}

}  // namespace KovraEngine::Vehicles
