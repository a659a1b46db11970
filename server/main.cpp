#include <charconv>
#include <csignal>
#include <cstdio>
#include <string_view>
#include "engine/storage/Files.h"
#include "server/GameServer.h"

// The game server on its own, until it is told to end. The game plays on it with --server and the address that this prints.
int main(int count, char** arguments) {
  int port = 8147;
  const std::string_view wanted = count > 1 ? arguments[1] : "8147";
  if (std::from_chars(wanted.data(), wanted.data() + wanted.size(), port).ptr != wanted.data() + wanted.size() || port < 0 ||
      port > 65535 || count > 3) {
    std::fprintf(stderr, "vexa-road-server [port [folder]]    port 0: a free one; the folder holds the players, server.db\n");
    return 2;
  }
  sigset_t end;  // blocked before any thread starts, so that they wait for this one
  sigemptyset(&end);
  sigaddset(&end, SIGINT);
  sigaddset(&end, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &end, nullptr);
  server::GameServer server;
  try {
    server.Start(port, count > 2 ? arguments[2] : engine::Files::DataFolder());
  } catch (const std::exception& e) {
    std::fprintf(stderr, "%s\n", e.what());
    return 1;
  }
  std::printf("%s\n", server.Address().c_str());
  std::fflush(stdout);
  int signal;
  sigwait(&end, &signal);
}
