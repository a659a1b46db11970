#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include "game/profile/server/WireFormat.h"
#include "server/GameServer.h"
#include "tests/HttpServer.h"

// A connection to a game server on which answers can be lost or damaged: the server has then processed the call, but the game
// doesn't know.
class UnreliableConnection {
 public:
  // Receives each answer of the server, and fills the response that the game gets. Called by several threads at once.
  using Forward = std::function<void(const httplib::Request& request, const std::string& answer, httplib::Response& response)>;

  // folder: for the server's data
  UnreliableConnection(const std::string& folder, const Forward& forward) {
    server.Start(0, folder);
    const std::string host = "http://127.0.0.1:" + std::to_string(server.Port());
    proxy.Put("/.*", [host, forward](const httplib::Request& request, httplib::Response& response) {
      const httplib::Headers session{{WireFormat::sessionHeader, request.get_header_value(WireFormat::sessionHeader)}};
      const auto answer = httplib::Client(host).Put(request.path, session, request.body, WireFormat::contentType);
      if (answer) forward(request, answer->body, response);
      else response.status = 500;
    });
    // Files, such as recordings of races, always arrive undamaged.
    proxy.Get("/.*", [host](const httplib::Request& request, httplib::Response& response) {
      const auto answer = httplib::Client(host).Get(request.path);
      response.status = answer ? answer->status : 500;
      if (answer) response.set_content(answer->body, "application/octet-stream");
    });
    proxy.Start();
  }

  std::string Address() const { return proxy.Address() + WireFormat::folder; }
  int Port() const { return proxy.Port(); }

  // ---- for Forward

  // Announces the answer, but sends nothing, so that the connection breaks. The additional byte makes this work for empty answers.
  static void LoseAnswer(const std::string& answer, httplib::Response& response) {
    response.set_content_provider(
        answer.size() + 1, WireFormat::contentType, [](size_t, size_t, httplib::DataSink&) { return false; });
  }

  // Selects this percentage of all calls, which are counted from 1. The selection seems random, but is the same in each run.
  static bool IsSelected(uint32_t callNumber, int percentage) {
    constexpr uint32_t multiplier = 2654435761;  // the factor in Knuth's multiplicative hash
    const uint32_t hash = callNumber * multiplier >> 8;
    return int(hash % 100) < percentage;
  }

 private:
  server::GameServer server;
  HttpServer proxy;  // destroyed first, since its threads use the server
};
