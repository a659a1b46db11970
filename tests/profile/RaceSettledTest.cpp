// The rewards of a race reach the server exactly once, even if the game is killed or the connection loses answers.
#include <mutex>
#include "engine/storage/Files.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/EndAsIfKilled.h"
#include "tests/UnsentResults.h"
#include "tests/player/UnreliableConnection.h"
#include "tests/profile/RaceSettled.h"

// ---- interrupted games

TEST_F(RaceSettled, RewardsArriveOnceWheneverTheGameIsKilled) {
  Begin();
  TakeVersusMissions();
  // Kills the game a bit later in each race, until the player could have left the results screen before. Each step of the
  // settlement takes at least two frames.
  for (int frames = 1; !canLeaveResults; frames += 2) {
    SCOPED_TRACE("killed " + std::to_string(frames) + " frames after the finish");
    StartRace();
    Win();
    PlayWhileServerWorks(frames);
    EndAsIfKilled([this] { EndGame(); });

    Begin();
    ComeHome();
    ExpectAllRewardsOnce();
    ExpectMissionToWin(wins.races);
    ExpectMissionToEarn(wins.points);
  }
  EXPECT_GT(wins.races, 3) << "the results arrive too soon for this test";
}

// The player switches between two servers, and always closes the game while it sends the results of a race.
TEST_F(RaceSettled, ResultsWaitUntilThePlayerReturnsToTheirServer) {
  struct {
    server::GameServer server;
    Wins wins;
  } servers[2];
  for (int i = 0; i < 2; ++i) servers[i].server.Start(/*port=*/0, engine::Files::DataFolder() + "/server" + std::to_string(i));
  for (const int index : {0, 1, 0, 1}) {
    SCOPED_TRACE(index);
    auto& current = servers[index];
    PlayOn(current.server.Address());
    wins = current.wins;
    ComeHome();
    if (wins.races) ExpectAllRewardsOnce();

    StartRace();
    Win();
    EXPECT_TRUE(world::Await([] { return IsCallRunning(Calls().raceEnd()); }));
    current.wins = wins;
    EndGame();
  }
}

// ---- lost answers

// The server has processed a call, but its answer is lost, or reports a failure.
struct RaceSettledWithLostAnswers : RaceSettled {
  enum class Damage { Lost, ReportsFailure };

  RaceSettledWithLostAnswers() { PlayOn(connection.Address()); }
  void DamageNextAnswer(const std::string& call, Damage kind = Damage::Lost) {
    std::lock_guard lock(mutex);
    damagedCall = call;
    damage = kind;
  }
  // Returns the results of a race that the server doesn't know.
  static Value UnknownResults() {
    Value results = UnsentResults("gone");
    results.Set("cash", 5);
    return results;
  }

 private:
  void Answer(const httplib::Request& request, const std::string& answer, httplib::Response& response) {
    std::lock_guard lock(mutex);
    const bool isDamaged = !damagedCall.empty() && request.path.ends_with("/" + damagedCall);
    if (!isDamaged) return response.set_content(answer, WireFormat::contentType);
    damagedCall = "";
    if (damage == Damage::Lost) response.status = 503;
    else response.set_content(R"({"error": 0, "message": "out of order"})", WireFormat::contentType);  // 0: UNKNOWN_ERROR
  }

  std::mutex mutex;
  std::string damagedCall;  // the next answer to this call will be damaged; "": none
  Damage damage = Damage::Lost;
  UnreliableConnection connection{engine::Files::DataFolder() + "/server",
      [this](auto& request, auto& answer, auto& response) { Answer(request, answer, response); }};
};

TEST_F(RaceSettledWithLostAnswers, RepeatsTheCallsBeforeTheNextRace) {
  for (const Damage kind : {Damage::Lost, Damage::ReportsFailure}) {
    for (const char* call : {"raceEnd", "caseSetPending", "profileUpdateInventory"}) {
      SCOPED_TRACE(testing::Message() << call << (kind == Damage::Lost ? ", answer lost" : ", failure reported"));
      StartRace();
      DamageNextAnswer(call, kind);
      Win();
      EXPECT_TRUE(world::Await([this] { return canLeaveResults; }));
      EXPECT_TRUE(LevelGoalCheck::DidWinRace());
      EXPECT_TRUE(world::Finish(RaceSettlement::Settle()));
      EXPECT_TRUE(RaceSettlement::IsSettled());
      ExpectAllRewardsOnce();
    }
  }
}

TEST_F(RaceSettledWithLostAnswers, GivesUpResultsThatTheServerNeverAccepts) {
  StoreUnsentResults(UnknownResults());
  constexpr int tooMany = 20;
  int attempts = 0;
  while (!RaceSettlement::IsSettled() && attempts < tooMany) {
    ++attempts;
    DamageNextAnswer("raceEnd");
    EXPECT_TRUE(world::Finish(RaceSettlement::Settle()));
  }
  EXPECT_GT(attempts, 1) << "the first failure has discarded the results";
  EXPECT_LT(attempts, tooMany) << "no further race can start";
}

TEST_F(RaceSettledWithLostAnswers, KeepsResultsForAnotherServer) {
  Value results = UnknownResults();
  results.Set("server", "http://elsewhere/call/");
  StoreUnsentResults(results);
  RaceSettlement::StartSettling();
  EXPECT_TRUE(RaceSettlement::IsSettled()) << "the results for the other server prevent races on this one";
  EXPECT_EQ(Storage::Get("raceSettlement", ""), engine::WriteJson(results));
}

// The server stores a receipt for the last race that it has booked, which the game reads before it sends further results.
TEST_F(RaceSettledWithLostAnswers, AnUnreadableReceiptDoesNotStopTheSettlement) {
  AwaitSuccess([](auto callback) {
    Calls().sessionKeepAlive()->Call(Value::Map{{"data", Value::Map{{"raceSettlement", "damaged"}}}}, callback);
  });
  StoreUnsentResults(UnknownResults());
  EXPECT_TRUE(world::Finish(RaceSettlement::Settle()));
}
