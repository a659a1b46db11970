#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include "engine/core/Event.h"
#include "engine/core/Value.h"
#include "game/profile/LinkedAccounts.h"
#include "game/profile/Storage.h"
#include "game/profile/UnclaimedPrizes.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIScreenType.h"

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

struct GuestDetails {
  int age = 0;  // years
  bool didConsentToGDPR = false;
};
struct ProfileRefreshOptions {
  bool fullRefresh = false;  // all data instead of what has changed; the next session start requests all data, too
};

// The player's profile: the account, and parts for what the player owns and has achieved. Storage::User() is the only object, for
// the whole run. It holds the locally cached data until a session loads the server's. Include the headers of the parts that you
// use, so that a change to a part recompiles only its own users. Two smaller topics are base classes: LinkedAccounts and
// UnclaimedPrizes.
//   UserData.cpp           the parts, level, currencies
//   UserDataAccount.cpp    signing in and out
//   UserDataSession.cpp    loading the profile from the server's responses
//   UserDataIdentity.cpp   name and picture
class UserData : public Storage, public LinkedAccounts, public UnclaimedPrizes {
 public:
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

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

  // ---- shortcuts to what the parts know
  int Cash() const;
  int Gold() const;
  int Stars() const;
  bool InFreeRepairPeriod() const;  // repairs of cars are free during the first tutorials

  // ---- level. Upgrades of cars give points, and enough points lead to the next level as soon as the server has awarded it.
  // The awarded level never decreases. The player sees a lower one after losing upgrades, for example by selling a car.
  int UserLevel() const { return std::min(currentUserLevel, RawLevel()); }  // the level that the player sees
  int RawLevel() const { return std::max(LastAwardedLevel(), 1); }          // the awarded level, which unlocks events
  int PowerLevelTier() const;                                               // the group of levels, from the sheet
  int LevelPoints() const { return levelPoints; }
  void SetBonusUpgradePoints(int points) { bonusUpgradePoints = points; }  // extra points, which count like upgrades of cars
  void CalculateUserLevel();                                               // call it after cars or their upgrades have changed
  bool IsLevelUpPending() const;
  bool ShowLevelUpIfPending(const ScreenSwitchOptions& options = {});  // true if it switches to that screen
  void LevelUp(const Callback& callback);

  // ---- the player's account
  static constexpr int ConsentingAge = 16;                              // minimum age of an adult
  int64_t UserID() const { return Get("account_userID", int64_t(0)); }  // 0: no account yet
  int GetAge() const { return Get("account_age", 0); }                  // years; 0: not given
  void SetAge(int years);
  bool IsAdult() const { return GetAge() >= ConsentingAge; }
  std::string CountryCode() const { return Get("account_country", ""); }
  bool IsLoggedIn() const;
  bool HasSessionID() const;

  // ---- session. At the start of the game, InitUserAndServer loads the local cache, and then calls SecurityReInit, which starts a
  // session. The response has the player's data. RefreshUserInfo requests them again during the session.
  void InitUserAndServer(const Callback& callback);
  void SecurityReInit(const Callback& callback);
  void LoginGuest(const Callback& callback, GuestDetails details);  // creates a new player
  void Logout(const Callback& callback);
  void RefreshUserInfo(ProfileRefreshOptions options = {}, const Callback& callback = {});
  void ConfirmDeviceActive(const Callback& callback);  // continues on this device after another device has used the account
  // Checks for news, notifications and prizes, see SessionPolling.
  void CheckSessionUpdateTimes(const engine::Callback<>& callback);
  bool IsSessionRoutineRunning() const;  // a check is scheduled

  // ---- responses with the player's data
  void OnUserDataReturned(Row<DServerCall> item, int error, const Callback& callback);  // calls back after parsing everything
  void SetLanguageAndCountry(Row<DServerCall> item, int error);                         // also sets the rules for adverts
  engine::Event<> OnSessionStarted;                                                     // the player's data has been parsed
  bool DidSwapUser() const { return didSwapUser; }                                      // the last response was for another player
  void SetRegistrationComplete() { isNewUser = didSwapUser = false; }

  // ---- name and picture
  static constexpr const char* GuestDefaultUserName = "Guest";
  std::string DisplayName() const { return Get("account_name", ""); }
  bool HasPickedUserName() const { return DisplayName() != GuestDefaultUserName; }
  // A name consists of two words, given by their ids, and a number for players who have chosen the same words.
  void SetGuestName(int firstID, int lastID, int versionID, const Callback& callback);
  // The picture is one of the game's own or belongs to a linked account.
  int InBuiltAvatarID() const { return inBuiltAvatarID; }  // number of the game's own picture, from 1; 0: none
  bool UsesInBuiltAvatar() const { return AvatarSource() < SocialNetworkID::Facebook && AvatarUrl().empty(); }
  std::string AvatarUrl() const { return Get("account_avatarURL", ""); }  // "": the picture isn't a download
  using AvatarCallback = engine::Callback<Texture, bool>;                 // true: one of the game's own pictures
  void GetProfileAvatar(const AvatarCallback& imageCallback);
  void SetInBuiltAvatar(int inBuiltIndex, const Callback& onAvatarSetComplete);  // inBuiltIndex: from 0, unlike InBuiltAvatarID

  // ---- not called by the game yet
  int ClampedLastAwardedLevel() const { return RawLevel(); }
  int TotalStars() const { return totalStars; }  // total number ever won
  int BonusUpgradePoints() const { return bonusUpgradePoints; }
  bool IsCountryDefined() const { return !CountryCode().empty() && CountryCode() != "??"; }
  bool IsNewUser() const { return isNewUser; }  // according to the last response
  bool WillLogoutDestroyAccount() const { return !IsGuest(); }
  void LoginUser(const std::string& username, const std::string& password, const Callback& callback);
  void ChangePassword(const std::string& oldPassword, const std::string& newPassword, const Callback& callback);
  void DeleteAccount(const Callback& callback);
  SocialNetworkID NameSource() const;
  void SetSocialAvatar(SocialNetworkID network, Texture socialTexture, const Callback& onAvatarSetComplete);

 private:
  struct Parts;  // the parts of the profile; defined in UserData.cpp
  const std::unique_ptr<Parts> parts;
  const std::unique_ptr<SessionPolling> polling;

  // ---- level and stars
  int LastAwardedLevel() const;  // 0: not known yet
  void OnLevelUpAnswered(Row<DServerCall> item, int error, int nextLevel, const Callback& callback);
  void ParseTotalStars(Row<DServerCall> item, int error);
  int totalStars = 0;
  int currentUserLevel = 0;  // level for which the player's points suffice
  int levelPoints = 0;
  int bonusUpgradePoints = 0;
  // A level-up leads away from the home screen. After repeated refusals by the server it is postponed until the next upgrade or
  // restart; otherwise the player could never get back to the home screen.
  struct RefusedLevelUps {
    int count = 0;        // number of refusals in a row
    int levelPoints = 0;  // the player's points at the last refusal
  } refusedLevelUps;

  // ---- account
  void SignIn(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  void AccountCall(Row<DServerCall> call, engine::Value::List values, const Callback& callback);
  Callback ParseThen(const Callback& callback);  // parses the player's data in a response, then calls back
  void ResetUserData();                          // deletes the player's data on this device
  void GDPRForgetMe();                           // external services forget the player, who then counts as a minor
  bool isNewUser = false;
  bool didSwapUser = false;

  // ---- responses with the player's data
  void ResetIfPlayerChanged(Row<DServerCall> item);
  void UpdateUserInfo(Row<DServerCall> item, const engine::Value& data);
  void UpdateAccount(const engine::Value& data);
  void UpdateAvatar(const engine::Value& data);
  void FetchGarageIfOutdated(const engine::Value& data);
  static void OnUserDataRefused();
  void ProcessPostUserDataReturned(Row<DServerCall> item, int error, const Callback& callback);

  // ---- picture
  SocialNetworkID AvatarSource() const;
  void DeliverInBuiltAvatar(Texture texture, const AvatarCallback& imageCallback);
  void UnloadTexture();
  void DestroySocialAvatar();  // removes the picture from the profile, whatever its source
  // Returns the callback for a call that changes the picture: once the server has agreed, the profile has the new picture.
  Callback StoreAvatarThen(SocialNetworkID source, int avatarID, const Callback& callback);
  int inBuiltAvatarID = 0;
  Texture profileAvatar;  // the last picture that GetProfileAvatar has delivered; null if it was a download
};
