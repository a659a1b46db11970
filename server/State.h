#pragma once
#include <deque>
#include <map>
#include <optional>
#include <string>
#include "engine/core/Value.h"
#include "engine/storage/KeptFile.h"

namespace server {

using engine::Value;

// Everything that the server remembers: accounts, the devices that play them, their sessions. One file, written whole after
// each call that changed something and before the game hears of it.
class State {
 public:
  struct Answered {
    std::string request, reply;  // the request's digest
  };
  struct Session {
    std::string device;
    std::deque<Answered> answered;  // the last calls that changed something, should the game send them again
  };

  void Load(const std::string& folder);  // std::runtime_error when another server has it
  const std::string& Folder() const { return folder; }
  bool HasForgotten() const { return hasForgotten; }      // its last change: the games hold what never was
  const std::string& Economy() const { return economy; }  // the text that the game takes over; "": none
  // When something changed. What can't be written hasn't happened: players are then as the file has them, and the reason is
  // thrown. A change of sessions alone may wait, as the game can open another one at any time.
  void Save();

  std::string OpenSession(const std::string& device);  // its id; the device's oldest one ends when it has too many
  void EndSession(const std::string& id) {
    sessions.erase(id);
    haveSessionsChanged = true;
  }
  Session* FindSession(const std::string& id);  // none: unknown, or ended

  int64_t AccountOf(const std::string& device) const;  // 0: none yet
  void Attach(const std::string& device, int64_t account);
  void Detach(const std::string& device) {
    devices.erase(device);
    havePlayersChanged = true;
  }
  int64_t NewAccountId() { return nextAccount++; }
  void DeleteAccount(int64_t id);          // with all that leads to it
  const Value& Account(int64_t id) const;  // the player's document; none: no such account
  void Keep(int64_t id, Value account);
  bool HasChanged() const { return havePlayersChanged || haveSessionsChanged; }  // since it was saved
  const std::map<int64_t, Value>& Accounts() const { return accounts; }

 private:
  void LoadEconomy(const std::string& file);
  void ReadPlayers(const Value& file);
  void ReadSessions(const Value& file);
  engine::Value Written() const;
  void ForgetStrangers();

  std::string folder, economy;
  std::optional<engine::KeptFile> file;
  bool havePlayersChanged = false, haveSessionsChanged = false, hasForgotten = false;
  int64_t nextAccount = 1, nextSession = 1;
  std::map<int64_t, Value> accounts;
  std::map<std::string, int64_t> devices;
  std::map<std::string, Session> sessions;  // the oldest first
};

}  // namespace server
