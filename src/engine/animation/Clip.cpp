#include "engine/animation/Clip.h"
#include <optional>
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/interface/Action.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/RectTransform.h"

namespace engine {

using Property = ClipPose::Property;

constexpr std::pair<std::string_view, Property> propertyNames[] = {
    {"x", Property::X},
    {"y", Property::Y},
    {"z", Property::Z},
    {"turnX", Property::AngleX},
    {"turnY", Property::AngleY},
    {"angle", Property::AngleZ},
    {"scale", Property::Scale},
    {"scaleX", Property::ScaleX},
    {"scaleY", Property::ScaleY},
    {"alpha", Property::Alpha},
    {"active", Property::Active},
};

static Property FindProperty(std::string_view name) {
  const auto found = std::ranges::find(propertyNames, name, [](const auto& known) { return known.first; });
  return found == std::end(propertyNames) ? Property::Field : found->second;
}

// These two return the axis of a position or of an angle, from 0 to 2, and nothing for other properties.
static std::optional<int> PositionAxis(Property p) {
  if (p > Property::Z) return std::nullopt;
  return int(p);
}
static std::optional<int> AngleAxis(Property p) {
  if (p < Property::AngleX || p > Property::AngleZ) return std::nullopt;
  return int(p) - int(Property::AngleX);
}
static bool IsScale(Property p) { return p == Property::Scale || p == Property::ScaleX || p == Property::ScaleY; }

// Returns the component's field with this name, or null if no float field has this name. The component lists its fields again at
// each call, since fields within lists may have moved in memory.
static float* FindField(Component& component, std::string_view name) {
  Declaration declaration;
  component.Declare(declaration);
  for (auto& field : declaration.fields)
    if (field.name == name) return field.type->type == typeid(float) ? static_cast<float*>(field.field) : nullptr;
  return nullptr;
}

static Ref<Component> FindComponent(const SceneObject& object, std::string_view className) {
  for (auto& component : object.Components())
    if (ClassName(typeid(*component)) == className) return component.get();
  return nullptr;
}

// path: below the root, or else the name of any descendant
static Ref<SceneObject> FindObject(SceneObject& root, const std::string& path) {
  if (path.empty()) return &root;
  if (SceneObject* child = root.Child(path).Get()) return child;
  return root.FindDescendant(path);
}

ClipPose::ClipPose(const AnimationClip& clip, SceneObject& root) : shape(Canvas::shape) {
  for (auto& track : clip.tracks) {
    Target target{.track = &track, .object = FindObject(root, track.path)};
    if (!target.object) {
      LogWarning("the clip " + clip.name + " animates \"" + track.path + "\", which doesn't exist", &root);
      continue;
    }

    target.property = FindProperty(track.property);
    if (target.property == Property::Field) {
      const std::string_view componentAndField = track.property;  // "Component.field"
      const size_t dot = std::min(componentAndField.find('.'), componentAndField.size());
      target.component = FindComponent(*target.object, componentAndField.substr(0, dot));
      target.fieldName = componentAndField.substr(std::min(dot + 1, componentAndField.size()));
      if (!target.component || !FindField(*target.component, target.fieldName)) {
        LogWarning("the clip " + clip.name + " animates " + track.property + ", which isn't a float field", target.object.Get());
        continue;
      }
    }

    target.restScale = target.object->Transform()->LocalScale();
    target.restValue = Read(target);
    target.appliedValue = target.restValue;
    targets.push_back(target);
  }
}

static float ReadAlpha(SceneObject& object) {
  if (Ref<CanvasGroup> group = object.Get<CanvasGroup>()) return group->Alpha();
  if (Ref<Graphic> graphic = object.Get<Graphic>()) return graphic->Alpha();
  return 1;
}

float ClipPose::Read(const Target& t) const {
  const Transform& transform = *t.object->Transform();
  if (const std::optional<int> axis = PositionAxis(t.property)) {
    // Positions of rectangles are relative to their anchors, which may move meanwhile.
    const auto* rect = dynamic_cast<const RectTransform*>(&transform);
    return rect && *axis < 2 ? rect->AnchoredPosition()[*axis] : transform.LocalPosition()[*axis];
  }
  if (const std::optional<int> axis = AngleAxis(t.property)) return transform.LocalEulerAngles()[*axis];
  if (t.property == Property::Scale) return 1;  // the scale is a factor of restScale
  if (t.property == Property::ScaleX) return transform.LocalScale().x;
  if (t.property == Property::ScaleY) return transform.LocalScale().y;
  if (t.property == Property::Alpha) return ReadAlpha(*t.object);
  if (t.property == Property::Active) return t.object->IsSwitchedOn();
  const float* field = t.component ? FindField(*t.component, t.fieldName) : nullptr;
  return field ? *field : 0;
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
  const bool isTurnedOver = axis == 0 && std::cos(previous * Deg2Rad) < 0;
  if (isTurnedOver) angles += Vector3(0, 180, 180);
  angles[axis] = value;
  transform.SetLocalEulerAngles(angles);
}

void ClipPose::Write(Target& t, float value) {
  const float previous = std::exchange(t.appliedValue, value);
  Transform& transform = *t.object->Transform();
  if (const std::optional<int> positionAxis = PositionAxis(t.property)) WritePosition(transform, *positionAxis, value);
  else if (const std::optional<int> angleAxis = AngleAxis(t.property)) WriteAngle(transform, *angleAxis, value, previous);
  else if (t.property == Property::Scale) {
    transform.SetLocalScale(t.restScale * value);
  } else if (t.property == Property::ScaleX || t.property == Property::ScaleY) {
    Vector3 scale = transform.LocalScale();
    (t.property == Property::ScaleX ? scale.x : scale.y) = value;
    transform.SetLocalScale(scale);
  } else if (t.property == Property::Alpha) {
    if (Ref<CanvasGroup> group = t.object->Get<CanvasGroup>()) group->SetAlpha(value);
    else if (Ref<Graphic> graphic = t.object->Get<Graphic>()) graphic->SetAlpha(value);
  } else if (t.property == Property::Active) {
    t.object->SetActive(value > .5f);
  } else if (float* field = t.component ? FindField(*t.component, t.fieldName) : nullptr) {
    *field = value;
    t.component->AtLoaded();  // lets the component react to the new value
  }
}

void ClipPose::AdaptToScreenShape() {
  if (shape == Canvas::shape) return;
  shape = Canvas::shape;
  for (auto& t : targets) {
    const bool isRectPosition = t.object && (t.property == Property::X || t.property == Property::Y) &&
        dynamic_cast<RectTransform*>(t.object->Transform().Get());
    if (isRectPosition && Read(t) != t.appliedValue) t.restValue = Read(t);
  }
}

// Positions and angles are added to the rest pose, scales multiply it, and other values replace it.
static float Combine(Property property, float restValue, float value) {
  if (PositionAxis(property) || AngleAxis(property)) return restValue + value;
  return IsScale(property) ? restValue * value : value;
}

void ClipPose::Apply(float time, float weight) {
  AdaptToScreenShape();
  for (auto& t : targets) {
    if (!t.object) continue;
    const float animated = Combine(t.property, t.restValue, t.track->curve.Evaluate(time));
    Write(t, weight >= 1 ? animated : LerpUnclamped(t.restValue, animated, weight));
  }
}
void ClipPose::ApplyRestPose() {
  AdaptToScreenShape();
  for (auto& t : targets)
    if (t.object) Write(t, t.restValue);
}

// ---- events

bool CallByName(SceneObject& object, std::string_view call) {
  const auto [name, argument] = SplitCall(call);
  for (auto& component : object.All<Component>())
    if (const auto operation = FindOperation(*component, name)) {
      CallOperation(component, *operation, argument);
      return true;
    }
  return false;
}

void CallEvents(const AnimationClip& clip, SceneObject& root, ClipPart part) {
  Ref<SceneObject> rootRef = &root;
  for (auto& event : clip.events) {
    if (!rootRef) return;  // destroyed by an event
    const bool isAfterStart = event.time > part.from || (part.includesStart && event.time == part.from);
    const bool isInPart = isAfterStart && event.time <= part.to;
    if (isInPart && !CallByName(root, event.call))
      LogWarning("no component handles the event \"" + event.call + "\" of the clip " + clip.name, &root);
  }
}

}  // namespace engine
