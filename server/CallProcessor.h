#pragma once
#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include "server/DailyLimit.h"
#include "server/State.h"

namespace server {

// Carries out the game's calls: finds the player and the function in calls/ that answers, and stores the changes together with the
// response. Several threads use it at once.
class CallProcessor {
 public:
  struct Request {
    std::string name;     // name of the call, for instance "carAdd"
    std::string session;  // "" before the game has one
    std::string body;     // encrypted parameters
    std::string caller;   // "" for this machine
    std::string address;  // address at which the caller reached this server
  };

  // trustsPlayers: see GameServer::TrustPlayers
  CallProcessor(State& state, bool trustsPlayers) : state(state), trustsPlayers(trustsPlayers) {}

  std::string Process(const Request& request);                          // returns the response's text; no input makes it throw
  static std::string ErrorReply(int code, const std::string& message);  // the text of a response with an error
  void PassTime(int64_t seconds) { clockOffset += seconds; }

 private:
  std::string ProcessWithRetries(const Request& request);
  std::string ProcessOnce(const Request& request);
  DailyLimit* LimitFor(const std::string& call);  // null if the call has no daily limit
  static void RunHandler(Call& call, const std::string& body);
  static void LoadPlayer(Call& call);
  static std::string CommitAndReply(Call& call, const std::string& digest);

  State& state;
  const bool trustsPlayers;
  std::atomic<int64_t> clockOffset = 0;  // seconds by which PassTime has advanced the clock
  std::mutex retryMutex;                 // held during retries of outdated calls, which run one at a time

  // Limits per day, for each caller from another machine
  DailyLimit newPlayers{100, "new players", ErrorCode::SERVER_BUSY};
  DailyLimit payments{200, "payments", ErrorCode::UNKNOWN_ERROR};      // the game sends them again on another day
  DailyLimit recordings{500, "recordings", ErrorCode::UNKNOWN_ERROR};  // more would displace other players' recordings
};

}  // namespace server
