// The timeout of calls, which only counts the time without any progress.
#include "engine/core/Frame.h"
#include "engine/net/HttpRequest.h"
#include "game/profile/server/WireFormat.h"
#include "tests/HttpServer.h"
#include "tests/profile/server/ServerCalls.h"

using engine::Clock, engine::HttpRequest;

TEST_F(ServerCalls, TimeOutIfTheServerStopsAnswering) {
  TestConnection();
  const auto isHeld = HoldAnswers("carSell");
  constexpr int timeout = 2;  // s
  Storage::ServerSettings().SetServerTimeout(timeout);
  const double start = Clock::realTime;
  EXPECT_EQ(Sell(), ErrorCode::CALL_ERROR_ID_NORESPONSE);
  EXPECT_NEAR(Clock::realTime - start, timeout, .2);

  *isHeld = false;
  EXPECT_EQ(Sell(), ErrorCode::SUCCESS) << "the failed call still blocks the next one";
}

// A server that sends each answer in parts of the same length, and waits for SendNextPart before each of them.
class SlowServer {
 public:
  static constexpr size_t partCount = 5;

  SlowServer() {
    const std::string anyCall = WireFormat::folder + ("v" + std::to_string(WireFormat::version)) + "/(.*)";
    http.Put(anyCall, [this](const httplib::Request& request, httplib::Response& response) {
      std::string answer = GameServerDouble::Ok({.session = request.get_header_value(WireFormat::sessionHeader)}).body;
      const size_t partLength = answer.size() / partCount + 1;
      answer.resize(partCount * partLength, ' ');  // the game ignores spaces at the end
      response.set_content_provider(
          answer.size(), WireFormat::contentType, [this, answer, partLength](size_t sentLength, size_t, httplib::DataSink& sink) {
            while (sentLength >= dueParts * partLength) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return sink.write(answer.data() + sentLength, partLength);
          });
    });
    http.Start();
  }
  std::string Address() const { return http.Address() + WireFormat::folder; }

  // Sends the next part, and returns once the game has received it. Meanwhile, the game's clock stands still.
  void SendNextPart() {
    const float middleOfPart = (float(dueParts) + .5f) / partCount;  // the progress exceeds this value once the part has arrived
    ++dueParts;
    while (HttpRequest::IsAnyRunning() && HttpRequest::Running()->DownloadProgress() < middleOfPart)
      world::Frames(1, /*elapsed=*/0);
  }

 private:
  std::atomic<size_t> dueParts = 0;  // number of parts that may be sent
  HttpServer http;
};

TEST_F(ServerCalls, DoNotTimeOutWhileDataArrives) {
  constexpr int timeout = 20;  // s
  TestConnection();
  SlowServer slowServer;
  Storage::ServerSettings().SetServerURL(slowServer.Address());
  Storage::ServerSettings().SetServerTimeout(timeout);
  Result result;
  calls->carSell()->Call(sale, StoreIn(result));
  for (size_t part = 0; part < SlowServer::partCount; ++part) {
    slowServer.SendNextPart();
    world::Frames(15, .05 * timeout);  // three quarters of the timeout, so that all parts together take longer than the timeout
  }
  EXPECT_EQ(AwaitResult(result), ErrorCode::SUCCESS);
}
