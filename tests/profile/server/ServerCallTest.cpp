#include <chrono>
#include "engine/core/Frame.h"
#include "engine/net/Ciphers.h"
#include "engine/net/HttpRequest.h"
#include "engine/storage/Files.h"
#include "game/data/EconomyText.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/profile/server/WireFormat.h"
#include "tests/HttpServer.h"
#include "tests/profile/GameServerDouble.h"

using engine::Value, engine::Clock, engine::HttpRequest;
using Request = GameServerDouble::Request;
using Reply = GameServerDouble::Reply;

namespace {
constexpr int pending = -1000;  // an error code that stands for no answer yet

struct ServerCalls : testing::Test {
  GameServerDouble server;
  world::CapturedLog logged;
  Data_CommonTypes::SheetServerCalls& calls = Data_Common::ServerCalls();
  const Value::List initParameters{2, "1.0", "en", ""};  // system, version, language and push token
  const Value::List sale{nullptr, "car"};                // items and car

  ServerCalls() { Connect(); }
  void Connect() { Storage::ServerSettings().SetServerURL(server.Address()); }
  // Returns a callback that stores the result of a call in error.
  delegateLoaded StoreErrorIn(int& error) {
    return {this, [&error](Row<DServerCall>, int code) { error = code; }};
  }
  int Call(Row<DServerCall> row, Value::List values = {}) {
    int error = pending;
    row->Call(std::move(values), StoreErrorIn(error));
    EXPECT_TRUE(world::Await([&] { return error != pending; }));
    return error;
  }
  int Sell() { return Call(calls.carSell(), sale); }  // stands for any call that changes data
  static std::string RunningCalls() { return Storage::Get(DServerCall::runningCallsKey, ""); }  // only calls that change data
  // The game tests the connection before its first call.
  void TestConnection() { Call(calls.sessionKeepAlive()); }

  static Reply Ok(const Request& request) { return GameServerDouble::Ok(request); }
  // Makes the server open a session when one is requested.
  void OpenSessions(const std::string& id) {
    server.SetAnswer([id](const Request& request) {
      return request.call == "sessionInit" ? GameServerDouble::Ok(request, {{"time", 1}, {"userID", 7}}, id) : Ok(request);
    });
  }
  // Delays the answers to a call until the returned flag is false. Meanwhile, the server also opens a session if one is requested.
  std::shared_ptr<std::atomic<bool>> HoldAnswers(const std::string& call) {
    const auto isHeld = std::make_shared<std::atomic<bool>>(true);
    server.SetAnswer([=](const Request& request) {
      while (request.call == call && *isHeld) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      const bool isStart = request.call == "sessionInit";
      return isStart ? GameServerDouble::Ok(request, {{"time", 1}}, "session-0001") : Ok(request);
    });
    return isHeld;
  }
};
}  // namespace

// ---- sending

TEST_F(ServerCalls, SendTheirParametersAndTheDevice) {
  EXPECT_EQ(Call(calls.sessionInit(), initParameters), ErrorCode::SUCCESS);
  const std::string device = Storage::ServerSettings().DeviceID();
  EXPECT_EQ(device.size(), 32);
  const Value expected =
      Value::Map{{"o", 2}, {"v", "1.0"}, {"l", "en"}, {"p", ""}, {"c", device}};  // initParameters and the device
  EXPECT_EQ(server.Sent("sessionInit"), expected);
}

TEST_F(ServerCalls, DifferentCallsRunInParallelButNotTheSameCall) {
  int first = pending, second = pending, other = pending;
  calls.raceSkip()->Call({"race", "level", nullptr}, StoreErrorIn(first));  // waits for the test of the connection
  calls.raceSkip()->Call({"race", "other", nullptr}, StoreErrorIn(second));
  calls.carSell()->Call(sale, StoreErrorIn(other));
  EXPECT_EQ(first, pending);
  EXPECT_EQ(second, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  EXPECT_EQ(RunningCalls(), "carSell");
  ASSERT_TRUE(world::Await([&] { return first != pending && other != pending; }));
  EXPECT_EQ(first, ErrorCode::SUCCESS);
  EXPECT_EQ(other, ErrorCode::SUCCESS);
  EXPECT_EQ(RunningCalls(), "");
}

TEST_F(ServerCalls, WithTooFewOrTooManyParametersAreRefused) {
  for (Value::List values : {Value::List{"race"}, Value::List{1, 2, 3, 4, 5}})
    EXPECT_EQ(Call(calls.raceSkip(), values), ErrorCode::CALL_ERROR_ID_WRONG_PARAMS);
}

// The game has just made as many calls of one type as are allowed without a pause.
struct TooFrequentCalls : ServerCalls {
  TooFrequentCalls() {
    for (int i = 0; i < ServerCallFiltering::MAX_QUERIES; ++i) EXPECT_EQ(Call(calls.newsGet()), ErrorCode::SUCCESS);
    server.ForgetCalls();
  }
};

TEST_F(TooFrequentCalls, AreRefusedButNotOtherCalls) {
  EXPECT_EQ(Call(calls.newsGet()), ErrorCode::TOO_MANY_SERVER_CALLS);
  EXPECT_EQ(Call(calls.giftsGet()), ErrorCode::SUCCESS);
}

TEST_F(TooFrequentCalls, AreReportedToTheServerOnce) {
  for (int i = 0; i < 2; ++i) Call(calls.newsGet());
  EXPECT_TRUE(world::Await([&] { return calls.overquery()->CanStartCall(); }));
  EXPECT_EQ(server.TakeCalls(), "overquery");
}

TEST_F(TooFrequentCalls, AreAllowedAgainAfterAPause) {
  const double blockTime = ServerCallFiltering::BLOCK_TIME;  // s
  Call(calls.newsGet());
  for (int i = 0; i < 2; ++i) {
    Clock::realTime += .7 * blockTime;
    EXPECT_EQ(Call(calls.newsGet()), ErrorCode::TOO_MANY_SERVER_CALLS) << "a refused call hasn't restarted the pause";
  }
  Clock::realTime += blockTime + 1;
  EXPECT_EQ(Call(calls.newsGet()), ErrorCode::SUCCESS);
}

TEST_F(ServerCalls, EachCallerOfTheConnectionTestIsAnsweredOnce) {
  int answers = 0;
  const auto test = [&](int& result) {
    const delegateLoaded onTested(this, [&](Row<DServerCall>, int error) {
      result = error;
      ++answers;
    });
    Storage::ServerSettings().KeepAliveAndCheckLatency(onTested, {.force = true});
  };
  int first = pending, second = pending;
  test(first);
  test(second);
  EXPECT_EQ(second, ErrorCode::SUCCESS) << "the second caller needn't wait for the running test";
  ASSERT_TRUE(world::Await([&] { return first != pending; }));
  EXPECT_EQ(first, ErrorCode::SUCCESS);
  EXPECT_EQ(answers, 2);
}

TEST_F(ServerCalls, TheConnectionIsTestedAgainAfterHalfAnHour) {
  const ServerSettings& settings = Storage::ServerSettings();
  TestConnection();
  EXPECT_EQ(settings.ServerTimeout(), CallLatencyDetector::DefaultTimeout);
  EXPECT_FALSE(settings.DoesNeedToRecheckLatency());
  Clock::realTime += 31 * 60;
  EXPECT_TRUE(settings.DoesNeedToRecheckLatency());
}

TEST_F(ServerCalls, AFailedConnectionTestIsRepeated) {
  server.SetAnswer([](const Request&) { return Reply{"", 500}; });
  Sell();
  EXPECT_TRUE(Storage::ServerSettings().DoesNeedToRecheckLatency());
}

TEST_F(ServerCalls, UnansweredCallsAreRememberedAtTheNextStart) {
  TestConnection();
  int error = pending;
  calls.carSell()->Call(sale, StoreErrorIn(error));
  calls.newsGet()->Call();  // isn't stored, since it changes nothing
  calls.caseSetSlot()->Call(Value::Map{});
  world::Frames();
  engine::Reset();  // the game is killed
  EXPECT_EQ(error, pending);
  EXPECT_EQ(RunningCalls(), "carSell,caseSetSlot");
  Connect();
  EXPECT_EQ(Call(Data_Common::ServerCalls().carSell(), {nullptr, "car"}), ErrorCode::SUCCESS);
  EXPECT_EQ(RunningCalls(), "caseSetSlot") << "an answered call isn't forgotten";
  Data_Common::ServerCalls().caseSetSlot()->Call(Value::Map{}, StoreErrorIn(error));
  EXPECT_TRUE(world::Await([&] { return error == ErrorCode::SUCCESS; }));
  EXPECT_EQ(RunningCalls(), "");
}

// ---- sessions

// The answer that opens a session is already encrypted with the new session's id.
TEST_F(ServerCalls, TheFirstAnswerOpensASession) {
  OpenSessions("session-0001");
  EXPECT_EQ(Call(calls.sessionInit(), initParameters), ErrorCode::SUCCESS);
  EXPECT_EQ(calls.sessionInit()->GetItem<int64_t>("userID"), 7);
  EXPECT_EQ(Call(calls.raceSkip(), {"race", "level", nullptr}), ErrorCode::SUCCESS);
  EXPECT_TRUE(calls.raceSkip()->isOk());
  const auto log = server.Log();
  ASSERT_EQ(server.TakeCalls(), "sessionLatencyTest sessionInit raceSkip") << "the connection is tested before the first call";
  EXPECT_EQ(log[1].session, WireFormat::noSession);
  EXPECT_EQ(log[2].session, "session-0001");
}

TEST_F(ServerCalls, ContinueTheSessionInTheNextRun) {
  OpenSessions("session-0001");
  EXPECT_EQ(Call(calls.sessionInit(), initParameters), ErrorCode::SUCCESS);
  const std::string device = Storage::ServerSettings().DeviceID();
  engine::Reset();
  Connect();
  EXPECT_EQ(Call(Data_Common::ServerCalls().sessionWhoAmI(), {/*all sections*/ 0}), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Log().back().session, "session-0001");
  EXPECT_EQ(server.Log().back().parameters["c"].AsText(), device);
}

TEST_F(ServerCalls, ALostSessionIsReopenedAndTheCallRepeated) {
  server.SetAnswer([](const Request& request) {
    if (request.call == "sessionInit") return GameServerDouble::Ok(request, {{"time", 1}, {"userID", 9}}, "session-0002");
    return request.session == "session-0002" ? GameServerDouble::Ok(request, {{"car", "sold"}})
                                             : GameServerDouble::Error(ErrorCode::SERVER_REQUIRES_INIT);
  });
  TestConnection();
  Storage::ServerSettings().SetSessionID("session-0001");
  server.ForgetCalls();
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car 2"}), ErrorCode::SUCCESS);
  EXPECT_EQ(calls.carSell()->GetItem<std::string>("car"), "sold");
  EXPECT_EQ(server.TakeCalls(), "carSell sessionInit carSell");
  EXPECT_EQ(server.Log().back().parameters["carID"].AsText(), "car 2") << "the repeated call has other parameters";
  EXPECT_EQ(Storage::Get("hideGarage", 1), 0) << "the new session's data was skipped, so the next start has to request it";
}

TEST_F(ServerCalls, AServerThatRejectsEverySessionIsAskedOnlyOnce) {
  server.SetAnswer([](const Request& request) {
    return request.call == "sessionInit" ? GameServerDouble::Ok(request, {}, "x" + request.session)
                                         : GameServerDouble::Error(ErrorCode::SERVER_REQUIRES_INIT);
  });
  TestConnection();
  server.ForgetCalls();
  EXPECT_EQ(Sell(), ErrorCode::SERVER_REQUIRES_INIT);
  EXPECT_EQ(server.TakeCalls(), "carSell sessionInit carSell");
}

TEST_F(ServerCalls, AnAnswerWithTheOldSessionIsStillRead) {
  TestConnection();
  const auto isHeld = HoldAnswers("carSell");
  int error = pending;
  calls.carSell()->Call(sale, StoreErrorIn(error));
  EXPECT_EQ(Call(calls.sessionInit(), initParameters), ErrorCode::SUCCESS);
  *isHeld = false;
  EXPECT_TRUE(world::Await([&] { return error != pending; }));
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_EQ(calls.carSell()->GetItem<std::string>("status"), "ok");
}

TEST_F(ServerCalls, ADamagedSessionCountsAsNone) {
  Storage::ServerSettings().SetSessionID("sess\r\nion: \x01\x02");
  EXPECT_FALSE(Storage::ServerSettings().HasSessionID());
  EXPECT_EQ(Sell(), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Log().back().session, WireFormat::noSession);
}

// ---- answers and errors

TEST_F(ServerCalls, ValuesOfTheWrongTypeReadAsEmpty) {
  server.SetAnswer([](const Request& request) {
    return GameServerDouble::Ok(request, {{"n", "text"}, {"list", 5}, {"price", 5}});
  });
  Sell();
  const Row<DServerCall> call = calls.carSell();
  int64_t number = 3;
  EXPECT_FALSE(call->TryGetItem("absent", number));
  EXPECT_EQ(number, 0);
  EXPECT_FALSE(logged.Has("absent"));
  EXPECT_EQ(call->GetItem<int64_t>("n"), 0);
  EXPECT_TRUE(call->GetList("list").empty());
  EXPECT_EQ(call->GetItem<int64_t>("price"), 5);
  EXPECT_TRUE(logged.Has("[n] is of the type text instead of long"));
}

TEST_F(ServerCalls, TransmissionErrorsHaveTheirCodes) {
  constexpr int badStatus = ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE;
  constexpr int unreadable = ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE;
  const std::string wronglySealed = R"({"p": ")" + WireFormat::Seal(Value::Map(), "another key") + "\"}";
  const struct {
    Reply reply;
    int error;
    const char* message;
  } cases[] = {
      {.reply = {"", 404}, .error = badStatus, .message = "404"},
      {.reply = {"", 500}, .error = badStatus, .message = "500"},
      {.reply = {""}, .error = unreadable, .message = "Empty"},
      {.reply = {"<html>hello"}, .error = unreadable, .message = "Text:[<html>hello]"},
      {.reply = {R"({"s":{"s":"secret-id)"}, .error = unreadable, .message = "Text:[]"},
      {.reply = {R"({"p":5})"}, .error = unreadable, .message = "payload"},
      {.reply = {R"({"p":"<>"})"}, .error = unreadable, .message = "Base64"},
      {.reply = {wronglySealed}, .error = ErrorCode::CALL_ERROR_ID_INVALID_PAYLOAD, .message = "Broken Payload"},
      {.reply = GameServerDouble::Error(ErrorCode::EVENT_NO_ROUND_SET),
          .error = ErrorCode::EVENT_NO_ROUND_SET,
          .message = "refuses"},
      {.reply = {"{}"}, .error = ErrorCode::SUCCESS, .message = ""},
  };
  for (auto& [reply, error, message] : cases) {
    server.SetAnswer([reply](const Request& request) { return request.call == "carSell" ? reply : GameServerDouble::Ok(request); });
    EXPECT_EQ(Sell(), error) << reply.body;
    EXPECT_THAT(calls.carSell()->GetServer().LastErrorMessage(), testing::HasSubstr(message));
  }
  EXPECT_FALSE(logged.Has("secret"));
}

TEST_F(ServerCalls, ALackOfMoneyIsNoErrorOfTheGame) {
  TestConnection();
  server.SetAnswer(
      [](const Request&) { return GameServerDouble::Error(ErrorCode::INVENTORY_VALUE_BELOW_ZERO, /*extra=*/"c_Gold"); });
  EXPECT_EQ(Sell(), ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(calls.carSell()->GetItem<std::string>("extra"), "c_Gold");
  EXPECT_FALSE(logged.Has("error:"));
}

// "hideCases" is 1 if the next session needn't send the cases, since the device has them.
TEST_F(ServerCalls, AnErrorCanRequestAReloadOfSections) {
  server.SetAnswer([](const Request& request) {
    if (request.call != "carSell") return GameServerDouble::Ok(request);
    const Value extra = Value::Map{{"refresh", Value::List{"hideCases", "account_userID"}}};
    return GameServerDouble::Error(ErrorCode::CAR_ALREADY_OWNED, extra);
  });
  Storage::Set("account_userID", int64_t(5));
  EXPECT_EQ(Sell(), ErrorCode::CAR_ALREADY_OWNED);
  EXPECT_EQ(Storage::Get("hideCases", 1), 0);
  EXPECT_EQ(Storage::Get("hideGarage", 1), 1);
  EXPECT_EQ(Storage::Get("hideFlagsUpdate", 0), 1);
  EXPECT_EQ(Storage::Get("account_userID", int64_t(0)), 5);
}

TEST_F(ServerCalls, ADamagedEconomyFileDoesNotPreventASession) {
  const std::string text = "Data_Common.CashPacks" + std::string(economyAssign) + "damaged" + std::string(economySeparator);
  engine::Files::WriteAllText(ServerSettings::SheetsDataCacheLocation(), text);
  int error = pending;
  Storage::ServerSettings().StartLoadingSheetsData(
      engine::ToHex(engine::Md5(text)), "economy", calls.sessionInit(), StoreErrorIn(error));
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_TRUE(logged.Has("The server's economy data can't be loaded"));
}

TEST_F(ServerCalls, TimeOutIfTheServerStopsAnswering) {
  TestConnection();
  const auto isHeld = HoldAnswers("carSell");
  constexpr int timeout = 2;  // s
  Storage::ServerSettings().SetServerTimeout(timeout);
  const double start = Clock::realTime;
  EXPECT_EQ(Sell(), ErrorCode::CALL_ERROR_ID_NORESPONSE);
  EXPECT_NEAR(Clock::realTime - start, timeout, .2);
  *isHeld = false;
  server.SetAnswer(Ok);
  EXPECT_EQ(Sell(), ErrorCode::SUCCESS) << "the failed call still blocks the next one";
}

// Sends each answer in parts, and waits for SendNextPart before each of them.
class SlowServer {
 public:
  static constexpr int parts = 5;

  SlowServer() {
    const std::string anyCall = WireFormat::folder + ("v" + std::to_string(WireFormat::version)) + "/(.*)";
    http.Put(anyCall, [this](const httplib::Request& request, httplib::Response& response) {
      std::string answer = GameServerDouble::Ok({.session = request.get_header_value(WireFormat::sessionHeader)}).body;
      answer.resize(answer.size() / parts * parts + parts, ' ');  // spaces at the end make all parts equally long
      const size_t length = answer.size() / parts;
      response.set_content_provider(
          answer.size(), WireFormat::contentType, [this, answer, length](size_t from, size_t, httplib::DataSink& to) {
            while (from >= due * length) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return to.write(answer.data() + from, length);
          });
    });
    http.Start();
  }
  std::string Address() const { return http.Address() + WireFormat::folder; }
  // Returns when the game has read the part. Meanwhile, its clock stands still.
  void SendNextPart() {
    const float middleOfPart = (float(due++) + .5f) / parts;  // the game's progress is beyond it once the whole part has arrived
    while (HttpRequest::IsAnyRunning() && HttpRequest::Running()->DownloadProgress() < middleOfPart) world::Frames(1, 0);
  }

 private:
  std::atomic<int> due = 0;  // number of parts that may be sent
  HttpServer http;
};

TEST_F(ServerCalls, DoNotTimeOutWhileDataArrives) {
  TestConnection();
  SlowServer slow;
  Storage::ServerSettings().SetServerURL(slow.Address());
  constexpr int timeout = 20;  // s
  Storage::ServerSettings().SetServerTimeout(timeout);
  int error = pending;
  calls.carSell()->Call(sale, StoreErrorIn(error));
  for (int part = 0; part < SlowServer::parts; ++part) {
    slow.SendNextPart();
    world::Frames(15, .05 * timeout);  // three quarters of the timeout, so that all parts together take longer
  }
  EXPECT_TRUE(world::Await([&] { return error != pending; }));
  EXPECT_EQ(error, ErrorCode::SUCCESS);
}
