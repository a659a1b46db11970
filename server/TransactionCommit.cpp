#include "engine/core/Log.h"
#include "server/Call.h"
#include "server/Listing.h"
#include "server/Transaction.h"

// Stores the changes of a transaction: the players' documents with what others see of them, the session, and the reply, which is
// sent again if the connection fails.
namespace server {

bool Transaction::HasChanged() const {
  return !changes.empty() || std::ranges::any_of(accounts, [](auto& entry) { return entry.second.HasChanged(); });
}

static void StoreDocument(Database& database, int64_t account, int64_t version, const std::string& text) {
  const bool isNew = version == 0;
  if (isNew) {
    database.Execute("INSERT INTO accounts(id, version, document) VALUES (?, 1, ?)", account, text);
    return;
  }
  const bool isVersionCurrent = database.Execute(
      "UPDATE accounts SET version = version + 1, document = ? WHERE id = ? AND version = ?", text, account, version);
  if (!isVersionCurrent) throw Transaction::Outdated();
}

static void StoreMarks(Database& database, int64_t account, const Listing& previous, const Listing& current) {
  for (auto& mark : previous.marks)
    if (!current.marks.contains(mark)) database.Execute("DELETE FROM marks WHERE mark = ? AND account = ?", mark, account);
  for (auto& mark : current.marks)
    if (!previous.marks.contains(mark)) database.Execute("INSERT INTO marks(mark, account) VALUES (?, ?)", mark, account);
}

static void StoreStandings(Database& database, int64_t account, const Listing& previous, const Listing& current) {
  for (auto& [board, standing] : previous.standings) {
    const bool isGone = !current.standings.contains(board);
    if (isGone) database.Execute("DELETE FROM standings WHERE account = ? AND board = ?", account, board);
  }
  for (auto& [board, standing] : current.standings) {
    const auto previousStanding = previous.standings.find(board);
    const bool isUnchanged = previousStanding != previous.standings.end() && previousStanding->second == standing;
    if (!isUnchanged)
      database.Execute("INSERT OR REPLACE INTO standings(board, account, score, row) VALUES (?, ?, ?, ?)", board, account,
          standing.score, standing.row);
  }
}

// Returns a function that stores the document. The text and the listings are made now, so that the database isn't locked meanwhile.
State::Changes Transaction::PrepareStoring(int64_t id, const Document& account) {
  constexpr size_t maxDocumentSize = 1 << 20;  // bytes; after some months, a player's document has 60,000
  const std::string text = engine::WriteJson(account.current);
  if (text.size() > maxDocumentSize) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the player's data would become too large");
  const Listing previous = Listing::Of(account.original), current = Listing::Of(account.current);
  return [=, version = account.version](Database& database) {
    StoreDocument(database, id, version, text);
    StoreMarks(database, id, previous, current);
    StoreStandings(database, id, previous, current);
  };
}

// Returns false if the device has no player. Its sessions stay in memory then.
bool Transaction::StoreSession(Database& database) const {
  constexpr int64_t sessionsPerDevice = 4;    // calls in progress may still use the previous session
  constexpr int64_t sessionsWithReplies = 2;  // the device's latest sessions
  const std::string& device = session.details.device;
  const bool hasPlayer = database.Execute("INSERT INTO sessions SELECT ?, id FROM devices WHERE id = ?", session.id, device);
  if (!hasPlayer) return false;
  // Deletes the device's old sessions, and the replies of slightly newer ones. Both statements sort the sessions from the latest to
  // the oldest, and skip those that are kept (OFFSET). Sessions with greater ids than the new one were created while the clock was
  // ahead, and count as the oldest: "id > ?2" sorts them last.
  database.Execute(
      "DELETE FROM sessions WHERE id IN "
      "(SELECT id FROM sessions WHERE device = ?1 ORDER BY id > ?2, id DESC LIMIT -1 OFFSET ?3)",
      device, session.id, sessionsPerDevice);
  database.Execute(
      "DELETE FROM answered WHERE session IN "
      "(SELECT id FROM sessions WHERE device = ?1 ORDER BY id > ?2, id DESC LIMIT -1 OFFSET ?3)",
      device, session.id, sessionsWithReplies);
  return true;
}

void Transaction::StoreReply(Database& database, const std::string& request, const std::string& reply) const {
  constexpr int64_t repliesPerSession = 8;
  // This inserts nothing if the session isn't stored.
  database.Execute(
      "INSERT INTO answered(session, request, reply) SELECT id, ?, ? FROM sessions WHERE id = ?", request, reply, session.id);
  database.Execute(
      "DELETE FROM answered WHERE session = ?1 AND "
      "number NOT IN (SELECT number FROM answered WHERE session = ?1 ORDER BY number DESC LIMIT ?2)",
      session.id, repliesPerSession);
}

// Returns whether a player has continued on another device. The new device has to be stored: otherwise the server would refuse the
// next call, since it seems to come from the wrong device.
bool Transaction::HasSwitchedDevice() const {
  return std::ranges::any_of(
      accounts, [](auto& entry) { return entry.second.original["device"] != entry.second.current["device"]; });
}

// A failure to write required changes ends the call with the error. Optional changes are dropped instead, and the session continues
// in memory.
void Transaction::Commit(const std::string& request, const std::string& reply, Storing storing) {
  constexpr size_t maxStoredReplySize = 160 << 10;  // bytes; larger replies contain a whole profile, and can be created again
  snapshot.reset();
  std::vector<State::Changes> allChanges;  // accounts first, since other tables refer to them
  for (auto& [id, account] : accounts)
    if (account.HasChanged()) allChanges.push_back(PrepareStoring(id, account));
  allChanges.insert(allChanges.end(), changes.begin(), changes.end());

  const bool isReplyStored = !request.empty() && reply.size() <= maxStoredReplySize;
  bool addsSession = false;  // true if the session is written to the database for the first time
  try {
    state.Write([&](Database& database) {
      for (auto& change : allChanges) change(database);
      addsSession = !session.isStored && StoreSession(database);
      if (isReplyStored) StoreReply(database, request, reply);
    });
  } catch (const Database::Error& e) {
    if (storing == Storing::Required || HasSwitchedDevice()) throw;
    engine::LogWarning(std::string("Game server: a session can't be stored, but continues: ") + e.what());
    return;
  }
  if (addsSession) state.unstoredSessions.Remove(session.id);
}

}  // namespace server
