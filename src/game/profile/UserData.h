#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Value.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIScreenType.h"

class PrizeData;
class SessionPolling;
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

// The source of a player's name or picture. Sources before Facebook have no picture of their own.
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
//   UserData.cpp                 the parts, level, currencies
//   UserDataPrizes.cpp           unclaimed prizes of events
//   UserDataAccount.cpp          signing in and out
//   UserDataSession.cpp          responses to a session's start and to account calls
//   UserDataIdentity.cpp         name and picture
//   UserDataLinkedAccounts.cpp   accounts at social networks
class UserData : public Storage {
 public:
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error
  using Texture = engine::Ref<engine::Texture>;

  UserData();
  ~UserData() override;
  void LoadLocalCache() override;  // loads the caches of all parts
  void DeleteLocalCache() override;

  // ---- the parts
  UserGarageData& GarageData() const;
  UserInventoryData& InventoryData() const;
  UserCaseData& CaseData() const;
  UserStatsData& StatsData() const;
  UserSettingsData& SettingsData() const;
  UserProgressData& ProgressData() const;
  UserMissionsData& MissionsData() const;
  UserGiftsData& GiftsData() const;
  UserStoreData& StoreData() const;
  UserNewsData& NewsData() const;
  UserTutorialData& TutorialData() const;

  // ---- currencies
  int Cash() const;
  int Gold() const;
  int Stars() const;
  void ParseTotalStars(Row<DServerCall> item, int error);

  // ---- level. Upgrades of cars give points, and enough points lead to the next level as soon as the server has awarded it.
  // The awarded level never decreases. The player sees a lower one after losing upgrades, for example by selling a car.
  int UserLevel() const { return std::min(currentUserLevel, ClampedLastAwardedLevel()); }  // the level that the player sees
  int RawLevel() const { return ClampedLastAwardedLevel(); }  // the awarded level, which unlocks events
  int PowerLevelTier() const;                                 // the group of levels, from the sheet
  // Use UserLevel or RawLevel instead of these.
  int LastAwardedLevel() const;                                                    // 0: not known yet
  int ClampedLastAwardedLevel() const { return std::max(LastAwardedLevel(), 1); }  // at least the first level

  int LevelPoints() const { return levelPoints; }
  void SetBonusUpgradePoints(int points) { bonusUpgradePoints = points; }
  void CalculateUserLevel();  // call it after cars or their upgrades have changed
  bool IsLevelUpPending() const;
  bool ShowLevelUpIfPending(const ScreenSwitchOptions& options = {});  // true if it switches to that screen
  void LevelUp(const Callback& callback);

  // ---- prizes; lookups return null if there is no such prize
  using Prize = engine::Shared<PrizeData>;
  void ParsePrizes(Row<DServerCall> item, int error);
  Prize GetPrize(PrizeSource source) const;
  Prize GetPrize(int prizeID) const;
  void SetPrizeCaseAddedToPending(int prizeID);  // the player has got the prize's case, so the prize is removed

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

  bool IsLoggedIn() const;
  bool HasSessionID() const;
  bool IsAdult() const { return GetAge() >= ConsentingAge; }
  bool HasFacebook() const { return !FacebookID().empty(); }
  bool HasGooglePlay() const { return !GooglePlayID().empty(); }
  bool HasGameCenter() const { return !GameCenterID().empty(); }
  bool IsGuest() const { return !HasFacebook() && !HasGooglePlay() && !HasGameCenter(); }
  bool HasPickedUserName() const { return DisplayName() != GuestDefaultUserName; }
  bool WillDisconnectRevertToGuest(SocialNetworkID network) const;
  bool DidSwapUser() const { return didSwapUser; }                     // the last response was for another player
  void SetRegistrationComplete() { isNewUser = didSwapUser = false; }  // forgets that the player is new or has changed
  bool InFreeRepairPeriod() const;                                     // repairs of cars are free during the first tutorials

  // ---- session
  // At the start of the game, InitUserAndServer loads the local cache, and then calls SecurityReInit, which starts a session. The
  // response has the player's data, which OnUserDataReturned parses. RefreshUserInfo requests them again during the session.
  void InitUserAndServer(const Callback& callback);
  void SecurityReInit(const Callback& callback);
  void LoginGuest(const Callback& callback, GuestDetails details);  // creates a new player
  void Logout(const Callback& callback);
  void DeleteAccount(const Callback& callback);
  void ResetUserData();  // deletes the player's data on this device
  void GDPRForgetMe();   // external services forget the player, who then counts as a minor

  // ---- responses to account calls
  void OnUserDataReturned(Row<DServerCall> item, int error, const Callback& callback);  // calls back after parsing everything
  void SetLanguageAndCountry(Row<DServerCall> item, int error);
  void RefreshUserInfo(ProfileRefreshOptions options = {}, const Callback& callback = {});  // requests the player's data again
  void ConfirmDeviceActive(const Callback& callback);  // continues on this device after another device has used the account

  // ---- events
  engine::Event<> OnUserInfoChanged;  // names or linked accounts have changed, or the player has logged out
  engine::Event<> OnSessionStarted;   // the server's profile data has been parsed

  // ---- periodic checks for news, notifications and prizes, see SessionPolling
  void CheckSessionUpdateTimes(const engine::Callback<>& callback);
  bool IsSessionRoutineRunning() const;  // a check is scheduled

  // ---- name and picture
  // A name consists of two words, given by their ids, and a number for players who have chosen the same words.
  void SetGuestName(int firstID, int lastID, int versionID, const Callback& callback);
  int InBuiltAvatarID() const { return inBuiltAvatarID; }  // from 1; 0: none
  SocialNetworkID AvatarSource() const;
  std::string AvatarUrl() const { return Get("account_avatarURL", ""); }
  bool UsesInBuiltAvatar() const { return AvatarSource() < SocialNetworkID::Facebook && AvatarUrl().empty(); }
  using AvatarCallback = engine::Callback<Texture, bool>;  // true: it belongs to the game's resources
  void GetProfileAvatar(const AvatarCallback& imageCallback);
  // inBuiltIndex: place among the pictures, from 0, which is one less than InBuiltAvatarID.
  void SetInBuiltAvatar(int inBuiltIndex, Texture inBuiltTexture, const Callback& onAvatarSetComplete);

  // ---- not called by the game yet
  int TotalStars() const { return totalStars; }                  // total number ever won
  int BonusUpgradePoints() const { return bonusUpgradePoints; }  // count towards the level like upgrades of cars
  bool ArePrizesWaitingToBeClaimed() const { return !prizeData.empty(); }
  Prize GetNextPrize() const;
  const std::vector<int>& InvalidPrizes() const { return invalidPrizes; }  // ids of prizes that the game couldn't parse
  bool IsCountryDefined() const { return !CountryCode().empty() && CountryCode() != "??"; }
  bool WillLogoutDestroyAccount() const { return !IsGuest(); }
  bool IsNewUser() const { return isNewUser; }  // according to the last response
  void LoginUser(const std::string& username, const std::string& password, const Callback& callback);
  void ChangePassword(const std::string& oldPassword, const std::string& newPassword, const Callback& callback);
  // Names and pictures at the social networks:
  SocialNetworkID NameSource() const;
  std::string FacebookUserName() const { return Get("account_facebookName", ""); }
  std::string GooglePlayUserName() const { return Get("account_googleName", ""); }
  std::string GameCenterUserName() const { return Get("account_gamecenterName", ""); }
  void GetUserNames(const Callback& callback);
  void LoadAllSocialAvatars(const Callback& callback);
  Texture GetSocialAvatar(SocialNetworkID network) const;
  void SetSocialAvatar(SocialNetworkID network, Texture socialTexture, const Callback& onAvatarSetComplete);

 private:
  // ---- account
  void SignIn(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void AccountCall(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  Callback ParseThen(const Callback& callback);  // parses the player's data in a response, then calls back

  // ---- session
  void CheckForOtherUser(Row<DServerCall> item);
  void ParseServerSettings(const engine::Value& data);
  void UpdateUserInfo(Row<DServerCall> item);
  void UpdateAccount(const engine::Value& data);
  void UpdateAvatar(const engine::Value& data);
  void FetchGarageIfOutdated(const engine::Value& data);
  static void OnUserDataRefused();
  void ProcessPostUserDataReturned(Row<DServerCall> item, int error, const Callback& callback);

  static Prize ParsePrize(const engine::Value& entry);  // null if the game can't parse it

  // ---- picture
  // Sends a call that changes the picture. avatarID: number of one of the game's own pictures, or 0.
  void SetAvatar(SocialNetworkID source, Texture texture, int avatarID, Row<DServerCall> call, engine::Value::List values,
      const Callback& callback);
  enum class AvatarOrigin { Game, Download };
  void UseAvatar(Texture texture, AvatarOrigin origin, const AvatarCallback& imageCallback);
  void UseMissingAvatar(const AvatarCallback& imageCallback);  // the picture that stands for a missing one
  void UnloadTexture();
  void DestroySocialAvatar();  // forgets the picture, even if it is one of the game's own

  // ---- linked accounts
  struct SocialAccount {
    std::string url;  // address of the picture
    Texture avatar;
  };
  std::string IDOf(SocialNetworkID network) const;  // "": not linked
  std::string UserNameOf(SocialNetworkID network) const;
  enum class Pictures { Skip, Load };
  void GetConnections(const Callback& callback, Pictures pictures);
  void ParseConnection(const engine::Value& entry, Pictures pictures);
  void FinishWithoutCall(const Callback& callback);

  struct Parts;  // the parts of the profile; defined in UserData.cpp
  const std::unique_ptr<Parts> parts;
  const std::unique_ptr<SessionPolling> polling;

  int totalStars = 0;
  int currentUserLevel = 0;  // level for which the player's points suffice
  int levelPoints = 0;
  int bonusUpgradePoints = 0;
  // A level-up leads away from the home screen. After repeated refusals by the server it is postponed until the next upgrade or
  // restart; otherwise the player could never get back to the home screen.
  struct RefusedLevelUps {
    int count = 0;  // number of refusals in a row
    int levelPoints = 0;
  } refusedLevelUps;

  engine::OrderedMap<int, Prize> prizeData;  // by id
  std::vector<int> invalidPrizes;

  bool isNewUser = false;
  bool didSwapUser = false;

  int inBuiltAvatarID = 0;
  Texture profileAvatar;
  bool isResourceAsset = false;  // the avatar is one of the game's own pictures
  std::map<SocialNetworkID, SocialAccount> socialAccounts;
  bool gotUsernames = false;
};
