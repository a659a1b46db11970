#include <chrono>
#include "engine/core/Frame.h"
#include "engine/net/Ciphers.h"
#include "engine/net/HttpRequest.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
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

  ServerCalls() { Connect(); }
  void Connect() { Storage::ServerSettings().SetServerURL(server.Address()); }
  // Stores the result in error.
  delegateLoaded To(int& error) {
    return {this, [&error](Row<DServerCall>, int code) { error = code; }};
  }
  int Call(Row<DServerCall> row, Value::List values = {}) {
    int error = pending;
    row->Call(std::move(values), To(error));
    EXPECT_TRUE(world::Await([&] { return error != pending; }));
    return error;
  }
};
}  // namespace

TEST_F(ServerCalls, TheFirstAnswerOpensASessionAndIsEncryptedWithIt) {
  server.SetAnswer([](const Request& request) {
    return request.call == "sessionInit" ? GameServerDouble::Ok(request, {{"time", 1}, {"userID", 7}}, "session-0001")
                                         : GameServerDouble::Ok(request);
  });
  EXPECT_EQ(Call(calls.sessionInit(), {2, "1.0", "en", ""}), ErrorCode::SUCCESS);
  EXPECT_EQ(calls.sessionInit()->GetItem<int64_t>("userID"), 7);
  EXPECT_EQ(Call(calls.raceSkip(), {"race", "level", nullptr}), ErrorCode::SUCCESS);
  EXPECT_TRUE(calls.raceSkip()->isOk());
  EXPECT_EQ(server.Calls(), "sessionLatencyTest sessionInit raceSkip");  // the connection is only tested before the first call

  const auto log = server.Log();
  EXPECT_EQ(log[1].session, "-");
  EXPECT_EQ(log[2].session, "session-0001");
  const std::string device = Storage::ServerSettings().DeviceID();
  EXPECT_EQ(device.size(), 32);
  EXPECT_EQ(engine::WriteJson(log[1].parameters), "{\"o\":2,\"v\":\"1.0\",\"l\":\"en\",\"p\":\"\",\"c\":\"" + device + "\"}");

  engine::Reset();  // the next run has the same session and device id
  Connect();
  EXPECT_EQ(Call(Data_Common::ServerCalls().sessionWhoAmI(), {0}), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Log().back().session, "session-0001");
  EXPECT_EQ(server.Log().back().parameters["c"].AsText(), device);
}

TEST_F(ServerCalls, DifferentCallsRunInParallelButNotTheSameCall) {
  int first = pending, second = pending, other = pending;
  calls.raceSkip()->Call({"race", "level", nullptr}, To(first));  // waits for the test of the connection
  calls.raceSkip()->Call({"race", "other", nullptr}, To(second));
  calls.carSell()->Call({nullptr, "car"}, To(other));
  EXPECT_EQ(first, pending);
  EXPECT_EQ(second, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  EXPECT_EQ(Storage::Get("activeCall", ""), "carSell");
  ASSERT_TRUE(world::Await([&] { return first != pending && other != pending; }));
  EXPECT_EQ(first, ErrorCode::SUCCESS);
  EXPECT_EQ(other, ErrorCode::SUCCESS);
  EXPECT_EQ(Storage::Get("activeCall", ""), "");

  for (Value::List values : {Value::List{"race"}, Value::List{1, 2, 3, 4, 5}})
    EXPECT_EQ(Call(calls.raceSkip(), values), ErrorCode::CALL_ERROR_ID_WRONG_PARAMS);
}

TEST_F(ServerCalls, TransmissionErrorsHaveTheirCodes) {
  const struct {
    Reply reply;
    int error;
    const char* message;
  } cases[] = {{{"", 404}, ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE, "404"},
      {{"", 500}, ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE, "500"}, {{""}, ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE, "Empty"},
      {{"<html>hello"}, ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE, "Text:[<html>hello]"},
      {{"{\"s\":{\"s\":\"secret-id"}, ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE, "Text:[]"},
      {{"{\"p\":5}"}, ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE, "payload"},
      {{"{\"p\":\"<>\"}"}, ErrorCode::CALL_ERROR_ID_DESERIALISATION_FAILURE, "Base64"},
      {{"{\"p\":\"" + WireFormat::Seal(Value::Map(), "another key") + "\"}"}, ErrorCode::CALL_ERROR_ID_INVALID_PAYLOAD,
          "Broken Payload"},
      {GameServerDouble::Error(ErrorCode::EVENT_NO_ROUND_SET), ErrorCode::EVENT_NO_ROUND_SET, "why"},
      {{"{}"}, ErrorCode::SUCCESS, ""}};
  for (auto& [reply, error, message] : cases) {
    server.SetAnswer([reply](const Request& request) { return request.call == "carSell" ? reply : GameServerDouble::Ok(request); });
    EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), error) << reply.body;
    EXPECT_THAT(calls.carSell()->GetServer().LastErrorMessage(), testing::HasSubstr(message));
  }
  EXPECT_FALSE(logged.Has("secret"));
}

TEST_F(ServerCalls, ALackOfMoneyIsNoErrorOfTheGame) {
  Call(calls.sessionKeepAlive());  // tests the connection
  server.SetAnswer([](const Request&) {
    return GameServerDouble::Error(ErrorCode::INVENTORY_VALUE_BELOW_ZERO, ",\"result\":{\"extra\":\"c_Gold\"}");
  });
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(calls.carSell()->GetItem<std::string>("extra"), "c_Gold");
  EXPECT_FALSE(logged.Has("error:"));
}

TEST_F(ServerCalls, ALostSessionIsReopenedAndTheCallRepeated) {
  server.SetAnswer([](const Request& request) {
    if (request.call == "sessionInit") return GameServerDouble::Ok(request, {{"time", 1}, {"userID", 9}}, "session-0002");
    return request.session == "session-0002" ? GameServerDouble::Ok(request, {{"car", "sold"}, {"n", 1}})
                                             : GameServerDouble::Error(ErrorCode::SERVER_REQUIRES_INIT);
  });
  Storage::ServerSettings().SetSessionID("session-0001");
  Call(calls.sessionKeepAlive());
  server.Calls();
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), ErrorCode::SUCCESS);
  EXPECT_EQ(calls.carSell()->GetItem<std::string>("car"), "sold");

  Storage::ServerSettings().SetSessionID("session-0001");
  server.Calls();
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car 2"}), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "carSell sessionInit carSell");
  EXPECT_EQ(server.Log().back().parameters["carID"].AsText(), "car 2");
  EXPECT_EQ(Storage::Get("hideGarage", 1), 0) << "the new session's data was skipped, so the next start has to request it";
}

TEST_F(ServerCalls, AServerThatRejectsEverySessionIsAskedOnlyOnce) {
  server.SetAnswer([](const Request& request) {
    return request.call == "sessionInit" ? GameServerDouble::Ok(request, {}, "x" + request.session)
                                         : GameServerDouble::Error(ErrorCode::SERVER_REQUIRES_INIT);
  });
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), ErrorCode::SERVER_REQUIRES_INIT);
}

TEST_F(ServerCalls, AnAnswerWithTheOldSessionIsStillRead) {
  Call(calls.sessionKeepAlive());
  std::atomic<bool> opened = false;
  server.SetAnswer([&opened](const Request& request) {
    if (request.call == "sessionInit") return GameServerDouble::Ok(request, {{"time", 1}, {"n", 1}}, "session-0001");
    while (!opened) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return GameServerDouble::Ok(request, {{"car", "sold"}, {"n", 1}});
  });
  int error = pending;
  calls.carSell()->Call({nullptr, "car"}, To(error));
  EXPECT_EQ(Call(calls.sessionInit(), {2, "1.0", "en", ""}), ErrorCode::SUCCESS);
  opened = true;
  EXPECT_TRUE(world::Await([&] { return error != pending; }));
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_EQ(calls.carSell()->GetItem<std::string>("car"), "sold");
}

TEST_F(ServerCalls, ADamagedSessionCountsAsNone) {
  Storage::ServerSettings().SetSessionID("sess\r\nion: \x01\x02");
  EXPECT_FALSE(Storage::ServerSettings().HasSessionID());
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Log().back().session, "-");
}

TEST_F(ServerCalls, TimeOutIfTheServerStopsAnswering) {
  Call(calls.sessionKeepAlive());  // tests the connection
  std::atomic<bool> silent = true;
  server.SetAnswer([&silent](const Request& request) {
    while (silent) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return GameServerDouble::Ok(request);
  });
  Storage::ServerSettings().SetServerTimeout(2);
  const double start = Clock::realTime;
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), ErrorCode::CALL_ERROR_ID_NORESPONSE);
  EXPECT_NEAR(Clock::realTime - start, 2, .2);
  silent = false;
  server.SetAnswer([](const Request& request) { return GameServerDouble::Ok(request); });
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), ErrorCode::SUCCESS);  // the failed call has no effect on the next one
}

// Each part of the answer arrives in time, but all parts together take longer than the timeout. The clock stands still until a part
// has been read.
TEST_F(ServerCalls, DoNotTimeOutWhileDataArrives) {
  Call(calls.sessionKeepAlive());  // tests the connection
  constexpr int parts = 5;
  std::atomic<int> due = 0;
  HttpServer slow;
  slow.Put("/call/v6/(.*)", [&due](const httplib::Request& request, httplib::Response& response) {
    std::string answer = GameServerDouble::Ok({.session = request.get_header_value(WireFormat::sessionHeader)}).body;
    answer.resize(answer.size() / parts * parts + parts, ' ');
    const size_t length = answer.size() / parts;
    response.set_content_provider(
        answer.size(), WireFormat::contentType, [&due, answer, length](size_t from, size_t, httplib::DataSink& to) {
          while (from >= due * length) std::this_thread::sleep_for(std::chrono::milliseconds(1));
          return to.write(answer.data() + from, length);
        });
  });
  slow.Start();
  Storage::ServerSettings().SetServerURL(slow.Address() + WireFormat::folder);
  Storage::ServerSettings().SetServerTimeout(20);
  int error = pending;
  calls.carSell()->Call({nullptr, "car"}, To(error));
  for (due = 1; due < parts; ++due) {
    const float read = (due - .5f) / parts;
    while (HttpRequest::IsAnyRunning() && HttpRequest::Running()->DownloadProgress() < read) world::Frames(1, 0);
    world::Frames(8, 1.9);  // 15.2 s
  }
  EXPECT_TRUE(world::Await([&] { return error != pending; }));
  EXPECT_EQ(error, ErrorCode::SUCCESS);
}

TEST_F(ServerCalls, UnansweredCallsAreRememberedAtTheNextStart) {
  Call(calls.sessionKeepAlive());
  int error = pending;
  calls.carSell()->Call({nullptr, "car"}, To(error));
  calls.newsGet()->Call();  // isn't stored, since it changes nothing
  calls.caseSetSlot()->Call(Value::Map{});
  world::Frames();
  engine::Reset();  // the game is killed
  EXPECT_EQ(error, pending);
  EXPECT_EQ(Storage::Get("activeCall", ""), "carSell,caseSetSlot");
  Connect();
  EXPECT_EQ(Call(Data_Common::ServerCalls().carSell(), {nullptr, "car"}), ErrorCode::SUCCESS);
  EXPECT_EQ(Storage::Get("activeCall", ""), "caseSetSlot");
  Data_Common::ServerCalls().caseSetSlot()->Call(Value::Map{}, To(error));
  EXPECT_TRUE(world::Await([&] { return error == ErrorCode::SUCCESS; }));
  EXPECT_EQ(Storage::Get("activeCall", ""), "");
}

TEST_F(ServerCalls, TooFrequentCallsAreRefusedForSomeTime) {
  for (int i = 0; i < 40; ++i) ASSERT_EQ(Call(calls.newsGet()), ErrorCode::SUCCESS);
  server.Calls();
  EXPECT_EQ(Call(calls.newsGet()), ErrorCode::TOO_MANY_SERVER_CALLS);
  EXPECT_EQ(Call(calls.newsGet()), ErrorCode::TOO_MANY_SERVER_CALLS);
  EXPECT_TRUE(world::Await([&] { return calls.overquery()->CanStartCall(); }));
  EXPECT_EQ(server.Calls(), "overquery");                 // the server is informed once
  EXPECT_EQ(Call(calls.giftsGet()), ErrorCode::SUCCESS);  // other calls still work
  Clock::realTime += 100;
  EXPECT_EQ(Call(calls.newsGet()), ErrorCode::TOO_MANY_SERVER_CALLS);  // this restarts the waiting time
  Clock::realTime += 148;
  EXPECT_EQ(Call(calls.newsGet()), ErrorCode::SUCCESS);
}

TEST_F(ServerCalls, TheConnectionIsTestedRegularlyAndEachCallerAnsweredOnce) {
  ServerSettings& settings = Storage::ServerSettings();
  int answers = 0;
  const auto test = [&](int& result) {
    const delegateLoaded onTested(this, [&](Row<DServerCall>, int error) {
      result = error;
      ++answers;
    });
    settings.KeepAliveAndCheckLatency(onTested, {.force = true});
  };
  int first = pending, second = pending;
  test(first);
  test(second);
  EXPECT_EQ(second, ErrorCode::SUCCESS) << "the second caller needn't wait for the running test";
  ASSERT_TRUE(world::Await([&] { return first != pending; }));
  EXPECT_EQ(first, ErrorCode::SUCCESS);
  EXPECT_EQ(answers, 2);
  EXPECT_EQ(settings.ServerTimeout(), 20);
  EXPECT_FALSE(settings.DoesNeedToRecheckLatency());
  Clock::realTime += 31 * 60;
  EXPECT_TRUE(settings.DoesNeedToRecheckLatency());

  server.SetAnswer([](const Request&) { return Reply{"", 500}; });
  Call(calls.carSell(), {nullptr, "car"});
  EXPECT_TRUE(settings.DoesNeedToRecheckLatency());  // a failed test stays due
}

// "hideCases" is 1 if the next session needn't send the cases, since the device has them.
TEST_F(ServerCalls, AnErrorCanRequestAReloadOfSections) {
  server.SetAnswer([](const Request& request) {
    if (request.call != "carSell") return GameServerDouble::Ok(request);
    return GameServerDouble::Error(611, ",\"result\":{\"extra\":{\"refresh\":[\"hideCases\",\"account_userID\"]}}");
  });
  Storage::Set("account_userID", int64_t(5));
  EXPECT_EQ(Call(calls.carSell(), {nullptr, "car"}), ErrorCode::CAR_ALREADY_OWNED);
  EXPECT_EQ(Storage::Get("hideCases", 1), 0);
  EXPECT_EQ(Storage::Get("hideGarage", 1), 1);
  EXPECT_EQ(Storage::Get("hideFlagsUpdate", 0), 1);
  EXPECT_EQ(Storage::Get("account_userID", int64_t(0)), 5);
}

TEST_F(ServerCalls, ValuesOfTheWrongTypeReadAsEmpty) {
  server.SetAnswer([](const Request& request) {
    return GameServerDouble::Ok(request, {{"n", "text"}, {"list", 5}, {"price", 5}});
  });
  Call(calls.carSell(), {nullptr, "car"});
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

TEST_F(ServerCalls, ADamagedEconomyFileDoesNotPreventASession) {
  const std::string text = "Data_Common.CashPacks\u0278damaged\u01A9";
  engine::Files::WriteAllText(ServerSettings::SheetsDataCacheLocation(), text);
  int error = pending;
  Storage::ServerSettings().StartLoadingSheetsData(engine::ToHex(engine::Md5(text)), "economy", calls.sessionInit(), To(error));
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_TRUE(logged.Has("The server's economy data can't be loaded"));
}
