#include "server/ThrottledHttpServer.h"
#include <condition_variable>
#include <deque>
#include <thread>
#include "server/CallerId.h"

namespace server {
namespace {

// A pool with as many threads as there have been connections at once, up to a maximum. Further connections wait.
class ThreadPool : public httplib::TaskQueue {
 public:
  static constexpr size_t maxThreads = 2048;

  // The return type of enqueue: void in older versions of the library; bool in newer versions, true if the task was accepted.
  using EnqueueResult = decltype(std::declval<httplib::TaskQueue>().enqueue({}));

  EnqueueResult enqueue(std::function<void()> task) override {
    std::lock_guard lock(mutex);
    queue.push_back(std::move(task));
    if (queue.size() > idleThreads && threads.size() < maxThreads) AddThread();
    wakeThreads.notify_one();
    return EnqueueResult(true);
  }

  void shutdown() override {
    {
      std::lock_guard lock(mutex);
      isStopping = true;
    }
    wakeThreads.notify_all();
    for (auto& thread : threads) thread.join();
  }

 private:
  void AddThread() {
    try {
      threads.emplace_back([this] { RunTasks(); });
    } catch (const std::system_error&) {}  // the system allows no more threads; the existing ones run the task later
  }

  void RunTasks() {
    std::unique_lock lock(mutex);
    for (;;) {
      ++idleThreads;
      wakeThreads.wait(lock, [this] { return isStopping || !queue.empty(); });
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
  std::condition_variable wakeThreads;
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
  bool isAccepted = AddConnection(caller) <= MaxPerCaller();
  ClientConnection connection(socket, caller, isOverloaded);
  if (isAccepted && encryption) isAccepted = connection.AcceptEncryption(*encryption);
  const bool hasResponded = isAccepted && HandleRequest(connection, caller);
  connection.ShutDownEncryption();
  RemoveConnection(caller);
  CloseSocket(socket);
  return hasResponded;
}

bool ThrottledHttpServer::HandleRequest(ClientConnection& connection, const std::string& caller) {
  std::string proxiedCaller;  // "" without a proxy
  const auto onHeaderReceived = [&](httplib::Request& request) {
    connection.OnHeaderReceived(request.path);
    // Connections of a proxy come from this machine. Only the header says who the actual caller is.
    const bool canBeProxy = caller.empty();
    if (canBeProxy) {
      proxiedCaller = CallerBehindProxy(request);
      request.remote_addr = proxiedCaller;
      if (AddConnection(proxiedCaller) > MaxPerCaller()) Refuse(request);
    }
    if (connection.IsEncrypted()) request.set_header("X-Forwarded-Proto", "https");
    RemoveCostlyOptions(request);
  };

  // Reads the request and sends the response. Some versions of the library take the addresses as parameters, others get them from
  // the connection. The type of `server` is a template parameter, since only templates can leave out calls that don't compile.
  const auto process = [&](auto& server) {
    constexpr bool closeConnection = true;
    bool isClosed = false;  // set by the library
    if constexpr (requires { server.process_request(connection, closeConnection, isClosed, onHeaderReceived); })
      return server.process_request(connection, closeConnection, isClosed, onHeaderReceived);
    else return server.process_request(connection, caller, 0, "", 0, closeConnection, isClosed, onHeaderReceived);
  };
  const bool hasResponded = process(*this);
  RemoveConnection(proxiedCaller);
  return hasResponded;
}

void ThrottledHttpServer::StopReceiving() {
  std::lock_guard lock(mutex);
  hasStoppedReceiving = true;
  for (const socket_t socket : openSockets) ::shutdown(socket, SHUT_RD);
}

// ---- all connections

void ThrottledHttpServer::AddSocket(socket_t socket) {
  std::lock_guard lock(mutex);
  openSockets.insert(socket);
  UpdateOverload();
  if (hasStoppedReceiving) ::shutdown(socket, SHUT_RD);
}

void ThrottledHttpServer::CloseSocket(socket_t socket) {
  std::lock_guard lock(mutex);  // the socket's number can be reused as soon as it is closed
  openSockets.erase(socket);
  UpdateOverload();
  ::shutdown(socket, SHUT_RDWR);
  ::close(socket);
}

void ThrottledHttpServer::UpdateOverload() {
  constexpr size_t threshold = 448;  // connections
  isOverloaded = openSockets.size() > threshold;
}

// ---- connections of each caller

int ThrottledHttpServer::AddConnection(const std::string& caller) {
  if (caller.empty()) return 0;
  std::lock_guard lock(mutex);
  return ++connectionsByCaller[caller];
}

void ThrottledHttpServer::RemoveConnection(const std::string& caller) {
  if (caller.empty()) return;
  std::lock_guard lock(mutex);
  int& connections = connectionsByCaller[caller];
  --connections;
  if (connections == 0) connectionsByCaller.erase(caller);
}

int ThrottledHttpServer::MaxPerCaller() const { return isOverloaded ? 4 : 24; }

}  // namespace server
