#pragma once
#include <deque>
#include <map>
#include <string>
#include "engine/core/Value.h"

namespace server {

using engine::Value;

// Everything that the server remembers: accounts, the devices that play them, their sessions. One file, written whole after
// each call that changed something and before the game hears of it. A damaged one is put aside, and the server begins anew.
class State {
 public:
  struct Answered { std::string request, reply; };     // the request's digest
  struct Session {
    std::string device;
    std::deque<Answered> answered;                     // the last calls that changed something, should the game send them again
  };

  void Load(const std::string& folder);
  const std::string& Folder() const { return folder; }
  const std::string& Economy() const { return economy; }               // the text that the game takes over; "": none
  void Save();                                         // when something changed; what keeps it from that is thrown

  std::string OpenSession(const std::string& device);  // its id; the device's oldest one ends when it has too many
  void EndSession(const std::string& id) { sessions.erase(id), changed = true; }
  Session* FindSession(const std::string& id);         // none: unknown, or ended

  int64_t AccountOf(const std::string& device) const;  // 0: none yet
  void Attach(const std::string& device, int64_t account);
  void Detach(const std::string& device) { devices.erase(device), changed = true; }
  int64_t NewAccountId() { return nextAccount++; }
  void DeleteAccount(int64_t id);                      // with all that leads to it
  const Value& Account(int64_t id) const;              // the player's document; none: no such account
  void Keep(int64_t id, Value account);
  bool HasChanged() const { return changed; }          // since it was saved
  const std::map<int64_t, Value>& Accounts() const { return accounts; }

 private:
  std::string folder, path;
  void LoadEconomy(const std::string& file);
  std::string economy;
  bool changed = false;
  int64_t nextAccount = 1, nextSession = 1;
  std::map<int64_t, Value> accounts;
  std::map<std::string, int64_t> devices;
  std::map<std::string, Session> sessions;
};

}  // namespace server
