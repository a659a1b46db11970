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

// Until this server had a folder of its own, its players were in that of the game. They come along, and the game keeps them, too.
static void TakeOver(const std::string& game, const std::string& own) {
  using engine::Files;
  const std::string from = game + "/server.db", to = own + "/server.db", copy = to + ".copy", economy = "/economy.txt";
  if (!Files::Exists(from) && !Files::Exists(game + "/server.json")) return;
  if (Files::Exists(to) || Files::Exists(to + ".last")) return;
  try {
    server::State().Load(game);           // brings in order what is damaged, or what earlier versions kept
  } catch (const std::runtime_error&) {}  // the game runs, and has done so
  server::Database players(from, false);
  if (!players.Ask("SELECT id FROM accounts LIMIT 1 OFFSET 1").Next()) return;  // only its owner has played there
  Files::MakeFolder(own);
  if (Files::Exists(game + economy)) Files::WriteAllText(own + economy, Files::ReadAllText(game + economy));
  players.CopyTo(copy);
  Files::Place(copy, to);
  std::fprintf(stderr, "The players in %s are here from now on, too: %s\n", game.c_str(), own.c_str());
}

// Whatever is refused stands in the log. That may be kept in a file, and strangers mustn't fill the disk with it.
static void Tell(engine::LogLevel level, const std::string& line) {
  constexpr size_t most = 10 << 20;  // bytes in a day
  static size_t told = 0;
  static int64_t today = 0;
  if (const int64_t now = std::time(nullptr) / (24 * 3600); std::exchange(today, now) != now) told = 0;
  if (told > most) return;
  told += line.size();
  const char* const kind = level == engine::LogLevel::Info ? "" : level == engine::LogLevel::Warning ? "warning: " : "error: ";
  std::fprintf(stderr, "%s%s\n%s", kind, line.c_str(), told > most ? "No more is told today: it would take too much room.\n" : "");
}

// Each connection is an open file, too. Strangers have soon taken the usual thousand, and then not even the database could be opened.
static void AllowForACrowd() {
  rlimit files;
  if (::getrlimit(RLIMIT_NOFILE, &files)) return;
  files.rlim_cur = files.rlim_max;
  ::setrlimit(RLIMIT_NOFILE, &files);
}

// The game server on its own, until it is told to end. The game plays on it with --server and the address that this prints.
int main(int count, char** arguments) {
  int port = 8147;
  const std::string_view wanted = count > 1 ? arguments[1] : "8147";
  if (std::from_chars(wanted.data(), wanted.data() + wanted.size(), port).ptr != wanted.data() + wanted.size() || port < 0 ||
      port > 65535 || count > 4) {
    std::fprintf(stderr,
        "vexa-road-server [port [folder [address]]]\n"
        "  port     0: a free one; 8147 if none is named\n"
        "  folder   holds the players, server.db. Without one, or with \"\", they stand apart from whoever plays alone here.\n"
        "  address  of this machine, at which others may call: 0.0.0.0 for all it has. Without one only this machine can.\n"
        "           They play on it with --server and what this machine is called in their network: 192.168.0.5:8147.\n"
        "           Nobody else in the network can read what they send.\n");
    return 2;
  }
  sigset_t end;  // blocked before any thread starts, so that they wait for this one
  sigemptyset(&end);
  sigaddset(&end, SIGINT);
  sigaddset(&end, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &end, nullptr);
  AllowForACrowd();
  const engine::LogListener log(Tell);
  const std::string game = engine::Files::DataFolder(), own = game + "/server";
  const std::string folder = count > 2 && *arguments[2] ? arguments[2] : own;
  server::GameServer server;
  try {
    if (folder == own) TakeOver(game, own);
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
