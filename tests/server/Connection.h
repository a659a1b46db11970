#pragma once
#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>
#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include "server/GameServer.h"

// A connection to a server for requests that no HTTP client would send, such as incomplete ones.
class Connection {
 public:
  enum class Buffers { Normal, Small };  // Small: if the client doesn't read, the server can only send some kilobytes

  explicit Connection(
      const server::GameServer& server, const std::string& address = "127.0.0.1", Buffers buffers = Buffers::Normal) {
    if (buffers == Buffers::Small) {
      constexpr int size = 536;  // bytes, the smallest usual segment
      ::setsockopt(socket, IPPROTO_TCP, TCP_MAXSEG, &size, sizeof size);
      ::setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &size, sizeof size);
    }
    sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(uint16_t(server.Port())), .sin_addr = {}, .sin_zero = {}};
    ::inet_pton(AF_INET, address.c_str(), &to.sin_addr);
    isOpen = ::connect(socket, reinterpret_cast<const sockaddr*>(&to), sizeof to) == 0;
  }
  Connection(const Connection&) = delete;
  ~Connection() { ::close(socket); }

  bool IsOpen() const { return isOpen; }  // false if no server listens at this address

  // Returns false if the server has closed the connection.
  bool Send(std::string_view bytes) { return ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) == ssize_t(bytes.size()); }
  // Waits for this many bytes, and returns them; fewer if the server closes the connection before.
  std::string Receive(size_t count) {
    std::string bytes(count, '\0');
    const ssize_t received = ::recv(socket, bytes.data(), count, MSG_WAITALL);
    bytes.resize(size_t(std::max<ssize_t>(0, received)));
    return bytes;
  }

 private:
  const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
  bool isOpen = false;
};
