// The rewards of a race reach the server exactly once, even if the game is killed or the connection loses answers.
#include <mutex>
#include <optional>
#include "engine/storage/Files.h"
#include "game/race/modes/RaceSettlement.h"
#include "tests/EndAsIfKilled.h"
#include "tests/player/UnreliableConnection.h"
#include "tests/profile/RaceSettled.h"

// ---- a killed game

TEST_F(RaceSettled, RewardsArriveOnceWheneverTheGameIsKilled) {
  Begin();
  TakeVersusMissions();
  bool isOver = false;  // the player could leave the results screen before the game was killed
  for (int frames = 1; !isOver; frames += 2) {
    SCOPED_TRACE("killed " + std::to_string(frames) + " frames after the finish");
    std::optional<RaceBench> bench(std::in_place);
    Win(*bench, [&] { isOver = true; });
    for (int frame = 0; frame < frames; ++frame) {
      world::Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));  // for the server
    }
    EndAsIfKilled([&] {
      bench.reset();
      engine::Reset();
    });

    Begin();
    ComeHome();
    ExpectAllRewardsOnce();
    ExpectMissionProgress(0, races);
    ExpectMissionProgress(1, points);
  }
  EXPECT_GT(races, 3) << "the results arrive too soon for this test";
}

// The game is killed while it sends the results of a race. The next race takes place on another server.
TEST_F(RaceSettled, ResultsWaitUntilThePlayerReturnsToTheirServer) {
  struct {
    server::GameServer server;
    int races = 0;
    int points = 0;
  } places[2];
  for (int i = 0; i < 2; ++i) places[i].server.Start(0, engine::Files::DataFolder() + "/server" + std::to_string(i));
  for (const int at : {0, 1, 0, 1}) {
    SCOPED_TRACE(at);
    auto& place = places[at];
    Storage::ServerSettings().SetServerURL(place.server.Address());
    Begin();
    races = place.races;
    points = place.points;
    ComeHome();
    if (races) ExpectAllRewardsOnce();

    std::optional<RaceBench> bench(std::in_place);
    Win(*bench, [] {});
    EXPECT_TRUE(world::Await([] { return !Calls().raceEnd()->CanStartCall(); }));
    place.races = races;
    place.points = points;
    bench.reset();
    engine::Reset();
  }
}

// ---- lost answers

// The server has processed a call, but its answer is lost, or reports a failure.
struct RaceSettledWithLostAnswers : RaceSettled {
  enum class Damage { Lost, ReportsFailure };

  RaceSettledWithLostAnswers() {
    Storage::ServerSettings().SetServerURL(connection.Address());
    Begin();
  }
  void DamageNextAnswer(const std::string& call, Damage kind = Damage::Lost) {
    std::lock_guard lock(mutex);
    damagedCall = call;
    damage = kind;
  }
  // Returns results, as the game stores them, of a race that the server doesn't know.
  static Value UnknownResults() {
    return Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"},
        {"results", Value::Map{{"raceID", "gone"}, {"won", 1}}}, {"step", 0}, {"cash", 5}};
  }

 private:
  void Answer(const httplib::Request& request, const std::string& answer, httplib::Response& response) {
    std::lock_guard lock(mutex);
    if (damagedCall.empty() || !request.path.ends_with("/" + damagedCall))
      return response.set_content(answer, WireFormat::contentType);
    damagedCall = "";
    if (damage == Damage::Lost) response.status = 503;
    else response.set_content(R"({"error": 0, "message": "out of order"})", WireFormat::contentType);
  }

  std::mutex mutex;
  std::string damagedCall;  // "": none
  Damage damage = Damage::Lost;
  UnreliableConnection connection{engine::Files::DataFolder() + "/server", 100,
      [this](auto& request, auto& answer, auto& response) { Answer(request, answer, response); }};
};

TEST_F(RaceSettledWithLostAnswers, RepeatsTheCallsBeforeTheNextRace) {
  for (const Damage kind : {Damage::Lost, Damage::ReportsFailure}) {
    for (const char* call : {"raceEnd", "caseSetPending", "profileUpdateInventory"}) {
      SCOPED_TRACE(testing::Message() << call << (kind == Damage::Lost ? ", answer lost" : ", failure reported"));
      RaceBench bench;
      bool isOver = false;
      DamageNextAnswer(call, kind);
      Win(bench, [&] { isOver = true; });
      EXPECT_TRUE(world::Await([&] { return isOver; }));
      EXPECT_TRUE(LevelGoalCheck::DidWinRace());
      world::Finish(RaceSettlement::Settle());
      EXPECT_TRUE(RaceSettlement::IsSettled());
      ExpectAllRewardsOnce();
    }
  }
}

TEST_F(RaceSettledWithLostAnswers, GivesUpResultsThatTheServerNeverAccepts) {
  Storage::Set("raceSettlement", engine::WriteJson(UnknownResults()));
  for (int attempt = 1; attempt <= 6; ++attempt) {
    DamageNextAnswer("raceEnd");
    EXPECT_FALSE(RaceSettlement::IsSettled()) << "attempt " << attempt;
    world::Finish(RaceSettlement::Settle());
  }
  EXPECT_TRUE(RaceSettlement::IsSettled()) << "no further race can start";
}

TEST_F(RaceSettledWithLostAnswers, KeepsResultsForAnotherServer) {
  Value results = UnknownResults();
  results.Set("server", "http://elsewhere/call/");
  Storage::Set("raceSettlement", engine::WriteJson(results));
  RaceSettlement::Complete();
  EXPECT_TRUE(RaceSettlement::IsSettled());
  EXPECT_EQ(Storage::Get("raceSettlement", ""), engine::WriteJson(results));
}

TEST_F(RaceSettledWithLostAnswers, AcceptsAnUnreadableReceiptOfTheLastRace) {
  AwaitAnswer([](const auto& answer) {
    Calls().sessionKeepAlive()->Call(Value::Map{{"data", Value::Map{{"raceSettlement", "damaged"}}}}, answer);
  });
  Storage::Set("raceSettlement", engine::WriteJson(UnknownResults()));
  EXPECT_TRUE(world::Finish(RaceSettlement::Settle()));
}
