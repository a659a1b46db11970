/*
 * Moves objects by speed times frame time. Mover goes on along a fixed or forward direction, while
 * MoveTowards reads its target's position again each frame, so it also follows a target that
 * moves.
 */
#include "core/motion/Movers.h"
#include "core/Timers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(Mover);
REGISTER(MoveTowards);

void Mover::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(speed);
  FIELD(useForward);
  FIELD(movementAmount);
  FIELD(useLocal);
}

void Mover::EachFrame() {
  engine::Transform& transform = *object->Transform();
  // At speed 10, a frame of 0.02 s gives 0.2, so the default movementAmount shifts x by -0.2.
  // useForward takes precedence over useLocal.
  const float distance = speed * Timers::GameDT();
  if (useForward) transform.SetPosition(transform.Position() + transform.Forward() * distance);
  else if (useLocal) transform.SetLocalPosition(transform.LocalPosition() + movementAmount * distance);
  else transform.SetPosition(transform.Position() + movementAmount * distance);
}

void MoveTowards::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(target1);
  FIELD(speed);
}

void MoveTowards::AtFirstFrame() {
  if (!target1) engine::LogInfo("### MoveTowards component has a null target and will not work - this.name: " + object->name);

  // Excludes the object and its descendants from culling.
  constexpr const char* doNotCull = "DoNotCull";  // the same as TrackPieceCulling::TAG, which belongs to a higher layer
  // An object that already has the tag skips the walk through its descendants.
  if (object->tag == doNotCull) return;
  SceneObjectExtensions::Traverse(object, [](engine::Ref<engine::SceneObject> descendant) { descendant->tag = doNotCull; });
}

void MoveTowards::EachFrame() {
  // The target may be missing or disappear later, so this is tested in each frame.
  if (!target1) return;
  engine::Transform& transform = *object->Transform();
  const float step = speed * engine::Clock::delta;
  transform.SetPosition(engine::MoveTowards(transform.Position(), target1->Position(), step));
}
