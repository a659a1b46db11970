#include "server/ThrottledHttpServer.h"
#include <condition_variable>
#include <deque>
#include <thread>
#include "server/CallerId.h"

namespace server {
namespace {

constexpr size_t maxConnections = 2048;  // connections at once; further ones wait
// With more connections than this, the server is overloaded. It then closes slow connections sooner, and accepts fewer from each
// caller.
constexpr size_t overloadThreshold = 448;
// Connections that one caller from another machine may have at once. Further ones are refused.
constexpr int maxPerCaller = 24, maxPerCallerWhenOverloaded = 4;

// A pool with as many threads as there have been connections at once.
class ThreadPool : public httplib::TaskQueue {
 public:
  // In older versions of the library, enqueue returns nothing, in newer ones whether the task was accepted.
  using EnqueueResult = decltype(std::declval<httplib::TaskQueue>().enqueue({}));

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
    std::unique_lock lock(mutex);
    for (;;) {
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

// Removes what a request could use to make the server work or send far more than the game needs.
void RemoveCostlyOptions(httplib::Request& request) {
  request.ranges.clear();  // the game downloads whole files; a request could ask for the same range many times over
  const bool acceptsGzip = request.get_header_value("Accept-Encoding").find("gzip") != std::string::npos;
  request.headers.erase("Accept-Encoding");  // Brotli would take a tenth of a second to compress a player's data
  if (acceptsGzip) request.set_header("Accept-Encoding", "gzip");
}

// Makes the library answer with the status 404: there is no such path.
void Refuse(httplib::Request& request) { request.path.clear(); }

}  // namespace

ThrottledHttpServer::ThrottledHttpServer() {
  new_task_queue = [] { return new ThreadPool; };
  set_payload_max_length(ClientConnection::maxRecordingSize);  // recordings are the largest requests
}

bool ThrottledHttpServer::process_and_close_socket(socket_t socket) {
  AddSocket(socket);
  const std::string caller = CallerOf(socket);
  bool isAccepted = AddConnection(caller);
  ClientConnection connection(socket, caller, isOverloaded);
  if (isAccepted && encryption) isAccepted = connection.AcceptEncryption(*encryption);
  const bool hasResponded = isAccepted && Handle(connection, caller);
  connection.ShutDownEncryption();
  RemoveConnection(caller);
  CloseSocket(socket);
  return hasResponded;
}

// Lets the library read the request and send the response. Behind a proxy, all connections come from this machine: the actual
// caller is only known, and counted, once the header has arrived.
bool ThrottledHttpServer::Handle(ClientConnection& connection, const std::string& caller) {
  std::string proxiedCaller;                             // "" without a proxy
  const auto prepare = [&](httplib::Request& request) {  // called when the header has arrived
    connection.OnHeaderReceived(request.path);
    const bool isFromThisMachine = caller.empty();  // perhaps from a proxy
    if (isFromThisMachine) {
      proxiedCaller = CallerBehindProxy(request);
      request.remote_addr = proxiedCaller;
      if (!AddConnection(proxiedCaller)) Refuse(request);
    }
    if (connection.IsEncrypted()) request.set_header("X-Forwarded-Proto", "https");
    RemoveCostlyOptions(request);
  };
  bool isClosed = false;
  // Some versions of the library take the addresses as parameters, others get them from the connection.
  const auto process = [&](auto& server) {
    if constexpr (requires { server.process_request(connection, true, isClosed, prepare); })
      return server.process_request(connection, /*close_connection=*/true, isClosed, prepare);
    else return server.process_request(connection, caller, 0, "", 0, /*close_connection=*/true, isClosed, prepare);
  };
  const bool hasResponded = process(*this);
  RemoveConnection(proxiedCaller);
  return hasResponded;
}

// ---- counting connections

void ThrottledHttpServer::AddSocket(socket_t socket) {
  std::lock_guard lock(mutex);
  openSockets.insert(socket);
  isOverloaded = openSockets.size() > overloadThreshold;
  if (isClosing) ::shutdown(socket, SHUT_RD);
}

void ThrottledHttpServer::CloseSocket(socket_t socket) {
  std::lock_guard lock(mutex);  // the socket's number can be reused as soon as it is closed
  openSockets.erase(socket);
  isOverloaded = openSockets.size() > overloadThreshold;
  ::shutdown(socket, SHUT_RDWR);
  ::close(socket);
}

bool ThrottledHttpServer::AddConnection(const std::string& caller) {
  if (caller.empty()) return true;
  std::lock_guard lock(mutex);
  int& connections = connectionsByCaller[caller];
  ++connections;
  return connections <= (isOverloaded ? maxPerCallerWhenOverloaded : maxPerCaller);
}

void ThrottledHttpServer::RemoveConnection(const std::string& caller) {
  if (caller.empty()) return;
  std::lock_guard lock(mutex);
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
