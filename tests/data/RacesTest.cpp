#include <gtest/gtest.h>
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/data/sheets/gameplay/OpponentSet.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/Character.h"
#include "game/profile/UserCarData.h"
#include "game/race/modes/DGameMode.h"

namespace {
// Sets up the race's opponents from the seed. Returns a text for each, with driver, strength and car.
std::vector<std::string> Rivals(DRace& race, int seed) {
  race.SetAsCurrentRace(seed);
  std::vector<std::string> rivals;
  for (const auto& rival : race.raceOpponents)
    rivals.push_back((rival->character ? rival->character->id : "") + std::to_string(rival->relativePI) + rival->carVisuals);
  return rivals;
}
std::string OpponentFromLargeSet() {  // returns the id of an opponent whose driver and car are drawn from a large set
  for (Row<DOpponent> opponent : Data_Gameplay::Opponent())
    if (opponent->opponentSet == Data_Gameplay::OpponentSet().Versus_AI()) return opponent->id;
  throw std::logic_error("no opponent uses the set Versus_AI");
}
}  // namespace

TEST(Races, TheSameSeedGivesTheSameRivals) {
  DRace race;
  race.opponents = {OpponentFromLargeSet()};
  race.numberOfOpponents = 3;
  race.IdealPI = 700;
  const auto rivals = Rivals(race, 7), others = Rivals(race, 8);
  EXPECT_EQ(rivals.size(), 3u);
  EXPECT_NE(rivals[0], rivals[1]);
  EXPECT_NE(rivals, others);
  EXPECT_EQ(rivals, Rivals(race, 7));
  for (const auto& rival : race.raceOpponents) EXPECT_TRUE(rival->VehicleDescriptor().CarData()) << "an opponent has no car";
  race.requiredTakedowns = 5;
  EXPECT_EQ(Rivals(race, 7).size(), 5u) << "there are fewer targets than required takedowns";
}

TEST(Races, NoRivalDrivesTwice) {
  DRace race;
  race.opponents = {OpponentFromLargeSet()};
  race.numberOfOpponents = 5;
  race.IdealPI = 700;
  for (int seed = -99; seed < -1; ++seed) {  // missions use negative seeds
    race.raceSeed = seed;
    race.SetupOpponents();
    std::set<Row<DOpponentCharacter>> drivers;
    for (const auto& rival : race.raceOpponents) drivers.insert(rival->character);
    EXPECT_EQ(drivers.size(), 5u) << seed;
  }
}

TEST(Races, RivalsHaveNamesAndFaces) {
  for (const Row<DOpponent> opponent : Data_Gameplay::Opponent()) {
    if (!opponent->opponentSet && !opponent->character) continue;  // never shown on a leaderboard
    const auto rival = RaceOpponent::BuildRaceOpponent(opponent, {.index = 0, .racePI = 700, .seed = 7});
    rival->SetupOpponentGhost(700);
    EXPECT_FALSE(rival->ghost->userName.empty()) << opponent->id;
    EXPECT_FALSE(rival->ghost->aiAvatar.empty()) << opponent->id;
  }
}

TEST(Races, WildcardsDoNotChangeTheirOpponentSet) {
  DRace race;
  race.opponents = {OpponentFromLargeSet()};
  race.numberOfOpponents = 20;
  race.IdealPI = 700;
  race.raceMode = DRace::eRaceMode::RaceWildcard;
  const Row<DOpponent> opponent = Data_Gameplay::Opponent().Item(race.opponents[0]);
  const std::pair range{opponent->opponentSet->relativePIMin, opponent->opponentSet->relativePIMax};
  race.SetAsCurrentRace(3);
  for (const auto& rival : race.raceOpponents) {
    EXPECT_GE(rival->relativePI, opponent->relativePI);
    constexpr int wildCardMax = 5;  // see DOpponentSet::GetRelativePI
    EXPECT_LE(rival->relativePI, opponent->relativePI + wildCardMax);
  }
  EXPECT_EQ(range, (std::pair{opponent->opponentSet->relativePIMin, opponent->opponentSet->relativePIMax}))
      << "the set has changed for other races";
}

TEST(Races, RestrictTheSelectedCar) {
  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  EXPECT_FALSE(mode.IsSelectedCarValid(&race)) << "no car is chosen";
  race.carOverride = "Car=suv";
  EXPECT_TRUE(mode.IsSelectedCarValid(&race));
  EXPECT_EQ(mode.GetPlayerCarGUID(&race), "OVERRIDE CAR");
  EXPECT_EQ(mode.GetPlayerCarDCar(&race)->id, "suv");
  race.requiredPI = 800;
  EXPECT_FALSE(race.HasPIRequirement()) << "the race provides the car";
  race.requiredPI = 0;
  race.carOverride.clear();
  race.restrictedCarTier = eCarTier::Tier3;  // the lowest tier allowed
  for (const auto& [car, mayRace] : {std::pair(/*tier 1*/ "civic", false), {/*tier 5*/ "agera", true}}) {
    mode.SelectCar(engine::MakeShared<UserCarData>("guid-1", car));
    EXPECT_EQ(mode.IsSelectedCarValid(&race), mayRace) << car;
  }
}

TEST(Races, DescribeTheirGoals) {
  using Mode = DRace::eRaceMode;
  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  race.numberOfOpponents = 3;
  race.requiredTakedowns = 4;
  const struct {
    Mode mode;
    int placement;
    const char* text;
  } cases[] = {{Mode::TimeTrial, 0, "BEAT THE CLOCK"}, {Mode::RaceAI, 1, "FINISH FIRST"}, {Mode::RaceAI, 3, "DRIVE TO THE FINISH"},
      {Mode::Takedown, 0, "TAKE DOWN 4 TARGETS"}, {Mode::Collection, 0, ""}};
  for (auto& [raceMode, placement, text] : cases) {
    race.raceMode = raceMode;
    race.requiredPlacement = placement;
    EXPECT_EQ(race.GetRaceShortDescription(), text);
  }
}

TEST(Races, HaveAnObjectiveAndACharacterWhoExplainsIt) {
  DRace race;
  race.raceMode = DRace::eRaceMode::Distance;
  race.isEndless = true;
  EXPECT_EQ(DRace::GetRaceObjectiveText(&race), "DRIVE AS FAR AS YOU CAN");
  race.objectiveCharacter = Data_UI::Character().Item(2)->id;
  EXPECT_EQ(DRace::GetRaceObjectiveCharacter(&race), Data_UI::Character().Item(2));
  race.objectiveCharacter = "nobody";
  EXPECT_EQ(DRace::GetRaceObjectiveCharacter(&race), Data_UI::Character().Char_Wrenna());
}

TEST(Races, StatisticsAreShownWithTheirUnits) {
  auto& stats = Data_Gameplay::StatsTracking();
  EXPECT_EQ(stats.Takedowns()->GetStatCopy(5.f), "x5");
  EXPECT_EQ(stats.DriftTime()->GetStatCopy(int64_t(2000)), "2.0s");  // integers are values from the server, with times in ms
  EXPECT_EQ(stats.Destruction()->GetStatCopy(1080.f), "+1,080");
  EXPECT_EQ(stats.DistanceDriven()->GetStatCopy(3219.f), "2.00 mi");
  EXPECT_EQ(DStatsTracking::GetStatFromRaceMode(DRace::eRaceMode::Airtime)->id, "AirTime");
  EXPECT_EQ(DStatsTracking::GetStatFromRaceMode(DRace::eRaceMode::RaceAI), nullptr);
}
