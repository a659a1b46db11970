#pragma once
#include <httplib.h>
#include <mutex>
#include <set>

namespace server {

// The HTTP server's connections: one request each, on a thread of its own. Whoever stops half-way keeps nobody else waiting, and
// not the server's end either.
class Connections : public httplib::Server {
 public:
  Connections();
  void CloseAll();  // after stop(): what hasn't come by then is not waited for

 private:
  bool process_and_close_socket(socket_t socket) override;
  std::mutex mutex;
  std::set<socket_t> open;
  bool isClosing = false;
};

}  // namespace server
