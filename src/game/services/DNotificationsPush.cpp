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

static Static<bool> isTokenNew;                     // the token isn't registered with the back end yet
static Static<Ref<RunningRoutine>> settingRoutine;  // applies the last change of the switch

static void OnTokenReceived() {
  isTokenNew = true;
  if (!settingRoutine && UserSettingsData::PushNotifications())
    Storage::User().SettingsData().OnGotPushToken({.tokenChanged = true});
}

void DNotifications::SetNotificationSettingsState(bool on, PushSettingOptions options) {
  if (!Main::IsInstantiated()) return;
  if (settingRoutine) settingRoutine->Stop();
  settingRoutine = Main::Instance()->StartRoutine(ApplyPushSetting(on, options));
}

Routine DNotifications::ApplyPushSetting(bool on, PushSettingOptions options) {
  UserSettingsData& settings = Storage::User().SettingsData();
  const bool isChanged = on != UserSettingsData::PushNotifications(), isReloaded = on && options.forceReload;
  if (!isChanged && !isReloaded) {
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
  UserSettingsData::SetPushNotifications(isOnNow);
  push.Subscribe("Default", isOnNow);
  const Row<DServerCall> call = Data_Common::ServerCalls().profileSettings();
  co_await Until([call] { return call->CanStartCall(); });  // the previous change may still be on its way
  settings.OnGotPushToken({.settingsChanged = true});
}

void DNotifications::RegisterPushDeviceWithPlayFab() {
  if (!isTokenNew || !BackEnd::Instance().IsSignedIn() || !UserSettingsData::GDPR_HasConsented()) return;
  isTokenNew = false;
  BackEnd::Instance().RegisterPush(UserSettingsData::PushNotifications() ? PushService::Instance().Token() : "", {});
}
