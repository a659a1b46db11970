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

void Selectable::ShowUse() {
  const bool usable = IsInteractable();
  const Ref<Graphic> plate = TargetGraphic();
  for (auto& graphic : object->All<Graphic>(Reach::Below, true)) {
    if (usable || graphic->Color().a == 0) graphic->SetInstead({});  // what can't be seen stays so
    else graphic->SetInstead(graphic == plate || graphic->IsTouchTarget() ? disabledPlate : disabledInk);
  }
}

void Button::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(onClick);
}

void Button::ShowUse() {
  Selectable::ShowUse();
  if (down && shadesOnPress && IsInteractable())
    if (Ref<Graphic> plate = TargetGraphic()) plate->SetInstead(plate->Color().Shade(.14f));
}

void Button::ShowDown(bool to) {
  if (std::exchange(down, to) == to || !shadesOnPress) return;
  ShowUse();
  rect.SetLocalScale(down && IsInteractable() ? .97f : 1.f);
}

void Button::Press() {
  if (object->IsActive() && IsEnabled() && IsInteractable()) onClick();
}

void Button::AtPointerDown(PointerEvent&) { ShowDown(true); }
void Button::AtPointerUp(PointerEvent&) { ShowDown(false); }
void Button::AtPointerExit(PointerEvent&) { ShowDown(false); }
void Button::AtPointerClick(PointerEvent&) { Press(); }

}  // namespace engine
