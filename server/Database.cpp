#include "server/Database.h"
#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

namespace server {

static constexpr int busyTimeout = 10'000;  // ms to wait while another program uses the file

void Database::Fail(int code) const {
  throw Error(code, path + ": " + (connection ? sqlite3_errmsg(connection) : sqlite3_errstr(code)));
}

static int PrimaryCode(const Database::Error& error) { return error.code & 0xff; }
bool Database::Error::IsDiskFull() const { return PrimaryCode(*this) == SQLITE_FULL; }
bool Database::Error::IsCorruption() const { return PrimaryCode(*this) == SQLITE_CORRUPT || PrimaryCode(*this) == SQLITE_NOTADB; }
bool Database::Error::IsConflict() const { return PrimaryCode(*this) == SQLITE_CONSTRAINT; }

// Creates the file with access for this user only. An existing file must not be opened outside SQLite: closing it would release all
// locks of this program on it, and another program that reads the file would then delete the log with the latest changes.
static void CreatePrivateFile(const std::string& path) {
  const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  if (file >= 0) ::close(file);
}

Database::Database(const std::string& path, Access access) : path(path) {
  CreatePrivateFile(path);
  const int code =
      sqlite3_open_v2(path.c_str(), &connection, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
  try {
    if (code) Fail(code);
    sqlite3_extended_result_codes(connection, 1);
    sqlite3_busy_timeout(connection, busyTimeout);
    if (access == Access::Exclusive) ExecuteScript("PRAGMA locking_mode = EXCLUSIVE");
    ExecuteScript(
        "PRAGMA foreign_keys = ON; PRAGMA synchronous = FULL; PRAGMA temp_store = MEMORY; PRAGMA cache_size = -1000; "
        "PRAGMA cell_size_check = ON");  // finds corruption sooner
  } catch (...) {
    sqlite3_close(connection);
    throw;
  }
}

Database::~Database() {
  for (auto& [text, statement] : statements) sqlite3_finalize(statement);
  sqlite3_close(connection);
}

void Database::ExecuteScript(const char* script) {
  if (const int code = sqlite3_exec(connection, script, nullptr, nullptr, nullptr)) Fail(code);
}

void Database::CopyTo(const std::string& copy) {
  for (const char* part : {"", "-journal", "-wal"}) ::unlink((copy + part).c_str());  // left over from a program that was killed
  CreatePrivateFile(copy);
  Execute("VACUUM INTO ?", copy);  // accepts an existing file if it is empty
  const int file = ::open(copy.c_str(), O_RDONLY | O_CLOEXEC);
  const bool isFlushed = file >= 0 && ::fsync(file) == 0;
  if (file >= 0) ::close(file);
  if (!isFlushed) throw Error(SQLITE_IOERR_FSYNC, copy + " can't be flushed");
}

sqlite3_stmt* Database::Prepare(const char* statement) {
  sqlite3_stmt*& prepared = statements[statement];
  if (!prepared)
    if (const int code = sqlite3_prepare_v3(connection, statement, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr)) Fail(code);
  return prepared;
}

void Database::Bind(sqlite3_stmt* statement, int index, int64_t number) {
  if (const int code = sqlite3_bind_int64(statement, index, number)) Fail(code);
}
void Database::Bind(sqlite3_stmt* statement, int index, std::string_view text) {
  if (const int code = sqlite3_bind_text64(statement, index, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8)) Fail(code);
}
int Database::ChangedRows() const { return sqlite3_changes(connection); }

Database::Rows::~Rows() { sqlite3_reset(statement); }
bool Database::Rows::Next() {
  const int code = sqlite3_step(statement);
  if (code != SQLITE_ROW && code != SQLITE_DONE) database.Fail(code);
  return code == SQLITE_ROW;
}
int64_t Database::Rows::Number(int column) const { return sqlite3_column_int64(statement, column); }
std::string_view Database::Rows::Text(int column) const {
  const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
  return {text ? text : "", size_t(sqlite3_column_bytes(statement, column))};
}

}  // namespace server
