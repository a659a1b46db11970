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
constexpr size_t most = 2048;    // connections at once; others wait
constexpr size_t crowded = 448;  // then nobody may take long to send or to receive
// Connections that another machine may have at once. Whoever would bring more into a crowd finds no place.
constexpr int mostOfOne = 24, ofOneInACrowd = 4;
// The game sends between its frames, and on a slow machine one may be long.
constexpr std::chrono::seconds forHead(20), forBody(60), forAnswer(60);
constexpr std::chrono::seconds inACrowd(1);  // for head, body and answer; from the other side of the world a call needs a third
constexpr size_t largestHead = 64 << 10;     // bytes

// Who calls: an IPv4 address, or the first 56 bits of an IPv6 one, as a household has; "": this machine; "?": nobody knows.
std::string CallerAt(const std::string& address) {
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
  return CallerAt(text);
}
// Whom a proxy on this machine calls for; "": there is none. It adds what it sees to what anybody may have written, or a line.
std::string CallerThrough(const httplib::Request& request) {
  constexpr const char* header = "X-Forwarded-For";
  if (request.get_header_value_count(header) > 1) return "?";
  const std::string callers = request.get_header_value(header);
  return callers.empty() ? "" : CallerAt(callers.substr(callers.find_last_of(", ") + 1));
}

class Connection : public httplib::Stream {
 public:
  Connection(socket_t at, const std::string& caller, const std::atomic<bool>& isCrowded)
      : at(at), caller(caller), isCrowded(isCrowded) {}
  void HeadIsRead(const std::string& path) {
    since = Clock::now();
    until = since + forBody;
    left += path.ends_with("/raceSaveGhost") ? Connections::largestRecording : Connections::largestCall;
  }

  bool Begin(const Encryption& encryption) {
    constexpr char handshake = 22;  // is the first byte of whoever encrypts, and of no word of HTTP
    char first = 0;
    if (!Waits(POLLIN) || ::recv(at, &first, 1, MSG_PEEK) != 1) return false;
    if (first != handshake) return true;
    ::fcntl(at, F_SETFL, O_NONBLOCK);
    encrypted = encryption.For(at);
    return encrypted && Through([this] { return SSL_accept(encrypted.get()); }) > 0;
  }
  void End() {
    if (encrypted) SSL_shutdown(encrypted.get());
  }
  bool IsEncrypted() const { return bool(encrypted); }

  bool is_readable() const override { return (encrypted && SSL_pending(encrypted.get())) || Waits(POLLIN); }
  bool is_writable() const { return Waits(POLLOUT); }   // up to the library's version 0.19,
  bool wait_readable() const { return is_readable(); }  // and these from 0.20 on
  bool wait_writable() const { return Waits(POLLOUT); }
  time_t duration() const { return 0; }
  ssize_t read(char* to, size_t size) override {  // the head is read letter by letter
    if (from == filled) {
      if (!left || !is_readable()) return -1;
      const size_t most = std::min(left, sizeof buffer);
      const ssize_t more =
          encrypted ? Through([&] { return SSL_read(encrypted.get(), buffer, int(most)); }) : ::recv(at, buffer, most, 0);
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
      since = Clock::now();
      until = since + forAnswer;
    }
    if (encrypted) return Through([&] { return SSL_write(encrypted.get(), bytes, int(std::min<size_t>(size, INT_MAX))); });
    while (is_writable()) {
      const ssize_t sent = ::send(at, bytes, size, MSG_NOSIGNAL | MSG_DONTWAIT);
      if (sent >= 0 || errno != EAGAIN) return sent;
      std::this_thread::sleep_for(std::chrono::milliseconds(10));  // there is room, but the system is short of memory
    }
    return -1;
  }
  void get_remote_ip_and_port(std::string& ip, int&) const override { ip = caller; }
  void get_local_ip_and_port(std::string&, int&) const override {}
  socket_t socket() const override { return at; }

 private:
  bool Waits(short event) const {
    constexpr std::chrono::milliseconds look(200);  // whether there is a crowd by now
    for (;;) {
      const auto end = isCrowded ? std::min(until, since + inACrowd) : until;
      const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now());
      if (time.count() <= 0) return false;
      pollfd waiting{at, event, 0};
      if (const int found = ::poll(&waiting, 1, int(std::min(time, look).count())))
        return found > 0 && waiting.revents & (event | POLLHUP);
    }
  }
  template <class Does> int Through(Does does) {  // again and again, since the library doesn't wait
    for (;;) {
      ERR_clear_error();
      const int done = does();
      if (done > 0) return done;
      const int lacks = SSL_get_error(encrypted.get(), done);
      if (lacks != SSL_ERROR_WANT_READ && lacks != SSL_ERROR_WANT_WRITE) return -1;
      if (!Waits(lacks == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT)) return -1;
    }
  }
  const socket_t at;
  const std::string caller;
  const std::atomic<bool>& isCrowded;
  std::unique_ptr<SSL, void (*)(SSL*)> encrypted{nullptr, nullptr};
  Clock::time_point since = Clock::now(), until = since + forHead;
  bool isAnswering = false;
  size_t left = largestHead;  // that may still come
  char buffer[4096];
  size_t from = 0, filled = 0;
};

// As many threads as there were connections at once.
class Threads : public httplib::TaskQueue {
 public:
  using IsTaken = decltype(std::declval<httplib::TaskQueue>().enqueue({}));  // void up to the library's version 0.14
  IsTaken enqueue(std::function<void()> work) override {
    std::lock_guard lock(mutex);
    queue.push_back(std::move(work));
    try {
      if (queue.size() > idle && all.size() < most) all.emplace_back([this] { Work(); });
    } catch (const std::system_error&) {}  // the system has no more: those that are there come to it later
    hasChanged.notify_one();
    return IsTaken(true);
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
    isCrowded = open.size() > crowded;
    if (isClosing) ::shutdown(socket, SHUT_RD);
  }
  const bool hasPlace = Comes(caller);
  std::string behindProxy;
  Connection connection(socket, caller, isCrowded);
  bool isClosed = false;
  auto prepare = [&](httplib::Request& request) {
    connection.HeadIsRead(request.path);
    if (caller.empty()) request.remote_addr = behindProxy = CallerThrough(request);
    if (!Comes(behindProxy)) request.path.clear();  // nothing is found there
    if (connection.IsEncrypted()) request.set_header("X-Forwarded-Proto", "https");
    request.ranges.clear();  // the game takes files whole, and who asks for the same part again and again would get it each time
    const bool takesGzip = request.get_header_value("Accept-Encoding").find("gzip") != std::string::npos;
    request.headers.erase("Accept-Encoding");  // Brotli would work at a player's data for a tenth of a second
    if (takesGzip) request.set_header("Accept-Encoding", "gzip");
  };
  auto answer = [&](auto& server) {
    if constexpr (requires { server.process_request(connection, true, isClosed, prepare); })
      return server.process_request(connection, true, isClosed, prepare);
    else return server.process_request(connection, caller, 0, "", 0, true, isClosed, prepare);  // it no longer asks the connection
  };
  const bool isAnswered = hasPlace && (!encryption || connection.Begin(*encryption)) && answer(*this);
  connection.End();
  Goes(behindProxy);
  Goes(caller);
  std::lock_guard lock(mutex);  // its number may be another's at once
  open.erase(socket);
  isCrowded = open.size() > crowded;
  ::shutdown(socket, SHUT_RDWR);
  ::close(socket);
  return isAnswered;
}

bool Connections::Comes(const std::string& caller) {
  std::lock_guard lock(mutex);
  return caller.empty() || ++callers[caller] <= (isCrowded ? ofOneInACrowd : mostOfOne);
}
void Connections::Goes(const std::string& caller) {
  std::lock_guard lock(mutex);
  if (!caller.empty() && --callers[caller] == 0) callers.erase(caller);
}

void Connections::CloseAll() {
  std::lock_guard lock(mutex);
  isClosing = true;
  for (const socket_t socket : open) ::shutdown(socket, SHUT_RD);  // answers still go out
}

}  // namespace server
