#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"

// The server counts positions from 1, the lists of the league from 0.
TEST(Leagues, EachPositionWinsItsCase) {
  const Row<DCase> specificCase = Data_Common::InstantCases().Item(2);
  DVersusLeague league;
  league.caseIdsPerPosition = {specificCase->id, "None", "", "no such case", ""};
  league.caseTypesPerPosition = {"", "rare", "epic", "Common", ""};
  league.Init();
  const struct {
    int position;
    eCaseType type;  // None: the position wins nothing
  } cases[] = {{0, eCaseType::None}, {1, specificCase->caseType}, {2, eCaseType::Rare}, {3, eCaseType::Epic},
      {4, eCaseType::Common}, {5, eCaseType::None}, {6, eCaseType::None}};
  for (const auto& c : cases) {
    eCaseType type;
    Row<DCase> specific;
    EXPECT_EQ(league.TryGetCaseForRacePosition(c.position, type, specific), c.type != eCaseType::None) << c.position;
    EXPECT_EQ(type, c.type) << c.position;
    EXPECT_EQ(bool(specific), c.position == 1) << c.position;
  }
  EXPECT_EQ(league.FinishPositionsTheGiveCases, 4);

  EXPECT_EQ(league.GetRewardCase(/*index=*/0), specificCase);
  EXPECT_EQ(league.GetRewardCase(/*index=*/1)->caseType, eCaseType::Rare);
  EXPECT_EQ(league.GetRewardCase(/*index=*/4), nullptr);
  EXPECT_EQ(league.GetRewardCase(/*index=*/-1), nullptr);
}

TEST(Leagues, KnowTheirRacesAndIndex) {
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (Row<DRace> race : league->races) EXPECT_THAT(DVersusLeague::GetLeagueByTrackID(race->id)->races, testing::Contains(race));
  EXPECT_EQ(Data_Gameplay::VersusLeagues().Versus_1v1_League03()->GetIndexOfLeague(), 2);
}
