#include "server/State.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Files.h"
#include "server/Tables.h"

namespace server {

static constexpr size_t sessionsPerDevice = 4;  // calls that are under way may still name the one before

void State::LoadEconomy(const std::string& file) {
  economy = engine::Files::Exists(file) ? engine::Files::ReadAllText(file) : "";
  try {
    Table::TakeEconomy(economy);
  } catch (const std::exception& e) {
    economy = "";
    Table::TakeEconomy("");
    engine::LogError("Game server: " + file + " is damaged (" + e.what() + "). All numbers are the usual ones.");
  }
}

void State::Load(const std::string& in) {
  folder = in;
  LoadEconomy(folder + "/economy.txt");
  file.emplace(folder + "/server.json");
  const auto found = file->Read([this](const std::string& text) {
    const Value read = engine::ReadJson(text);
    ReadPlayers(read);
    ReadSessions(read);
  });
  hasForgotten = found == engine::KeptFile::Found::Earlier;
}

void State::ReadPlayers(const Value& from) {  // all or none
  if (!from["accounts"].IsMap()) throw std::invalid_argument("it holds no accounts");
  std::map<int64_t, Value> readAccounts;
  for (auto& [id, account] : from["accounts"].AsMap()) readAccounts[std::stoll(id)] = account;
  accounts = std::move(readAccounts);
  devices.clear();
  for (auto& [device, account] : from["devices"].AsMap()) devices[device] = account.AsLong();
  nextAccount = std::max<int64_t>(1, from["nextAccount"].AsLong());
  if (!accounts.empty()) nextAccount = std::max(nextAccount, accounts.rbegin()->first + 1);
}

void State::ReadSessions(const Value& from) {
  for (auto& [id, session] : from["sessions"].AsMap()) {
    Session& read = sessions[id];
    read.device = session["device"].AsText();
    for (auto& answered : session["answered"].AsList()) read.answered.push_back({answered[0].AsText(), answered[1].AsText()});
  }
  nextSession = std::max<int64_t>(1, from["nextSession"].AsLong());
}

Value State::Written() const {
  Value::Map players, owners, open;
  for (auto& [id, account] : accounts) players[std::to_string(id)] = account;
  for (auto& [device, account] : devices) owners[device] = account;
  for (auto& [id, session] : sessions) {
    Value::List answered;
    for (auto& call : session.answered) answered.push_back(Value::List{call.request, call.reply});
    open[id] = Value::Map{{"device", session.device}, {"answered", std::move(answered)}};
  }
  return Value::Map{{"nextAccount", nextAccount}, {"nextSession", nextSession}, {"accounts", std::move(players)},
      {"devices", std::move(owners)}, {"sessions", std::move(open)}};
}

void State::Save() {
  if (!HasChanged()) return;
  try {
    file->Write(engine::WriteJson(Written()));
  } catch (const std::exception& e) {
    engine::LogError(std::string("Game server: ") + e.what());
    if (!havePlayersChanged) return;
    havePlayersChanged = false;
    const auto found = file->Read([this](const std::string& text) { ReadPlayers(engine::ReadJson(text)); });
    if (found == engine::KeptFile::Found::Nothing) {
      accounts.clear();
      devices.clear();
    }
    throw;
  }
  havePlayersChanged = haveSessionsChanged = false;
}

// ---- sessions

std::string State::OpenSession(const std::string& device) {
  std::vector<std::string> open;
  for (auto& [id, session] : sessions)
    if (session.device == device) open.push_back(id);
  if (open.size() >= sessionsPerDevice) sessions.erase(open.front());
  ForgetStrangers();
  // Ids begin with a number that rises, so that the first one is the oldest.
  char number[17];
  std::snprintf(number, sizeof number, "%08llx", static_cast<unsigned long long>(nextSession++));
  const std::string id = number + engine::ToHex(engine::SecureRandom(16));
  sessions[id].device = device;
  haveSessionsChanged = true;
  return id;
}

// Devices that came and never got a player: only the last ones may still be asking for the age.
void State::ForgetStrangers() {
  constexpr int remembered = 50;
  auto strangers = std::ranges::count_if(sessions, [&](auto& open) { return !AccountOf(open.second.device); });
  for (auto open = sessions.begin(); open != sessions.end() && strangers > remembered;)
    if (AccountOf(open->second.device)) ++open;
    else {
      open = sessions.erase(open);
      --strangers;
    }
}

State::Session* State::FindSession(const std::string& id) {
  const auto found = sessions.find(id);
  return found == sessions.end() ? nullptr : &found->second;
}

// ---- players

int64_t State::AccountOf(const std::string& device) const {
  const auto found = devices.find(device);
  return found == devices.end() ? 0 : found->second;
}
void State::Attach(const std::string& device, int64_t account) {
  devices[device] = account;
  havePlayersChanged = true;
}

void State::DeleteAccount(int64_t id) {
  accounts.erase(id);
  std::erase_if(devices, [id](auto& device) { return device.second == id; });
  havePlayersChanged = true;
}

const Value& State::Account(int64_t id) const {
  static const Value none;
  const auto found = accounts.find(id);
  return found == accounts.end() ? none : found->second;
}

void State::Keep(int64_t id, Value account) {
  Value& kept = accounts[id];
  if (kept == account) return;
  Value before = std::exchange(kept, std::move(account));
  if (before.IsMap()) before.Set("connected", kept["connected"]);  // that somebody came again needn't be stored
  (before == kept ? haveSessionsChanged : havePlayersChanged) = true;
}

}  // namespace server
