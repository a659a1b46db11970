#include "engine/interface/RectTransform.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Fields.h"

namespace engine {

REGISTER(RectTransform);

// ---- reading a placement from a template

void Placement::Declare(Declaration& d) {
  FIELD(anchorMin);
  FIELD(anchorMax);
  FIELD(pivot);
  FIELD(position);
  FIELD(size);
}

static bool ReadSignedNumber(std::string_view text, float& number) {  // also "+5"
  if (text.starts_with('+')) text.remove_prefix(1);
  return ReadNumber<float>(text, number);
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

// Reads ["fill", left, top, right, bottom]: the distances from the parent's sides.
static bool ReadInsets(Placement& to, const std::vector<std::string_view>& items) {
  if (items.size() != 5) return false;
  Length insets[4];
  for (size_t i = 0; i < 4; ++i)
    if (!ReadLength(items[i + 1], insets[i])) return false;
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

// Reads [point, x, y, width, height].
static bool ReadPointAndSize(Placement& to, const std::vector<std::string_view>& items) {
  if (items.size() != 5) return false;
  const auto point = Point::Find(items[0]);
  Vector2 position(0);
  Length lengths[2];
  if (!point || !ReadSignedNumber(items[1], position.x) || !ReadSignedNumber(items[2], position.y)) return false;
  if (!ReadLength(items[3], lengths[horizontalAxis]) || !ReadLength(items[4], lengths[verticalAxis])) return false;

  to = {.anchorMin = *point, .anchorMax = *point, .pivot = *point, .position = position, .size = {0, 0}};
  for (const int axis : {horizontalAxis, verticalAxis}) {
    const auto& [fraction, units] = lengths[axis];
    to.size[axis] = units;
    if (fraction == 0) continue;
    // Example: with "right" and 50%, the rectangle covers the right half of its parent, so the anchors are 0.5 and 1.
    to.anchorMin[axis] = (*point)[axis] * (1 - fraction);
    to.anchorMax[axis] = to.anchorMin[axis] + fraction;
  }
  return true;
}

bool ReadField(Placement& to, std::string_view text, SceneObject&) {
  if (text == "fill") {
    to = Placement::Fill();
    return true;
  }
  const std::vector<std::string_view> items = SplitItems(text);
  const bool hasInsets = !items.empty() && items[0] == "fill";
  return hasInsets ? ReadInsets(to, items) : ReadPointAndSize(to, items);
}

// ---- finding rectangles

RectTransform& RectOf(SceneObject& object) {
  auto* rect = dynamic_cast<RectTransform*>(object.Transform().Get());
  return rect ? *rect : *object.Add<RectTransform>();
}

RectTransform* ShownRect(const SceneObject& object) {
  return object.IsSwitchedOn() ? dynamic_cast<RectTransform*>(object.Transform().Get()) : nullptr;
}

Ref<RectTransform> RectTransform::ParentRect() const { return dynamic_cast<RectTransform*>(Parent().Get()); }

// ---- changing the placement

void RectTransform::Declare(Declaration& d) {
  Transform::Declare(d);
  FIELD(place);
}

void RectTransform::SetPlace(const Placement& to) {
  if (place == to) return;
  const bool changesSize = place.size != to.size || place.anchorMin != to.anchorMin || place.anchorMax != to.anchorMax;
  place = to;
  UpdateRect();
  if (changesSize) MarkLayout();
}

void RectTransform::ChangePlace(Vector2 Placement::*part, Vector2 to) {
  Placement changed = place;
  changed.*part = to;
  SetPlace(changed);
}

Vector2 RectTransform::OffsetMin() const { return place.position - place.size * place.pivot; }
Vector2 RectTransform::OffsetMax() const { return place.position + place.size * (Vector2(1) - place.pivot); }

void RectTransform::SetOffsetMin(Vector2 to) {
  const Vector2 growth = OffsetMin() - to;
  Placement changed = place;
  changed.size += growth;
  changed.position -= growth * (Vector2(1) - place.pivot);
  SetPlace(changed);
}

void RectTransform::SetOffsetMax(Vector2 to) {
  const Vector2 growth = to - OffsetMax();
  Placement changed = place;
  changed.size += growth;
  changed.position += growth * place.pivot;
  SetPlace(changed);
}

void RectTransform::SetLength(int axis, float to) {
  const Ref<RectTransform> parent = ParentRect();
  const float betweenAnchors = parent ? parent->size[axis] * (place.anchorMax[axis] - place.anchorMin[axis]) : 0;
  Placement changed = place;
  changed.size[axis] = to - betweenAnchors;
  SetPlace(changed);
}

// ---- following the placement and the parent

Vector2 RectTransform::AnchorReference(const RectTransform* parent) const {
  return parent ? parent->Rect().At(place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot) : Vector2(0);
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

  if (rectOfChildren != Rect()) UpdateChildren();
  if (isResized) ReportResize();
}

// Updates the rectangles of the children, which are anchored to the edges of this rectangle.
void RectTransform::UpdateChildren() {
  rectOfChildren = Rect();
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

void RectTransform::MarkLayout() {
  MarkPictureChanged();
  needsLayout = true;
  // Marks the ancestors, too. The loop ends at one that is already marked, since all ancestors above it are marked as well.
  for (RectTransform* above = ParentRect().Get(); above && !above->needsLayout; above = above->ParentRect().Get())
    above->needsLayout = true;
}

// ---- following changes to the transform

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
  computedPosition.reset();  // makes InvalidateWorldPose adapt the anchored position
}

void RectTransform::AtNewParent() {
  InvalidateWorldPose();
  UpdateRect();
}

void RectTransform::AtLoaded() {
  // Keeps InvalidateWorldPose from taking the loaded position for one that code has set, and overwriting `place`.
  computedPosition = LocalPosition();
  Transform::AtLoaded();
  UpdateRect();
  MarkLayout();
}

}  // namespace engine
