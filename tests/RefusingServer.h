#pragma once
#include <atomic>
#include <string>
#include "tests/HttpServer.h"

// A server that can be reached, but answers each call with an error.
class RefusingServer : public HttpServer {
 public:
  static constexpr int errorCode = 700;  // a code that the game doesn't know

  RefusingServer() {
    Put("/.*", [this](const httplib::Request&, httplib::Response& reply) {
      ++callCount;
      reply.set_content(R"({"error": )" + std::to_string(errorCode) + R"(, "message": "why"})", "text/plain");
    });
    Start();
  }
  ~RefusingServer() override { Stop(); }  // stops the server before callCount is destroyed
  int CallCount() const { return callCount; }

 private:
  std::atomic<int> callCount = 0;
};
