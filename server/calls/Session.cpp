#include "engine/net/Ciphers.h"
#include "server/Call.h"
#include "server/Transaction.h"
#include "server/calls/Announcements.h"
#include "server/calls/News.h"
#include "server/calls/Purchases.h"

// Who plays: devices, their sessions and the whole profile that a session begins with.
namespace server {
namespace {

constexpr int pollInterval = 147;  // seconds between the game's looks for news

void NeedPlayer(const Call& call) {
  if (call.account.IsNone()) throw Refusal(ErrorCode::ACCOUNT_NOT_LOGGEDIN, "this device has no player yet");
}

void Ok(Call&) {}

// Everything that belongs to a player, also what has come since this one began.
void Complete(Call& call) {
  const Value known = std::exchange(call.account, Value::Map{});
  Family::BeginAccount(call);
  for (auto& [section, value] : known.AsMap()) call.account.Set(section, value);
}

// Until the player chooses a country, their flag goes with their language.
void Speak(Call& call, const std::string& language) {
  static const std::map<std::string, std::string> homes = {{"en", "US"}, {"es", "ES"}, {"zh", "CN"}, {"zt", "TW"}, {"ja", "JP"},
      {"ko", "KR"}, {"fr", "FR"}, {"de", "DE"}, {"it", "IT"}, {"pt", "BR"}, {"ru", "RU"}};
  Value& person = call.Of("profile");
  person.Set("language", language);
  if (const auto home = homes.find(language); home != homes.end() && person["country"].AsText().empty())
    person.Set("country", home->second);
}

// Also what the game would do without, since it holds it already.
void SendAll(Call& call) {
  for (auto& [flag, isSet] : call.sent.EditMap())
    if (flag.starts_with("hide")) isSet = 0;
}

// "was": by which id the device was known here before. Other servers may have learnt that, so it leads nowhere any more.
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
  constexpr size_t longest = 100;  // bytes; the game's ids have 32. Thousands are kept in memory until there is a player
  if (call.device.empty() || std::max(call.device.size(), language.size()) > longest)
    throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, "a device needs an id and a language, both short");
  call.session = call.state.OpenSession({call.device, language, call.caller}, call.now);
  call.account = call.state.Account(PlayerOf(call));
  if (call.account.IsNone()) return;  // a new player: the game asks for the age first
  Complete(call);
  Family::Before(call);  // yesterday's prizes, for instance
  call.account.Set("device", call.device);
  const bool wasClockAhead = call.account["connected"].AsLong() > call.now;  // the game's timers would take as long
  const bool isForgotten = call.account.EditMap().erase("forgotten");        // the server's last changes: the game may hold them
  // Changes that the game hasn't kept: it was ended too soon, or the player was on another device.
  const bool isBehind = call.sent.Has("profileVersion") &&
      call.sent["profileVersion"].AsLong() != call.state.VersionOf(call.account["userID"].AsLong());
  if (wasClockAhead || isForgotten || isBehind) SendAll(call);
  if (isForgotten) GiveForgotten(call);
  call.account.Set("connected", call.now);
  if (!language.empty()) Speak(call, language);
  WithdrawCars(call, Announcements()["withdrawnCars"]);
  Family::AnswerProfile(call);
}

void Guest(Call& call) {
  if (call.account.IsNone()) {  // else it asks once more, since the answer got lost
    call.Number("age");
    const int64_t id = call.state.NewAccountId();
    call.account = Value::Map{{"userID", id}, {"device", call.device}, {"connected", call.now}};
    Complete(call);
    if (!call.state.Language().empty()) Speak(call, call.state.Language());
    call.state.Attach(call.device, id);
  }
  call.answer.Set("newUser", 1);
  Family::AnswerProfile(call);
}

void WhoAmI(Call& call) {
  NeedPlayer(call);
  Family::AnswerProfile(call);
}

void Active(Call& call) {  // "play here" after the player went on elsewhere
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
  if (!call.account.IsNone()) Speak(call, language);
}

void Begin(Call& call) { call.Of("changed") = Value::Map{{"notifications", 0}, {"prizes", 0}}; }

void Profile(Call& call) {
  call.answer.Set("userID", call.account["userID"]);
  if (const std::string& economy = call.state.Economy(); !economy.empty())
    call.answer.Set("economy", Value::Map{{"hash", engine::ToHex(engine::Md5(economy))}, {"url", "economy"}});
  // Only a game that runs wild calls so often without a breath of 3 s; somebody who upgrades or paints cars takes one.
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
