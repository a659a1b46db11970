/*
 * Gives a request's code its view of sessions, accounts, standings, payments and recordings.
 * Queries all read from one snapshot, while changes to tables are queued in `changes` as functions
 * that get the database later, so queries here don't see them. Accounts are the exception: each is
 * loaded once into `accounts`, and reads after SetAccount return the new value. New sessions and
 * the payment log go to `state` at once.
 */
#include "server/Transaction.h"
#include <chrono>
#include <cinttypes>
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"

namespace server {

Database& Transaction::Snapshot() {
  // Opened by the first query and then kept, so that all queries of a transaction share one
  // snapshot.
  if (!snapshot) snapshot = state.BeginRead();
  return *snapshot;
}

// ---- sessions

// Returns a random id that begins with the time in microseconds, so that ids sort by age. time: Unix seconds, which may be ahead of
// the computer's clock, for instance in tests
static std::string NewSessionId(int64_t time) {
  using namespace std::chrono;
  const int64_t clock = duration_cast<microseconds>(system_clock::now().time_since_epoch()).count();
  // The seconds come from the caller, only the fraction from the clock: time 100 and a clock
  // ending in 250000 give 100250000.
  const int64_t startTime = time * 1'000'000 + clock % 1'000'000;
  char hexTime[16 + 1];
  // The leading zeros give all times the same width; without them, comparing ids as text wouldn't
  // sort them by time.
  std::snprintf(hexTime, sizeof hexTime, "%016" PRIx64, startTime);
  // The random part tells apart sessions that start in the same microsecond.
  return hexTime + engine::ToHex(engine::SecureRandom(16));
}

std::string Transaction::OpenSession(const Session& newSession, int64_t time) {
  session = {.id = NewSessionId(time), .details = newSession, .isStored = false};
  state.unstoredSessions.Add(session.id, newSession);
  return session.id;
}

// Looks in the database first, then among the sessions not yet stored. If neither has the id,
// `session` keeps its previous value and the result is false.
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

// Needs OpenSession or a successful ResumeSession first, since replies are looked up by the
// current session's id. "" means that no reply is stored.
std::string Transaction::StoredReply(const std::string& request) {
  auto row = Snapshot().Query("SELECT reply FROM answered WHERE session = ? AND request = ?", session.id, request);
  return row.Next() ? std::string(row.Text(0)) : "";
}

// ---- players

int64_t Transaction::AccountOf(const std::string& device) {
  // 0 stands for a device without an account.
  auto row = Snapshot().Query("SELECT account FROM devices WHERE id = ?", device);
  return row.Next() ? row.Number(0) : 0;
}

void Transaction::LinkDevice(const std::string& device, int64_t account) {
  // Captures copies, because the function runs after the caller's strings may be gone. A device
  // that is already linked moves to the new account.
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
  // The entry is created even if the database has no such account, so an unknown id is also
  // queried only once.
  const auto [entry, isFirstUse] = accounts.try_emplace(id);
  Document& account = entry->second;
  if (!isFirstUse) return account;
  if (auto row = Snapshot().Query("SELECT version, document FROM accounts WHERE id = ?", id); row.Next()) {
    account.version = row.Number(0);
    account.original = engine::ReadJson(row.Text(1));
    // Both copies start out equal; SetAccount replaces only `current`.
    account.current = account.original;
  }
  return account;
}

const Value& Transaction::Account(int64_t id) { return LoadDocument(id).current; }
void Transaction::SetAccount(int64_t id, Value account) { LoadDocument(id).current = std::move(account); }

int64_t Transaction::VersionOf(int64_t id) {
  const Document& account = LoadDocument(id);
  // However often the account was set, its version rises by one at most: 7 becomes 8, not 9.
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
  // The account number breaks ties, so that consecutive pages neither repeat nor skip players. The
  // excepted account is left out before counting: first = 20 and count = 10 give the 21st to 30th
  // of the others.
  auto row = Snapshot().Query(
      "SELECT account, score, row FROM standings WHERE board = ? AND account <> ? ORDER BY score DESC, account LIMIT ? OFFSET ?",
      board, exceptAccount, count, first);
  while (row.Next()) found.push_back({.account = row.Number(0), .score = row.Number(1), .row = std::string(row.Text(2))});
  return found;
}

// Of players with equal scores, those with lower account numbers are ahead.
int64_t Transaction::CountAbove(const std::string& board, int64_t score, int64_t account) {
  // Uses the same order as Standings. With scores 50 (account 3), 40 (account 1) and 40 (account
  // 9), a score of 40 for account 5 gives 1 + 1 = 2. The account's own row never counts, even if
  // it holds a different score.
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

// Call this once per transaction: the snapshot doesn't see the queued update, so a second call
// would return the same products again.
std::vector<std::string> Transaction::TakeLostPurchases(int64_t account) {
  std::vector<std::string> products;
  for (auto row = Snapshot().Query("SELECT product FROM payments WHERE account = ? AND isOwed", account); row.Next();)
    products.emplace_back(row.Text(0));
  // Without owed products, nothing is queued.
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
  // Without such a recording, the result is a default StoredRecording.
  if (!row.Next()) return {};
  return {.owner = row.Number(0), .text = std::string(row.Text(1))};
}

void Transaction::AddRecording(const std::string& id, int64_t account, const std::string& recording) {
  constexpr int64_t maxRecordings = 20'000;  // of all players together, many of whom never return; a recording has 80,000 bytes
  changes.push_back([=](Database& database) {
    // Inserting first makes the count below include the new recording: with 20,000 stored, it
    // finds 20,001 and deletes one. Each call adds one and deletes at most one, so a table within
    // the limit stays within it.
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

}  // namespace server
