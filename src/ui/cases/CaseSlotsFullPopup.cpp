#include "ui/cases/CaseSlotsFullPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/Toggles.h"

using namespace engine;

REGISTER(CaseSlotsFullPopup);

void CaseSlotsFullPopup::Declare(Declaration& d) {
  MessagePopup::Declare(d);
  FIELD(toggle);
}

Ref<CaseSlotsFullPopup> CaseSlotsFullPopup::ShowCaseSlotsFullPopup(ClosedCallback callback) {
  const auto popup = UIPopupManager::CreatePopup<CaseSlotsFullPopup>(UIPopupType::CaseSlotsFull, true, false);
  if (popup) popup->Initialise(Data_UI::MessagePopup().Race_CaseSlotsFull(), 0, {}, std::move(callback));
  else CouldNotCreatePopup(callback);
  return popup;
}

void CaseSlotsFullPopup::Initialise(
    const DMessageData* message, int64_t endTime, const Params& extraParams, ClosedCallback callback) {
  toggle->Setup(To<&CaseSlotsFullPopup::OnToggle>(this), false);
  MessagePopup::Initialise(message, endTime, extraParams, std::move(callback));
  UI::Spinner::Hide();
}

void CaseSlotsFullPopup::OnToggle(Ref<KovraToggle>) {
  toggle->Switch(!toggle->isOn());
  UserSettingsData::SetIgnore_SlotsFullMessage(toggle->isOn());
}
