// Slow, numerous and endless connections, and callers from other machines.
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/tcp.h>
#include <sys/resource.h>
#include <chrono>
#include <thread>
#include "tests/server/Device.h"

namespace {

// Returns a connected socket; -1 if no server listens there. segmentSize: in bytes; 0 for the default
int Connect(const server::GameServer& server, const char* to, int segmentSize = 0) {
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(uint16_t(server.Port())), .sin_addr = {}, .sin_zero = {}};
  inet_pton(AF_INET, to, &address.sin_addr);
  const int connection = socket(AF_INET, SOCK_STREAM, 0);
  if (segmentSize) {
    setsockopt(connection, IPPROTO_TCP, TCP_MAXSEG, &segmentSize, sizeof segmentSize);
    setsockopt(connection, SOL_SOCKET, SO_RCVBUF, &segmentSize, sizeof segmentSize);
  }
  const bool hasFailed = connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address);
  if (!hasFailed) return connection;
  close(connection);
  return -1;
}

// Returns this machine's address in its network; "" if it has none.
std::string NetworkAddress() {
  std::string found;
  ifaddrs* addresses = nullptr;
  getifaddrs(&addresses);
  for (const ifaddrs* address = addresses; address; address = address->ifa_next)
    if (address->ifa_addr && address->ifa_addr->sa_family == AF_INET && !(address->ifa_flags & IFF_LOOPBACK))
      found = inet_ntoa(reinterpret_cast<const sockaddr_in*>(address->ifa_addr)->sin_addr);
  freeifaddrs(addresses);
  return found;
}

TEST_F(ServerTest, IncompleteRequestsDontBlockOthers) {
  constexpr int connectionsPerRequest = 70;  // more than a server with a fixed number of threads could handle
  device.Begin();
  std::vector<int> connections;
  for (const std::string& request : {std::string(), std::string("PUT /call"),
           "PUT " + Device::PathOf("sessionInit") + " HTTP/1.1\r\nContent-Length: 900\r\n\r\nabc"})
    for (int i = 0; i < connectionsPerRequest; ++i) {
      connections.push_back(Connect(server, "127.0.0.1"));
      ASSERT_EQ(write(connections.back(), request.data(), request.size()), ssize_t(request.size()));
    }
  const auto start = std::chrono::steady_clock::now();
  ExpectUnharmed();
  server.Stop();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
  for (const int connection : connections) close(connection);
}

// An answer that the client doesn't read stays in the buffers until they are full, and then blocks the server's thread. Small
// segments keep the buffers small.
TEST_F(ServerTest, UnreadAnswersDontBlockOthers) {
  rlimit files;  // both ends of the connections are in this process
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
  // The server answers with this file, which is too long for the buffers.
  engine::Files::WriteAllText(engine::Files::DataFolder() + "/economy.txt", std::string(300'000, ' '));
  Restart();
  device.Begin();
  const std::string call = "GET " + Device::PathOf("economy") + " HTTP/1.1\r\n\r\n";
  std::vector<int> connections;
  constexpr int manyConnections = 600;  // more than overloadThreshold in ThrottledHttpServer.cpp
  for (int i = 0; i < manyConnections; ++i) {
    connections.push_back(Connect(server, "127.0.0.1", /*segmentSize=*/536));
    ASSERT_EQ(write(connections.back(), call.data(), call.size()), ssize_t(call.size()));
  }
  ExpectUnharmed();
  for (const int connection : connections) close(connection);
}

// There is a delay between connection and request, during which other clients connect.
TEST_F(ServerTest, ManySlowConnectionsAreAllAnswered) {
  const std::string call = "GET /pictures/none.jpg HTTP/1.1\r\n\r\n";
  constexpr int count = 200;  // each of them waits on a thread of its own
  std::vector<int> connections;
  for (int i = 0; i < count; ++i) connections.push_back(Connect(server, "127.0.0.1"));
  std::this_thread::sleep_for(std::chrono::milliseconds(200));
  for (const int connection : connections)
    EXPECT_EQ(send(connection, call.data(), call.size(), MSG_NOSIGNAL), ssize_t(call.size()));
  int answered = 0;
  for (const int connection : connections) {
    char answer[13] = "";  // the first characters
    answered += recv(connection, answer, 12, MSG_WAITALL) == 12 && std::string(answer) == "HTTP/1.1 404";
    close(connection);
  }
  EXPECT_EQ(answered, count);
}

TEST_F(ServerTest, EndlessRequestsAreCutOff) {
  constexpr size_t pieceSize = 0x10000;  // a body in chunks names the size of each in hexadecimal digits
  const std::string piece = "10000\r\n" + std::string(pieceSize, 'a') + "\r\n";
  const std::string endlessHeader = "GET / HTTP/1.1\r\nX: ";
  const std::string endlessBody = "PUT " + Device::PathOf("sessionInit") + " HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n";
  for (const std::string& start : {endlessHeader, endlessBody}) {
    const int connection = Connect(server, "127.0.0.1");
    size_t sent = 0;
    ssize_t count = send(connection, start.data(), start.size(), 0);
    constexpr size_t endless = 100 << 20, mostAccepted = 20 << 20;  // bytes
    while (count > 0 && sent < endless) {
      sent += size_t(count);
      count = send(connection, piece.data(), piece.size(), MSG_NOSIGNAL);
    }
    EXPECT_LT(sent, mostAccepted) << start;
    close(connection);
  }
}

// A request can ask for several ranges of a file, here for the whole file 2000 times.
TEST_F(ServerTest, RangesDontMultiplyAnAnswer) {
  std::string parts = "bytes=0-";
  for (int i = 0; i < 2000; ++i) parts += ",0-";
  const auto get = [&](const httplib::Headers& how) {
    return httplib::Client("127.0.0.1", server.Port()).Get("/bundles/Android/winter", how)->body.size();
  };
  EXPECT_EQ(get({{"Range", parts}}), get({}));
}

TEST_F(ServerTest, AnswersSeveralConnectionsAtOnce) {
  device.Begin();
  std::vector<std::thread> games;
  for (int i = 0; i < 8; ++i)
    games.emplace_back([&] {
      Device same = device;
      for (int j = 0; j < 5; ++j) same.Give("c_Star", 1);
    });
  for (auto& game : games) game.join();
  EXPECT_EQ(device.AmountOf("c_Star"), 40);
}

// ---- other machines. The tests use another address of this machine as if it were another machine.

constexpr int playersPerDay = 100;  // newPlayers in CallProcessor.h: how many players a caller can create each day
constexpr int attempts = playersPerDay + 10;

TEST_F(ServerTest, OtherMachinesNeedPermission) {
  EXPECT_EQ(Connect(server, "127.0.0.2"), -1);
  server.Start(0, engine::Files::DataFolder(), "0.0.0.0");
  const int permitted = Connect(server, "127.0.0.2");
  EXPECT_NE(permitted, -1);
  close(permitted);
}

// Another machine that is permitted to call.
struct OtherMachine : ServerTest {
  const std::string address = NetworkAddress();

  void SetUp() override {
    if (address.empty()) GTEST_SKIP() << "this machine has no network";
    server.Start(0, engine::Files::DataFolder(), "0.0.0.0");
  }
};

TEST_F(OtherMachine, CantUseAllConnections) {
  device.Begin();
  std::vector<int> connections;
  constexpr int tooMany = 200;  // more than maxPerCaller in ThrottledHttpServer.cpp
  for (int i = 0; i < tooMany; ++i) connections.push_back(Connect(server, address.c_str()));
  ExpectUnharmed();
  for (const int connection : connections) close(connection);
}

TEST_F(OtherMachine, CanCreateALimitedNumberOfPlayers) {
  int players = 0;
  for (int i = 0; i < attempts; ++i) {
    Device stranger(server, "stranger" + std::to_string(i), address);
    stranger.from = "203.0.113." + std::to_string(i);  // ignored, since only a proxy on the server's own machine is trusted
    stranger.Begin();
    if (stranger.error == ErrorCode::SUCCESS) ++players;
  }
  EXPECT_EQ(players, playersPerDay);
  Device otherCaller(server, "friend");
  otherCaller.Begin();
  EXPECT_EQ(otherCaller.error, ErrorCode::SUCCESS) << "others can't join because of this caller";
}

// A proxy calls from this machine, and reports the actual caller. Anything before its entry in the header may be forged.
TEST_F(ServerTest, CallersBehindAProxyCountAsOtherMachines) {
  const struct {
    const char* header;  // header with the caller's address, as the proxy sends it
    const char* other;   // another header for the same caller
    int players;         // how many of the attempts to create a player succeed
  } callers[] = {{"1.1.1.1, 203.0.113.5", "::ffff:203.0.113.5", playersPerDay},  // an IPv4 address in both notations
      {"2001:db8::1", "2001:db8:0:ff::2", playersPerDay},                        // two IPv6 addresses of the same household
      {"", "127.0.0.1", attempts}};  // a caller on this machine, without a proxy, has no limit
  for (auto& [header, other, players] : callers) {
    int created = 0;
    for (int i = 0; i < attempts; ++i) {
      Device stranger(server, header + std::to_string(i));
      stranger.from = i % 2 ? header : other;
      stranger.Begin();
      if (stranger.error == ErrorCode::SUCCESS) ++created;
    }
    EXPECT_EQ(created, players) << header;
  }
}

TEST_F(ServerTest, CallersBehindAProxyCantUseAllConnections) {
  const std::string head = "PUT " + Device::PathOf("x") + " HTTP/1.1\r\nX-Forwarded-For: 203.0.113.5\r\nContent-Length: 5\r\n\r\n";
  constexpr int maxPerCaller = 24;  // as in ThrottledHttpServer.cpp
  std::vector<int> connections;
  for (int i = 0; i < maxPerCaller; ++i) {
    connections.push_back(Connect(server, "127.0.0.1"));
    ASSERT_EQ(::send(connections.back(), head.data(), head.size(), 0), ssize_t(head.size()));
  }
  Device stranger(server, "stranger"), other(server, "other");
  stranger.from = "203.0.113.5";
  // Calls succeed until the server has read all requests above.
  for (int tries = 0; tries < 10'000 && stranger.error == ErrorCode::SUCCESS; ++tries) stranger.Call("sessionInit");
  EXPECT_EQ(stranger.error, ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE);
  other.from = "203.0.113.6";
  other.Begin();
  EXPECT_EQ(other.error, ErrorCode::SUCCESS);
  for (const int connection : connections) close(connection);
}

}  // namespace
