#pragma once
#include <mutex>
#include "game/profile/server/DServerCall.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/World.h"

class HttpServer;

// A game server that answers as the test says, and remembers what it was asked.
class GameServerDouble {
 public:
  struct Asked {
    std::string call, session, body;
    engine::Value parameters;
  };
  struct Reply {
    std::string body;
    int status = 200;
  };
  using Answer = std::function<Reply(const Asked&)>;

  GameServerDouble();  // says ok to everything
  ~GameServerDouble();
  std::string Address() const;

  void Set(Answer to) {
    std::lock_guard lock(mutex);
    answer = std::move(to);
  }
  std::vector<Asked> Log() {
    std::lock_guard lock(mutex);
    return asked;
  }
  std::string Calls();  // their names, since the last time

  // newSession: "": it stays
  static Reply Ok(const Asked& asked, engine::Value::Map payload = {{"status", "ok"}}, const std::string& newSession = "");
  static Reply Error(int code, const std::string& more = "") {
    return {"{\"error\":" + std::to_string(code) + ",\"message\":\"why\"" + more + "}"};
  }

 private:
  Answer Remember(const Asked& one) {
    std::lock_guard lock(mutex);
    asked.push_back(one);
    return answer;
  }
  std::mutex mutex;
  Answer answer = [](const Asked& one) { return Ok(one); };
  std::vector<Asked> asked;
  size_t told = 0;
  std::unique_ptr<HttpServer> http;
};
