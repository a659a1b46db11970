#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/World.h"

class HttpServer;

// A game server that answers as the test specifies, and logs all calls.
class GameServerDouble {
 public:
  struct Request {
    std::string call;
    std::string session;
    std::string body;
    engine::Value parameters;
  };
  struct Reply {
    std::string body;
    int status = 200;
  };
  using Answer = std::function<Reply(const Request&)>;
  static constexpr int someError = 700;  // an error code without a meaning for the game

  GameServerDouble();  // answers every call with "ok"
  ~GameServerDouble();
  std::string Address() const;

  void SetAnswer(Answer newAnswer) {
    std::lock_guard lock(mutex);
    answer = std::move(newAnswer);
  }
  std::vector<Request> Log() {
    std::lock_guard lock(mutex);
    return requests;
  }
  // Returns the parameters of the last call of this name; none if there was none.
  engine::Value Sent(const std::string& call);
  // These functions are about the calls since the last TakeCalls() or ForgetCalls().
  std::string TakeCalls();  // returns the names of the calls, separated by spaces
  void ForgetCalls() { TakeCalls(); }
  bool HasReceived(const std::string& call);

  // newSession: id of a session that begins with this answer; "" keeps the current one.
  static Reply Ok(const Request& request, engine::Value::Map payload = {{"status", "ok"}}, const std::string& newSession = "");
  // extra: details of the error, such as the currency that the player lacks.
  static Reply Error(int code, const engine::Value& extra = nullptr);

 private:
  void Record(const Request& request) {
    std::lock_guard lock(mutex);
    requests.push_back(request);
  }
  Answer CurrentAnswer() {
    std::lock_guard lock(mutex);
    return answer;
  }
  std::mutex mutex;
  Answer answer = [](const Request& request) { return Ok(request); };
  std::vector<Request> requests;
  size_t forgottenCount = 0;  // number of requests, from the first, that TakeCalls() and HasReceived() ignore
  std::unique_ptr<HttpServer> http;
};
