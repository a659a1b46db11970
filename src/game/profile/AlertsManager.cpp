/*
 * Answers whether an alert applies by reading the player's data afresh at each query; no result is
 * kept here. OnAlertUpdated carries only which alert may have changed, not its new state, so a
 * listener has to ask CanShowAlert for the answer.
 */
#include "game/profile/AlertsManager.h"
#include <stdexcept>
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"

engine::Static<engine::Event<AlertType>> AlertsManager::OnAlertUpdated;

// True if there are cases in slots, but the player has started none of their countdowns.
static bool IsCaseWaitingForStart(const UserCaseData& cases) {
  // Both checks are needed: with empty slots no case is active either, so the second alone would
  // announce a waiting case to a player who has none.
  return !cases.AreAllCaseSlotsEmpty() && !cases.IsAnySlotCaseActive();
}

bool AlertsManager::CanShowAlert(AlertType alert) {
  UserData& user = Storage::User();
  const UserCaseData& cases = user.CaseData();
  const UserGarageData& garage = user.GarageData();
  switch (alert) {
    // These values have no condition of their own. They are listed so that asking about them gives
    // false instead of reaching the exception below.
    case AlertType::None:
    case AlertType::All:
    case AlertType::Event_NewChallengeOrPrize: return false;
    case AlertType::Event_PrizeClaimable: return user.ProgressData().HasClaimableChallenge();
    case AlertType::Event_NewEvent:
    case AlertType::Event_Any: return user.ProgressData().HasNewEvent();
    case AlertType::Store_Any:
    case AlertType::Store_OfferPack: return user.StoreData().HasNewOffers();
    case AlertType::Cars_CarOrUpgrade: return garage.IsAnyCarNew() || garage.IsAnyCarUpgradeable();
    case AlertType::Cars_CarNew: return garage.IsAnyCarNew();
    case AlertType::Cars_UpgradeAvailable_Any: return garage.IsAnyCarUpgradeable();
    case AlertType::Missions_ClaimMission: return user.MissionsData().AreAnyMissionsClaimable();
    case AlertType::Cases_Any: return IsCaseWaitingForStart(cases) || cases.IsAnySlotCaseClaimable();
    case AlertType::Cases_SlotNotActive: return IsCaseWaitingForStart(cases);
    case AlertType::Cases_SlotCaseReady: return cases.IsAnySlotCaseClaimable();
    // A new AlertType needs its own case above, or the first query for it ends here.
    default: throw std::logic_error("the alert " + std::string(engine::EnumNames<AlertType>::Of(alert)) + " has no condition");
  }
}
