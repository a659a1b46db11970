#include "game/profile/UserSettingsData.h"
#include "core/DzMath.h"
#include "core/extensions/EnumHelpers.h"
#include "core/extensions/TextExtensions.h"
#include "game/boot/DQuality.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/data/sheets/common/Quality.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/services/DNotifications.h"
#include "game/services/external/PushService.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Value;

engine::Static<engine::Event<>> UserSettingsData::OnControlsChanged, UserSettingsData::OnSettingsChanged;
engine::Static<engine::Event<Row<DQuality>>> UserSettingsData::OnQualityChanged;

UserSettingsData::UserSettingsData() { DzMath::usesKilometers = MetricUnits(); }

// Notifies listeners in the game, and stores the settings for the next server call, which passes them to the player's other
// devices.
void UserSettingsData::Announce() {
  Storage::User().ProgressData().SetMiscDataChanged("settings",
      Value::Map{{"metric", MetricUnits()}, {"flipped", DragSteeringFlippedControls()},
          {"flippedTap", TapSteeringFlippedControls()}, {"steeringIndicator", SteeringIndicator()}, {"boost", BoostControls()},
          {"steer", SteerControls()}, {"seenNotifMessage", HasSeenNotificationMessage()},
          {"seenRepairMessage", HasSeenNoMoreFreeRepairsMessage()}});
  OnSettingsChanged();
}

UserSettingsData::Steering UserSettingsData::SteerControls() { return Get("game_steerControls", Steering::Tap); }
void UserSettingsData::SetSteerControls(Steering to) { SetControl("game_steerControls", to); }
UserSettingsData::Boost UserSettingsData::BoostControls() { return Get("game_boostControls", Boost::SwipeUp); }
void UserSettingsData::SetBoostControls(Boost to) { SetControl("game_boostControls", to); }
UserSettingsData::Orientation UserSettingsData::SavedScreenOrientation() {
  return Get("game_screenOrientation", Orientation::AutoRotation);
}
void UserSettingsData::SetSavedScreenOrientation(Orientation to) { SetControl("game_screenOrientation", to); }

void UserSettingsData::SetMetricUnits(bool to) {
  if (to == MetricUnits()) return;
  DzMath::usesKilometers = to;
  SetAndAnnounce("game_units", to);
}
std::string UserSettingsData::SpeedUnitName() { return UICopy::Game_Screen_Unit_Speed()->Item(MetricUnits() ? 0 : 1); }
std::string UserSettingsData::DistanceUnitName() { return StringHelpers::DistanceUnit(); }

Row<DQuality> UserSettingsData::Quality() {
  return DQuality::GetQuality(Get("game_qualitylevel", DQuality::GetQualityIndex(Data_Common::Quality().High())));
}
void UserSettingsData::SetQualityLevel(Row<DQuality> to) {
  Set("game_qualitylevel", DQuality::GetQualityIndex(to));
  SetMSAA(automaticAntiAliasing);  // the anti-aliasing that the player chose for another quality level no longer applies
  DeviceConfigurator::SetQualityLevel();
  OnQualityChanged(to);
}

// ---- server responses

void UserSettingsData::ParseServerUserSettings(const Value& data) {
  if (data.IsText()) return ParseLegacyText(data.AsText());
  const auto readFlag = [&](const char* member, const char* key) {
    if (data[member].GetKind() == Value::Kind::Bool) Set(key, data[member].AsBool());
  };
  readFlag("flipped", "game_flippedControls");
  readFlag("flippedTap", "game_flippedControls_tapSteer");
  readFlag("steeringIndicator", "game_steeringIndicator");
  readFlag("seenNotifMessage", "notifMessage");
  readFlag("seenRepairMessage", "noMoreFreeMessage");
  if (data["boost"].IsText()) Set("game_boostControls", EnumHelpers::ToEnum(data["boost"].AsText(), Boost::SwipeUp));
  if (data["steer"].IsText()) Set("game_steerControls", EnumHelpers::ToEnum(data["steer"].AsText(), Steering::Drag));
  // SetMetricUnits announces all settings if the units have changed, so the others have to be stored before. OnControlsChanged
  // isn't raised, since races read the controls when they start.
  if (data["metric"].GetKind() == Value::Kind::Bool) SetMetricUnits(data["metric"].AsBool());

  // Earlier versions stored the consent among the settings.
  if (data.Has("consentedToTerms") || data.Has("underageShopMessage")) {
    hasLegacyGDPRData = true;
    Set("consentedToTerms", Storage::User().IsAdult() && data["consentedToTerms"].AsBool());
  }
  OnQualityChanged(Quality());  // the quality isn't synchronised, so listeners only reapply the current quality
}

// text: such as "1,0,2,1,0". The numbers are metric units, flipped controls, the boost control, and whether the player has seen the
// messages about notifications and about repairs.
void UserSettingsData::ParseLegacyText(const std::string& text) {
  const std::vector<std::string> parts = Norv::Extensions::Split(text, ',');
  const auto isOn = [&](size_t part) { return parts.size() > part && parts[part] == "1"; };
  Set("game_flippedControls", isOn(1));
  const auto boost = Boost(parts.size() > 2 ? Norv::Extensions::ParseNumber<int>(parts[2]).value_or(0) : 0);
  const bool isBoostKnown = !engine::EnumNames<Boost>::Of(boost).empty();
  Set("game_boostControls", isBoostKnown ? boost : Boost::SwipeUp);
  if (parts.size() > 3) Set("notifMessage", isOn(3));
  if (parts.size() > 4) Set("noMoreFreeMessage", isOn(4));
  SetMetricUnits(isOn(0));  // last, since it announces all settings
}

// Switches push messages on, but never off: they can stay on here while they are off on the player's other devices.
void UserSettingsData::SetNotificationsFromServer(bool notifications) {
  if (notifications) DNotifications::SetNotificationSettingsState(true, {.forceReload = true});
}
void UserSettingsData::SetNotificationSettings(bool notificationsOn, const Callback& callback, PushSettingOptions options) {
  notificationSettingsChanged = callback;
  DNotifications::SetNotificationSettingsState(notificationsOn, options);
}

// Tells the server whether push messages are on, and the service's token, if either has changed. Then calls back the caller of
// SetNotificationSettings.
void UserSettingsData::OnGotPushToken(PushChanges changes) {
  if (!changes.settingsChanged && !changes.tokenChanged) return OnNotificationsChanged(nullptr, ErrorCode::SUCCESS);
  const bool isOn = PushNotifications();
  constexpr int on = 1, off = 2;  // the server's values
  Data_Common::ServerCalls().profileSettings()->Call(
      Value::List{isOn ? on : off, isOn ? "fcm-" + PushService::Instance().Token() : ""},
      engine::To<&UserSettingsData::OnNotificationsChanged>(this));
}
void UserSettingsData::OnNotificationsChanged(Row<DServerCall> item, int error) {
  const bool isRefused = error != ErrorCode::SUCCESS && !ErrorCode::IsClientError(error);
  if (error == ErrorCode::SUCCESS) Announce();
  else if (isRefused) {  // after a connection error, the player's choice stays
    SetNotifications(false);
    SetPushNotifications(false);  // otherwise, they would be switched on again when the window gains the focus
    PushService::Instance().Subscribe(PushService::commonTopic, false);
  }
  std::exchange(notificationSettingsChanged, {})(item, error);
}

// ---- privacy

void UserSettingsData::SetGDPRConsent(const PrivacyConsent& consent, const Callback& callback) {
  if (Storage::User().IsLoggedIn()) {
    Data_Common::ServerCalls().profileSetGDPRSettings()->Call(
        Value::List{int(consent.hasConsentedTerms), int(consent.hasSeenUnderageShopMessage)},
        engine::To(this, [this, callback](Row<DServerCall> item, int error) {
          ParseGDPRConsentData(item, error);
          callback(item, error);
        }));
    return;
  }
  Set("consentedToTerms", consent.hasConsentedTerms);
  Set("underageShopMessage", consent.hasSeenUnderageShopMessage);
  callback(nullptr, ErrorCode::SUCCESS);
}
void UserSettingsData::ParseGDPRConsentData(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS || !item || hasLegacyGDPRData) return;
  const Value& settings = item->GetData()["gdprSettings"];
  if (!settings.IsMap()) return;
  Set("consentedToTerms", settings["consentedToTerms"].AsLong() > 0);
  Set("underageShopMessage", settings["seenUnderageShopMessage"].AsLong() > 0);
}
// Consent that earlier versions have stored on the server is sent once in the new format. Minors lose it.
void UserSettingsData::UpdateLegacyGDPRConsent(const Callback& callback) {
  const bool consents = GDPR_HasConsented() && Storage::User().IsAdult();
  const bool mustWithdraw = GDPR_HasConsented() && !consents;
  if (!hasLegacyGDPRData && !mustWithdraw) return callback(nullptr, ErrorCode::SUCCESS);
  Set("consentedToTerms", consents);
  hasLegacyGDPRData = false;
  Announce();
  SetGDPRConsent({.hasConsentedTerms = consents, .hasSeenUnderageShopMessage = GDPR_HasSeenUnderageShopMessage()}, callback);
}

void UserSettingsData::DeleteLocalCache() {
  for (const char* key : {"game_units", "game_flippedControls", "game_flippedControls_tapSteer", "game_boostControls",
           "game_steerControls", "game_steeringIndicator", "notifications", "notifMessage", "noMoreFreeMessage", "consentedToTerms",
           "underageShopMessage", "promotionFPS", "menuSaving", "scalingDPI"})
    Delete(key);
  for (const char* formerKey : {"pushToken", "seenRepairMessage", "msaa"}) Delete(formerKey);  // written by earlier versions
  hasLegacyGDPRData = false;
  DzMath::usesKilometers = MetricUnits();
}
