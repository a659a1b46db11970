#pragma once
#include <atomic>
#include "game/profile/server/WireFormat.h"
#include "server/GameServer.h"
#include "tests/HttpServer.h"

// A connection to a game server on which some answers are lost or damaged: the server has processed the call, but the game
// doesn't know.
class UnreliableConnection {
 public:
  using Harm = std::function<void(const httplib::Request& asked, const std::string& answer, httplib::Response& reply)>;

  UnreliableConnection(const std::string& folder, int percentHarmed, Harm harm = &Lose) {
    server.Start(0, folder);
    const std::string host = "http://127.0.0.1:" + std::to_string(server.Port());
    line.Put("/.*", [this, host, percentHarmed, harm](const httplib::Request& asked, httplib::Response& reply) {
      const auto answer = httplib::Client(host).Put(asked.path,
          {{WireFormat::sessionHeader, asked.get_header_value(WireFormat::sessionHeader)}}, asked.body, WireFormat::contentType);
      const std::string body = answer ? answer->body : "";
      if (int(dice++ * 2654435761u >> 8) % 100 >= percentHarmed) return reply.set_content(body, WireFormat::contentType);
      ++harmed;
      harm(asked, body, reply);
    });
    line.Get("/.*", [host](const httplib::Request& asked, httplib::Response& reply) {
      const auto answer = httplib::Client(host).Get(asked.path);
      reply.status = answer ? answer->status : 500;
      if (answer) reply.set_content(answer->body, "application/octet-stream");
    });
    line.Start();
  }
  std::string Address() const { return line.Address() + WireFormat::folder; }
  int Port() const { return line.Port(); }
  int Harmed() const { return harmed; }

 private:
  static void Lose(const httplib::Request&, const std::string& answer, httplib::Response& reply) {
    reply.set_content_provider(
        answer.size() + 1, WireFormat::contentType, [](size_t, size_t, httplib::DataSink&) { return false; });
  }

  server::GameServer server;
  std::atomic<uint32_t> dice = 1;  // raised by each call
  std::atomic<int> harmed = 0;
  HttpServer line;
};
