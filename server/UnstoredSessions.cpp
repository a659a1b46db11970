#include "server/UnstoredSessions.h"
#include <algorithm>

namespace server {

void UnstoredSessions::Add(const std::string& id, Session session) {
  std::lock_guard lock(mutex);
  idsByCaller[session.caller].insert(id);
  sessions[id] = std::move(session);
  if (sessions.size() <= maxSessions) return;
  // Drops the oldest session of the caller who has the most sessions.
  const auto busiest = std::ranges::max_element(idsByCaller, {}, [](auto& caller) { return caller.second.size(); });
  Drop(*busiest->second.begin());
}

std::optional<Session> UnstoredSessions::Find(const std::string& id) {
  std::lock_guard lock(mutex);
  const auto found = sessions.find(id);
  return found == sessions.end() ? std::nullopt : std::optional(found->second);
}

void UnstoredSessions::Remove(const std::string& id) {
  std::lock_guard lock(mutex);
  if (sessions.contains(id)) Drop(id);
}

void UnstoredSessions::Drop(std::string id) {
  const auto found = sessions.find(id);
  const auto caller = idsByCaller.find(found->second.caller);
  sessions.erase(found);
  caller->second.erase(id);
  if (caller->second.empty()) idsByCaller.erase(caller);
}

}  // namespace server
