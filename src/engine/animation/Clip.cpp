/*
 * Plays an animation clip on a tree of scene objects. Building a ClipPose resolves the tracks to
 * targets once and records the value that each has at that moment; Apply then combines this
 * recorded value, not the object's current one, with the curve, so that repeated calls don't add
 * up. Every write also remembers its value, which later serves to detect rectangles that something
 * else has moved and to keep angles steady. Events take a separate path: CallEvents selects those
 * within a span of time and calls them by name on the root's components.
 */
#include "engine/animation/Clip.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/interface/Action.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/RectTransform.h"

namespace engine {

// ---- what a clip animates

ClipPose::Property ClipPose::FindProperty(std::string_view name) {
  static constexpr std::pair<std::string_view, Property> properties[] = {
      {"x", {Kind::Position, 0}},
      {"y", {Kind::Position, 1}},
      {"z", {Kind::Position, 2}},
      {"turnX", {Kind::Angle, 0}},
      {"turnY", {Kind::Angle, 1}},
      {"angle", {Kind::Angle, 2}},
      {"scale", {Kind::Scale}},
      {"scaleX", {Kind::ScaleOfAxis, 0}},
      {"scaleY", {Kind::ScaleOfAxis, 1}},
      {"alpha", {Kind::Alpha}},
      {"active", {Kind::Active}},
  };
  for (const auto& [known, property] : properties)
    if (known == name) return property;
  // A misspelled name ends up here too. The constructor then finds no such field, logs a warning
  // and drops the track.
  return {Kind::Field};
}

// Returns the component's field with this name. Null if no float field has this name, or if the component was destroyed. The
// component lists its fields again at each call, since fields within lists may have moved in memory.
static float* FindField(Ref<Component> component, std::string_view name) {
  if (!component) return nullptr;
  Declaration declaration;
  component->Declare(declaration);
  for (const auto& field : declaration.fields)
    if (field.name == name) return field.type->type == typeid(float) ? static_cast<float*>(field.field) : nullptr;
  return nullptr;
}

static Ref<Component> FindComponent(const SceneObject& object, std::string_view className) {
  for (const auto& component : object.Components())
    if (ClassName(typeid(*component)) == className) return component.get();
  return nullptr;
}

// path: below the root, or else the name of any descendant
static Ref<SceneObject> FindObject(SceneObject& root, const std::string& path) {
  if (path.empty()) return &root;
  // A child found by the path wins over a descendant elsewhere that has the same name.
  if (const Ref<SceneObject> child = root.Child(path)) return child;
  return root.FindDescendant(path);
}

// Targets point to the clip's tracks, and their field names are views into the text of these
// tracks. So the clip's tracks must be neither changed nor moved while the pose is in use. Tracks
// without a valid target are logged and left out, and the others still play.
ClipPose::ClipPose(const AnimationClip& clip, SceneObject& root) : shape(Canvas::shape) {
  for (const AnimationClip::Track& track : clip.tracks) {
    Target target{.track = &track, .object = FindObject(root, track.path), .property = FindProperty(track.property)};
    if (!target.object) {
      LogWarning("the clip " + clip.name + " animates \"" + track.path + "\", which doesn't exist", &root);
      continue;
    }

    if (target.property.kind == Kind::Field) {
      const std::string_view componentAndField = track.property;  // "Component.field"
      // "Camera.fieldOfView" has its dot at 6, which gives "Camera" and "fieldOfView". Without a
      // dot, the whole text is taken as the component and the field name stays empty; the limits
      // keep substr from throwing for a start beyond the end.
      const size_t dot = std::min(componentAndField.find('.'), componentAndField.size());
      target.component = FindComponent(*target.object, componentAndField.substr(0, dot));
      target.fieldName = componentAndField.substr(std::min(dot + 1, componentAndField.size()));
      if (!FindField(target.component, target.fieldName)) {
        LogWarning("the clip " + clip.name + " animates " + track.property + ", which isn't a float field", target.object.Get());
        continue;
      }
    }

    target.restScale = target.object->Transform()->LocalScale();
    target.restValue = Read(target);
    // Nothing has been written yet, but AdaptToScreenShape and WriteAngle need a last value to
    // compare with, even before the first Apply.
    target.appliedValue = target.restValue;
    targets.push_back(target);
  }
}

// ---- reading and writing values

// Positions of rectangles are relative to their anchors, which may move meanwhile.
static float ReadPosition(const Transform& transform, int axis) {
  // Only x and y have an anchored position. The z of a rectangle goes through the local position,
  // as for any other transform.
  const auto* rect = dynamic_cast<const RectTransform*>(&transform);
  return rect && axis < 2 ? rect->AnchoredPosition()[axis] : transform.LocalPosition()[axis];
}
static void WritePosition(Transform& transform, int axis, float value) {
  auto* rect = dynamic_cast<RectTransform*>(&transform);
  if (rect && axis < 2) {
    Vector2 position = rect->AnchoredPosition();
    position[axis] = value;
    rect->SetAnchoredPosition(position);
  } else {
    Vector3 position = transform.LocalPosition();
    position[axis] = value;
    transform.SetLocalPosition(position);
  }
}

// Sets an object's angle about one axis. previous: the angle that was written last. Angles about x beyond 90 degrees are ambiguous:
// LocalEulerAngles then returns a smaller one, with y and z turned by 180 degrees. This function turns them back, since the object
// would flip back and forth in each frame otherwise.
static void WriteAngle(Transform& transform, int axis, float value, float previous) {
  Vector3 angles = transform.LocalEulerAngles();
  // For example, 100 degrees about x may be read back as (80, 180, 180). The cosine of the
  // previous angle, 100, is negative, so the line below makes this (80, 360, 360), which leaves y
  // and z as they were, and x then gets its new value.
  const bool isTurnedOver = axis == 0 && std::cos(previous * Deg2Rad) < 0;
  if (isTurnedOver) angles += Vector3(0, 180, 180);
  angles[axis] = value;
  transform.SetLocalEulerAngles(angles);
}

static void WriteScale(Transform& transform, int axis, float value) {
  Vector3 scale = transform.LocalScale();
  scale[axis] = value;
  transform.SetLocalScale(scale);
}

// A group takes precedence over a graphic on the same object. WriteAlpha chooses in the same
// order, so that the rest value belongs to what is written. With neither, this returns 1 and
// writing does nothing.
static float ReadAlpha(SceneObject& object) {
  if (const Ref<CanvasGroup> group = object.Get<CanvasGroup>()) return group->Alpha();
  if (const Ref<Graphic> graphic = object.Get<Graphic>()) return graphic->Alpha();
  return 1;
}
static void WriteAlpha(SceneObject& object, float value) {
  if (const Ref<CanvasGroup> group = object.Get<CanvasGroup>()) group->SetAlpha(value);
  else if (const Ref<Graphic> graphic = object.Get<Graphic>()) graphic->SetAlpha(value);
}

float ClipPose::Read(const Target& target) {
  const auto [kind, axis] = target.property;
  const Transform& transform = *target.object->Transform();
  switch (kind) {
    case Kind::Position: return ReadPosition(transform, axis);
    case Kind::Angle: return transform.LocalEulerAngles()[axis];
    case Kind::Scale: return 1;
    case Kind::ScaleOfAxis: return transform.LocalScale()[axis];
    case Kind::Alpha: return ReadAlpha(*target.object);
    case Kind::Active: return target.object->IsSwitchedOn();
    case Kind::Field: break;
  }
  // The component may have been destroyed since the pose was built, hence the check for null.
  const float* field = FindField(target.component, target.fieldName);
  return field ? *field : 0;
}

void ClipPose::Write(Target& target, float value) {
  // The new value is stored for all kinds, while the old one is still needed below to interpret
  // the current angles.
  const float previous = std::exchange(target.appliedValue, value);
  const auto [kind, axis] = target.property;
  Transform& transform = *target.object->Transform();
  switch (kind) {
    case Kind::Position: return WritePosition(transform, axis, value);
    case Kind::Angle: return WriteAngle(transform, axis, value, previous);
    // The value is a factor of the whole rest scale, which keeps its proportions. With a rest
    // scale of 2, a clip value of 1.5 and a weight of 0.5, the factor is 1.25 and the scale
    // becomes 2.5.
    case Kind::Scale: return transform.SetLocalScale(target.restScale * value);
    case Kind::ScaleOfAxis: return WriteScale(transform, axis, value);
    case Kind::Alpha: return WriteAlpha(*target.object, value);
    // A weight blends this value too: if the object was active (1) and the clip says 0, it stays
    // active at a weight of 0.4 (0.6), but not at 0.5 (0.5).
    case Kind::Active: return target.object->SetActive(value > .5f);
    case Kind::Field: break;
  }
  // Looks up the field at each write, since its address may have changed. AtLoaded follows even if
  // the value is the same as before, so it runs at every Apply.
  if (float* field = FindField(target.component, target.fieldName)) {
    *field = value;
    target.component->AtLoaded();  // lets the component react to the new value
  }
}

// ---- the pose

void ClipPose::AdaptToScreenShape() {
  if (shape == Canvas::shape) return;
  shape = Canvas::shape;
  for (Target& target : targets) {
    const bool isPosition = target.property.kind == Kind::Position && target.property.axis < 2;
    if (!isPosition || !target.object || !target.object->Get<RectTransform>()) continue;
    const float position = Read(target);
    // A position that differs from the last written one was set by something else. If the rest was
    // 10 and the clip added 5, 15 was written; if the rectangle is now at 40, then 40 becomes the
    // rest, and the clip continues from there. If it is still at 15, the rest stays 10.
    if (position != target.appliedValue) target.restValue = position;
  }
}

float ClipPose::Combine(Kind kind, float restValue, float clipValue) {
  switch (kind) {
    case Kind::Position:
    case Kind::Angle: return restValue + clipValue;
    case Kind::Scale:
    case Kind::ScaleOfAxis: return restValue * clipValue;
    default: return clipValue;
  }
}

void ClipPose::Apply(float time, float weight) {
  // Has to come before the writes, which would overwrite the new positions of the rectangles.
  AdaptToScreenShape();
  for (Target& target : targets) {
    if (!target.object) continue;
    const float animated = Combine(target.property.kind, target.restValue, target.track->curve.Evaluate(time));
    // A weight of 1 or more gives exactly the clip's pose and never goes beyond it. Below that, a
    // rest of 10 and an animated value of 14 give 12 at a weight of 0.5.
    Write(target, weight >= 1 ? animated : LerpUnclamped(target.restValue, animated, weight));
  }
}

void ClipPose::ApplyRestPose() {
  AdaptToScreenShape();
  for (Target& target : targets)
    if (target.object) Write(target, target.restValue);
}

// ---- events

bool CallByName(SceneObject& object, std::string_view call) {
  const auto [name, argument] = SplitCall(call);
  for (auto& component : object.All<Component>())
    if (const auto operation = FindOperation(*component, name)) {
      // Returns right after the call, so only the first component with this operation gets it, and
      // the loop doesn't go on over components that the call may have changed.
      CallOperation(component, *operation, argument);
      return true;
    }
  return false;
}

void CallEvents(const AnimationClip& clip, SceneObject& root, ClipPart part) {
  // A plain reference can't tell whether the object still exists, but this one becomes null once
  // an event destroys it.
  Ref<SceneObject> rootRef = &root;
  for (auto& event : clip.events) {
    if (!rootRef) return;  // destroyed by an event
    // Consecutive parts share a boundary without calling an event twice: with parts from 0 to 0.1
    // and from 0.1 to 0.2, an event at 0.1 belongs to the first. An event at 0 needs
    // includesStart.
    const bool isAfterStart = event.time > part.from || (part.includesStart && event.time == part.from);
    const bool isInPart = isAfterStart && event.time <= part.to;
    if (isInPart && !CallByName(root, event.call))
      LogWarning("no component handles the event \"" + event.call + "\" of the clip " + clip.name, &root);
  }
}

}  // namespace engine
