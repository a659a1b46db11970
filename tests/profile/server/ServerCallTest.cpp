// Sending calls to the server. ServerSessionTest.cpp tests sessions, ServerAnswerTest.cpp the answers.
#include "game/profile/server/ServerCallFiltering.h"
#include "tests/profile/server/ServerCalls.h"

using engine::Clock;

TEST_F(ServerCalls, SendTheirParametersAndTheDevice) {
  EXPECT_EQ(Call(calls->sessionInit(), initParameters), ErrorCode::SUCCESS);
  const std::string device = Storage::ServerSettings().DeviceID();
  EXPECT_EQ(device.size(), 32);
  // The list in initParameters has no names. Its values arrive in their order under o, v, l and p,
  // so 2 becomes "o" and "en" becomes "l". The caller doesn't pass c, which has to equal the
  // stored device ID.
  const Value expected =
      Value::Map{{"o", 2}, {"v", "1.0"}, {"l", "en"}, {"p", ""}, {"c", device}};  // initParameters and the device
  EXPECT_EQ(server.Sent("sessionInit"), expected);
}

TEST_F(ServerCalls, WithTooFewOrTooManyParametersAreRefused) {
  // One value is too few and five are too many, so the accepted number lies between them.
  for (const Value::List& values : {Value::List{"race"}, Value::List{1, 2, 3, 4, 5}})
    EXPECT_EQ(Call(calls->raceSkip(), values), ErrorCode::CALL_ERROR_ID_WRONG_PARAMS);
}

TEST_F(ServerCalls, CantBeRepeatedBeforeTheirAnswer) {
  Result first, second;
  calls->carSell()->Call(sale, StoreIn(first));
  calls->carSell()->Call(sale, StoreIn(second));
  // This is checked without waiting, so the refusal has to arrive during Call(). The first call
  // must not be affected by it.
  EXPECT_EQ(second, ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS);
  EXPECT_EQ(AwaitResult(first), ErrorCode::SUCCESS);
}

TEST_F(ServerCalls, OfDifferentTypesRunAtTheSameTime) {
  // Without this, the connection test would come before carSell, and the held call might not have
  // been sent yet when newsGet is made.
  TestConnection();
  const auto isHeld = HoldAnswers("carSell");
  Result result;
  calls->carSell()->Call(sale, StoreIn(result));
  EXPECT_EQ(Call(calls->newsGet()), ErrorCode::SUCCESS);
  // An empty result proves that newsGet was answered while carSell was still running. Clearing the
  // flag then lets the server finish its answer.
  EXPECT_EQ(result, std::nullopt);
  *isHeld = false;
  EXPECT_EQ(AwaitResult(result), ErrorCode::SUCCESS);
}

TEST_F(ServerCalls, WithoutAnAnswerAreKnownAtTheNextStart) {
  const auto runningCalls = [] { return Storage::Get(DServerCall::runningCallsKey, ""); };
  TestConnection();
  Result result;
  calls->carSell()->Call(sale, StoreIn(result));
  calls->newsGet()->Call();  // isn't stored, since it changes nothing
  calls->caseSetSlot()->Call(Value::Map{});
  world::Frames();
  RestartGame();
  // The restart has dropped the callback, so the result stays empty although the server may have
  // answered.
  EXPECT_EQ(result, std::nullopt);
  EXPECT_EQ(runningCalls(), "carSell,caseSetSlot");

  // An answer removes just the entry of its own type: "carSell,caseSetSlot" becomes "caseSetSlot".
  Sell();
  EXPECT_EQ(runningCalls(), "caseSetSlot") << "the answered call still counts as running";
  calls->caseSetSlot()->Call(Value::Map{}, StoreIn(result));
  AwaitResult(result);
  EXPECT_EQ(runningCalls(), "");
}

// ---- protection of the server from too many calls

// The game has just made as many calls of one type as are allowed without a pause.
struct TooFrequentCalls : ServerCalls {
  TooFrequentCalls() {
    // Each call is awaited before the next one. Otherwise, the second would be refused as still in
    // progress, and wouldn't fill the quota.
    for (int i = 0; i < ServerCallFiltering::MAX_QUERIES; ++i) EXPECT_EQ(Call(calls->newsGet()), ErrorCode::SUCCESS);
    server.ForgetCalls();
  }
};

TEST_F(TooFrequentCalls, AreRefusedButNotOtherCalls) {
  EXPECT_EQ(Call(calls->newsGet()), ErrorCode::TOO_MANY_SERVER_CALLS);
  EXPECT_EQ(Call(calls->giftsGet()), ErrorCode::SUCCESS);
}

TEST_F(TooFrequentCalls, AreRefusedBeforeTheServerIsInformed) {
  bool isReported = true;
  // The callback looks at overquery at the moment of the refusal. If it could no longer be
  // started, the report would already be under way. The flag starts as true, so the test also
  // fails if the callback hasn't run when Call() returns.
  calls->newsGet()->Call(
      Value::List(), engine::Then([&](Row<DServerCall>, int) { isReported = !calls->overquery()->CanStartCall(); }));
  EXPECT_FALSE(isReported);
}

TEST_F(TooFrequentCalls, AreReportedToTheServerOnce) {
  for (int i = 0; i < 2; ++i) Call(calls->newsGet());
  // Once overquery can be started again, its answer has arrived. Two refused calls must have led
  // to a single report.
  EXPECT_TRUE(world::Await([&] { return calls->overquery()->CanStartCall(); }));
  EXPECT_EQ(server.TakeCalls(), "overquery");
}

TEST_F(TooFrequentCalls, AreAllowedAgainAfterAPause) {
  const double blockTime = ServerCallFiltering::BLOCK_TIME;  // s
  Call(calls->newsGet());
  // The steps reach .7 and 1.4 block times after the first refusal. The second call would be
  // allowed if the pause still counted from there, but it's just .7 after the latest refusal.
  for (int i = 0; i < 2; ++i) {
    Clock::realTime += .7 * blockTime;
    EXPECT_EQ(Call(calls->newsGet()), ErrorCode::TOO_MANY_SERVER_CALLS) << "the refused call hasn't restarted the pause";
  }
  Clock::realTime += blockTime + 1;
  EXPECT_EQ(Call(calls->newsGet()), ErrorCode::SUCCESS);
}

// ---- the connection test before the first call

TEST_F(ServerCalls, EachCallerOfTheConnectionTestIsAnsweredOnce) {
  const auto testConnection = [this](std::vector<int>& answers) {
    const delegateLoaded onTested(this, [&answers](Row<DServerCall>, int error) { answers.push_back(error); });
    Storage::ServerSettings().KeepAliveAndCheckLatency(onTested, {.force = true});
  };
  std::vector<int> firstAnswers, secondAnswers;
  testConnection(firstAnswers);
  testConnection(secondAnswers);
  // The second caller gets its answer at once, while the first still waits for the server. The
  // checks at the end also make sure that neither list receives a second entry.
  EXPECT_EQ(secondAnswers.size(), 1u) << "the second caller waits for the running test";
  EXPECT_TRUE(world::Await([&] { return !firstAnswers.empty(); }));
  EXPECT_THAT(firstAnswers, testing::ElementsAre(ErrorCode::SUCCESS));
  EXPECT_THAT(secondAnswers, testing::ElementsAre(ErrorCode::SUCCESS));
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
  // This reply also goes to the connection test that precedes the sale, so the test counts as not
  // done.
  server.SetAnswer([](const Request&) { return Reply{"", 500}; });
  Sell();
  EXPECT_TRUE(Storage::ServerSettings().DoesNeedToRecheckLatency());
}
