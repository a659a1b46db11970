#include "server/State.h"
#include <filesystem>
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Files.h"
#include "server/Tables.h"

namespace server {

static constexpr size_t sessionsPerDevice = 4;         // calls that are under way may still name the one before

void State::LoadEconomy(const std::string& file) {
  economy = engine::Files::Exists(file) ? engine::Files::ReadAllText(file) : "";
  try {
    Table::TakeEconomy(economy);
  } catch (const std::exception& e) {
    economy = "", Table::TakeEconomy("");
    engine::LogError("Game server: " + file + " is damaged (" + e.what() + "). All numbers are the usual ones.");
  }
}

void State::Load(const std::string& in) {
  folder = in, path = folder + "/server.json";
  LoadEconomy(folder + "/economy.txt");
  if (!engine::Files::Exists(path)) return;
  try {
    const Value file = engine::ReadJson(engine::Files::ReadAllText(path));
    if (!file["accounts"].IsMap()) throw std::invalid_argument("it holds no accounts");
    for (auto& [id, account] : file["accounts"].AsMap()) accounts[std::stoll(id)] = account;
    for (auto& [device, account] : file["devices"].AsMap()) devices[device] = account.AsLong();
    for (auto& [id, session] : file["sessions"].AsMap()) {
      Session& read = sessions[id];
      read.device = session["device"].AsText();
      for (auto& answered : session["answered"].AsList()) read.answered.push_back({answered[0].AsText(), answered[1].AsText()});
    }
    nextAccount = file["nextAccount"].AsLong(), nextSession = file["nextSession"].AsLong();
    if (!accounts.empty()) nextAccount = std::max(nextAccount, accounts.rbegin()->first + 1);
  } catch (const std::exception& e) {
    accounts.clear(), devices.clear(), sessions.clear();
    const std::string aside = path + ".damaged";
    std::filesystem::rename(path, aside);
    engine::LogError("Game server: " + path + " is damaged (" + e.what() + "). It is now " + aside + "; all players begin anew.");
  }
}

void State::Save() {
  if (!changed) return;
  Value::Map players, owners, open;
  for (auto& [id, account] : accounts) players[std::to_string(id)] = account;
  for (auto& [device, account] : devices) owners[device] = account;
  for (auto& [id, session] : sessions) {
    Value::List answered;
    for (auto& call : session.answered) answered.push_back(Value::List{call.request, call.reply});
    open[id] = Value::Map{{"device", session.device}, {"answered", std::move(answered)}};
  }
  engine::Files::WriteAllText(path, engine::WriteJson(Value::Map{
    {"nextAccount", nextAccount}, {"nextSession", nextSession}, {"accounts", std::move(players)}, {"devices", std::move(owners)}, {"sessions", std::move(open)}}));
  changed = false;
}

std::string State::OpenSession(const std::string& device) {
  std::vector<std::string> open;
  for (auto& [id, session] : sessions) if (session.device == device) open.push_back(id);
  if (open.size() >= sessionsPerDevice) sessions.erase(open.front());
  // Ids begin with a number that rises, so that the first one is the oldest.
  char number[17];
  std::snprintf(number, sizeof number, "%08llx", static_cast<unsigned long long>(nextSession++));
  const std::string id = number + engine::ToHex(engine::SecureRandom(16));
  sessions[id].device = device;
  changed = true;
  return id;
}

State::Session* State::FindSession(const std::string& id) {
  const auto found = sessions.find(id);
  return found == sessions.end() ? nullptr : &found->second;
}

int64_t State::AccountOf(const std::string& device) const {
  const auto found = devices.find(device);
  return found == devices.end() ? 0 : found->second;
}
void State::Attach(const std::string& device, int64_t account) { devices[device] = account, changed = true; }

void State::DeleteAccount(int64_t id) {
  accounts.erase(id);
  std::erase_if(devices, [id](auto& device) { return device.second == id; });
  changed = true;
}

const Value& State::Account(int64_t id) const {
  static const Value none;
  const auto found = accounts.find(id);
  return found == accounts.end() ? none : found->second;
}

void State::Keep(int64_t id, Value account) {
  Value& kept = accounts[id];
  if (kept == account) return;
  kept = std::move(account);
  changed = true;
}

}  // namespace server
