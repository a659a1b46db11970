#include <set>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct VersusRivals : Player {
  const engine::Shared<VersusInfo> state = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  VersusRivals() {
    Start(existingPlayer);
    Answer("raceGetOpponents", R"({"position": 12, "raceID": "r1", "airace": 1, "aiPi": 470})");
    user().ProgressData().AddEventInfo(state);
    state->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 0}, {"rank", 9}});
    state->SetInitialVersusRace();
  }
};

// The cars are drawn from a set, which has to contain enough cars of the player's strength: for a new player, it has three, one for
// each rival.
TEST_F(VersusRivals, ComputerRivalsDriveDifferentCars) {
  for (int search = 0; search < 10; ++search) {
    EXPECT_EQ(AwaitAnswer([&](auto callback) { state->LoadVersusOpponents(callback); }), ErrorCode::SUCCESS);
    std::set<std::string> cars, names;
    for (auto& rival : state->Opponents()) {
      cars.insert(rival->Car()->id);
      names.insert(rival->UserName());
    }
    EXPECT_EQ(cars.size(), state->Opponents().size()) << search;
    EXPECT_EQ(names.size(), cars.size()) << search;
    EXPECT_EQ(state->Rank(), 12) << "the answer contains the new rank";
    EXPECT_EQ(user().ProgressData().currentRace, state->Race());
  }
}

TEST_F(VersusRivals, ComputerRivalsAreWeakerForNewPlayers) {
  const auto strength = [&](int score) {
    state->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", score}, {"rank", 9}});
    state->SetInitialVersusRace();
    AwaitAnswer([&](auto callback) { state->LoadVersusOpponents(callback); });
    int sum = 0;
    for (auto& rival : state->Opponents()) sum += rival->CarPI();
    return sum;
  };
  EXPECT_LT(strength(0), strength(100'000));
}

TEST_F(VersusRivals, TheSameRaceIsRarelyRepeated) {
  user().TutorialData().SetAllTutorialsAsCompleted();
  constexpr int draws = 400;
  int same = 0;
  Row<DRace> last;
  for (int seed = 1; seed <= draws; ++seed) {
    const Row<DRace> next = state->GetRaceFromSeed(seed);
    if (next == last) ++same;
    last = next;
  }
  EXPECT_LT(same, draws / 20);
}

// The player may be in another race when the answer arrives, and the server identifies races by the id that it assigns.
TEST_F(VersusRivals, ACancelledSearchDoesNotAffectAnotherRace) {
  std::string& race = user().ProgressData().currentRaceServerID;
  for (const bool isCancelled : {true, false, true}) {
    race = "driven";
    state->LoadVersusOpponents(delegateLoaded(this, [](Row<DServerCall>, int) {}));
    if (isCancelled) state->StopSearching();
    world::Await([&] { return race != "driven"; }, isCancelled ? .3 : 20);
    EXPECT_EQ(race, isCancelled ? "driven" : "r1");
  }
  // The search may also end after opponents were found, while their recordings are being downloaded.
  Answer("raceGetOpponents",
      R"({"raceID": "r2", "opponentOptions": [{"userID": 21, "url": "http://127.0.0.1:1/recordings/x", "id": "x"}]})");
  for (const bool isCancelled : {false, true}) {
    bool begins = false;
    race = "driven";
    state->LoadVersusOpponents(delegateLoaded(this, [&](Row<DServerCall>, int) { begins = true; }));
    EXPECT_TRUE(world::Await([&] { return race == "r2"; }));
    if (isCancelled) state->StopSearching();
    world::Await([&] { return begins; }, isCancelled ? .3 : 20);
    EXPECT_NE(begins, isCancelled);
    if (begins) {
      EXPECT_FALSE(state->HasOpponents()) << "the opponent's recording can't be downloaded";
    }
  }
}
