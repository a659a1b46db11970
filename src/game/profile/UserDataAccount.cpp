#include "core/QuonLog.h"
#include "core/UnbiasedTime.h"
#include "engine/storage/Settings.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/ServerSyncTimer.h"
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

// The next session may leave out the sections that the device has.
static engine::Static<bool> initWithLocalCaching{true};

bool UserData::IsLoggedIn() const { return UnbiasedTime::HasSyncedServerTime && UserID() > 0; }
bool UserData::HasSessionID() const { return ServerSettings().HasSessionID(); }
SocialNetworkID UserData::NameSource() const { return Get("account_nameSource", SocialNetworkID::None); }
SocialNetworkID UserData::AvatarSource() const { return Get("account_avatarSource", SocialNetworkID::None); }
void UserData::SetAge(int years) {
  Set("account_age", years);
  if (years) AdsManager::SetUserAge(years);
}
bool UserData::WillDisconnectRevertToGuest(SocialNetworkID network) const {
  using enum SocialNetworkID;
  return (network == Facebook || !HasFacebook()) && (network == GooglePlay || !HasGooglePlay()) &&
      (network == GameCenter || !HasGameCenter());
}

// ---- a session

void UserData::InitUserAndServer(const Callback& callback) {
  ServerSettings().SetIsMaintenanceMode(false);
  LoadLocalCache();
  if (ServerSettings().IsAnotherServer()) ResetUserData();  // there the player's number may be somebody else's
  SecurityReInit(callback);
}

void UserData::SecurityReInit(const Callback& callback) {
  if (DCopy::Language() == DCopy::eLanguage::None) DCopy::SetLanguage(DCopy::eLanguage::None);
  auto& calls = Data_Common::ServerCalls();
  Value::Map values = SessionInitValues();
  calls.sessionInit()->Call(std::move(values),
      engine::To(this, [this, callback](Row<DServerCall> item, int error) { OnUserDataReturned(item, error, callback); }));
  ServerSettings().SetServerVersion();
}

// What the server needs to know, and which sections it may leave out. Calls that were cut off when the game ended have perhaps
// changed theirs: those must come.
Value::Map UserData::SessionInitValues() {
  for (const std::string& id : GetStringArray(DServerCall::unanswered, ',')) {
    const Row<DServerCall> call = Data_Common::ServerCalls().Item(id);
    if (!call) continue;  // of another version
    QuonLog::LogError("App shutdown before [" + id + "] call could be completed. App will resync data (if required)");
    HideFlags::AskFor(call->hideFlag);
    if (call->hideFlag == "ALL") initWithLocalCaching = false;
  }
  Delete(DServerCall::unanswered);

  UserData& user = Storage::User();
  Value::Map values = Server::ServerInitVars();
  const bool isCaching = std::exchange(initWithLocalCaching.value, true);
  if (!isCaching && !HideFlags::AreServersWish() && !ServerSettings().IsServerVersionNew()) return values;
  const bool isDataHere = user.UserID() && engine::Settings::AreLatest();
  const bool needsAll = !isDataHere || Get("RefreshUserInfo", false);
  for (const std::string flag : HideFlags::all) {
    const bool isAlwaysNew = flag == "hideSpecialEvents" || (flag == "hideMisc" && !user.TutorialData().HasCompletedTutorial());
    values[flag] = needsAll || isAlwaysNew ? 0 : Get(flag, 1);
  }
  values["profileVersion"] = HideFlags::SeenVersion();
  return values;
}

// ---- signing in and out

void UserData::LoginGuest(const Callback& callback, int age, bool didConsentToGDPR) {
  constexpr int asItIs = -1;  // whether the player has seen the message for minors
  SignIn(Data_Common::ServerCalls().sessionGuest(), {age, int(didConsentToGDPR), asItIs}, callback);
}
void UserData::LoginUser(const std::string& username, const std::string& password, const Callback& callback) {
  SignIn(Data_Common::ServerCalls().sessionLogin(), {username, password}, callback);
}
void UserData::SignIn(Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    const bool isConnectedAlready = error == ErrorCode::FACEBOOK_ALREADY_CONNECTED ||
        error == ErrorCode::GOOGLEPLAY_ALREADY_CONNECTED || error == ErrorCode::GAMECENTER_ALREADY_CONNECTED;
    if (isConnectedAlready) RefreshUserInfo(true, callback);
    else OnUserDataReturned(item, error, callback);
  }));
}
void UserData::DeleteAccount(const Callback& callback) { AccountCall(Data_Common::ServerCalls().profileDelete(), {}, callback); }

void UserData::Logout(const Callback& callback) {
  Data_Common::ServerCalls().sessionLogout()->Call(
      Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        for (const SocialNetworkID network : {SocialNetworkID::Facebook, SocialNetworkID::GooglePlay})
          if (!IDOf(network).empty()) SocialLogin::Logout(network);
        ResetUserData();  // whatever the server says
        callback(item, error);
        OnUserInfoChanged();
      }));
}

// ---- forgetting the player

void UserData::ResetUserData() {
  isNewUser = gotUsernames = false;
  DestroySocialAvatar();
  for (const char* key :
      {"account_userID", "account_name", "account_age", "account_facebookName", "account_googleName", "account_gamecenterName",
          "account_facebook", "account_google", "account_gamecenter", "account_nameSource", "account_avatarURL"})
    Delete(key);
  socialAccounts.clear();
  DeleteLocalCache();
  ClearCache();
  ServerSyncTimersManager::ClearAllTimers();
  DNotifications::CancelAllNotifications();
}

// Once for each installation. The mark stands outside of the profile, which other players share.
void UserData::GDPRForgetMe() {
  if (engine::Settings::Has("GDPRForgetMe")) return;
  QuonLog::LogError("GDPR Deleting User");
  engine::Settings::SetInt("GDPRForgetMe", 1);
  constexpr int minor = 11;  // years: from then on the player counts as a child
  SetAge(minor);
  engine::Settings::Save();
  PrivacyServices::ForgetMe();
}
