#include "server/Connections.h"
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
constexpr size_t maxConnections = 2048;  // connections at once; further ones wait
constexpr size_t crowdedAbove = 448;     // above this number of connections, shorter timeouts apply
// Connections that one caller from another machine may have at once. Further ones are refused.
constexpr int maxPerCaller = 24, maxPerCallerWhenCrowded = 4;
// Generous, since the game sends between its frames, which can be long on a slow machine.
constexpr std::chrono::seconds headTimeout(20), bodyTimeout(60), answerTimeout(60);
// Applies to head, body and answer. A call from the other side of the world needs a third of it.
constexpr std::chrono::seconds crowdedTimeout(1);
constexpr size_t largestHead = 64 << 10;  // bytes

// Returns the caller's id: an IPv4 address, or the first 56 bits of an IPv6 address, which a household shares; "" for this machine,
// "?" if unknown.
std::string CallerId(const std::string& address) {
  in6_addr from;
  char text[INET6_ADDRSTRLEN] = "";
  if (::inet_pton(AF_INET6, address.c_str(), &from) != 1 && ::inet_pton(AF_INET6, ("::ffff:" + address).c_str(), &from) != 1)
    return "?";
  if (IN6_IS_ADDR_LOOPBACK(&from)) return "";
  if (IN6_IS_ADDR_V4MAPPED(&from)) return from.s6_addr[12] == 127 ? "" : ::inet_ntop(AF_INET, from.s6_addr + 12, text, sizeof text);
  std::fill(from.s6_addr + 7, from.s6_addr + 16, uint8_t(0));
  return ::inet_ntop(AF_INET6, &from, text, sizeof text);
}
std::string CallerOf(socket_t socket) {
  sockaddr_storage from = {};
  socklen_t size = sizeof from;
  if (::getpeername(socket, reinterpret_cast<sockaddr*>(&from), &size)) return "?";
  char text[INET6_ADDRSTRLEN] = "";
  if (from.ss_family == AF_INET6) ::inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6&>(from).sin6_addr, text, sizeof text);
  else ::inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in&>(from).sin_addr, text, sizeof text);
  return CallerId(text);
}
// Returns the caller on whose behalf a proxy on this machine calls; "" without a proxy. Proxies append the address that they see to
// the header, whose earlier part may be forged, or add another header line.
std::string CallerBehindProxy(const httplib::Request& request) {
  constexpr const char* header = "X-Forwarded-For";
  if (request.get_header_value_count(header) > 1) return "?";
  const std::string callers = request.get_header_value(header);
  return callers.empty() ? "" : CallerId(callers.substr(callers.find_last_of(", ") + 1));
}

class Connection : public httplib::Stream {
 public:
  Connection(socket_t at, const std::string& caller, const std::atomic<bool>& isCrowded)
      : at(at), caller(caller), isCrowded(isCrowded) {}
  void HeadIsRead(const std::string& path) {
    phaseStart = Clock::now();
    deadline = phaseStart + bodyTimeout;
    left += path.ends_with("/raceSaveGhost") ? Connections::largestRecording : Connections::largestCall;
  }

  bool Begin(const Encryption& encryption) {
    constexpr char handshake = 22;  // first byte of TLS connections; no HTTP request begins with it
    char first = 0;
    if (!WaitFor(POLLIN) || ::recv(at, &first, 1, MSG_PEEK) != 1) return false;
    if (first != handshake) return true;
    ::fcntl(at, F_SETFL, O_NONBLOCK);
    encrypted = encryption.For(at);
    return encrypted && Retry([this] { return SSL_accept(encrypted.get()); }) > 0;
  }
  void End() {
    if (encrypted) SSL_shutdown(encrypted.get());
  }
  bool IsEncrypted() const { return bool(encrypted); }

  bool is_readable() const override { return (encrypted && SSL_pending(encrypted.get())) || WaitFor(POLLIN); }
  bool is_writable() const { return WaitFor(POLLOUT); }  // used by the library up to version 0.19
  bool wait_readable() const { return is_readable(); }   // used from version 0.20 on
  bool wait_writable() const { return WaitFor(POLLOUT); }
  time_t duration() const { return 0; }
  ssize_t read(char* to, size_t size) override {  // the library reads the head byte by byte
    if (from == filled) {
      if (!left || !is_readable()) return -1;
      const size_t limit = std::min(left, sizeof buffer);
      const ssize_t more =
          encrypted ? Retry([&] { return SSL_read(encrypted.get(), buffer, int(limit)); }) : ::recv(at, buffer, limit, 0);
      if (more <= 0) return more;
      from = 0;
      filled = size_t(more);
      left -= filled;
    }
    size = std::min(size, filled - from);
    std::copy_n(buffer + from, size, to);
    from += size;
    return ssize_t(size);
  }
  ssize_t write(const char* bytes, size_t size) override {
    if (!std::exchange(isAnswering, true)) {
      phaseStart = Clock::now();
      deadline = phaseStart + answerTimeout;
    }
    if (encrypted) return Retry([&] { return SSL_write(encrypted.get(), bytes, int(std::min<size_t>(size, INT_MAX))); });
    while (is_writable()) {
      const ssize_t sent = ::send(at, bytes, size, MSG_NOSIGNAL | MSG_DONTWAIT);
      if (sent >= 0 || errno != EAGAIN) return sent;
      std::this_thread::sleep_for(std::chrono::milliseconds(10));  // the socket is writable, but the system is short of memory
    }
    return -1;
  }
  void get_remote_ip_and_port(std::string& ip, int&) const override { ip = caller; }
  void get_local_ip_and_port(std::string&, int&) const override {}
  socket_t socket() const override { return at; }

 private:
  bool WaitFor(short event) const {
    constexpr std::chrono::milliseconds checkInterval(200);  // between checks of isCrowded
    for (;;) {
      const auto end = isCrowded ? std::min(deadline, phaseStart + crowdedTimeout) : deadline;
      const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now());
      if (time.count() <= 0) return false;
      pollfd waiting{at, event, 0};
      if (const int found = ::poll(&waiting, 1, int(std::min(time, checkInterval).count())))
        return found > 0 && waiting.revents & (event | POLLHUP);
    }
  }
  template <class Does> int Retry(Does does) {  // retries until done, since the socket doesn't block
    for (;;) {
      ERR_clear_error();
      const int done = does();
      if (done > 0) return done;
      const int error = SSL_get_error(encrypted.get(), done);
      if (error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE) return -1;
      if (!WaitFor(error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT)) return -1;
    }
  }
  const socket_t at;
  const std::string caller;
  const std::atomic<bool>& isCrowded;
  std::unique_ptr<SSL, void (*)(SSL*)> encrypted{nullptr, nullptr};
  Clock::time_point phaseStart = Clock::now(), deadline = phaseStart + headTimeout;
  bool isAnswering = false;
  size_t left = largestHead;  // bytes that may still arrive
  char buffer[4096];
  size_t from = 0, filled = 0;
};

// A pool with as many threads as there have been connections at once.
class Threads : public httplib::TaskQueue {
 public:
  using EnqueueResult = decltype(std::declval<httplib::TaskQueue>().enqueue({}));  // void up to version 0.14 of the library
  EnqueueResult enqueue(std::function<void()> work) override {
    std::lock_guard lock(mutex);
    queue.push_back(std::move(work));
    try {
      if (queue.size() > idle && all.size() < maxConnections) all.emplace_back([this] { Work(); });
    } catch (const std::system_error&) {}  // the system allows no more threads; the existing ones handle the request later
    hasChanged.notify_one();
    return EnqueueResult(true);
  }
  void shutdown() override {
    {
      std::lock_guard lock(mutex);
      isEnding = true;
    }
    hasChanged.notify_all();
    for (auto& thread : all) thread.join();
  }

 private:
  void Work() {
    for (std::unique_lock lock(mutex);;) {
      ++idle;
      hasChanged.wait(lock, [this] { return isEnding || !queue.empty(); });
      --idle;
      if (queue.empty()) return;
      const std::function<void()> work = std::move(queue.front());
      queue.pop_front();
      lock.unlock();
      work();
      lock.lock();
    }
  }
  std::mutex mutex;
  std::condition_variable hasChanged;
  std::deque<std::function<void()>> queue;
  std::vector<std::thread> all;
  size_t idle = 0;
  bool isEnding = false;
};

}  // namespace

Connections::Connections() {
  new_task_queue = [] { return new Threads; };
  set_payload_max_length(largestRecording);
}

bool Connections::process_and_close_socket(socket_t socket) {
  const std::string caller = CallerOf(socket);
  {
    std::lock_guard lock(mutex);
    open.insert(socket);
    isCrowded = open.size() > crowdedAbove;
    if (isClosing) ::shutdown(socket, SHUT_RD);
  }
  const bool hasPlace = AddConnection(caller);
  std::string behindProxy;
  Connection connection(socket, caller, isCrowded);
  bool isClosed = false;
  auto prepare = [&](httplib::Request& request) {
    connection.HeadIsRead(request.path);
    if (caller.empty()) request.remote_addr = behindProxy = CallerBehindProxy(request);
    if (!AddConnection(behindProxy)) request.path.clear();  // results in status 404
    if (connection.IsEncrypted()) request.set_header("X-Forwarded-Proto", "https");
    request.ranges.clear();  // the game downloads whole files; a request could ask for the same range many times over
    const bool takesGzip = request.get_header_value("Accept-Encoding").find("gzip") != std::string::npos;
    request.headers.erase("Accept-Encoding");  // Brotli would take a tenth of a second to compress a player's data
    if (takesGzip) request.set_header("Accept-Encoding", "gzip");
  };
  auto answer = [&](auto& server) {
    if constexpr (requires { server.process_request(connection, true, isClosed, prepare); })
      return server.process_request(connection, true, isClosed, prepare);
    // These versions take the addresses as parameters.
    else return server.process_request(connection, caller, 0, "", 0, true, isClosed, prepare);
  };
  const bool isAnswered = hasPlace && (!encryption || connection.Begin(*encryption)) && answer(*this);
  connection.End();
  RemoveConnection(behindProxy);
  RemoveConnection(caller);
  std::lock_guard lock(mutex);  // the socket's number can be reused as soon as it is closed
  open.erase(socket);
  isCrowded = open.size() > crowdedAbove;
  ::shutdown(socket, SHUT_RDWR);
  ::close(socket);
  return isAnswered;
}

bool Connections::AddConnection(const std::string& caller) {
  std::lock_guard lock(mutex);
  return caller.empty() || ++callers[caller] <= (isCrowded ? maxPerCallerWhenCrowded : maxPerCaller);
}
void Connections::RemoveConnection(const std::string& caller) {
  std::lock_guard lock(mutex);
  if (!caller.empty() && --callers[caller] == 0) callers.erase(caller);
}

void Connections::CloseAll() {
  std::lock_guard lock(mutex);
  isClosing = true;
  for (const socket_t socket : open) ::shutdown(socket, SHUT_RD);  // only stops receiving, so that answers are still sent
}

}  // namespace server
