#include "engine/interface/RectTransform.h"
#include <charconv>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Fields.h"
#include "engine/interface/Sprites.h"

namespace engine {

REGISTER(RectTransform);

static bool ReadNumber(std::string_view text, float& number) {
  if (text.starts_with('+')) text.remove_prefix(1);
  return engine::ReadNumber<float>(text, number);
}

// ---- fields

std::optional<Point> Point::Find(std::string_view name) {
  Point point(.5f, .5f);
  while (!name.empty()) {
    std::string_view word = name.substr(0, name.find('-'));
    if (word == "left") point.x = 0;
    else if (word == "right") point.x = 1;
    else if (word == "top") point.y = 1;
    else if (word == "bottom") point.y = 0;
    else if (word != "center") return {};
    name.remove_prefix(std::min(name.size(), word.size() + 1));
  }
  return point;
}

bool ReadField(Point& to, std::string_view text, SceneObject&) {
  auto point = Point::Find(text);
  return point && (to = *point, true);
}

bool ReadField(SpriteName& to, std::string_view text, SceneObject&) {
  to = std::string(text);
  return to.empty() || Sprites::Find(to);
}

// ---- placement

void Placement::Declare(Declaration& d) {
  FIELD(anchorMin);
  FIELD(anchorMax);
  FIELD(pivot);
  FIELD(position);
  FIELD(size);
}

// "50%-16": a share of the parent's length, and units.
static bool ReadLength(std::string_view text, float& share, float& units) {
  share = units = 0;
  if (const size_t sign = text.find('%'); sign != text.npos) {
    if (!ReadNumber(text.substr(0, sign), share)) return false;
    share /= 100;
    text.remove_prefix(sign + 1);
    if (text.empty()) return true;
  }
  return ReadNumber(text, units);
}

bool ReadField(Placement& to, std::string_view text, SceneObject&) {
  auto items = Items(text);
  if (items.empty()) return false;
  if (items[0] == "fill") {
    float share[4] = {}, inset[4] = {};
    if (items.size() != 1 && items.size() != 5) return false;
    for (size_t i = 1; i < items.size(); ++i)
      if (!ReadLength(items[i], share[i - 1], inset[i - 1])) return false;
    Vector2 low(inset[0], inset[3]), high(inset[2], inset[1]);
    to = {{share[0], share[3]}, {1 - share[2], 1 - share[1]}, {.5f, .5f}, (low - high) / 2.f, -(low + high)};
    return true;
  }
  auto point = Point::Find(items[0]);
  if (!point || items.size() != 5) return false;
  to = {*point, *point, *point, {0, 0}, {0, 0}};
  if (!ReadNumber(items[1], to.position.x) || !ReadNumber(items[2], to.position.y)) return false;
  for (int axis = 0; axis < 2; ++axis) {
    float share = 0;
    if (!ReadLength(items[size_t(3 + axis)], share, to.size[axis])) return false;
    if (share == 0) continue;
    to.anchorMin[axis] = (*point)[axis] * (1 - share);
    to.anchorMax[axis] = to.anchorMin[axis] + share;
  }
  return true;
}

// ---- rectangles

RectTransform& RectOf(SceneObject& object) {
  auto* rect = dynamic_cast<RectTransform*>(object.Transform().Get());
  return rect ? *rect : *object.Add<RectTransform>();
}

void RectTransform::Declare(Declaration& d) {
  Transform::Declare(d);
  FIELD(place);
}

Ref<RectTransform> RectTransform::Above() const { return dynamic_cast<RectTransform*>(Parent().Get()); }

Vector2 RectTransform::Reference(const RectTransform* above) const {
  return above ? above->Rect().At(place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot) : Vector2(0);
}

void RectTransform::SetPlace(const Placement& to) {
  if (place == to) return;
  const bool resized = place.size != to.size || place.anchorMin != to.anchorMin || place.anchorMax != to.anchorMax;
  place = to;
  UpdateRect();
  if (resized) MarkLayout();
}

// Updates size and position. The children are anchored to the edges, so they are updated, too.
void RectTransform::UpdateRect() {
  const RectTransform* above = Above().Get();
  const Vector2 now = place.size + (above ? above->size * (place.anchorMax - place.anchorMin) : Vector2(0));
  const bool resized = std::exchange(size, now) != now;
  computedPosition = Vector3(Reference(above) + place.position, LocalPosition().z);
  if (computedPosition != LocalPosition()) SetLocalPosition(computedPosition);
  else ++changes;
  if (std::exchange(box, Rect()) == Rect()) return;
  for (auto& child : object->Children())
    if (auto* rect = dynamic_cast<RectTransform*>(child->Transform().Get())) rect->UpdateRect();
  if (!resized) return;
  layoutDue = true;
  if (!(isResizePending = !object->IsActive())) object->TellResized();
}

void RectTransform::TellPendingResize() {
  if (isResizePending && object->IsActive() && std::exchange(isResizePending, false)) object->TellResized();
}

// If the local position was set directly, or has kept the world position below a new parent, the anchored position follows.
void RectTransform::Changed() {
  if (LocalPosition() != computedPosition) {
    place.position = Vector2(LocalPosition()) - Reference(Above().Get());
    computedPosition = LocalPosition();
  }
  Transform::Changed();
  ++changes;
}

void RectTransform::MoveBelow(Transform* above) {
  Transform::MoveBelow(above);
  computedPosition = Vector3(NAN);
}

void RectTransform::AtLoaded() {
  computedPosition = LocalPosition();
  Transform::AtLoaded();
  UpdateRect();
  MarkLayout();
}

Vector2 RectTransform::OffsetMin() const { return place.position - place.size * place.pivot; }
Vector2 RectTransform::OffsetMax() const { return place.position + place.size * (Vector2(1) - place.pivot); }
void RectTransform::SetOffsetMin(Vector2 to) {
  Placement p = place;
  const Vector2 moved = OffsetMin() - to;
  p.size += moved;
  p.position -= moved * (Vector2(1) - p.pivot);
  SetPlace(p);
}
void RectTransform::SetOffsetMax(Vector2 to) {
  Placement p = place;
  const Vector2 moved = to - OffsetMax();
  p.size += moved;
  p.position += moved * p.pivot;
  SetPlace(p);
}

void RectTransform::SetSize(int axis, float length) {
  Ref<RectTransform> above = Above();
  Placement p = place;
  p.size[axis] = length - (above ? above->size[axis] * (place.anchorMax[axis] - place.anchorMin[axis]) : 0);
  SetPlace(p);
}

void RectTransform::MarkLayout() {
  ++changes;
  layoutDue = true;
  for (RectTransform* above = Above().Get(); above && !std::exchange(above->layoutDue, true); above = above->Above().Get()) {}
}

}  // namespace engine
