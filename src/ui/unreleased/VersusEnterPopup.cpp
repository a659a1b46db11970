/*
 * Invites the player to a versus event by showing its name between two cars. AtCreation connects
 * the buttons and sets the pictures, which are the same for each event; ShowTournamentEnterPopup
 * then adds the caller's callback and the event's name.
 */
#include "ui/unreleased/VersusEnterPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

namespace UI::Popups {

REGISTER(VersusEnterPopup);

void VersusEnterPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(versusName);
  FIELD(carIconLeft);
  FIELD(carIconRight);
  FIELD(enterButton);
  FIELD(closeButton);
}
void VersusEnterPopup::AtCreation() {
  UIPopupBase::AtCreation();
  // Both buttons only close the popup; the caller can't tell them apart yet.
  for (auto& button : {enterButton, closeButton}) button->onClick.Add<&VersusEnterPopup::ClosePopup>(this);
  // Two cars as decoration.
  CarThumbs::Show(carIconLeft, Data_Cars::car().challengersrt());
  CarThumbs::Show(carIconRight, Data_Cars::car().fordGT());
}
Ref<VersusEnterPopup> VersusEnterPopup::ShowTournamentEnterPopup(const Shared<VersusInfo>& info, ClosedCallback closed) {
  // Without an event no popup is created, and the caller gets null, as it does if the manager
  // returns none.
  const auto popup = info ? UIPopupManager::CreatePopup<VersusEnterPopup>(UIPopupType::Races_VersusEnter) : nullptr;
  if (!popup) return nullptr;
  popup->OnInitialise(std::move(closed));
  // The name comes from the game mode of the event, not from the event itself.
  popup->versusName->SetText(info->GameMode()->NameSplit());
  return popup;
}

}  // namespace UI::Popups
