#include "game/profile/UserData.h"
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Value;

struct UserData::Parts {
  UserGarageData garage;
  UserInventoryData inventory;
  UserCaseData cases;
  UserStatsData stats;
  UserSettingsData settings;
  UserProgressData progress;
  UserMissionsData missions;
  UserGiftsData gifts;
  UserStoreData store;
  UserNewsData news;
  UserTutorialData tutorial;

  std::array<Storage*, 11> All() {  // in loading order
    return {&cases, &garage, &inventory, &progress, &settings, &stats, &missions, &gifts, &store, &news, &tutorial};
  }
};

UserData::UserData()
    : parts(std::make_unique<Parts>()),
      garageData(parts->garage),
      inventoryData(parts->inventory),
      caseData(parts->cases),
      statsData(parts->stats),
      settingsData(parts->settings),
      progressData(parts->progress),
      missionsData(parts->missions),
      giftsData(parts->gifts),
      storeData(parts->store),
      newsData(parts->news),
      tutorialData(parts->tutorial) {}
UserData::~UserData() = default;

UserCaseData& Cases() { return Storage::User().CaseData(); }
UserGarageData& Garage() { return Storage::User().GarageData(); }
UserMissionsData& Missions() { return Storage::User().MissionsData(); }
UserProgressData& Progress() { return Storage::User().ProgressData(); }
UserTutorialData& Tutorials() { return Storage::User().TutorialData(); }

void UserData::LoadLocalCache() {
  ServerSettings().LoadLocalCache();
  for (Storage* part : parts->All()) part->LoadLocalCache();
}
void UserData::DeleteLocalCache() {
  ServerSettings().DeleteLocalCache();
  for (Storage* part : parts->All()) part->DeleteLocalCache();
  CarThumbs::DeleteAllCachedThumbs();
  LiveEventInfo::DeleteCachedEventBanners();
}

// ---- currencies and level

int UserData::Cash() const { return inventoryData.GetCurrencyAmount(eCurrencyType::Cash); }
int UserData::Gold() const { return inventoryData.GetCurrencyAmount(eCurrencyType::Gold); }
int UserData::Stars() const { return inventoryData.GetCurrencyAmount(eCurrencyType::Star); }
int UserData::LastAwardedLevel() const { return inventoryData.GetCurrencyAmount(eCurrencyType::Level); }
bool UserData::InFreeRepairPeriod() const { return missionsData.AreRepairsFree(); }

static Row<DUserLevel> LevelRow(int level) { return DUserLevel::GetLevelData(level); }

void UserData::ParseTotalStars(Row<DServerCall> item, int error) {
  if (item && error == ErrorCode::SUCCESS && item->GetData()["totalStars"].IsNumber())
    totalStars = item->GetData()["totalStars"].AsInt();
}
int UserData::PowerLevelTier() const { return LevelRow(UserLevel())->levelTier; }

void UserData::CalculateUserLevel() {
  int upgrades = bonusUpgradePoints;
  for (auto& [guid, car] : garageData.StoredCars()) upgrades += std::max(car->GetUpgradeLevel(), 0);
  levelPoints = upgrades * Data_Upgrades::Settings().Globals()->pointsPerUpgradeLevel;
  currentUserLevel = DUserLevel::GetLevelFromRawPoints(levelPoints);
}

// A level-up leads away from the home screen. After repeated refusals by the server it is postponed until the next upgrade or
// restart; otherwise the player could never get back to the home screen.
struct RefusedLevelUps {
  int count = 0, levelPoints = 0;
  bool ShouldPostpone(int currentPoints) const { return count >= 2 && levelPoints == currentPoints; }
};
static engine::Static<RefusedLevelUps> refusedLevelUps;

bool UserData::IsLevelUpPending() const {
  return !DUserLevel::IsMaxLevel(UserLevel()) && levelPoints >= LevelRow(ClampedLastAwardedLevel())->totalToNextLevel &&
      !refusedLevelUps.ShouldPostpone(levelPoints);
}
bool UserData::ShowLevelUpIfPending(const ScreenSwitchOptions& options) {
  if (!IsLevelUpPending()) return false;
  PendingRewards::SetupRewards(nullptr);
  UIScreenManager::SwitchScreen(UIScreenType::Rewards, options);
  return true;
}

void UserData::LevelUp(const Callback& callback) {
  if (!IsLevelUpPending()) return callback(nullptr, ErrorCode::SUCCESS);
  const Row<DCase> reward = Data_Common::InstantCases().LevelUp();
  const int nextLevel = ClampedLastAwardedLevel() + 1;
  Data_Common::ServerCalls().profileLevelUp()->Call(
      Value::List{nextLevel, UserCaseData::GetCaseCategory(reward->caseType), reward->caseType, reward->id},
      engine::To(this, [this, callback, nextLevel](Row<DServerCall> item, int error) {
        if (!inventoryData.ParseInventoryItemsChanged(item, error)) return;
        if (error == ErrorCode::SUCCESS) caseData.ParseCasesData(item, error);
        refusedLevelUps = RefusedLevelUps{ClampedLastAwardedLevel() >= nextLevel ? 0 : refusedLevelUps.count + 1, levelPoints};
        if (error == ErrorCode::SUCCESS || ErrorCode::IsClientError(error)) return callback(item, error);
        // The server has counted different upgrades than the game.
        RefreshUserInfo(
            {.fullRefresh = true}, engine::To(this, [callback, item, error](Row<DServerCall>, int) { callback(item, error); }));
      }));
}
