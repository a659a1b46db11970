#include "game/race/cinematics/TimelineObjectBind.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cinematics/AnimatedCar.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Transform;

namespace KovraEngine::Timeline {

REGISTER(TimelineObjectBind);

void TimelineObjectBind::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(bind);
  FIELD(mask);
  FIELD(rivalIndex);

  // ---- not used by the game yet
  FIELD(update);
  OPTIONAL(customTarget);
  FIELD(customTag);
  FIELD(childPath);
  FIELD(disableObjects);
}

void TimelineObjectBind::AtEnable() {
  Follow();
  for (auto& standIn : disableObjects)  // not used by the game yet
    if (standIn) standIn->SetActive(false);
}

void TimelineObjectBind::EachFrame() {
  if (update == UpdateMethod::EachFrame) Follow();  // the other update methods aren't used yet
}

void TimelineObjectBind::FindTarget() {
  target = GetBindTarget();
  const Ref<engine::Animator> animator = target ? object->Get<engine::Animator>() : nullptr;
  if (animator) animator->SetEnabled(false);  // the object's own animator would move it away from the target
}

void TimelineObjectBind::Follow() {
  if (!target) FindTarget();
  if (!target) return;  // the car may appear later
  Transform& transform = *object->Transform();
  if (mask & Position) transform.SetPosition(target->Position());
  if (mask & Rotation) transform.SetRotation(target->Rotation());
  if (mask & Scale) transform.SetLocalScale(target->LocalScale());
}

static Ref<engine::SceneObject> FindObject(const TimelineObjectBind& settings) {
  using enum TimelineObjectBind::Binding;
  Ref<DriftCar> car;
  if (settings.bind == PlayerCar) car = GameEngine::PlayerCar();
  if (settings.bind == RivalCar) car = AnimatedCar::RivalAt(settings.rivalIndex);
  if (car) return car->object;

  // Not used by the game yet:
  if (settings.bind == Custom && settings.customTarget) return settings.customTarget->object;
  if (settings.bind == Tag && !settings.customTag.empty()) return engine::SceneObject::FindWithTag(settings.customTag);
  return nullptr;
}

Ref<Transform> TimelineObjectBind::GetBindTarget() const {
  const Ref<engine::SceneObject> found = FindObject(*this);
  if (!found) return nullptr;
  // If childPath is empty or not found, the object itself is followed.
  const Ref<engine::SceneObject> child = childPath.empty() ? nullptr : found->Child(childPath);
  return child ? child->Transform() : found->Transform();
}

// ---- not used by the game yet

bool TimelineObjectBind::TryGetTarget(Ref<Transform>& found) {
  if (!target) FindTarget();
  found = target;
  return bool(target);
}

void TimelineObjectBind::AfterFrame() {
  if (update == UpdateMethod::AfterFrame) Follow();
}

void TimelineObjectBind::EachStep() {
  if (update == UpdateMethod::EachStep) Follow();
}

void TimelineObjectBind::UnBind() {
  target = nullptr;
  SetEnabled(false);
}

void TimelineObjectBind::ReBind() {
  target = nullptr;
  SetEnabled(true);
  Follow();
}

}  // namespace KovraEngine::Timeline
