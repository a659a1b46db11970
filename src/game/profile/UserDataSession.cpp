// Requests the player's data, and loads them from the server's responses.
#include "core/QuonLog.h"
#include "core/extensions/DateTimeHelpers.h"
#include "core/extensions/EnumHelpers.h"
#include "engine/core/WorkerPool.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/SessionPolling.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/HideFlags.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/ServerAds.h"
#include "game/services/SocialLogin.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Value;

// ---- requests

void UserData::RefreshUserInfo(ProfileRefreshOptions options, const Callback& callback) {
  if (options.fullRefresh) Set("RefreshUserInfo", true);  // set until the server has sent all sections
  AccountCall(Data_Common::ServerCalls().sessionWhoAmI(), {int(options.fullRefresh)}, callback);
}

// Tells the server that the player continues on this device. Also sends the missions' progress made since the other device took
// over, because the response replaces all local data.
void UserData::ConfirmDeviceActive(const Callback& callback) {
  Value::Map values;
  MissionsData().GetMissionsData(values);
  Data_Common::ServerCalls().sessionActive()->Call(std::move(values), ParseThen(callback));
}

void UserData::AccountCall(Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), ParseThen(callback));
}
UserData::Callback UserData::ParseThen(const Callback& callback) {
  return engine::To(this, [this, callback](Row<DServerCall> item, int error) { OnUserDataReturned(item, error, callback); });
}

// ---- responses

static void ParseServerSettings(const Value& data) {
  ServerSettings& settings = Storage::ServerSettings();
  if (data["time"].IsNumber()) settings.SyncServerTime(data["time"].AsLong());
  if (const Value& maintenance = data["maintenanceStarts"]; maintenance.IsNumber())
    settings.TimeMaintenanceStarts = maintenance.AsLong() ? DateTimeHelpers::UnixTimeToTicks(maintenance.AsLong()) : 0;
  const Value& filtering = data["filtering"];
  if (filtering["maxCalls"].IsNumber()) ServerCallFiltering::MAX_QUERIES = filtering["maxCalls"].AsInt();
  if (filtering["restrictedTime"].IsNumber()) ServerCallFiltering::BLOCK_TIME = filtering["restrictedTime"].AsFloat();
  if (filtering["queryTime"].IsNumber()) ServerCallFiltering::MAX_TIME = filtering["queryTime"].AsFloat();
  if (filtering["enabled"].IsNumber()) ServerCallFiltering::ENABLED = filtering["enabled"].AsLong() == 1;
  ServerSettings::HideChallengeGhosts = data["hideChallengeGhosts"].AsLong() == 1;
}

// Makes players steer by tapping, which is the default, when a player signs in on this device for the first time. Analytics reads
// the stored value as the first way of steering.
static void SetDefaultSteering(const Value& profile) {
  constexpr const char* key = "ga_initial_control_scheme";
  constexpr int notSet = -2;
  if (Storage::User().UserID() <= 0 || Storage::Get(key, notSet) != notSet) return;
  Storage::Set(key, int(KovraEngine::eSteeringType::Tap));
  const bool hasChosenOnAnotherDevice = profile["data"].Has("settings");
  if (!hasChosenOnAnotherDevice) UserSettingsData::SetSteerControls(KovraEngine::eSteeringType::Tap);
}

// Returns the error of a call whose response has the player's data. A session's start without the server's time is an error, too:
// otherwise the game would take the missing player for a deleted account.
static int CheckResponse(Row<DServerCall> item, int error) {
  const bool isSessionStart = item && item == Data_Common::ServerCalls().sessionInit();
  if (error != ErrorCode::SUCCESS || !isSessionStart || item->GetData()["time"].IsNumber()) return error;
  QuonLog::LogError("The server's response doesn't start a session");
  return ErrorCode::PARSE_SERVER_DATA_FAILURE;
}

void UserData::OnUserDataReturned(Row<DServerCall> item, int responseError, const Callback& callback) {
  const int error = CheckResponse(item, responseError);
  QuonLog::Log("User Data returned: " + (item ? item->id : "no call") + ". Error: " + std::to_string(error),
      QuonLog::Importance::Development);
  // Calls back in the next frame, after everything that this response causes in the current one.
  const auto finish = [item, error, callback] {
    engine::MainThread::Later([item, error, callback] { Storage::User().ProcessPostUserDataReturned(item, error, callback); });
  };
  if (!item || error != ErrorCode::SUCCESS) {
    OnUserDataRefused();
    return finish();
  }

  const Value data = item->GetData();                      // a copy, since parsing may start another call
  if (item == Data_Common::ServerCalls().sessionInit()) {  // the requested sections have arrived
    HideFlags::DeleteAll();
    Delete("RefreshUserInfo");
  }
  ResetIfPlayerChanged(item);
  ParseServerSettings(data);
  UpdateUserInfo(item, data);
  SetDefaultSteering(data);

  const Value& economy = data["economy"];
  if (!economy.IsMap()) return finish();
  ServerSettings().StartLoadingSheetsData(
      economy["hash"].AsText(), economy["url"].AsText(), item, engine::To(this, [finish](Row<DServerCall>, int) { finish(); }));
}

void UserData::OnUserDataRefused() {
  // The requested refresh has failed: the next session start delivers all sections instead.
  if (Get("RefreshUserInfo", false)) HideFlags::RequestSection("ALL");
  Delete("RefreshUserInfo");
  const auto screen = UIScreenManager::IsInstantiated() ? UIScreenManager::GetCurrentScreenInstance() : nullptr;
  if (screen) screen->SetCanvasGroupAlpha(1);  // RaceExtenderPopup may have hidden it
}

// Deletes the local data if the response is for another player, or if another device has changed the player's data.
void UserData::ResetIfPlayerChanged(Row<DServerCall> item) {
  auto& calls = Data_Common::ServerCalls();
  const Value& data = item->GetData();
  const int64_t knownID = UserID();
  const bool isNew = data["newUser"].AsLong() == 1;
  const bool isOther = data["userID"].IsNumber() && data["userID"].AsLong() != knownID;
  const bool wasOnOtherDevice = item == calls.sessionActive();
  const bool isPlayerReplaced = knownID > 0 && isOther;
  // The response to these calls has no player if the server has lost or deleted the account. Then the game starts from scratch.
  const bool isAccountLost = knownID > 0 && !data.Has("userID") && (item == calls.sessionInit() || item == calls.profileDelete());
  if (isAccountLost) QuonLog::LogError("Player " + std::to_string(knownID) + " no longer exists on the server");
  if (isNew || wasOnOtherDevice || isPlayerReplaced || isAccountLost) ResetUserData();
  isNewUser = isNew;
  didSwapUser = !isNew && (isOther || wasOnOtherDevice);
}

// Parses a section of the profile. If that fails, logs the error and continues with the other sections.
template <class F> static void ParseSection(const char* name, F parse) {
  try {
    parse();
  } catch (const std::exception& e) {
    QuonLog::LogError(std::string("The profile's section \"") + name + "\" can't be read: " + e.what());
  }
}

void UserData::UpdateUserInfo(Row<DServerCall> item, const Value& data) {
  constexpr int ok = ErrorCode::SUCCESS;
  const auto parseIfSent = [&](const char* name, auto parse) {
    if (data.Has(name)) ParseSection(name, parse);
  };
  parseIfSent("deprecatedCars", [&] { GarageData().ParseDeprecatedCars(data["deprecatedCars"]); });
  parseIfSent("bonusUpgradePoints", [&] { SetBonusUpgradePoints(data["bonusUpgradePoints"].AsInt()); });
  parseIfSent("gdpr", [&] { GDPRForgetMe(); });
  ParseSection("account", [&] {
    UpdateAccount(data);
    SetLanguageAndCountry(item, ok);
    UpdateAvatar(data);
  });
  ParseSection("miscellaneous data", [&] { ProgressData().ParseMiscData(item, ok); });
  ParseSection("missions", [&] { MissionsData().ParseMissionsData(item, ok); });
  parseIfSent("gdprSettings", [&] { SettingsData().ParseGDPRConsentData(item, ok); });
  parseIfSent("times", [&] { polling->OnSessionStarted(data["times"]); });
  parseIfSent("news", [&] { NewsData().ParseNews(data["news"].AsList()); });
  parseIfSent("prizes", [&] { ParsePrizes(item, ok); });
  parseIfSent("cases", [&] { CaseData().ParseCasesData(item, ok); });
  parseIfSent("gifts", [&] { GiftsData().ParseGiftsData(item, ok); });
  parseIfSent("offersAvailable", [&] { StoreData().ParseOffersAvailable(item, ok); });
  parseIfSent("store", [&] { StoreData().ParseStore(item, ok); });
  parseIfSent("cars", [&] { GarageData().ParseServerGarageData(item, ok); });
  FetchGarageIfOutdated(data);
  parseIfSent("skipDetails", [&] { ProgressData().ParseServerRaceSkipData(item, ok); });
  parseIfSent("citiesLadders", [&] { ProgressData().ParseLadderProgress(item, ok); });
  parseIfSent("specialEvents", [&] { ProgressData().ParseServerSpecialEventData(item, ok); });
  parseIfSent("versus", [&] { ProgressData().ParseServerVersusData(item, ok); });
  parseIfSent("challenges", [&] { ProgressData().ParseServerChallengeData(item, ok); });
  parseIfSent("chainEvents", [&] { ProgressData().ParseServerChainEventData(item, ok); });
  parseIfSent("items", [&] { InventoryData().ParseInventoryItemsChanged(item, ok); });
  ParseTotalStars(item, ok);
  parseIfSent("userSettingsPushNotifications",
      [&] { SettingsData().SetNotificationsFromServer(data["userSettingsPushNotifications"].AsLong() == 1); });
  CalculateUserLevel();
  StatsData().OnAppAwake();  // the player and the server's data of earlier visits are known now
  OnSessionStarted();
}

// If the response omits the cars, it has a hash of them, which shows whether the device's copy is up to date.
void UserData::FetchGarageIfOutdated(const Value& data) {
  if (data.Has("cars") || !data["carHash"].IsText() || !TutorialData().HasCompletedTutorial()) return;
  if (!GarageData().IsHashOfGarage(data["carHash"].AsText())) GarageData().GetMyCarsDetails({.forceRefreshAll = true});
}

void UserData::UpdateAccount(const Value& data) {
  ParseLinkedAccounts(data);
  if (data["userID"].IsNumber()) Set("account_userID", data["userID"].AsLong());
  if (data["displayName"].IsText()) Set("account_name", StringHelpers::FilterOutEmoji(data["displayName"].AsText()));
  if (data["nameSource"].IsNumber()) Set("account_nameSource", SocialNetworkID(data["nameSource"].AsInt()));
  if (data["age"].IsNumber()) {
    SetAge(data["age"].AsInt());
  } else if (const Value& isRestricted = data["isRestricted"]; data.Has("isRestricted")) {
    // The server doesn't know the age, only whether the player is an adult.
    constexpr int unknownAge = 0;
    constexpr int anyAdultAge = 100;
    const bool isAdult = isRestricted.IsNumber() && isRestricted.AsLong() != 1;
    SetAge(isAdult ? anyAdultAge : unknownAge);
  }
}

void UserData::SetLanguageAndCountry(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  const Value& data = item->GetData();
  if (data["language"].IsText()) DCopy::SetLanguage(EnumHelpers::ToEnum(data["language"].AsText(), DCopy::eLanguage::en));
  // "countryCode" comes from other servers than the game's own.
  const Value& country = data[data.Has("country") ? "country" : "countryCode"];
  if (country.IsText()) Set("account_country", country.AsText());
  if (data["adServe"].IsMap()) ServerAds::Initialize(data["adServe"]);
}

// ---- after parsing

void UserData::ProcessPostUserDataReturned(Row<DServerCall> item, int error, const Callback& callback) {
  OnUserInfoChanged();
  callback(item, error);
  if (!IsLoggedIn()) return;
  if (error != ErrorCode::SUCCESS) {
    QuonLog::LogError("ProcessPostUserDataReturned::Error::[" + std::to_string(error) + "]");
    if (error == ErrorCode::ACCOUNT_ALREADY_LOGGED_IN) Logout({});
    return;
  }
  for (const SocialNetworkID network : {SocialNetworkID::Facebook, SocialNetworkID::GooglePlay})
    if (IsLinked(network)) SocialLogin::Resume(network);
}
