#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Value.h"

class HttpServer;

// A game server that answers as the test specifies, and records all calls. It runs in a thread of its own.
class GameServerDouble {
 public:
  struct Request {
    std::string call;     // name, such as "raceStart"
    std::string session;  // id of the session
    std::string body;     // the encrypted parameters
    engine::Value parameters;
  };
  struct Reply {
    std::string body;
    int status = 200;  // of HTTP
  };
  using Answer = std::function<Reply(const Request&)>;  // called in the server's thread

  GameServerDouble();
  ~GameServerDouble();
  std::string Address() const;  // "http://127.0.0.1:40123/call/"

  // ---- answers. Until SetAnswer is called, the server answers every call with Ok.
  void SetAnswer(Answer newAnswer) {
    std::lock_guard lock(mutex);
    answer = std::move(newAnswer);
  }
  // newSession: id of a session that begins with this answer; "" keeps the current one.
  static Reply Ok(const Request& request, engine::Value::Map payload = {{"status", "ok"}}, const std::string& newSession = "");
  // extra: details of the error, such as the currency that the player lacks.
  static Reply Error(int code, const engine::Value& extra = nullptr);
  static constexpr int someError = 700;  // an error code without a meaning for the game

  // ---- all calls since the test began
  std::vector<Request> Log() {
    std::lock_guard lock(mutex);
    return requests;
  }
  engine::Value Sent(const std::string& call);  // returns the parameters of the last call of this name; None if there was none

  // ---- new calls: those since the last TakeCalls or ForgetCalls
  std::string TakeCalls();  // returns their names, separated by spaces
  void ForgetCalls() { TakeCalls(); }
  bool HasReceived(const std::string& call);

 private:
  Reply Respond(const Request& request);

  std::mutex mutex;  // protects the members below, except for `http`
  Answer answer = [](const Request& request) { return Ok(request); };
  std::vector<Request> requests;
  std::vector<std::string> newCalls;
  std::unique_ptr<HttpServer> http;  // last member: until it has stopped, its thread uses the others
};
