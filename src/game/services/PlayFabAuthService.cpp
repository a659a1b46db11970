#include "game/services/PlayFabAuthService.h"
#include "core/QuonLog.h"
#include "core/extensions/TextExtensions.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/outside/AnalyticsServices.h"
#include "game/services/outside/BackEnd.h"
#include "game/services/outside/SocialNetwork.h"

using engine::Value;

static bool MayKnowThePlayer() {
  return Storage::User().UserID() > 0 && UserSettingsData::GDPR_HasConsented() && Storage::Get("PlayFabTrack", true);
}

// Links all accounts of the player, so that each of them leads to the same player.
static void OnSignedIn(const BackEnd::SignIn* result, const BackEnd::Error* error) {
  if (!result)
    return QuonLog::LogError("The back end refuses the player: " + (error ? error->message : ""), QuonLog::Importance::Development);
  const UserData& user = Storage::User();
  BackEnd& backEnd = BackEnd::Instance();
  PlayFabAuthService::TrackAdjust();
  backEnd.SetDisplayName(user.DisplayName());
  backEnd.AddServiceID(PlayFabAuthService::ServiceName, std::to_string(user.UserID()));
  backEnd.Link(BackEnd::Account::Device, DeviceConfigurator::GetDeviceID(), true, {});
  const auto link = [&](SocialNetworkID network, bool isLinked, BackEnd::Account account) {
    if (isLinked && SocialNetwork::Instance().IsSignedIn(network))
      backEnd.Link(account, SocialNetwork::Instance().Proof(network), true, {});
  };
  link(SocialNetworkID::Facebook, user.HasFacebook(), BackEnd::Account::Facebook);
  link(SocialNetworkID::GooglePlay, user.HasGooglePlay(), BackEnd::Account::Google);
}

static void LogRefusal(const BackEnd::Error* error) {
  if (error) QuonLog::LogError("The back end refuses: " + error->message, QuonLog::Importance::Development);
}

// Gives an existing player a name and a password.
static void Register(const PlayFabAuthService::Credentials& with) {
  if (!MayKnowThePlayer()) return;
  BackEnd::Instance().SignInWithID(std::to_string(Storage::User().UserID()),
      {&Storage::User(), [with](const BackEnd::SignIn* result, const BackEnd::Error* error) {
         OnSignedIn(result, error);
         if (result) BackEnd::Instance().AddPassword(with.Username, with.Email, with.Password, {&Storage::User(), LogRefusal});
       }});
}

void PlayFabAuthService::SilentlyAuthenticate() {
  BackEnd& backEnd = BackEnd::Instance();
  if (!backEnd.IsSignedIn() && MayKnowThePlayer())
    backEnd.SignInWithID(std::to_string(Storage::User().UserID()), {&Storage::User(), OnSignedIn});
}

void PlayFabAuthService::AuthenticateFacebook() {
  const std::string proof = SocialNetwork::Instance().Proof(SocialNetworkID::Facebook);
  if (!proof.empty() && MayKnowThePlayer()) BackEnd::Instance().SignInWithFacebook(proof, {&Storage::User(), OnSignedIn});
}

void PlayFabAuthService::Authenticate(Authtypes authType, const Credentials& with) {
  switch (authType) {
    case Authtypes::Silent: return SilentlyAuthenticate();
    case Authtypes::Facebook: return AuthenticateFacebook();
    case Authtypes::EmailAndPassword:
      if (MayKnowThePlayer()) BackEnd::Instance().SignInWithEmail(with.Email, with.Password, {&Storage::User(), OnSignedIn});
      return;
    case Authtypes::RegisterPlayFabAccount: return Register(with);
    default: return;  // not supported
  }
}

void PlayFabAuthService::UnlinkSilentAuth() {
  if (!MayKnowThePlayer()) return;
  BackEnd::Instance().SignInWithID(std::to_string(Storage::User().UserID()),
      {&Storage::User(), [](const BackEnd::SignIn* result, const BackEnd::Error* error) {
         if (!result) return LogRefusal(error);
         BackEnd::Instance().Unlink(BackEnd::Account::Device, DeviceConfigurator::GetDeviceID(), {&Storage::User(), LogRefusal});
       }});
}

// A campaign is written as "Summer (4711)".
void PlayFabAuthService::TrackAdjust() {
  const Value details = Attribution::Instance().Details();
  const auto known = [&](const char* key) { return details[key].AsText().empty() ? std::string("null") : details[key].AsText(); };
  const std::vector<std::string> campaign = Norv::Extensions::Split(known("campaign"), ' ');
  std::string number = campaign.size() > 1 ? campaign[1] : "null";
  std::erase_if(number, [](char c) { return c == '(' || c == ')'; });
  BackEnd::Instance().WriteEvent("Adjust",
      Value::Map{{"ADID", known("adid")}, {"TrackerName", known("trackerName")}, {"TrackerToken", known("trackerToken")},
          {"Network", known("network")}, {"Campaign", known("campaign")},
          {"CampaignName", campaign.size() > 1 ? campaign[0] : "null"}, {"CampaignID", number}, {"Adgroup", known("adgroup")},
          {"Creative", known("creative")}, {"Click label", known("clickLabel")}},
      {});
}
