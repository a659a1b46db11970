#pragma once
#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

// A connection to an SQLite file, for one thread at a time. Prepared statements are cached.
//   for (auto row = database.Query("SELECT id, name FROM players WHERE age > ?", 17); row.Next();) Greet(row.Text(1));
class Database {
 public:
  struct Error : std::runtime_error {
    int code;  // SQLite's result code
    Error(int code, const std::string& message) : std::runtime_error(message), code(code) {}
    bool IsDiskFull() const;
    bool IsCorruption() const;  // the file is corrupt
    bool IsConflict() const;    // the change violates a constraint, such as a unique key
  };

  // Exclusive: only one connection can use the file. SQLite then needs no shared memory in the file's folder, which may be full or
  // read-only.
  enum class Access { Shared, Exclusive };
  explicit Database(const std::string& path, Access access = Access::Shared);  // a new file is accessible to this user only
  ~Database();
  Database(const Database&) = delete;

  class Rows {
   public:
    explicit Rows(Database& database, sqlite3_stmt* statement) : database(database), statement(statement) {}
    ~Rows();
    Rows(const Rows&) = delete;
    bool Next();  // advances to the first or next row; false if there is none
    int64_t Number(int column) const;
    std::string_view Text(int column) const;  // valid until Next()

   private:
    Database& database;
    sqlite3_stmt* const statement;
  };
  // Runs a statement, which has to be a literal, since the cache refers to its text. The values, texts or numbers, replace its
  // question marks. The Rows of a statement must be gone before the next Query with the same text.
  template <class... Values> Rows Query(const char* statement, const Values&... values) {
    sqlite3_stmt* const prepared = Prepare(statement);
    [[maybe_unused]] int index = 0;  // unused if there are no values
    (Bind(prepared, ++index, values), ...);
    return Rows(*this, prepared);
  }
  // Returns the number of changed rows. Throws Error if it fails.
  template <class... Values> int Execute(const char* statement, const Values&... values) {
    for (Rows rows = Query(statement, values...); rows.Next();) {}
    return ChangedRows();
  }
  void ExecuteScript(const char* statements);  // not cached
  void CopyTo(const std::string& file);        // a consistent copy, on the disk when it returns

 private:
  sqlite3_stmt* Prepare(const char* statement);
  void Bind(sqlite3_stmt* statement, int index, int64_t number);
  void Bind(sqlite3_stmt* statement, int index, std::string_view text);
  int ChangedRows() const;
  [[noreturn]] void Fail(int code) const;

  std::string path;
  sqlite3* connection = nullptr;
  std::map<std::string_view, sqlite3_stmt*> statements;
};

}  // namespace server
