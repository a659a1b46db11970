#pragma once
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <string>

namespace server {

struct Session {
  std::string device;
  std::string language;  // that it began with
  std::string caller;    // where it was opened; "": on this machine
};

// Sessions that the database doesn't have: of devices without a player, or that have changed nothing yet. There can be only so many.
// Then whoever has opened most of them loses the oldest one, so that a flood of them drives out nobody else's.
class UnstoredSessions {
 public:
  static constexpr size_t most = 10'000;

  void Add(const std::string& id, Session session);  // a later id is greater
  std::optional<Session> Find(const std::string& id);
  void Remove(const std::string& id);

 private:
  void Drop(std::string id);

  std::mutex mutex;
  std::map<std::string, Session> all;
  std::map<std::string, std::set<std::string>> ofCallers;  // their ids
};

}  // namespace server
