/*
 * Receives the game's calls over HTTP, decrypts and records them, and lets the answer that the
 * test has set produce the reply. The calls arrive in the server's thread while the test reads the
 * records in its own, so both sides hold the mutex when they touch them. Ok and Error build the
 * JSON of the replies.
 */
#include "tests/profile/GameServerDouble.h"
#include <algorithm>
#include "game/profile/server/WireFormat.h"
#include "tests/HttpServer.h"

GameServerDouble::GameServerDouble() : http(new HttpServer) {
  const std::string folder = WireFormat::folder + std::string("v") + std::to_string(WireFormat::version);
  // The group in the pattern captures the end of the path, which is the name of the call: a path
  // ending in "/raceStart" gives "raceStart".
  http->Put(folder + "/(.*)", [this](const httplib::Request& request, httplib::Response& response) {
    const std::string session = request.get_header_value(WireFormat::sessionHeader);
    const Reply reply = Respond({
        .call = request.matches[1],
        .session = session,
        .body = request.body,
        .parameters = WireFormat::Open(request.body, session),
    });
    response.status = reply.status;
    response.set_content(reply.body, WireFormat::contentType);
  });
  http->Start();
}

GameServerDouble::~GameServerDouble() = default;

std::string GameServerDouble::Address() const { return http->Address() + WireFormat::folder; }

GameServerDouble::Reply GameServerDouble::Respond(const Request& request) {
  std::unique_lock lock(mutex);
  requests.push_back(request);
  newCalls.push_back(request.call);
  // Copied under the lock, so that SetAnswer can replace the member while this call still runs the
  // old function.
  const Answer currentAnswer = answer;
  lock.unlock();  // the answer may take long, and the test goes on meanwhile
  return currentAnswer(request);
}

// ---- calls

engine::Value GameServerDouble::Sent(const std::string& call) {
  std::lock_guard lock(mutex);
  engine::Value parameters;
  // Doesn't stop at the first match, so that the last call of this name wins. Without a match the
  // value stays None.
  for (const Request& request : requests)
    if (request.call == call) parameters = request.parameters;
  return parameters;
}

std::string GameServerDouble::TakeCalls() {
  std::lock_guard lock(mutex);
  std::string names;
  for (const std::string& call : newCalls) names += (names.empty() ? "" : " ") + call;
  newCalls.clear();
  return names;
}

bool GameServerDouble::HasReceived(const std::string& call) {
  std::lock_guard lock(mutex);
  return std::ranges::count(newCalls, call) > 0;
}

// ---- answers in the format that WireFormat describes

GameServerDouble::Reply GameServerDouble::Ok(const Request& request, engine::Value::Map payload, const std::string& newSession) {
  // A new session takes effect at once: its id already seals this payload, and is sent unsealed
  // next to it under "s".
  const std::string& session = newSession.empty() ? request.session : newSession;
  engine::Value reply = engine::Value::Map{{"p", WireFormat::Seal(payload, session)}};
  if (!newSession.empty()) reply.Set("s", engine::Value::Map{{"s", newSession}});
  return {engine::WriteJson(reply)};
}

GameServerDouble::Reply GameServerDouble::Error(int code, const engine::Value& extra) {
  engine::Value reply = engine::Value::Map{{"error", code}, {"message", "the test refuses this call"}};
  if (!extra.IsNone()) reply.Set("result", engine::Value::Map{{"extra", extra}});
  return {engine::WriteJson(reply)};
}
