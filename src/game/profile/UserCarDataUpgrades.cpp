/*
 * Decides whether a car can be upgraded, buys the upgrade through a server call and adds up the
 * bonuses that stored cars give. UpgradeCarCashAndCards sends the price and the target level but
 * leaves the local level alone; OnUpgradeLevelSet handles the response. If the server disagrees
 * about the level, ResyncUpgrade fetches the car's details instead, and both ways meet in
 * ParseUpgrade. The performance index and the global bonuses are cached, and both depend on
 * upgrade levels.
 */
#include "game/data/cars/CarUpgradeData.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/AlertsManager.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/DAchievements.h"

using Analytics::Utilities, engine::Value;

bool UserCarData::IsMaxUpgradeLevel() const { return upgradeData->IsMaxLevel(upgradeLevel); }
int UserCarData::GetNumberOfCards() const { return Storage::User().InventoryData().GetNumberOfCarCards(carID); }
int UserCarData::GetNumberOfCardsToUpgrade() const { return DUpgradeData::GetUpgradeCardsRequired(DCar(), upgradeLevel); }
// Cash isn't checked: true means only that the car is below its last level and that there are
// enough cards.
bool UserCarData::CanCarBeUpgraded() const { return GetUpgradeState() == UpgradeState::Purchase; }

UpgradeState UserCarData::GetUpgradeState() const {
  // Tested first, so that no card requirement is looked up beyond the last level. Below it, a
  // requirement of 10 cards gives Purchase with 10 held and NeedCards with 9.
  if (IsMaxUpgradeLevel()) return UpgradeState::MaxLevel;
  return GetNumberOfCards() >= GetNumberOfCardsToUpgrade() ? UpgradeState::Purchase : UpgradeState::NeedCards;
}

void UserCarData::SetUpgradeLevel(int level) {
  upgradeLevel = level;
  // The cached index belongs to the old level, and CurrentPerformanceIndex would go on returning
  // it.
  currentPerformanceIndex.reset();
}

int UserCarData::CurrentPerformanceIndex() const {
  // Without upgrade data the index is 0, which is cached like any other result.
  if (!currentPerformanceIndex) currentPerformanceIndex = upgradeData ? upgradeData->CalculatePI(upgradeLevel) : 0;
  return *currentPerformanceIndex;
}

KovraEngine::CarUpgradeData UserCarData::GetUpgradeDataForRaces() const {
  return KovraEngine::CarUpgradeData::ForLevel(DCar(), upgradeLevel);
}

// ---- upgrading

void UserCarData::UpgradeCarCashAndCards(int level, const Callback& callback) {
  // level is the level to upgrade from. If the caller passes 3 while the car is already at 4,
  // nothing is sent.
  if (level != upgradeLevel) return callback(nullptr, ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  RewardData::Rewards price;
  // What the player pays is negative: a cost of 500 and 10 cards become -500 and -10. The cards
  // are looked up for upgradeLevel, which equals level after the check above.
  price[Data_Common::CurrencyRewards().Cash()] = -DUpgradeData::GetUpgradeCost(DCar(), level);
  price[DCar()] = -GetNumberOfCardsToUpgrade();

  const int nextLevel = level + 1;
  const int levelForServer = upgradeData->LevelToPercent(nextLevel);
  constexpr int upgradeDue = 0;  // the upgrade takes no time
  // CurrentPerformanceIndex can't be used here, since the car is still at the old level.
  const int performanceIndex = upgradeData->CalculatePI(nextLevel);
  Call(Data_Common::ServerCalls().carUpgrade(),
      {RewardData::CompileItemsForServer(price), guid, levelForServer, nextLevel, upgradeDue, performanceIndex}, callback,
      &UserCarData::OnUpgradeLevelSet);
}

void UserCarData::OnUpgradeLevelSet(Row<DServerCall> item, int error, const Callback& callback) {
  // The server has another level than the game, so the details are fetched, and callback waits for
  // them.
  if (error == ErrorCode::CAR_UPGRADE_CANNOT_DOWNGRADE || error == ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL)
    return ResyncUpgrade(error, callback);
  if (error != ErrorCode::SUCCESS) {
    ShowUnhandledError(item, error);
    return callback(item, error);
  }

  // Has to come before the steps below: the garage parts are set for upgradeLevel, and callback
  // should find the new state.
  ParseUpgrade(item, error);
  AlertsManager::ForceUpdateAlertStates({AlertType::Cars_CarOrUpgrade, AlertType::Cars_UpgradeAvailable_Any});
  UserData& user = Storage::User();
  user.GarageData().SetAllPartForLevelNew(DCar(), upgradeLevel);

  Utilities::SetCar(*DCar());
  Utilities::TRANSACTION_CASH = item->PassedData()["items"]["c_Cash"].AsInt();  // the price, which is negative
  Data_Common::Tracking().Event_Metric_Car_Upgrade()->LogEvent();

  DAchievements::Increment("carUpgrades5", 1);
  user.MissionsData().IncrementMissionProgress(
      DMission::eGoalCondition::UpgradeCar, {.Car = DCar(), .UserCarData = shared_from_this()});
  callback(item, error);
}

void UserCarData::ParseUpgrade(Row<DServerCall> item, int error) {
  ParseDetails(item, error);
  Storage::User().CalculateUserLevel();
  // The sums in globalBonuses were made with the cars' earlier upgrade levels.
  ForceRefreshAllGlobalBonuses();
}

void UserCarData::ResyncUpgrade(int error, const Callback& callback) {
  auto& messages = Data_UI::MessagePopup();
  const std::string logText = messages.Error_Car_Sync_Dev()->Body();  // names the reason; the player gets a general message
  ShowUnhandledError(logText, error, {.altMessage = messages.Error_Sync_Dev()});
  // The captured pointer keeps the car alive until the response arrives.
  const Callback onFetched(this, [car = shared_from_this(), error, callback](Row<DServerCall> item, int responseError) {
    car->ParseUpgrade(item, responseError);
    callback(item, error);  // reports the error of the upgrade, not of carGetDetails
  });
  Data_Common::ServerCalls().carGetDetails()->Call(Value::List{guid}, onFetched);
}

// ---- global bonuses, which some cars give to all cars of a type

engine::Static<std::map<eCarType, UserCarData::Bonuses>> UserCarData::globalBonuses;

float UserCarData::GetGlobalBonusPercent(eCarType carType, eUpgradeInfoType infoType) {
  // Keeps infoType within the array that is indexed below.
  if (infoType == eUpgradeInfoType::None || infoType >= eUpgradeInfoType::MAX) return 0;
  auto found = globalBonuses.find(carType);
  // The first request for a type goes through the whole garage; later ones reuse the stored sums.
  if (found == globalBonuses.end()) found = globalBonuses.emplace(carType, CalculateGlobalBonuses(carType)).first;
  return found->second[size_t(infoType)];
}

UserCarData::Bonuses UserCarData::CalculateGlobalBonuses(eCarType carType) {
  Bonuses bonuses{};
  for (const auto& [id, car] : Storage::User().GarageData().StoredCars()) {
    const Row<DUpgradeData> upgrades = car->upgradeData;
    if (!upgrades || !upgrades->HasGlobalBuff()) continue;
    // None stands for all types, so such a car counts for each carType.
    const bool isForThisType = upgrades->globalBonusCars == eCarType::None || upgrades->globalBonusCars == carType;
    // Bonuses of several cars add up: 0.02 and 0.03 in the same category give 0.05.
    if (isForThisType) bonuses.at(size_t(upgrades->globalBonusCategory)) += upgrades->GetGlobalBonusAmount(car->upgradeLevel);
  }
  return bonuses;
}

float UserCarData::GetGlobalBonusStat(eCarType carType, eUpgradeInfoType infoType, float currentStatAmount) {
  // The bonus is a fraction despite the name: 0.05 turns 200 into 210.
  return (1 + GetGlobalBonusPercent(carType, infoType)) * currentStatAmount;
}
