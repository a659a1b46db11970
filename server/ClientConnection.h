#pragma once
#include <httplib.h>
#include <poll.h>
#include <atomic>
#include <chrono>
#include <memory>
#include <string>
#include "server/Encryption.h"

namespace server {

// A client's connection, encrypted or not. The HTTP library reads and writes through it. It ends if the request is too large, or if
// one of three phases takes too long: receiving the header, receiving the body, and sending the response.
class ClientConnection : public httplib::Stream {
 public:
  static constexpr size_t maxRecordingSize = 1 << 20;  // bytes
  static constexpr size_t maxCallSize = 128 << 10;     // bytes, of calls that send no recording

  // isOverloaded: shortens the timeouts of all phases while it is true
  ClientConnection(socket_t fd, const std::string& caller, const std::atomic<bool>& isOverloaded);

  bool AcceptEncryption(const Encryption& encryption);  // encrypts the connection if the client asks for it; false if it fails
  void ShutDownEncryption();
  bool IsEncrypted() const { return bool(tls); }
  void OnHeaderReceived(const std::string& path);  // begins the phase of the body. path: decides how large the body may be

  // ---- called by the library. Functions without "override" only exist in some of its versions.
  bool is_readable() const override;
  bool is_writable() const { return WaitFor(POLLOUT); }
  bool wait_readable() const { return is_readable(); }
  bool wait_writable() const { return WaitFor(POLLOUT); }
  time_t duration() const { return 0; }
  ssize_t read(char* to, size_t size) override;
  ssize_t write(const char* bytes, size_t size) override;
  void get_remote_ip_and_port(std::string& ip, int&) const override { ip = caller; }
  void get_local_ip_and_port(std::string&, int&) const override {}  // isn't needed
  socket_t socket() const override { return fd; }

 private:
  using Clock = std::chrono::steady_clock;

  void OnResponseStarted();
  void StartPhase(std::chrono::seconds timeout);
  bool WaitFor(short event) const;                                      // POLLIN or POLLOUT; false if the phase has taken too long
  template <class Operation> int RepeatUntilDone(Operation operation);  // an operation of the encryption; -1 if it fails
  ssize_t FillBuffer();

  const socket_t fd;
  const std::string caller;
  const std::atomic<bool>& isOverloaded;
  std::unique_ptr<ssl_st, void (*)(ssl_st*)> tls{nullptr, nullptr};

  Clock::time_point phaseStart;  // start of the current phase, from which shorter timeouts count
  Clock::time_point deadline;    // when the current phase must have ended
  bool isResponding = false;

  // Number of bytes that the client may still send. Begins with the header's limit; the body's limit is added once the header has
  // arrived.
  size_t remainingBytes;
  char buffer[4096];
  size_t readPosition = 0;  // position in the buffer of the next byte to read
  size_t bufferedSize = 0;
};

}  // namespace server
