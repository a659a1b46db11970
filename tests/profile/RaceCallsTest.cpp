// Server calls of a race: its start, the results of each game mode, and how the game handles the answers.
#include <filesystem>
#include <optional>
#include "core/UnbiasedTime.h"
#include "engine/storage/Files.h"
#include "game/boot/Main.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DTraining.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/ReplaySystem.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"

using engine::Shared, engine::Value, KovraEngine::Replays::GhostReplay;
namespace fs = std::filesystem;
using Request = GameServerDouble::Request;
using Reason = ENUM_ServerInvalidationReason;
using UI::Popups::MessagePopup;

namespace {
// Goes through the whole log and keeps the last match, so an older request is returned if the
// latest race sent none. If there was no such call at all, the result is an empty Value, whose
// fields read as empty text.
Value Sent(GameServerDouble& server, const std::string& call) {  // parameters of the last such call
  Value sent;
  for (const Request& request : server.Log())
    if (request.call == call) sent = request.parameters;
  return sent;
}

// Each test sets up a finish, sets the server's answer, ends the race through Finish, and then
// compares the request and the player's data. Members are initialized in the order of their
// declaration: progress is taken from user, and the constructor body needs the server's address.
// The goals, the stats and the user are reached through static functions and live outside the
// fixture, so SetUpFinish writes its values again before a race ends.
struct RaceEnds : testing::Test {
  world::CapturedLog logged;
  GameServerDouble server;
  RaceBench bench;
  UserData& user = Storage::User();
  UserProgressData& progress = user.ProgressData();
  std::optional<int> error;  // of the last answer; nullopt: none yet
  // Ignores which call was answered and keeps just the error code, so an answer to any call that
  // was given this delegate ends AwaitAnswer.
  delegateLoaded onAnswer{this, [this](Row<DServerCall>, int with) { error = with; }};

  RaceEnds() {
    Storage::ServerSettings().SetServerURL(server.Address());
    engine::Templates::Make("ui/UI", nullptr);
    bench.AddPlayer("civic");
    // With these steps completed, a test that needs an unfinished one has to lower its progress
    // itself, using forceIfLess.
    for (Tutorial step : {Tutorial::Training, Tutorial::VersusRace1, Tutorial::Upgrade, Tutorial::VersusRace2,
             Tutorial::EndlessTakedown, Tutorial::DailyDistance})
      user.TutorialData().SetTutorialComplete(step);
  }
  bool AwaitAnswer() {
    // An answer that is already stored satisfies this at once. Reset error before a second
    // request, as Finish does, or the wait ends before the new answer has come.
    return world::Await([&] { return error.has_value(); });
  }
  // Sets everything up as at the finish of a race that the player has won.
  void SetUpFinish(Row<DGameMode> mode, Row<DRace> race) {
    // Tests that need another place, result or crash must set it after this call, which overwrites
    // all of them with those of a clean win.
    mode->SetAsCurrent(race);
    progress.currentRace = race;
    progress.currentRaceServerID = "r1";
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    // Positions count from 0 here but from 1 in the request: grid position 3 is sent as gridPosn
    // 4, and finish position 0 as finishPosn 1.
    bench.player->GridPosition = 3;
    bench.player->FinishPosition = 0;
    bench.player->CrashCount = 2;
    // The distance driven. A daily run sends it as its score, and the tests of RecordedRun choose
    // their best distances just below, at and above it.
    GameEngine::lastPlayerPosition = 4321;
  }
  // Has the server put these missions on the player's board.
  void FillBoard(const std::vector<std::string>& ids) {
    Value::Map slots;
    // The server counts slots from 1, while GetMissions() counts from 0: the first ID goes to slot
    // "1" and is read back as missions[0].
    for (size_t i = 0; i < ids.size(); ++i) slots[std::to_string(i + 1)] = Value::Map{{"missionID", ids[i]}};
    const Value missions = Value::Map{{"status", "ok"}, {"missionsMeta", Value::Map{{"missions", slots}}}};
    server.SetAnswer([missions](const Request& request) { return GameServerDouble::Ok(request, missions.AsMap()); });
    UserMissionsData& board = user.MissionsData();
    board.LoadLocalCache();  // frees all slots
    AnswerTo(Data_Common::ServerCalls().missionsGet(), {});
    board.ParseMissionsData(Data_Common::ServerCalls().missionsGet(), ErrorCode::SUCCESS);
    // Replaces the answer with the missions by a plain one. A test with an answer of its own must
    // therefore set it after FillBoard, or it is lost here.
    server.SetAnswer([](const Request& request) { return GameServerDouble::Ok(request); });
  }
  // Ends the race, and returns the results that the server received.
  Value Finish(Row<DGameMode> mode, bool wins = true) {
    // Forgets the answer to an earlier call, such as the start of the race, so that AwaitAnswer
    // waits for the one to these results.
    error.reset();
    // Only a defeat changes the result. With wins left at true, the result set before stays, so a
    // test can set Failed itself and then call Finish(mode).
    if (!wins) LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Failed);
    EXPECT_TRUE(world::Finish(mode->SetRaceFinishedAsync(wins, false, onAnswer)));
    EXPECT_TRUE(AwaitAnswer());
    return Sent(server, "raceEnd");
  }
};
}  // namespace

TEST_F(RaceEnds, TheTrainingOnlyContinuesAfterAWin) {
  const Row<DGameMode> training = DTraining::Training();
  const Row<DRace> second = training->races[1];
  UserTutorialData& tutorials = user.TutorialData();
  // The constructor has completed this step. Without forceIfLess, the lower progress would not
  // replace the higher one.
  tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, 0, {.forceIfLess = true});
  SetUpFinish(training, second);
  for (const bool isAgain : {false, true}) {
    // The first start has left its answer in error, which would end the second wait too early.
    error.reset();
    training->StartRace(onAnswer);
    EXPECT_TRUE(AwaitAnswer());
    EXPECT_EQ(DTraining::Training()->HideDialogue, isAgain) << "the second attempt skips the dialogue";
  }
  for (const bool wins : {false, true}) {
    // Set again in each pass: from 1, a defeat must leave 1 and a win must lead to 2.
    tutorials.SetTutorialProgress(Tutorial::Training, 1, {.forceIfLess = true});
    SetUpFinish(training, second);
    bench.player->AddHealth(-30);
    // The same loss of 30 health is sent as a carDamage of 30 after a plain race.
    EXPECT_EQ(Finish(training, wins)["carDamage"].AsInt(), 0) << "training races don't damage the car";
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Training), wins ? 2 : 1);
  }
}

TEST_F(RaceEnds, OnlyAnEnduranceRunCompletesItsTutorial) {
  user.TutorialData().SetTutorialProgress(Tutorial::DailyDistance, 2, {.forceIfLess = true});
  auto& events = Data_Gameplay::Challenges();
  // The order matters: the progress is set just once, before the loop, and a completed tutorial
  // stays completed. The takedown event must therefore come first, while the step is still open.
  for (const Row<DChallenge> event : std::initializer_list<Row<DChallenge>>{events.Daily_Takedown(), events.Daily_Distance()}) {
    SetUpFinish(event, event->races[0]);
    Finish(event);
    EXPECT_EQ(user.TutorialData().IsTutorialCompleted(Tutorial::DailyDistance), event == events.Daily_Distance());
  }
}

TEST_F(RaceEnds, WinningItsRaceCompletesAMission) {
  const auto mission = engine::MakeShared<MissionData>(0, DMission::GetMission("WildcardMission_01"), -5, .5f);
  const Row<DMission> mode = mission->Mission();
  mode->SetMissionParameters(mission);
  const auto car = engine::MakeShared<UserCarData>("guid-1", "civic");
  mode->SelectCar(car);
  progress.currentMission = mission;
  server.SetAnswer([](const Request& request) {
    // The server counts damage in percent and the car in fractions, so 30 becomes .3. The time in
    // "next" is far ahead, so no repair changes the damage during the test.
    const Value damage = Value::Map{{"damage", 30}, {"next", 1'900'000'000}, {"changeInterval", 36}};
    return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"carDamage", damage}});
  });
  // The defeat comes first because the mission stays complete after a win. Attempts add up over
  // both passes: 1 after the defeat, 2 after the win.
  for (const bool wins : {false, true}) {
    SetUpFinish(mode, mode->race);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);
    Finish(mode, wins);
    EXPECT_FLOAT_EQ(car->Damage(), .3f);
    EXPECT_EQ(mission->IsComplete(), wins);
    EXPECT_EQ(RaceSettlement::IsSettled(), !wins) << "a won mission pays when the results are shown";
    EXPECT_EQ(mission->Attempts(), 1 + wins) << "the number of attempts decides when the mission may be skipped";
  }
}

TEST_F(RaceEnds, PlainRaceSendsPlaceDamageAndTakedowns) {
  DGameMode mode;
  DRace race;
  race.level = "track_LA_RVR_QRY_redRiver";
  race.requiredTakedowns = 4;
  SetUpFinish(&mode, &race);
  GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().Takedowns(), 4);
  bench.player->AddHealth(-30);
  const Value sent = Finish(&mode);
  EXPECT_EQ(sent["raceID"].AsText(), "r1");
  EXPECT_EQ(sent["won"].AsInt(), 1);
  EXPECT_EQ(sent["gridPosn"].AsInt(), 4);
  EXPECT_EQ(sent["finishPosn"].AsInt(), 1);
  EXPECT_EQ(sent["carDamage"].AsInt(), 30);
  EXPECT_EQ(sent["numCrashes"].AsInt(), 2);
  EXPECT_EQ(sent["takedowns"].AsInt(), 4);
  EXPECT_EQ(sent["finishTime"].AsInt(), 10000);
  // The end of the race moves the ID from current to previous. SetUpFinish puts "r1" back before
  // the next race.
  EXPECT_EQ(progress.previousRaceServerID, "r1");
  EXPECT_EQ(progress.currentRaceServerID, "");
}

TEST_F(RaceEnds, DailyRunSendsDistanceCashAndCheckpoints) {
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  const auto daily = engine::MakeShared<ChallengeInfo>(challenge);
  // The cap has to be known before cash is added. With 0 of 500 earned, the 75 fit completely and
  // are sent as raceCash.
  daily->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", 0}}}});
  daily->RegisterRaceForCashCap();
  daily->TryAddToCashCapAwarded(75);
  // The leaders in the answer are stored in this registered info, which is why the test can read
  // them from daily afterwards.
  progress.AddEventInfo(daily);
  SetUpFinish(challenge, challenge->races[0]);
  LevelGoalCheck::RegisterCheckpoint();
  LevelGoalCheck::RegisterCheckpoint();
  // A crash is how this run ends, and it must still be sent as won.
  bench.player->DidCrash = true;
  server.SetAnswer([](const Request& request) {
    const Value leaders = Value::List{Value::Map{{"userID", 5}, {"name", "Ada"}}};
    return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"leaderboard", leaders}});
  });
  const Value sent = Finish(challenge);
  EXPECT_EQ(sent["won"].AsInt(), 1);
  // A daily run has no place. FinishPosition is still 0 here, which a plain race would send as 1.
  EXPECT_EQ(sent["finishPosn"].AsInt(), -1);
  EXPECT_EQ(sent["score"].AsLong(), 4321);
  EXPECT_EQ(sent["raceCash"].AsInt(), 75);
  EXPECT_EQ(sent["raceMeta"]["checkpointCount"].AsInt(), 2);
  // An assertion rather than an expectation, since the next line dereferences the leader.
  ASSERT_TRUE(daily->TopPlayers()[0]) << "the results screen has no leader to show";
  EXPECT_EQ(daily->TopPlayers()[0]->UserName(), "Ada");
}

TEST_F(RaceEnds, ChainEventSendsCashAndItsOwnStat) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const auto chainInfo = engine::MakeShared<ChainEventInfo>(chain);
  chainInfo->AddCashEarned(30);
  progress.AddEventInfo(chainInfo);
  GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);
  SetUpFinish(chain, chain->races[0]);
  const Value sent = Finish(chain);
  EXPECT_EQ(sent["raceCash"].AsInt(), 30);
  // The amount comes from the game's data, so the test just requires that there is some.
  EXPECT_GT(sent["bonusCash"].AsInt(), 0);
  // The name of this field depends on the race as well. Asking DChainEvent for both name and value
  // keeps the test independent of the stat that the first race uses.
  EXPECT_EQ(sent[DChainEvent::GetStatForRace(chain->races[0])].AsLong(), DChainEvent::GetValueForRace(chain->races[0]));
}

TEST_F(RaceEnds, VersusIsOnlyWonInFirstPlaceAndWithoutAWreck) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_1v1();
  // Leagues are indexed from 0 but named from 1: leagues[1] is the "League02" that the server
  // reports below.
  const Row<DRace> race = versus->leagues[1]->races[0];
  const auto league = engine::MakeShared<VersusInfo>(versus);
  league->ParseServerData(Value::Map{{"league", "Versus_1v1_League02"}, {"score", 900}, {"rank", 2}});
  progress.AddEventInfo(league);
  for (auto [place, won] : {std::pair{0, 1}, {1, 0}, {5, 0}}) {  // these places earn 100 or -25 points
    SetUpFinish(versus, race);
    // SetUpFinish has set the result to Won, so the place alone must turn the second and third
    // case into defeats.
    bench.player->FinishPosition = place;
    EXPECT_EQ(Finish(versus)["won"].AsInt(), won) << "place " << place;
  }
  // Puts the player back in first place, so that only the rejected extender can cost the win.
  SetUpFinish(versus, race);
  bench.race->RaceExtenderReject();
  EXPECT_EQ(Finish(versus)["won"].AsInt(), 0) << "the car was wrecked";
}

TEST_F(RaceEnds, VersusAwardsACaseByPlaceAndNoneAfterQuitting) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const auto league = engine::MakeShared<VersusInfo>(versus);
  league->ParseServerData(Value::Map{{"league", "Versus_4p_League06"}, {"score", 5000}, {"rank", 2}});
  progress.AddEventInfo(league);
  versus->SelectCar(engine::MakeShared<UserCarData>("guid-1", "civic"));
  SetUpFinish(versus, versus->leagues[5]->races[0]);
  versus->StartRace(onAnswer);
  EXPECT_TRUE(AwaitAnswer());
  // Agrees with the table below, where places 1 and 2 bring a case and places 3 and 4 don't.
  EXPECT_EQ(progress.currentRace->requiredPlacement, 2) << "places that award a case count as won";
  // The case for first place is that of the player's next slot. It is read before the races, so
  // that nothing they change can affect the expected value.
  const std::string next = DCase::GetCase(user.CaseData().GetNextSlotCaseType())->id;
  constexpr int completed = 99;
  const struct {
    int place;
    std::string expectedCase;  // "": none
    bool quits = false;
    int tutorialProgress = completed;  // in the tutorial of the first versus race
  } races[] = {
      {.place = 1, .expectedCase = "", .quits = true},
      {.place = 1, .expectedCase = next},
      {.place = 2, .expectedCase = "Common"},
      {.place = 3, .expectedCase = ""},
      {.place = 4, .expectedCase = ""},
      {.place = 1, .expectedCase = "Tutorial_Versus_Step1", .tutorialProgress = 1},
  };
  for (auto& [place, expectedCase, quits, tutorialProgress] : races) {
    SCOPED_TRACE(testing::Message() << "place " << place << (quits ? ", quits" : "") << ", tutorial at " << tutorialProgress);
    // The last row goes from 99 back to 1, which needs forceIfLess. The tutorial's case then
    // replaces the one that first place would bring.
    user.TutorialData().SetTutorialProgress(Tutorial::VersusRace1, tutorialProgress, {.forceIfLess = true});
    SetUpFinish(versus, versus->leagues[5]->races[0]);
    // This place counts from 1, unlike FinishPosition, which SetUpFinish has set to 0 for all
    // rows. It must come after SetUpFinish, so that it is the place that counts.
    LevelGoalCheck::ReachedNode("", place);
    if (quits) bench.race->QuitRace();
    // Discards the calls made so far, so that the search below finds only a request of this race.
    // Otherwise, third place would fail because of the cases requested for places 1 and 2.
    server.Calls();
    Finish(versus);
    const bool isCaseRequested = server.Calls().find("caseSetPending") != std::string::npos;
    EXPECT_EQ(isCaseRequested, !expectedCase.empty());
    // Sent reads the whole log and would return the case of an earlier race here.
    if (!isCaseRequested) continue;
    EXPECT_EQ(Sent(server, "caseSetPending")["caseID"].AsText(), expectedCase);
    EXPECT_EQ(Sent(server, "caseSetPending")["caseLeague"].AsText(), "Versus_4p_League06")
        << "the league determines the bonus of the case";
  }
}

TEST_F(RaceEnds, TakedownsAdvanceTheirMissions) {
  FillBoard({"ChallengeMission_36", "ChallengeMission_27", "ChallengeMission_21"});
  const Row<DChallenge> rampage = Data_Gameplay::Challenges().Daily_Takedown();
  SetUpFinish(rampage, rampage->races[0]);
  const auto scores = engine::MakeShared<TakedownScores>();
  // Three takedowns of 2000 base points each make 6000, which is more than the 4,000 that the
  // third mission needs. All are from behind, so the first mission counts 3 and the one for fury
  // mode stays at 0.
  for (int i = 0; i < 3; ++i)
    scores->RecordTakedown({.SourceCar = bench.player,
        .TargetCar = bench.player,
        .TakedownStyles = {{Data_Gameplay::Takedowns().rear(), 2000, 50}},
        .BasePoints = 2000});
  // Set after SetUpFinish and before Finish, which takes the takedowns for the missions from here.
  LevelGoalCheck::EndlessTakedownScores = scores;
  Finish(rampage);
  const auto& missions = user.MissionsData().GetMissions();
  EXPECT_EQ(missions[0]->Progress(), 3) << "takedowns from behind";
  EXPECT_EQ(missions[1]->Progress(), 0) << "takedowns in fury mode";
  EXPECT_TRUE(missions[2]->IsComplete()) << "the mission for 4,000 takedown points";
}

TEST_F(RaceEnds, VersusRacesAdvanceTheirMissions) {
  FillBoard({"VersusMission_01", "VersusMission_02"});
  const Value standing =
      engine::ReadJson(R"({"status": "ok", "versus": {"league": "Versus_4p_League01", "score": 600, "change": 100}})");
  // Must follow FillBoard, which ends by setting a plain answer.
  server.SetAnswer([standing](const Request& request) { return GameServerDouble::Ok(request, standing.AsMap()); });
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  progress.AddEventInfo(engine::MakeShared<VersusInfo>(versus));
  SetUpFinish(versus, versus->leagues[0]->races[0]);
  Finish(versus);
  const auto& missions = user.MissionsData().GetMissions();
  // The mission counts the "change" of 100 in the answer, not the total "score" of 600.
  EXPECT_EQ(missions[0]->Progress(), 100) << "points of versus";
  EXPECT_EQ(missions[1]->Progress(), 1) << "races won";
}

TEST_F(RaceEnds, DriftsJumpsAndPerfectStartsAdvanceTheirMissions) {
  FillBoard({"ChallengeMission_04", "ChallengeMission_05", "Campaign_Chapter01_Filler_04"});
  // Fetches the missions anew for each reading, so it shows the progress at that moment.
  const auto progressOf = [&](size_t slot) { return user.MissionsData().GetMissions()[slot]->Progress(); };
  auto& stats = Data_Gameplay::StatsTracking();
  GameEngine::StatsTracking().SetStat(stats.DriftTime(), 7);
  GameEngine::StatsTracking().SetStat(stats.AirTime(), 3);

  const Row<DChallenge> run = Data_Gameplay::Challenges().Daily_Distance();
  progress.AddEventInfo(engine::MakeShared<ChallengeInfo>(run));
  SetUpFinish(run, run->races[0]);
  // The race without a perfect start comes first because progress adds up: the mission shows 0,
  // then 1. In reverse order, it would still show 1 after the second race.
  for (const bool isPerfect : {false, true}) {
    LevelGoalCheck::SetTachoResult(isPerfect ? TachoResult::Perfect : TachoResult::Good);
    Finish(run);
    EXPECT_EQ(progressOf(2), isPerfect) << "perfect starts";
  }
  // The stats are set once but count for both finishes: 2 × 7 seconds of drifting here and 2 × 3
  // in the air below.
  EXPECT_EQ(progressOf(0), 14) << "seconds of drifting";
  EXPECT_EQ(progressOf(1), 6) << "seconds in the air";
}

TEST_F(RaceEnds, ADefeatEndsAWinningStreak) {
  FillBoard({"TEST_VersusWin"});
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  progress.AddEventInfo(engine::MakeShared<VersusInfo>(versus));
  // The progress goes 1, 0, 1. The last win shows that the defeat has reset the streak, since two
  // wins that merely add up would give 2.
  for (const bool wins : {true, false, true}) {
    SetUpFinish(versus, versus->leagues[0]->races[0]);
    bench.player->FinishPosition = wins ? 0 : -1;  // in this mode, every place earns points
    Finish(versus, wins);
    EXPECT_EQ(user.MissionsData().GetMissions()[0]->Progress(), wins) << "versus races won in a row";
  }
}

TEST_F(RaceEnds, TheFirstWinAwardsTheCaseOfTheRace) {
  const Value pending =
      engine::ReadJson(R"({"status": "ok", "pendingCases": {"p1": {"caseID": "SeriesChapterEscort_Round01", "type": "Series"}}})");
  server.SetAnswer([pending](const Request& request) {
    // Only the request for the case is answered with a pending one. If the results were answered
    // this way too, the case would be pending even after the defeat.
    return request.call == "caseSetPending" ? GameServerDouble::Ok(request, pending.AsMap()) : GameServerDouble::Ok(request);
  });
  DGameMode plain;
  DRace race;
  race.level = "track_LA_RVR_QRY_redRiver";
  race.rewardCaseID = "SeriesChapterEscort_Round01";
  // The defeat must come first. No case has been requested by then, so Sent finds nothing and the
  // ID reads as empty; after a win, the log and the pending case would remain.
  for (const bool wins : {false, true}) {
    SetUpFinish(&plain, &race);
    Finish(&plain, wins);
    EXPECT_EQ(Sent(server, "caseSetPending")["caseID"].AsText(), wins ? race.rewardCaseID : "");
    EXPECT_EQ(user.CaseData().AreAnyInstantCasesPending(), wins);
  }
}

TEST_F(RaceEnds, LeavingTheGameDuringARaceReportsTheDamage) {
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  challenge->SelectCar(engine::MakeShared<UserCarData>("guid-1", "civic"));
  SetUpFinish(challenge, challenge->races[0]);
  bench.player->AddHealth(-30);
  UIScreenManager::SwitchScreenInstant(UIScreenType::Game, {.recordScreenHistory = false});
  world::Make<::Main>()->AtFocus(false);
  // No delegate reports this call, so the test polls the log. Until the request arrives, Sent
  // returns an empty Value, whose raceID differs from "r1".
  EXPECT_TRUE(world::Await([&] { return Sent(server, "raceAppSuspend")["raceID"].AsText() == "r1"; }));
  EXPECT_EQ(Sent(server, "raceAppSuspend")["carDamage"].AsInt(), 30);
}

// A recorded drive of 4321 m, which counts as a race of a chain event and as the daily run.
struct RecordedRun : RaceEnds {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const Row<DRace> race = chain->races[0];
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const Shared<ChallengeInfo> today = engine::MakeShared<ChallengeInfo>(daily);
  const std::string folder = engine::Files::DataFolder() + "/localGhosts/";
  // These must be the exact paths under which the game saves the replays, since the tests look for
  // the files themselves. They are built from folder, race and today, which therefore have to be
  // declared before them.
  const std::string chainFile = folder + "[PERSIST]_" + race->id, dailyFile = folder + today->LocalGhostID();

  RecordedRun() {
    progress.AddEventInfo(today);
    CarManager& cars = *bench.race->CarManager();
    const auto start = engine::SceneObject::Create("start", bench.level->object)->Add<GenericEventNode>();
    cars.SetupPlayer(bench.race->playerSetupCar(), start, bench.MakeGhost(middling, "civic"), bench.level, 0);
    bench.race->SetEngineState(ENGINESTATE::paused);  // otherwise, the race would continue behind the results
    // Records two keyframes one second apart without driving. The 4321 m don't come from them but
    // from the position that SetUpFinish sets.
    for (const float time : {0.f, 1.f}) cars.PlayerRecorder()->TryRecordKeyframe(time, bench.player, true);
  }
  void FinishChainRace(int bestDistance) {
    // "best" already includes this run, so it can't tell a new record from a tie: with 4320 or
    // 4321 before, it is 4321 both times. Only "previous" differs.
    const Value scores = Value::Map{{"previous", bestDistance}, {"current", 4321}, {"best", std::max(bestDistance, 4321)}};
    const Value event = Value::Map{{"stringID", chain->id}, {"entered", 1}, {"progress", Value::Map{{race->id, scores}}}};
    server.SetAnswer([event](const Request& request) {
      return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"chainEvents", Value::Map{{"1", event}}}});
    });
    SetUpFinish(chain, race);
    Finish(chain);
  }
  void FinishDailyRun(int bestDistance) {
    // The daily run is compared with the score in the player's own event info, whereas the chain
    // race gets its best distance from the server's answer.
    today->SetScore(bestDistance, 1);
    SetUpFinish(daily, daily->races[0]);
    Finish(daily);
  }
  // Jobs run in order: once this one has ended, so have those before it. It also deletes the daily run's file.
  void AwaitSaveJobs() {
    const std::string lastFile = folder + "last";
    GhostReplay::EnqueueSaveJob("last", bench.race->CarManager()->GetPlayerReplay(), {.storeLocally = true});
    GhostReplay::ExecuteSaveJobs();
    EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(lastFile); }));
    // If the file stayed, the next call would find it at once and return before its jobs have
    // ended.
    fs::remove(lastFile);
  }
};

TEST_F(RecordedRun, IsSavedIfItIsTheBest) {
  // From no distance at all to one metre less than the 4321 of this run.
  for (const int bestDistance : {0, 4320}) {
    FinishChainRace(bestDistance);
    FinishDailyRun(bestDistance);
    // Both files are awaited before AwaitSaveJobs, since the daily run's file doesn't outlast that
    // call.
    EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(chainFile) && engine::Files::Exists(dailyFile); }))
        << "best distance so far: " << bestDistance;
    AwaitSaveJobs();
    // Without this, the files of the first pass would satisfy the check of the second. Removing a
    // file that is already gone is not an error.
    for (const std::string& file : {chainFile, dailyFile}) fs::remove(file);
  }
}

TEST_F(RecordedRun, IsNotSavedIfAnotherWasAsGood) {
  // A tie and a better run: neither is beaten by 4321.
  for (const int bestDistance : {4321, 5000}) {
    FinishChainRace(bestDistance);
    FinishDailyRun(bestDistance);
    // A missing file proves nothing while a job may still write it, so the jobs have to end first.
    AwaitSaveJobs();
    EXPECT_FALSE(engine::Files::Exists(chainFile)) << "best distance so far: " << bestDistance;
    EXPECT_FALSE(engine::Files::Exists(dailyFile)) << "best distance so far: " << bestDistance;
  }
}

TEST_F(RaceEnds, EachRaceOfAChainPaysItsOwnCash) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  progress.AddEventInfo(engine::MakeShared<ChainEventInfo>(chain));
  chain->SelectCar(engine::MakeShared<UserCarData>("guid-1", "civic"));
  SetUpFinish(chain, chain->races[0]);
  // Must not be counted: StartRace begins a new sum, so the results contain 50 and not 80.
  progress.TryAwardRaceCash(30, "");  // in the race before
  chain->StartRace(onAnswer);
  ASSERT_TRUE(AwaitAnswer());
  progress.currentRaceServerID = "r1";
  progress.TryAwardRaceCash(50, "");
  EXPECT_EQ(Finish(chain)["raceCash"].AsInt(), 50);
}

TEST_F(RaceEnds, TheServerAcceptsAWinOrVoidsIt) {
  // An answer without "won" accepts the win, and an "error" in it voids the win even if "won" is
  // 1. Reply is used only if error is SUCCESS; otherwise, the server refuses the call with that
  // code.
  const struct {
    Value::Map reply;
    Reason reason;
    int error = ErrorCode::SUCCESS;
  } cases[] = {
      {.reply = {{"won", 1}, {"status", "ok"}}, .reason = Reason::None},
      {.reply = {{"status", "ok"}}, .reason = Reason::None},
      {.reply = {{"won", 0}, {"status", "ok"}}, .reason = Reason::Unknown},
      {.reply = {{"won", 1}, {"error", 3}}, .reason = Reason::Takedown},
      {.reply = {}, .reason = Reason::UnhandledError, .error = ErrorCode::EVENT_NO_ROUND_SET},
      {.reply = {}, .reason = Reason::UnhandledError, .error = ErrorCode::RACE_PAST_GRACE_PERIOD},
      // The server itself has failed, so the results are sent again later.
      {.reply = {}, .reason = Reason::None, .error = ErrorCode::UNKNOWN_ERROR},
  };
  DGameMode mode;
  DRace race;
  // The third name is code, because error would hide the fixture's member that is compared with it
  // below.
  for (auto& [reply, reason, code] : cases) {
    SCOPED_TRACE(testing::Message() << engine::WriteJson(reply) << ", error " << code);
    // Copies both values, since the server keeps this function beyond the current pass of the
    // loop.
    server.SetAnswer([reply = reply, code = code](const Request& request) {
      if (request.call != "raceEnd") return GameServerDouble::Ok(request);
      return code == ErrorCode::SUCCESS ? GameServerDouble::Ok(request, reply) : GameServerDouble::Error(code);
    });
    SetUpFinish(&mode, &race);
    // The reason is static and would otherwise still be that of the case before, which matters for
    // the cases that expect None.
    LevelGoalCheck::Invalidate(Reason::None);
    Finish(&mode);
    EXPECT_EQ(error, code);
    EXPECT_EQ(LevelGoalCheck::ServerInvalidationReason(), reason);
    EXPECT_EQ(LevelGoalCheck::DidWinRace(), reason == Reason::None);
    // Differs from DidWinRace for refused results: after EVENT_NO_ROUND_SET, the race no longer
    // counts as won, but this flag is still true. Only a successful answer that voids the win
    // clears it.
    EXPECT_EQ(progress.wasLastRaceFirstWin, code != ErrorCode::SUCCESS || reason == Reason::None);
    // Closes what this case has opened, so that the next one starts without popups.
    UIPopupManager::CloseAllActivePopups();
  }
}

// The player has also skipped races on another device.
TEST_F(RaceEnds, ARefusedSkipUpdatesItsPrice) {
  server.SetAnswer([](const Request& request) {
    const Value now = Value::Map{{"next", 1'900'000'000}, {"freeAvailable", 0}, {"numberUsed", 2}};
    // The refusal carries nothing but its code, so the new count has to come from the answer to
    // another call.
    return request.call == "raceSkip" ? GameServerDouble::Error(ErrorCode::RACE_SKIP_OUT_OF_SYNC)
                                      : GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"skipDetails", now}});
  });
  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  EXPECT_EQ(progress.SkipCost(), 0);
  progress.SpendRaceSkip(&race, onAnswer);
  EXPECT_TRUE(AwaitAnswer());
  EXPECT_EQ(error, ErrorCode::RACE_SKIP_OUT_OF_SYNC);
  // Checked without another wait: the price must already be updated when the delegate receives the
  // refusal. It rises from 0 to 15 because the server reports two used skips and no free one.
  EXPECT_EQ(progress.SkipCost(), 15);
}

TEST_F(RaceEnds, ALateDailyRunIsInvalidEvenIfLost) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  progress.AddEventInfo(engine::MakeShared<ChallengeInfo>(daily));
  server.SetAnswer([](const Request& request) {
    return request.call == "raceEnd" ? GameServerDouble::Error(ErrorCode::RACE_PAST_GRACE_PERIOD) : GameServerDouble::Ok(request);
  });
  SetUpFinish(daily, daily->races[0]);
  // Must follow SetUpFinish, which sets Won. Finish is called without wins and so leaves this
  // result alone.
  LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Failed);
  Finish(daily);
  // There is no win to void here, yet the refusal must still mark the run as invalid.
  EXPECT_FALSE(LevelGoalCheck::IsVailid());
}
