/*
 * Checks how the state of a versus mode follows the server's data, and how leagues, bonuses and
 * races are chosen from it. ParseServerData loads the state, and UpdateRaceEndVersusData then
 * applies the result of a race on top of it, so the tests call them in this order. Scores, ranks
 * and leagues are read back from the same shared state, while league limits and bonus amounts are
 * asked of the data sheets.
 */
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusBonuses.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/World.h"

using engine::Value;

// A player of races against three opponents.
struct Versus : testing::Test {
  // Declared before state, which is constructed from it.
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const engine::Shared<VersusInfo> state = engine::MakeShared<VersusInfo>(mode);
  const Row<DVersusLeague> firstLeague = Data_Gameplay::VersusLeagues().Versus_4p_League01();
  const Row<DVersusLeague> secondLeague = Data_Gameplay::VersusLeagues().Versus_4p_League02();
};

// ---- leagues

TEST_F(Versus, AWonRaceChangesScoreAndRank) {
  state->ParseServerData(Value::Map{{"league", firstLeague->id}, {"score", 750}, {"rank", 9}});
  // Loaded data is the starting point and not a change, so this stays 0 until a race result
  // arrives.
  EXPECT_EQ(state->ScoreChange(), 0);
  state->UpdateRaceEndVersusData(Value::Map{{"change", 100}, {"score", 850}, {"rank", 4}});
  EXPECT_EQ(state->Score(), 850);
  EXPECT_EQ(state->ScoreChange(), 100);
  // Going from rank 9 to rank 4 gives -5, so a negative change means a smaller rank number.
  EXPECT_EQ(state->RankChange(), 4 - 9);
}

TEST_F(Versus, AWonRaceCanLeadToTheNextLeague) {
  Progress().AddEventInfo(state);  // the league's bonus applies to the whole profile
  state->ParseServerData(Value::Map{{"league", firstLeague->id}});
  EXPECT_EQ(state->CurrentLeagueIndex(), 0);
  EXPECT_EQ(DVersusBonus::GetPlayerVersusBonus(), firstLeague->bonus);

  state->UpdateRaceEndVersusData(Value::Map{{"league", secondLeague->id}, {"bestLeague", secondLeague->id}});
  EXPECT_EQ(state->CurrentLeague(), secondLeague);
  EXPECT_EQ(state->CurrentLeagueIndex(), 1);
  EXPECT_EQ(state->BestLeague(), secondLeague);
  EXPECT_EQ(DVersusBonus::GetPlayerVersusBonus(), secondLeague->bonus);
}

TEST_F(Versus, ARaceResultWithoutALeagueMeansTheFirstOne) {
  state->ParseServerData(Value::Map{{"league", secondLeague->id}, {"bestLeague", secondLeague->id}});
  // The two missing keys act differently: without "league" the current league falls back to the
  // first, but without "bestLeague" the best one stays the second.
  state->UpdateRaceEndVersusData(Value::Map{{"score", 0}});
  EXPECT_EQ(state->CurrentLeague(), firstLeague);
  EXPECT_EQ(state->BestLeague(), secondLeague);
}

TEST_F(Versus, AClaimedPrizeIsNoLongerPending) {
  state->ParseServerData(Value::Map{{"league", secondLeague->id}, {"pendingPrizeLeague", secondLeague->id}});
  EXPECT_EQ(state->PendingPrizeLeague(), secondLeague);
  state->ClaimedPendingPrizeLeague();
  // The pending league becomes null, but the claimed one is remembered in PrizeClaimedLeague.
  EXPECT_FALSE(state->PendingPrizeLeague());
  EXPECT_EQ(state->PrizeClaimedLeague, secondLeague);
}

TEST_F(Versus, EachLeagueBeginsAtAScore) {
  constexpr int startOfSecondLeague = 800;
  // A score below 0 has no league. 799 still belongs to the first and 800 to the second, while a
  // score far above the last start stays in the last league.
  EXPECT_FALSE(mode->GetLeagueByScore(-1));
  EXPECT_EQ(mode->GetLeagueByScore(0), firstLeague);
  EXPECT_EQ(mode->GetLeagueByScore(startOfSecondLeague - 1), firstLeague);
  EXPECT_EQ(mode->GetLeagueByScore(startOfSecondLeague), secondLeague);
  EXPECT_EQ(mode->GetLeagueByScore(2'000'000), mode->leagues.back());
}

TEST_F(Versus, BonusesOnlyApplyWhileTheyAreEnabled) {
  const auto rules = Data_Gameplay::Settings().Globals();
  rules->useVersusBonuses = true;
  // The bonus is a fraction added to the amount: 10 + 10 * 0.5 = 15. When bonuses are disabled,
  // the amount comes back unchanged.
  EXPECT_EQ(DVersusBonus::ConvertBonusAmount(10, .5f), 15);
  EXPECT_EQ(DVersusBonus::ConvertBonusAmount(10, .25f), 12);  // 12.5, rounded
  rules->useVersusBonuses = false;
  EXPECT_EQ(DVersusBonus::ConvertBonusAmount(10, .5f), 10);
}

// ---- races

TEST_F(Versus, TheSameRaceRarelyComesTwiceInARow) {
  Tutorials().SetAllTutorialsAsCompleted();  // the tutorial prescribes the first races
  state->ParseServerData(Value::Map{{"league", "Versus_4p_League05"}});
  int repetitions = 0;
  Row<DRace> previous;
  // previous is null at first, so seed 0 has nothing to repeat, and 200 seeds give 199 pairs of
  // neighbours.
  for (int seed = 0; seed < 200; ++seed) {
    const Row<DRace> race = state->GetRaceFromSeed(seed);
    if (race == previous) ++repetitions;
    previous = race;
  }
  // The limit is far below the 15 expected by chance, so a choice that ignores the preceding race
  // would hardly pass.
  EXPECT_LT(repetitions, 5) << "by chance, about 15 races would be repeated";
}
