/*
 * Owns the parts of the player's profile, hands out references to them, loads and deletes their
 * caches together, and decides and requests level-ups. Points come from the cars in the garage
 * plus the bonus points, while the awarded level is read from the inventory; a level-up is pending
 * when the points outrun that level. LevelUp asks the server for one level, and OnLevelUpAnswered
 * passes the response to the inventory, then to the cases, and counts refusals, which
 * IsLevelUpPending takes into account. CalculateUserLevel has to run before these checks, because
 * they use the points it stored.
 */
#include "game/profile/UserData.h"
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/SessionPolling.h"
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

  // The size has to match the list: with a larger size the last pointers would be null, and the
  // loops over the parts would dereference them.
  std::array<Storage*, 11> All() {  // all parts of the profile, in loading order
    return {&cases, &garage, &inventory, &progress, &settings, &stats, &missions, &gifts, &store, &news, &tutorial};
  }
};

UserData::UserData() : parts(std::make_unique<Parts>()), polling(std::make_unique<SessionPolling>()) {}
// Defined here because the header only declares Parts and SessionPolling, and unique_ptr needs the
// complete types to delete them.
UserData::~UserData() = default;

UserGarageData& UserData::GarageData() const { return parts->garage; }
UserInventoryData& UserData::InventoryData() const { return parts->inventory; }
UserCaseData& UserData::CaseData() const { return parts->cases; }
UserStatsData& UserData::StatsData() const { return parts->stats; }
UserSettingsData& UserData::SettingsData() const { return parts->settings; }
UserProgressData& UserData::ProgressData() const { return parts->progress; }
UserMissionsData& UserData::MissionsData() const { return parts->missions; }
UserGiftsData& UserData::GiftsData() const { return parts->gifts; }
UserStoreData& UserData::StoreData() const { return parts->store; }
UserNewsData& UserData::NewsData() const { return parts->news; }
UserTutorialData& UserData::TutorialData() const { return parts->tutorial; }

// ---- shortcuts

int UserData::Cash() const { return InventoryData().GetCurrencyAmount(eCurrencyType::Cash); }
int UserData::Gold() const { return InventoryData().GetCurrencyAmount(eCurrencyType::Gold); }
int UserData::Stars() const { return InventoryData().GetCurrencyAmount(eCurrencyType::Star); }
bool UserData::InFreeRepairPeriod() const { return MissionsData().AreRepairsFree(); }
void UserData::CheckSessionUpdateTimes(const engine::Callback<>& callback) { polling->Check(callback); }
bool UserData::IsSessionRoutineRunning() const { return polling->IsWaiting(); }

// These functions are declared in Profile.h.
UserCaseData& Cases() { return Storage::User().CaseData(); }
UserGarageData& Garage() { return Storage::User().GarageData(); }
UserMissionsData& Missions() { return Storage::User().MissionsData(); }
UserProgressData& Progress() { return Storage::User().ProgressData(); }
UserTutorialData& Tutorials() { return Storage::User().TutorialData(); }

// ---- local cache

void UserData::LoadLocalCache() {
  ServerSettings().LoadLocalCache();
  for (Storage* part : parts->All()) part->LoadLocalCache();
}
void UserData::DeleteLocalCache() {
  ServerSettings().DeleteLocalCache();
  ClearPrizes();
  totalStars = bonusUpgradePoints = 0;
  // Refusals are matched by points alone, so a next player with the same points would otherwise
  // inherit the postponement.
  refusedLevelUps = {};
  for (Storage* part : parts->All()) part->DeleteLocalCache();
  CarThumbs::DeleteAllCachedThumbs();
  LiveEventInfo::DeleteCachedEventBanners();
}

// ---- stars and level

void UserData::ParseTotalStars(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  // A missing or non-numeric field keeps the previous total.
  if (const Value& stars = item->GetData()["totalStars"]; stars.IsNumber()) totalStars = stars.AsInt();
}

// The level is kept as a currency, so parsing an inventory response is what raises it.
int UserData::LastAwardedLevel() const { return InventoryData().GetCurrencyAmount(eCurrencyType::Level); }
int UserData::PowerLevelTier() const { return DUserLevel::GetLevelData(UserLevel())->levelTier; }

void UserData::CalculateUserLevel() {
  int upgrades = bonusUpgradePoints;
  // A negative upgrade level counts as 0, so that it can't cancel other upgrades: 3 bonus points
  // and cars at 5 and -1 give 8 upgrades.
  for (auto& [guid, car] : GarageData().StoredCars()) upgrades += std::max(car->GetUpgradeLevel(), 0);
  levelPoints = upgrades * Data_Upgrades::Settings().Globals()->pointsPerUpgradeLevel;
  currentUserLevel = DUserLevel::GetLevelFromRawPoints(levelPoints);
}

bool UserData::IsLevelUpPending() const {
  constexpr int maxRefusals = 2;
  // Any change of the points, up or down, ends the postponement.
  const bool isPostponed = refusedLevelUps.count >= maxRefusals && refusedLevelUps.levelPoints == levelPoints;
  // Measured from the awarded level, not the visible one, so regaining lost upgrades doesn't award
  // a level twice.
  const bool hasEnoughPoints = levelPoints >= DUserLevel::GetLevelData(RawLevel())->totalToNextLevel;
  return hasEnoughPoints && !isPostponed && !DUserLevel::IsMaxLevel(UserLevel());
}
bool UserData::ShowLevelUpIfPending(const ScreenSwitchOptions& options) {
  if (!IsLevelUpPending()) return false;
  PendingRewards::SetupRewards(nullptr);  // the rewards screen shows no case, but the level-up
  UIScreenManager::SwitchScreen(UIScreenType::Rewards, options);
  return true;
}

void UserData::LevelUp(const Callback& callback) {
  // Callers get a null call together with SUCCESS here, so they can't rely on the call being set.
  if (!IsLevelUpPending()) return callback(nullptr, ErrorCode::SUCCESS);
  // One level per call: with level 4 awarded and points for level 6, this asks for 5, and the
  // level-up stays pending for another call.
  const int nextLevel = RawLevel() + 1;
  const Row<DCase> reward = Data_Common::InstantCases().LevelUp();
  Data_Common::ServerCalls().profileLevelUp()->Call(
      Value::List{nextLevel, UserCaseData::GetCaseCategory(reward->caseType), reward->caseType, reward->id},
      engine::To(this,
          [this, nextLevel, callback](Row<DServerCall> item, int error) { OnLevelUpAnswered(item, error, nextLevel, callback); }));
}

void UserData::OnLevelUpAnswered(Row<DServerCall> item, int error, int nextLevel, const Callback& callback) {
  // Also reads the awarded level.
  const bool isRepeated = !InventoryData().ParseInventoryItemsChanged(item, error);
  // The callback doesn't run on this path, and no refusal is counted.
  if (isRepeated) return;  // a popup offers the missing currency, and repeats the call
  if (error == ErrorCode::SUCCESS) CaseData().ParseCasesData(item, error);
  // Judged by the level, not by the error: a successful response that leaves the level unchanged
  // counts as a refusal, too.
  const bool isAwarded = RawLevel() >= nextLevel;
  // The count survives a change of points. After two refusals at 80 points, an upgrade to 90
  // allows a new attempt, but a single refusal there makes the count 3 and postpones again.
  refusedLevelUps = {.count = isAwarded ? 0 : refusedLevelUps.count + 1, .levelPoints = levelPoints};

  // On other errors the callback waits for the refresh, and then gets the original error, whatever
  // the refresh returned.
  if (error == ErrorCode::SUCCESS || ErrorCode::IsClientError(error)) return callback(item, error);
  // The server has counted different upgrades than the game, so the whole profile is loaded again.
  RefreshUserInfo(
      {.fullRefresh = true}, engine::To(this, [item, error, callback](Row<DServerCall>, int) { callback(item, error); }));
}
