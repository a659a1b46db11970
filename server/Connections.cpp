#include "server/Connections.h"
#include <poll.h>

namespace server {
namespace {

constexpr size_t threads = 64;  // most of them wait for the disk
constexpr int headWait = 20, bodyWait = 60;  // s; the game sends between its frames, and on a slow machine one may be long

class Connection : public httplib::Stream {
 public:
  explicit Connection(socket_t at) : at(at) {}
  int wait = headWait;  // s

  bool is_readable() const override { return Waits(POLLIN); }
  bool is_writable() const override { return Waits(POLLOUT); }
  ssize_t read(char* to, size_t size) override {  // the head is read letter by letter
    if (from == filled) {
      if (!is_readable()) return -1;
      const ssize_t more = ::recv(at, buffer, sizeof buffer, 0);
      if (more <= 0) return more;
      from = 0;
      filled = size_t(more);
    }
    size = std::min(size, filled - from);
    std::copy_n(buffer + from, size, to);
    from += size;
    return ssize_t(size);
  }
  ssize_t write(const char* bytes, size_t size) override { return is_writable() ? ::send(at, bytes, size, MSG_NOSIGNAL) : -1; }
  void get_remote_ip_and_port(std::string&, int&) const override {}
  void get_local_ip_and_port(std::string&, int&) const override {}
  socket_t socket() const override { return at; }

 private:
  bool Waits(short event) const {
    pollfd waiting{at, event, 0};
    return ::poll(&waiting, 1, wait * 1000) > 0 && waiting.revents & (event | POLLHUP);
  }
  const socket_t at;
  char buffer[4096];
  size_t from = 0, filled = 0;
};

}  // namespace

Connections::Connections() {
  new_task_queue = [] { return new httplib::ThreadPool(threads); };
}

bool Connections::process_and_close_socket(socket_t socket) {
  {
    std::lock_guard lock(mutex);
    if (!isClosing) open.insert(socket);
    else ::shutdown(socket, SHUT_RD);
  }
  Connection connection(socket);
  bool isClosed = false;
  const bool isAnswered = process_request(connection, true, isClosed, [&](httplib::Request&) { connection.wait = bodyWait; });
  std::lock_guard lock(mutex);  // its number may be another's at once
  open.erase(socket);
  ::shutdown(socket, SHUT_RDWR);
  ::close(socket);
  return isAnswered;
}

void Connections::CloseAll() {
  std::lock_guard lock(mutex);
  isClosing = true;
  for (const socket_t socket : open) ::shutdown(socket, SHUT_RD);  // answers still go out
}

}  // namespace server
