#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include "engine/storage/Files.h"
#include "server/GameServer.h"

// The game server on its own: vexa-road-server [port [folder]]. Set the game's server address to what it prints.
int main(int count, char** arguments) {
  sigset_t end;                                        // before any thread starts, so that all leave these to us
  sigemptyset(&end), sigaddset(&end, SIGINT), sigaddset(&end, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &end, nullptr);
  server::GameServer server;
  try {
    server.Start(count > 1 ? std::atoi(arguments[1]) : 8147, count > 2 ? arguments[2] : engine::Files::DataFolder());
  } catch (const std::exception& e) {
    std::fprintf(stderr, "%s\n", e.what());
    return 1;
  }
  std::printf("%s\n", server.Address().c_str());
  std::fflush(stdout);
  int signal;
  sigwait(&end, &signal);
}
