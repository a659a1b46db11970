#pragma once
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <string>

namespace server {

// A device's session with the server.
struct Session {
  std::string device;
  std::string language;  // the game's language when the session started
  std::string caller;    // address from which it was opened; "" for this machine
};

// Sessions that aren't in the database: those of devices without a player, and those that haven't changed anything yet. Above the
// maximum, the caller with the most sessions loses the oldest one, so that a flood of sessions displaces no sessions of others.
class UnstoredSessions {
 public:
  static constexpr size_t maxSessions = 10'000;

  void Add(const std::string& id, Session session);  // ids grow with time, so the smallest one is the oldest
  std::optional<Session> Find(const std::string& id);
  void Remove(const std::string& id);

 private:
  using Sessions = std::map<std::string, Session>;  // by id
  void Erase(Sessions::iterator session);

  std::mutex mutex;  // guards the members below; locked by the public functions
  Sessions sessions;
  std::map<std::string, std::set<std::string>> idsByCaller;
};

}  // namespace server
