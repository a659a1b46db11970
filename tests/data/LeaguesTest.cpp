#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"

// ---- the cases that a league awards

namespace {

struct LeagueWithCases : testing::Test {
  const Row<DCase> anyCase = Data_Common::InstantCases().Item(2);
  DVersusLeague league;
  eCaseType type = eCaseType::None;
  Row<DCase> specificCase;

  // Sets the types and ids of the league's cases. Both lists are ordered by position, beginning with the winner.
  void SetCells(std::vector<std::string> caseIds, std::vector<std::string> caseTypes) {
    league.caseIdsPerPosition = std::move(caseIds);
    league.caseTypesPerPosition = std::move(caseTypes);
    league.Init();
  }
  // Sets type and specificCase. Returns false if the position wins no case. position: from 1
  bool FindCase(int position) { return league.TryGetCaseForRacePosition(position, type, specificCase); }
};

}  // namespace

TEST_F(LeagueWithCases, CanAwardASpecificCase) {
  SetCells({anyCase->id}, {"Common"});
  EXPECT_TRUE(FindCase(1));
  EXPECT_EQ(specificCase, anyCase);
  EXPECT_EQ(type, anyCase->caseType);
}

TEST_F(LeagueWithCases, AwardsACaseOfTheTypeIfThereIsNoSpecificOne) {
  for (const char* id : {"", "None", "no such case"}) {
    SetCells({id}, {"rare"});
    EXPECT_TRUE(FindCase(1)) << id;
    EXPECT_EQ(specificCase, nullptr) << id;
    EXPECT_EQ(type, eCaseType::Rare) << id;
  }
}

TEST_F(LeagueWithCases, AwardsNothingWithoutAType) {
  for (const char* noType : {"", "None"}) {
    SetCells({""}, {noType});
    EXPECT_FALSE(FindCase(1)) << noType;
    EXPECT_EQ(type, eCaseType::None) << noType;
  }
}

TEST_F(LeagueWithCases, AwardsNothingToPositionsOutsideTheLists) {
  SetCells({anyCase->id}, {"", "Epic"});
  EXPECT_FALSE(FindCase(0));
  EXPECT_TRUE(FindCase(1));
  EXPECT_TRUE(FindCase(2));
  EXPECT_FALSE(FindCase(3));
}

TEST_F(LeagueWithCases, KnowsTheLastPositionThatWinsACase) {
  SetCells({anyCase->id}, {"", "None", "Epic", "None"});
  EXPECT_EQ(league.FinishPositionsTheGiveCases, 3);
}

TEST_F(LeagueWithCases, CanShowTheCaseOfAPosition) {
  SetCells({anyCase->id, "", ""}, {"", "rare", "None"});
  EXPECT_EQ(league.GetRewardCase(/*index=*/0), anyCase);
  EXPECT_EQ(league.GetRewardCase(/*index=*/1)->caseType, eCaseType::Rare);
  EXPECT_EQ(league.GetRewardCase(/*index=*/2), nullptr);
  EXPECT_EQ(league.GetRewardCase(/*index=*/-1), nullptr);
}

// ---- the leagues of the sheet

TEST(Leagues, AreFoundByTheirRaces) {
  for (const Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (const Row<DRace> race : league->races) {
      const Row<DVersusLeague> found = DVersusLeague::GetLeagueByTrackID(race->id);  // several leagues can have the race
      EXPECT_THAT(found->races, testing::Contains(race));
    }
}

TEST(Leagues, KnowTheirIndex) { EXPECT_EQ(Data_Gameplay::VersusLeagues().Versus_1v1_League03()->GetIndexOfLeague(), 2); }
