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

void UserData::SetAge(int years) {
  Set("account_age", years);
  if (years) AdsManager::SetUserAge(years);
}

// ---- start of a session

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

// Adds a flag for each section of the profile: 1 if the server may omit it, since the device has stored it, or 0. See HideFlags.
static void AddHideFlags(Value::Map& values) {
  const UserData& user = Storage::User();
  const bool isProfileStored = user.UserID() && engine::Settings::AreLatest();  // not if the game had to read an older backup
  const bool needsAll = !isProfileStored || Storage::Get("RefreshUserInfo", false);
  for (const std::string flag : HideFlags::flags) {
    // Series go on without the game, and the miscellaneous data has the progress of the tutorials.
    const bool isAlwaysNew = flag == "hideSpecialEvents" || (flag == "hideMisc" && !user.TutorialData().HasCompletedTutorial());
    values[flag] = needsAll || isAlwaysNew ? 0 : Storage::Get(flag, 1);
  }
  values["profileVersion"] = HideFlags::SeenVersion();
}

void UserData::SecurityReInit(const Callback& callback) {
  // The server may have executed the interrupted calls, so the sections that they change have to be loaded again.
  const std::vector<Row<DServerCall>> interruptedCalls = TakeInterruptedCalls();
  for (const Row<DServerCall> call : interruptedCalls) HideFlags::RequestSection(call->hideFlag);
  const bool mayAllHaveChanged = std::ranges::any_of(interruptedCalls, [](auto call) { return call->hideFlag == "ALL"; });

  Value::Map values = Server::ServerInitVars();
  // Without flags, the server sends every section. It gets the flags in any case if it has asked for sections or is a new version.
  const bool sendsFlags = !mayAllHaveChanged || HideFlags::IsRefreshRequested() || ServerSettings().IsServerVersionNew();
  if (sendsFlags) AddHideFlags(values);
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

void UserData::Logout(const Callback& callback) {
  Data_Common::ServerCalls().sessionLogout()->Call(
      Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        for (const SocialNetworkID network : {SocialNetworkID::Facebook, SocialNetworkID::GooglePlay})
          if (IsLinked(network)) SocialLogin::Logout(network);
        ResetUserData();  // even if the server's response is an error
        callback(item, error);
        OnUserInfoChanged();
      }));
}

// ---- deleting local data

void UserData::ResetUserData() {
  isNewUser = false;
  DestroySocialAvatar();
  DeleteLinkedAccounts();
  for (const char* key : {"account_userID", "account_name", "account_age", "account_nameSource", "account_avatarSource",
           "account_avatarURL", "account_country"})
    Delete(key);
  DeleteLocalCache();
  ClearCache();
  ServerSyncTimersManager::ClearAllTimers();
  DNotifications::CancelAllNotifications();
}

// Runs once per installation, since the services know the device, not the player. So the marker isn't stored in the profile, which
// ResetUserData deletes.
void UserData::GDPRForgetMe() {
  if (engine::Settings::Has("GDPRForgetMe")) return;
  QuonLog::LogError("GDPR Deleting User");
  constexpr int minorAge = 11;  // years; any age below ConsentingAge would do, since minors aren't tracked
  SetAge(minorAge);
  engine::Settings::SetInt("GDPRForgetMe", 1);
  engine::Settings::Save();
  PrivacyServices::ForgetMe();
}

// ---- not called by the game yet

void UserData::LoginUser(const std::string& username, const std::string& password, const Callback& callback) {
  SignIn(Data_Common::ServerCalls().sessionLogin(), {username, password}, callback);
}
void UserData::ChangePassword(const std::string& oldPassword, const std::string& newPassword, const Callback& callback) {
  AccountCall(Data_Common::ServerCalls().profileSetPassword(), {oldPassword, newPassword}, callback);
}
void UserData::DeleteAccount(const Callback& callback) { AccountCall(Data_Common::ServerCalls().profileDelete(), {}, callback); }
