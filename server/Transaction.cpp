#include "server/Transaction.h"
#include <chrono>
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/net/Ciphers.h"
#include "server/Call.h"

namespace server {

static constexpr size_t sessionsPerDevice = 4;     // calls in progress may still use the previous session
static constexpr size_t answersKept = 8;           // per session
static constexpr size_t largestKept = 160 << 10;   // bytes; larger answers contain a whole profile, and can be created again
static constexpr int64_t recordingsKept = 20'000;  // of all players, many of whom never return; 80,000 bytes each
static constexpr size_t largestPlayer = 1 << 20;   // bytes of a player's document; after some months it has 60,000

Database& Transaction::Now() {
  if (!reader) reader = state.Read();
  return *reader;
}

// ---- sessions

std::string Transaction::OpenSession(const Session& opened, int64_t time) {
  const auto now = std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::system_clock::now().time_since_epoch());
  char begin[17];  // the time, so that ids sort by age
  std::snprintf(begin, sizeof begin, "%016llx", static_cast<unsigned long long>(time * 1'000'000 + now.count() % 1'000'000));
  sessionId = begin + engine::ToHex(engine::SecureRandom(16));
  session = opened;
  isSessionStored = false;
  state.unstored.Add(sessionId, session);
  return sessionId;
}

bool Transaction::FindSession(const std::string& id) {
  for (auto row = Now().Ask("SELECT device FROM sessions WHERE id = ?", id); row.Next();) {
    session = {std::string(row.Text(0)), "", ""};
    isSessionStored = true;
  }
  if (!isSessionStored) {
    const auto found = state.unstored.Find(id);
    if (!found) return false;
    session = *found;
  }
  sessionId = id;
  return true;
}

std::string Transaction::AnswerTo(const std::string& request) {
  for (auto row = Now().Ask("SELECT reply FROM answered WHERE session = ? AND request = ?", sessionId, request); row.Next();)
    return std::string(row.Text(0));
  return "";
}

// ---- players

int64_t Transaction::AccountOf(const std::string& device) {
  for (auto row = Now().Ask("SELECT account FROM devices WHERE id = ?", device); row.Next();) return row.Number(0);
  return 0;
}
void Transaction::Attach(const std::string& device, int64_t account) {
  changes.push_back([=](Database& to) {
    to.Do("INSERT INTO devices VALUES (?, ?) ON CONFLICT DO UPDATE SET account = excluded.account", device, account);
  });
}
void Transaction::Detach(const std::string& device) {
  changes.push_back([=](Database& to) { to.Do("DELETE FROM devices WHERE id = ?", device); });
}
void Transaction::DeleteAccount(int64_t id) {
  changes.push_back([=](Database& to) { to.Do("DELETE FROM accounts WHERE id = ?", id); });
}

Transaction::Document& Transaction::Find(int64_t id) {
  const auto [found, isNew] = accounts.try_emplace(id);
  Document& account = found->second;
  if (!isNew) return account;
  for (auto row = Now().Ask("SELECT version, document FROM accounts WHERE id = ?", id); row.Next();) {
    account.version = row.Number(0);
    account.now = account.before = engine::ReadJson(row.Text(1));
  }
  return account;
}
const Value& Transaction::Account(int64_t id) { return Find(id).now; }
void Transaction::Keep(int64_t id, Value account) { Find(id).now = std::move(account); }
int64_t Transaction::VersionOf(int64_t id) {
  const Document& account = Find(id);
  return account.version + !(account.now == account.before);
}

// ---- players as other players see them

int64_t Transaction::OwnerOf(const std::string& mark) {
  for (auto row = Now().Ask("SELECT account FROM marks WHERE mark = ?", mark); row.Next();) return row.Number(0);
  return 0;
}
std::vector<Transaction::Standing> Transaction::Standings(const std::string& board, int64_t account, int64_t first, int64_t count) {
  std::vector<Standing> found;
  for (auto row = Now().Ask("SELECT account, score, row FROM standings WHERE board = ? AND account <> ? "
                            "ORDER BY score DESC, account LIMIT ? OFFSET ?",
           board, account, count, first);
       row.Next();)
    found.push_back({row.Number(0), row.Number(1), std::string(row.Text(2))});
  return found;
}
int64_t Transaction::CountAbove(const std::string& board, int64_t score, int64_t account) {
  auto row = Now().Ask(
      "SELECT (SELECT count(*) FROM standings WHERE board = ?1 AND score > ?2 AND account <> ?3) + "
      "(SELECT count(*) FROM standings WHERE board = ?1 AND score = ?2 AND account < ?3)",
      board, score, account);
  row.Next();
  return row.Number(0);
}

// ---- payments

bool Transaction::IsUsed(const std::string& payment) { return Now().Ask("SELECT 1 FROM payments WHERE id = ?", payment).Next(); }
void Transaction::Use(const std::string& payment, const std::string& product, int64_t account) {
  state.NotePayment(payment, product, account);
  changes.push_back([=](Database& to) { to.Do("INSERT INTO payments VALUES (?, ?, ?, 0)", payment, account, product); });
}
std::vector<std::string> Transaction::TakeForgotten(int64_t account) {
  std::vector<std::string> products;
  for (auto row = Now().Ask("SELECT product FROM payments WHERE account = ? AND isOwed", account); row.Next();)
    products.emplace_back(row.Text(0));
  if (!products.empty())
    changes.push_back([=](Database& to) { to.Do("UPDATE payments SET isOwed = 0 WHERE account = ?", account); });
  return products;
}

// ---- recordings

bool Transaction::HasRecording(const std::string& id) { return Now().Ask("SELECT 1 FROM recordings WHERE id = ?", id).Next(); }
std::pair<int64_t, std::string> Transaction::Recording(const std::string& id) {
  for (auto row = Now().Ask("SELECT account, recording FROM recordings WHERE id = ?", id); row.Next();)
    return {row.Number(0), std::string(row.Text(1))};
  return {};
}
void Transaction::KeepRecording(const std::string& id, int64_t account, const std::string& recording) {
  changes.push_back([=](Database& to) {
    to.Do("INSERT INTO recordings VALUES (?, ?, ?)", id, account, recording);
    to.Do("DELETE FROM recordings WHERE rowid = (SELECT min(rowid) FROM recordings) AND (SELECT count(*) FROM recordings) > ?",
        recordingsKept);
  });
}
void Transaction::DropRecording(const std::string& id) {
  changes.push_back([=](Database& to) { to.Do("DELETE FROM recordings WHERE id = ?", id); });
}

// ---- storing the changes

bool Transaction::HasChanged() const {
  return !changes.empty() || std::ranges::any_of(accounts, [](auto& one) { return !(one.second.now == one.second.before); });
}

// Prepares the changes, so that the database isn't locked meanwhile.
State::Changes Transaction::PrepareStoring(int64_t id, const Document& account) {
  const std::string text = engine::WriteJson(account.now);
  if (text.size() > largestPlayer) throw Refusal(ErrorCode::UNKNOWN_ERROR, "that is more than a player can have");
  return [=, version = account.version, before = Listing::Of(account.before), now = Listing::Of(account.now)](Database& to) {
    if (!version) {
      to.Do("INSERT INTO accounts VALUES (?, 1, ?)", id, text);
    } else if (!to.Do("UPDATE accounts SET version = version + 1, document = ? WHERE id = ? AND version = ?", text, id, version)) {
      throw Outdated();
    }
    for (auto& mark : before.marks)
      if (!now.marks.contains(mark)) to.Do("DELETE FROM marks WHERE mark = ? AND account = ?", mark, id);
    for (auto& mark : now.marks)
      if (!before.marks.contains(mark)) to.Do("INSERT INTO marks VALUES (?, ?)", mark, id);
    for (auto& [board, standing] : before.standings)
      if (!now.standings.contains(board)) to.Do("DELETE FROM standings WHERE account = ? AND board = ?", id, board);
    for (auto& [board, standing] : now.standings) {
      const auto known = before.standings.find(board);
      if (known == before.standings.end() || known->second != standing)
        to.Do("INSERT OR REPLACE INTO standings VALUES (?, ?, ?, ?)", board, id, standing.score, standing.row);
    }
  };
}

void Transaction::Commit(const std::string& request, const std::string& reply, bool canDoWithout) {
  reader.reset();
  std::erase_if(accounts, [](auto& one) { return one.second.now == one.second.before; });
  std::vector<State::Changes> all;  // accounts first, since other tables refer to them
  for (auto& [id, account] : accounts) all.push_back(PrepareStoring(id, account));
  all.insert(all.end(), changes.begin(), changes.end());
  bool isNowStored = isSessionStored;
  const auto write = [&](Database& to) {
    for (auto& change : all) change(to);
    if (!isSessionStored && to.Do("INSERT INTO sessions SELECT ?, id FROM devices WHERE id = ?", sessionId, session.device)) {
      isNowStored = true;
      // Sessions with greater ids come from a clock that was ahead: they count as the oldest.
      to.Do(
          "DELETE FROM sessions WHERE device = ?1 AND "
          "id NOT IN (SELECT id FROM sessions WHERE device = ?1 ORDER BY id > ?2, id DESC LIMIT ?3)",
          session.device, sessionId, int64_t(sessionsPerDevice));
      to.Do(
          "DELETE FROM answered WHERE session IN "
          "(SELECT id FROM sessions WHERE device = ?1 ORDER BY id > ?2, id DESC LIMIT -1 OFFSET 2)",
          session.device, sessionId);
    }
    if (request.empty() || reply.size() > largestKept) return;
    to.Do("INSERT INTO answered(session, request, reply) SELECT id, ?, ? FROM sessions WHERE id = ?", request, reply, sessionId);
    to.Do(
        "DELETE FROM answered WHERE session = ?1 AND "
        "number NOT IN (SELECT number FROM answered WHERE session = ?1 ORDER BY number DESC LIMIT ?2)",
        sessionId, int64_t(answersKept));
  };
  try {
    state.Write(write);
  } catch (const Database::Error& e) {
    const auto isElsewhere = [](auto& one) { return one.second.before["device"] != one.second.now["device"]; };
    // If the player has switched devices, the change has to be stored: otherwise the next call would be refused as another
    // device's.
    if (!canDoWithout || std::ranges::any_of(accounts, isElsewhere)) throw;
    engine::LogWarning(std::string("Game server: a session goes on, but isn't stored: ") + e.what());
    return;
  }
  if (isNowStored && !isSessionStored) state.unstored.Remove(sessionId);
}

}  // namespace server
