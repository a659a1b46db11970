// The search for the rivals of a versus race.
#include <set>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// A new player. The server knows no rivals, so the computer drives.
struct VersusRivals : Player {
  const engine::Shared<VersusInfo> versus = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());

  VersusRivals() {
    Start(existingPlayer);
    Answer("raceGetOpponents", R"({"position": 12, "raceID": "r1", "airace": 1, "aiPi": 470})");
    User().ProgressData().AddEventInfo(versus);
    SetScore(0);
  }
  void SetScore(int score) const {
    versus->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", score}, {"rank", 9}});
    versus->SetInitialVersusRace();
  }
  void FindRivals() const {
    AwaitSuccess([this](auto callback) { versus->LoadVersusOpponents(callback); });
  }
};

TEST_F(VersusRivals, ASearchUpdatesRankAndRace) {
  EXPECT_EQ(versus->Rank(), 9);
  FindRivals();
  EXPECT_EQ(versus->Rank(), 12);
  EXPECT_EQ(User().ProgressData().currentRace, versus->Race());
}

// The cars are drawn from those of the player's strength. For a new player, there are three, one for each rival.
TEST_F(VersusRivals, ComputerRivalsHaveDifferentCarsAndNames) {
  for (int search = 0; search < 10; ++search) {
    FindRivals();
    std::set<std::string> cars, names;
    for (auto& rival : versus->Opponents()) {
      cars.insert(rival->Car()->id);
      names.insert(rival->UserName());
    }
    EXPECT_EQ(cars.size(), versus->Opponents().size()) << search;
    EXPECT_EQ(names.size(), versus->Opponents().size()) << search;
  }
}

TEST_F(VersusRivals, ComputerRivalsAreWeakerForNewPlayers) {
  const auto totalStrength = [&](int score) {
    SetScore(score);
    FindRivals();
    int sum = 0;
    for (auto& rival : versus->Opponents()) sum += rival->CarPI();
    return sum;
  };
  EXPECT_LT(totalStrength(0), totalStrength(100'000));
}

TEST_F(VersusRivals, TheSameRaceIsRarelyRepeated) {
  User().TutorialData().SetAllTutorialsAsCompleted();
  constexpr int draws = 400;
  int repetitions = 0;
  Row<DRace> previous;
  for (int seed = 1; seed <= draws; ++seed) {
    const Row<DRace> race = versus->GetRaceFromSeed(seed);
    if (race == previous) ++repetitions;
    previous = race;
  }
  EXPECT_LT(repetitions, draws / 20) << "more than 5 %";
}

// ---- cancelled searches

// The player can cancel a search, and may be in another race when the server's answer arrives. The game tells races apart by the
// ids that the server gives them.
struct CancelledSearch : VersusRivals {
  static constexpr double enoughForAnAnswer = .3;  // s
  bool hasCalledBack = false;

  void StartSearch() {
    CurrentRaceID() = otherRace;
    hasCalledBack = false;
    versus->LoadVersusOpponents(delegateLoaded(this, [this](Row<DServerCall>, int) { hasCalledBack = true; }));
  }
  // Waits for the server's answer. Returns whether the search has replaced the other race.
  static bool ReplacesOtherRace(double seconds = 20) {
    return world::Await([] { return CurrentRaceID() != otherRace; }, seconds);
  }

 private:
  static constexpr const char* otherRace = "driven";
  static std::string& CurrentRaceID() { return User().ProgressData().currentRaceServerID; }
};

TEST_F(CancelledSearch, DoesNotAffectAnotherRace) {
  StartSearch();
  versus->StopSearching();
  EXPECT_FALSE(ReplacesOtherRace(enoughForAnAnswer));
  StartSearch();
  EXPECT_TRUE(ReplacesOtherRace()) << "the next search finds no rivals";
}

// Test fixture: the server finds a rival, but the rival's recording can't be downloaded. The game needs a moment to notice this.
struct CancelledDownload : CancelledSearch {
  CancelledDownload() {
    Answer("raceGetOpponents",
        R"({"raceID": "r2", "opponentOptions": [{"userID": 21, "url": "http://127.0.0.1:1/recordings/x", "id": "x"}]})");
    StartSearch();
  }
};

TEST_F(CancelledDownload, DoesNotCallBack) {
  EXPECT_TRUE(ReplacesOtherRace());
  versus->StopSearching();
  EXPECT_FALSE(world::Await([&] { return hasCalledBack; }, enoughForAnAnswer));
}

TEST_F(CancelledDownload, WouldHaveFoundNoRivals) {
  EXPECT_TRUE(world::Await([&] { return hasCalledBack; }));
  EXPECT_FALSE(versus->HasOpponents());
}
