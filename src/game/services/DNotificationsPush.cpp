#include "engine/core/Static.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/DNotifications.h"
#include "game/services/external/BackEnd.h"
#include "game/services/external/NotificationCentre.h"
#include "game/services/external/PushService.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

// When push messages are switched on, the push service starts, and calls OnTokenReceived with the device's token. Two servers need
// the token: the game's own one gets it from UserSettingsData::OnGotPushToken, the back end from RegisterPushDeviceWithPlayFab.
static Static<bool> mustRegisterToken;              // the back end doesn't know the current token or setting yet
static Static<Ref<RunningRoutine>> settingRoutine;  // applies the last change of the switch

static void OnTokenReceived() {
  mustRegisterToken = true;
  if (settingRoutine) return;  // ApplyPushSetting sends the token at its end
  if (UserSettingsData::PushNotifications()) Storage::User().SettingsData().OnGotPushToken({.tokenChanged = true});
}

void DNotifications::SetNotificationSettingsState(bool on, PushSettingOptions options) {
  if (!Main::IsInstantiated()) return;
  if (settingRoutine) settingRoutine->Stop();
  settingRoutine = Main::Instance()->StartRoutine(ApplyPushSetting(on, options));
}

void DNotifications::ReapplyPushSetting() {
  const bool isChanging = bool(settingRoutine);  // the player has just used the switch, and the service hasn't answered yet
  if (!isChanging) SetNotificationSettingsState(UserSettingsData::PushNotifications(), {.forceReload = true});
}

Routine DNotifications::ApplyPushSetting(bool on, PushSettingOptions options) {
  UserSettingsData& settings = Storage::User().SettingsData();
  const bool isChanged = on != UserSettingsData::PushNotifications();
  const bool mustReload = on && options.forceReload;
  if (!isChanged && !mustReload) {
    settings.OnGotPushToken();  // sends what is still unsent, if anything
    co_return;
  }
  PushService& push = PushService::Instance();
  const DMessageData* errorMessage = nullptr;
  if (on) {
    push.Start({Main::Instance().Get(), OnTokenReceived});
    constexpr int maxAttempts = 25;
    constexpr float attemptInterval = .174f;  // s; in all, the player waits up to 4.35 s
    for (int attempt = 0; attempt < maxAttempts && !push.IsReady(); ++attempt) co_await Seconds(attemptInterval);
    if (!push.IsReady()) errorMessage = Data_UI::MessagePopup().Store_Notifications_Error().Get();
    else if (!NotificationCentre::Instance().IsAllowed())
      errorMessage = Data_UI::MessagePopup().Store_iOS_NotificationsDisabled().Get();  // its text fits all platforms
    if (errorMessage && options.showPopup) UI::Popups::MessagePopup::ShowMessagePopup(errorMessage, {});
  }
  const bool isOnNow = on && !errorMessage;
  if (isOnNow != UserSettingsData::PushNotifications()) mustRegisterToken = true;
  UserSettingsData::SetPushNotifications(isOnNow);
  push.Subscribe("Default", isOnNow);
  const Row<DServerCall> call = Data_Common::ServerCalls().profileSettings();
  co_await Until([call] { return call->CanStartCall(); });  // the previous change may still be on its way
  settings.OnGotPushToken({.settingsChanged = true});
}

void DNotifications::RegisterPushDeviceWithPlayFab() {
  const bool isReady = mustRegisterToken && !settingRoutine;
  if (!isReady || !BackEnd::Instance().IsSignedIn() || !UserSettingsData::GDPR_HasConsented()) return;
  mustRegisterToken = false;
  const std::string token = UserSettingsData::PushNotifications() ? PushService::Instance().Token() : "";  // "": no more messages
  BackEnd::Instance().RegisterPush(token, {});
}
