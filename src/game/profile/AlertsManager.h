#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"

// What the badges on the game's buttons can announce; templates choose one by its name. Each tab has its own range of numbers.
ENUM(AlertType,
    // None: a badge without an alert. All: only for updates, which then concern every badge.
    None = -2, All,
    // Events. Event_Any doesn't include Event_PrizeClaimable.
    Event_NewChallengeOrPrize = 1,  // never applies: the next two have replaced it
    Event_PrizeClaimable, Event_NewEvent, Event_Any,
    // Store. Store_Any includes all alerts of the tab.
    Store_Any = 10, Store_OfferPack,
    // Cars
    Cars_CarOrUpgrade = 20,  // either of the next two
    Cars_CarNew, Cars_UpgradeAvailable_Any = 25,
    // News and missions
    News_NewNews = 40,  // not supported yet: CanShowAlert throws
    Missions_ClaimMission,
    // Cases. Cases_Any includes all alerts of the tab.
    Cases_Any = 50, Cases_SlotNotActive = 52, Cases_SlotCaseReady)

// Decides which alerts apply, and notifies the badges when that may have changed.
class AlertsManager {
 public:
  static engine::Static<engine::Event<AlertType>> OnAlertUpdated;  // the alert that may have changed, or All
  static bool CanShowAlert(AlertType alert);                       // true while the alert applies
  // Notifies the badges of these alerts.
  static void ForceUpdateAlertStates(const std::vector<AlertType>& alerts) {
    for (AlertType alert : alerts) OnAlertUpdated(alert);
  }
};
