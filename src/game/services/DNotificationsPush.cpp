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

// When push messages are switched on, the push service starts, and calls OnTokenReceived when the device has a token. Two servers
// need it: UserSettingsData::OnGotPushToken sends it to the game's own server, RegisterPushDeviceWithPlayFab to the back end.
static Static<bool> mustRegisterToken;              // the back end doesn't know the current token or setting yet
static Static<Ref<RunningRoutine>> settingRoutine;  // applies the latest change of the push setting; null when finished

static void OnTokenReceived() {
  mustRegisterToken = true;
  if (settingRoutine) return;  // the running ApplyPushSetting sends the token at its end
  Storage::User().SettingsData().OnGotPushToken({.tokenChanged = true});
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

// Returns the message for a player who can't get push messages now; null if they work.
static Row<DMessageData> FindPushProblem() {
  auto& messages = Data_UI::MessagePopup();
  if (!PushService::Instance().IsReady()) return messages.Store_Notifications_Error();
  if (!NotificationCentre::Instance().IsAllowed())
    return messages.Store_iOS_NotificationsDisabled();  // the text of this message fits all platforms
  return nullptr;
}

// Starts the push service, and waits until it is ready or the time is up.
static Routine StartPushService() {
  constexpr int maxAttempts = 25;
  constexpr float attemptInterval = .174f;  // s; in all, the player waits up to 4.35 s
  PushService& push = PushService::Instance();
  push.Start({Main::Instance().Get(), OnTokenReceived});
  for (int attempt = 0; attempt < maxAttempts && !push.IsReady(); ++attempt) co_await Seconds(attemptInterval);
}

Routine DNotifications::ApplyPushSetting(bool on, PushSettingOptions options) {
  UserSettingsData& settings = Storage::User().SettingsData();
  const bool isChanged = on != UserSettingsData::PushNotifications();
  const bool mustReload = on && options.forceReload;
  if (!isChanged && !mustReload) {
    settings.OnGotPushToken();  // sends nothing, but calls back the screen with the switch
    co_return;
  }

  Row<DMessageData> errorMessage;
  if (on) {
    co_await StartPushService();
    errorMessage = FindPushProblem();
    if (errorMessage && options.showPopup) UI::Popups::MessagePopup::ShowMessagePopup(errorMessage, {});
  }

  const bool isOnNow = on && !errorMessage;
  if (isOnNow != UserSettingsData::PushNotifications()) mustRegisterToken = true;
  UserSettingsData::SetPushNotifications(isOnNow);
  PushService::Instance().Subscribe(PushService::commonTopic, isOnNow);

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
