#include "game/profile/UserSettingsData.h"
#include "core/DzMath.h"
#include "core/extensions/EnumHelpers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Split.h"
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

engine::Static<engine::Event<>> UserSettingsData::OnControlsChanged;
engine::Static<engine::Event<>> UserSettingsData::OnSettingsChanged;
engine::Static<engine::Event<Row<DQuality>>> UserSettingsData::OnQualityChanged;

UserSettingsData::UserSettingsData() { DzMath::usesKilometers = MetricUnits(); }

// Notifies listeners in the game, and stores the settings for the next server call, which passes them to the player's other
// devices.
void UserSettingsData::Announce() {
  const Value::Map settings{
      {"metric", MetricUnits()},
      {"flipped", DragSteeringFlippedControls()},
      {"flippedTap", TapSteeringFlippedControls()},
      {"steeringIndicator", SteeringIndicator()},
      {"boost", BoostControls()},
      {"steer", SteerControls()},
      {"seenNotifMessage", HasSeenNotificationMessage()},
      {"seenRepairMessage", HasSeenNoMoreFreeRepairsMessage()},
  };
  Storage::User().ProgressData().SetMiscDataChanged("settings", settings);
  OnSettingsChanged();
}

UserSettingsData::Steering UserSettingsData::SteerControls() { return Get(Key::steering, Steering::Tap); }
void UserSettingsData::SetSteerControls(Steering to) { SetControl(Key::steering, to); }

UserSettingsData::Boost UserSettingsData::BoostControls() { return Get(Key::boost, Boost::SwipeUp); }
void UserSettingsData::SetBoostControls(Boost to) { SetControl(Key::boost, to); }

UserSettingsData::Orientation UserSettingsData::SavedScreenOrientation() {
  return Get("game_screenOrientation", Orientation::AutoRotation);
}
void UserSettingsData::SetSavedScreenOrientation(Orientation to) { SetControl("game_screenOrientation", to); }

void UserSettingsData::SetMetricUnits(bool to) {
  if (to == MetricUnits()) return;
  DzMath::usesKilometers = to;
  SetAndAnnounce(Key::metricUnits, to);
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

// Doesn't raise OnControlsChanged, since races read the controls when they start.
void UserSettingsData::ParseServerUserSettings(const Value& data) {
  if (data.IsText()) return ParseLegacyText(data.AsText());
  const auto readFlag = [&](const char* member, const char* key) {
    if (data[member].GetKind() == Value::Kind::Bool) Set(key, data[member].AsBool());
  };
  readFlag("flipped", Key::flippedDrag);
  readFlag("flippedTap", Key::flippedTap);
  readFlag("steeringIndicator", Key::steeringIndicator);
  readFlag("seenNotifMessage", Key::notificationMessage);
  readFlag("seenRepairMessage", Key::repairMessage);
  if (data["boost"].IsText()) Set(Key::boost, EnumHelpers::ToEnum(data["boost"].AsText(), Boost::SwipeUp));
  if (data["steer"].IsText()) Set(Key::steering, EnumHelpers::ToEnum(data["steer"].AsText(), Steering::Drag));
  // The units come after the controls: if they have changed, SetMetricUnits announces all settings.
  if (data["metric"].GetKind() == Value::Kind::Bool) SetMetricUnits(data["metric"].AsBool());

  // Earlier versions stored the consent among the settings.
  if (data.Has("consentedToTerms") || data.Has("underageShopMessage")) {
    hasLegacyGDPRData = true;
    Set(Key::consent, Storage::User().IsAdult() && data["consentedToTerms"].AsBool());
  }
  OnQualityChanged(Quality());  // the quality isn't synchronised, so listeners only reapply the current quality
}

// Reads the settings of earlier versions, such as "1,0,2,1,0". The last two numbers can be missing.
void UserSettingsData::ParseLegacyText(const std::string& text) {
  enum : size_t { metricUnits, flippedControls, boostNumber, notificationMessage, repairMessage };
  const std::vector<std::string> numbers = engine::Split(text, ',');
  const auto has = [&](size_t index) { return index < numbers.size(); };
  const auto isOn = [&](size_t index) { return has(index) && numbers[index] == "1"; };

  Set(Key::flippedDrag, isOn(flippedControls));
  const int number = has(boostNumber) ? Norv::Extensions::ParseNumber<int>(numbers[boostNumber]).value_or(0) : 0;
  const bool isKnown = !engine::EnumNames<Boost>::Of(Boost(number)).empty();
  Set(Key::boost, isKnown ? Boost(number) : Boost::SwipeUp);
  if (has(notificationMessage)) Set(Key::notificationMessage, isOn(notificationMessage));
  if (has(repairMessage)) Set(Key::repairMessage, isOn(repairMessage));
  SetMetricUnits(isOn(metricUnits));  // last: if the units have changed, this announces all settings
}

// ---- push messages

// Push messages can stay on here while they are off on the player's other devices. They also stay off if the player has switched
// them off here, which the server doesn't know if there was no connection.
void UserSettingsData::SetNotificationsFromServer(bool notifications) {
  if (notifications && Notifications()) DNotifications::SetNotificationSettingsState(true, {.forceReload = true});
}

void UserSettingsData::SetNotificationSettings(bool notificationsOn, const Callback& callback, PushSettingOptions options) {
  notificationSettingsChanged = callback;
  DNotifications::SetNotificationSettingsState(notificationsOn, options);
}

void UserSettingsData::OnGotPushToken(PushChanges changes) {
  if (!changes.settingsChanged && !changes.tokenChanged) return OnNotificationsChanged(nullptr, ErrorCode::SUCCESS);
  const bool isOn = PushNotifications();
  if (!changes.settingsChanged && !isOn) return;  // the server doesn't need the new token
  constexpr int on = 1, off = 2;                  // the server's values
  Data_Common::ServerCalls().profileSettings()->Call(
      Value::List{isOn ? on : off, isOn ? "fcm-" + PushService::Instance().Token() : ""},
      engine::To<&UserSettingsData::OnNotificationsChanged>(this));
}

void UserSettingsData::OnNotificationsChanged(Row<DServerCall> item, int error) {
  const bool isAccepted = error == ErrorCode::SUCCESS;
  const bool isRefused = !isAccepted && !ErrorCode::IsClientError(error);  // after a connection error, the player's choice stays
  if (isAccepted) Announce();
  if (isRefused) {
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
  Set(Key::consent, consent.hasConsentedTerms);
  Set(Key::underageMessage, consent.hasSeenUnderageShopMessage);
  callback(nullptr, ErrorCode::SUCCESS);
}

void UserSettingsData::ParseGDPRConsentData(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS || !item || hasLegacyGDPRData) return;
  const Value& settings = item->GetData()["gdprSettings"];
  if (!settings.IsMap()) return;
  Set(Key::consent, settings["consentedToTerms"].AsLong() > 0);
  Set(Key::underageMessage, settings["seenUnderageShopMessage"].AsLong() > 0);
}

void UserSettingsData::UpdateLegacyGDPRConsent(const Callback& callback) {
  const bool consents = GDPR_HasConsented() && Storage::User().IsAdult();
  const bool mustWithdraw = GDPR_HasConsented() && !consents;
  if (!hasLegacyGDPRData && !mustWithdraw) return callback(nullptr, ErrorCode::SUCCESS);
  Set(Key::consent, consents);
  hasLegacyGDPRData = false;
  Announce();
  SetGDPRConsent({.hasConsentedTerms = consents, .hasSeenUnderageShopMessage = GDPR_HasSeenUnderageShopMessage()}, callback);
}

void UserSettingsData::DeleteLocalCache() {
  for (const char* key : {
           Key::metricUnits,
           Key::flippedDrag,
           Key::flippedTap,
           Key::steeringIndicator,
           Key::steering,
           Key::boost,
           Key::notifications,
           Key::notificationMessage,
           Key::repairMessage,
           Key::consent,
           Key::underageMessage,
           Key::batterySavingMenus,
           Key::frameRate,
           Key::resolutionScaling,
       })
    Delete(key);
  for (const char* formerKey : {"pushToken", "seenRepairMessage", "msaa"}) Delete(formerKey);  // written by earlier versions
  hasLegacyGDPRData = false;
  DzMath::usesKilometers = MetricUnits();
}
