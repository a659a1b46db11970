#include "engine/animation/Clip.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/RectTransform.h"

namespace engine {

namespace {

// The order matters: comparisons such as `property <= AngleZ` select all positions and angles.
enum Property { X, Y, Z, AngleX, AngleY, AngleZ, Scale, ScaleX, ScaleY, Alpha, Active, Field };
constexpr std::pair<std::string_view, Property> propertyNames[] = {{"x", X}, {"y", Y}, {"z", Z}, {"turnX", AngleX},
    {"turnY", AngleY}, {"angle", AngleZ}, {"scale", Scale}, {"scaleX", ScaleX}, {"scaleY", ScaleY}, {"alpha", Alpha},
    {"active", Active}};

const Declaration::Entry* FindField(Declaration& declaration, std::string_view name) {
  for (auto& field : declaration.fields)
    if (field.name == name) return &field;
  return nullptr;
}

}  // namespace

ClipPose::ClipPose(const AnimationClip& clip, SceneObject& root) : shape(Canvas::shape) {
  for (auto& track : clip.tracks) {
    Target target{&track, track.path.empty() ? &root : root.Child(track.path).Get(), nullptr};
    if (!target.object && !track.path.empty()) target.object = root.FindDescendant(track.path);
    if (!target.object) {
      LogWarning("the clip " + clip.name + " animates \"" + track.path + "\", which doesn't exist", &root);
      continue;
    }
    target.property = Field;
    for (auto& [name, property] : propertyNames)
      if (name == track.property) target.property = property;
    if (target.property == Field) {
      const size_t point = track.property.find('.');
      for (auto& component : target.object->Components())
        if (point != track.property.npos && ClassName(typeid(*component)) == track.property.substr(0, point))
          target.component = component.get();
      if (!target.component) {
        LogWarning("the clip " + clip.name + " animates " + track.property + ", which doesn't exist", target.object.Get());
        continue;
      }
    }
    target.restValue = Read(target);
    target.appliedValue = target.restValue;
    targets.push_back(target);
  }
}

float ClipPose::Read(const Target& t) const {
  const Transform& transform = *t.object->Transform();
  const auto* rect = dynamic_cast<const RectTransform*>(&transform);  // relative to its anchors, which may move meanwhile
  if (t.property <= Y && rect) return rect->AnchoredPosition()[t.property];
  if (t.property <= Z) return transform.LocalPosition()[t.property];
  if (t.property <= AngleZ) return transform.LocalEulerAngles()[t.property - AngleX];
  if (t.property == Scale || t.property == ScaleX) return transform.LocalScale().x;
  if (t.property == ScaleY) return transform.LocalScale().y;
  if (t.property == Active) return t.object->IsSwitchedOn();
  if (t.property == Alpha) {
    if (Ref<CanvasGroup> group = t.object->Get<CanvasGroup>()) return group->Alpha();
    if (Ref<Graphic> graphic = t.object->Get<Graphic>()) return graphic->Alpha();
    return 1;
  }
  Declaration declaration;
  t.component->Declare(declaration);
  auto* field = FindField(declaration, std::string_view(t.track->property).substr(t.track->property.find('.') + 1));
  return field && field->type->type == typeid(float) ? *static_cast<float*>(field->field) : 0;
}

void ClipPose::Write(Target& t, float value) {
  const float previous = std::exchange(t.appliedValue, value);
  Transform& transform = *t.object->Transform();
  auto* rect = dynamic_cast<RectTransform*>(&transform);
  if (t.property <= Y && rect) {
    Vector2 p = rect->AnchoredPosition();
    p[t.property] = value;
    rect->SetAnchoredPosition(p);
  } else if (t.property <= Z) {
    Vector3 p = transform.LocalPosition();
    p[t.property] = value;
    transform.SetLocalPosition(p);
  } else if (t.property <= AngleZ) {
    Vector3 angles = transform.LocalEulerAngles();
    // An angle beyond 90 degrees about x reads back as a smaller one, with y and z turned by 180. Without this correction the
    // object would flip back and forth in each frame.
    if (t.property == AngleX && std::cos(previous * Deg2Rad) < 0) angles += Vector3(0, 180, 180);
    angles[t.property - AngleX] = value;
    transform.SetLocalEulerAngles(angles);
  } else if (t.property <= ScaleY) {
    Vector3 scale = transform.LocalScale();
    if (t.property != ScaleY) scale.x = value;
    if (t.property != ScaleX) scale.y = value;
    if (t.property == Scale) scale.z = value;
    transform.SetLocalScale(scale);
  } else if (t.property == Active) {
    t.object->SetActive(value > .5f);
  } else if (t.property == Alpha) {
    if (Ref<CanvasGroup> group = t.object->Get<CanvasGroup>()) group->SetAlpha(value);
    else if (Ref<Graphic> graphic = t.object->Get<Graphic>()) graphic->SetAlpha(value);
  } else {
    Declaration declaration;
    t.component->Declare(declaration);
    auto* field = FindField(declaration, std::string_view(t.track->property).substr(t.track->property.find('.') + 1));
    if (!field) return;
    field->type->read(field->field, std::to_string(value), *t.object);
    t.component->AtLoaded();
  }
}

// If a new screen shape has moved a rectangle, its new position becomes the rest position.
void ClipPose::AdaptToScreenShape() {
  if (shape == Canvas::shape) return;
  shape = Canvas::shape;
  for (auto& t : targets)
    if (t.object && t.property <= Y && dynamic_cast<RectTransform*>(t.object->Transform().Get()) && Read(t) != t.appliedValue)
      t.restValue = Read(t);
}

// Positions and angles are added to the rest pose, scales multiply it, and other values replace it.
static float Combine(int property, float restValue, float value) {
  if (property <= AngleZ) return restValue + value;
  return property <= ScaleY ? restValue * value : value;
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
  const std::string_view name = call.substr(0, call.find('('));
  const std::string argument(name.size() < call.size() ? call.substr(name.size() + 1, call.size() - name.size() - 2) : "");
  for (auto& component : object.All<Component>()) {
    Declaration declaration;
    component->Declare(declaration);
    for (auto& operation : declaration.operations) {
      if (operation.name != name) continue;
      try {
        if (!operation.call(component.Get(), argument))
          LogError(std::string(name) + " doesn't accept the argument \"" + argument + "\"", component.Get());
      } catch (...) {
        ReportException(component.Get());
      }
      return true;
    }
  }
  return false;
}

void CallEvents(const AnimationClip& clip, SceneObject& root, ClipPart part) {
  Ref<SceneObject> rootRef = &root;
  for (auto& event : clip.events) {
    const bool isAfterStart = event.time > part.from || (part.includesStart && event.time == part.from);
    if (!rootRef || !isAfterStart || event.time > part.to) continue;
    if (!CallByName(root, event.call))
      LogWarning("no component handles the event \"" + event.call + "\" of the clip " + clip.name, &root);
  }
}

}  // namespace engine
