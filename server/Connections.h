#pragma once
#include <httplib.h>
#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include "server/Encryption.h"

namespace server {

// The HTTP server's connections: one request each, on a thread of its own. Whoever stops half-way, sends without end or calls from
// one place again and again keeps others waiting for some moments at most, and not the server's end either.
class Connections : public httplib::Server {
 public:
  static constexpr size_t largestRecording = 1 << 20, largestCall = 128 << 10;  // bytes

  Connections();
  void CloseAll();                       // after stop(): what hasn't come by then is not waited for
  std::optional<Encryption> encryption;  // for those who ask for it; none: nobody can

 private:
  bool process_and_close_socket(socket_t socket) override;
  bool Comes(const std::string& caller);  // false: one more than they may have
  void Goes(const std::string& caller);
  std::mutex mutex;
  std::set<socket_t> open;
  std::atomic<bool> isCrowded = false;
  std::map<std::string, int> callers;  // from other machines, and how many connections each has
  bool isClosing = false;
};

}  // namespace server
