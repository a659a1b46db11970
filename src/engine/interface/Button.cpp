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

// True for a graphic that fills the control or carries texts of its own: in the disabled colour of texts it would make them
// unreadable.
static bool IsBackground(const Graphic& graphic, const SceneObject& control) {
  const Ref<Image> image = graphic.object->Get<Image>();
  const bool isArea = image && image->Sprite().starts_with("shape/") && !image->Sprite().starts_with("shape/rim");
  if (!isArea) return false;
  const bool isStretched = graphic.rect.AnchorMin() == Vector2(0) && graphic.rect.AnchorMax() == Vector2(1);
  const bool fillsControl = isStretched && graphic.object->Parent().Get() == &control;
  return fillsControl || !graphic.object->All<TextLabel>(Scope::Descendants, Inactive::Include).empty();
}

void Selectable::ShowInteractable() {
  const bool usable = IsInteractable();
  const Ref<Graphic> background = TargetGraphic();
  for (auto& graphic : object->All<Graphic>(Scope::Descendants, Inactive::Include)) {
    if (usable || graphic->GetColor().a == 0) graphic->SetOverrideColor({});  // invisible graphics stay invisible
    else {
      const bool isBackground = graphic == background || graphic->IsTouchTarget() || IsBackground(*graphic, *object);
      graphic->SetOverrideColor(isBackground ? disabledPlate : disabledInk);
    }
  }
}

void Button::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(onClick);
}

void Button::ShowInteractable() {
  Selectable::ShowInteractable();
  if (!isPressed || !shadesOnPress || !IsInteractable()) return;
  if (Ref<Graphic> target = TargetGraphic()) target->SetOverrideColor(target->GetColor().Shade(.14f));
}

void Button::ShowPressed(bool to) {
  if (isPressed == to) return;
  isPressed = to;
  if (!shadesOnPress) return;
  ShowInteractable();
  rect.SetLocalScale(isPressed && IsInteractable() ? .97f : 1.f);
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
