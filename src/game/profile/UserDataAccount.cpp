#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "engine/storage/Settings.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/ServerSyncTimersManager.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/HideFlags.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/AdsManager.h"
#include "game/services/DNotifications.h"
#include "game/services/PrivacyServices.h"
#include "game/services/SocialLogin.h"

using engine::Value;

bool UserData::IsLoggedIn() const { return UnbiasedTime::HasSyncedServerTime && UserID() > 0; }
bool UserData::HasSessionID() const { return ServerSettings().HasSessionID(); }
SocialNetworkID UserData::AvatarSource() const { return Get("account_avatarSource", SocialNetworkID::None); }
void UserData::SetAge(int years) {
  Set("account_age", years);
  if (years) AdsManager::SetUserAge(years);
}
bool UserData::WillDisconnectRevertToGuest(SocialNetworkID network) const {
  using enum SocialNetworkID;
  for (const SocialNetworkID other : {Facebook, GooglePlay, GameCenter})
    if (other != network && !IDOf(other).empty()) return false;  // another account stays linked
  return true;
}

// ---- session

void UserData::InitUserAndServer(const Callback& callback) {
  ServerSettings().SetIsMaintenanceMode(false);
  LoadLocalCache();
  if (ServerSettings().HasServerChanged()) {
    ServerSettings().StoreServerAddress();
    ResetUserData();  // the same user id may belong to another player on the new server
  }
  SecurityReInit(callback);
}

// Returns the calls that were running when the game ended.
static std::vector<Row<DServerCall>> TakeInterruptedCalls() {
  std::vector<Row<DServerCall>> interrupted;
  for (const std::string& id : Storage::GetStringArray(DServerCall::runningCallsKey, ',')) {
    const Row<DServerCall> call = Data_Common::ServerCalls().Item(id);
    if (!call) continue;  // an unknown call, stored by another version
    QuonLog::LogError("App shutdown before [" + id + "] call could be completed. App will resync data (if required)");
    interrupted.push_back(call);
  }
  Storage::Delete(DServerCall::runningCallsKey);
  return interrupted;
}

// Sends "sessionInit", whose response has the player's profile. For each section there is a flag, see HideFlags: 1 if the server
// may omit the section, since the device has cached it, or 0.
void UserData::SecurityReInit(const Callback& callback) {
  // The server may have executed the interrupted calls, so the sections that they change have to be loaded again. If all sections
  // may have changed, the call goes without flags: then the server sends every section.
  bool mayAllHaveChanged = false;
  for (const Row<DServerCall> call : TakeInterruptedCalls()) {
    HideFlags::RequestSection(call->hideFlag);
    if (call->hideFlag == "ALL") mayAllHaveChanged = true;
  }

  Value::Map values = Server::ServerInitVars();
  const bool sendsFlags = !mayAllHaveChanged || HideFlags::IsRefreshRequested() || ServerSettings().IsServerVersionNew();
  if (sendsFlags) {
    const bool isDataCached = UserID() && engine::Settings::AreLatest();  // false if the game had to read a backup of its settings
    const bool needsAll = !isDataCached || Get("RefreshUserInfo", false);
    for (const std::string flag : HideFlags::flags) {
      // Series go on without the game, and the miscellaneous data has the progress of the tutorials.
      const bool isAlwaysNew = flag == "hideSpecialEvents" || (flag == "hideMisc" && !TutorialData().HasCompletedTutorial());
      values[flag] = needsAll || isAlwaysNew ? 0 : Get(flag, 1);
    }
    values["profileVersion"] = HideFlags::SeenVersion();
  }
  Data_Common::ServerCalls().sessionInit()->Call(std::move(values), ParseThen(callback));
  ServerSettings().SetServerVersion();
}

// ---- signing in and out

void UserData::LoginGuest(const Callback& callback, GuestDetails details) {
  constexpr int keepSeenFlag = -1;  // the server keeps what it knows about whether the player has seen the message for minors
  SignIn(Data_Common::ServerCalls().sessionGuest(), {details.age, int(details.didConsentToGDPR), keepSeenFlag}, callback);
}
void UserData::SignIn(Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    const bool isConnectedAlready = error == ErrorCode::FACEBOOK_ALREADY_CONNECTED ||
        error == ErrorCode::GOOGLEPLAY_ALREADY_CONNECTED || error == ErrorCode::GAMECENTER_ALREADY_CONNECTED;
    if (isConnectedAlready) RefreshUserInfo({.fullRefresh = true}, callback);
    else OnUserDataReturned(item, error, callback);
  }));
}
void UserData::DeleteAccount(const Callback& callback) { AccountCall(Data_Common::ServerCalls().profileDelete(), {}, callback); }

void UserData::Logout(const Callback& callback) {
  Data_Common::ServerCalls().sessionLogout()->Call(
      Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        for (const SocialNetworkID network : {SocialNetworkID::Facebook, SocialNetworkID::GooglePlay})
          if (!IDOf(network).empty()) SocialLogin::Logout(network);
        ResetUserData();  // even if the server's response is an error
        callback(item, error);
        OnUserInfoChanged();
      }));
}

// ---- deleting local data

void UserData::ResetUserData() {
  isNewUser = gotUsernames = false;
  DestroySocialAvatar();
  for (const char* key : {"account_userID", "account_name", "account_age", "account_facebookName", "account_googleName",
           "account_gamecenterName", "account_facebook", "account_google", "account_gamecenter", "account_nameSource",
           "account_avatarSource", "account_avatarURL", "account_country"})
    Delete(key);
  socialAccounts.clear();
  DeleteLocalCache();
  ClearCache();
  ServerSyncTimersManager::ClearAllTimers();
  DNotifications::CancelAllNotifications();
}

// Runs once per installation, since the services know the device, not the player. ResetUserData deletes the profile, so the marker
// is stored outside of it. The player counts as a minor afterwards, since minors aren't tracked.
void UserData::GDPRForgetMe() {
  if (engine::Settings::Has("GDPRForgetMe")) return;
  QuonLog::LogError("GDPR Deleting User");
  engine::Settings::SetInt("GDPRForgetMe", 1);
  constexpr int minorAge = 11;  // years; could be any age below ConsentingAge
  SetAge(minorAge);
  engine::Settings::Save();
  PrivacyServices::ForgetMe();
}

// ---- not called by the game yet

SocialNetworkID UserData::NameSource() const { return Get("account_nameSource", SocialNetworkID::None); }
void UserData::LoginUser(const std::string& username, const std::string& password, const Callback& callback) {
  SignIn(Data_Common::ServerCalls().sessionLogin(), {username, password}, callback);
}
void UserData::ChangePassword(const std::string& oldPassword, const std::string& newPassword, const Callback& callback) {
  AccountCall(Data_Common::ServerCalls().profileSetPassword(), {oldPassword, newPassword}, callback);
}
