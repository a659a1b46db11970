#include "game/services/PlayFabAuthService.h"
#include "core/QuonLog.h"
#include "engine/core/Split.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/external/AnalyticsServices.h"
#include "game/services/external/BackEnd.h"
#include "game/services/external/SocialNetwork.h"

using engine::Value;

static bool MayIdentifyPlayer() {
  return Storage::User().UserID() > 0 && UserSettingsData::GDPR_HasConsented() &&
      Storage::Get(PlayFabAuthService::IsSignInAllowedKey, true);
}

// Tells the back end who the player is, and links the device and the player's accounts at social networks, so that each of them
// leads to the same player.
static void OnSignedIn(const BackEnd::SignIn* result, const BackEnd::Error* error) {
  if (!result)
    return QuonLog::LogError(
        "The back end has rejected the sign-in: " + (error ? error->message : ""), QuonLog::Importance::Development);
  PlayFabAuthService::TrackAdjust();

  const UserData& user = Storage::User();
  BackEnd& backEnd = BackEnd::Instance();
  backEnd.SetDisplayName(user.DisplayName());
  backEnd.AddServiceID(PlayFabAuthService::ServiceName, std::to_string(user.UserID()));
  backEnd.Link(BackEnd::Account::Device, DeviceConfigurator::GetDeviceID(), {});

  const auto link = [&](SocialNetworkID network, bool isLinked, BackEnd::Account account) {
    if (isLinked && SocialNetwork::Instance().IsSignedIn(network))
      backEnd.Link(account, SocialNetwork::Instance().Proof(network), {});
  };
  link(SocialNetworkID::Facebook, user.HasFacebook(), BackEnd::Account::Facebook);
  link(SocialNetworkID::GooglePlay, user.HasGooglePlay(), BackEnd::Account::Google);
}

// Signs in by the id that the game's own server gave the player.
static void SignInWithOwnID(const BackEnd::SignInCallback& callback) {
  BackEnd::Instance().SignInWithID(std::to_string(Storage::User().UserID()), callback);
}

void PlayFabAuthService::SilentlyAuthenticate() {
  if (!BackEnd::Instance().IsSignedIn() && MayIdentifyPlayer()) SignInWithOwnID({&Storage::User(), OnSignedIn});
}

void PlayFabAuthService::AuthenticateFacebook() {
  const std::string proof = SocialNetwork::Instance().Proof(SocialNetworkID::Facebook);
  if (!proof.empty() && MayIdentifyPlayer()) BackEnd::Instance().SignInWithFacebook(proof, {&Storage::User(), OnSignedIn});
}

// A campaign of the advertising network. The back end expects "null" for missing values.
struct AdCampaign {
  std::string name = "null";
  std::string id = "null";
};

// Reads a text such as "Summer (4711)". Further words are ignored.
static AdCampaign ReadCampaign(const std::string& text) {
  const std::vector<std::string> words = engine::Split(text, ' ');
  if (words.size() < 2) return {};
  AdCampaign campaign{.name = words[0], .id = words[1]};
  std::erase_if(campaign.id, [](char c) { return c == '(' || c == ')'; });
  return campaign;
}

void PlayFabAuthService::TrackAdjust() {
  const Value details = Attribution::Instance().Details();
  const auto detailOrNull = [&](const char* key) {
    return details[key].AsText().empty() ? std::string("null") : details[key].AsText();
  };
  const std::string campaignText = detailOrNull("campaign");
  const AdCampaign campaign = ReadCampaign(campaignText);
  const Value::Map body = {
      {"ADID", detailOrNull("adid")},
      {"TrackerName", detailOrNull("trackerName")},
      {"TrackerToken", detailOrNull("trackerToken")},
      {"Network", detailOrNull("network")},
      {"Campaign", campaignText},
      {"CampaignName", campaign.name},
      {"CampaignID", campaign.id},
      {"Adgroup", detailOrNull("adgroup")},
      {"Creative", detailOrNull("creative")},
      {"Click label", detailOrNull("clickLabel")},
  };
  BackEnd::Instance().WriteEvent("Adjust", body, {});
}

// ---- not called by the game yet

static void LogBackEndError(const BackEnd::Error* error) {
  if (error) QuonLog::LogError("The back end has rejected a request: " + error->message, QuonLog::Importance::Development);
}

// Gives an existing player a name and a password, with which other devices can sign in.
static void Register(const PlayFabAuthService::Credentials& credentials) {
  if (!MayIdentifyPlayer()) return;
  const auto addPassword = [credentials](const BackEnd::SignIn* result, const BackEnd::Error* error) {
    OnSignedIn(result, error);
    if (!result) return;
    BackEnd::Instance().AddPassword(
        credentials.Username, credentials.Email, credentials.Password, {&Storage::User(), LogBackEndError});
  };
  SignInWithOwnID({&Storage::User(), addPassword});
}

void PlayFabAuthService::Authenticate(Authtypes authType, const Credentials& credentials) {
  switch (authType) {
    case Authtypes::Silent: return SilentlyAuthenticate();
    case Authtypes::Facebook: return AuthenticateFacebook();
    case Authtypes::EmailAndPassword:
      if (MayIdentifyPlayer())
        BackEnd::Instance().SignInWithEmail(credentials.Email, credentials.Password, {&Storage::User(), OnSignedIn});
      return;
    case Authtypes::RegisterPlayFabAccount: return Register(credentials);
    default: return;  // the back end doesn't support the other types
  }
}

// Signs in first, since the back end only lets signed-in players unlink their device.
void PlayFabAuthService::UnlinkSilentAuth() {
  if (!MayIdentifyPlayer()) return;
  const BackEnd::SignInCallback unlinkDevice(&Storage::User(), [](const BackEnd::SignIn* result, const BackEnd::Error* error) {
    if (!result) return LogBackEndError(error);
    BackEnd::Instance().Unlink(BackEnd::Account::Device, DeviceConfigurator::GetDeviceID(), {&Storage::User(), LogBackEndError});
  });
  SignInWithOwnID(unlinkDevice);
}
