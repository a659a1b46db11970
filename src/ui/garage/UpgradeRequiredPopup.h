#pragma once
#include <any>
#include "engine/interface/Graphics.h"
#include "game/data/races/DRace.h"
#include "toolkit/framework/UIPopupBase.h"

// Tells players that their car is too weak for a race, and leads to the garage, where that car is opened.
class UpgradeRequiredPopup : public UIPopupBase {
 public:
  void OpenWith(const std::any& argument, ClosedCallback closed) override;  // argument: UpgradeRequired
  void OnVisitGaragePressed();
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> playerPILabel;
  engine::Ref<engine::TextLabel> racePILabel;
  Row<DRace> race;  // the race that requires the upgrade
};
