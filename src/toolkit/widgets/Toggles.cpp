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
  initialScale = rect.SizeDelta();
  Switch(defaultOn);
}

void KovraToggle::Switch(bool to) {
  on = to;
  if (onState) onState->SetActive(on);
  if (offState) offState->SetActive(!on);
  const bool growsInLayout = scaleUpOnSelect && scaleUpUsingLayout;
  if (growsInLayout && rect.parts.element) rect.parts.element->SetMinimum(initialScale * (on ? scalingOnSelect : 1));
}

// ---- KovraToggleController: a group of toggles

void KovraToggleController::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(toggles);
}

void KovraToggleController::Setup(Callback<int> onClick, int indexToSelect) {
  for (int i = 0; i < int(toggles.size()); ++i) {
    auto clicked = [this, onClick, i](Ref<KovraToggle> toggle) {
      onClick(i);
      Select(toggle);
    };
    toggles[size_t(i)]->Setup(To(this, clicked), i == indexToSelect);
  }
}
void KovraToggleController::Select(Ref<KovraToggle> toggle) {
  for (auto& other : toggles)
    if (other) other->Switch(other == toggle);
}
void KovraToggleController::ChangeIndex(int index) {
  Select(index >= 0 && index < int(toggles.size()) ? toggles[size_t(index)] : nullptr);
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
  StopSliding();                    // a quick second change starts from the current position
  Tween::AnchorMoveX(&buttonImage->rect, value ? knobOffset : -knobOffset, duration)->SetUnscaled();
  Tween::Fill(fillImage, value ? 1 : 0, duration)->SetUnscaled();
}
void CasualToggle::StopSliding() {
  if (buttonImage) Tween::KillAll(&buttonImage->rect);
  Tween::KillAll(fillImage);
}

// ---- YesNoToggle: a toggle with a label

void YesNoToggle::AtCreation() {
  Toggle::AtCreation();
  label = object->Get<TextLabel>(Scope::Descendants, Inactive::Include);
  onChange.Add<&YesNoToggle::AtChange>(this);
  AtChange();
}
void YesNoToggle::OnToggle(bool value) {
  if (label) label->SetText((value ? UICopy::Settings_Misc_On() : UICopy::Settings_Misc_Off())->copy());
}
