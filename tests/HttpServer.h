#pragma once
#include <thread>
// OpenSSL, which it includes, has a type called as our namespace.
#define UI OpenSslUI
#include <httplib.h>
#undef UI

// A server of a test's own, at a free port of this machine. It knows its answers before it starts, and ends with the test:
// what they use stands before it.
class HttpServer : public httplib::Server {
 public:
  void Start() {
    set_keep_alive_max_count(1);  // or its end waits for clients
    port = bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { listen_after_bind(); });
    while (!is_running()) std::this_thread::yield();  // or stopping it at once would be missed
  }
  ~HttpServer() override {
    if (thread.joinable()) {
      stop();
      thread.join();
    }
  }
  int Port() const { return port; }
  std::string Address() const { return "http://127.0.0.1:" + std::to_string(port); }

 private:
  int port = 0;
  std::thread thread;
};
