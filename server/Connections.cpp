#include "server/Connections.h"
#include <arpa/inet.h>
#include <poll.h>
#include <chrono>

namespace server {
namespace {

using Clock = std::chrono::steady_clock;
constexpr size_t threads = 64;  // most of them wait for the disk
constexpr size_t crowded = 48;  // connections; then whoever has been sending for longest is cut off
constexpr int mostOfOne = 24;   // connections that another machine may have at once
// The game sends between its frames, and on a slow machine one may be long.
constexpr std::chrono::seconds forHead(20), forBody(60), forAnswer(60);
constexpr size_t largestHead = 64 << 10;  // bytes

// Who calls: an IPv4 address, or the first half of an IPv6 one, as a household has; "": this machine.
std::string CallerOf(socket_t socket) {
  sockaddr_storage from = {};
  socklen_t size = sizeof from;
  if (::getpeername(socket, reinterpret_cast<sockaddr*>(&from), &size)) return "?";
  in_addr four = reinterpret_cast<const sockaddr_in&>(from).sin_addr;
  char text[INET6_ADDRSTRLEN] = "";
  if (from.ss_family == AF_INET6) {
    in6_addr six = reinterpret_cast<const sockaddr_in6&>(from).sin6_addr;
    if (IN6_IS_ADDR_LOOPBACK(&six)) return "";
    if (!IN6_IS_ADDR_V4MAPPED(&six)) {
      std::fill(six.s6_addr + 8, six.s6_addr + 16, uint8_t(0));
      return ::inet_ntop(AF_INET6, &six, text, sizeof text);
    }
    std::copy(six.s6_addr + 12, six.s6_addr + 16, reinterpret_cast<uint8_t*>(&four));
  }
  if (ntohl(four.s_addr) >> 24 == 127) return "";
  return ::inet_ntop(AF_INET, &four, text, sizeof text);
}

class Connection : public httplib::Stream {
 public:
  Connection(socket_t at, const std::string& caller) : at(at), caller(caller) {}
  void HeadIsRead(const std::string& path) {
    until = Clock::now() + forBody;
    left += path.ends_with("/raceSaveGhost") ? Connections::largestRecording : Connections::largestCall;
  }

  bool is_readable() const override { return Waits(POLLIN); }
  bool is_writable() const override { return Waits(POLLOUT); }
  ssize_t read(char* to, size_t size) override {  // the head is read letter by letter
    if (from == filled) {
      if (!left || !is_readable()) return -1;
      const ssize_t more = ::recv(at, buffer, std::min(left, sizeof buffer), 0);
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
    if (!std::exchange(isAnswering, true)) until = Clock::now() + forAnswer;
    return is_writable() ? ::send(at, bytes, size, MSG_NOSIGNAL) : -1;
  }
  void get_remote_ip_and_port(std::string& ip, int&) const override { ip = caller; }
  void get_local_ip_and_port(std::string&, int&) const override {}
  socket_t socket() const override { return at; }

 private:
  bool Waits(short event) const {
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(until - Clock::now()).count();
    pollfd waiting{at, event, 0};
    return time > 0 && ::poll(&waiting, 1, int(time)) > 0 && waiting.revents & (event | POLLHUP);
  }
  const socket_t at;
  const std::string caller;
  Clock::time_point until = Clock::now() + forHead;
  bool isAnswering = false;
  size_t left = largestHead;  // that may still come
  char buffer[4096];
  size_t from = 0, filled = 0;
};

}  // namespace

Connections::Connections() {
  new_task_queue = [] { return new httplib::ThreadPool(threads); };
  set_payload_max_length(largestRecording);
}

bool Connections::process_and_close_socket(socket_t socket) {
  const std::string caller = CallerOf(socket);
  bool isTooMany = false;
  int64_t number;
  {
    std::lock_guard lock(mutex);
    open[number = ++last] = socket;
    if (isClosing) ::shutdown(socket, SHUT_RD);
    if (const auto oldest = open.upper_bound(cut); open.size() > crowded) {  // its answer still goes out, if there is one
      ::shutdown(oldest->second, SHUT_RD);
      cut = oldest->first;
    }
    isTooMany = !caller.empty() && ++callers[caller] > mostOfOne;
  }
  Connection connection(socket, caller);
  bool isClosed = false;
  const bool isAnswered = !isTooMany && process_request(connection, true, isClosed, [&](httplib::Request& request) {
    connection.HeadIsRead(request.path);
    request.ranges.clear();  // the game takes files whole, and who asks for the same part again and again would get it each time
  });
  std::lock_guard lock(mutex);  // its number may be another's at once
  open.erase(number);
  if (!caller.empty() && --callers[caller] == 0) callers.erase(caller);
  ::shutdown(socket, SHUT_RDWR);
  ::close(socket);
  return isAnswered;
}

void Connections::CloseAll() {
  std::lock_guard lock(mutex);
  isClosing = true;
  for (auto& [number, socket] : open) ::shutdown(socket, SHUT_RD);  // answers still go out
}

}  // namespace server
