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
  SceneObjectExtensions::Traverse(object, [this](Ref<SceneObject> part) { PrepareEffects(part); });
  SceneObjectExtensions::Traverse(object, [this](Ref<SceneObject> part) { CollectComponents(part); });
  FinishStartup();
}
engine::Routine Vehicle::StartupAsync() {
  using Action = std::function<void(Ref<SceneObject>)>;
  BeginStartup();
  const Action prepare = [this](Ref<SceneObject> part) { PrepareEffects(part); };
  co_await SceneObjectExtensions::TraverseAsync(object, startupBudget, prepare);
  const Action collect = [this](Ref<SceneObject> part) { CollectComponents(part); };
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

// Replaces a placeholder in the model by the effect, which is the same for all cars. nameFilter: text that the placeholder's name
// must contain. The traversal has listed the children before, so it doesn't visit the effect.
template <class T> static bool ReplacePlaceholder(SceneObject& part, const std::string& path, const char* nameFilter = "") {
  if (!part.Get<T>() || part.name.find(nameFilter) == std::string::npos) return false;
  Ref<T> effectTemplate = engine::Resources::Load<T>(path);
  if (!effectTemplate) {
    engine::LogError("a car's effect is missing: " + path);
    return false;
  }
  Ref<SceneObject> effect = effectTemplate->object->Copy(part.Parent());
  const engine::Transform& from = *part.Transform();
  engine::Transform& to = *effect->Transform();
  to.SetLocalPosition(from.LocalPosition());
  to.SetLocalRotation(from.LocalRotation());
  to.SetLocalScale(from.LocalScale());
  part.Destroy();
  return true;
}

// Returns true for an object whose effect the car doesn't need, because of its purpose or of the graphics quality.
bool Vehicle::IsUnusedEffect(SceneObject& part) {
  if (const Ref<FxLightFlare> flare = part.Get<FxLightFlare>()) {
    if (flare->isGameLight && !IsForRace()) return true;
    if (flare->isFrontLight && !Allows(&DQuality::lensFlares)) return true;
  }
  if (part.Get<FxJetstreamMeta>() && !IsForRace()) return true;  // the car's outline for jet streams
  if (part.Get<FxSmokeTyre>() && !(IsForRace() && Allows(&DQuality::smoke))) return true;
  return part.Get<FxSpark>() && !(IsForRace() && Allows(&DQuality::sparks));
}

void Vehicle::PrepareEffects(Ref<SceneObject> part) {
  if (IsUnusedEffect(*part)) return part->Destroy();
  if (!IsForRace()) return;

  // An object is a placeholder for one effect at most. ReplacePlaceholder destroys it, so nothing else may be done with it.
  if (ReplacePlaceholder<FxSpark>(*part, "fx_sparks", "sparks")) return;  // other objects with this component aren't placeholders
  if (ReplacePlaceholder<FxLandingSpark>(*part, "fx_landingSparks")) return;
  if (ReplacePlaceholder<FxCrashingSpark>(*part, "fx_crashingSparks")) return;
  if (ReplacePlaceholder<FxDamageSmoke>(*part, "fx_damageSmoke")) return;
  if (ReplacePlaceholder<FxExhaust>(*part, "fx_exhaust_nitro")) return;
  ReplacePlaceholder<FxSmokeTyre>(*part, "fx_smokeTyre");
}

template <class T> static void SetIfEmpty(Ref<T>& to, SceneObject& part) {
  if (!to) to = part.Get<T>();
}
template <class T> static void Append(std::vector<Ref<T>>& to, SceneObject& part) {
  for (Ref<T> component : part.All<T>()) to.push_back(component);
}

// A car has one effect of the types that SetIfEmpty stores, and several of those that Append collects.
void Vehicle::CollectComponents(Ref<SceneObject> part) {
  Append(colliders, *part);
  Append(flares, *part);
  if (!IsForRace()) return;
  SetIfEmpty(DamageSmoke, *part);
  SetIfEmpty(SparkPoint, *part);
  SetIfEmpty(SparkRear, *part);
  SetIfEmpty(SparkFront, *part);
  if (part->Get<FxJetstreamMeta>()) {  // only the first outline is used
    if (JetstreamMetaObject && JetstreamMetaObject != part) return part->Destroy();
    JetstreamMetaObject = part;
    part->SetActive(false);
  }
  Append(ExhaustFx, *part);
  Append(TyreFx, *part);
  for (Ref<Component> effect : part->All<Component>())
    if (dynamic_cast<IFxCar*>(effect.Get())) crashEffects.push_back(effect);  // these react to crashes
}

void Vehicle::FinishStartup() {
  TransformBody = Visuals()->BodyTransform();
  TransformCollider = Visuals()->ColliderTransform();
  SetupLights();
  for (Ref<FxExhaust> exhaust : ExhaustFx)
    exhaust->SetNitroAngleOffset(*CarData, exhaust->object->Transform()->LocalPosition().x < 0);
  for (Ref<FxSmokeTyre> smoke : TyreFx) {
    const auto wheel =
        std::ranges::find(WheelTransforms, GetClosestWheelTransformToPosition(smoke->object->Transform()->Position()));
    if (wheel != WheelTransforms.end()) smoke->WheelIndex = int(wheel - WheelTransforms.begin());
  }
  SetupColliders();
  SetupGlass();
  // The car's own parts don't collide with each other.
  for (size_t i = 0; i < colliders.size(); ++i)
    for (size_t k = 0; k < i; ++k) engine::Physics::IgnoreCollision(colliders[i], colliders[k]);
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
