#pragma once
#include <any>
#include "engine/interface/Graphics.h"
#include "game/data/races/DRace.h"
#include "toolkit/framework/UIPopupBase.h"

// Tells players that their car is too weak for a race, and leads to the garage, where that car is opened.
class UpgradeRequiredPopup : public UIPopupBase {
 public:
  void OpenWith(const std::any& argument, ClosedCallback closed) override;  // argument: UpgradeRequired
  void Declare(engine::Declaration& d) override;

 private:
  void OnVisitGaragePressed();
  engine::Ref<engine::TextLabel> playerPILabel;  // performance index of the player's car
  engine::Ref<engine::TextLabel> racePILabel;    // the index that the race requires
  Row<DRace> race;
};
