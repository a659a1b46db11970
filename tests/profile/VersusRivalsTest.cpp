#include <set>
#include "data/sheets/gameplay/Versus.h"
#include "meta/versus/VersusInfo.h"
#include "profile/UserProgressData.h"
#include "profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

// Where the set has enough cars of their strength: for a new player it has three.
TEST_F(Player, TheComputersDriversComeInDifferentCars) {
  Start(knownPlayer);
  Answer("raceGetOpponents", R"({"position": 9, "raceID": "r1", "airace": 1, "aiPi": 470})");
  const auto state = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  user().ProgressData().AddEventInfo(state);
  state->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 0}, {"rank", 9}});
  state->SetInitialVersusRace();
  for (int search = 0; search < 10; ++search) {
    EXPECT_EQ(Ask([&](auto callback) { state->LoadVersusOpponents(callback); }), ErrorCode::SUCCESS);
    std::set<std::string> cars, names;
    for (auto& rival : state->Opponents()) {
      cars.insert(rival->Car()->id);
      names.insert(rival->UserName());
    }
    EXPECT_TRUE(cars.size() == state->Opponents().size() && names.size() == cars.size()) << search;
  }
}
