#include <gtest/gtest.h>
#include <map>
#include <set>
#include "core/TextHash.h"
#include "game/data/sheets/events/ChainEventRaces.h"
#include "game/data/sheets/events/LadderEventRaces.h"
#include "game/data/sheets/events/LeaderboardEventRaces.h"
#include "game/data/sheets/events/LeaderboardEventTiers.h"
#include "game/data/sheets/gameplay/ChallengeRaces.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/gameplay/OpponentCharacter.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/data/sheets/upgrades/UpgradeData.h"

using RaceMode = DRace::eRaceMode;

// The race mode of each row must agree with its goals, time limit and opponents.
TEST(GameplaySheets, EveryRaceCanBeWonAndLost) {
  const Rows<DRace> sheets[] = {Data_Gameplay::TrainingRaces().As<DRace>(), Data_Gameplay::ChallengeRaces().As<DRace>(),
      Data_Gameplay::VersusRaces().As<DRace>(), Data_Events::LadderEventRaces().As<DRace>(),
      Data_Events::LeaderboardEventRaces().As<DRace>(), Data_Events::ChainEventRaces().As<DRace>(),
      Data_Series::SeriesRaces().As<DRace>()};
  for (auto& races : sheets) {
    for (auto race : races) {
      SCOPED_TRACE(race->id);
      EXPECT_TRUE(Data_Gameplay::Level().ContainsKey(race->level));
      EXPECT_EQ(race->SpawnID, "A");  // each track has a start and a finish with the letter A
      EXPECT_EQ(race->EndID, "A");
      EXPECT_EQ(race->raceMode == RaceMode::Survival, race->survivalTime != 0);
      EXPECT_EQ(race->raceMode == RaceMode::Airtime, race->requiredAirTime > 0);
      EXPECT_EQ(race->raceMode == RaceMode::Takedown && !race->isEndless, race->requiredTakedowns > 0);
      // Endless races and races with takedowns can have a time limit, too.
      const bool isOnlyAgainstTime = race->timeLimit > 0 && !race->isEndless && !race->requiredTakedowns;
      EXPECT_EQ(race->raceMode == RaceMode::TimeTrial, isOnlyAgainstTime);
      if (race->isEndless) {  // an endless track has a time limit and a highest difficulty, but no list of opponents
        EXPECT_TRUE(race->level.ends_with("Endless"));
        EXPECT_GT(race->timeLimit, 0);
        EXPECT_GT(race->proceduralDifficulty, 0);
        EXPECT_TRUE(race->opponents.empty());
      } else {
        EXPECT_EQ(race->opponents.empty(), race->numberOfOpponents == 0);
      }
    }
  }
}

TEST(GameplaySheets, LevelsKeepTheirNumbers) {
  std::map<int, std::string> byNumber;
  for (auto level : Data_Gameplay::Level()) {
    EXPECT_GT(level->uniqueID, 0) << level->id;
    EXPECT_TRUE(byNumber.emplace(level->uniqueID, level->id).second) << level->id;
    EXPECT_EQ(level->environment == DLevel::eEnvironment::LosAngeles, level->id.starts_with("track_LA_")) << level->id;
  }
  // Saved replays contain these numbers, so new levels get higher ones. They need not be added here.
  std::string known;
  for (int number = 1; number <= 195; ++number) known += byNumber[number] + '\n';
  EXPECT_EQ(TextHash(known), 45261436u) << "a level that players have driven has another number or name, or is gone";
}

TEST(GameplaySheets, RivalsComeFromTheirSets) {
  auto versus = Data_Gameplay::OpponentSet().Versus_AI();
  EXPECT_EQ(std::ranges::count(versus->validCars, "rx7"), 2) << "listed twice, it is driven more often";
  EXPECT_FALSE(versus->validPaints.empty());
  EXPECT_FALSE(versus->characters.empty());
  EXPECT_EQ(Data_Gameplay::OpponentSet().LA_TakedownBrakmor()->characters[0],
      Data_Gameplay::OpponentCharacter().Item("Brakmorpack "));  // the id in the sheet ends in a blank
  for (auto opponent : Data_Gameplay::Opponent())
    EXPECT_NE(bool(opponent->character), bool(opponent->opponentSet)) << opponent->id << " needs either a character or a set";
}

TEST(GameplaySheets, EveryRankUpToTheLastWinsOnePrize) {
  constexpr int lastRank = 250;  // the last rank that wins a prize
  for (auto tiers : {Data_Gameplay::ChallengeTiers().As<DPrizeTier>(), Data_Events::LeaderboardEventTiers().As<DPrizeTier>()}) {
    for (auto tier : tiers) {
      int next = 1;
      for (auto prize : tier->rewardLevels) {
        EXPECT_EQ(prize->firstRank, next) << tier->id;
        next = prize->lastRank + 1;
      }
      EXPECT_EQ(next, lastRank + 1) << tier->id;
    }
  }
}

TEST(GameplaySheets, LeaguesOfTheSameNumberShareTheirRaces) {
  auto& leagues = Data_Gameplay::VersusLeagues();
  auto& races = Data_Gameplay::VersusRaces();
  std::set<Row<DRace>> offered;
  for (int number = 1; number <= 10; ++number) {
    const std::string league = std::string(number < 10 ? "0" : "") + std::to_string(number);
    auto duel = leagues.Item("Versus_1v1_League" + league), group = leagues.Item("Versus_4p_League" + league);
    ASSERT_TRUE(duel && group) << number;
    EXPECT_EQ(duel->races, group->races) << duel->id;
    for (auto race : duel->races) EXPECT_TRUE(offered.insert(race).second) << race->id << " is in two leagues";
  }
  for (auto race : races)
    EXPECT_NE(offered.contains(race), race->id.starts_with("Versus_Tutorial_"))
        << race->id << " must belong either to a league or to the tutorial";
}

// Returns the performance index of a car without upgrades, and with all of them.
static std::pair<int, int> IndexRange(const DUpgradeData& car) {
  return {car.CalculatePI(0), car.CalculatePI(car.maxUpgradeLevel)};
}

TEST(GameplaySheets, CarsAreStrongEnoughForTheirRaces) {
  auto& cars = Data_Upgrades::UpgradeData();
  for (auto car : cars) {
    auto [weakest, strongest] = IndexRange(*car);
    EXPECT_GT(weakest, 500) << car->id;
    EXPECT_LT(weakest, strongest) << car->id;
    EXPECT_LE(strongest, IndexRange(*cars.nemesis()).second) << car->id;
  }
  // Without upgrades, the series' car is just strong enough for the first race; with all of them, it is strong enough for the last.
  auto [weakest, strongest] = IndexRange(*cars.escort());
  const auto& races = Data_Series::SeriesRaces();
  EXPECT_EQ(weakest, races.Item(0)->requiredPI);
  EXPECT_GT(strongest, races.Item(races.Length() - 1)->requiredPI);
}

TEST(GameplaySheets, SeriesHoldsEachOfItsRacesOnce) {
  std::vector<Row<DRace>> races;
  for (auto round : Data_Series::Series().HeroEscort()->rounds) races.insert(races.end(), round->races.begin(), round->races.end());
  ASSERT_EQ(int(races.size()), Data_Series::SeriesRaces().Length());
  const std::string prefix = "HeroEscort_Round_";
  for (int i = 0; i < int(races.size()); ++i) {
    auto race = Data_Series::SeriesRaces().Item(i);
    EXPECT_EQ(races[i], race);
    ASSERT_TRUE(race->id.starts_with(prefix)) << race->id;
    EXPECT_EQ(race->dialogueSet->id, "Series_HeroEscort_Round" + race->id.substr(prefix.size()));
  }
}
