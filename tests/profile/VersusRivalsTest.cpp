#include <set>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// A new player looks for opponents. The server has none, so the computer drives.
struct VersusRivals : Player {
  const engine::Shared<VersusInfo> state = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  VersusRivals() {
    Start(existingPlayer);
    Answer("raceGetOpponents", R"({"position": 12, "raceID": "r1", "airace": 1, "aiPi": 470})");
    User().ProgressData().AddEventInfo(state);
    SetScore(0);
  }
  void SetScore(int score) const {
    state->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", score}, {"rank", 9}});
    state->SetInitialVersusRace();
  }
};

// The cars are drawn from those of the player's strength. For a new player, there are three, one for each rival.
TEST_F(VersusRivals, ComputerRivalsDriveDifferentCars) {
  for (int search = 0; search < 10; ++search) {
    AwaitSuccess([&](auto callback) { state->LoadVersusOpponents(callback); });
    std::set<std::string> cars, names;
    for (auto& rival : state->Opponents()) {
      cars.insert(rival->Car()->id);
      names.insert(rival->UserName());
    }
    EXPECT_EQ(cars.size(), state->Opponents().size()) << search;
    EXPECT_EQ(names.size(), state->Opponents().size()) << search;
  }
}

TEST_F(VersusRivals, ASearchUpdatesRankAndRace) {
  EXPECT_EQ(state->Rank(), 9);
  AwaitSuccess([&](auto callback) { state->LoadVersusOpponents(callback); });
  EXPECT_EQ(state->Rank(), 12);
  EXPECT_EQ(User().ProgressData().currentRace, state->Race());
}

TEST_F(VersusRivals, ComputerRivalsAreWeakerForNewPlayers) {
  const auto strength = [&](int score) {
    SetScore(score);
    AwaitSuccess([&](auto callback) { state->LoadVersusOpponents(callback); });
    int sum = 0;
    for (auto& rival : state->Opponents()) sum += rival->CarPI();
    return sum;
  };
  EXPECT_LT(strength(0), strength(100'000));
}

TEST_F(VersusRivals, TheSameRaceIsRarelyRepeated) {
  User().TutorialData().SetAllTutorialsAsCompleted();
  constexpr int draws = 400;
  int same = 0;
  Row<DRace> last;
  for (int seed = 1; seed <= draws; ++seed) {
    const Row<DRace> next = state->GetRaceFromSeed(seed);
    if (next == last) ++same;
    last = next;
  }
  EXPECT_LT(same, draws / 20) << "more than 5 %";
}

// ---- cancelled searches

// The player can cancel the search for rivals, and may be in another race when the server's answer arrives. The game tells races
// apart by the ids that the server gives them.
struct CancelledSearch : VersusRivals {
  static constexpr double answerTime = .3;  // s; more than an answer takes
  static constexpr const char* otherRace = "driven";

  bool hasCalledBack = false;
  static std::string& CurrentRaceID() { return User().ProgressData().currentRaceServerID; }

  void Search() {
    CurrentRaceID() = otherRace;
    hasCalledBack = false;
    state->LoadVersusOpponents(delegateLoaded(this, [this](Row<DServerCall>, int) { hasCalledBack = true; }));
  }
};

TEST_F(CancelledSearch, DoesNotAffectAnotherRace) {
  Search();
  state->StopSearching();
  EXPECT_FALSE(world::Await([&] { return CurrentRaceID() != otherRace; }, answerTime)) << "the cancelled search replaces the race";
  Search();
  EXPECT_TRUE(world::Await([&] { return CurrentRaceID() == "r1"; })) << "the next search finds no opponents";
}

TEST_F(CancelledSearch, DoesNotCallBackWhileRecordingsAreDownloaded) {
  // The recording can't be downloaded, which takes a moment to find out.
  Answer("raceGetOpponents",
      R"({"raceID": "r2", "opponentOptions": [{"userID": 21, "url": "http://127.0.0.1:1/recordings/x", "id": "x"}]})");
  Search();  // without cancelling, the search ends without opponents
  EXPECT_TRUE(world::Await([&] { return hasCalledBack; }));
  EXPECT_FALSE(state->HasOpponents());
  Search();
  EXPECT_TRUE(world::Await([&] { return CurrentRaceID() == "r2"; }));
  state->StopSearching();
  EXPECT_FALSE(world::Await([&] { return hasCalledBack; }, answerTime));
}
