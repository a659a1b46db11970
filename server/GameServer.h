#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace server {

// The game's server: accounts, wallets, garages, cases, missions and races, over HTTP, for this machine unless told otherwise. It
// answers on threads of its own. The game starts one in its process, unless a setting names another address.
class GameServer {
 public:
  GameServer();
  ~GameServer();  // stops it

  // Its state is a file in the folder; economy.txt there has numbers that its owner has changed, for server and game. Port 0: a
  // free one. host: an address of this machine at which others may call, "0.0.0.0" for all. What keeps it from starting is a
  // std::runtime_error; a Refusal, whose code the game knows, if a later version of the game has kept the state.
  void Start(int port, const std::string& folder, const std::string& host = "127.0.0.1");
  void Stop();                  // answers calls that are there, and waits for no rest of one
  int Port() const;             // 0: it doesn't run
  std::string Address() const;  // "http://127.0.0.1:PORT/call/"
  std::string LastDevice();     // on which somebody played; "": on none

  void PassTime(int64_t seconds);  // its clock goes ahead, for tests

 private:
  struct Running;
  std::unique_ptr<Running> running;
};

}  // namespace server
