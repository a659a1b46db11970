#pragma once
#include "data/races/DRace.h"
#include "engine/core/NotBuilt.h"
#include "ui/framework/UIPopupBase.h"

// Tells that the player's car is too weak for a race.
class UpgradeRequiredPopup : public UIPopupBase {
 public:
  static void ShowUpgradeRequiredPopup(int, int, Row<DRace>, ClosedCallback) { engine::NotBuilt("UpgradeRequiredPopup::ShowUpgradeRequiredPopup"); }
};
