// The results that the game sends to the server at the end of a race. In them, "won" is 1 or 0.
#include "game/boot/Main.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/profile/RaceEnds.h"
#include "toolkit/framework/UIScreenManager.h"

// Checks what a finished race reports: each test puts known values into the car, LevelGoalCheck or
// the tracked stats, and compares them with the raceEnd call that Finish returns. SetUpFinish
// overwrites the places and the number of crashes, so a test changes the player only after it and
// before Finish. The fixtures for daily runs, chain events and duels first register the info of
// their event with the player's progress. Leaving the game in mid-race is the exception: it is
// reported by raceAppSuspend, without Finish.
TEST_F(RaceEnds, ResultsContainPlacesAndDamage) {
  DGameMode mode;
  DRace race;
  SetUpFinish(&mode, &race);
  bench.player->AddHealth(-30);
  const Value sent = Finish(&mode);
  EXPECT_EQ(sent["raceID"].AsText(), raceId);
  EXPECT_EQ(sent["won"].AsInt(), 1);
  EXPECT_EQ(sent["gridPosn"].AsInt(), gridPlace);
  EXPECT_EQ(sent["finishPosn"].AsInt(), finishPlace);
  EXPECT_EQ(sent["carDamage"].AsInt(), 30);
  EXPECT_EQ(sent["numCrashes"].AsInt(), crashes);
}

TEST_F(RaceEnds, TakedownRacesAlwaysHaveTheSameTime) {
  constexpr int takedowns = 4;
  constexpr int timeOfTakedownRaces = 10'000;  // ms
  DGameMode mode;
  DRace race;
  // This requirement makes it a takedown race. The number of takedowns that is sent comes from the
  // tracked stats instead, so both are set.
  race.requiredTakedowns = takedowns;
  SetUpFinish(&mode, &race);
  GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().Takedowns(), takedowns);
  const Value sent = Finish(&mode);
  EXPECT_EQ(sent["takedowns"].AsInt(), takedowns);
  EXPECT_EQ(sent["finishTime"].AsInt(), timeOfTakedownRaces);
}

TEST_F(RaceEnds, LeavingTheGameDuringARaceReportsTheDamage) {
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  challenge->SelectCar(car);
  SetUpFinish(challenge, challenge->races[0]);
  bench.player->AddHealth(-30);
  UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
  world::Make<::Main>()->AtFocus(/*hasFocus=*/false);
  // AtFocus gives no sign of when the call has been sent, so frames run until the id of the race
  // arrives. Only then is the damage checked.
  EXPECT_TRUE(world::Await([&] { return Sent("raceAppSuspend")["raceID"].AsText() == raceId; }));
  EXPECT_EQ(Sent("raceAppSuspend")["carDamage"].AsInt(), 30);
}

// ---- daily runs, in which players drive as far as they can

struct DailyRunEnds : RaceEnds {
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  // Tests change this object after it has been registered, and Finish takes the changes into
  // account.
  const engine::Shared<ChallengeInfo> today = engine::MakeShared<ChallengeInfo>(challenge);

  DailyRunEnds() {
    progress.AddEventInfo(today);
    // Already done here, so tests only add what differs and then call Finish.
    SetUpFinish(challenge, challenge->races[0]);
  }
};

TEST_F(DailyRunEnds, ResultsContainDistanceAndCheckpoints) {
  LevelGoalCheck::RegisterCheckpoint();
  LevelGoalCheck::RegisterCheckpoint();
  const Value sent = Finish(challenge);
  EXPECT_EQ(sent["score"].AsLong(), distance);
  EXPECT_EQ(sent["raceMeta"]["checkpointCount"].AsInt(), 2);
}

TEST_F(DailyRunEnds, ResultsContainTheCashEarned) {
  constexpr int cash = 75;
  // Nothing of the 500 is used up, so all 75 fit under the cap.
  today->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", 0}}}});
  today->RegisterRaceForCashCap();
  today->TryAddToCashCapAwarded(cash);
  EXPECT_EQ(Finish(challenge)["raceCash"].AsInt(), cash);
}

TEST_F(DailyRunEnds, AWreckCountsAsAWinWithoutAPlace) {
  bench.player->DidCrash = true;
  const Value sent = Finish(challenge);
  EXPECT_EQ(sent["won"].AsInt(), 1) << "every daily run counts, even if its score is low";
  // SetUpFinish has stored first place, so the -1 shows that the wreck overrides the place.
  EXPECT_EQ(sent["finishPosn"].AsInt(), -1);
}

// ---- chain events: their races count different scores, the first one the distance

struct ChainRaceEnds : RaceEnds {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const Row<DRace> race = chain->races[0];

  ChainRaceEnds() { progress.AddEventInfo(engine::MakeShared<ChainEventInfo>(chain)); }
};

TEST_F(ChainRaceEnds, ResultsContainTheScoreAndTheBonusForDrifting) {
  GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // s
  SetUpFinish(chain, race);
  const Value sent = Finish(chain);
  EXPECT_EQ(sent["distance"].AsInt(), distance);
  // Only the sign is checked, since the amount depends on the game's data.
  EXPECT_GT(sent["bonusCash"].AsInt(), 0);
}

TEST_F(ChainRaceEnds, CashOfAnUnfinishedRaceDoesNotCountForTheNext) {
  constexpr int cashOfUnfinishedRace = 30, cashOfNextRace = 50;
  chain->SelectCar(car);
  // Starts two races without finishing the first. The result has to be 50; 80 would mean that the
  // cash of both was added up.
  for (const int cash : {cashOfUnfinishedRace, cashOfNextRace}) {
    StartRace(chain, race);
    progress.TryAwardRaceCash(cash);
  }
  // Doesn't start another race, so the cash of the second one is still there to be sent.
  SetUpFinish(chain, race);
  EXPECT_EQ(Finish(chain)["raceCash"].AsInt(), cashOfNextRace);
}

// ---- duels: versus races of two cars

struct DuelEnds : RaceEnds {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_1v1();
  const Row<DVersusLeague> secondLeague = versus->leagues[1];
  const Row<DRace> race = secondLeague->races[0];

  DuelEnds() {
    const auto standing = engine::MakeShared<VersusInfo>(versus);
    // The player's league has to be the one that the race belongs to.
    standing->ParseServerData(Value::Map{{"league", secondLeague->id}, {"score", 900}, {"rank", 2}});
    progress.AddEventInfo(standing);
  }
};

TEST_F(DuelEnds, OnlyTheFirstPlaceWins) {
  for (const int place : {1, 2, 6}) {  // the league's list of points has two places, so 6 is beyond its end
    // Records a win for each place, so the 0 for places 2 and 6 can only come from the place
    // itself.
    SetUpFinish(versus, race);
    bench.player->FinishPosition = place - 1;
    EXPECT_EQ(Finish(versus)["won"].AsInt(), place == 1 ? 1 : 0) << "place " << place;
  }
}

TEST_F(DuelEnds, AWreckLoses) {
  SetUpFinish(versus, race);
  // Comes after SetUpFinish, which records a win in first place: declining to drive on has to
  // overrule that.
  bench.race->RaceExtenderReject();
  EXPECT_EQ(Finish(versus)["won"].AsInt(), 0);
}
