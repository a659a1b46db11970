#pragma once
#include <string>
#include <thread>
#include "tests/Httplib.h"

// An HTTP server for tests, at a free port of this machine. Set its handlers before Start(). It stops when it is destroyed, so
// declare all objects that the handlers use before it.
class HttpServer : public httplib::Server {
 public:
  void Start() {
    set_keep_alive_max_count(1);  // otherwise Stop would wait until the clients close their idle connections
    port = bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { listen_after_bind(); });
    while (!is_running()) std::this_thread::yield();  // otherwise a stop right after the start has no effect
  }
  void Stop() {
    if (!thread.joinable()) return;
    stop();
    thread.join();
  }
  ~HttpServer() override { Stop(); }
  int Port() const { return port; }
  std::string Address() const { return "http://127.0.0.1:" + std::to_string(port); }

 private:
  int port = 0;
  std::thread thread;
};
