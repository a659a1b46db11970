#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"

// The server counts positions from 1, the lists of the league from 0.
TEST(Leagues, CellsDefineTheCaseOfEachPosition) {
  const Row<DCase> specificCase = Data_Common::InstantCases().Item(2);  // any case
  const struct {
    const char* rule;
    std::string caseId, caseType;  // cells of the sheet
    eCaseType wonType;             // None: the position wins nothing
  } positions[] = {
      {"an id selects a specific case", specificCase->id, "", specificCase->caseType},
      {"with the id None, the type counts", "None", "rare", eCaseType::Rare},
      {"without an id, the type counts", "", "epic", eCaseType::Epic},
      {"with an unknown id, the type counts", "no such case", "Common", eCaseType::Common},
      {"the type None wins nothing", "", "None", eCaseType::None},
      {"without an id and a type, the position wins nothing", "", "", eCaseType::None},
  };
  DVersusLeague league;
  for (const auto& p : positions) {
    league.caseIdsPerPosition.push_back(p.caseId);
    league.caseTypesPerPosition.push_back(p.caseType);
  }
  league.Init();
  eCaseType type;
  Row<DCase> specific;
  for (int index = 0; index < int(std::size(positions)); ++index) {
    const auto& p = positions[index];
    EXPECT_EQ(league.TryGetCaseForRacePosition(index + 1, type, specific), p.wonType != eCaseType::None) << p.rule;
    EXPECT_EQ(type, p.wonType) << p.rule;
    EXPECT_EQ(specific, p.caseId == specificCase->id ? specificCase : nullptr) << p.rule;
  }
  for (int outside : {0, int(std::size(positions)) + 1})
    EXPECT_FALSE(league.TryGetCaseForRacePosition(outside, type, specific)) << outside;
  EXPECT_EQ(league.FinishPositionsTheGiveCases, 4);
}

TEST(Leagues, TheCaseOfAPositionCanBeShown) {
  const Row<DCase> specificCase = Data_Common::InstantCases().Item(2);  // any case
  DVersusLeague league;
  league.caseIdsPerPosition = {specificCase->id, "", ""};
  league.caseTypesPerPosition = {"", "rare", "None"};
  league.Init();
  EXPECT_EQ(league.GetRewardCase(/*index=*/0), specificCase);
  EXPECT_EQ(league.GetRewardCase(/*index=*/1)->caseType, eCaseType::Rare);
  EXPECT_EQ(league.GetRewardCase(/*index=*/2), nullptr);
  EXPECT_EQ(league.GetRewardCase(/*index=*/-1), nullptr);
}

TEST(Leagues, KnowTheirRacesAndIndex) {
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (Row<DRace> race : league->races) {
      const Row<DVersusLeague> found = DVersusLeague::GetLeagueByTrackID(race->id);
      EXPECT_THAT(found->races, testing::Contains(race));
    }
  EXPECT_EQ(Data_Gameplay::VersusLeagues().Versus_1v1_League03()->GetIndexOfLeague(), 2);
}
