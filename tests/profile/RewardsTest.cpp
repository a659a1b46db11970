// The server limits the rewards that the game reports. Whatever the game draws has to be within these limits.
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

struct Rewards : Player {
  server::State state;
  server::Transaction transaction{state};

  // Has the server handle a call that reports rewards, and checks that the player gets all of them. Calls the server's function
  // directly, without a network.
  //   reported   "items", "carsAdd" and "carParts"
  //   level      of the player
  //   handle     the server's function for this kind of reward
  void ExpectGiven(const Value& reported, int64_t level, const std::function<void(server::Call&)>& handle) {
    server::Call call{.name = "test",
        .parameters = reported,
        .account = Value::Map{{"items", Value::Map{{"c_Level", level}}}},
        .transaction = transaction};
    handle(call);

    SCOPED_TRACE(engine::WriteJson(reported));
    for (auto& [item, amount] : reported["items"].AsMap()) EXPECT_EQ(call.account["items"][item].AsLong(), amount.AsLong()) << item;
    EXPECT_EQ(call.account["cars"].Count(), reported["carsAdd"].Count());
    for (auto& [car, parts] : reported["carParts"].AsMap()) EXPECT_EQ(call.account["carParts"][car].Count(), parts.Count()) << car;
  }
};

// ---- cases

struct CaseRewards : Rewards {
  // Returns a player of the first level, who owns two cars.
  static Value Beginner() {
    Value profile = engine::ReadJson(existingPlayer);
    profile.Set("items", Value::Map{{"c_Level", 1}});
    return profile;
  }
  // Returns a player who has all cars with all upgrades. Such a player needs no more cards, and gets cash instead.
  static Value Collector() {
    constexpr int lastLevel = 10'000;  // of a car's upgrades; the server counts in ten-thousandths of the highest level
    Value cars, items = Value::Map{{"c_Level", 20}};
    for (const Row<DCar> car : Data_Cars::car()) {
      if (!car->IsPlayable) continue;
      cars.Set(car->id,
          Value::Map{{"name", car->id}, {"display", "Car=" + car->id}, {"upgrade", lastLevel}, {"damage", 0}, {"slots", 5},
              {"preset", 1}});
      items.Set("u_" + car->id, 1000);
    }
    Value profile = engine::ReadJson(existingPlayer);
    profile.Set("cars", cars);
    profile.Set("items", items);
    return profile;
  }
  // Draws the contents of a case, with the highest bonus.
  static Value DrawContents(Row<DCase> opened) {
    const auto& leagueBonuses = Data_Gameplay::VersusBonuses();
    const Row<DVersusBonus> highestBonus = leagueBonuses.Item(leagueBonuses.Length() - 1);
    const auto [items, newCars, parts] = CaseRewardGenerator::GenerateCaseRewards(opened, highestBonus)->CompileRewardsForServer();
    return Value::Map{{"items", items}, {"carsAdd", newCars}, {"carParts", parts}};
  }
};

TEST_F(CaseRewards, AreGivenInFull) {
  for (const Value& profile : {Beginner(), engine::ReadJson(existingPlayer), Collector()}) {
    ASSERT_EQ(Start(profile), ErrorCode::SUCCESS);
    const int64_t level = profile["items"]["c_Level"].AsLong();
    for (const Row<DCase> opened : AllCases()) {
      SCOPED_TRACE(opened->id);
      const std::string type(engine::EnumNames<eCaseType>::Of(opened->caseType));
      for (int draws = 0; draws < 10; ++draws)
        ExpectGiven(DrawContents(opened), level, [&](server::Call& call) { server::GiveCaseContents(call, opened->id, type); });
    }
  }
}

// ---- missions

struct MissionRewards : Rewards {
  static std::vector<Row<DMission>> AllMissions() {
    std::vector<Row<DMission>> missions;
    const auto add = [&](auto& sheet) {
      for (const Row<DMission> mission : sheet.template As<DMission>()) missions.push_back(mission);
    };
    add(Data_Missions::StoryMissions());
    add(Data_Missions::RandomMissions());
    add(Data_Missions::FillerMissions());
    add(Data_Missions::BossMissions());
    add(Data_Missions::TutorialMissions());
    return missions;
  }
  // Returns the highest number of cards that the mission can bring.
  static int MaxCards(const MissionData& mission) {
    if (mission.Mission()->cardsRarity != eRarity::Adaptive) return mission.GetCardsAmount();
    // The number depends on the car that has completed the mission. Common cars get most.
    int cards = 0;
    for (const auto reward : Data_Missions::AdaptiveMissionRewards())
      cards = std::max(cards, reward->GetCardCount(eRarity::Common));
    return cards;
  }
};

TEST_F(MissionRewards, AreGivenInFull) {
  for (const Row<DMission> row : AllMissions()) {
    SCOPED_TRACE(row->id);
    const MissionData mission(/*slot=*/0, row, /*seed=*/-1, /*difficulty=*/1);
    const Value items =
        Value::Map{{"c_Gold", mission.GetGoldAmount()}, {"c_Star", mission.GetStarsAmount()}, {"u_civic", MaxCards(mission)}};
    ExpectGiven(Value::Map{{"items", items}}, /*level=*/1, [&](server::Call& call) { server::GiveMissionReward(call, row->id); });
  }
}
