#include "profile/UserData.h"
#include "data/player/DUserLevel.h"
#include "data/sheets/common/InstantCases.h"
#include "data/sheets/common/ServerCalls.h"
#include "data/sheets/upgrades/Settings.h"
#include "meta/events/LiveEventInfo.h"
#include "profile/ErrorCode.h"
#include "profile/ServerSettings.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/results/RewardsScreen.h"
#include "vehicle/assembly/CarThumbs.h"

using engine::Value;

UserData::UserData() = default;
UserData::~UserData() = default;

std::array<Storage*, 11> UserData::Parts() {
  return {&caseData,     &garageData, &inventoryData, &progressData, &settingsData, &statsData,
          &missionsData, &giftsData,  &storeData,     &newsData,     &tutorialData};
}
void UserData::LoadLocalCache() {
  ServerSettings().LoadLocalCache();
  for (Storage* part : Parts()) part->LoadLocalCache();
}
void UserData::DeleteLocalCache() {
  ServerSettings().DeleteLocalCache();
  for (Storage* part : Parts()) part->DeleteLocalCache();
  CarThumbs::DeleteAllCachedThumbs();
  LiveEventInfo::DeleteCachedEventBanners();
}

// ---- level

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

bool UserData::IsLevelUpPending() const {
  return !DUserLevel::IsMaxLevel(UserLevel()) && levelPoints >= LevelRow(ClampedLastAwardedLevel())->totalToNextLevel;
}
bool UserData::ShowLevelUpIfPending(bool forceIfTransitioning, bool recordScreenHistory) {
  if (!IsLevelUpPending()) return false;
  RewardsScreen::SetupRewards(nullptr, false);
  UIScreenManager::SwitchScreen(UIScreenType::Rewards, forceIfTransitioning, recordScreenHistory);
  return true;
}

void UserData::LevelUp(const Callback& callback) {
  if (!IsLevelUpPending()) return callback(nullptr, ErrorCode::SUCCESS);
  const Row<DCase> reward = Data_Common::InstantCases().LevelUp();
  Data_Common::ServerCalls().profileLevelUp()->Call(
      Value::List{ClampedLastAwardedLevel() + 1, UserCaseData::GetCaseCategory(reward->caseType), reward->caseType, reward->id},
      {this, [this, callback](Row<DServerCall> item, int error) {
        if (!inventoryData.ParseInventoryItemsChanged(item, error)) return;
        if (error == ErrorCode::SUCCESS) caseData.ParseCasesData(item, error);
        callback(item, error);
      }});
}
