#include "server/ThrottledHttpServer.h"
#include <arpa/inet.h>
#include <fcntl.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <thread>

namespace server {
namespace {

using Clock = std::chrono::steady_clock;
constexpr size_t maxConnections = 2048;    // connections at once; further ones wait
constexpr size_t overloadThreshold = 448;  // above this number of connections, shorter timeouts apply
// Connections that one caller from another machine may have at once. Further ones are refused.
constexpr int maxPerCaller = 24, maxPerCallerWhenOverloaded = 4;
// Generous, since the game sends between its frames, which can be long on a slow machine.
constexpr std::chrono::seconds headerTimeout(20), bodyTimeout(60), responseTimeout(60);
// Replaces each of these timeouts while there are many connections. A call from the other side of the world needs a third of it.
constexpr std::chrono::seconds overloadTimeout(1);
constexpr size_t maxHeaderSize = 64 << 10;  // bytes

// Returns the caller's id: an IPv4 address, or the first 56 bits of an IPv6 address, which a household shares; "" for this machine,
// "?" if unknown.
std::string CallerId(const std::string& address) {
  in6_addr ip;
  char text[INET6_ADDRSTRLEN] = "";
  if (::inet_pton(AF_INET6, address.c_str(), &ip) != 1 && ::inet_pton(AF_INET6, ("::ffff:" + address).c_str(), &ip) != 1)
    return "?";
  if (IN6_IS_ADDR_LOOPBACK(&ip)) return "";
  if (IN6_IS_ADDR_V4MAPPED(&ip)) return ip.s6_addr[12] == 127 ? "" : ::inet_ntop(AF_INET, ip.s6_addr + 12, text, sizeof text);
  std::fill(ip.s6_addr + 7, ip.s6_addr + 16, uint8_t(0));
  return ::inet_ntop(AF_INET6, &ip, text, sizeof text);
}
std::string CallerOf(socket_t socket) {
  sockaddr_storage peer = {};
  socklen_t size = sizeof peer;
  if (::getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size)) return "?";
  char text[INET6_ADDRSTRLEN] = "";
  if (peer.ss_family == AF_INET6) ::inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6&>(peer).sin6_addr, text, sizeof text);
  else ::inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in&>(peer).sin_addr, text, sizeof text);
  return CallerId(text);
}
// Returns the caller on whose behalf a proxy on this machine calls; "" without a proxy. Proxies append the address that they see to
// the header, whose earlier part may be forged, or add another header line.
std::string CallerBehindProxy(const httplib::Request& request) {
  constexpr const char* header = "X-Forwarded-For";
  if (request.get_header_value_count(header) > 1) return "?";
  const std::string addresses = request.get_header_value(header);
  return addresses.empty() ? "" : CallerId(addresses.substr(addresses.find_last_of(", ") + 1));
}

// A client's connection, encrypted or not, with limits for the size of a request and for the time that each phase may take: header,
// body and response.
class Connection : public httplib::Stream {
 public:
  Connection(socket_t fd, const std::string& caller, const std::atomic<bool>& isOverloaded)
      : fd(fd), caller(caller), isOverloaded(isOverloaded) {}
  void OnHeaderReceived(const std::string& path) {
    phaseStart = Clock::now();
    deadline = phaseStart + bodyTimeout;
    remainingBytes += path.ends_with("/raceSaveGhost") ? ThrottledHttpServer::maxRecordingSize : ThrottledHttpServer::maxCallSize;
  }

  bool AcceptEncryption(const Encryption& encryption) {
    constexpr char handshake = 22;  // first byte of TLS connections; no HTTP request begins with it
    char firstByte = 0;
    if (!WaitFor(POLLIN) || ::recv(fd, &firstByte, 1, MSG_PEEK) != 1) return false;
    if (firstByte != handshake) return true;
    ::fcntl(fd, F_SETFL, O_NONBLOCK);
    tls = encryption.NewConnection(fd);
    return tls && RetryUntilDone([this] { return SSL_accept(tls.get()); }) > 0;
  }
  void ShutDownEncryption() {
    if (tls) SSL_shutdown(tls.get());
  }
  bool IsEncrypted() const { return bool(tls); }

  bool is_readable() const override { return (tls && SSL_pending(tls.get())) || WaitFor(POLLIN); }
  bool is_writable() const { return WaitFor(POLLOUT); }  // used by the library up to version 0.19
  bool wait_readable() const { return is_readable(); }   // used from version 0.20 on
  bool wait_writable() const { return WaitFor(POLLOUT); }
  time_t duration() const { return 0; }
  ssize_t read(char* to, size_t size) override {  // the library reads the header byte by byte
    if (readPosition == bufferedSize) {
      if (!remainingBytes || !is_readable()) return -1;
      const size_t limit = std::min(remainingBytes, sizeof buffer);
      const ssize_t received =
          tls ? RetryUntilDone([&] { return SSL_read(tls.get(), buffer, int(limit)); }) : ::recv(fd, buffer, limit, 0);
      if (received <= 0) return received;
      readPosition = 0;
      bufferedSize = size_t(received);
      remainingBytes -= bufferedSize;
    }
    size = std::min(size, bufferedSize - readPosition);
    std::copy_n(buffer + readPosition, size, to);
    readPosition += size;
    return ssize_t(size);
  }
  ssize_t write(const char* bytes, size_t size) override {
    if (!isResponding) {
      isResponding = true;
      phaseStart = Clock::now();
      deadline = phaseStart + responseTimeout;
    }
    if (tls) return RetryUntilDone([&] { return SSL_write(tls.get(), bytes, int(std::min<size_t>(size, INT_MAX))); });
    while (is_writable()) {
      const ssize_t sent = ::send(fd, bytes, size, MSG_NOSIGNAL | MSG_DONTWAIT);
      if (sent >= 0 || errno != EAGAIN) return sent;
      std::this_thread::sleep_for(std::chrono::milliseconds(10));  // the socket is writable, but the system is short of memory
    }
    return -1;
  }
  void get_remote_ip_and_port(std::string& ip, int&) const override { ip = caller; }
  void get_local_ip_and_port(std::string&, int&) const override {}
  socket_t socket() const override { return fd; }

 private:
  bool WaitFor(short event) const {
    constexpr std::chrono::milliseconds checkInterval(200);  // between checks of isOverloaded
    for (;;) {
      const auto end = isOverloaded ? std::min(deadline, phaseStart + overloadTimeout) : deadline;
      const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now());
      if (time.count() <= 0) return false;
      pollfd waiting{fd, event, 0};
      if (const int found = ::poll(&waiting, 1, int(std::min(time, checkInterval).count())))
        return found > 0 && waiting.revents & (event | POLLHUP);
    }
  }
  template <class Operation> int RetryUntilDone(Operation operation) {  // retries until done, since the socket doesn't block
    for (;;) {
      ERR_clear_error();
      const int result = operation();
      if (result > 0) return result;
      const int error = SSL_get_error(tls.get(), result);
      if (error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE) return -1;
      if (!WaitFor(error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT)) return -1;
    }
  }
  const socket_t fd;
  const std::string caller;
  const std::atomic<bool>& isOverloaded;
  std::unique_ptr<SSL, void (*)(SSL*)> tls{nullptr, nullptr};
  Clock::time_point phaseStart = Clock::now();
  Clock::time_point deadline = phaseStart + headerTimeout;
  bool isResponding = false;
  size_t remainingBytes = maxHeaderSize;  // that may still arrive
  char buffer[4096];
  size_t readPosition = 0;
  size_t bufferedSize = 0;
};

// A pool with as many threads as there have been connections at once.
class ThreadPool : public httplib::TaskQueue {
 public:
  using EnqueueResult = decltype(std::declval<httplib::TaskQueue>().enqueue({}));  // void up to version 0.14 of the library
  EnqueueResult enqueue(std::function<void()> task) override {
    std::lock_guard lock(mutex);
    queue.push_back(std::move(task));
    try {
      if (queue.size() > idleThreads && threads.size() < maxConnections) threads.emplace_back([this] { RunTasks(); });
    } catch (const std::system_error&) {}  // the system allows no more threads; the existing ones handle the request later
    hasChanged.notify_one();
    return EnqueueResult(true);
  }
  void shutdown() override {
    {
      std::lock_guard lock(mutex);
      isStopping = true;
    }
    hasChanged.notify_all();
    for (auto& thread : threads) thread.join();
  }

 private:
  void RunTasks() {
    for (std::unique_lock lock(mutex);;) {
      ++idleThreads;
      hasChanged.wait(lock, [this] { return isStopping || !queue.empty(); });
      --idleThreads;
      if (queue.empty()) return;
      const std::function<void()> task = std::move(queue.front());
      queue.pop_front();
      lock.unlock();
      task();
      lock.lock();
    }
  }
  std::mutex mutex;
  std::condition_variable hasChanged;
  std::deque<std::function<void()>> queue;
  std::vector<std::thread> threads;
  size_t idleThreads = 0;
  bool isStopping = false;
};

}  // namespace

ThrottledHttpServer::ThrottledHttpServer() {
  new_task_queue = [] { return new ThreadPool; };
  set_payload_max_length(maxRecordingSize);
}

bool ThrottledHttpServer::process_and_close_socket(socket_t socket) {
  const std::string caller = CallerOf(socket);
  {
    std::lock_guard lock(mutex);
    openSockets.insert(socket);
    isOverloaded = openSockets.size() > overloadThreshold;
    if (isClosing) ::shutdown(socket, SHUT_RD);
  }
  const bool isAccepted = AddConnection(caller);
  std::string proxiedCaller;
  Connection connection(socket, caller, isOverloaded);
  bool isClosed = false;
  auto prepare = [&](httplib::Request& request) {
    connection.OnHeaderReceived(request.path);
    if (caller.empty()) {
      proxiedCaller = CallerBehindProxy(request);
      request.remote_addr = proxiedCaller;
    }
    if (!AddConnection(proxiedCaller)) request.path.clear();  // results in status 404
    if (connection.IsEncrypted()) request.set_header("X-Forwarded-Proto", "https");
    request.ranges.clear();  // the game downloads whole files; a request could ask for the same range many times over
    const bool acceptsGzip = request.get_header_value("Accept-Encoding").find("gzip") != std::string::npos;
    request.headers.erase("Accept-Encoding");  // Brotli would take a tenth of a second to compress a player's data
    if (acceptsGzip) request.set_header("Accept-Encoding", "gzip");
  };
  auto process = [&](auto& server) {
    if constexpr (requires { server.process_request(connection, true, isClosed, prepare); })
      return server.process_request(connection, /*close_connection=*/true, isClosed, prepare);
    // These versions take the addresses as parameters.
    else return server.process_request(connection, caller, 0, "", 0, /*close_connection=*/true, isClosed, prepare);
  };
  const bool hasResponded = isAccepted && (!encryption || connection.AcceptEncryption(*encryption)) && process(*this);
  connection.ShutDownEncryption();
  RemoveConnection(proxiedCaller);
  RemoveConnection(caller);
  std::lock_guard lock(mutex);  // the socket's number can be reused as soon as it is closed
  openSockets.erase(socket);
  isOverloaded = openSockets.size() > overloadThreshold;
  ::shutdown(socket, SHUT_RDWR);
  ::close(socket);
  return hasResponded;
}

bool ThrottledHttpServer::AddConnection(const std::string& caller) {
  std::lock_guard lock(mutex);
  if (caller.empty()) return true;
  int& connections = connectionsByCaller[caller];
  ++connections;
  return connections <= (isOverloaded ? maxPerCallerWhenOverloaded : maxPerCaller);
}
void ThrottledHttpServer::RemoveConnection(const std::string& caller) {
  std::lock_guard lock(mutex);
  if (caller.empty()) return;
  int& connections = connectionsByCaller[caller];
  --connections;
  if (connections == 0) connectionsByCaller.erase(caller);
}

void ThrottledHttpServer::CloseAll() {
  std::lock_guard lock(mutex);
  isClosing = true;
  for (const socket_t socket : openSockets) ::shutdown(socket, SHUT_RD);  // only stops receiving, so that responses are still sent
}

}  // namespace server
