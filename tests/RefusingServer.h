#pragma once
#include <atomic>
#include "tests/HttpServer.h"

// A server that is reached, but answers each call with an error.
class RefusingServer : public HttpServer {
 public:
  RefusingServer() {
    Put("/.*", [this](const httplib::Request&, httplib::Response& reply) {
      ++callCount;
      reply.set_content(R"({"error": 700, "message": "why"})", "text/plain");
    });
    Start();
  }
  ~RefusingServer() override { Stop(); }  // while callCount still exists
  int CallCount() const { return callCount; }

 private:
  std::atomic<int> callCount = 0;
};
