/*
 * Checks the sheets that races are built from: tracks, goals, opponents, prizes, leagues, upgrades
 * and a series. AllRaces() gathers the races of several sheets, so that a rule for all of them
 * takes one loop. Other tests compare sheets with each other, or guard ids and numbers that must
 * stay as they are. Most checks in loops are expectations that name the row, so one run lists
 * every bad row; assertions stand where the following lines need the result.
 */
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

// ---- races

namespace {

using RaceMode = DRace::eRaceMode;

// A new sheet with races has to be added here, or its races escape all the tests that loop over
// this list.
std::vector<Row<DRace>> AllRaces() {
  std::vector<Row<DRace>> races;
  // Each sheet has its own type, so the parameter is generic. The loop inside converts the rows to
  // their common type DRace.
  const auto add = [&](const auto& sheet) {
    for (const Row<DRace> race : sheet) races.push_back(race);
  };
  add(Data_Gameplay::TrainingRaces());
  add(Data_Gameplay::ChallengeRaces());
  add(Data_Gameplay::VersusRaces());
  add(Data_Events::LadderEventRaces());
  add(Data_Events::LeaderboardEventRaces());
  add(Data_Events::ChainEventRaces());
  add(Data_Series::SeriesRaces());
  return races;
}

}  // namespace

TEST(GameplaySheets, RacesHaveATrackWithStartAndFinish) {
  for (const Row<DRace> race : AllRaces()) {
    // A race names its track by a text, not by a reference to a row, so the track has to be looked
    // up.
    EXPECT_TRUE(Data_Gameplay::Level().ContainsKey(race->level)) << race->id;
    // All tracks have a start and a finish with the letter A, and some have no others.
    EXPECT_EQ(race->SpawnID, "A") << race->id;
    EXPECT_EQ(race->EndID, "A") << race->id;
  }
}

TEST(GameplaySheets, RacesHaveTheGoalOfTheirMode) {
  for (const Row<DRace> race : AllRaces()) {
    SCOPED_TRACE(race->id);
    // Each of these comparisons works both ways: a race of the mode needs its goal, and a race of
    // another mode must not have it. A negative time is a goal too, hence != 0 instead of > 0.
    EXPECT_EQ(race->survivalTime != 0, race->raceMode == RaceMode::Survival);  // below 0: until the end of the track
    EXPECT_EQ(race->requiredAirTime > 0, race->raceMode == RaceMode::Airtime);
    // An endless race with takedowns has no number to reach, so it must leave this at 0.
    EXPECT_EQ(race->requiredTakedowns > 0, race->raceMode == RaceMode::Takedown && !race->isEndless);
    // Endless races and races with takedowns can have a time limit, too.
    const bool isOnlyAgainstTime = race->timeLimit > 0 && !race->isEndless && race->requiredTakedowns == 0;
    // A limit of 60 seconds without required takedowns makes a race a time trial. With 5 required
    // takedowns, the same limit is just an additional condition.
    EXPECT_EQ(isOnlyAgainstTime, race->raceMode == RaceMode::TimeTrial);
  }
}

TEST(GameplaySheets, EndlessRacesGetHarderAndEnd) {
  for (const Row<DRace> race : AllRaces()) {
    if (!race->isEndless) continue;
    SCOPED_TRACE(race->id);
    EXPECT_TRUE(race->level.ends_with("Endless"));
    EXPECT_GT(race->proceduralDifficulty, 0);
    EXPECT_GT(race->timeLimit, 0);
  }
}

TEST(GameplaySheets, RacesWithOpponentsListThem) {
  for (const Row<DRace> race : AllRaces()) {
    const bool needsList = race->numberOfOpponents > 0 && !race->isEndless;  // endless races have targets instead of opponents
    // A list without need fails as well as a missing one. The length of the list isn't compared
    // with the number of opponents.
    EXPECT_EQ(!race->opponents.empty(), needsList) << race->id;
  }
}

// ---- tracks

TEST(GameplaySheets, TracksAreNamedAfterTheirPlace) {
  for (const Row<DLevel> level : Data_Gameplay::Level())
    EXPECT_EQ(level->id.starts_with("track_LA_"), level->environment == DLevel::eEnvironment::LosAngeles) << level->id;
}

// Saved replays refer to tracks by these numbers.
TEST(GameplaySheets, TracksKeepTheirNumbers) {
  std::map<int, std::string> idsByNumber;
  for (const Row<DLevel> level : Data_Gameplay::Level()) {
    EXPECT_GT(level->uniqueID, 0) << level->id;
    // emplace() doesn't overwrite. If two tracks have the same number, the first keeps its entry
    // and the second is reported.
    EXPECT_TRUE(idsByNumber.emplace(level->uniqueID, level->id).second) << level->id << " has the number of another track";
  }
  // New tracks get higher numbers. This test doesn't need to know them.
  constexpr int releasedTracks = 195;
  std::string releasedIds;
  // For a number that is gone, operator[] adds an empty id, so the gap changes the text and its
  // hash. The line feeds keep neighbouring ids apart: without them, "ab" and "c" would give the
  // same text as "a" and "bc".
  for (int number = 1; number <= releasedTracks; ++number) releasedIds += idsByNumber[number] + '\n';
  // One hash stands for the whole list of ids, so a failure doesn't tell which track has changed.
  EXPECT_EQ(TextHash(releasedIds), 45261436u) << "a released track has another number or id, or is gone";
}

// ---- opponents

TEST(GameplaySheets, OpponentsHaveEitherACharacterOrASet) {
  // The two values must differ, so an opponent with both fails, and so does one with neither.
  for (const Row<DOpponent> opponent : Data_Gameplay::Opponent())
    EXPECT_NE(bool(opponent->character), bool(opponent->opponentSet)) << opponent->id;
}

TEST(GameplaySheets, SetsKeepRepeatedCars) {
  const auto& cars = Data_Gameplay::OpponentSet().Versus_AI()->validCars;
  EXPECT_EQ(std::ranges::count(cars, "rx7"), 2) << "a car that is listed twice should be driven more often";
}

TEST(GameplaySheets, ReferencesFindIdsThatEndInABlank) {
  const Row<DOpponentCharacter> character = Data_Gameplay::OpponentSet().LA_TakedownBrakmor()->characters.at(0);
  ASSERT_TRUE(character);
  // The blank belongs to the id. If it were trimmed on one side only, the reference wouldn't find
  // its row.
  EXPECT_EQ(character->id, "Brakmorpack ");
}

// ---- prizes

TEST(GameplaySheets, EveryRankUpToTheLastWinsOnePrize) {
  constexpr int lastRank = 250;  // the last rank that wins a prize
  // The two sheets have rows of different types, and a braced list needs a single one, so both are
  // converted to DPrizeTier.
  for (const auto& tiers :
      {Data_Gameplay::ChallengeTiers().As<DPrizeTier>(), Data_Events::LeaderboardEventTiers().As<DPrizeTier>()}) {
    for (const Row<DPrizeTier> tier : tiers) {
      int nextRank = 1;
      for (const auto& prize : tier->rewardLevels) {
        // Each prize has to begin right after the one before. Prizes for the ranks 1 to 1, 2 to 10
        // and 11 to 250 take nextRank from 1 to 2, 11 and 251. If the third began at 12, rank 11
        // would win nothing, and if it began at 10, that rank would win twice.
        EXPECT_EQ(prize->firstRank, nextRank) << tier->id;
        nextRank = prize->lastRank + 1;
      }
      // This catches prizes that end too early or too late, and also a tier without prizes, where
      // nextRank is still 1.
      EXPECT_EQ(nextRank, lastRank + 1) << tier->id;
    }
  }
}

// ---- leagues

// There are ten leagues for duels, and ten for races of four players.
TEST(GameplaySheets, LeaguesOfTheSameNumberShareTheirRaces) {
  auto& leagues = Data_Gameplay::VersusLeagues();
  // The number has to be a std::string, as two plain character arrays can't be joined with +.
  for (const std::string number : {"01", "02", "03", "04", "05", "06", "07", "08", "09", "10"}) {
    const Row<DVersusLeague> duels = leagues.Item("Versus_1v1_League" + number);
    const Row<DVersusLeague> groups = leagues.Item("Versus_4p_League" + number);
    ASSERT_TRUE(duels && groups) << number;
    // The order of the races counts, too.
    EXPECT_EQ(duels->races, groups->races) << number;
  }
}

TEST(GameplaySheets, VersusRacesBelongToOneLeagueOrToTheTutorial) {
  std::map<Row<DRace>, int> leaguesWithRace;
  // Only the leagues for duels are counted. Those for four players have the same races, so each
  // race would be counted twice.
  for (const Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    if (league->id.starts_with("Versus_1v1_"))
      for (const Row<DRace> race : league->races) ++leaguesWithRace[race];
  // operator[] gives 0 for a race that no league has, which is right only for the tutorial.
  for (const Row<DRace> race : Data_Gameplay::VersusRaces())
    EXPECT_EQ(leaguesWithRace[race], race->id.starts_with("Versus_Tutorial_") ? 0 : 1) << race->id;
}

// ---- cars

static int WeakestPI(const DUpgradeData& car) { return car.CalculatePI(0); }
// Cars can differ in their highest level, so it comes from the car itself. Level 0 is the car
// without upgrades.
static int StrongestPI(const DUpgradeData& car) { return car.CalculatePI(car.maxUpgradeLevel); }

TEST(GameplaySheets, UpgradesMakeCarsStronger) {
  const DUpgradeData& bestCar = *Data_Upgrades::UpgradeData().nemesis();
  for (const Row<DUpgradeData> car : Data_Upgrades::UpgradeData()) {
    EXPECT_GT(WeakestPI(*car), 500) << car->id;
    EXPECT_GT(StrongestPI(*car), WeakestPI(*car)) << car->id;
    // The best car is in this loop too and equals itself, so the comparison has to allow equality.
    EXPECT_LE(StrongestPI(*car), StrongestPI(bestCar)) << car->id;
  }
}

// ---- series

TEST(GameplaySheets, TheCarOfTheSeriesIsStrongEnoughForItsRaces) {
  const DUpgradeData& lentCar = *Data_Upgrades::UpgradeData().escort();
  const auto& races = Data_Series::SeriesRaces();
  EXPECT_EQ(WeakestPI(lentCar), races.Item(0)->requiredPI) << "the first race should need no upgrades";
  // The last row is taken as the most demanding race; those between aren't compared. As the value
  // must be greater, not equal, the last race doesn't need a fully upgraded car.
  EXPECT_GT(StrongestPI(lentCar), races.Item(races.Length() - 1)->requiredPI);
}

TEST(GameplaySheets, TheSeriesHoldsEachOfItsRacesOnce) {
  std::vector<Row<DRace>> races;
  for (const auto round : Data_Series::Series().HeroEscort()->rounds)
    races.insert(races.end(), round->races.begin(), round->races.end());
  // The rounds, joined in their order, must give exactly the rows of the sheet. A race that is
  // missing, repeated or in another place makes the lists differ.
  EXPECT_EQ(races, Data_Series::SeriesRaces().As<DRace>().List());
}

TEST(GameplaySheets, RacesOfTheSeriesHaveTheirOwnDialogues) {
  const std::string prefix = "HeroEscort_Round_";
  for (const Row<DSeriesRace> race : Data_Series::SeriesRaces()) {
    // The prefix has to be checked first, since substr() below cuts by its length and throws if
    // the id is shorter.
    ASSERT_TRUE(race->id.starts_with(prefix)) << race->id;
    // The rest of the id is the number of the round: "HeroEscort_Round_2" needs the set
    // "Series_HeroEscort_Round2", without the last underscore.
    EXPECT_EQ(race->dialogueSet->id, "Series_HeroEscort_Round" + race->id.substr(prefix.size()));
  }
}
