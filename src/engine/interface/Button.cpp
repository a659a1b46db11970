#include "engine/interface/Button.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(Button);

void Selectable::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(interactable);
  OPTIONAL(targetGraphic);
  FIELD(disabledPlate);
  FIELD(disabledInk);
}

// Returns true if the graphic is a background for texts and icons of the control: its target, or a shape that fills it or has texts
// on it. While the control is disabled, backgrounds get another colour than texts and icons, which would be unreadable otherwise.
static bool IsBackground(const Graphic& graphic, const Selectable& control) {
  if (&graphic == control.TargetGraphic().Get() || graphic.IsTouchTarget()) return true;
  // Of the other graphics, only plain shapes can be backgrounds: icons, pictures and rims are drawn on them.
  const Ref<Image> image = graphic.object->Get<Image>();
  const bool isPlainShape = image && image->Sprite().starts_with("shape/") && !image->Sprite().starts_with("shape/rim");
  if (!isPlainShape) return false;
  const bool isStretched = graphic.rect.AnchorMin() == Vector2(0) && graphic.rect.AnchorMax() == Vector2(1);
  const bool fillsControl = isStretched && graphic.object->Parent() == control.object;
  const bool hasTexts = !graphic.object->All<TextLabel>(Scope::Descendants, Inactive::Include).empty();
  return fillsControl || hasTexts;
}

void Selectable::UpdateColors() {
  const bool usable = IsInteractable();
  for (auto& graphic : object->All<Graphic>(Scope::Descendants, Inactive::Include)) {
    if (usable || graphic->GetColor().a == 0) graphic->SetOverrideColor({});  // invisible graphics stay invisible
    else graphic->SetOverrideColor(IsBackground(*graphic, *this) ? disabledPlate : disabledInk);
  }
}

void Button::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(onClick);
}

void Button::UpdateColors() {
  Selectable::UpdateColors();
  if (!isPressed || !shadesOnPress || !IsInteractable()) return;
  constexpr float pressedShade = .14f;
  if (Ref<Graphic> target = TargetGraphic()) target->SetOverrideColor(target->GetColor().Shade(pressedShade));
}

void Button::ShowPressed(bool pressed) {
  if (isPressed == pressed) return;
  isPressed = pressed;
  if (!shadesOnPress) return;
  UpdateColors();
  constexpr float pressedScale = .97f;
  rect.SetLocalScale(isPressed && IsInteractable() ? pressedScale : 1);
}

void Button::Press() {
  if (object->IsActive() && IsEnabled() && IsInteractable()) Click();
}

void Button::Click() {
  AtClick();
  onClick();
}

void Button::AtPointerDown(PointerEvent&) { ShowPressed(true); }
void Button::AtPointerUp(PointerEvent&) { ShowPressed(false); }
void Button::AtPointerExit(PointerEvent&) { ShowPressed(false); }
void Button::AtPointerClick(PointerEvent&) { Press(); }

}  // namespace engine
