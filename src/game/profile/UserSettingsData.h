#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/Pointers.h"
#include "engine/core/Static.h"
#include "engine/core/Value.h"
#include "engine/window/Screen.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"
#include "game/services/DNotifications.h"

namespace KovraEngine {

// How the player controls the car. Both are stored and synchronised by name. Earlier versions synchronised the number of
// eBoostControlType, so its order must stay, too.
ENUM(eSteeringType, Drag, Tap)
ENUM(eBoostControlType, SwipeUp, DoubleTap, MultiTouchTap, ForceTouch, ButtonLeft, ButtonRight)

}  // namespace KovraEngine

class DQuality;

// Which settings of push messages have changed and must be sent to the server.
struct PushChanges {
  bool settingsChanged = false;
  bool tokenChanged = false;
};
struct PrivacyConsent {
  bool hasConsentedTerms = false;
  bool hasSeenUnderageShopMessage = false;
};

// The player's settings, stored on the device. Units, controls and the messages already seen are synchronised with the player's
// other devices, as the item "settings" of the profile's miscellaneous data.
class UserSettingsData : public Storage {
 public:
  using Boost = KovraEngine::eBoostControlType;
  using Steering = KovraEngine::eSteeringType;
  using Orientation = engine::ScreenOrientation;
  using Callback = delegateLoaded;
  UserSettingsData();

  static engine::Static<engine::Event<>> OnControlsChanged;  // the screen orientation counts as a control
  static engine::Static<engine::Event<>> OnSettingsChanged;
  static engine::Static<engine::Event<Row<DQuality>>> OnQualityChanged;  // also raised when settings have arrived from the server

  // ---- controls
  static Steering SteerControls();
  static void SetSteerControls(Steering to);
  static Boost BoostControls();
  static void SetBoostControls(Boost to);
  static float ControlSensitivty() { return Get("game_sensitivity", .5f); }  // 0 to 1
  static void SetControlSensitivty(float to) {
    Set("game_sensitivity", to);
    OnControlsChanged();
  }
  static bool DragSteeringFlippedControls() { return Get(Key::flippedDrag, false); }
  static void SetDragSteeringFlippedControls(bool to) { SetControl(Key::flippedDrag, to); }
  static bool TapSteeringFlippedControls() { return Get(Key::flippedTap, false); }
  static void SetTapSteeringFlippedControls(bool to) { SetControl(Key::flippedTap, to); }
  static bool SteeringIndicator() { return Get(Key::steeringIndicator, false); }
  static void SetSteeringIndicator(bool to) { SetControl(Key::steeringIndicator, to); }

  // ---- display
  static Orientation SavedScreenOrientation();
  static void SetSavedScreenOrientation(Orientation to);
  static bool MetricUnits() { return Get(Key::metricUnits, false); }  // true: kilometres, false: miles
  static void SetMetricUnits(bool to);
  static std::string SpeedUnitName();     // "km/h"
  static std::string DistanceUnitName();  // "km"
  static bool MinimapPositionInverted() { return Get("minimap_position_inverted", false); }
  static void SetMinimapPositionInverted(bool to) { SetAndAnnounce("minimap_position_inverted", to); }

  // ---- graphics
  static Row<DQuality> Quality();
  static void SetQualityLevel(Row<DQuality> to);
  // Values that let the game choose a setting, depending on the device. Players' devices store these numbers, so they must not
  // change. For MSAA, both values have the same effect.
  static constexpr int decidedByDevice = 3;
  static constexpr int automaticAntiAliasing = 5;
  static int MSAA() { return Get("qmsaa", automaticAntiAliasing); }  // number of samples
  static void SetMSAA(int to) { Set("qmsaa", to); }
  // Read BatterySavingMenus to find out whether the menus have to save energy. BatterySavingMode is only the state of the switch in
  // the settings, which sets both.
  static int BatterySavingMenus() { return Get(Key::batterySavingMenus, decidedByDevice); }  // 0: off, 1: on
  static void SetBatterySavingMenus(int to) { Set(Key::batterySavingMenus, to); }
  static bool BatterySavingMode() { return Get("battery_saving_mode", false); }
  static void SetBatterySavingMode(bool to) { SetAndAnnounce("battery_saving_mode", to); }
  static int ProMotion120FPS() { return Get(Key::frameRate, decidedByDevice); }  // 1: 120 frames per second; otherwise 60

  // ---- sound, 0 to 1
  static float MusicVolume() { return Get("music_vol", 1.f); }
  static void SetMusicVolume(float to) { Set("music_vol", to); }
  static float SfxVolume() { return Get("sound_vol", 1.f); }
  static void SetSfxVolume(float to) { Set("sound_vol", to); }

  // ---- messages that the player has seen
  static bool Ignore_SlotsFullMessage() { return Get("ignore_slotsFullMessage", false); }  // the player has turned this warning off
  static void SetIgnore_SlotsFullMessage(bool to) { Set("ignore_slotsFullMessage", to); }
  static bool HasSeenNotificationMessage() { return Get(Key::notificationMessage, false); }
  static void SetNotificationMessageSeen() { SetAndAnnounce(Key::notificationMessage, true); }
  static bool HasSeenNoMoreFreeRepairsMessage() { return Get(Key::repairMessage, false); }  // only earlier versions show it

  // ---- notifications that the game schedules on this device
  static bool Notifications() { return Get(Key::notifications, true); }
  static void SetNotifications(bool to) { Set(Key::notifications, to); }
  // For developers: notifications aren't rescheduled when the game gains or loses the focus.
  static bool ForceManualScheduling() { return Get("fmschedule", false); }

  // ---- push messages from the server
  static bool PushNotifications() { return Get("push_notifications", true); }
  static void SetPushNotifications(bool to) { Set("push_notifications", to); }
  void SetNotificationsFromServer(bool notifications);  // switches push messages on, but never off
  // Switches push messages: requests the service's token, which OnGotPushToken sends to the server, and then calls back.
  void SetNotificationSettings(bool notificationsOn, const Callback& callback, PushSettingOptions options = {});
  // Called by DNotifications when the switch or the token may have changed. Sends the changes to the server, then calls back the
  // caller of SetNotificationSettings.
  void OnGotPushToken(PushChanges changes = {});
  static std::string PushNotificationToken() { return Get("server_pushToken", ""); }  // stored by earlier versions

  // ---- privacy
  static bool GDPR_HasConsented() { return Get(Key::consent, false); }
  static bool GDPR_HasSeenUnderageShopMessage() { return Get(Key::underageMessage, false); }
  void SetGDPRConsent(const PrivacyConsent& consent, const Callback& callback);
  void ParseGDPRConsentData(Row<DServerCall> item, int error);
  // Sends consent that earlier versions have stored to the server, in the new format. Minors lose it.
  void UpdateLegacyGDPRConsent(const Callback& callback);

  void ParseServerUserSettings(const engine::Value& data);  // a map, or the text of earlier versions: "1,0,2"
  void LoadLocalCache() override {}
  // Deletes the settings of `Key`. The others belong to the device rather than to the player, and stay.
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  static void SetProMotion120FPS(int to) { Set(Key::frameRate, to); }
  static bool HighFpsMode() { return Get("high_fps_mode", false); }
  static void SetHighFpsMode(bool to) { SetAndAnnounce("high_fps_mode", to); }
  static float ResolutionScalingFixedDPIFactor() { return Get(Key::resolutionScaling, 1.f); }
  static void SetResolutionScalingFixedDPIFactor(float to) { Set(Key::resolutionScaling, to); }
  static float EngineFXVolume() { return Get("engine_vol", 1.f); }
  static void SetEngineFXVolume(float to) { Set("engine_vol", to); }
  static void SetNoMoreFreenMessageSeen() { SetAndAnnounce(Key::repairMessage, true); }

 private:
  // Storage keys of the settings that are deleted when another player signs in.
  struct Key {
    static constexpr const char* metricUnits = "game_units";
    static constexpr const char* flippedDrag = "game_flippedControls";
    static constexpr const char* flippedTap = "game_flippedControls_tapSteer";
    static constexpr const char* steeringIndicator = "game_steeringIndicator";
    static constexpr const char* steering = "game_steerControls";
    static constexpr const char* boost = "game_boostControls";
    static constexpr const char* notifications = "notifications";
    static constexpr const char* notificationMessage = "notifMessage";
    static constexpr const char* repairMessage = "noMoreFreeMessage";
    static constexpr const char* consent = "consentedToTerms";
    static constexpr const char* underageMessage = "underageShopMessage";
    static constexpr const char* batterySavingMenus = "menuSaving";
    static constexpr const char* frameRate = "promotionFPS";
    static constexpr const char* resolutionScaling = "scalingDPI";
  };

  // Stores a value, sends the synchronised settings with the next server call, and informs the listeners of OnSettingsChanged.
  template <class T> static void SetAndAnnounce(const char* key, T to) {
    Set(key, to);
    Announce();
  }
  template <class T> static void SetControl(const char* key, T to) {
    SetAndAnnounce(key, to);
    OnControlsChanged();
  }
  static void Announce();
  void ParseLegacyText(const std::string& text);
  void OnNotificationsChanged(Row<DServerCall> item, int error);

  Callback notificationSettingsChanged;  // callback for the change of the push setting
  bool hasLegacyGDPRData = false;        // the server still stores the consent of an earlier version
};
