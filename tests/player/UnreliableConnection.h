#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include "game/profile/server/WireFormat.h"
#include "server/GameServer.h"
#include "tests/HttpServer.h"

// A connection to a game server on which some answers are lost or damaged: the server has processed the call, but the game
// doesn't know. With a damagedPercentage of 100, `damage` gets every answer and decides what the game receives.
class UnreliableConnection {
 public:
  // Fills the response that the game gets instead of the server's answer.
  using Damage = std::function<void(const httplib::Request& request, const std::string& answer, httplib::Response& response)>;

  UnreliableConnection(const std::string& folder, int damagedPercentage, Damage damage = &DropAnswer) {
    server.Start(0, folder);
    const std::string host = "http://127.0.0.1:" + std::to_string(server.Port());
    proxy.Put("/.*", [this, host, damagedPercentage, damage](const httplib::Request& request, httplib::Response& response) {
      const auto answer = httplib::Client(host).Put(request.path,
          {{WireFormat::sessionHeader, request.get_header_value(WireFormat::sessionHeader)}}, request.body,
          WireFormat::contentType);
      if (!answer) {
        response.status = 500;
        return;
      }
      if (!IsDrawn(callCount++, damagedPercentage)) return response.set_content(answer->body, WireFormat::contentType);
      ++damagedCount;
      damage(request, answer->body, response);
    });
    // Files, such as recordings of races, are never damaged.
    proxy.Get("/.*", [host](const httplib::Request& request, httplib::Response& response) {
      const auto answer = httplib::Client(host).Get(request.path);
      response.status = answer ? answer->status : 500;
      if (answer) response.set_content(answer->body, "application/octet-stream");
    });
    proxy.Start();
  }
  // Returns true for this percentage of all numbers. The selection seems random, but is the same in each run.
  static bool IsDrawn(uint32_t number, int percentage) {
    constexpr uint32_t multiplier = 2654435761;  // the factor in Knuth's multiplicative hash
    return int((number * multiplier >> 8) % 100) < percentage;
  }

  std::string Address() const { return proxy.Address() + WireFormat::folder; }
  int Port() const { return proxy.Port(); }
  int DamagedCount() const { return damagedCount; }

 private:
  // Announces the answer, but sends nothing, so that the connection breaks. The additional byte makes this work for empty answers.
  static void DropAnswer(const httplib::Request&, const std::string& answer, httplib::Response& response) {
    response.set_content_provider(
        answer.size() + 1, WireFormat::contentType, [](size_t, size_t, httplib::DataSink&) { return false; });
  }

  server::GameServer server;
  std::atomic<uint32_t> callCount = 1;  // IsDrawn always draws 0, so the first call would never succeed
  std::atomic<int> damagedCount = 0;
  HttpServer proxy;  // destroyed first, since its threads use the other members
};
