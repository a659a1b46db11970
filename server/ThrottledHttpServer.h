#pragma once
#include <httplib.h>
#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include "server/ClientConnection.h"
#include "server/Encryption.h"

namespace server {

// An HTTP server that handles one request per connection, each on its own thread. Clients that stall, send endlessly or open
// connection after connection delay other clients, and the server's shutdown, by a few moments at most.
class ThrottledHttpServer : public httplib::Server {
 public:
  std::optional<Encryption> encryption;  // encrypts connections of callers that ask for it; empty if encryption isn't available

  ThrottledHttpServer();
  // Drops requests that haven't arrived completely, so that the server ends soon after stop(). Others still get their responses.
  void StopReceiving();

 private:
  bool process_and_close_socket(socket_t socket) override;  // called by the library for each connection, on the connection's thread
  bool HandleRequest(ClientConnection& connection, const std::string& caller);  // true if a response was sent

  // ---- all connections
  void AddSocket(socket_t socket);
  void CloseSocket(socket_t socket);
  void UpdateOverload();

  // ---- connections of each caller. Callers on this machine, "", aren't counted, since they have no limit.
  int AddConnection(const std::string& caller);  // returns the number of the caller's connections, including this one
  void RemoveConnection(const std::string& caller);
  int MaxPerCaller() const;  // connections that one caller may have at once

  std::atomic<bool> isOverloaded = false;  // there are so many connections that stricter limits and shorter timeouts apply
  std::mutex mutex;                        // guards the members below
  std::set<socket_t> openSockets;
  std::map<std::string, int> connectionsByCaller;
  bool hasStoppedReceiving = false;
};

}  // namespace server
