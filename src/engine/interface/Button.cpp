#include "engine/interface/Button.h"
#include "engine/core/Register.h"
#include "engine/interface/Colors.h"

namespace engine {

REGISTER(Button);

void Selectable::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(interactable);
  OPTIONAL(targetGraphic);
}

// Returns true for boxes, discs and the like. Icons, pictures and rims are drawn on such shapes.
static bool IsPlainShape(const Graphic& graphic) {
  const Ref<Image> image = graphic.object->Get<Image>();
  return image && image->Sprite().starts_with("shape/") && !image->Sprite().starts_with("shape/rim");
}

// Returns true if texts and icons of the control lie on this graphic.
static bool IsBackground(const Graphic& graphic, const Selectable& control) {
  const bool isTarget = &graphic == control.TargetGraphic().Get();
  if (isTarget || graphic.IsTouchTarget()) return true;  // decorations don't take touches
  if (!IsPlainShape(graphic)) return false;
  const bool isStretched = graphic.rect.AnchorMin() == Vector2(0) && graphic.rect.AnchorMax() == Vector2(1);
  const bool fillsControl = isStretched && graphic.object->Parent() == control.object;
  const bool hasTexts = !graphic.object->All<TextLabel>(Scope::Descendants, Inactive::Include).empty();
  return fillsControl || hasTexts;
}

void Selectable::UpdateColors() {
  const bool isGray = !IsInteractable();
  for (auto& graphic : object->All<Graphic>(Scope::Descendants, Inactive::Include)) {
    const bool isInvisible = graphic->GetColor().a == 0;  // an override colour would make it visible
    if (!isGray || isInvisible) graphic->SetOverrideColor({});
    else graphic->SetOverrideColor(IsBackground(*graphic, *this) ? colors::Raised : colors::Quiet);
  }
}

void Button::Declare(Declaration& d) {
  Selectable::Declare(d);
  FIELD(onClick);
}

void Button::Press() {
  if (object->IsActive() && IsEnabled() && IsInteractable()) Click();
}

void Button::Click() {
  AtClick();
  onClick();
}

}  // namespace engine
