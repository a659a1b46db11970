#include "engine/net/Ciphers.h"
#include "server/Call.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"
#include "server/calls/News.h"
#include "server/calls/Purchases.h"

// Devices, their sessions, and the whole profile, with which a session begins.
namespace server {
namespace {

constexpr int pollInterval = 147;  // s between the game's checks for news

void NeedPlayer(const Call& call) {
  if (call.account.IsNone()) throw Refusal(ErrorCode::ACCOUNT_NOT_LOGGEDIN, "this device has no player yet");
}

void Ok(Call&) {}

// Adds sections that are missing in the player's document, since they are new in this version.
void Complete(Call& call) {
  const Value known = std::exchange(call.account, Value::Map{});
  Family::BeginAccount(call);
  for (auto& [section, value] : known.AsMap()) call.account.Set(section, value);
}

// Sets the language. The flag of the language's country applies until the player chooses a country.
void SetLanguageOf(Call& call, const std::string& language) {
  static const std::map<std::string, std::string> homes = {{"en", "US"}, {"es", "ES"}, {"zh", "CN"}, {"zt", "TW"}, {"ja", "JP"},
      {"ko", "KR"}, {"fr", "FR"}, {"de", "DE"}, {"it", "IT"}, {"pt", "BR"}, {"ru", "RU"}};
  Value& person = call.Of("profile");
  person.Set("language", language);
  if (const auto home = homes.find(language); home != homes.end() && person["country"].AsText().empty())
    person.Set("country", home->second);
}

// Ignores which sections the game has already, so that it gets all of them.
void ResetHideFlags(Call& call) {
  for (auto& [flag, isSet] : call.sent.EditMap())
    if (flag.starts_with("hide")) isSet = 0;
}

// "was" is the id under which this server knew the device before. Other servers may have learnt it, so it is no longer valid.
int64_t PlayerOf(Call& call) {
  const std::string& before = call.sent["was"].AsText();
  const int64_t player = call.state.AccountOf(call.device), known = before.empty() ? 0 : call.state.AccountOf(before);
  if (!known || before == call.device || (player && player != known)) return player;
  call.state.Detach(before);
  if (player) return player;
  Value account = call.state.Account(known);
  call.state.Attach(call.device, known);
  for (auto device : {"device", "raceDevice"})
    if (account[device].AsText() == before) account.Set(device, call.device);
  call.state.Keep(known, std::move(account));
  return known;
}

void Init(Call& call) {
  call.device = call.Text("c");
  const std::string language = call.sent["l"].AsText();
  // In bytes; the game's ids have 32. Thousands of sessions stay in memory until their players have accounts.
  constexpr size_t maxLength = 100;
  if (call.device.empty() || std::max(call.device.size(), language.size()) > maxLength)
    throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, "a device needs an id and a language, both short");
  call.session = call.state.OpenSession({call.device, language, call.caller}, call.now);
  call.account = call.state.Account(PlayerOf(call));
  if (call.account.IsNone()) return;  // a new player, whom the game asks for the age first
  Complete(call);
  Family::Before(call);  // prizes of yesterday, for instance
  call.account.Set("device", call.device);
  // If the server's clock was ahead, the game needs the corrected times, otherwise its timers would run that much longer.
  const bool wasClockAhead = call.account["connected"].AsLong() > call.now;
  const bool isForgotten = call.account.EditMap().erase("forgotten");  // the server lost its last changes, which the game may have
  // True if the game lacks changes, since it was killed too soon or the player used another device.
  const bool isBehind = call.sent.Has("profileVersion") &&
      call.sent["profileVersion"].AsLong() != call.state.VersionOf(call.account["userID"].AsLong());
  if (wasClockAhead || isForgotten || isBehind) ResetHideFlags(call);
  if (isForgotten) RestoreLostPurchases(call);
  call.account.Set("connected", call.now);
  if (!language.empty()) SetLanguageOf(call, language);
  WithdrawCars(call, Announcements()["withdrawnCars"]);
  Family::AnswerProfile(call);
}

void Guest(Call& call) {
  if (call.account.IsNone()) {  // otherwise the call is repeated, since the answer got lost
    call.Number("age");
    const int64_t id = call.state.NewAccountId();
    call.account = Value::Map{{"userID", id}, {"device", call.device}, {"connected", call.now}};
    Complete(call);
    if (!call.state.Language().empty()) SetLanguageOf(call, call.state.Language());
    call.state.Attach(call.device, id);
  }
  call.answer.Set("newUser", 1);
  Family::AnswerProfile(call);
}

void WhoAmI(Call& call) {
  NeedPlayer(call);
  Family::AnswerProfile(call);
}

void Active(Call& call) {  // "play here", after the player used another device
  NeedPlayer(call);
  call.account.Set("device", call.device);
  Family::AnswerProfile(call);
}

void Logout(Call& call) { call.state.Detach(call.device); }

void Delete(Call& call) {
  call.state.DeleteAccount(call.account["userID"].AsLong());
  call.account = nullptr;
}

void UpdateTimes(Call& call) {
  NeedPlayer(call);
  for (auto& [kind, stamp] : call.account["changed"].AsMap()) call.answer.Set(kind, stamp);
  call.answer.Set("news", NewsChanged());
}

void Notifications(Call& call) { call.answer.Set("results", Value::List{}); }

void SetLanguage(Call& call) {
  const std::string& language = call.Text("lang");
  if (!call.account.IsNone()) SetLanguageOf(call, language);
}

void Begin(Call& call) { call.Of("changed") = Value::Map{{"notifications", 0}, {"prizes", 0}}; }

void Profile(Call& call) {
  call.answer.Set("userID", call.account["userID"]);
  if (const std::string& economy = call.state.Economy(); !economy.empty())
    call.answer.Set("economy", Value::Map{{"hash", engine::ToHex(engine::Md5(economy))}, {"url", "economy"}});
  // Only a malfunctioning game makes this many calls without a pause of 3 s; players who upgrade or paint cars pause longer.
  call.answer.Set("filtering", Value::Map{{"maxCalls", 40}, {"queryTime", 3}, {"restrictedTime", 147}, {"enabled", 1}});
  call.answer.Set("times",
      Value::Map{{"pollInterval", pollInterval}, {"notifications", call.account["changed"]["notifications"]},
          {"prizes", call.account["changed"]["prizes"]}});
}

const Family session({.calls = {{"sessionLatencyTest", Ok}, {"sessionKeepAlive", Ok}, {"overquery", Ok}, {"sessionInit", Init},
                          {"sessionGuest", Guest}, {"sessionWhoAmI", WhoAmI}, {"sessionActive", Active}, {"sessionLogout", Logout},
                          {"profileDelete", Delete}, {"sessionUpdateTimes", UpdateTimes},
                          {"SessionGetNotifications", Notifications}, {"sessionSetLanguage", SetLanguage}},
    .begin = Begin,
    .profile = Profile});

}  // namespace
}  // namespace server
