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

// True for a graphic that fills the control or carries texts of its own: in the disabled colour of texts
// it would make them unreadable.
static bool IsPlate(const Graphic& graphic, const SceneObject& control) {
  const Ref<Image> image = graphic.object->Get<Image>();
  if (!image || !image->Sprite().starts_with("shape/") || image->Sprite().starts_with("shape/rim")) return false;
  const bool fills = graphic.rect.AnchorMin() == Vector2(0) && graphic.rect.AnchorMax() == Vector2(1);
  return (fills && graphic.object->Parent().Get() == &control) || !graphic.object->All<TextLabel>(Reach::Below, true).empty();
}

void Selectable::ShowUse() {
  const bool usable = IsInteractable();
  const Ref<Graphic> plate = TargetGraphic();
  for (auto& graphic : object->All<Graphic>(Reach::Below, true)) {
    if (usable || graphic->Color().a == 0) graphic->SetInstead({});  // invisible graphics stay invisible
    else {
      const bool isUnder = graphic == plate || graphic->IsTouchTarget() || IsPlate(*graphic, *object);
      graphic->SetInstead(isUnder ? disabledPlate : disabledInk);
    }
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
  if (object->IsActive() && IsEnabled() && IsInteractable()) Click();
}
void Button::Click() {
  AtClick();
  onClick();
}

void Button::AtPointerDown(PointerEvent&) { ShowDown(true); }
void Button::AtPointerUp(PointerEvent&) { ShowDown(false); }
void Button::AtPointerExit(PointerEvent&) { ShowDown(false); }
void Button::AtPointerClick(PointerEvent&) { Press(); }

}  // namespace engine
