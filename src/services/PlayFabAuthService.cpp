#include "services/PlayFabAuthService.h"
#include "boot/DeviceConfigurator.h"
#include "core/QuonLog.h"
#include "profile/UserData.h"
#include "profile/UserSettingsData.h"
#include "services/outside/BackEnd.h"

void PlayFabAuthService::SilentlyAuthenticate() {
  UserData& user = Storage::User();
  BackEnd& backEnd = BackEnd::Instance();
  if (backEnd.IsSignedIn() || user.UserID() < 1 || !UserSettingsData::GDPR_HasConsented() || !Storage::Get("PlayFabTrack", true)) return;
  const std::string id = std::to_string(user.UserID());
  backEnd.SignInWithID(id, {&user, [&backEnd, &user, id](const BackEnd::SignIn* result, const BackEnd::Error* error) {
    if (!result) return QuonLog::LogError("The back end refuses the player: " + (error ? error->message : ""), QuonLog::Importance::Development);
    backEnd.SetDisplayName(user.DisplayName());
    backEnd.AddServiceID(ServiceName, id);
    backEnd.Link(BackEnd::Account::Device, DeviceConfigurator::GetDeviceID(), true, {});
  }});
}
