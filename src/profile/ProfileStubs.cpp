// What is declared but not written yet.
#include "data/cars/CarUpgradeData.h"
#include "meta/cases/RewardData.h"
#include "meta/events/EventInfos.h"
#include "meta/missions/MissionData.h"
#include "meta/versus/VersusInfo.h"
#include "profile/ServerSyncTimer.h"
#include "profile/UserData.h"
#include "ui/garage/DeprecatedCarsData.h"
#include "ui/garage/FavouritePreset.h"

Row<::DCar> UserCarData::DCar() const { return engine::NotBuilt("UserCarData::DCar"); }
void UserCarData::SetNew(bool) { engine::NotBuilt("UserCarData::SetNew"); }
void UserCarData::CarNoLongerOnLoan() { engine::NotBuilt("UserCarData::CarNoLongerOnLoan"); }
void UserCarData::ParseServerCarData(const engine::Value&) { engine::NotBuilt("UserCarData::ParseServerCarData"); }
void UserCarData::LoadCache() { engine::NotBuilt("UserCarData::LoadCache"); }
void UserCarData::DeleteCache() { engine::NotBuilt("UserCarData::DeleteCache"); }
bool UserCarData::IsMaxUpgradeLevel() const { return engine::NotBuilt("UserCarData::IsMaxUpgradeLevel"); }
int UserCarData::GetNumberOfCards() const { return engine::NotBuilt("UserCarData::GetNumberOfCards"); }
int UserCarData::GetNumberOfCardsToUpgrade() const { return engine::NotBuilt("UserCarData::GetNumberOfCardsToUpgrade"); }
bool UserCarData::CanCarBeUpgraded() const { return engine::NotBuilt("UserCarData::CanCarBeUpgraded"); }
UpgradeState UserCarData::GetUpgradeState() const { return engine::NotBuilt("UserCarData::GetUpgradeState"); }
void UserCarData::UpgradeCarCashAndCards(int, const Callback&) { engine::NotBuilt("UserCarData::UpgradeCarCashAndCards"); }
int UserCarData::CurrentPerformanceIndex() { return engine::NotBuilt("UserCarData::CurrentPerformanceIndex"); }
KovraEngine::CarUpgradeData UserCarData::GetUpgradeDataForRaces() const { return engine::NotBuilt("UserCarData::GetUpgradeDataForRaces"); }
float UserCarData::GetGlobalBonusPercent(eCarType, eUpgradeInfoType) { return engine::NotBuilt("UserCarData::GetGlobalBonusPercent"); }
float UserCarData::GetGlobalBonusStat(eCarType, eUpgradeInfoType, float currentStatAmount) {
  return engine::NotBuilt("UserCarData::GetGlobalBonusStat"), currentStatAmount;
}
float UserCarData::Damage() const { return engine::NotBuilt("UserCarData::Damage"); }
bool UserCarData::IsCarDrivable() const { return engine::NotBuilt("UserCarData::IsCarDrivable"); }
int64_t UserCarData::TimeToRepair() const { return engine::NotBuilt("UserCarData::TimeToRepair"); }
bool UserCarData::IsRepairFinished() const { return engine::NotBuilt("UserCarData::IsRepairFinished"); }
float UserCarData::RepairPercent() const { return engine::NotBuilt("UserCarData::RepairPercent"); }
float UserCarData::RepairTime() const { return engine::NotBuilt("UserCarData::RepairTime"); }
int UserCarData::RepairCost() const { return engine::NotBuilt("UserCarData::RepairCost"); }
void UserCarData::ParseCarDamage(const engine::Value&) { engine::NotBuilt("UserCarData::ParseCarDamage"); }
void UserCarData::ParseCarDamage(int, int64_t, int64_t) { engine::NotBuilt("UserCarData::ParseCarDamage"); }
void UserCarData::InstantRepairCar(const Callback&) { engine::NotBuilt("UserCarData::InstantRepairCar"); }
void UserCarData::SpeedUpRepair(const Callback&) { engine::NotBuilt("UserCarData::SpeedUpRepair"); }
bool UserCarData::IsPartOwned(Row<DPart>) const { return engine::NotBuilt("UserCarData::IsPartOwned"); }
bool UserCarData::IsPartInstalled(Row<DPart>) const { return engine::NotBuilt("UserCarData::IsPartInstalled"); }
bool UserCarData::IsPartNew(Row<DPart>) const { return engine::NotBuilt("UserCarData::IsPartNew"); }
void UserCarData::SetPart(Row<DPart>, engine::Ref<Vehicle>, bool) { engine::NotBuilt("UserCarData::SetPart"); }
void UserCarData::SetVisualsChanged(std::optional<Descriptor>) { engine::NotBuilt("UserCarData::SetVisualsChanged"); }
void UserCarData::SetVisualsChanged(const Descriptor&, engine::Ref<Vehicle>) { engine::NotBuilt("UserCarData::SetVisualsChanged"); }
void UserCarData::SetNewCarVisualsFromServer(Descriptor, engine::Ref<Vehicle>) { engine::NotBuilt("UserCarData::SetNewCarVisualsFromServer"); }
void UserCarData::ResetCarVisuals() { engine::NotBuilt("UserCarData::ResetCarVisuals"); }
void UserCarData::UndoPreviewPart(engine::Ref<Vehicle>) { engine::NotBuilt("UserCarData::UndoPreviewPart"); }
void UserCarData::RandomiseCar(engine::Ref<Vehicle>) { engine::NotBuilt("UserCarData::RandomiseCar"); }
void UserCarData::SendChangedVisualsToServer(const Callback&) { engine::NotBuilt("UserCarData::SendChangedVisualsToServer"); }
int UserCarData::GetMaxFavouriteSlots() { return engine::NotBuilt("UserCarData::GetMaxFavouriteSlots"); }
int UserCarData::GetNextFavouriteSlotCost() const { return engine::NotBuilt("UserCarData::GetNextFavouriteSlotCost"); }
void UserCarData::PurchaseNewFavouriteSlot(const Callback&) { engine::NotBuilt("UserCarData::PurchaseNewFavouriteSlot"); }
engine::Shared<FavouritePreset> UserCarData::GetFavourite(int) const { return engine::NotBuilt("UserCarData::GetFavourite"); }
engine::Ref<engine::Texture> UserCarData::GetFavouriteThumbnail(int) const { return engine::NotBuilt("UserCarData::GetFavouriteThumbnail"); }
int UserCarData::GetFavouriteIndexFromCustomiseData(const Descriptor&) const { return engine::NotBuilt("UserCarData::GetFavouriteIndexFromCustomiseData"); }
bool UserCarData::IsFavouriteOneOfDefaults(const Descriptor&) const { return engine::NotBuilt("UserCarData::IsFavouriteOneOfDefaults"); }
bool UserCarData::IsCurrentCustomiseDataInFavourites(bool) const { return engine::NotBuilt("UserCarData::IsCurrentCustomiseDataInFavourites"); }
void UserCarData::AddFavourite(const Descriptor&, engine::Ref<engine::Texture>, const Callback&) { engine::NotBuilt("UserCarData::AddFavourite"); }
void UserCarData::RemoveFavorite(int, const Callback&) { engine::NotBuilt("UserCarData::RemoveFavorite"); }
void UserCarData::ParseFavourites(const engine::Value&) { engine::NotBuilt("UserCarData::ParseFavourites"); }
void UserCarData::CacheFavourites() const { engine::NotBuilt("UserCarData::CacheFavourites"); }
void UserCarData::LoadFavourites() { engine::NotBuilt("UserCarData::LoadFavourites"); }
void UserCarData::UnloadFavouriteThumbnails() const { engine::NotBuilt("UserCarData::UnloadFavouriteThumbnails"); }
void UserCarData::DeleteFavourites() { engine::NotBuilt("UserCarData::DeleteFavourites"); }
void UserCarData::DeleteAllFavourites() { engine::NotBuilt("UserCarData::DeleteAllFavourites"); }
std::string UserCarData::CachedCurrentThumbPath() { return engine::NotBuilt("UserCarData::CachedCurrentThumbPath"); }
void UserCarData::SaveCurrentThumb(engine::Ref<engine::Texture>) { engine::NotBuilt("UserCarData::SaveCurrentThumb"); }
engine::Ref<engine::RunningRoutine> UserCarData::SaveCurrentThumbAsync(engine::Ref<engine::Texture>) { return engine::NotBuilt("UserCarData::SaveCurrentThumbAsync"); }
engine::Routine UserCarData::WaitForSaveCurrentThumbAsync(engine::Ref<engine::Texture>) { engine::NotBuilt("UserCarData::WaitForSaveCurrentThumbAsync"); return {}; }
UserGarageData::Car UserGarageData::GetTypeOfCarFromGarage(Row<DCar>, bool) const { return engine::NotBuilt("UserGarageData::GetTypeOfCarFromGarage"); }
UserGarageData::Car UserGarageData::GetTypeOfCarFromGarage(Row<DCar>, bool*) const { return engine::NotBuilt("UserGarageData::GetTypeOfCarFromGarage"); }
UserGarageData::Car UserGarageData::GetTypeOfCarFromGarage(const std::string&, bool*) const { return engine::NotBuilt("UserGarageData::GetTypeOfCarFromGarage"); }
int UserGarageData::GetNumberOfCarsInGarage(bool) const { return engine::NotBuilt("UserGarageData::GetNumberOfCarsInGarage"); }
bool UserGarageData::IsCarInGarage(const std::string&, bool) const { return engine::NotBuilt("UserGarageData::IsCarInGarage"); }
bool UserGarageData::IsCarInGarage(eCarType, bool) const { return engine::NotBuilt("UserGarageData::IsCarInGarage"); }
bool UserGarageData::IsCarInGarage(eCarTier, bool) const { return engine::NotBuilt("UserGarageData::IsCarInGarage"); }
bool UserGarageData::HasAnyCarsOfRarity(eRarity, bool) const { return engine::NotBuilt("UserGarageData::HasAnyCarsOfRarity"); }
bool UserGarageData::IsAnyCarNew() const { return engine::NotBuilt("UserGarageData::IsAnyCarNew"); }
bool UserGarageData::IsAnyCarUpgradeable() const { return engine::NotBuilt("UserGarageData::IsAnyCarUpgradeable"); }
bool UserGarageData::IsAnyCarUpgradeableAndCanAfford() const { return engine::NotBuilt("UserGarageData::IsAnyCarUpgradeableAndCanAfford"); }
std::vector<std::string> UserGarageData::GetCarsThatRequireRefresh() const { return engine::NotBuilt("UserGarageData::GetCarsThatRequireRefresh"); }
std::vector<std::string> UserGarageData::ListOfGarage(bool) const { return engine::NotBuilt("UserGarageData::ListOfGarage"); }
std::vector<std::string> UserGarageData::GetCarGUIDs(const std::vector<std::string>&, bool) const { return engine::NotBuilt("UserGarageData::GetCarGUIDs"); }
std::string UserGarageData::HashOfGarage(std::string&, bool) const { return engine::NotBuilt("UserGarageData::HashOfGarage"); }
bool UserGarageData::IsCustomisePartUnlocked(Row<DCar>, Row<DPart>) const { return engine::NotBuilt("UserGarageData::IsCustomisePartUnlocked"); }
bool UserGarageData::IsCustomisePartNew(Row<DCar>, Row<DPart>) const { return engine::NotBuilt("UserGarageData::IsCustomisePartNew"); }
const UserGarageData::Parts* UserGarageData::GetPurchasesForCar(Row<DCar>) const { return engine::NotBuilt("UserGarageData::GetPurchasesForCar"); }
void UserGarageData::SetPartAsNotNew(Row<DCar>, Row<DPart>) { engine::NotBuilt("UserGarageData::SetPartAsNotNew"); }
void UserGarageData::SetAllPartForLevelNew(Row<DCar>, int) { engine::NotBuilt("UserGarageData::SetAllPartForLevelNew"); }
void UserGarageData::ParseServerGarageData(Row<DServerCall>, int) { engine::NotBuilt("UserGarageData::ParseServerGarageData"); }
void UserGarageData::ParseCar(const std::string&, const engine::Value&, bool&) { engine::NotBuilt("UserGarageData::ParseCar"); }
void UserGarageData::ParseNewCars(Row<DServerCall>, int) { engine::NotBuilt("UserGarageData::ParseNewCars"); }
void UserGarageData::ParseCustomiseParts(Row<DServerCall>) { engine::NotBuilt("UserGarageData::ParseCustomiseParts"); }
void UserGarageData::ParseDeprecatedCars(const engine::Value&) { engine::NotBuilt("UserGarageData::ParseDeprecatedCars"); }
Row<DServerCall> UserGarageData::GetMyCarsDetails(bool, const Callback&) { return engine::NotBuilt("UserGarageData::GetMyCarsDetails"); }
void UserGarageData::AddCar(Row<DCar>, const Callback&) { engine::NotBuilt("UserGarageData::AddCar"); }
void UserGarageData::AddCars(const std::vector<Row<DCar>>&, const Callback&) { engine::NotBuilt("UserGarageData::AddCars"); }
void UserGarageData::UnlockSpecialEventCar(engine::Shared<SpecialEventInfo>, const Callback&) { engine::NotBuilt("UserGarageData::UnlockSpecialEventCar"); }
void UserGarageData::RemoveCar(const std::string&, const Callback&) { engine::NotBuilt("UserGarageData::RemoveCar"); }
void UserGarageData::RemoveAllCars() { engine::NotBuilt("UserGarageData::RemoveAllCars"); }
void UserGarageData::MigrateSpecialCarToGarage(const std::string&) { engine::NotBuilt("UserGarageData::MigrateSpecialCarToGarage"); }
void UserGarageData::RemoveFailedSpecialCar(const std::string&) { engine::NotBuilt("UserGarageData::RemoveFailedSpecialCar"); }
void UserGarageData::ForceCarRemove(const std::string&, bool) { engine::NotBuilt("UserGarageData::ForceCarRemove"); }
void UserGarageData::ForceSaveGarageCache() const { engine::NotBuilt("UserGarageData::ForceSaveGarageCache"); }
void UserGarageData::LoadLocalCache() { engine::NotBuilt("UserGarageData::LoadLocalCache"); }
void UserGarageData::DeleteLocalCache() { engine::NotBuilt("UserGarageData::DeleteLocalCache"); }
bool UserProgressData::IsPastRoundGracePeriod() const { return engine::NotBuilt("UserProgressData::IsPastRoundGracePeriod"); }
bool UserProgressData::IsSkipFree() const { return engine::NotBuilt("UserProgressData::IsSkipFree"); }
int UserProgressData::SkipCost() const { return engine::NotBuilt("UserProgressData::SkipCost"); }
void UserProgressData::SpendRaceSkip(Row<DRace>, const Callback&) { engine::NotBuilt("UserProgressData::SpendRaceSkip"); }
void UserProgressData::ParseServerRaceSkipData(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseServerRaceSkipData"); }
int UserProgressData::ExtenderCost() const { return engine::NotBuilt("UserProgressData::ExtenderCost"); }
int UserProgressData::CalculateExtenderCost(int, float, int) { return engine::NotBuilt("UserProgressData::CalculateExtenderCost"); }
int UserProgressData::GetLadderRoundProgress(const std::string&) const { return engine::NotBuilt("UserProgressData::GetLadderRoundProgress"); }
void UserProgressData::ParseLadderProgress(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseLadderProgress"); }
void UserProgressData::ParseLadderProgressWithRounds(const engine::Value&) { engine::NotBuilt("UserProgressData::ParseLadderProgressWithRounds"); }
void UserProgressData::ParseLadderProgress(const engine::Value&, const std::string&) { engine::NotBuilt("UserProgressData::ParseLadderProgress"); }
const std::string& UserProgressData::FormattedRaceStats() { static std::string none; return engine::NotBuilt("UserProgressData::FormattedRaceStats"), none; }
void UserProgressData::IncrementRaceStats(const std::string&) { engine::NotBuilt("UserProgressData::IncrementRaceStats"); }
void UserProgressData::ParseRaceStats(const engine::Value&) { engine::NotBuilt("UserProgressData::ParseRaceStats"); }
void UserProgressData::SetMiscData(const std::string&, const MiscData::Text&, bool) { engine::NotBuilt("UserProgressData::SetMiscData"); }
bool UserProgressData::IsRequiredToSendMiscData() const { return engine::NotBuilt("UserProgressData::IsRequiredToSendMiscData"); }
void UserProgressData::GetMiscData(engine::Value::Map&) const { engine::NotBuilt("UserProgressData::GetMiscData"); }
void UserProgressData::SendMiscDataIfRequired(const Callback&) { engine::NotBuilt("UserProgressData::SendMiscDataIfRequired"); }
void UserProgressData::ParseMiscData(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseMiscData"); }
void UserProgressData::AddEventInfo(engine::Shared<EventInfo>) { engine::NotBuilt("UserProgressData::AddEventInfo"); }
void UserProgressData::RemoveEventInfo(engine::Shared<EventInfo>) { engine::NotBuilt("UserProgressData::RemoveEventInfo"); }
const UserProgressData::Events& UserProgressData::GetEventsOfType(::eGameMode) const { static UserProgressData::Events none; return engine::NotBuilt("UserProgressData::GetEventsOfType"), none; }
engine::Shared<EventInfo> UserProgressData::GetEventInfo(::eGameMode, const std::string&) const { return engine::NotBuilt("UserProgressData::GetEventInfo"); }
engine::Shared<EventInfo> UserProgressData::GetEventInfo(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetEventInfo"); }
engine::Shared<ChallengeInfo> UserProgressData::GetChallengeInfo(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetChallengeInfo"); }
engine::Shared<VersusInfo> UserProgressData::GetVersusInfo(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetVersusInfo"); }
engine::Shared<SpecialEventInfo> UserProgressData::GetSpecialEventInfo(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetSpecialEventInfo"); }
engine::Shared<ChainEventInfo> UserProgressData::GetChainEventInfo(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetChainEventInfo"); }
engine::Shared<ChainEventInfo> UserProgressData::GetChainEventInfo(const std::string&) const { return engine::NotBuilt("UserProgressData::GetChainEventInfo"); }
engine::Shared<CommunityEventInfo> UserProgressData::GetCommunityEventInfo(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetCommunityEventInfo"); }
engine::Shared<LeaderboardEventInfo> UserProgressData::GetLeaderboardEventInfo(Row<DGameMode>) const { return engine::NotBuilt("UserProgressData::GetLeaderboardEventInfo"); }
engine::Shared<SpecialEventInfo> UserProgressData::GetSpecialEventInfoForCar(Row<DCar>) const { return engine::NotBuilt("UserProgressData::GetSpecialEventInfoForCar"); }
bool UserProgressData::HasNewEvent() const { return engine::NotBuilt("UserProgressData::HasNewEvent"); }
bool UserProgressData::HasClaimableChallenge() const { return engine::NotBuilt("UserProgressData::HasClaimableChallenge"); }
void UserProgressData::CheckSpecialEventsCompletion() { engine::NotBuilt("UserProgressData::CheckSpecialEventsCompletion"); }
engine::Shared<SpecialEventInfo> UserProgressData::GetSpecialEventClaimedCase() const { return engine::NotBuilt("UserProgressData::GetSpecialEventClaimedCase"); }
Row<DServerCall> UserProgressData::RefreshLiveEvents(const Callback&) { return engine::NotBuilt("UserProgressData::RefreshLiveEvents"); }
Row<DServerCall> UserProgressData::RefreshCommunityEvents(const Callback&) { return engine::NotBuilt("UserProgressData::RefreshCommunityEvents"); }
void UserProgressData::RefreshChallenges(const Callback&) { engine::NotBuilt("UserProgressData::RefreshChallenges"); }
void UserProgressData::ParseServerChallengeData(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseServerChallengeData"); }
void UserProgressData::ParseServerSpecialEventData(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseServerSpecialEventData"); }
void UserProgressData::ParseServerChainEventData(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseServerChainEventData"); }
void UserProgressData::ParseCommunityEventData(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseCommunityEventData"); }
void UserProgressData::ParseServerVersusData(Row<DServerCall>, int) { engine::NotBuilt("UserProgressData::ParseServerVersusData"); }
void UserProgressData::LoadLocalCache() { engine::NotBuilt("UserProgressData::LoadLocalCache"); }
void UserProgressData::DeleteLocalCache() { engine::NotBuilt("UserProgressData::DeleteLocalCache"); }
int UserInventoryData::GetCurrencyAmount(eCurrencyType) const { return engine::NotBuilt("UserInventoryData::GetCurrencyAmount"); }
int UserInventoryData::GetNumberOfCarCards(Row<DCar>) const { return engine::NotBuilt("UserInventoryData::GetNumberOfCarCards"); }
int UserInventoryData::GetNumberOfCarCards(const std::string&) const { return engine::NotBuilt("UserInventoryData::GetNumberOfCarCards"); }
int UserInventoryData::GetNumberOfPowerup(Row<DPowerup>) const { return engine::NotBuilt("UserInventoryData::GetNumberOfPowerup"); }
int UserInventoryData::GetNumberOfPowerup(const std::string&) const { return engine::NotBuilt("UserInventoryData::GetNumberOfPowerup"); }
std::vector<Row<DPowerup>> UserInventoryData::GetAllPowerups() const { return engine::NotBuilt("UserInventoryData::GetAllPowerups"); }
void UserInventoryData::ChangeCurrencyAmount(eCurrencyType, int, const Callback&) { engine::NotBuilt("UserInventoryData::ChangeCurrencyAmount"); }
void UserInventoryData::AttemptToPurchase(eCurrencyType, int, const std::vector<Row<DRewardable>>&, const std::vector<int>&, const Callback&) { engine::NotBuilt("UserInventoryData::AttemptToPurchase"); }
void UserInventoryData::SendRewardsToServer(Row<DRewardable>, int, const Callback&) { engine::NotBuilt("UserInventoryData::SendRewardsToServer"); }
void UserInventoryData::SendRewardsToServer(const RewardData&, const Callback&) { engine::NotBuilt("UserInventoryData::SendRewardsToServer"); }
void UserInventoryData::RefreshInventory(const Callback&) { engine::NotBuilt("UserInventoryData::RefreshInventory"); }
bool UserInventoryData::ParseInventoryItemsChanged(Row<DServerCall>, int) { return engine::NotBuilt("UserInventoryData::ParseInventoryItemsChanged"), true; }
void UserInventoryData::ParseItem(Row<DRewardable>, int) { engine::NotBuilt("UserInventoryData::ParseItem"); }
void UserInventoryData::LoadLocalCache() { engine::NotBuilt("UserInventoryData::LoadLocalCache"); }
void UserInventoryData::DeleteLocalCache() { engine::NotBuilt("UserInventoryData::DeleteLocalCache"); }
int64_t UserStatsData::PlayTimeTicks() const { return engine::NotBuilt("UserStatsData::PlayTimeTicks"); }
bool UserStatsData::CheckVersionAndReturningRewards() { return engine::NotBuilt("UserStatsData::CheckVersionAndReturningRewards"); }
void UserStatsData::ClaimVersionOrUserReward() { engine::NotBuilt("UserStatsData::ClaimVersionOrUserReward"); }
void UserStatsData::SetVersionUpdateRewardClaimed() { engine::NotBuilt("UserStatsData::SetVersionUpdateRewardClaimed"); }
void UserStatsData::SetUserReturnedRewardClaimed() { engine::NotBuilt("UserStatsData::SetUserReturnedRewardClaimed"); }
void UserStatsData::ParseStatsData(const engine::Value&) { engine::NotBuilt("UserStatsData::ParseStatsData"); }
void UserStatsData::ParsePlaytimeData(const engine::Value&) { engine::NotBuilt("UserStatsData::ParsePlaytimeData"); }
void UserStatsData::StatsChanged() { engine::NotBuilt("UserStatsData::StatsChanged"); }
void UserStatsData::PlaytimeChanged() { engine::NotBuilt("UserStatsData::PlaytimeChanged"); }
void UserStatsData::OnAppAwake() { engine::NotBuilt("UserStatsData::OnAppAwake"); }
void UserStatsData::OnAppSleep() { engine::NotBuilt("UserStatsData::OnAppSleep"); }
std::optional<UserStatsData::VersionNumber> UserStatsData::ParseVersion(const std::string&) { return engine::NotBuilt("UserStatsData::ParseVersion"); }
void UserStatsData::GetVersion(const std::string&, int&, int&, int&) { engine::NotBuilt("UserStatsData::GetVersion"); }
void UserStatsData::DeleteLocalCache() { engine::NotBuilt("UserStatsData::DeleteLocalCache"); }
int UserTutorialData::GetTutorialProgress(Tutorial) const { return engine::NotBuilt("UserTutorialData::GetTutorialProgress"), TutorialCompleteValue; }
bool UserTutorialData::HasCompletedTutorial() const { return engine::NotBuilt("UserTutorialData::HasCompletedTutorial"); }
void UserTutorialData::SetTutorialProgress(Tutorial, int, bool) { engine::NotBuilt("UserTutorialData::SetTutorialProgress"); }
void UserTutorialData::ParseServerTutorialProgress(const engine::Value&) { engine::NotBuilt("UserTutorialData::ParseServerTutorialProgress"); }
void UserTutorialData::DeleteLocalCache() { engine::NotBuilt("UserTutorialData::DeleteLocalCache"); }
void UserData::LoadLocalCache() { engine::NotBuilt("UserData::LoadLocalCache"); }
void UserData::DeleteLocalCache() { engine::NotBuilt("UserData::DeleteLocalCache"); }
void UserData::ParseTotalStars(Row<DServerCall>, int) { engine::NotBuilt("UserData::ParseTotalStars"); }
int UserData::PowerLevelTier() const { return engine::NotBuilt("UserData::PowerLevelTier"), 1; }
void UserData::CalculateUserLevel() { engine::NotBuilt("UserData::CalculateUserLevel"); }
bool UserData::IsLevelUpPending() const { return engine::NotBuilt("UserData::IsLevelUpPending"); }
bool UserData::ShowLevelUpIfPending(bool, bool) { return engine::NotBuilt("UserData::ShowLevelUpIfPending"); }
void UserData::LevelUp(const Callback&) { engine::NotBuilt("UserData::LevelUp"); }
void UserData::ParsePrizes(Row<DServerCall>, int) { engine::NotBuilt("UserData::ParsePrizes"); }
UserData::Prize UserData::GetNextPrize() const { return engine::NotBuilt("UserData::GetNextPrize"); }
UserData::Prize UserData::GetPrize(PrizeSource) const { return engine::NotBuilt("UserData::GetPrize"); }
UserData::Prize UserData::GetPrize(int) const { return engine::NotBuilt("UserData::GetPrize"); }
void UserData::SetAge(int) { engine::NotBuilt("UserData::SetAge"); }
bool UserData::IsLoggedIn() const { return engine::NotBuilt("UserData::IsLoggedIn"); }
bool UserData::HasSessionID() const { return engine::NotBuilt("UserData::HasSessionID"); }
bool UserData::WillDisconnectRevertToGuest(SocialNetworkID) const { return engine::NotBuilt("UserData::WillDisconnectRevertToGuest"); }
void UserData::InitUserAndServer(const Callback&) { engine::NotBuilt("UserData::InitUserAndServer"); }
void UserData::SecurityReInit(const Callback&) { engine::NotBuilt("UserData::SecurityReInit"); }
void UserData::LoginGuest(const Callback&, int, bool) { engine::NotBuilt("UserData::LoginGuest"); }
void UserData::LoginUser(const std::string&, const std::string&, const Callback&) { engine::NotBuilt("UserData::LoginUser"); }
void UserData::Logout(const Callback&) { engine::NotBuilt("UserData::Logout"); }
void UserData::DeleteAccount(const Callback&) { engine::NotBuilt("UserData::DeleteAccount"); }
void UserData::ResetUserData() { engine::NotBuilt("UserData::ResetUserData"); }
void UserData::GDPRForgetMe() { engine::NotBuilt("UserData::GDPRForgetMe"); }
void UserData::OnUserDataReturned(Row<DServerCall>, int) { engine::NotBuilt("UserData::OnUserDataReturned"); }
void UserData::SetLanguageAndCountry(Row<DServerCall>, int) { engine::NotBuilt("UserData::SetLanguageAndCountry"); }
void UserData::RefreshUserInfo(bool, const Callback&) { engine::NotBuilt("UserData::RefreshUserInfo"); }
void UserData::RefreshUserInfoStore(bool, const Callback&) { engine::NotBuilt("UserData::RefreshUserInfoStore"); }
void UserData::ConfirmDeviceActive(const Callback&) { engine::NotBuilt("UserData::ConfirmDeviceActive"); }
void UserData::CheckSessionUpdateTimes(const engine::Callback<>&) { engine::NotBuilt("UserData::CheckSessionUpdateTimes"); }
void UserData::SetGuestName(int, int, int, const Callback&) { engine::NotBuilt("UserData::SetGuestName"); }
void UserData::ChangePassword(const std::string&, const std::string&, const Callback&) { engine::NotBuilt("UserData::ChangePassword"); }
void UserData::GetProfileAvatar(bool, const AvatarCallback&) { engine::NotBuilt("UserData::GetProfileAvatar"); }
void UserData::UnloadTexture() { engine::NotBuilt("UserData::UnloadTexture"); }
void UserData::SetInBuiltAvatar(int, Texture, const Callback&) { engine::NotBuilt("UserData::SetInBuiltAvatar"); }
void UserData::SetSocialAvatar(SocialNetworkID, Texture, const Callback&) { engine::NotBuilt("UserData::SetSocialAvatar"); }
void UserData::GetUserNames(const Callback&) { engine::NotBuilt("UserData::GetUserNames"); }
void UserData::LoadAllSocialAvatars(const Callback&) { engine::NotBuilt("UserData::LoadAllSocialAvatars"); }
UserData::Texture UserData::GetSocialAvatar(SocialNetworkID) const { return engine::NotBuilt("UserData::GetSocialAvatar"); }
int RewardData::GetCurrenyReward(const std::string&) const { return engine::NotBuilt("RewardData::GetCurrenyReward"); }
std::string RewardData::ToString() const { return engine::NotBuilt("RewardData::ToString"); }
void RewardData::AddRewards(Row<DRewardable>, int) { engine::NotBuilt("RewardData::AddRewards"); }
void RewardData::AddRewards(const std::vector<Row<DRewardable>>&, const std::vector<int>&) { engine::NotBuilt("RewardData::AddRewards"); }
void RewardData::RemoveReward(Row<DRewardable>, bool) { engine::NotBuilt("RewardData::RemoveReward"); }
void RewardData::CompileRewardsForServer(engine::Value&, engine::Value&, engine::Value&) const { engine::NotBuilt("RewardData::CompileRewardsForServer"); }
void RewardData::CompileRewardsForServer(engine::Value::Map&) const { engine::NotBuilt("RewardData::CompileRewardsForServer"); }
std::string RewardData::GetRewardServerIDString(Row<DRewardable>) { return engine::NotBuilt("RewardData::GetRewardServerIDString"); }
engine::Value RewardData::CompileItemsForServer(const Rewards&) { return engine::NotBuilt("RewardData::CompileItemsForServer"); }
engine::Value RewardData::CompileItemsForServer(Row<DRewardable>, int) { return engine::NotBuilt("RewardData::CompileItemsForServer"); }
engine::Value RewardData::CompileCarPartsForServer(const std::vector<Row<DCustomiseUnlock>>&) { return engine::NotBuilt("RewardData::CompileCarPartsForServer"); }
RewardData::Rewards RewardData::ParseServerReturnedRewards(const engine::Value&) { return engine::NotBuilt("RewardData::ParseServerReturnedRewards"); }
Row<DRewardable> RewardData::ParseServerItemID(const std::string&) { return engine::NotBuilt("RewardData::ParseServerItemID"); }
Row<DPrizeTier> PrizeData::GetTier() const { return engine::NotBuilt("PrizeData::GetTier"); }
Row<DPrize> PrizeData::GetPrize() const { return engine::NotBuilt("PrizeData::GetPrize"); }
void DeprecatedCarsData::Parse(const engine::Value&) { engine::NotBuilt("DeprecatedCarsData::Parse"); }
FavouritePreset::Texture FavouritePreset::GetThumbnail() { return engine::NotBuilt("FavouritePreset::GetThumbnail"); }
void FavouritePreset::SaveThumbnail(Texture) { engine::NotBuilt("FavouritePreset::SaveThumbnail"); }
void FavouritePreset::UnloadThumbnail() { engine::NotBuilt("FavouritePreset::UnloadThumbnail"); }
void FavouritePreset::DeleteThumbnail() { engine::NotBuilt("FavouritePreset::DeleteThumbnail"); }
std::string FavouritePreset::CachedFavouritesThumbsPath() { return engine::NotBuilt("FavouritePreset::CachedFavouritesThumbsPath"); }
std::string FavouritePreset::FavouriteThumbsFilePath(const VehicleDescriptor&) { return engine::NotBuilt("FavouritePreset::FavouriteThumbsFilePath"); }
std::string FavouritePreset::CarThumbFilename(const std::string&, bool) { return engine::NotBuilt("FavouritePreset::CarThumbFilename"); }
UserGarageData::Car UserGarageData::Set::Find(const std::string&) const { return engine::NotBuilt("UserGarageData::Set::Find"); }
