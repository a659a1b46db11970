// The results that the game sends to the server at the end of a race, and how it handles the answer.
#include "game/boot/Main.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/profile/RaceEnds.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using Reason = ENUM_ServerInvalidationReason;

// ---- results: "won" is 1 or 0; see RaceEnds.h for raceId, gridPlace, place, crashes and distance

TEST_F(RaceEnds, PlainRaceSendsPlaceDamageAndTakedowns) {
  DGameMode mode;
  DRace race;
  race.level = "track_LA_RVR_QRY_redRiver";
  constexpr int takedowns = 4;
  race.requiredTakedowns = takedowns;
  SetUpFinish(&mode, &race);
  GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().Takedowns(), takedowns);
  bench.player->AddHealth(-30);
  const Value sent = Finish(&mode);
  EXPECT_EQ(sent["raceID"].AsText(), raceId);
  EXPECT_EQ(sent["won"].AsInt(), 1);
  EXPECT_EQ(sent["gridPosn"].AsInt(), gridPlace);
  EXPECT_EQ(sent["finishPosn"].AsInt(), place);
  EXPECT_EQ(sent["carDamage"].AsInt(), 30);
  EXPECT_EQ(sent["numCrashes"].AsInt(), crashes);
  EXPECT_EQ(sent["takedowns"].AsInt(), takedowns);
  constexpr int timeOfTakedownRaces = 10'000;  // ms; the same for all that are won
  EXPECT_EQ(sent["finishTime"].AsInt(), timeOfTakedownRaces);
  EXPECT_EQ(progress.previousRaceServerID, raceId);
  EXPECT_EQ(progress.currentRaceServerID, "");
}

TEST_F(RaceEnds, DailyRunSendsDistanceCashAndCheckpoints) {
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  const auto daily = engine::MakeShared<ChallengeInfo>(challenge);
  constexpr int cash = 75;
  daily->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", 0}}}});
  daily->RegisterRaceForCashCap();
  daily->TryAddToCashCapAwarded(cash);
  progress.AddEventInfo(daily);

  SetUpFinish(challenge, challenge->races[0]);
  LevelGoalCheck::RegisterCheckpoint();
  LevelGoalCheck::RegisterCheckpoint();
  bench.player->DidCrash = true;
  server.SetAnswer([](const Request& request) {
    const Value leaders = Value::List{Value::Map{{"userID", 5}, {"name", "Ada"}}};
    return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"leaderboard", leaders}});
  });

  const Value sent = Finish(challenge);
  EXPECT_EQ(sent["won"].AsInt(), 1) << "a daily run that ended with a wreck counts as lost";
  EXPECT_EQ(sent["finishPosn"].AsInt(), -1) << "a wrecked car has a place";
  EXPECT_EQ(sent["score"].AsLong(), distance);
  EXPECT_EQ(sent["raceCash"].AsInt(), cash);
  EXPECT_EQ(sent["raceMeta"]["checkpointCount"].AsInt(), 2);
  ASSERT_TRUE(daily->TopPlayers()[0]) << "the results screen has no leader to show";
  EXPECT_EQ(daily->TopPlayers()[0]->UserName(), "Ada");
}

TEST_F(RaceEnds, ChainEventSendsCashAndItsOwnStat) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const auto chainInfo = engine::MakeShared<ChainEventInfo>(chain);
  constexpr int cash = 30;
  chainInfo->AddCashEarned(cash);
  progress.AddEventInfo(chainInfo);
  GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // s
  SetUpFinish(chain, chain->races[0]);

  const Value sent = Finish(chain);
  EXPECT_EQ(sent["raceCash"].AsInt(), cash);
  EXPECT_GT(sent["bonusCash"].AsInt(), 0) << "drifting has earned no bonus";
  EXPECT_EQ(sent["distance"].AsInt(), distance) << "this race is about distance";
}

TEST_F(RaceEnds, EachRaceOfAChainPaysItsOwnCash) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  progress.AddEventInfo(engine::MakeShared<ChainEventInfo>(chain));
  chain->SelectCar(car);
  constexpr int cashOfFirstRace = 30, cashOfSecondRace = 50;

  // The first race isn't finished. Its cash mustn't count for the second one.
  SetUpFinish(chain, chain->races[0]);
  progress.TryAwardRaceCash(cashOfFirstRace);

  StartRace(chain);
  progress.currentRaceServerID = raceId;
  progress.TryAwardRaceCash(cashOfSecondRace);
  EXPECT_EQ(Finish(chain)["raceCash"].AsInt(), cashOfSecondRace);
}

// A versus race of two cars, in the second league.
struct DuelEnds : RaceEnds {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_1v1();
  const Row<DVersusLeague> league = versus->leagues[1];
  const Row<DRace> race = league->races[0];

  DuelEnds() {
    const auto standing = engine::MakeShared<VersusInfo>(versus);
    standing->ParseServerData(Value::Map{{"league", league->id}, {"score", 900}, {"rank", 2}});
    progress.AddEventInfo(standing);
  }
};

TEST_F(DuelEnds, OnlyTheFirstPlaceWins) {
  for (const int finishPlace : {1, 2, 6}) {
    SetUpFinish(versus, race);
    bench.player->FinishPosition = finishPlace - 1;
    EXPECT_EQ(Finish(versus)["won"].AsInt(), finishPlace == 1 ? 1 : 0) << "place " << finishPlace;
  }
}

TEST_F(DuelEnds, AWreckLoses) {
  SetUpFinish(versus, race);
  bench.race->RaceExtenderReject();
  EXPECT_EQ(Finish(versus)["won"].AsInt(), 0);
}

TEST_F(RaceEnds, LeavingTheGameDuringARaceReportsTheDamage) {
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  challenge->SelectCar(car);
  SetUpFinish(challenge, challenge->races[0]);
  bench.player->AddHealth(-30);
  UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
  world::Make<::Main>()->AtFocus(/*hasFocus=*/false);
  EXPECT_TRUE(world::Await([&] { return server.Sent("raceAppSuspend")["raceID"].AsText() == raceId; }));
  EXPECT_EQ(server.Sent("raceAppSuspend")["carDamage"].AsInt(), 30);
}

// ---- cases

// A versus race in the sixth league.
struct VersusRaceEnds : RaceEnds {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Row<DVersusLeague> league = versus->leagues[5];
  const Row<DRace> race = league->races[0];

  VersusRaceEnds() {
    const auto standing = engine::MakeShared<VersusInfo>(versus);
    standing->ParseServerData(Value::Map{{"league", league->id}, {"score", 5000}, {"rank", 2}});
    progress.AddEventInfo(standing);
    versus->SelectCar(car);
    SetUpFinish(versus, race);  // also chooses the race, which StartRace needs
    StartRace(versus);
  }
  // The player crosses the finish line.
  void ReachFinish(int finishPlace) {
    SetUpFinish(versus, race);  // the start and earlier finishes have left other results
    LevelGoalCheck::ReachedNode(finishPlace);
  }
  // Ends the race. Returns the id of the case that the game requests; "": none.
  std::string CaseAwardedAtTheEnd() {
    server.ForgetCalls();
    Finish(versus);
    return server.HasReceived("caseSetPending") ? server.Sent("caseSetPending")["caseID"].AsText() : "";
  }
  std::string NextCase() const { return DCase::GetCase(user.CaseData().GetNextSlotCaseType())->id; }
};

TEST_F(VersusRaceEnds, TheFirstTwoPlacesAwardACase) {
  EXPECT_EQ(progress.currentRace->requiredPlacement, 2) << "a place that awards a case doesn't count as won";
  const std::pair<int, std::string> casesByPlace[] = {{1, NextCase()}, {2, "Common"}, {3, ""}, {4, ""}};
  for (auto& [finishPlace, expectedCase] : casesByPlace) {
    ReachFinish(finishPlace);
    EXPECT_EQ(CaseAwardedAtTheEnd(), expectedCase) << "place " << finishPlace;
  }
  EXPECT_EQ(server.Sent("caseSetPending")["caseLeague"].AsText(), league->id) << "the league determines the bonus of the case";
}

TEST_F(VersusRaceEnds, QuittingAwardsNoCase) {
  ReachFinish(/*finishPlace=*/1);
  bench.race->QuitRace();
  EXPECT_EQ(CaseAwardedAtTheEnd(), "");
}

TEST_F(VersusRaceEnds, TheTutorialHasACaseOfItsOwn) {
  user.TutorialData().SetTutorialProgress(Tutorial::VersusRace1, VersusStep::DriveRace, {.forceIfLess = true});
  ReachFinish(/*finishPlace=*/1);
  EXPECT_EQ(CaseAwardedAtTheEnd(), "Tutorial_Versus_Step1");
}

TEST_F(RaceEnds, AWinAwardsTheCaseOfTheRace) {
  const Value pending =
      engine::ReadJson(R"({"status": "ok", "pendingCases": {"p1": {"caseID": "SeriesChapterEscort_Round01", "type": "Series"}}})");
  server.SetAnswer([pending](const Request& request) {
    return request.call == "caseSetPending" ? GameServerDouble::Ok(request, pending.AsMap()) : GameServerDouble::Ok(request);
  });

  DGameMode plain;
  DRace race;
  race.level = "track_LA_RVR_QRY_redRiver";
  race.rewardCaseID = "SeriesChapterEscort_Round01";
  for (const bool wins : {false, true}) {
    SetUpFinish(&plain, &race);
    if (!wins) SetDefeat();
    Finish(&plain);
    EXPECT_EQ(server.Sent("caseSetPending")["caseID"].AsText(), wins ? race.rewardCaseID : "");
    EXPECT_EQ(user.CaseData().AreAnyInstantCasesPending(), wins);
  }
}

// ---- the server's answer

TEST_F(RaceEnds, TheServerAcceptsAWinOrVoidsIt) {
  const struct {
    Value::Map reply;
    Reason reason;
    int error = ErrorCode::SUCCESS;
    bool countsAsFirstWin = true;  // false if the server has voided the win
  } cases[] = {
      {.reply = {{"won", 1}, {"status", "ok"}}, .reason = Reason::None},
      {.reply = {{"status", "ok"}}, .reason = Reason::None},
      {.reply = {{"won", 0}, {"status", "ok"}}, .reason = Reason::Unknown, .countsAsFirstWin = false},
      {.reply = {{"won", 1}, {"error", int(Reason::Takedown)}}, .reason = Reason::Takedown, .countsAsFirstWin = false},
      {.reply = {}, .reason = Reason::UnhandledError, .error = ErrorCode::EVENT_NO_ROUND_SET},
      {.reply = {}, .reason = Reason::UnhandledError, .error = ErrorCode::RACE_PAST_GRACE_PERIOD},
      // The server itself has failed, so the results are sent again later.
      {.reply = {}, .reason = Reason::None, .error = ErrorCode::UNKNOWN_ERROR},
  };
  DGameMode mode;
  DRace race;
  for (auto& [reply, reason, code, countsAsFirstWin] : cases) {
    SCOPED_TRACE(testing::Message() << engine::WriteJson(reply) << ", error " << code);
    server.SetAnswer([reply = reply, code = code](const Request& request) {
      if (request.call != "raceEnd") return GameServerDouble::Ok(request);
      return code == ErrorCode::SUCCESS ? GameServerDouble::Ok(request, reply) : GameServerDouble::Error(code);
    });

    SetUpFinish(&mode, &race);
    LevelGoalCheck::Invalidate(Reason::None);  // forgets the previous answer
    Finish(&mode);

    EXPECT_EQ(error, code);
    EXPECT_EQ(LevelGoalCheck::ServerInvalidationReason(), reason);
    EXPECT_EQ(LevelGoalCheck::DidWinRace(), reason == Reason::None);
    EXPECT_EQ(progress.wasLastRaceFirstWin, countsAsFirstWin);
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(RaceEnds, ALateDailyRunIsInvalidEvenIfLost) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  progress.AddEventInfo(engine::MakeShared<ChallengeInfo>(daily));
  server.SetAnswer([](const Request& request) {
    return request.call == "raceEnd" ? GameServerDouble::Error(ErrorCode::RACE_PAST_GRACE_PERIOD) : GameServerDouble::Ok(request);
  });
  SetUpFinish(daily, daily->races[0]);
  SetDefeat();
  Finish(daily);
  EXPECT_FALSE(LevelGoalCheck::IsVailid());
}

// The server refuses the old price, since the player has also skipped races on another device.
TEST_F(RaceEnds, ARefusedSkipUpdatesItsPrice) {
  server.SetAnswer([](const Request& request) {
    const Value now = Value::Map{{"next", 1'900'000'000}, {"freeAvailable", 0}, {"numberUsed", 2}};
    return request.call == "raceSkip" ? GameServerDouble::Error(ErrorCode::RACE_SKIP_OUT_OF_SYNC)
                                      : GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"skipDetails", now}});
  });

  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  EXPECT_EQ(progress.SkipCost(), 0) << "the first skip isn't free";
  progress.SpendRaceSkip(&race, onAnswer);
  EXPECT_TRUE(WaitForAnswer());
  EXPECT_EQ(error, ErrorCode::RACE_SKIP_OUT_OF_SYNC);
  constexpr int priceAfterTwoSkips = 15;
  EXPECT_EQ(progress.SkipCost(), priceAfterTwoSkips);
}
