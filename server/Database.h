#pragma once
#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

// One connection to an SQLite file, for one thread at a time. Statements are prepared when they are first asked, and stay so.
//   for (auto row = database.Ask("SELECT id, name FROM players WHERE age > ?", 17); row.Next();) Greet(row.Text(1));
class Database {
 public:
  struct Error : std::runtime_error {
    int code;  // of SQLite
    Error(int code, const std::string& why) : std::runtime_error(why), code(code) {}
    bool IsDiskFull() const;
    bool IsDamage() const;    // of the file
    bool IsConflict() const;  // with what stands there
  };

  // A new one is for this user alone. isAlone: nobody else may have it, and no memory is shared in its folder, which may then be
  // full or not writable.
  Database(const std::string& path, bool isAlone);
  ~Database();
  Database(const Database&) = delete;

  class Rows {
   public:
    explicit Rows(Database& of, sqlite3_stmt* statement) : of(of), statement(statement) {}
    ~Rows();
    Rows(const Rows&) = delete;
    bool Next();  // to the first row, to the one after it; false: no more
    int64_t Number(int column) const;
    std::string_view Text(int column) const;  // until Next()

   private:
    Database& of;
    sqlite3_stmt* const statement;
  };
  // Its values, texts or numbers, take the places of the question marks. statement: a literal
  template <class... Values> Rows Ask(const char* statement, const Values&... values) {
    sqlite3_stmt* const prepared = Prepared(statement);
    [[maybe_unused]] int place = 0;  // nothing asks for it where there are no values
    (Bind(prepared, ++place, values), ...);
    return Rows(*this, prepared);
  }
  // How many rows it has changed. What fails is an Error.
  template <class... Values> int Do(const char* statement, const Values&... values) {
    for (Rows rows = Ask(statement, values...); rows.Next();) {}
    return Changed();
  }
  void DoAll(const char* statements);    // that are needed once
  void CopyTo(const std::string& file);  // in one piece, and on the disk when it returns

 private:
  sqlite3_stmt* Prepared(const char* statement);
  void Bind(sqlite3_stmt* statement, int place, int64_t number);
  void Bind(sqlite3_stmt* statement, int place, std::string_view text);
  int Changed() const;
  [[noreturn]] void Fail(int code) const;

  std::string path;
  sqlite3* connection = nullptr;
  std::map<std::string_view, sqlite3_stmt*> statements;
};

}  // namespace server
