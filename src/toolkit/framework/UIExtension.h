#pragma once
#include "engine/interface/Graphics.h"

// One-line helpers that move, resize, show and hide parts of the interface. A target is a rectangle, or any part that sits on one:
// an image, a label, a button. Lengths are in units. Setters of a position, a width or a height do nothing without a target; the
// other functions require one.
namespace UIExtension {

class Target {
 public:
  Target(engine::Ref<engine::RectTransform> rect) : rect(rect) {}
  Target(engine::RectTransform* rect) : rect(rect) {}
  template <std::derived_from<engine::RectPart> T> Target(const engine::Ref<T>& part) {
    if (part) rect = &part->rect;
  }
  template <std::derived_from<engine::RectPart> T> Target(T* part) {
    if (part) rect = &part->rect;
  }
  engine::RectTransform* operator->() const { return rect.operator->(); }
  explicit operator bool() const { return bool(rect); }

 private:
  engine::Ref<engine::RectTransform> rect;
};

inline void SetVisible(Target target, bool visible) { target->object->SetActive(visible); }
inline void Show(Target target) { SetVisible(target, true); }
inline void Hide(Target target) { SetVisible(target, false); }

// Position of the target's pivot, relative to its anchors.
inline engine::Vector2 GetPosition(Target target) { return target->AnchoredPosition(); }
inline float GetX(Target target) { return GetPosition(target).x; }
inline float GetY(Target target) { return GetPosition(target).y; }
inline void SetPosition(Target target, engine::Vector2 to) {
  if (target) target->SetAnchoredPosition(to);
}
inline void SetX(Target target, float value) {
  if (target) SetPosition(target, {value, GetY(target)});
}
inline void SetY(Target target, float value) {
  if (target) SetPosition(target, {GetX(target), value});
}
inline void SetXRelative(Target target, float value) {
  if (target) SetX(target, GetX(target) + value);
}

// The size as templates set it. If both anchors are the same point, it is the visible size, otherwise the difference from the space
// between the anchors. GetRectWidth and GetRectHeight always return the visible size.
inline engine::Vector2 GetDimensions(Target target) { return target->SizeDelta(); }
inline float GetWidth(Target target) { return GetDimensions(target).x; }
inline float GetHeight(Target target) { return GetDimensions(target).y; }
inline void SetDimensions(Target target, float width, float height) { target->SetSizeDelta({width, height}); }
inline void SetWidth(Target target, float value) {
  if (target) SetDimensions(target, value, GetHeight(target));
}

// ---- not called by the game yet
inline bool IsVisible(Target target) { return target->object->IsSwitchedOn(); }  // also true if only a parent is hidden
inline void SetPosition(Target target, float x, float y) { SetPosition(target, {x, y}); }
inline void SetYRelative(Target target, float value) {
  if (target) SetY(target, GetY(target) + value);
}
inline void SetHeight(Target target, float value) {
  if (target) SetDimensions(target, GetWidth(target), value);
}
inline float GetRectWidth(Target target) { return target->Width(); }
inline float GetRectHeight(Target target) { return target->Height(); }

inline engine::Vector3 GetScale(Target target) { return target->LocalScale(); }
inline float GetScaleX(Target target) { return GetScale(target).x; }
inline float GetScaleY(Target target) { return GetScale(target).y; }
inline void SetScale(Target target, engine::Vector2 value) { target->SetLocalScale(engine::Vector3(value, GetScale(target).z)); }
inline void SetScale(Target target, float value) { SetScale(target, engine::Vector2(value)); }
inline void SetScaleX(Target target, float value) { SetScale(target, engine::Vector2(value, GetScaleY(target))); }
inline void SetScaleY(Target target, float value) { SetScale(target, engine::Vector2(GetScaleX(target), value)); }

// Sets the opacity of the graphic's colour.
inline void SetAlpha(engine::Ref<engine::Graphic> graphic, float value) { graphic->SetAlpha(value); }
inline void SetColor(engine::Ref<engine::Graphic> graphic, engine::Color color) { graphic->SetColor(color); }
// Sets a factor by which the opacity of the rectangle's own graphic is multiplied; its colour stays the same.
inline void SetAlpha(engine::Ref<engine::RectTransform> rect, float value) {
  if (engine::Graphic* graphic = rect->parts.graphic) {
    const engine::Color color = graphic->Multiplier();
    graphic->SetMultiplier({color.r, color.g, color.b, value});
  }
}

}  // namespace UIExtension
