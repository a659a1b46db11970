#include "tests/profile/GameServerDouble.h"
#include <algorithm>
#include "tests/HttpServer.h"

GameServerDouble::GameServerDouble() : http(new HttpServer) {
  const std::string folder = WireFormat::folder + std::string("v") + std::to_string(WireFormat::version);
  http->Put(folder + "/(.*)", [this](const httplib::Request& request, httplib::Response& response) {
    const std::string session = request.get_header_value(WireFormat::sessionHeader);
    const Request received{.call = request.matches[1],
        .session = session,
        .body = request.body,
        .parameters = WireFormat::Open(request.body, session)};
    Record(received);
    const Answer respond = CurrentAnswer();
    const Reply reply = respond(received);
    response.status = reply.status;
    response.set_content(reply.body, WireFormat::contentType);
  });
  http->Start();
}
GameServerDouble::~GameServerDouble() = default;
std::string GameServerDouble::Address() const { return http->Address() + WireFormat::folder; }

engine::Value GameServerDouble::Sent(const std::string& call) {
  std::lock_guard lock(mutex);
  engine::Value last;
  for (const Request& request : requests)
    if (request.call == call) last = request.parameters;
  return last;
}

std::string GameServerDouble::TakeCalls() {
  std::lock_guard lock(mutex);
  std::string names;
  for (; forgottenCount < requests.size(); ++forgottenCount) names += (names.empty() ? "" : " ") + requests[forgottenCount].call;
  return names;
}

bool GameServerDouble::HasReceived(const std::string& call) {
  std::lock_guard lock(mutex);
  return std::any_of(
      requests.begin() + long(forgottenCount), requests.end(), [&](const Request& request) { return request.call == call; });
}

GameServerDouble::Reply GameServerDouble::Ok(const Request& request, engine::Value::Map payload, const std::string& newSession) {
  engine::Value reply = engine::Value::Map{{"p", WireFormat::Seal(payload, newSession.empty() ? request.session : newSession)}};
  if (!newSession.empty()) reply.Set("s", engine::Value::Map{{"s", newSession}});
  return {engine::WriteJson(reply)};
}

GameServerDouble::Reply GameServerDouble::Error(int code, const engine::Value& extra) {
  engine::Value reply = engine::Value::Map{{"error", code}, {"message", "the test refuses this call"}};
  if (!extra.IsNone()) reply.Set("result", engine::Value::Map{{"extra", extra}});
  return {engine::WriteJson(reply)};
}
