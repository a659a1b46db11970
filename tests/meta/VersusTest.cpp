#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusBonuses.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/World.h"

using engine::Value;

TEST(Versus, AWonRaceCanLeadToTheNextLeague) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const auto state = engine::MakeShared<VersusInfo>(versus);
  Storage::User().ProgressData().AddEventInfo(state);
  state->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 750}, {"rank", 9}});
  EXPECT_EQ(state->CurrentLeagueIndex(), 0);
  EXPECT_EQ(state->ScoreChange(), 0);
  const Row<DVersusLeague> first = Data_Gameplay::VersusLeagues().Versus_4p_League01();
  EXPECT_EQ(DVersusBonus::GetPlayerVersusBonus(), first->bonus);

  state->UpdateRaceEndVersusData(Value::Map{{"league", "Versus_4p_League02"}, {"bestLeague", "Versus_4p_League02"},
      {"pendingPrizeLeague", "Versus_4p_League02"}, {"change", 100}, {"score", 850}, {"rank", 4}});
  const Row<DVersusLeague> second = Data_Gameplay::VersusLeagues().Versus_4p_League02();
  EXPECT_EQ(state->CurrentLeague(), second);
  EXPECT_EQ(state->CurrentLeagueIndex(), 1);
  EXPECT_EQ(state->BestLeague(), second);
  EXPECT_EQ(state->ScoreChange(), 100);
  EXPECT_EQ(state->RankChange(), -5);
  EXPECT_EQ(state->Score(), 850);
  EXPECT_EQ(DVersusBonus::GetPlayerVersusBonus(), second->bonus);
}

TEST(Versus, AnAnswerWithoutALeagueKeepsIt) {
  VersusInfo state(Data_Gameplay::Versus().Versus_4p());
  state.ParseServerData(Value::Map{{"league", "Versus_4p_League02"}});
  state.UpdateRaceEndVersusData(Value::Map{{"score", 860}});
  EXPECT_EQ(state.CurrentLeague(), Data_Gameplay::VersusLeagues().Versus_4p_League02());
}

TEST(Versus, AClaimedPrizeIsNoLongerPending) {
  VersusInfo state(Data_Gameplay::Versus().Versus_4p());
  state.ParseServerData(Value::Map{{"league", "Versus_4p_League02"}, {"pendingPrizeLeague", "Versus_4p_League02"}});
  ASSERT_TRUE(state.PendingPrizeLeague());
  state.ClaimedPendingPrizeLeague();
  EXPECT_EQ(state.PrizeClaimedLeague, Data_Gameplay::VersusLeagues().Versus_4p_League02());
  EXPECT_FALSE(state.PendingPrizeLeague());
}

TEST(Versus, EachLeagueBeginsAtAScore) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  EXPECT_FALSE(versus->GetLeagueByScore(-1));
  const struct {
    int score;
    int league;                                              // index
  } cases[] = {{0, 0}, {799, 0}, {800, 1}, {2'000'000, 9}};  // the second league begins at 800
  for (auto [score, league] : cases) EXPECT_EQ(versus->GetLeagueByScore(score), versus->leagues[league]) << score;
}

TEST(Versus, TheSameRaceRarelyComesTwiceInARow) {
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  VersusInfo state(Data_Gameplay::Versus().Versus_4p());
  state.ParseServerData(Value::Map{{"league", "Versus_4p_League05"}});
  int repetitions = 0;
  Row<DRace> previous;
  for (int seed = 0; seed < 200; ++seed) {
    const Row<DRace> race = state.GetRaceFromSeed(seed);
    if (race == previous) ++repetitions;
    previous = race;
  }
  EXPECT_LT(repetitions, 5) << "by chance, about 15 races would be repeated";
}

TEST(Versus, BonusesOnlyApplyWhileTheyAreEnabled) {
  const auto rules = Data_Gameplay::Settings().Globals();
  rules->useVersusBonuses = true;
  EXPECT_EQ(DVersusBonus::ConvertBonusAmount(10, .5f), 15);
  EXPECT_EQ(DVersusBonus::ConvertBonusAmount(10, .25f), 12);  // 12.5, rounded
  rules->useVersusBonuses = false;
  EXPECT_EQ(DVersusBonus::ConvertBonusAmount(10, .5f), 10);
}
