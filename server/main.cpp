#include <sys/resource.h>
#include <charconv>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <string_view>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "server/Database.h"
#include "server/GameServer.h"
#include "server/State.h"

// Earlier versions kept the players of this server in the game's folder. Copies them to the server's own folder; the game keeps
// them, too.
static void CopyPlayersOfGame(const std::string& game, const std::string& own) {
  using engine::Files;
  const std::string from = game + "/server.db", to = own + "/server.db", copy = to + ".copy", economy = "/economy.txt";
  if (!Files::Exists(from) && !Files::Exists(game + "/server.json")) return;
  if (Files::Exists(to) || Files::Exists(to + ".last")) return;
  try {
    server::State().Load(game);           // repairs the state or converts that of earlier versions
  } catch (const std::runtime_error&) {}  // a running game has already done that
  server::Database players(from, false);
  if (!players.Ask("SELECT id FROM accounts LIMIT 1 OFFSET 1").Next()) return;  // nobody but the machine's owner has played there
  Files::MakeFolder(own);
  if (Files::Exists(game + economy)) Files::WriteAllText(own + economy, Files::ReadAllText(game + economy));
  players.CopyTo(copy);
  Files::Place(copy, to);
  std::fprintf(stderr, "The players in %s are here from now on, too: %s\n", game.c_str(), own.c_str());
}

// Prints log messages, including all refused calls. The output may go to a file, and strangers mustn't be able to fill the disk.
static void PrintLimited(engine::LogLevel level, const std::string& line) {
  constexpr size_t maxPerDay = 10 << 20;  // bytes per day
  static size_t printed = 0;
  static int64_t today = 0;
  if (const int64_t now = std::time(nullptr) / (24 * 3600); std::exchange(today, now) != now) printed = 0;
  if (printed > maxPerDay) return;
  printed += line.size();
  const char* const kind = level == engine::LogLevel::Info ? "" : level == engine::LogLevel::Warning ? "warning: " : "error: ";
  std::fprintf(
      stderr, "%s%s\n%s", kind, line.c_str(), printed > maxPerDay ? "No more is told today: it would take too much room.\n" : "");
}

// Raises the limit of open files, since each connection counts as one. Strangers would soon use up the usual thousand, and then not
// even the database could be opened.
static void RaiseFileLimit() {
  rlimit files;
  if (::getrlimit(RLIMIT_NOFILE, &files)) return;
  files.rlim_cur = files.rlim_max;
  ::setrlimit(RLIMIT_NOFILE, &files);
}

// Runs the game server until a signal ends it. The game connects to it with --server and the address that this prints.
int main(int count, char** arguments) {
  int port = 8147;
  const std::string_view wanted = count > 1 ? arguments[1] : "8147";
  if (std::from_chars(wanted.data(), wanted.data() + wanted.size(), port).ptr != wanted.data() + wanted.size() || port < 0 ||
      port > 65535 || count > 4) {
    std::fprintf(stderr,
        "Usage: vexa-road-server [PORT [FOLDER [ADDRESS]]]\n"
        "  PORT     the default is 8147; 0 chooses a free one\n"
        "  FOLDER   where the players are stored; \"\" is the default, apart from this computer's own game\n"
        "  ADDRESS  the address to listen on; 0.0.0.0 lets other computers connect, by default only this one can\n"
        "Others play here with ./play --server and this computer's address, such as 192.168.0.5:8147.\n"
        "The connection is encrypted.\n");
    return 2;
  }
  sigset_t end;  // blocked before any thread starts, so that only this thread receives them
  sigemptyset(&end);
  sigaddset(&end, SIGINT);
  sigaddset(&end, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &end, nullptr);
  RaiseFileLimit();
  const engine::LogListener log(PrintLimited);
  const std::string game = engine::Files::DataFolder(), own = game + "/server";
  const std::string folder = count > 2 && *arguments[2] ? arguments[2] : own;
  server::GameServer server;
  try {
    if (folder == own) CopyPlayersOfGame(game, own);
    server.Start(port, folder, count > 3 ? arguments[3] : "127.0.0.1");
  } catch (const std::exception& e) {
    std::fprintf(stderr, "%s\n", e.what());
    return 1;
  }
  std::printf("%s\n", server.Address().c_str());
  std::fflush(stdout);
  int signal;
  sigwait(&end, &signal);
}
