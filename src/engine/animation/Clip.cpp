#include "engine/animation/Clip.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Living.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/RectTransform.h"

namespace engine {

REGISTER(ClipPlayer);

namespace {

enum Kind { X, Y, Z, TurnX, TurnY, InPlane, Scale, ScaleX, ScaleY, Alpha, Active, Field };
constexpr std::pair<std::string_view, Kind> names[] = {{"x", X}, {"y", Y}, {"z", Z}, {"turnX", TurnX}, {"turnY", TurnY},
    {"angle", InPlane}, {"scale", Scale}, {"scaleX", ScaleX}, {"scaleY", ScaleY}, {"alpha", Alpha}, {"active", Active}};

const Declaration::Entry* FindField(Declaration& declaration, std::string_view name) {
  for (auto& field : declaration.fields)
    if (field.name == name) return &field;
  return nullptr;
}

}  // namespace

ClipPose::ClipPose(const AnimationClip& clip, SceneObject& root) : shape(Canvas::shape) {
  for (auto& track : clip.tracks) {
    Target target{&track, track.path.empty() ? &root : root.Child(track.path).Get(), nullptr};
    if (!target.object && !track.path.empty()) target.object = root.Nearest(track.path);
    if (!target.object) {
      LogWarning("the clip " + clip.name + " moves \"" + track.path + "\", which isn't there", &root);
      continue;
    }
    target.kind = Field;
    for (auto& [name, kind] : names)
      if (name == track.property) target.kind = kind;
    if (target.kind == Field) {
      const size_t point = track.property.find('.');
      for (auto& part : target.object->Components())
        if (point != track.property.npos && ClassName(typeid(*part)) == track.property.substr(0, point))
          target.component = part.get();
      if (!target.component) {
        LogWarning("the clip " + clip.name + " changes " + track.property + ", which isn't there", target.object.Get());
        continue;
      }
    }
    target.rest = target.shown = Read(target);
    targets.push_back(target);
  }
}

float ClipPose::Read(const Target& t) const {
  const Transform& at = *t.object->Transform();
  const auto* rect = dynamic_cast<const RectTransform*>(&at);  // relative to its anchors, which may move meanwhile
  if (t.kind <= Y && rect) return rect->AnchoredPosition()[t.kind];
  if (t.kind <= Z) return at.LocalPosition()[t.kind];
  if (t.kind <= InPlane) return at.LocalEulerAngles()[t.kind - TurnX];
  if (t.kind == Scale || t.kind == ScaleX) return at.LocalScale().x;
  if (t.kind == ScaleY) return at.LocalScale().y;
  if (t.kind == Active) return t.object->IsSwitchedOn();
  if (t.kind == Alpha) {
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
  const float last = std::exchange(t.shown, value);
  Transform& at = *t.object->Transform();
  auto* rect = dynamic_cast<RectTransform*>(&at);
  if (t.kind <= Y && rect) {
    Vector2 p = rect->AnchoredPosition();
    p[t.kind] = value;
    rect->SetAnchoredPosition(p);
  } else if (t.kind <= Z) {
    Vector3 p = at.LocalPosition();
    p[t.kind] = value;
    at.SetLocalPosition(p);
  } else if (t.kind <= InPlane) {
    Vector3 angles = at.LocalEulerAngles();
    // An angle beyond 90 degrees about x reads back as a smaller one, with y and z turned by 180. Without this correction the
    // object would flip back and forth in each frame.
    if (t.kind == TurnX && std::cos(last * Deg2Rad) < 0) angles += Vector3(0, 180, 180);
    angles[t.kind - TurnX] = value;
    at.SetLocalEulerAngles(angles);
  } else if (t.kind <= ScaleY) {
    Vector3 scale = at.LocalScale();
    if (t.kind != ScaleY) scale.x = value;
    if (t.kind != ScaleX) scale.y = value;
    if (t.kind == Scale) scale.z = value;
    at.SetLocalScale(scale);
  } else if (t.kind == Active) {
    t.object->SetActive(value > .5f);
  } else if (t.kind == Alpha) {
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
void ClipPose::FollowShape() {
  if (std::exchange(shape, Canvas::shape.value) == Canvas::shape) return;
  for (auto& t : targets)
    if (t.object && t.kind <= Y && dynamic_cast<RectTransform*>(t.object->Transform().Get()) && Read(t) != t.shown)
      t.rest = Read(t);
}

void ClipPose::Show(float time, float weight) {
  FollowShape();
  for (auto& t : targets) {
    if (!t.object) continue;
    const float value = t.track->curve.Evaluate(time);
    const float animated = t.kind <= InPlane ? t.rest + value : t.kind <= ScaleY ? t.rest * value : value;
    Write(t, weight >= 1 ? animated : LerpUnclamped(t.rest, animated, weight));
  }
}
void ClipPose::ShowRest() {
  FollowShape();
  for (auto& t : targets)
    if (t.object) Write(t, t.rest);
}

// ---- events

bool CallByName(SceneObject& object, std::string_view call) {
  const std::string_view name = call.substr(0, call.find('('));
  const std::string argument(name.size() < call.size() ? call.substr(name.size() + 1, call.size() - name.size() - 2) : "");
  for (auto& part : object.All<Component>()) {
    Declaration declaration;
    part->Declare(declaration);
    for (auto& o : declaration.operations) {
      if (o.name != name) continue;
      try {
        if (!o.call(part.Get(), argument)) LogError(std::string(name) + " can't take \"" + argument + "\"", part.Get());
      } catch (...) {
        ReportException(part.Get());
      }
      return true;
    }
  }
  return false;
}

void CallEvents(const AnimationClip& clip, SceneObject& root, float from, float to, bool begins) {
  Ref<SceneObject> alive = &root;
  for (auto& event : clip.events) {
    if (!alive || (begins ? event.time < from : event.time <= from) || event.time > to) continue;
    if (!CallByName(root, event.call)) LogWarning("nobody hears \"" + event.call + "\" of the clip " + clip.name, &root);
  }
}

// ---- player

void AdvanceClipPlayers() {
  for (ClipPlayer* player : std::vector(Living<ClipPlayer>()))
    if (!player->IsGone()) player->Advance(Clock::delta);
}

void ClipPlayer::AtEnable() { Living<ClipPlayer>().push_back(this); }
void ClipPlayer::AtDisable() { std::erase(Living<ClipPlayer>(), this); }

void ClipPlayer::Play() {
  playing = clip;
  begins = true;
}
void ClipPlayer::Stop() {
  playing = false;
  time = 0;
}
void ClipPlayer::Sample() { pose.Show(time); }

void ClipPlayer::Advance(float delta) {
  if (!playing) return;
  float to = time + (unscaled ? Clock::realDelta : delta) * speed;
  CallEvents(*clip, *object, time, to, std::exchange(begins, false));
  if (!playing) return;
  if (to >= clip->length && clip->loops && clip->length > 0) {
    to = std::fmod(to, clip->length);
    CallEvents(*clip, *object, 0, to, true);
  }
  time = std::min(to, clip->length);
  if (to >= clip->length) playing = false;
  Sample();
}

}  // namespace engine
