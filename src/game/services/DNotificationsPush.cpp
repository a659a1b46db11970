#include "engine/core/Static.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/DNotifications.h"
#include "game/services/outside/BackEnd.h"
#include "game/services/outside/NoticeCentre.h"
#include "game/services/outside/PushService.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

static Static<bool> isTokenNew;              // not registered with the back end yet
static Static<Ref<RunningRoutine>> running;  // applies the last change of the switch

static void OnTokenReceived() {
  isTokenNew = true;
  if (!running && UserSettingsData::PushNotifications()) Storage::User().SettingsData().OnGotPushToken(false, true);
}

void DNotifications::SetNotificationSettingsState(bool on, bool forceReload, bool showPopup) {
  if (!Main::IsInstantiated()) return;
  if (running) running->Stop();
  running = Main::Instance()->StartRoutine(ApplyPushSetting(on, forceReload, showPopup));
}

Routine DNotifications::ApplyPushSetting(bool on, bool forceReload, bool showPopup) {
  const bool isOn = UserSettingsData::PushNotifications();
  UserSettingsData& settings = Storage::User().SettingsData();
  if (on == isOn && !(on && forceReload)) {
    settings.OnGotPushToken(false, false);
    co_return;
  }
  PushService& push = PushService::Instance();
  const DMessageData* trouble = nullptr;
  if (on) {
    push.Start({Main::Instance().Get(), OnTokenReceived});
    for (int tries = 25; tries > 0 && !push.IsReady(); --tries) co_await Seconds(.174f);
    if (!push.IsReady()) trouble = Data_UI::MessagePopup().Store_Notifications_Error().Get();
    else if (!NoticeCentre::Instance().IsAllowed()) trouble = Data_UI::MessagePopup().Store_iOS_NotificationsDisabled().Get();
    if (trouble && showPopup) UI::Popups::MessagePopup::ShowMessagePopup(trouble, {});
  }
  const bool isOnNow = on && !trouble;
  UserSettingsData::SetPushNotifications(isOnNow);
  push.Subscribe("Default", isOnNow);
  const Row<DServerCall> call = Data_Common::ServerCalls().profileSettings();
  co_await Until([call] { return call->CanStartCall(); });  // the previous change may still be on its way
  settings.OnGotPushToken(true, false);
}

void DNotifications::RegisterPushDeviceWithPlayFab() {
  if (!isTokenNew || !BackEnd::Instance().IsSignedIn() || !UserSettingsData::GDPR_HasConsented()) return;
  isTokenNew = false;
  BackEnd::Instance().RegisterPush(UserSettingsData::PushNotifications() ? PushService::Instance().Token() : "", {});
}
