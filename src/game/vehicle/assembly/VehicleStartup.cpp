#include "core/extensions/SceneExtensions.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/FxJetstream.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using engine::Scope, engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

// ---- the steps

// Adds or removes effects first, and then collects all components. StartupAsync has the same steps: keep them alike.
void Vehicle::Startup() {
  BeginStartup();
  SceneObjectExtensions::Traverse(object, [this](Ref<SceneObject> node) { PrepareEffects(node); });
  SceneObjectExtensions::Traverse(object, [this](Ref<SceneObject> node) { CollectComponents(node); });
  FinishStartup();
}

engine::Routine Vehicle::StartupAsync() {
  constexpr int budget = 33;  // ms of work per frame
  using Action = std::function<void(Ref<SceneObject>)>;
  BeginStartup();
  const Action prepare = [this](Ref<SceneObject> node) { PrepareEffects(node); };
  co_await SceneObjectExtensions::TraverseAsync(object, budget, prepare);
  const Action collect = [this](Ref<SceneObject> node) { CollectComponents(node); };
  co_await SceneObjectExtensions::TraverseAsync(object, budget, collect);
  FinishStartup();
}

void Vehicle::BeginStartup() {
  colliders.clear();
  ExhaustFx.clear();
  TyreFx.clear();
  flares.clear();
  crashEffects.clear();
}

// ---- effects of the model

// Returns true for an object whose effect the car doesn't need, because of its purpose or of the graphics quality.
bool Vehicle::IsUnusedEffect(SceneObject& node) const {
  const bool hasSmoke = IsForRace() && Allows(&DQuality::smoke);
  const bool hasSparks = IsForRace() && Allows(&DQuality::sparks);
  if (node.Get<FxSmokeTyre>() && !hasSmoke) return true;
  if (node.Get<FxSpark>() && !hasSparks) return true;
  if (node.Get<FxJetstreamMeta>() && !IsForRace()) return true;

  const Ref<FxLightFlare> flare = node.Get<FxLightFlare>();
  if (!flare) return false;
  const bool isUnusedBrakeLight = flare->isGameLight && !IsForRace();
  const bool isUnusedHeadlight = flare->isFrontLight && !Allows(&DQuality::lensFlares);
  return isUnusedBrakeLight || isUnusedHeadlight;
}

// If the object is a placeholder for the effect T, replaces it by the effect, which is the same for all cars, and returns true.
template <class T> static bool ReplacePlaceholder(SceneObject& node, const std::string& path) {
  if (!node.Get<T>()) return false;
  const Ref<T> effectTemplate = engine::Resources::Load<T>(path);
  if (!effectTemplate) {
    engine::LogError("a car's effect is missing: " + path);
    return false;
  }
  // The traversal has already listed the parent's children, so it doesn't visit the new effect.
  const Ref<SceneObject> effect = effectTemplate->object->Copy(node.Parent());
  const engine::Transform& from = *node.Transform();
  engine::Transform& to = *effect->Transform();
  to.SetLocalPosition(from.LocalPosition());
  to.SetLocalRotation(from.LocalRotation());
  to.SetLocalScale(from.LocalScale());
  node.Destroy();
  return true;
}

void Vehicle::PrepareEffects(Ref<SceneObject> node) {
  if (IsUnusedEffect(*node)) return node->Destroy();
  if (!IsForRace()) return;

  // An object is a placeholder for one effect at most. ReplacePlaceholder destroys it, so nothing else may be done with it.
  const bool hasName = node->name.find("sparks") != std::string::npos;  // other objects may have sparks of their own
  if (hasName && ReplacePlaceholder<FxSpark>(*node, "fx_sparks")) return;
  if (ReplacePlaceholder<FxLandingSpark>(*node, "fx_landingSparks")) return;
  if (ReplacePlaceholder<FxCrashingSpark>(*node, "fx_crashingSparks")) return;
  if (ReplacePlaceholder<FxDamageSmoke>(*node, "fx_damageSmoke")) return;
  if (ReplacePlaceholder<FxExhaust>(*node, "fx_exhaust_nitro")) return;
  ReplacePlaceholder<FxSmokeTyre>(*node, "fx_smokeTyre");
}

// ---- collecting

// For components that a car has only once
template <class T> static void SetIfEmpty(Ref<T>& to, SceneObject& node) {
  if (!to) to = node.Get<T>();
}
// For components of which a car can have several
template <class T> static void Append(std::vector<Ref<T>>& to, SceneObject& node) {
  for (Ref<T> component : node.All<T>()) to.push_back(component);
}

// Hides the car's first outline for jet streams, and destroys all other outlines.
static void KeepFirstOutline(Ref<SceneObject>& outline, SceneObject& node) {
  if (outline && outline != &node) return node.Destroy();
  outline = &node;
  node.SetActive(false);
}

void Vehicle::CollectComponents(Ref<SceneObject> node) {
  Append(colliders, *node);
  Append(flares, *node);
  if (!IsForRace()) return;
  if (node->Get<FxJetstreamMeta>()) return KeepFirstOutline(JetstreamMetaObject, *node);
  SetIfEmpty(DamageSmoke, *node);
  SetIfEmpty(SparkPoint, *node);
  SetIfEmpty(SparkRear, *node);
  SetIfEmpty(SparkFront, *node);
  Append(ExhaustFx, *node);
  Append(TyreFx, *node);
  Append(crashEffects, *node);
}

// ---- completion

// Tells each tyre's smoke to which wheel it belongs: the nearest one.
static void AssignWheelsToSmoke(const Vehicle& vehicle) {
  const auto& wheels = vehicle.WheelTransforms;
  for (const Ref<FxSmokeTyre>& smoke : vehicle.TyreFx) {
    const Ref<engine::Transform> nearest = vehicle.GetClosestWheelTransformToPosition(engine::PositionOf(*smoke));
    const auto wheel = std::ranges::find(wheels, nearest);
    if (wheel != wheels.end()) smoke->WheelIndex = int(wheel - wheels.begin());
  }
}

static void IgnoreCollisionsAmong(const std::vector<Ref<engine::Collider>>& colliders) {
  for (size_t i = 0; i < colliders.size(); ++i)
    for (size_t k = 0; k < i; ++k) engine::Physics::IgnoreCollision(colliders[i], colliders[k]);
}

void Vehicle::FinishStartup() {
  SetupLights();
  for (Ref<FxExhaust> exhaust : ExhaustFx) {
    const bool isLeft = exhaust->object->Transform()->LocalPosition().x < 0;
    exhaust->SetNitroAngleOffset(*CarData, isLeft);
  }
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
  if (!IsForRace() || !Allows(&DQuality::smashWindowsDoors)) return;
  const Ref<engine::Transform> window = Visuals()->WindowTransform();
  const Ref<engine::MeshRenderer> pane = window ? window->object->Get<engine::MeshRenderer>() : nullptr;
  const Ref<FxGlassParticles> glassTemplate = pane ? engine::Resources::Load<FxGlassParticles>("fx_glassParticles") : nullptr;
  if (!glassTemplate) return;
  const Ref<FxGlassParticles> glass = glassTemplate->object->Copy(TransformCollider->object)->Get<FxGlassParticles>();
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
