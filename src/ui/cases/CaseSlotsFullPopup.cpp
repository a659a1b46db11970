#include "ui/cases/CaseSlotsFullPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/Toggles.h"

using namespace engine;

REGISTER(CaseSlotsFullPopup);

void CaseSlotsFullPopup::Declare(Declaration& d) {
  MessagePopup::Declare(d);
  FIELD(toggle);
}

void CaseSlotsFullPopup::OpenWith(const std::any&, ClosedCallback closed) {
  toggle->Setup(To<&CaseSlotsFullPopup::OnToggle>(this), /*defaultOn=*/false);
  Initialise(Data_UI::MessagePopup().Race_CaseSlotsFull(), /*endTime=*/0, /*extraParams=*/{}, std::move(closed));
  UI::Spinner::Hide();  // a caller may have shown the spinner, which would cover the question
}

void CaseSlotsFullPopup::OnToggle(Ref<KovraToggle>) {
  const bool isWarningOff = !toggle->isOn();  // a press doesn't switch the toggle by itself
  toggle->Switch(isWarningOff);
  UserSettingsData::SetIgnore_SlotsFullMessage(isWarningOff);
}
