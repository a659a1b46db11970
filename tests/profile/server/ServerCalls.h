#pragma once
#include <atomic>
#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <thread>
#include <utility>
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/GameServerDouble.h"

// A test of the game's calls to its server, without screens. ServerErrors.h is for tests of what the player sees.
struct ServerCalls : testing::Test {
  using Value = engine::Value;
  using Request = GameServerDouble::Request;
  using Reply = GameServerDouble::Reply;
  using Result = std::optional<int>;  // error code of a call; empty until there is an answer

  GameServerDouble server;
  world::CapturedLog logged;
  Data_CommonTypes::SheetServerCalls* calls = &Data_Common::ServerCalls();
  const Value::List initParameters{2, "1.0", "en", ""};  // system, version, language and push token
  const Value::List sale{nullptr, "car"};                // items and car

  ServerCalls() { Connect(); }
  void Connect() { Storage::ServerSettings().SetServerURL(server.Address()); }
  void RestartGame() {  // without ending it properly, as if it was killed
    engine::Reset();
    calls = &Data_Common::ServerCalls();
    Connect();
  }

  // ---- making calls
  // Returns a callback that stores the error code. The result must exist until there is an answer.
  delegateLoaded StoreIn(Result& result) {
    return {this, [&result](Row<DServerCall>, int error) { result = error; }};
  }
  static int AwaitResult(const Result& result) {
    EXPECT_TRUE(world::Await([&] { return result.has_value(); })) << "the call isn't answered";
    return result.value();
  }
  // Makes a call, waits for its answer, and returns the error code.
  static int Call(Row<DServerCall> row, Value::List values = {}) {
    return AwaitAnswer([&](auto onAnswer) { row->Call(std::move(values), onAnswer); });
  }
  int Sell() { return Call(calls->carSell(), sale); }  // stands for any call that changes data
  // The game tests the connection before its first call. Tests that list or delay calls do this first.
  void TestConnection() { Call(calls->sessionKeepAlive()); }

  // ---- answers of the server
  static Reply Ok(const Request& request) { return GameServerDouble::Ok(request); }
  // Answers carSell with this reply, and all other calls with success.
  void AnswerSales(const Reply& reply) {
    server.SetAnswer([reply](const Request& request) { return request.call == "carSell" ? reply : Ok(request); });
  }
  // Opens a session if the game requests one.
  static Reply OkWithSession(const Request& request) {
    if (request.call != "sessionInit") return Ok(request);
    return GameServerDouble::Ok(request, {{"time", 1}, {"userID", 7}}, "session-0001");
  }
  // Delays the answers to a call until the returned flag is false.
  std::shared_ptr<std::atomic<bool>> HoldAnswers(const std::string& call) {
    const auto isHeld = std::make_shared<std::atomic<bool>>(true);
    server.SetAnswer([=](const Request& request) {
      while (request.call == call && *isHeld) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      return OkWithSession(request);
    });
    return isHeld;
  }
};
