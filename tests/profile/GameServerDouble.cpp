#include "tests/profile/GameServerDouble.h"
#include "tests/HttpServer.h"

struct GameServerDouble::Http {
  httplib::Server server;
  int port = 0;
  std::thread thread;
};

GameServerDouble::GameServerDouble() : http(new Http) {
  http->server.Put("/call/v6/(.*)", [this](const httplib::Request& request, httplib::Response& response) {
    Asked asked{request.matches[1], request.get_header_value(WireFormat::sessionHeader), request.body, nullptr};
    asked.parameters = WireFormat::Open(request.body, asked.session);
    const Reply reply = Remember(asked)(asked);
    response.status = reply.status;
    response.set_content(reply.body, WireFormat::contentType);
  });
  http->server.set_keep_alive_max_count(1);            // or its end waits for clients
  http->port = http->server.bind_to_any_port("127.0.0.1");
  http->thread = std::thread([this] { http->server.listen_after_bind(); });
  while (!http->server.is_running()) std::this_thread::yield();        // or stopping it at once would be missed
}
GameServerDouble::~GameServerDouble() { http->server.stop(), http->thread.join(); }
std::string GameServerDouble::Address() const { return "http://127.0.0.1:" + std::to_string(http->port) + WireFormat::folder; }

std::string GameServerDouble::Calls() {
  std::lock_guard lock(mutex);
  std::string names;
  while (told < asked.size()) names += (names.empty() ? "" : " ") + asked[told++].call;
  return names;
}

GameServerDouble::Reply GameServerDouble::Ok(const Asked& asked, engine::Value::Map payload, const std::string& newSession) {
  engine::Value reply = engine::Value::Map{{"p", WireFormat::Seal(payload, newSession.empty() ? asked.session : newSession)}};
  if (!newSession.empty()) reply.Set("s", engine::Value::Map{{"s", newSession}});
  return {engine::WriteJson(reply)};
}
