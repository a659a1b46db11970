/*
 * Tests how a race gets its rivals, the player's car, its texts and its statistics. Rivals are
 * drawn from an opponent's set by a seed, and one fixture repeats such draws to compare them. The
 * other fixture ties a race to a game mode, which decides about the car and supplies the texts.
 * Sheet rows are shared by all tests, so the tests change only their own DRace and DGameMode
 * objects.
 */
#include <gtest/gtest.h>
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/Character.h"
#include "game/profile/UserCarData.h"
#include "game/race/modes/DGameMode.h"

namespace {

// Test fixture: a race with five rivals. Their drivers and cars are drawn from a large set.
struct RivalsOfARace : testing::Test {
  static constexpr int rivalCount = 5;
  const Row<DOpponent> opponent = Data_Gameplay::Opponent().Versus_AI();
  DRace race;

  RivalsOfARace() {
    // One opponent is listed but five are requested, so this single entry has to yield all the
    // rivals.
    race.opponents = {opponent->id};
    race.numberOfOpponents = rivalCount;
    race.IdealPI = 700;
  }

  // Draws the rivals with this seed, and describes the driver, strength and car of each.
  std::vector<std::string> Draw(int seed) {
    // Making the race current also draws its rivals and replaces those of an earlier draw. That is
    // why Draw returns texts: they can still be compared after the next call.
    race.SetAsCurrentRace(seed);
    std::vector<std::string> descriptions;
    for (const auto& rival : race.raceOpponents)
      descriptions.push_back(rival->character->id + " " + std::to_string(rival->relativePI) + " " + rival->carVisuals);
    return descriptions;
  }
};

// A race whose texts and conditions come from a game mode.
struct RaceOfAMode : testing::Test {
  DGameMode mode;
  DRace race;
  // Mode and race are members of the same fixture, so the pointer stays valid for the whole test.
  RaceOfAMode() { race.gameMode = &mode; }
};

}  // namespace

// ---- rivals

TEST_F(RivalsOfARace, FollowFromTheSeed) {
  const std::vector<std::string> rivals = Draw(7);
  EXPECT_EQ(rivals.size(), rivalCount);
  EXPECT_NE(Draw(8), rivals);
  // Another seed was used in between, so equal rivals show that the result depends on the seed and
  // not on earlier draws.
  EXPECT_EQ(Draw(7), rivals);
}

TEST_F(RivalsOfARace, HaveCars) {
  Draw(7);
  // A rival stores its car as text. This checks that the text leads to a car that exists.
  for (const auto& rival : race.raceOpponents) EXPECT_TRUE(rival->VehicleDescriptor().CarData()) << rival->carVisuals;
}

TEST_F(RivalsOfARace, AreDifferentDrivers) {
  for (int seed = -99; seed < 100; ++seed) {  // missions use negative seeds
    // Sets the seed and draws directly, without making the race current. The loop covers 199
    // seeds, since a repeated driver may turn up with only a few of them.
    race.raceSeed = seed;
    race.SetupOpponents();
    std::set<Row<DOpponentCharacter>> drivers;
    for (const auto& rival : race.raceOpponents) drivers.insert(rival->character);
    EXPECT_EQ(drivers.size(), rivalCount) << seed;
  }
}

TEST_F(RivalsOfARace, AreAsManyAsTheRequiredTakedowns) {
  // Seven takedowns are needed but five opponents requested. The number of rivals must rise to
  // seven, or the goal couldn't be reached.
  race.requiredTakedowns = rivalCount + 2;
  Draw(7);
  EXPECT_EQ(race.raceOpponents.size(), race.requiredTakedowns);
}

TEST_F(RivalsOfARace, AreUpTo5PIBetterInWildcardRaces) {
  race.raceMode = DRace::eRaceMode::RaceWildcard;
  race.numberOfOpponents = 20;  // so many that their random values should reach both limits
  Draw(3);
  for (const auto& rival : race.raceOpponents) {
    // Both limits are inclusive. The bonus is added to the opponent's own relativePI, so a value
    // of 10 there would allow 10 to 15.
    EXPECT_GE(rival->relativePI, opponent->relativePI);
    EXPECT_LE(rival->relativePI, opponent->relativePI + 5);
  }
}

// Other races use the same set of opponents, so drawing rivals mustn't change it.
TEST_F(RivalsOfARace, LeaveTheirSetUnchangedInWildcardRaces) {
  const DOpponentSet& set = *opponent->opponentSet;
  // The limits are copied before the draw because set refers to the shared row. Reading them
  // through it afterwards would compare the row with itself.
  const int min = set.relativePIMin;
  const int max = set.relativePIMax;
  race.raceMode = DRace::eRaceMode::RaceWildcard;
  Draw(3);
  EXPECT_EQ(set.relativePIMin, min);
  EXPECT_EQ(set.relativePIMax, max);
}

TEST(Races, RivalsHaveNamesAndFaces) {
  for (const Row<DOpponent> opponent : Data_Gameplay::Opponent()) {
    if (!opponent->opponentSet && !opponent->character) continue;  // never shown on a leaderboard
    const auto rival = RaceOpponent::BuildRaceOpponent(opponent, {.racePI = 700, .seed = 7});
    // The name and the avatar are read from the ghost, so it has to be set up before the checks.
    rival->SetupOpponentGhost(700);
    EXPECT_FALSE(rival->ghost->userName.empty()) << opponent->id;
    EXPECT_FALSE(rival->ghost->aiAvatar.empty()) << opponent->id;
  }
}

// ---- the player's car

TEST_F(RaceOfAMode, NeedsAChosenCar) { EXPECT_FALSE(mode.IsSelectedCarValid(&race)); }

TEST_F(RaceOfAMode, CanProvideTheCar) {
  // The override names its car after "Car=". No car has been selected, yet the choice is valid,
  // and the GUID is a fixed text instead of that of an owned car.
  race.carOverride = "Car=suv";
  race.requiredPI = 800;
  EXPECT_TRUE(mode.IsSelectedCarValid(&race));
  EXPECT_EQ(mode.GetPlayerCarGUID(&race), "OVERRIDE CAR");
  EXPECT_EQ(mode.GetPlayerCarDCar(&race)->id, "suv");
  EXPECT_FALSE(race.HasPIRequirement()) << "the requirement only applies to the player's own cars";
}

TEST_F(RaceOfAMode, CanRequireATier) {
  race.restrictedCarTier = eCarTier::Tier3;  // the lowest tier allowed
  for (const auto& [car, mayRace] : {std::pair(/*tier 1*/ "civic", false), {/*tier 5*/ "agera", true}}) {
    // Each pass replaces the selected car. Both have the same GUID, so the result can depend only
    // on the car's tier: 1 is below the required 3, and 5 is above it.
    mode.SelectCar(engine::MakeShared<UserCarData>("guid-1", car));
    EXPECT_EQ(mode.IsSelectedCarValid(&race), mayRace) << car;
  }
}

// ---- texts

TEST_F(RaceOfAMode, DescribesItsGoal) {
  using Mode = DRace::eRaceMode;
  race.numberOfOpponents = 3;
  race.requiredTakedowns = 4;
  // In a RaceAI race, the placement chooses the text: 1 asks for the win, 3 just for reaching the
  // finish. The 4 in the takedown text comes from requiredTakedowns, not from the three opponents.
  // A mode without a text gives an empty one.
  const struct {
    Mode raceMode;
    int requiredPlacement;
    const char* text;
  } cases[] = {
      {Mode::TimeTrial, 0, "BEAT THE CLOCK"},
      {Mode::RaceAI, 1, "FINISH FIRST"},
      {Mode::RaceAI, 3, "DRIVE TO THE FINISH"},
      {Mode::Takedown, 0, "TAKE DOWN 4 TARGETS"},
      {Mode::Collection, 0, ""},
  };
  for (auto& [raceMode, requiredPlacement, text] : cases) {
    // The race is reused, so both fields are set in every pass and nothing is left over from the
    // previous case.
    race.raceMode = raceMode;
    race.requiredPlacement = requiredPlacement;
    EXPECT_EQ(race.GetRaceShortDescription(), text);
  }
}

TEST(Races, HaveAnObjective) {
  // This race has no game mode, so the objective must follow from the race's own fields.
  DRace race;
  race.raceMode = DRace::eRaceMode::Distance;
  race.isEndless = true;
  EXPECT_EQ(DRace::GetRaceObjectiveText(&race), "DRIVE AS FAR AS YOU CAN");
}

TEST(Races, HaveACharacterWhoExplainsTheObjective) {
  const Row<DStoryCharacter> anyCharacter = Data_UI::Character().Item(2);
  const Row<DStoryCharacter> defaultCharacter = Data_UI::Character().Char_Wrenna();
  DRace race;
  race.objectiveCharacter = anyCharacter->id;
  EXPECT_EQ(DRace::GetRaceObjectiveCharacter(&race), anyCharacter);
  // An id that matches no character leads to the default one instead of null, so there is always
  // someone to speak the objective.
  race.objectiveCharacter = "nobody";
  EXPECT_EQ(DRace::GetRaceObjectiveCharacter(&race), defaultCharacter);
}

// ---- statistics

TEST(Races, StatisticsAreShownWithTheirUnits) {
  auto& stats = Data_Gameplay::StatsTracking();
  // The type of the argument matters: a float is in the game's units, so 3219 m / 1609.344 gives
  // 2.00 miles, while the integer 2000 is divided by 1000 to give seconds. Passing a time as the
  // wrong type would change it a thousandfold.
  EXPECT_EQ(stats.Takedowns()->GetStatCopy(5.f), "x5");
  EXPECT_EQ(stats.DriftTime()->GetStatCopy(int64_t(2000)), "2.0s");  // integers are values from the server, with times in ms
  EXPECT_EQ(stats.Destruction()->GetStatCopy(1080.f), "+1,080");
  EXPECT_EQ(stats.DistanceDriven()->GetStatCopy(3219.f), "2.00 mi");
}

TEST(Races, SomeRaceModesHaveTheirOwnStatistic) {
  EXPECT_EQ(DStatsTracking::GetStatFromRaceMode(DRace::eRaceMode::Airtime)->id, "AirTime");
  // Modes without a statistic give null, so callers have to check the result before using it.
  EXPECT_EQ(DStatsTracking::GetStatFromRaceMode(DRace::eRaceMode::RaceAI), nullptr);
}
