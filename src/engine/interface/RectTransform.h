#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include "engine/core/Geometry.h"
#include "engine/core/Transform.h"

namespace engine {

// The axes of a rectangle, as indices of a Vector2.
inline constexpr int horizontalAxis = 0;
inline constexpr int verticalAxis = 1;

// The position and size of a rectangle within its parent; y points up. A template sets them by the key "rect": "fill", ["fill",
// left, top, right, bottom] or [point, x, y, width, height], such as ["top", 0, 0, "100%-200", 60].
struct Placement {
  // The anchors are two points of the parent's rectangle, as shares of its size. The rectangle moves with them, and grows with
  // their distance.
  Vector2 anchorMin{.5f, .5f};  // the lower left one
  Vector2 anchorMax{.5f, .5f};  // the upper right one
  Vector2 pivot{.5f, .5f};      // the point about which the rectangle turns and scales, as shares of its own size
  // Offset of the pivot, in units. It counts from the anchors or, if they differ, from the point between them at the pivot's share.
  Vector2 position{0, 0};
  Vector2 size{100, 100};  // units, in addition to the distance between the anchors
  void Declare(Declaration& d);
  bool operator==(const Placement&) const = default;
  static Placement Fill() {
    return {.anchorMin = {0, 0}, .anchorMax = {1, 1}, .pivot = {.5f, .5f}, .position = {0, 0}, .size = {0, 0}};
  }
};
bool ReadField(Placement& to, std::string_view text, SceneObject&);

class Canvas;
class CanvasGroup;
class Fitter;
class Graphic;
class LayoutElement;
class LayoutGroup;
class Mask;
class Measured;

// The transform of an interface object, which is a rectangle. Its position is the position of its pivot. The local position is
// relative to the parent's pivot. Changes to the transform and its ancestors take effect at once.
class RectTransform : public Transform {
 public:
  // ---- placement in the parent; Placement explains the values
  const Placement& Place() const { return place; }
  void SetPlace(const Placement& to);
  void Stretch() { SetPlace(Placement::Fill()); }  // fills the parent's rectangle
  Vector2 AnchorMin() const { return place.anchorMin; }
  Vector2 AnchorMax() const { return place.anchorMax; }
  Vector2 Pivot() const { return place.pivot; }
  Vector2 AnchoredPosition() const { return place.position; }
  Vector2 SizeDelta() const { return place.size; }
  void SetAnchorMin(Vector2 to) { ChangePlace(&Placement::anchorMin, to); }
  void SetAnchorMax(Vector2 to) { ChangePlace(&Placement::anchorMax, to); }
  void SetPivot(Vector2 to) { ChangePlace(&Placement::pivot, to); }
  void SetAnchoredPosition(Vector2 to) { ChangePlace(&Placement::position, to); }
  void SetSizeDelta(Vector2 to) { ChangePlace(&Placement::size, to); }
  // Position and size can also be expressed by two offsets: from the lower left anchor to the lower left corner (min), and from the
  // upper right anchor to the upper right corner (max). Setting one keeps the other.
  Vector2 OffsetMin() const;
  Vector2 OffsetMax() const;
  void SetOffsetMin(Vector2 to);
  void SetOffsetMax(Vector2 to);

  // ---- size in units
  Vector2 Size() const { return size; }
  float Width() const { return size.x; }
  float Height() const { return size.y; }
  Box Rect() const { return {-place.pivot * size, (Vector2(1) - place.pivot) * size}; }  // relative to the pivot
  // The following functions don't change the anchors.
  void SetSize(Vector2 to) {
    SetWidth(to.x);
    SetHeight(to.y);
  }
  void SetLength(int axis, float to);  // sets the width or the height
  void SetWidth(float to) { SetLength(horizontalAxis, to); }
  void SetHeight(float to) { SetLength(verticalAxis, to); }

  // ---- rotation and scale
  float Angle() const { return LocalEulerAngles().z; }  // degrees, counterclockwise
  void SetAngle(float to) { SetLocalRotation(Euler(0, 0, to)); }
  void SetLocalScale(float to) { Transform::SetLocalScale(Vector3(to, to, to)); }
  using Transform::SetLocalScale;

  // ---- the screen; its pixels count from the bottom left
  Affine ToScreen() const { return Affine(LocalToWorld()); }                       // from units relative to the pivot
  Vector2 FromScreen(Vector2 pixel) const { return ToScreen().InverseOf(pixel); }  // to units relative to the pivot
  bool Covers(Vector2 pixel) const { return Rect().Contains(FromScreen(pixel)); }

  Ref<RectTransform> ParentRect() const;

  // ---- changes
  // Requests a new layout: the layout groups of this object and its ancestors arrange their children before the next picture.
  void MarkLayout();
  static void MarkPictureChanged() { ++changeCount; }  // call this after any change that can be visible: canvases are repainted
  static uint64_t ChangeCount() { return changeCount; }

  void Declare(Declaration& d) override;
  void AtLoaded() override;
  void AtEnable() override { MarkLayout(); }
  void AtDisable() override { MarkLayout(); }
  void AtParentChanged() override { MarkLayout(); }
  void AtChildrenChanged() override { MarkLayout(); }

  // ---- for layout, drawing and touches only

  // Interface components of the same object; null: the object has no component of that kind. The components register themselves
  // here, since searching for them would take too long.
  struct Parts {
    Graphic* graphic = nullptr;
    Canvas* canvas = nullptr;
    CanvasGroup* group = nullptr;
    Mask* mask = nullptr;
    Measured* measured = nullptr;
    LayoutElement* element = nullptr;
    LayoutGroup* layout = nullptr;
    Fitter* fitter = nullptr;
  } parts;
  bool needsLayout = true;     // this object or a descendant has to be laid out again
  void NotifyPendingResize();  // calls AtResized if the object was resized while inactive

 protected:
  void InvalidateWorldPose() override;
  void PreserveWorldPose(Transform* newParent) override;
  void AtNewParent() override;

 private:
  void ChangePlace(Vector2 Placement::*part, Vector2 to);
  Vector2 AnchorReference(const RectTransform* parent) const;  // the point from which place.position counts, in the parent's space
  void UpdateRect();  // computes local position and size from `place` and the parent's rectangle
  void UpdateChildren();
  void ReportResize();

  static inline uint64_t changeCount = 1;
  Placement place;
  Vector2 size{0};
  Box rectOfChildren;  // the rectangle to which the children were last adapted
  // The local position that follows from `place`. If the actual local position differs from it, code has set that directly. Empty:
  // not computed yet.
  std::optional<Vector3> computedPosition;
  bool isResizePending = false;  // AtResized has to be called once the object is active
};

// Returns the RectTransform of an object; it replaces a plain Transform if necessary.
RectTransform& RectOf(SceneObject& object);
inline Ref<RectTransform> RectOf(Ref<SceneObject> object) { return &RectOf(*object); }
RectTransform* ShownRect(const SceneObject& object);  // null if the object is switched off, or has no rectangle

// Base of components that need a rectangle.
class RectPart : public Component {
 public:
  RectTransform& rect;  // rectangle of the object that has this component
  // Sets a field that affects sizes.
  template <class T> void SetAndRelayout(T& field, const std::type_identity_t<T>& to) {
    if (field != to) {
      field = to;
      rect.MarkLayout();
    }
  }
  void AtLoaded() override { rect.MarkLayout(); }

 protected:
  RectPart() : rect(RectOf(*object)) {}
  // Removes a component from rect.parts.
  template <class P, class T> static void ClearPart(P*& part, T* component) {
    if (part == component) part = nullptr;
  }
};

}  // namespace engine
