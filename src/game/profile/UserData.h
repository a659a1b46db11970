#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIScreenType.h"

class PrizeData;
class UserCaseData;
class UserGarageData;
class UserGiftsData;
class UserInventoryData;
class UserMissionsData;
class UserNewsData;
class UserProgressData;
class UserSettingsData;
class UserStatsData;
class UserStoreData;
class UserTutorialData;
enum class PrizeSource : int;
namespace engine {
class Texture;
}

// The source of a player's name or picture. Sources up to UserPassword have no picture of their own.
ENUM(SocialNetworkID, None, Guest, UserOnly, UserPassword, Facebook, GooglePlay, Twitter, GameCenter);

struct GuestDetails {
  int age = 0;  // years
  bool didConsentToGDPR = false;
};
struct ProfileRefreshOptions {
  bool fullRefresh = false;  // all data instead of what has changed; the next session start requests all data, too
};

// The player's profile: the account, and parts for what the player owns and has achieved. Storage::User() is the only object, for
// the whole run. It holds the locally cached data until a session loads the server's. Include the headers of the parts that you
// use, so that a change to a part recompiles only its own users.
//   UserData.cpp            the parts, level, currencies
//   UserDataPrizes.cpp      unclaimed prizes of events
//   UserDataAccount.cpp     signing in and out
//   UserDataSession.cpp     responses to a session's start and to account calls
//   UserDataTimes.cpp       periodic checks for news, notifications and prizes
//   UserDataIdentity.cpp    name, picture and linked accounts
class UserData : public Storage {
 public:
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error
  using Texture = engine::Ref<engine::Texture>;

  UserData();
  ~UserData() override;
  void LoadLocalCache() override;  // for all parts
  void DeleteLocalCache() override;

  UserGarageData& GarageData() { return garageData; }
  UserInventoryData& InventoryData() { return inventoryData; }
  UserCaseData& CaseData() { return caseData; }
  UserStatsData& StatsData() { return statsData; }
  UserSettingsData& SettingsData() { return settingsData; }
  UserProgressData& ProgressData() { return progressData; }
  UserMissionsData& MissionsData() { return missionsData; }
  UserGiftsData& GiftsData() { return giftsData; }
  UserStoreData& StoreData() { return storeData; }
  UserNewsData& NewsData() { return newsData; }
  UserTutorialData& TutorialData() { return tutorialData; }

  // ---- currencies and level. The displayed level never exceeds the level that the server has awarded.
  int Cash() const;
  int Gold() const;
  int Stars() const;
  void ParseTotalStars(Row<DServerCall> item, int error);
  int LastAwardedLevel() const;
  int ClampedLastAwardedLevel() const { return std::max(LastAwardedLevel(), 1); }
  int RawLevel() const { return ClampedLastAwardedLevel(); }
  int UserLevel() const { return std::min(currentUserLevel, ClampedLastAwardedLevel()); }
  int PowerLevelTier() const;
  int LevelPoints() const { return levelPoints; }
  void SetBonusUpgradePoints(int points) { bonusUpgradePoints = points; }
  void CalculateUserLevel();  // call it after cars or their upgrades have changed
  bool IsLevelUpPending() const;
  bool ShowLevelUpIfPending(const ScreenSwitchOptions& options = {});  // true if it switches to that screen
  void LevelUp(const Callback& callback);
  bool InFreeRepairPeriod() const;

  // ---- prizes; lookups return null if there is no such prize
  using Prize = engine::Shared<PrizeData>;
  void ParsePrizes(Row<DServerCall> item, int error);
  Prize GetPrize(PrizeSource source) const;
  Prize GetPrize(int prizeID) const;
  void SetPrizeCaseAddedToPending(int prizeID);

  // ---- the account, from the local cache
  static constexpr int ConsentingAge = 16;  // minimum age of an adult
  static constexpr const char* GuestDefaultUserName = "Guest";
  int64_t UserID() const { return Get("account_userID", int64_t(0)); }  // 0: no account yet
  std::string DisplayName() const { return Get("account_name", ""); }
  int GetAge() const { return Get("account_age", 0); }  // years; 0: not given
  void SetAge(int years);
  std::string CountryCode() const { return Get("account_country", ""); }
  std::string FacebookID() const { return Get("account_facebook", ""); }  // "": not linked
  std::string GooglePlayID() const { return Get("account_google", ""); }
  std::string GameCenterID() const { return Get("account_gamecenter", ""); }
  SocialNetworkID AvatarSource() const;
  std::string AvatarUrl() const { return Get("account_avatarURL", ""); }

  bool IsLoggedIn() const;
  bool HasSessionID() const;
  bool IsAdult() const { return GetAge() >= ConsentingAge; }
  bool HasFacebook() const { return !FacebookID().empty(); }
  bool HasGooglePlay() const { return !GooglePlayID().empty(); }
  bool HasGameCenter() const { return !GameCenterID().empty(); }
  bool IsGuest() const { return !HasFacebook() && !HasGooglePlay() && !HasGameCenter(); }
  bool HasPickedUserName() const { return DisplayName() != GuestDefaultUserName; }
  bool UsesInBuiltAvatar() const { return AvatarSource() <= SocialNetworkID::UserPassword && AvatarUrl().empty(); }
  bool WillDisconnectRevertToGuest(SocialNetworkID network) const;
  bool DidSwapUser() const { return didSwapUser; }  // the last response was for another player
  void SetRegistrationComplete() { isNewUser = didSwapUser = false; }

  // ---- session
  void InitUserAndServer(const Callback& callback);                 // loads the local cache, then starts a session with the server
  void SecurityReInit(const Callback& callback);                    // starts a new session with the server
  void LoginGuest(const Callback& callback, GuestDetails details);  // creates a new player
  void Logout(const Callback& callback);
  void DeleteAccount(const Callback& callback);
  void ResetUserData();  // deletes the player's data on this device
  void GDPRForgetMe();   // external services forget the player, who then counts as a minor

  // ---- responses to account calls
  void OnUserDataReturned(Row<DServerCall> item, int error, const Callback& callback);  // calls back after parsing everything
  void SetLanguageAndCountry(Row<DServerCall> item, int error);
  void RefreshUserInfo(ProfileRefreshOptions options = {}, const Callback& callback = {});  // requests the player's data again
  void ConfirmDeviceActive(const Callback& callback);  // continues on this device after another one has used the account
  engine::Event<> OnUserInfoChanged;                   // names or linked accounts have changed, or the player has logged out
  engine::Event<> OnSessionStarted;                    // the server's profile data has been parsed

  // ---- periodic checks for news, notifications and prizes
  void CheckSessionUpdateTimes(const engine::Callback<>& callback);
  bool IsSessionRoutineRunning() const { return bool(checkSessionRoutine); }

  // ---- name, picture and linked accounts
  void SetGuestName(int firstID, int lastID, int versionID, const Callback& callback);
  int InBuiltAvatarID() const { return inBuiltAvatarID; }  // from 1; 0: none
  using AvatarCallback = engine::Callback<Texture, bool>;  // true: it belongs to the game's resources
  void GetProfileAvatar(const AvatarCallback& imageCallback);
  void UnloadTexture();
  void SetInBuiltAvatar(int inBuiltIndex, Texture inBuiltTexture, const Callback& onAvatarSetComplete);  // inBuiltIndex from 0
  Texture GetSocialAvatar(SocialNetworkID network) const;

  // ---- not called by the game yet
  int TotalStars() const { return totalStars; }                  // total number ever won
  int BonusUpgradePoints() const { return bonusUpgradePoints; }  // count towards the level like upgrades of cars
  bool ArePrizesWaitingToBeClaimed() const { return !prizeData.empty(); }
  Prize GetNextPrize() const;
  const std::vector<int>& InvalidPrizes() const { return invalidPrizes; }  // ids of prizes that the game couldn't parse
  SocialNetworkID NameSource() const;
  std::string FacebookUserName() const { return Get("account_facebookName", ""); }
  std::string GooglePlayUserName() const { return Get("account_googleName", ""); }
  std::string GameCenterUserName() const { return Get("account_gamecenterName", ""); }
  bool IsCountryDefined() const { return !CountryCode().empty() && CountryCode() != "??"; }
  bool WillLogoutDestroyAccount() const { return !IsGuest(); }  // unused
  bool IsNewUser() const { return isNewUser; }                  // according to the last response
  void LoginUser(const std::string& username, const std::string& password, const Callback& callback);
  void ChangePassword(const std::string& oldPassword, const std::string& newPassword, const Callback& callback);
  void SetSocialAvatar(SocialNetworkID network, Texture socialTexture, const Callback& onAvatarSetComplete);
  void GetUserNames(const Callback& callback);
  void LoadAllSocialAvatars(const Callback& callback);

 private:
  // ---- account
  static engine::Value::Map SessionInitValues();
  void SignIn(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void DestroySocialAvatar();

  // ---- session
  void CheckForOtherUser(Row<DServerCall> item);
  void ParseServerSettings(const engine::Value& data);
  void UpdateUserInfo(Row<DServerCall> item);
  void UpdateAccount(const engine::Value& data);
  void UpdateAvatar(const engine::Value& data);
  static void OnUserDataRefused();
  void ProcessPostUserDataReturned(Row<DServerCall> item, int error, const Callback& callback);

  // ---- update times
  void StartPolling(const engine::Value& times);
  void ParseSessionTimes(const engine::Value& data);
  void LoadNotifications(bool withPrizes = false);
  void OnFinishedCheckingSessionTimes();
  engine::Routine WaitForSessionUpdateTime();
  engine::Routine WaitAndUpdateNews();

  // ---- identity
  struct SocialAccount {
    std::string url;
    Texture avatar;
  };
  void AccountCall(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  std::string IDOf(SocialNetworkID network) const;
  std::string UserNameOf(SocialNetworkID network) const;
  // The linked accounts, as the server knows them.
  enum class Pictures { Skip, Load };
  void GetConnections(const Callback& callback, Pictures pictures);
  void FinishWithoutCall(const Callback& callback);
  void ParseConnection(const engine::Value& entry, Pictures pictures);
  void SetAvatar(SocialNetworkID source, Texture texture, int index, Row<DServerCall> call, engine::Value::List values,
      const Callback& callback);
  void UseResourceAvatar(Texture texture, const AvatarCallback& imageCallback);  // one of the game's own pictures
  void UseDownloadedAvatar(Texture texture, const AvatarCallback& imageCallback);

  struct Parts;  // owns the parts below; defined in UserData.cpp
  const std::unique_ptr<Parts> parts;
  UserGarageData& garageData;
  UserInventoryData& inventoryData;
  UserCaseData& caseData;
  UserStatsData& statsData;
  UserSettingsData& settingsData;
  UserProgressData& progressData;
  UserMissionsData& missionsData;
  UserGiftsData& giftsData;
  UserStoreData& storeData;
  UserNewsData& newsData;
  UserTutorialData& tutorialData;

  int totalStars = 0;
  int currentUserLevel = 0;
  int levelPoints = 0;
  int bonusUpgradePoints = 0;

  static Prize ParsePrize(const engine::Value& entry);  // null if the game can't parse it
  engine::OrderedMap<int, Prize> prizeData;             // by id
  std::vector<int> invalidPrizes;

  bool isNewUser = false;
  bool didSwapUser = false;

  static constexpr double defaultPollInterval = 147;  // s
  double pollInterval = defaultPollInterval;          // s
  double nextPoll = 0;                                // s of real time
  bool checkingTimes = false;
  // Timestamps from the server.
  int64_t notificationsChanged = 0;
  int64_t prizesChanged = 0;
  int64_t newsChanged = 0;
  engine::Callback<> onUpdatedTimesCallback;
  engine::Ref<engine::RunningRoutine> checkSessionRoutine;
  engine::Ref<engine::RunningRoutine> updateNewsRoutine;

  int inBuiltAvatarID = 0;
  Texture profileAvatar;
  bool isResourceAsset = false;  // the avatar is one of the game's own pictures
  std::map<SocialNetworkID, SocialAccount> socialAccounts;
  bool gotUsernames = false;
};
