#include "engine/interface/RectTransform.h"
#include <charconv>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Fields.h"

namespace engine {

REGISTER(RectTransform);

static bool ReadNumber(std::string_view text, float& number) {
  if (text.starts_with('+')) text.remove_prefix(1);
  return engine::ReadNumber<float>(text, number);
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
static bool ReadLength(std::string_view text, float& fraction, float& units) {
  fraction = units = 0;
  if (const size_t sign = text.find('%'); sign != text.npos) {
    if (!ReadNumber(text.substr(0, sign), fraction)) return false;
    fraction /= 100;
    text.remove_prefix(sign + 1);
    if (text.empty()) return true;
  }
  return ReadNumber(text, units);
}

bool ReadField(Placement& to, std::string_view text, SceneObject&) {
  auto items = SplitItems(text);
  if (items.empty()) return false;
  if (items[0] == "fill") {
    float fractions[4] = {}, insets[4] = {};
    if (items.size() != 1 && items.size() != 5) return false;
    for (size_t i = 1; i < items.size(); ++i)
      if (!ReadLength(items[i], fractions[i - 1], insets[i - 1])) return false;
    Vector2 low(insets[0], insets[3]), high(insets[2], insets[1]);  // distances from the sides: left and bottom, right and top
    to = {{fractions[0], fractions[3]}, {1 - fractions[2], 1 - fractions[1]}, {.5f, .5f}, (low - high) / 2.f, -(low + high)};
    return true;
  }
  auto point = Point::Find(items[0]);
  if (!point || items.size() != 5) return false;
  to = {*point, *point, *point, {0, 0}, {0, 0}};
  if (!ReadNumber(items[1], to.position.x) || !ReadNumber(items[2], to.position.y)) return false;
  for (int axis = 0; axis < 2; ++axis) {
    float fraction = 0;
    if (!ReadLength(items[size_t(3 + axis)], fraction, to.size[axis])) return false;
    if (fraction == 0) continue;
    to.anchorMin[axis] = (*point)[axis] * (1 - fraction);
    to.anchorMax[axis] = to.anchorMin[axis] + fraction;
  }
  return true;
}

// ---- rectangles

RectTransform& RectOf(SceneObject& object) {
  auto* rect = dynamic_cast<RectTransform*>(object.Transform().Get());
  return rect ? *rect : *object.Add<RectTransform>();
}

RectTransform* ShownRect(const SceneObject& object) {
  return object.IsSwitchedOn() ? dynamic_cast<RectTransform*>(object.Transform().Get()) : nullptr;
}

void RectTransform::Declare(Declaration& d) {
  Transform::Declare(d);
  FIELD(place);
}

Ref<RectTransform> RectTransform::ParentRect() const { return dynamic_cast<RectTransform*>(Parent().Get()); }

Vector2 RectTransform::AnchorReference(const RectTransform* parent) const {
  return parent ? parent->Rect().At(place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot) : Vector2(0);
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
  const RectTransform* parent = ParentRect().Get();
  const Vector2 newSize = place.size + (parent ? parent->size * (place.anchorMax - place.anchorMin) : Vector2(0));
  const bool resized = size != newSize;
  size = newSize;
  computedPosition = Vector3(AnchorReference(parent) + place.position, LocalPosition().z);
  if (computedPosition != LocalPosition()) SetLocalPosition(computedPosition);
  else ++changeCount;
  if (lastRect == Rect()) return;
  lastRect = Rect();
  for (auto& child : object->Children())
    if (auto* rect = dynamic_cast<RectTransform*>(child->Transform().Get())) rect->UpdateRect();
  if (!resized) return;
  needsLayout = true;
  isResizePending = !object->IsActive();
  if (!isResizePending) object->NotifyResized();
}

void RectTransform::NotifyPendingResize() {
  if (!isResizePending || !object->IsActive()) return;
  isResizePending = false;
  object->NotifyResized();
}

// If the local position was set directly, or has kept the world position below a new parent, the anchored position follows.
void RectTransform::InvalidateWorldPose() {
  if (LocalPosition() != computedPosition) {
    place.position = Vector2(LocalPosition()) - AnchorReference(ParentRect().Get());
    computedPosition = LocalPosition();
  }
  Transform::InvalidateWorldPose();
  ++changeCount;
}

void RectTransform::PreserveWorldPose(Transform* above) {
  Transform::PreserveWorldPose(above);
  computedPosition = Vector3(NAN);  // differs from every position, so that the anchored position will follow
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
  const Vector2 change = OffsetMin() - to;
  p.size += change;
  p.position -= change * (Vector2(1) - p.pivot);
  SetPlace(p);
}
void RectTransform::SetOffsetMax(Vector2 to) {
  Placement p = place;
  const Vector2 change = to - OffsetMax();
  p.size += change;
  p.position += change * p.pivot;
  SetPlace(p);
}

void RectTransform::SetSize(int axis, float length) {
  Ref<RectTransform> parent = ParentRect();
  Placement p = place;
  p.size[axis] = length - (parent ? parent->size[axis] * (place.anchorMax[axis] - place.anchorMin[axis]) : 0);
  SetPlace(p);
}

void RectTransform::MarkLayout() {
  ++changeCount;
  needsLayout = true;
  for (RectTransform* above = ParentRect().Get(); above && !above->needsLayout; above = above->ParentRect().Get())
    above->needsLayout = true;
}

}  // namespace engine
