#include <sys/resource.h>
#include <charconv>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <string_view>
#include "engine/core/Log.h"
#include "engine/device/CrashReporter.h"
#include "engine/storage/Files.h"
#include "server/Database.h"
#include "server/GameServer.h"
#include "server/State.h"

// Copies the players of this server from the game's folder, where earlier versions kept them, to the server's own folder. The
// originals stay there for the game.
static void CopyPlayersOfGame(const std::string& gameFolder, const std::string& serverFolder) {
  using engine::Files;
  const std::string gameDatabase = gameFolder + "/server.db", serverDatabase = serverFolder + "/server.db";
  const bool hasPlayers = Files::Exists(gameDatabase) || Files::Exists(gameFolder + "/server.json");
  const bool isCopied = Files::Exists(serverDatabase) || Files::Exists(serverDatabase + ".last");
  if (!hasPlayers || isCopied) return;
  try {
    server::State state;
    state.Load(gameFolder);  // repairs the state, or converts that of earlier versions
  } catch (const std::runtime_error&) {
    // The game is running, and has already repaired or converted its state.
  }
  server::Database database(gameDatabase);
  const bool hasSeveralPlayers = database.Query("SELECT id FROM accounts LIMIT 1 OFFSET 1").Next();
  if (!hasSeveralPlayers) return;  // a single player is the machine's owner, who keeps playing in the game's own folder
  Files::MakeFolder(serverFolder);
  const std::string economyFile = "/economy.txt";  // prices and rewards that the server's operator has changed
  if (Files::Exists(gameFolder + economyFile))
    Files::WriteAllText(serverFolder + economyFile, Files::ReadAllText(gameFolder + economyFile));
  const std::string temporary = serverDatabase + ".copy";
  database.CopyTo(temporary);
  Files::CommitTemporary(temporary, serverDatabase);
  std::fprintf(stderr, "The players in %s were copied to %s\n", gameFolder.c_str(), serverFolder.c_str());
}

static const char* PrefixOf(engine::LogLevel level) {
  switch (level) {
    case engine::LogLevel::Warning: return "warning: ";
    case engine::LogLevel::Error: return "error: ";
    default: return "";
  }
}

// Prints log messages, including all refused calls. The output may go to a file, and strangers mustn't be able to fill the disk.
static void PrintLimited(engine::LogLevel level, const std::string& line) {
  constexpr size_t maxPerDay = 10 << 20;  // bytes per day
  static size_t printedBytes = 0;
  static int64_t today = 0;
  const int64_t day = std::time(nullptr) / (24 * 3600);
  if (day != today) printedBytes = 0;
  today = day;
  if (printedBytes > maxPerDay) return;
  printedBytes += line.size();
  std::fprintf(stderr, "%s%s\n", PrefixOf(level), line.c_str());
  if (printedBytes > maxPerDay) std::fprintf(stderr, "The log has reached its daily limit. It continues tomorrow.\n");
}

// Raises the limit of open files, since each connection counts as one. Strangers would soon use up the usual thousand, and then not
// even the database could be opened.
static void RaiseFileLimit() {
  rlimit files;
  if (::getrlimit(RLIMIT_NOFILE, &files)) return;
  files.rlim_cur = files.rlim_max;
  ::setrlimit(RLIMIT_NOFILE, &files);
}

static bool ReadPort(std::string_view text, int& port) {  // false if the text isn't a valid port
  const char* const end = text.data() + text.size();
  const auto result = std::from_chars(text.data(), end, port);
  return result.ec == std::errc() && result.ptr == end && port >= 0 && port <= 65535;
}

static void PrintUsage() {
  std::fprintf(stderr,
      "Usage: vexa-road-server [PORT [FOLDER [ADDRESS]]]\n"
      "  PORT     the default is 8147; 0 chooses a free one\n"
      "  FOLDER   where the players are stored; \"\" is the default, which is separate from this computer's own game\n"
      "  ADDRESS  the address to listen on; 0.0.0.0 lets other computers connect, by default only this one can\n"
      "To join, others start ./play --server with this computer's address, such as 192.168.0.5:8147.\n"
      "The connection is encrypted.\n");
}

// Returns the signals that end the server. Blocks them, so that they wait until main asks for them.
static sigset_t BlockEndSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  return signals;
}

// Runs the game server until a signal ends it. The game connects to it with --server and the address that this prints.
int main(int count, char** arguments) {
  int port = 8147;
  const bool isPortValid = count < 2 || ReadPort(arguments[1], port);
  if (!isPortValid || count > 4) {
    PrintUsage();
    return 2;
  }

  const sigset_t endSignals = BlockEndSignals();  // comes before any thread starts, since threads inherit the blocked signals
  RaiseFileLimit();

  const engine::LogListener log(PrintLimited);
  engine::CrashReporter::Install();  // prints the stack
  const std::string gameFolder = engine::Files::DataFolder(), ownFolder = gameFolder + "/server";
  const std::string folder = count > 2 && *arguments[2] ? arguments[2] : ownFolder;
  server::GameServer server;
  try {
    if (folder == ownFolder) CopyPlayersOfGame(gameFolder, ownFolder);
    server.Start(port, folder, count > 3 ? arguments[3] : "127.0.0.1");
  } catch (const std::exception& e) {
    std::fprintf(stderr, "%s\n", e.what());
    return 1;
  }

  std::printf("%s\n", server.Address().c_str());
  std::fflush(stdout);
  int signal;
  sigwait(&endSignals, &signal);
}
