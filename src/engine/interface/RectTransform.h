#pragma once
#include "engine/core/Transform.h"
#include "engine/interface/Geometry.h"

namespace engine {

// Where a rectangle lies in the one around it: its edges follow the anchors, shares of the outer rectangle, and `size` is
// what it is larger than the room between them. `position` leads from the anchors to the pivot. Units, y up.
// A template writes "fill", ["fill", left, top, right, bottom] or [point, x, y, width, height], where a length may be "50%-16".
struct Placement {
  Vector2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f}, pivot{.5f, .5f}, position{0, 0}, size{100, 100};
  void Declare(Declaration& d);
  bool operator==(const Placement&) const = default;
  static Placement Fill() { return {{0, 0}, {1, 1}, {.5f, .5f}, {0, 0}, {0, 0}}; }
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

// The transform of an interface object, which is a rectangle. Its position is that of its pivot; a local one leads there
// from the pivot of the rectangle above. What it answers follows at once from what is set, here and above.
class RectTransform : public Transform {
 public:
  const Placement& Place() const { return place; }
  void SetPlace(const Placement& to);

  Vector2 AnchorMin() const { return place.anchorMin; }  // shares of the rectangle above
  Vector2 AnchorMax() const { return place.anchorMax; }
  Vector2 Pivot() const { return place.pivot; }
  Vector2 AnchoredPosition() const { return place.position; }
  Vector2 SizeDelta() const { return place.size; }  // its size, less the room between the anchors
  Vector2 OffsetMin() const;                        // from the lower left anchor to the lower left corner
  Vector2 OffsetMax() const;                        // from the upper right anchor to the upper right corner
  void SetAnchorMin(Vector2 to) {
    Placement p = place;
    p.anchorMin = to;
    SetPlace(p);
  }
  void SetAnchorMax(Vector2 to) {
    Placement p = place;
    p.anchorMax = to;
    SetPlace(p);
  }
  void SetPivot(Vector2 to) {
    Placement p = place;
    p.pivot = to;
    SetPlace(p);
  }
  void SetAnchoredPosition(Vector2 to) {
    Placement p = place;
    p.position = to;
    SetPlace(p);
  }
  void SetSizeDelta(Vector2 to) {
    Placement p = place;
    p.size = to;
    SetPlace(p);
  }
  void SetOffsetMin(Vector2 to);
  void SetOffsetMax(Vector2 to);

  Vector2 Size() const { return size; }
  float Width() const { return size.x; }
  float Height() const { return size.y; }
  Box Rect() const { return {-place.pivot * size, (Vector2(1) - place.pivot) * size}; }  // around the pivot
  void SetSize(int axis, float length);                                                  // keeps the anchors; axis 0 is the width
  void SetSize(Vector2 to) {
    SetSize(0, to.x);
    SetSize(1, to.y);
  }
  void Stretch() { SetPlace(Placement::Fill()); }  // over the whole rectangle above

  float Angle() const { return LocalEulerAngles().z; }  // degrees, against the clock
  void SetAngle(float to) { SetLocalRotation(Euler(0, 0, to)); }
  void SetLocalScale(float to) { Transform::SetLocalScale(Vector3(to, to, to)); }
  using Transform::SetLocalScale;

  Affine ToScreen() const { return Affine(LocalToWorld()); }                  // pixels, from the bottom left
  Vector2 FromScreen(Vector2 pixel) const { return ToScreen().Back(pixel); }  // into its own units, around the pivot
  bool Covers(Vector2 pixel) const { return Rect().Contains(FromScreen(pixel)); }
  Ref<RectTransform> Above() const;

  // Something about it asks for a new layout: its groups, and those above, arrange their children before the next picture.
  void MarkLayout();
  static inline uint64_t changes = 1;  // grows with everything that can change a picture

  void Declare(Declaration& d) override;
  void AtLoaded() override;
  void AtEnable() override { MarkLayout(); }
  void AtDisable() override { MarkLayout(); }
  void AtParentChanged() override { MarkLayout(); }
  void AtChildrenChanged() override { MarkLayout(); }

  // The parts of its object that layout and drawing ask for all the time. They enter themselves.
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
  bool layoutDue = true;     // here or below
  void TellWhatWasMissed();  // AtResized, to the parts of what was resized while it was hidden

 protected:
  void Changed() override;
  void MoveBelow(Transform* above) override;
  void Placed() override {
    Changed();
    Settle();
  }

 private:
  Vector2 Reference(const RectTransform* above) const;  // of the anchored position, in the space above
  void Settle();                                        // local position and size, from the place and the rectangle above

  Placement place;
  Vector2 size{0};
  Box box;               // the rectangle on which the children were last hung
  Vector3 settled{NAN};  // the local position as last worked out; another one was set by hand
  bool isResizeUntold = false;
};

// The rectangle of an object, which gets one if it has a plain transform.
RectTransform& RectOf(SceneObject& object);
inline Ref<RectTransform> RectOf(Ref<SceneObject> object) { return &RectOf(*object); }

// Base of what sits on a rectangle.
class RectPart : public Component {
 public:
  RectTransform& rect;                                                              // its object's
  template <class T> void SetAndLay(T& field, const std::type_identity_t<T>& to) {  // for what changes sizes
    if (field != to) {
      field = to;
      rect.MarkLayout();
    }
  }
  void AtLoaded() override { rect.MarkLayout(); }

 protected:
  RectPart() : rect(RectOf(*object)) {}
  template <class P, class T> static void Leave(P*& part, T* me) {  // of the rectangle's parts
    if (part == me) part = nullptr;
  }
};

}  // namespace engine
