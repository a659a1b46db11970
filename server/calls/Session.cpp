#include "engine/net/Ciphers.h"
#include "game/profile/server/WireFormat.h"
#include "server/CallGroup.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"
#include "server/calls/Earnings.h"
#include "server/calls/News.h"
#include "server/calls/Purchases.h"

// Devices, their sessions, and the whole profile, with which a session begins.
namespace server {
namespace {

constexpr int pollInterval = 147;  // s between the game's checks for news

// Only a malfunctioning game makes the same call more than maxCalls times without a pause of callPause between two of them. It then
// can't make this call during blockTime. Players who upgrade or paint cars pause longer.
constexpr int maxCalls = 40;
constexpr int callPause = 3;    // s
constexpr int blockTime = 147;  // s

// Maximum length of a device id or a language, in bytes; the game's ids have 32. Thousands of sessions stay in memory until their
// players have accounts, so longer texts could fill it.
constexpr size_t maxTextLength = 100;

void DoNothing(Call&) {}

// Adds sections that are missing in the player's document, since they are new in this version: creates a new document, and copies
// the existing sections over it.
void AddMissingSections(Call& call) {
  const Value existing = std::exchange(call.account, Value::Map{});
  CallGroup::InitAccount(call);
  for (auto& [section, value] : existing.AsMap()) call.account.Set(section, value);
}

// Stores the language in the player's profile. The flag of the language's country applies until the player chooses a country.
void StoreLanguage(Call& call, const std::string& language) {
  static const std::map<std::string, std::string> countryByLanguage = {{"en", "US"}, {"es", "ES"}, {"zh", "CN"}, {"zt", "TW"},
      {"ja", "JP"}, {"ko", "KR"}, {"fr", "FR"}, {"de", "DE"}, {"it", "IT"}, {"pt", "BR"}, {"ru", "RU"}};
  Value& profile = call.Section("profile");
  profile.Set("language", language);
  if (const auto country = countryByLanguage.find(language);
      country != countryByLanguage.end() && profile["country"].AsText().empty())
    profile.Set("country", country->second);
}

// Clears the parameters by which the game says which sections of the profile it has already, so that it gets all of them.
void ResetHideFlags(Call& call) {
  for (auto& [flag, isSet] : call.parameters.EditMap())
    if (flag.starts_with("hide")) isSet = 0;
}

// Moves the player of a device to the device's new id.
void ReplaceDevice(Call& call, int64_t player, const std::string& previousDevice) {
  Value account = call.transaction.Account(player);
  call.transaction.LinkDevice(call.device, player);
  for (auto member : {"device", "raceDevice"})
    if (account[member].AsText() == previousDevice) account.Set(member, call.device);
  call.transaction.SetAccount(player, std::move(account));
}

// Returns the player of the device; 0 if there is none yet. The parameter "was" is the device's previous id, which is replaced,
// since other servers may have learnt it.
int64_t IdentifyPlayer(Call& call) {
  const int64_t player = call.transaction.AccountOf(call.device);
  const std::string& previousDevice = call.parameters["was"].AsText();
  const bool hasNewId = !previousDevice.empty() && previousDevice != call.device;
  if (!hasNewId) return player;

  const int64_t previousPlayer = call.transaction.AccountOf(previousDevice);
  if (!previousPlayer) return player;
  if (player && player != previousPlayer) return player;  // another player uses the device now
  call.transaction.UnlinkDevice(previousDevice);
  if (!player) ReplaceDevice(call, previousPlayer, previousDevice);
  return previousPlayer;
}

void OpenSession(Call& call) {
  call.device = call.Text(WireFormat::deviceID);
  const std::string& language = call.parameters["l"].AsText();
  if (call.device.empty() || std::max(call.device.size(), language.size()) > maxTextLength)
    throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, "the device id is missing, or the id or language is too long");
  call.session = call.transaction.OpenSession({call.device, language, call.caller}, call.now);
}

// True if the game lacks changes, since it was killed too soon or the player used another device.
bool IsGameOutdated(const Call& call) {
  const Value& version = call.parameters["profileVersion"];
  return !version.IsNone() && version.AsLong() != call.transaction.VersionOf(call.PlayerId());
}

// Begins a session, and answers with what the game needs of the profile.
void Init(Call& call) {
  OpenSession(call);
  call.account = call.transaction.Account(IdentifyPlayer(call));
  if (call.account.IsNone()) return;  // a new player, whom the game asks for the age first
  AddMissingSections(call);
  CallGroup::BeforeCall(call);  // gives yesterday's prizes, for instance
  call.account.Set("device", call.device);

  // If the server's clock was ahead and has been corrected, the game needs the corrected times. Otherwise, its timers would run too
  // long.
  const bool wasClockAhead = call.account["connected"].AsLong() > call.now;
  // "forgotten" is set if the server has lost its last changes, which the game may know.
  const bool hasLostChanges = call.account.EditMap().erase("forgotten");
  if (wasClockAhead || hasLostChanges || IsGameOutdated(call)) ResetHideFlags(call);
  if (hasLostChanges) RestoreLostPurchases(call);

  call.account.Set("connected", call.now);
  if (const std::string& language = call.parameters["l"].AsText(); !language.empty()) StoreLanguage(call, language);
  WithdrawCars(call, Announcements()["withdrawnCars"]);
  CallGroup::RespondWithProfile(call);
}

void CreateGuest(Call& call) {
  call.isNewPlayer = call.account.IsNone();  // if the account exists, the game has repeated the call, since the response got lost
  if (call.isNewPlayer) {
    call.Number("age");  // required
    const int64_t id = call.transaction.NewAccountId();
    call.account = Value::Map{{"userID", id}, {"device", call.device}, {"connected", call.now}};
    AddMissingSections(call);  // all of them
    StartWithoutEarnings(call);
    if (!call.transaction.Language().empty()) StoreLanguage(call, call.transaction.Language());
    call.transaction.LinkDevice(call.device, id);
  }
  call.response.Set("newUser", 1);  // also if the call is repeated, since the game doesn't know the player yet
  CallGroup::RespondWithProfile(call);
}

void WhoAmI(Call& call) {
  call.RequirePlayer();
  CallGroup::RespondWithProfile(call);
}

// Resumes the game on this device after the player has used another device.
void Active(Call& call) {
  call.RequirePlayer();
  call.account.Set("device", call.device);
  CallGroup::RespondWithProfile(call);
}

void Logout(Call& call) { call.transaction.UnlinkDevice(call.device); }

void Delete(Call& call) {
  call.transaction.DeleteAccount(call.PlayerId());
  call.account = nullptr;
}

void UpdateTimes(Call& call) {
  call.RequirePlayer();
  for (auto& [kind, stamp] : call.account["changed"].AsMap()) call.response.Set(kind, stamp);
  call.response.Set("news", NewsChangeTime());
}

// This server sends no notifications.
void Notifications(Call& call) { call.response.Set("results", Value::List{}); }

void SetLanguage(Call& call) {
  const std::string& language = call.Text("lang");
  if (language.size() > maxTextLength) throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, "the language is too long");
  if (!call.account.IsNone()) StoreLanguage(call, language);
}

void InitAccount(Call& call) { call.Section("changed") = Value::Map{{"notifications", 0}, {"prizes", 0}}; }

void AddToProfile(Call& call) {
  call.response.Set("userID", call.account["userID"]);
  if (const std::string& economy = call.transaction.Economy(); !economy.empty())
    call.response.Set("economy", Value::Map{{"hash", engine::ToHex(engine::Md5(economy))}, {"url", "economy"}});
  call.response.Set(
      "filtering", Value::Map{{"maxCalls", maxCalls}, {"queryTime", callPause}, {"restrictedTime", blockTime}, {"enabled", 1}});
  // Tells the game how often to ask for new notifications and prizes, and when these last changed.
  call.response.Set("times",
      Value::Map{{"pollInterval", pollInterval}, {"notifications", call.account["changed"]["notifications"]},
          {"prizes", call.account["changed"]["prizes"]}});
}

const CallGroup session(
    {.calls = {{"sessionLatencyTest", DoNothing}, {"sessionKeepAlive", DoNothing}, {"overquery", DoNothing}, {"sessionInit", Init},
         {"sessionGuest", CreateGuest}, {"sessionWhoAmI", WhoAmI}, {"sessionActive", Active}, {"sessionLogout", Logout},
         {"profileDelete", Delete}, {"sessionUpdateTimes", UpdateTimes}, {"SessionGetNotifications", Notifications},
         {"sessionSetLanguage", SetLanguage}},
        .initAccount = InitAccount,
        .addToProfile = AddToProfile});

}  // namespace
}  // namespace server
