/*
 * Signs a consenting player in to the back end under their user id. Once that succeeds, the reply
 * sends the attribution details, the display name and the device's id; a refusal is only logged,
 * and none of these follow.
 */
#include "services/PlayFabAuthService.h"
#include "boot/DeviceConfigurator.h"
#include "core/QuonLog.h"
#include "core/extensions/TextExtensions.h"
#include "profile/UserData.h"
#include "profile/UserSettingsData.h"
#include "services/outside/AnalyticsServices.h"
#include "services/outside/BackEnd.h"

using engine::Value;

void PlayFabAuthService::SilentlyAuthenticate() {
  UserData& user = Storage::User();
  BackEnd& backEnd = BackEnd::Instance();
  // Ids below 1 count as no player. "PlayFabTrack" is true unless something else has been stored.
  if (backEnd.IsSignedIn() || user.UserID() < 1 || !UserSettingsData::GDPR_HasConsented() || !Storage::Get("PlayFabTrack", true)) return;
  const std::string id = std::to_string(user.UserID());
  // The id is captured by copy, because the local is gone when a reply comes after this call has
  // returned.
  backEnd.SignInWithID(id, {&user, [&backEnd, &user, id](const BackEnd::SignIn* result, const BackEnd::Error* error) {
    if (!result) return QuonLog::LogError("The back end refuses the player: " + (error ? error->message : ""), QuonLog::Importance::Development);
    TrackAdjust();
    backEnd.SetDisplayName(user.DisplayName());
    backEnd.AddServiceID(ServiceName, id);
    backEnd.Link(BackEnd::Account::Device, DeviceConfigurator::GetDeviceID(), true, {});
  }});
}

// A campaign is written as "Summer (4711)".
void PlayFabAuthService::TrackAdjust() {
  const Value details = Attribution::Instance().Details();
  const auto known = [&](const char* key) { return details[key].AsText().empty() ? std::string("null") : details[key].AsText(); };
  const std::vector<std::string> campaign = Norv::Extensions::Split(known("campaign"), ' ');
  // "Summer (4711)" is split at the space; the second part loses its brackets and becomes 4711. If
  // there is only one part, name and number are both sent as "null".
  std::string number = campaign.size() > 1 ? campaign[1] : "null";
  std::erase_if(number, [](char c) { return c == '(' || c == ')'; });
  BackEnd::Instance().WriteEvent("Adjust", Value::Map{
      {"ADID", known("adid")}, {"TrackerName", known("trackerName")}, {"TrackerToken", known("trackerToken")}, {"Network", known("network")},
      {"Campaign", known("campaign")}, {"CampaignName", campaign.size() > 1 ? campaign[0] : "null"}, {"CampaignID", number},
      {"Adgroup", known("adgroup")}, {"Creative", known("creative")}, {"Click label", known("clickLabel")}}, {});
}
