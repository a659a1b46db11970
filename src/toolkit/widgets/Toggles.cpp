/*
 * Keeps what toggles show in step with their state. A click on a KovraToggle only calls the
 * callback from Setup; in a group, KovraToggleController supplies that callback, which reports the
 * index and then switches the toggles through Select. CasualToggle and YesNoToggle listen to an
 * engine toggle's onChange instead.
 */
#include "toolkit/widgets/Toggles.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Settings.h"

using namespace engine;

REGISTER(KovraToggle);
REGISTER(KovraToggleController);
REGISTER(CasualToggle);
REGISTER(YesNoToggle);

// ---- KovraToggle: a state shown on a button

void KovraToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(button);
  OPTIONAL(onState);
  OPTIONAL(offState);
  FIELD(scaleUpOnSelect);
  FIELD(scaleUpUsingLayout);
  FIELD(scalingOnSelect);
}

void KovraToggle::Setup(Callback<Ref<KovraToggle>> onClick, bool defaultOn) {
  onClickAction = std::move(onClick);
  button->onClick.Remove<&KovraToggle::AtClick>(this);  // Setup can be called again
  button->onClick.Add<&KovraToggle::AtClick>(this);
  // Has to precede Switch, which multiplies this size.
  initialSize = rect.SizeDelta();
  Switch(defaultOn);
}

void KovraToggle::Switch(bool to) {
  on = to;
  if (onState) onState->SetActive(on);
  if (offState) offState->SetActive(!on);

  LayoutElement* element = rect.parts.element;
  // Scales the size stored by Setup, not the current one, so repeated switching doesn't add up:
  // with the default factor, a width of 100 becomes 120 and then 100 again.
  if (element && scaleUpOnSelect && scaleUpUsingLayout) element->SetMinimum(initialSize * (on ? scalingOnSelect : 1));
}

// ---- KovraToggleController: a group of toggles

void KovraToggleController::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(toggles);
}

void KovraToggleController::Setup(Callback<int> onClick, int indexToSelect) {
  int index = 0;
  for (auto& toggle : toggles) {
    // Captures the index by value, since the loop goes on counting long before a click comes.
    auto reportAndSelect = [this, onClick, index](Ref<KovraToggle> clicked) {
      onClick(index);
      Select(clicked);
    };
    toggle->Setup(To(this, reportAndSelect), index == indexToSelect);
    ++index;
  }
}

void KovraToggleController::Select(Ref<KovraToggle> toggle) {
  for (auto& other : toggles)
    if (other) other->Switch(other == toggle);
}

void KovraToggleController::ChangeIndex(int index) {
  const bool isValid = index >= 0 && index < int(toggles.size());
  // A null reference equals none of the existing toggles, so Select switches them all off.
  Select(isValid ? toggles[size_t(index)] : nullptr);
}

// ---- CasualToggle: a sliding knob

void CasualToggle::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(toggle);
  FIELD(buttonImage);
  FIELD(fillImage);
}

void CasualToggle::AtCreation() { toggle->onChange.Add<&CasualToggle::AtChange>(this); }

void CasualToggle::UpdateToggle(bool value) {
  constexpr float knobOffset = 31;  // units from the middle of the track
  constexpr float duration = .12f;  // s

  // After a quick second change, the animation starts from the current position.
  Tween::KillAll(&buttonImage->rect);
  Tween::KillAll(fillImage);
  Tween::AnchorMoveX(&buttonImage->rect, value ? knobOffset : -knobOffset, duration)->SetUnscaled();
  Tween::Fill(fillImage, value ? 1 : 0, duration)->SetUnscaled();
}

// ---- YesNoToggle: a toggle with a label

void YesNoToggle::AtCreation() {
  Toggle::AtCreation();
  label = object->Get<TextLabel>(Scope::Descendants, Inactive::Include);
  onChange.Add<&YesNoToggle::AtChange>(this);
  // Sets the label for the initial value; the handler itself runs only on later changes.
  AtChange();
}

void YesNoToggle::OnToggle(bool value) {
  if (label) label->SetText((value ? UICopy::Settings_Misc_On() : UICopy::Settings_Misc_Off())->copy());
}
