#include "server/UnstoredSessions.h"
#include <algorithm>

namespace server {

void UnstoredSessions::Add(const std::string& id, Session session) {
  std::lock_guard lock(mutex);
  idsByCaller[session.caller].insert(id);
  all[id] = std::move(session);
  if (all.size() <= maxSessions) return;
  const auto busiest = std::ranges::max_element(idsByCaller, {}, [](auto& caller) { return caller.second.size(); });
  Drop(*busiest->second.begin());
}

std::optional<Session> UnstoredSessions::Find(const std::string& id) {
  std::lock_guard lock(mutex);
  const auto found = all.find(id);
  return found == all.end() ? std::nullopt : std::optional(found->second);
}

void UnstoredSessions::Remove(const std::string& id) {
  std::lock_guard lock(mutex);
  if (all.contains(id)) Drop(id);
}

void UnstoredSessions::Drop(std::string id) {
  const auto found = all.find(id);
  const auto caller = idsByCaller.find(found->second.caller);
  all.erase(found);
  caller->second.erase(id);
  if (caller->second.empty()) idsByCaller.erase(caller);
}

}  // namespace server
