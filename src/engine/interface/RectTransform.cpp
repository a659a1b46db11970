#include "engine/interface/RectTransform.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Fields.h"

namespace engine {

REGISTER(RectTransform);

static bool ReadSignedNumber(std::string_view text, float& number) {  // also "+5"
  if (text.starts_with('+')) text.remove_prefix(1);
  return ReadNumber<float>(text, number);
}

// ---- placement

void Placement::Declare(Declaration& d) {
  FIELD(anchorMin);
  FIELD(anchorMax);
  FIELD(pivot);
  FIELD(position);
  FIELD(size);
}

namespace {
// A length such as "50%-16": a share of the parent's length, and units.
struct Length {
  float fraction = 0;
  float units = 0;
};
}  // namespace

static bool ReadLength(std::string_view text, Length& length) {
  if (const size_t sign = text.find('%'); sign != text.npos) {
    if (!ReadSignedNumber(text.substr(0, sign), length.fraction)) return false;
    length.fraction /= 100;
    text.remove_prefix(sign + 1);
    if (text.empty()) return true;
  }
  return ReadSignedNumber(text, length.units);
}

// Reads the distances from the parent's sides, after the word "fill"; without distances, the object fills its parent.
static bool ReadInsets(Placement& to, const std::vector<std::string_view>& items) {
  if (items.size() != 1 && items.size() != 5) return false;
  Length insets[4];
  for (size_t i = 1; i < items.size(); ++i)
    if (!ReadLength(items[i], insets[i - 1])) return false;
  const auto& [left, top, right, bottom] = insets;
  const Vector2 lowerLeftInset(left.units, bottom.units);
  const Vector2 upperRightInset(right.units, top.units);
  to = {.anchorMin = {left.fraction, bottom.fraction},
      .anchorMax = {1 - right.fraction, 1 - top.fraction},
      .pivot = {.5f, .5f},
      .position = (lowerLeftInset - upperRightInset) / 2.f,
      .size = -(lowerLeftInset + upperRightInset)};
  return true;
}

// Reads ["right", x, y, width, height], or "fill" with or without distances.
bool ReadField(Placement& to, std::string_view text, SceneObject&) {
  const std::vector<std::string_view> items = SplitItems(text);
  if (items.empty()) return false;
  if (items[0] == "fill") return ReadInsets(to, items);
  const auto point = Point::Find(items[0]);
  if (!point || items.size() != 5) return false;
  to = {.anchorMin = *point, .anchorMax = *point, .pivot = *point, .position = {0, 0}, .size = {0, 0}};
  if (!ReadSignedNumber(items[1], to.position.x) || !ReadSignedNumber(items[2], to.position.y)) return false;
  for (int axis = 0; axis < 2; ++axis) {
    Length length;
    if (!ReadLength(items[size_t(3 + axis)], length)) return false;
    to.size[axis] = length.units;
    if (length.fraction == 0) continue;
    // Example: with "right" and 50%, the rectangle covers the right half of its parent, so the anchors are 0.5 and 1.
    to.anchorMin[axis] = (*point)[axis] * (1 - length.fraction);
    to.anchorMax[axis] = to.anchorMin[axis] + length.fraction;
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
  const bool changesSize = place.size != to.size || place.anchorMin != to.anchorMin || place.anchorMax != to.anchorMax;
  place = to;
  UpdateRect();
  if (changesSize) MarkLayout();
}

void RectTransform::UpdateRect() {
  const RectTransform* parent = ParentRect().Get();
  const Vector2 newSize = place.size + (parent ? parent->size * (place.anchorMax - place.anchorMin) : Vector2(0));
  const bool isResized = size != newSize;
  size = newSize;

  const Vector3 newPosition(AnchorReference(parent) + place.position, LocalPosition().z);
  computedPosition = newPosition;
  if (newPosition != LocalPosition()) SetLocalPosition(newPosition);  // marks the picture, too
  else MarkPictureChanged();

  if (lastRect != Rect()) UpdateChildren();
  if (isResized) ReportResize();
}

// Updates the rectangles of the children, which are anchored to the edges of this rectangle.
void RectTransform::UpdateChildren() {
  lastRect = Rect();
  for (auto& child : object->Children())
    if (auto* rect = dynamic_cast<RectTransform*>(child->Transform().Get())) rect->UpdateRect();
}

void RectTransform::ReportResize() {
  needsLayout = true;  // SetPlace and AtParentChanged mark the ancestors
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
  MarkPictureChanged();
}

void RectTransform::PreserveWorldPose(Transform* newParent) {
  Transform::PreserveWorldPose(newParent);
  computedPosition.reset();  // so that the anchored position will follow
}

void RectTransform::AtLoaded() {
  // Keeps InvalidateWorldPose from taking the loaded position for one that code has set, and overwriting `place`.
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
  MarkPictureChanged();
  needsLayout = true;
  // Marks the ancestors, too. The loop ends at one that is already marked, since all ancestors above it are marked as well.
  for (RectTransform* above = ParentRect().Get(); above && !above->needsLayout; above = above->ParentRect().Get())
    above->needsLayout = true;
}

}  // namespace engine
