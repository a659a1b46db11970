#pragma once
#include "engine/interface/Graphics.h"

// One-line helpers that move, resize, show and hide parts of the interface. `on` is a rectangle, or any part that sits on one: an
// image, a label, a button. Lengths are in units.
namespace UIExtension {

class On {
 public:
  On(engine::Ref<engine::RectTransform> rect) : rect(rect) {}
  On(engine::RectTransform* rect) : rect(rect) {}
  template <std::derived_from<engine::RectPart> T> On(const engine::Ref<T>& part) {
    if (part) rect = &part->rect;
  }
  template <std::derived_from<engine::RectPart> T> On(T* part) {
    if (part) rect = &part->rect;
  }
  engine::RectTransform* operator->() const { return rect.operator->(); }
  explicit operator bool() const { return bool(rect); }

 private:
  engine::Ref<engine::RectTransform> rect;
};

inline void SetVisible(On on, bool visible) { on->object->SetActive(visible); }
inline void Show(On on) { SetVisible(on, true); }
inline void Hide(On on) { SetVisible(on, false); }
inline bool IsVisible(On on) { return on->object->IsSwitchedOn(); }  // its own switch, regardless of its parents

// The anchored position. Setters are no-ops without a rectangle.
inline engine::Vector2 GetPosition(On on) { return on->AnchoredPosition(); }
inline float GetX(On on) { return GetPosition(on).x; }
inline float GetY(On on) { return GetPosition(on).y; }
inline void SetPosition(On on, engine::Vector2 to) {
  if (on) on->SetAnchoredPosition(to);
}
inline void SetPosition(On on, float x, float y) { SetPosition(on, {x, y}); }
inline void SetX(On on, float value) { SetPosition(on, {value, GetY(on)}); }
inline void SetY(On on, float value) { SetPosition(on, {GetX(on), value}); }
inline void SetXRelative(On on, float value) { SetX(on, GetX(on) + value); }
inline void SetYRelative(On on, float value) { SetY(on, GetY(on) + value); }

// Size relative to the space between the anchors; width and height if both anchors are the same point.
inline engine::Vector2 GetDimensions(On on) { return on->SizeDelta(); }
inline float GetWidth(On on) { return GetDimensions(on).x; }
inline float GetHeight(On on) { return GetDimensions(on).y; }
inline void SetDimensions(On on, float width, float height) { on->SetSizeDelta({width, height}); }
inline void SetWidth(On on, float value) {
  if (on) SetDimensions(on, value, GetHeight(on));
}
inline void SetHeight(On on, float value) {
  if (on) SetDimensions(on, GetWidth(on), value);
}
inline float GetRectWidth(On on) { return on->Width(); }  // after layout
inline float GetRectHeight(On on) { return on->Height(); }

inline engine::Vector3 GetScale(On on) { return on->LocalScale(); }
inline float GetScaleX(On on) { return GetScale(on).x; }
inline float GetScaleY(On on) { return GetScale(on).y; }
inline void SetScale(On on, engine::Vector2 value) { on->SetLocalScale(engine::Vector3(value, GetScale(on).z)); }
inline void SetScale(On on, float value) { SetScale(on, engine::Vector2(value)); }
inline void SetScaleX(On on, float value) { SetScale(on, engine::Vector2(value, GetScaleY(on))); }
inline void SetScaleY(On on, float value) { SetScale(on, engine::Vector2(GetScaleX(on), value)); }

inline void SetAlpha(engine::Ref<engine::Graphic> graphic, float value) { graphic->SetAlpha(value); }
inline void SetColor(engine::Ref<engine::Graphic> graphic, engine::Colour colour) { graphic->SetColor(colour); }
// Sets the opacity of the rectangle's own graphic, whose colour stays.
inline void SetAlpha(engine::Ref<engine::RectTransform> rect, float value) {
  if (engine::Graphic* graphic = rect->parts.graphic) {
    const engine::Colour now = graphic->Multiplier();
    graphic->SetMultiplier({now.r, now.g, now.b, value});
  }
}

}  // namespace UIExtension

// Base of list items, panels and buttons that need their own rectangle all the time.
class ComponentCachedRectTransform : public engine::RectPart {
 public:
  engine::Ref<engine::RectTransform> RectTransform() const { return &rect; }
};
