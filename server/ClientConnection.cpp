#include "server/ClientConnection.h"
#include <fcntl.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <thread>

namespace server {

using std::chrono::milliseconds;

// These timeouts are generous, since the game sends between its frames, which can be long on a slow machine.
static constexpr std::chrono::seconds headerTimeout(20), bodyTimeout(60), responseTimeout(60);
// Replaces each of the three timeouts above while there are many connections. A call from the other side of the world needs 0.3 s.
static constexpr std::chrono::seconds overloadTimeout(1);
static constexpr size_t maxHeaderSize = 64 << 10;  // bytes

ClientConnection::ClientConnection(socket_t fd, const std::string& caller, const std::atomic<bool>& isOverloaded)
    : fd(fd), caller(caller), isOverloaded(isOverloaded), remainingBytes(maxHeaderSize) {
  StartPhase(headerTimeout);
}

void ClientConnection::OnHeaderReceived(const std::string& path) {
  StartPhase(bodyTimeout);
  const bool isRecording = path.ends_with("/raceSaveGhost");
  remainingBytes += isRecording ? maxRecordingSize : maxCallSize;  // a part of the body may have arrived with the header
}

void ClientConnection::OnResponseStarted() {
  isResponding = true;
  StartPhase(responseTimeout);
}

// ---- timeouts

void ClientConnection::StartPhase(std::chrono::seconds timeout) {
  phaseStart = Clock::now();
  deadline = phaseStart + timeout;
}

// Returns true if the socket is ready for the event, or if the client has closed it: the next operation then reports that.
bool ClientConnection::WaitFor(short event) const {
  constexpr milliseconds checkInterval(200);  // time between two checks of isOverloaded
  for (;;) {
    const auto end = isOverloaded ? std::min(deadline, phaseStart + overloadTimeout) : deadline;
    const auto remainingTime = std::chrono::duration_cast<milliseconds>(end - Clock::now());
    if (remainingTime.count() <= 0) return false;
    pollfd waiting{fd, event, 0};
    const int result = ::poll(&waiting, 1, int(std::min(remainingTime, checkInterval).count()));
    const bool hasFailed = result < 0;
    const bool isIntervalOver = result == 0;
    if (hasFailed) return false;
    if (!isIntervalOver) return waiting.revents & (event | POLLHUP);
  }
}

// ---- encryption

// Repeats an operation until the data has arrived or been sent, since the socket doesn't block.
template <class Operation> int ClientConnection::RepeatUntilDone(Operation operation) {
  for (;;) {
    ERR_clear_error();
    const int result = operation();
    if (result > 0) return result;
    const int error = SSL_get_error(tls.get(), result);
    if (error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE) return -1;
    if (!WaitFor(error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT)) return -1;
  }
}

bool ClientConnection::AcceptEncryption(const Encryption& encryption) {
  constexpr char handshake = 22;  // first byte of TLS connections; no HTTP request begins with it
  char firstByte = 0;
  if (!WaitFor(POLLIN) || ::recv(fd, &firstByte, 1, MSG_PEEK) != 1) return false;
  if (firstByte != handshake) return true;
  ::fcntl(fd, F_SETFL, O_NONBLOCK);
  tls = encryption.NewConnection(fd);
  return tls && RepeatUntilDone([this] { return SSL_accept(tls.get()); }) > 0;
}

void ClientConnection::ShutDownEncryption() {
  if (tls) SSL_shutdown(tls.get());
}

// ---- reading and writing

bool ClientConnection::is_readable() const {
  const bool hasBufferedBytes = readPosition < bufferedSize;
  const bool hasDecryptedBytes = tls && SSL_pending(tls.get());  // these have left the socket already
  return hasBufferedBytes || hasDecryptedBytes || WaitFor(POLLIN);
}

ssize_t ClientConnection::FillBuffer() {
  if (!remainingBytes || !is_readable()) return -1;
  const size_t limit = std::min(remainingBytes, sizeof buffer);
  const ssize_t received =
      tls ? RepeatUntilDone([&] { return SSL_read(tls.get(), buffer, int(limit)); }) : ::recv(fd, buffer, limit, 0);
  if (received <= 0) return received;
  readPosition = 0;
  bufferedSize = size_t(received);
  remainingBytes -= bufferedSize;
  return received;
}

// Reads from a buffer, since the library asks for the header byte by byte.
ssize_t ClientConnection::read(char* to, size_t size) {
  if (readPosition == bufferedSize)
    if (const ssize_t received = FillBuffer(); received <= 0) return received;
  size = std::min(size, bufferedSize - readPosition);
  std::copy_n(buffer + readPosition, size, to);
  readPosition += size;
  return ssize_t(size);
}

ssize_t ClientConnection::write(const char* bytes, size_t size) {
  if (!isResponding) OnResponseStarted();
  if (tls) return RepeatUntilDone([&] { return SSL_write(tls.get(), bytes, int(std::min<size_t>(size, INT_MAX))); });
  while (is_writable()) {
    const ssize_t sent = ::send(fd, bytes, size, MSG_NOSIGNAL | MSG_DONTWAIT);
    if (sent >= 0 || errno != EAGAIN) return sent;
    std::this_thread::sleep_for(milliseconds(10));  // the socket is writable, but the system is short of memory
  }
  return -1;
}

}  // namespace server
