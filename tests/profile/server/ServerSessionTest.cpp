// Sessions. The server opens a session when it answers sessionInit. All further calls are encrypted with the session's id.
#include "game/profile/server/WireFormat.h"
#include "tests/profile/server/ServerCalls.h"

// The answer that opens a session is already encrypted with the new session's id.
TEST_F(ServerCalls, TheFirstAnswerOpensASession) {
  server.SetAnswer(OkWithSession);
  EXPECT_EQ(Call(calls->sessionInit(), initParameters), ErrorCode::SUCCESS);
  // The user's ID can be read only if the game has decrypted the answer with the ID that came with
  // it.
  EXPECT_EQ(calls->sessionInit()->GetItem<int64_t>("userID"), 7);
  EXPECT_EQ(Sell(), ErrorCode::SUCCESS);
  EXPECT_TRUE(calls->carSell()->isOk());
  const auto log = server.Log();
  ASSERT_EQ(server.TakeCalls(), "sessionLatencyTest sessionInit carSell") << "the connection is tested before the first call";
  // Entry 1 is sessionInit, which is sent before a session exists. Entry 2 is the sale, the first
  // call that carries the new ID.
  EXPECT_EQ(log[1].session, WireFormat::noSession);
  EXPECT_EQ(log[2].session, "session-0001");
}

TEST_F(ServerCalls, ContinueTheSessionInTheNextRun) {
  server.SetAnswer(OkWithSession);
  EXPECT_EQ(Call(calls->sessionInit(), initParameters), ErrorCode::SUCCESS);
  const std::string device = Storage::ServerSettings().DeviceID();
  RestartGame();
  // The test makes no sessionInit after the restart, so the session and the device have to come
  // from what the previous run stored.
  EXPECT_EQ(Sell(), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Log().back().session, "session-0001");
  EXPECT_EQ(server.Log().back().parameters["c"].AsText(), device);
}

TEST_F(ServerCalls, ALostSessionIsReopenedAndTheCallRepeated) {
  server.SetAnswer([](const Request& request) {
    if (request.call == "sessionInit") return GameServerDouble::Ok(request, {{"time", 1}, {"userID", 9}}, "session-0002");
    if (request.session != "session-0002") return GameServerDouble::Error(ErrorCode::SERVER_REQUIRES_INIT);
    return GameServerDouble::Ok(request, {{"car", "sold"}});
  });
  TestConnection();
  // Set after the connection test, so that the sale is the first call with the outdated ID. The
  // server refuses it, sessionInit brings "session-0002", and the repeated sale is accepted.
  Storage::ServerSettings().SetSessionID("session-0001");
  server.ForgetCalls();
  EXPECT_EQ(Sell(), ErrorCode::SUCCESS);
  EXPECT_EQ(calls->carSell()->GetItem<std::string>("car"), "sold");
  EXPECT_EQ(server.TakeCalls(), "carSell sessionInit carSell");
  EXPECT_EQ(server.Log().back().parameters["carID"].AsText(), "car") << "the repeated call has other parameters";
  EXPECT_EQ(Storage::Get("hideGarage", 1), 0) << "the new session's data was skipped, so the next start has to request it";
}

TEST_F(ServerCalls, AServerThatRejectsEverySessionIsAskedOnlyOnce) {
  server.SetAnswer([](const Request& request) {
    // Every sessionInit succeeds with a new ID, yet all other calls are refused. Without a limit,
    // the game would alternate between the two forever. Instead, the second refusal goes to the
    // caller.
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
  Result result;
  calls->carSell()->Call(sale, StoreIn(result));
  // The session changes while the sale is still waiting. Its answer belongs to the state before
  // sessionInit, so the game has to remember for each call which session it was sent with.
  EXPECT_EQ(Call(calls->sessionInit(), initParameters), ErrorCode::SUCCESS);
  *isHeld = false;
  EXPECT_EQ(AwaitResult(result), ErrorCode::SUCCESS);
  EXPECT_EQ(calls->carSell()->GetItem<std::string>("status"), "ok");
}

TEST_F(ServerCalls, ADamagedSessionCountsAsNone) {
  // The line break and control characters make the ID unusable. It's treated as missing, and the
  // sale goes out as if no session had been opened.
  Storage::ServerSettings().SetSessionID("sess\r\nion: \x01\x02");
  EXPECT_FALSE(Storage::ServerSettings().HasSessionID());
  EXPECT_EQ(Sell(), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Log().back().session, WireFormat::noSession);
}
