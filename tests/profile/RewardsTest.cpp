#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/VersusBonuses.h"
#include "game/data/sheets/missions/AdaptiveMissionRewards.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/FillerMissions.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/missions/TutorialMissions.h"
#include "game/meta/cases/CaseRewardGenerator.h"
#include "game/meta/missions/MissionData.h"
#include "game/race/modes/DMission.h"
#include "server/Transaction.h"
#include "server/calls/CaseRewards.h"
#include "server/calls/Earnings.h"
#include "tests/profile/AllCases.h"
#include "tests/profile/Player.h"

// The server limits the rewards that the game reports. Whatever the game draws has to be within these limits.
struct Rewards : Player {
  // The tests call functions of the server directly, without a network.
  server::State state;
  server::Transaction transaction{state};

  // Returns a player of the first level, who owns two cars.
  static Value Beginner() {
    Value profile = engine::ReadJson(existingPlayer);
    profile.Set("items", Value::Map{{"c_Level", 1}});
    return profile;
  }
  // Returns a player who has all cars with all upgrades. Such a player needs no more cards, and gets cash instead.
  static Value Collector() {
    constexpr int lastLevel = 10000;  // of a car's upgrades; the server counts in ten-thousandths of the highest level
    Value profile = engine::ReadJson(existingPlayer);
    for (const Row<DCar> car : Data_Cars::car()) {
      if (!car->IsPlayable) continue;
      profile.EditMap()["cars"].Set(car->id,
          Value::Map{{"name", car->id}, {"display", "Car=" + car->id}, {"upgrade", lastLevel}, {"damage", 0}, {"slots", 5},
              {"preset", 1}});
      profile.EditMap()["items"].Set("u_" + car->id, 1000);
    }
    profile.EditMap()["items"].Set("c_Level", 20);
    return profile;
  }
  // Draws the contents of a case, and has the server book them for a player of this level.
  void ExpectContentsBooked(Row<DCase> opened, const Value& level) {
    // The game draws the contents at random.
    const auto& leagueBonuses = Data_Gameplay::VersusBonuses();
    const Row<DVersusBonus> highestBonus = leagueBonuses.Item(leagueBonuses.Length() - 1);
    const auto [items, newCars, parts] = CaseRewardGenerator::GenerateCaseRewards(opened, highestBonus)->CompileRewardsForServer();

    // The server adds the contents to the player's account.
    server::Call call{.name = "caseClaimInstant", .transaction = transaction};
    call.parameters = Value::Map{{"items", items}, {"carsAdd", newCars}, {"carParts", parts}};
    call.account = Value::Map{{"items", Value::Map{{"c_Level", level}}}};
    server::GiveCaseContents(call, opened->id, std::string(engine::EnumNames<eCaseType>::Of(opened->caseType)));

    SCOPED_TRACE(opened->id + ": " + engine::WriteJson(call.parameters));
    for (auto& [item, amount] : items.AsMap()) EXPECT_EQ(call.account["items"][item].AsLong(), amount.AsLong()) << item;
    EXPECT_EQ(call.account["cars"].Count(), newCars.Count());
    for (auto& [car, carParts] : parts.AsMap()) EXPECT_EQ(call.account["carParts"][car].Count(), carParts.Count()) << car;
  }
};

TEST_F(Rewards, OfCasesAreBookedInFull) {
  for (const Value& profile : {Beginner(), engine::ReadJson(existingPlayer), Collector()}) {
    ASSERT_EQ(Start(profile), ErrorCode::SUCCESS);
    for (const Row<DCase> opened : AllCases())
      for (int draws = 0; draws < 10; ++draws) ExpectContentsBooked(opened, profile["items"]["c_Level"]);
  }
}

TEST_F(Rewards, OfMissionsAreBookedInFull) {
  std::vector<Row<DMission>> missions;
  const auto add = [&](auto& sheet) {
    for (const Row<DMission> mission : sheet.template As<DMission>()) missions.push_back(mission);
  };
  add(Data_Missions::StoryMissions());
  add(Data_Missions::RandomMissions());
  add(Data_Missions::FillerMissions());
  add(Data_Missions::BossMissions());
  add(Data_Missions::TutorialMissions());
  for (const Row<DMission> row : missions) {
    const MissionData mission(/*slot=*/0, row, /*seed=*/-1, /*difficulty=*/1);
    int cards = mission.GetCardsAmount();
    // This is 0 for adaptive missions, since no car has completed them. Their largest reward is for common cars.
    if (row->cardsRarity == eRarity::Adaptive)
      for (const auto reward : Data_Missions::AdaptiveMissionRewards())
        cards = std::max(cards, reward->GetCardCount(eRarity::Common));

    server::Call call{.name = "missionsClaim", .transaction = transaction};
    const Value items = Value::Map{{"c_Gold", mission.GetGoldAmount()}, {"c_Star", mission.GetStarsAmount()}, {"u_civic", cards}};
    call.parameters = Value::Map{{"items", items}};
    call.account = Value::Map{};
    server::GiveMissionReward(call, row->id);
    for (auto& [item, amount] : items.AsMap())
      EXPECT_EQ(call.account["items"][item].AsLong(), amount.AsLong()) << row->id << " " << item;
  }
}
