#pragma once
#include <httplib.h>
#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include "server/Encryption.h"

namespace server {

// Handles the HTTP server's connections, with one request each, on threads of their own. Clients that stall, send endlessly or open
// connection after connection delay others, and the server's end, by a few moments at most.
class Connections : public httplib::Server {
 public:
  static constexpr size_t largestRecording = 1 << 20, largestCall = 128 << 10;  // bytes

  Connections();
  void CloseAll();                       // after stop(): drops requests that haven't arrived completely
  std::optional<Encryption> encryption;  // for callers that use it; empty if it isn't available

 private:
  bool process_and_close_socket(socket_t socket) override;
  bool AddConnection(const std::string& caller);  // false if the caller has too many
  void RemoveConnection(const std::string& caller);
  std::mutex mutex;
  std::set<socket_t> open;
  std::atomic<bool> isCrowded = false;
  std::map<std::string, int> callers;  // number of connections by caller, except those from this machine
  bool isClosing = false;
};

}  // namespace server
