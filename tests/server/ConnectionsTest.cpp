#include <sys/resource.h>
#include <chrono>
#include <deque>
#include <thread>
#include "tests/server/Connection.h"
#include "tests/server/ServerTest.h"

namespace {

// Slow, numerous and endless requests must not keep the server from answering others.
struct ConnectionsTest : PlayerTest {
  std::deque<Connection> connections;
};

TEST_F(ConnectionsTest, IncompleteRequestsDelayNeitherOthersNorTheServersEnd) {
  const std::string nothing;
  const std::string partOfALine = "PUT /call";
  const std::string partOfABody = "PUT " + Device::PathOf("sessionInit") + " HTTP/1.1\r\nContent-Length: 900\r\n\r\nabc";
  for (const std::string& request : {nothing, partOfALine, partOfABody}) {
    constexpr int count = 70;  // more than a server with a fixed number of threads could handle
    for (int i = 0; i < count; ++i) EXPECT_TRUE(connections.emplace_back(server).Send(request));
  }
  const auto start = std::chrono::steady_clock::now();
  ExpectUnharmed();
  server.Stop();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
}

// An answer that the client doesn't read stays in the buffers until they are full, and then blocks the server's thread.
TEST_F(ConnectionsTest, UnreadAnswersDontBlockOthers) {
  rlimit files;  // each connection needs two file descriptors, since both ends are in this process
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);

  const std::string longText(300'000, ' ');  // doesn't fit into the buffers
  engine::Files::WriteAllText(engine::Files::DataFolder() + "/economy.txt", longText);
  Restart();
  const std::string request = "GET " + Device::PathOf("economy") + " HTTP/1.1\r\n\r\n";  // the server answers with this file
  constexpr int count = 600;  // above the threshold in ThrottledHttpServer::UpdateOverload
  for (int i = 0; i < count; ++i)
    EXPECT_TRUE(connections.emplace_back(server, "127.0.0.1", Connection::Buffers::Small).Send(request));
  ExpectUnharmed();
}

TEST_F(ConnectionsTest, ManySlowClientsAreAllAnswered) {
  constexpr int count = 200;
  for (int i = 0; i < count; ++i) connections.emplace_back(server);
  std::this_thread::sleep_for(std::chrono::milliseconds(200));  // now the server has a waiting thread for each connection
  for (Connection& connection : connections) EXPECT_TRUE(connection.Send("GET /pictures/none.jpg HTTP/1.1\r\n\r\n"));
  const std::string notFound = "HTTP/1.1 404";
  for (Connection& connection : connections) EXPECT_EQ(connection.Receive(notFound.size()), notFound);
}

TEST_F(ConnectionsTest, EndlessRequestsAreCutOff) {
  constexpr size_t pieceSize = 0x10000;  // the body is sent in pieces, each of which begins with its size in hexadecimal digits
  const std::string piece = "10000\r\n" + std::string(pieceSize, 'a') + "\r\n";
  const std::string endlessHeader = "GET / HTTP/1.1\r\nX: ";
  const std::string endlessBody = "PUT " + Device::PathOf("sessionInit") + " HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n";
  for (const std::string& start : {endlessHeader, endlessBody}) {
    Connection& connection = connections.emplace_back(server);
    EXPECT_TRUE(connection.Send(start));
    constexpr int endless = 1600, maxAccepted = 320;  // pieces: 100 MB and 20 MB
    int sentPieces = 0;
    while (sentPieces < endless && connection.Send(piece)) ++sentPieces;
    EXPECT_LT(sentPieces, maxAccepted) << start;
  }
}

// A request can ask for several ranges of a file, here for the whole file 2000 times.
TEST_F(ConnectionsTest, RangesDontMultiplyAnAnswer) {
  std::string ranges = "bytes=0-";
  for (int i = 1; i < 2000; ++i) ranges += ",0-";
  const auto sizeOfAnswer = [this](const httplib::Headers& headers) {
    return httplib::Client("127.0.0.1", server.Port()).Get("/bundles/Android/winter", headers)->body.size();
  };
  EXPECT_EQ(sizeOfAnswer({{"Range", ranges}}), sizeOfAnswer({}));
}

TEST_F(ConnectionsTest, SimultaneousCallsAllCount) {
  constexpr int threadCount = 8, callsPerThread = 5;
  std::vector<std::thread> threads;
  for (int i = 0; i < threadCount; ++i) {
    threads.emplace_back([this] {
      Device sameDevice = device;
      for (int call = 0; call < callsPerThread; ++call) sameDevice.Give("c_Star", 1);
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(device.AmountOf("c_Star"), threadCount * callsPerThread);
}

}  // namespace
