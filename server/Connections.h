#pragma once
#include <httplib.h>
#include <map>
#include <mutex>

namespace server {

// The HTTP server's connections: one request each, on a thread of its own. Whoever stops half-way, sends without end or calls from
// one place again and again keeps nobody else waiting, and not the server's end either.
class Connections : public httplib::Server {
 public:
  static constexpr size_t largestRecording = 1 << 20, largestCall = 128 << 10;  // bytes

  Connections();
  void CloseAll();  // after stop(): what hasn't come by then is not waited for

 private:
  bool process_and_close_socket(socket_t socket) override;
  std::mutex mutex;
  std::map<int64_t, socket_t> open;    // in the order in which they came
  int64_t last = 0, cut = 0;           // their numbers; up to that one nobody may send any more
  std::map<std::string, int> callers;  // from other machines, and how many connections each has
  bool isClosing = false;
};

}  // namespace server
