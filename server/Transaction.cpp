#include "server/Transaction.h"
#include <chrono>
#include <cinttypes>
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "server/Call.h"
#include "server/Listing.h"

namespace server {

static constexpr int64_t maxRecordings = 20'000;    // of all players, many of whom never return; 80,000 bytes each
static constexpr size_t maxDocumentSize = 1 << 20;  // bytes of a player's document; after some months it has 60,000

// Replies are stored so that they can be sent again if the connection fails.
static constexpr size_t maxStoredReplySize = 160 << 10;  // bytes; larger replies contain a whole profile, and can be created again
static constexpr int64_t repliesPerSession = 8;
static constexpr int64_t sessionsWithReplies = 2;  // the device's latest sessions
static constexpr int64_t sessionsPerDevice = 4;    // calls in progress may still use the previous session

Database& Transaction::Snapshot() {
  if (!snapshot) snapshot = state.BeginRead();
  return *snapshot;
}

// ---- sessions

// Returns a random id that begins with the time in microseconds, so that ids sort by age. time: Unix seconds, which may be ahead of
// the computer's clock, for instance in tests
static std::string NewSessionId(int64_t time) {
  using namespace std::chrono;
  const int64_t clock = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
  const int64_t startTime = time * 1'000'000 + clock % 1'000'000;
  char hexTime[16 + 1];
  std::snprintf(hexTime, sizeof hexTime, "%016" PRIx64, startTime);
  return hexTime + engine::ToHex(engine::SecureRandom(16));
}

std::string Transaction::OpenSession(const Session& newSession, int64_t time) {
  session = {.id = NewSessionId(time), .details = newSession, .isStored = false};
  state.unstoredSessions.Add(session.id, newSession);
  return session.id;
}

bool Transaction::ResumeSession(const std::string& id) {
  if (auto row = Snapshot().Query("SELECT device FROM sessions WHERE id = ?", id); row.Next()) {
    // Language and caller only matter until the session is stored.
    const Session stored{.device = std::string(row.Text(0)), .language = "", .caller = ""};
    session = {.id = id, .details = stored, .isStored = true};
    return true;
  }
  const auto unstored = state.unstoredSessions.Find(id);
  if (unstored) session = {.id = id, .details = *unstored, .isStored = false};
  return unstored.has_value();
}

std::string Transaction::StoredReply(const std::string& request) {
  auto row = Snapshot().Query("SELECT reply FROM answered WHERE session = ? AND request = ?", session.id, request);
  return row.Next() ? std::string(row.Text(0)) : "";
}

// ---- players

int64_t Transaction::AccountOf(const std::string& device) {
  auto row = Snapshot().Query("SELECT account FROM devices WHERE id = ?", device);
  return row.Next() ? row.Number(0) : 0;
}

void Transaction::LinkDevice(const std::string& device, int64_t account) {
  changes.push_back([=](Database& database) {
    database.Execute(
        "INSERT INTO devices(id, account) VALUES (?, ?) ON CONFLICT DO UPDATE SET account = excluded.account", device, account);
  });
}

void Transaction::UnlinkDevice(const std::string& device) {
  changes.push_back([=](Database& database) { database.Execute("DELETE FROM devices WHERE id = ?", device); });
}

void Transaction::DeleteAccount(int64_t id) {
  changes.push_back([=](Database& database) { database.Execute("DELETE FROM accounts WHERE id = ?", id); });
}

Transaction::Document& Transaction::LoadDocument(int64_t id) {
  const auto [entry, isFirstUse] = accounts.try_emplace(id);
  Document& account = entry->second;
  if (!isFirstUse) return account;
  if (auto row = Snapshot().Query("SELECT version, document FROM accounts WHERE id = ?", id); row.Next()) {
    account.version = row.Number(0);
    account.original = engine::ReadJson(row.Text(1));
    account.current = account.original;
  }
  return account;
}

const Value& Transaction::Account(int64_t id) { return LoadDocument(id).current; }
void Transaction::SetAccount(int64_t id, Value account) { LoadDocument(id).current = std::move(account); }

int64_t Transaction::VersionOf(int64_t id) {
  const Document& account = LoadDocument(id);
  return account.HasChanged() ? account.version + 1 : account.version;
}

// ---- players as other players see them

int64_t Transaction::OwnerOf(const std::string& mark) {
  auto row = Snapshot().Query("SELECT account FROM marks WHERE mark = ?", mark);
  return row.Next() ? row.Number(0) : 0;
}

std::vector<Transaction::ListedPlayer> Transaction::Standings(
    const std::string& board, int64_t exceptAccount, int64_t first, int64_t count) {
  std::vector<ListedPlayer> found;
  auto row = Snapshot().Query(
      "SELECT account, score, row FROM standings WHERE board = ? AND account <> ? ORDER BY score DESC, account LIMIT ? OFFSET ?",
      board, exceptAccount, count, first);
  while (row.Next()) found.push_back({.account = row.Number(0), .score = row.Number(1), .row = std::string(row.Text(2))});
  return found;
}

// Of players with equal scores, those with lower account numbers are ahead.
int64_t Transaction::CountAbove(const std::string& board, int64_t score, int64_t account) {
  auto row = Snapshot().Query(
      "SELECT (SELECT count(*) FROM standings WHERE board = ?1 AND score > ?2 AND account <> ?3) + "
      "(SELECT count(*) FROM standings WHERE board = ?1 AND score = ?2 AND account < ?3)",
      board, score, account);
  row.Next();
  return row.Number(0);
}

// ---- payments

bool Transaction::IsPaymentUsed(const std::string& payment) {
  return Snapshot().Query("SELECT 1 FROM payments WHERE id = ?", payment).Next();
}

void Transaction::UsePayment(const std::string& payment, const std::string& product, int64_t account) {
  state.LogPayment(payment, product, account);  // logged at once, so that the payment survives a loss of the database
  changes.push_back([=](Database& database) {
    database.Execute("INSERT INTO payments(id, account, product, isOwed) VALUES (?, ?, ?, 0)", payment, account, product);
  });
}

std::vector<std::string> Transaction::TakeLostPurchases(int64_t account) {
  std::vector<std::string> products;
  for (auto row = Snapshot().Query("SELECT product FROM payments WHERE account = ? AND isOwed", account); row.Next();)
    products.emplace_back(row.Text(0));
  if (!products.empty())
    changes.push_back([=](Database& database) { database.Execute("UPDATE payments SET isOwed = 0 WHERE account = ?", account); });
  return products;
}

// ---- recordings

bool Transaction::HasRecording(const std::string& id) {
  return Snapshot().Query("SELECT 1 FROM recordings WHERE id = ?", id).Next();
}

Transaction::StoredRecording Transaction::Recording(const std::string& id) {
  auto row = Snapshot().Query("SELECT account, recording FROM recordings WHERE id = ?", id);
  if (!row.Next()) return {};
  return {.owner = row.Number(0), .text = std::string(row.Text(1))};
}

void Transaction::AddRecording(const std::string& id, int64_t account, const std::string& recording) {
  changes.push_back([=](Database& database) {
    database.Execute("INSERT INTO recordings(id, account, recording) VALUES (?, ?, ?)", id, account, recording);
    // Deletes the oldest recording if there are more than maxRecordings.
    database.Execute(
        "DELETE FROM recordings WHERE rowid = (SELECT min(rowid) FROM recordings) AND (SELECT count(*) FROM recordings) > ?",
        maxRecordings);
  });
}

void Transaction::DeleteRecording(const std::string& id) {
  changes.push_back([=](Database& database) { database.Execute("DELETE FROM recordings WHERE id = ?", id); });
}

// ---- storing the changes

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
  const std::string text = engine::WriteJson(account.current);
  if (text.size() > maxDocumentSize) throw Refusal(ErrorCode::UNKNOWN_ERROR, "the player's data would become too large");
  const Listing previous = Listing::Of(account.original), current = Listing::Of(account.current);
  return [=, version = account.version](Database& database) {
    StoreDocument(database, id, version, text);
    StoreMarks(database, id, previous, current);
    StoreStandings(database, id, previous, current);
  };
}

// Returns false for a device without a player, whose sessions stay in memory.
bool Transaction::StoreSession(Database& database) const {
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
  snapshot.reset();
  std::vector<State::Changes> allChanges;  // accounts first, since other tables refer to them
  for (auto& [id, account] : accounts)
    if (account.HasChanged()) allChanges.push_back(PrepareStoring(id, account));
  allChanges.insert(allChanges.end(), changes.begin(), changes.end());

  bool addsSession = false;  // to the database
  try {
    state.Write([&](Database& database) {
      for (auto& change : allChanges) change(database);
      addsSession = !session.isStored && StoreSession(database);
      if (!request.empty() && reply.size() <= maxStoredReplySize) StoreReply(database, request, reply);
    });
  } catch (const Database::Error& e) {
    if (storing == Storing::Required || HasSwitchedDevice()) throw;
    engine::LogWarning(std::string("Game server: a session can't be stored, but continues: ") + e.what());
    return;
  }
  if (addsSession) state.unstoredSessions.Remove(session.id);
}

}  // namespace server
