#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace server {

// The game's server for accounts, wallets, garages, cases, missions and races, over HTTP; by default for this machine only. It
// answers on its own threads. The game starts a server in its own process, unless the option --server names another server.
class GameServer {
 public:
  GameServer();
  ~GameServer();  // stops the server

  // Makes the server grant all rewards that the game reports, even if the player can't have earned them. Applies from the next call
  // of Start.
  void TrustPlayers() { trustsPlayers = true; }

  // Starts the server. Throws std::runtime_error if it can't start, or a Refusal with an error code for the game if a later version
  // of the game has written the state.
  //   port     0 picks a free one
  //   folder   where the server stores its state. An economy.txt there replaces numbers of the data sheets, for the server and for
  //            every game that connects.
  //   host     address at which it listens; "0.0.0.0" for all
  void Start(int port, const std::string& folder, const std::string& host = "127.0.0.1");
  void Stop();                  // answers calls that have arrived completely, and drops the others
  int Port() const;             // 0 if it isn't running
  std::string Address() const;  // "http://127.0.0.1:PORT/call/"
  std::string LastDevice();     // the device that played last; "" if there is none

  void PassTime(int64_t seconds);  // advances its clock, for tests and the option --later

 private:
  struct Running;
  std::unique_ptr<Running> running;
  bool trustsPlayers = false;
};

}  // namespace server
