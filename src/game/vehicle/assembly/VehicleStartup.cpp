#include "core/extensions/SceneExtensions.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/FxJetstream.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Scope, engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

static constexpr int startupBudget = 33;  // ms per frame

// Adds or removes effects first, and then collects all components. StartupAsync has the same steps: keep them alike.
void Vehicle::Startup() {
  BeginStartup();
  SceneObjectExtensions::Traverse(object, [this](Ref<SceneObject> node) { PrepareEffects(node); });
  SceneObjectExtensions::Traverse(object, [this](Ref<SceneObject> node) { CollectComponents(node); });
  FinishStartup();
}
engine::Routine Vehicle::StartupAsync() {
  using Action = std::function<void(Ref<SceneObject>)>;
  BeginStartup();
  const Action prepare = [this](Ref<SceneObject> node) { PrepareEffects(node); };
  co_await SceneObjectExtensions::TraverseAsync(object, startupBudget, prepare);
  const Action collect = [this](Ref<SceneObject> node) { CollectComponents(node); };
  co_await SceneObjectExtensions::TraverseAsync(object, startupBudget, collect);
  FinishStartup();
}

void Vehicle::BeginStartup() {
  colliders.clear();
  ExhaustFx.clear();
  TyreFx.clear();
  flares.clear();
  crashEffects.clear();
}

// If the object is a placeholder for the effect T, replaces it by the effect, which is the same for all cars. Returns false if it
// isn't one. nameFilter: text that the placeholder's name must contain
template <class T> static bool ReplacePlaceholder(SceneObject& node, const std::string& path, const char* nameFilter = "") {
  if (!node.Get<T>() || node.name.find(nameFilter) == std::string::npos) return false;
  Ref<T> effectTemplate = engine::Resources::Load<T>(path);
  if (!effectTemplate) {
    engine::LogError("a car's effect is missing: " + path);
    return false;
  }
  // The traversal has already listed the parent's children, so it doesn't visit the new effect.
  Ref<SceneObject> effect = effectTemplate->object->Copy(node.Parent());
  const engine::Transform& from = *node.Transform();
  engine::Transform& to = *effect->Transform();
  to.SetLocalPosition(from.LocalPosition());
  to.SetLocalRotation(from.LocalRotation());
  to.SetLocalScale(from.LocalScale());
  node.Destroy();
  return true;
}

// Returns true for an object whose effect the car doesn't need, because of its purpose or of the graphics quality.
bool Vehicle::IsUnusedEffect(SceneObject& node) {
  if (const Ref<FxLightFlare> flare = node.Get<FxLightFlare>()) {
    if (flare->isGameLight && !IsForRace()) return true;
    if (flare->isFrontLight && !Allows(&DQuality::lensFlares)) return true;
  }
  if (node.Get<FxJetstreamMeta>() && !IsForRace()) return true;  // the car's outline for jet streams
  if (node.Get<FxSmokeTyre>() && !(IsForRace() && Allows(&DQuality::smoke))) return true;
  return node.Get<FxSpark>() && !(IsForRace() && Allows(&DQuality::sparks));
}

void Vehicle::PrepareEffects(Ref<SceneObject> node) {
  if (IsUnusedEffect(*node)) return node->Destroy();
  if (!IsForRace()) return;

  // An object is a placeholder for one effect at most. ReplacePlaceholder destroys it, so nothing else may be done with it.
  if (ReplacePlaceholder<FxSpark>(*node, "fx_sparks", "sparks")) return;  // other objects with this component aren't placeholders
  if (ReplacePlaceholder<FxLandingSpark>(*node, "fx_landingSparks")) return;
  if (ReplacePlaceholder<FxCrashingSpark>(*node, "fx_crashingSparks")) return;
  if (ReplacePlaceholder<FxDamageSmoke>(*node, "fx_damageSmoke")) return;
  if (ReplacePlaceholder<FxExhaust>(*node, "fx_exhaust_nitro")) return;
  ReplacePlaceholder<FxSmokeTyre>(*node, "fx_smokeTyre");
}

template <class T> static void SetIfEmpty(Ref<T>& to, SceneObject& node) {
  if (!to) to = node.Get<T>();
}
template <class T> static void Append(std::vector<Ref<T>>& to, SceneObject& node) {
  for (Ref<T> component : node.All<T>()) to.push_back(component);
}

// A car has only one outline for jet streams, which is invisible. Destroys further ones.
static void KeepFirstOutline(Ref<SceneObject>& outline, SceneObject& node) {
  if (outline && outline != &node) return node.Destroy();
  outline = &node;
  node.SetActive(false);
}

// SetIfEmpty stores components that a car has only once. Append collects components of which a car can have several.
void Vehicle::CollectComponents(Ref<SceneObject> node) {
  Append(colliders, *node);
  Append(flares, *node);
  if (!IsForRace()) return;
  if (node->Get<FxJetstreamMeta>()) return KeepFirstOutline(JetstreamMetaObject, *node);
  SetIfEmpty<FxDamageSmoke>(DamageSmoke, *node);
  SetIfEmpty<FxSpark>(SparkPoint, *node);
  SetIfEmpty<FxLandingSpark>(SparkRear, *node);
  SetIfEmpty<FxCrashingSpark>(SparkFront, *node);
  Append<FxExhaust>(ExhaustFx, *node);
  Append<FxSmokeTyre>(TyreFx, *node);
  for (Ref<Component> effect : node->All<Component>())
    if (dynamic_cast<IFxCar*>(effect.Get())) crashEffects.push_back(effect);  // effects of this class react to crashes
}

// Tells each tyre's smoke to which wheel it belongs: the nearest one.
static void AssignWheelsToSmoke(const Vehicle& vehicle) {
  const auto& wheels = vehicle.WheelTransforms;
  for (const Ref<FxSmokeTyre>& smoke : vehicle.TyreFx) {
    const auto wheel =
        std::ranges::find(wheels, vehicle.GetClosestWheelTransformToPosition(smoke->object->Transform()->Position()));
    if (wheel != wheels.end()) smoke->WheelIndex = int(wheel - wheels.begin());
  }
}

static void IgnoreCollisionsAmong(const std::vector<Ref<engine::Collider>>& colliders) {
  for (size_t i = 0; i < colliders.size(); ++i)
    for (size_t k = 0; k < i; ++k) engine::Physics::IgnoreCollision(colliders[i], colliders[k]);
}

void Vehicle::FinishStartup() {
  TransformBody = Visuals()->BodyTransform();
  TransformCollider = Visuals()->ColliderTransform();
  SetupLights();
  for (Ref<FxExhaust> exhaust : ExhaustFx)
    exhaust->SetNitroAngleOffset(*CarData, exhaust->object->Transform()->LocalPosition().x < 0);
  AssignWheelsToSmoke(*this);
  SetupColliders();
  SetupGlass();
  IgnoreCollisionsAmong(colliders);
  SetLayer(object->layer);
  ResetCrash();
  SetupWheelsController();
  Visuals()->VisualChangesApplied.Add<&Vehicle::OnVisualsApplied>(this);
  isReady = true;
  SetupCompleted(*this);
}

void Vehicle::SetupGlass() {
  Ref<engine::Transform> window = Visuals()->WindowTransform();
  Ref<engine::MeshRenderer> pane = window ? window->object->Get<engine::MeshRenderer>() : nullptr;
  if (!IsForRace() || !Allows(&DQuality::smashWindowsDoors) || !pane) return;
  Ref<FxGlassParticles> glassTemplate = engine::Resources::Load<FxGlassParticles>("fx_glassParticles");
  if (!glassTemplate) return;
  Ref<FxGlassParticles> glass = glassTemplate->object->Copy(TransformCollider->object)->Get<FxGlassParticles>();
  glass->Setup(*this, pane);
  crashEffects.push_back(glass);
}

void Vehicle::SetupWheelsController() {
  if (WheelTransforms.empty()) return;
  if (m_WheelsControllerOverride) {
    WheelsController = object->Get<CarWheelsController>(Scope::Descendants);
    if (!WheelsController) WheelsController = m_WheelsControllerOverride->object->Copy(object)->Get<CarWheelsController>();
  } else {
    WheelsController = SceneObjectExtensions::GetOrAddComponent<StandardCarWheels>(object);
  }
  WheelsController->Initialize(*this);
}

}  // namespace KovraEngine::Vehicles
