#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"

// What the badges on the game's buttons can announce; templates choose one by its name. "…_Any" stands for all alerts of a tab.
// None: a badge without an alert. All: every badge may have to change.
ENUM(AlertType, None = -2, All, Event_NewChallengeOrPrize = 1, Event_PrizeClaimable, Event_NewEvent, Event_Any, Store_Any = 10,
    Store_OfferPack, Cars_CarOrUpgrade = 20, Cars_CarNew, Cars_UpgradeAvailable_Any = 25, News_NewNews = 40, Missions_ClaimMission,
    Cases_Any = 50, Cases_SlotNotActive = 52, Cases_SlotCaseReady)

// Decides which alerts apply, and notifies the badges when that may have changed.
class AlertsManager {
 public:
  static engine::Static<engine::Event<AlertType>> OnAlertUpdated;             // the alert that may have changed, or All
  static bool CanShowAlert(AlertType alert);                                  // true while the alert applies
  static void ForceUpdateAlertStates(const std::vector<AlertType>& alerts) {  // notifies their badges
    for (AlertType alert : alerts) OnAlertUpdated(alert);
  }
};
