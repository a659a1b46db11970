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
  // Drops requests that haven't arrived completely. Call it after stop().
  void CloseAll();

 private:
  bool process_and_close_socket(socket_t socket) override;  // called by the library for each connection, on the connection's thread
  bool Handle(ClientConnection& connection, const std::string& caller);  // true if a response was sent

  // ---- counting connections
  void AddSocket(socket_t socket);    // also updates isOverloaded
  void CloseSocket(socket_t socket);  // also updates isOverloaded
  // Counts a connection, and returns false if the caller has too many. RemoveConnection has to follow in both cases.
  bool AddConnection(const std::string& caller);
  void RemoveConnection(const std::string& caller);

  std::mutex mutex;
  std::set<socket_t> openSockets;
  std::atomic<bool> isOverloaded = false;          // there are so many connections that shorter timeouts apply
  std::map<std::string, int> connectionsByCaller;  // without those from this machine
  bool isClosing = false;                          // CloseAll was called, so new connections are closed at once
};

}  // namespace server
