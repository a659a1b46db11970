/*
 * Keeps two maps in step under one mutex: sessions by id, and each caller's ids, by which Add
 * picks the session to drop.
 */
#include "server/UnstoredSessions.h"
#include <algorithm>

namespace server {

void UnstoredSessions::Add(const std::string& id, Session session) {
  std::lock_guard lock(mutex);
  // Has to precede the move below, which empties session.caller.
  idsByCaller[session.caller].insert(id);
  sessions[id] = std::move(session);
  if (sessions.size() <= maxSessions) return;

  // The new session already counts here, so it can itself be dropped. Among equally busy callers,
  // the first in map order loses one.
  const auto busiestCaller = std::ranges::max_element(idsByCaller, {}, [](auto& caller) { return caller.second.size(); });
  const std::string& oldestId = *busiestCaller->second.begin();
  Erase(sessions.find(oldestId));
}

std::optional<Session> UnstoredSessions::Find(const std::string& id) {
  std::lock_guard lock(mutex);
  const auto found = sessions.find(id);
  return found == sessions.end() ? std::nullopt : std::optional(found->second);
}

void UnstoredSessions::Remove(const std::string& id) {
  std::lock_guard lock(mutex);
  const auto found = sessions.find(id);
  if (found != sessions.end()) Erase(found);
}

// Expects the mutex to be locked already; locking it again here would deadlock.
void UnstoredSessions::Erase(Sessions::iterator session) {
  const auto& [id, details] = *session;
  const auto caller = idsByCaller.find(details.caller);
  caller->second.erase(id);
  if (caller->second.empty()) idsByCaller.erase(caller);
  // Comes last, since id and details refer into this element.
  sessions.erase(session);
}

}  // namespace server
