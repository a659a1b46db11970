// What the race screen shows in each mode, and when.
#include "core/UnbiasedTime.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;
using namespace world;
using namespace UI;
using Mode = DRace::eRaceMode;

// ---- the rules of each mode

using Rules = void (*)(DRace& race);

static void EndlessTakedown(DRace& race) {
  race.isEndless = true;
  race.raceMode = Mode::Takedown;
}
static void EndlessDistance(DRace& race) {
  race.isEndless = true;
  race.raceMode = Mode::Distance;
}
static void DailyChallenge(DRace& race) {
  EndlessDistance(race);
  race.gameMode = Data_Gameplay::Challenges().Daily_Distance();
}
static void Takedown(DRace& race) {
  race.requiredTakedowns = 3;
  race.timeLimit = 90;
}
static void Rivals(DRace& race) { race.opponents = {"a"}; }
static void ChainEvent(DRace& race) {
  Rivals(race);
  race.gameMode = Data_Events::ChainEvents().Item(0);
}
static void Airtime(DRace& race) { race.requiredAirTime = 5; }
static void Destruction(DRace& race) { race.destructionTarget = 9; }
static void Survival(DRace& race) { race.raceMode = Mode::Survival; }
static void TimeTrial(DRace& race) { race.timeLimit = 60; }

TEST_F(GameHud, ShowsWhatTheModeOfTheRaceNeeds) {
  static const char* const parts[] = {"TimerMajor", "TimerMinor", "PBTimer", "ProgressMajor", "ProgressMinor", "RacePosition",
      "TakedownCounter", "TakedownScore", "DistanceScore", "AirtimeCounter", "DestructionCounter", "FuryMode"};
  const struct {
    const char* name;
    Rules rules;
    std::set<std::string> shown;
  } cases[] = {
      {"endless takedown", &EndlessTakedown, {"TimerMajor", "TakedownScore", "FuryMode"}},
      {"endless distance", &EndlessDistance, {"TimerMajor", "DistanceScore"}},
      {"takedown", &Takedown, {"TakedownCounter", "TimerMinor"}},
      {"airtime", &Airtime, {"AirtimeCounter", "TimerMinor", "ProgressMinor"}},
      {"rivals", &Rivals, {"RacePosition", "TimerMinor", "ProgressMinor"}},
      {"destruction", &Destruction, {"DestructionCounter", "TimerMinor"}},
      {"survival", &Survival, {"ProgressMajor", "ProgressMinor", "TimerMinor"}},
      {"time trial", &TimeTrial, {"TimerMajor", "ProgressMinor"}},
  };
  for (auto& [name, rules, shown] : cases) {
    DRace race;
    rules(race);
    Begin(race);
    std::set<std::string> seen;
    for (const char* part : parts)
      if (IsShown(part)) seen.insert(part);
    EXPECT_EQ(seen, shown) << name;
    EXPECT_TRUE(IsShown("Speedo")) << name;
    EXPECT_TRUE(IsShown("BoostBar")) << name;
    EXPECT_TRUE(IsShown("PauseButton")) << name;
    EXPECT_EQ(hud->CanvasGroup()->Alpha(), 0) << "the HUD is visible during the intro";
  }
}

TEST_F(GameHud, ShowsCashBonusesExceptInTakedownRaces) {
  for (const Rules rules : {&EndlessDistance, &EndlessTakedown}) {
    DRace race;
    rules(race);
    Begin(race);
    hud->CanvasGroup()->SetAlpha(1);
    SendHudEvent(HUD_EVENT_TYPE::bonusCashAwarded, 20);
    Play(1);
    EXPECT_EQ(Shown(Find("CashBonus")).find("+20") != std::string::npos, rules == &EndlessDistance);
  }
}

TEST_F(GameHud, ShowsTheRankListOnlyWherePositionsCount) {
  const struct {
    const char* name;
    Rules rules;
    bool isShown;
  } cases[] = {
      {"rivals", &Rivals, true},
      {"takedown", &Takedown, false},
      {"airtime", &Airtime, false},
      {"survival", &Survival, false},
      {"time trial", &TimeTrial, false},
      {"chain event", &ChainEvent, false},
      {"daily challenge", &DailyChallenge, true},
  };
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  bench.AddRival("skylineR34", {0, 0, 60}, {.isTarget = false});
  for (auto& [name, rules, isShown] : cases) {
    DRace race;
    rules(race);
    Begin(race);
    EXPECT_EQ(IsShown("RankList"), isShown) << name;
  }
}

TEST_F(GameHud, ShowsAPositionGainedAtTheFinishLine) {
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  const auto rival = bench.AddRival("skylineR34", {0, 0, 60}, {.isTarget = false});
  DRace race;
  Rivals(race);
  Begin(race);
  // The rank list has no positions in the first 5 s of a race.
  GameEngine::Instance()->OverrideTimeElapsed(20);
  Find("RankList")->Get<HUDRankList>()->SetupRace({bench.player, rival});
  const auto setPlayerPosition = [&](int position) {  // from 0
    bench.player->CurrentRacePosition = position;
    rival->CurrentRacePosition = 1 - position;
    Frames(2);
  };
  setPlayerPosition(1);
  setPlayerPosition(0);
  SendHudEvent(HUD_EVENT_TYPE::wonLevel);
  Frames();
  EXPECT_EQ(Find("RacePosition")->FindDescendant("ScoreText")->Get<TextLabel>()->Text(), "01");
}

// For gauges that show the current and the required score, such as 02 of 03.
struct GoalGauges : GameHud {
  DRace race;
  std::string Goal(const char* gauge) {
    Play(.5);
    const auto text = [&](const char* label) { return Find(gauge)->FindDescendant(label)->Get<TextLabel>()->Text(); };
    return text("ScoreText") + " of " + text("TargetText");
  }
};

TEST_F(GoalGauges, CountTakedowns) {
  race.requiredTakedowns = 3;
  race.timeLimit = 90;
  Begin(race);
  for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
  EXPECT_EQ(Goal("TakedownCounter"), "02 of 03");
}

TEST_F(GoalGauges, MeasureTheTimeInTheAir) {
  race.requiredAirTime = 5;
  Begin(race);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 2.5f, Row<DStatsTracking>(Data_Gameplay::StatsTracking().AirTime()));
  EXPECT_EQ(Goal("AirtimeCounter"), "2.50<sub>s</sub> of 5.00<sub>s</sub>");
}

TEST_F(GoalGauges, CountDestroyedObjects) {
  race.destructionTarget = 9;
  Begin(race);
  SendHudEvent(HUD_EVENT_TYPE::destruction, 0, std::array{4, 9});
  EXPECT_EQ(Goal("DestructionCounter"), "4 of 9");
}

TEST_F(GameHud, CountsDownInTheMiddleAfterAPause) {
  DRace race;
  Begin(race);
  SendHudEvent(HUD_EVENT_TYPE::resumeCountdown, 2.1f);
  EXPECT_TRUE(IsShown("ResumeCountdown"));
  EXPECT_EQ(Find("ResumeCountdown/Number")->Get<TextLabel>()->Text(), "3");
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    engine::Screen::SetDeviceSize(width, height);
    Frames(2);
    const engine::RectTransform& number = RectOf(*Find("ResumeCountdown/Number"));
    EXPECT_NEAR(number.ToScreen()(number.Rect().Center()).x, float(width) / 2, 2);
  }
  SendHudEvent(HUD_EVENT_TYPE::resumeCountdownEnd);
  EXPECT_FALSE(IsShown("ResumeCountdown"));
}

TEST_F(GameHud, ComesBackOnceHidden) {
  DRace race;
  Begin(race);
  for (HUD_EVENT_TYPE back : {HUD_EVENT_TYPE::show_ui, HUD_EVENT_TYPE::hudActivate}) {
    SendHudEvent(HUD_EVENT_TYPE::hide_ui);
    EXPECT_FALSE(hud->IsVisible());
    SendHudEvent(back);
    EXPECT_TRUE(hud->IsVisible());
  }
}

TEST_F(GameHud, ComesBackWhenAWonRaceIsRestarted) {
  DRace race;
  Begin(race);
  SendHudEvent(HUD_EVENT_TYPE::wonLevel);
  Play(1);
  EXPECT_EQ(Shown(hud->object), "");
  SendHudEvent(HUD_EVENT_TYPE::hudActivate);
  hud->CanvasGroup()->SetAlpha(1);
  EXPECT_THAT(Shown(hud->object), testing::HasSubstr("control/pause"));
}

TEST_F(GameHud, CountsTakedownsThatEarnNoPoints) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  bench.rules.isEndless = true;
  bench.rules.raceMode = Mode::Takedown;
  Begin(bench.rules);
  LevelGoalCheck::RegisterTakedown();
  bench.race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::takedownEvent, .eventObject = TakedownEvent{}});
  EXPECT_EQ(Find("CountText")->Get<TextLabel>()->Text(), "1");
}

TEST_F(GameHud, ShowsHowMuchACheckpointRepairs) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, bench.player);
  const auto panels = hud->object->Get<HUDFloatingInfoManager>(Scope::Descendants);
  const Ref<SceneObject> gain = panels->PlayerInfo()->object->FindDescendant("HealthGainContainer");
  const Ref<KovraEngine::TrackPiece> piece = SceneObject::Create("piece")->Add<KovraEngine::TrackPiece>();
  for (const bool repairs : {false, true}) {
    piece->isHealthRestoreCheckpoint = repairs;
    bench.race->TriggerCheckpoint(*piece);
    bench.Run(.3f);
    EXPECT_EQ(gain->IsActive(), repairs);
  }
  EXPECT_THAT(Texts(gain), testing::ElementsAre("+20%"));  // checkpointHealth in GameEngineClock.cpp
  bench.Run(3);
  EXPECT_FALSE(gain->IsActive() && gain->Get<CanvasGroup>()->Alpha() > 0);
}

TEST_F(GameHud, AStuckCarCanBePutBackOnTheRoad) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  int respawnCount = 0;
  const Subscription respawnSubscription = bench.player->DidRespawn.Add([&](Vector3) { ++respawnCount; });
  const Ref<SceneObject> button = Find("InstaRespawnButton");
  EXPECT_FALSE(button->IsActive());
  SendHudEvent(HUD_EVENT_TYPE::showManualRespawnButton);
  ASSERT_TRUE(button->IsActive());
  button->Get<KovraButton>()->onClick();
  EXPECT_EQ(respawnCount, 1);
  SendHudEvent(HUD_EVENT_TYPE::hideManualRespawnButton);
  Play(.5);
  EXPECT_FALSE(button->IsActive());
}

TEST_F(GameHud, AWeakerShakeDoesNotReplaceAStrongerOne) {
  DRace race;
  Begin(race);
  const Vector3 place = hud->RectTransform()->LocalPosition();
  const auto furthest = [&](int frames) {
    float maxDistance = 0;
    while (frames-- > 0) {
      Frames();
      maxDistance = std::max(maxDistance, Distance(hud->RectTransform()->LocalPosition(), place));
    }
    return maxDistance;
  };
  constexpr float strongShake = 20, weakShake = 1;  // units
  constexpr float maxWeakDistance = 2.5f;           // units; measured: a weak shake never moves the HUD further
  hud->Shake(strongShake);
  Frames(10);
  hud->Shake(weakShake);
  EXPECT_GT(furthest(/*frames=*/6), maxWeakDistance) << "the weak shake has replaced the strong one";
  Play(1);
  hud->Shake(weakShake);
  EXPECT_THAT(furthest(/*frames=*/10), testing::AllOf(testing::Gt(0), testing::Le(maxWeakDistance)));
  hud->ShakeStop();
  EXPECT_LT(Distance(hud->RectTransform()->LocalPosition(), place), .01f);
}

TEST_F(GameHud, TheMapIsOnTheScreenAtEitherSide) {
  for (bool isRight : {false, true})
    for (bool isUpright : {true, false}) {
      SetPortrait(isUpright);
      Frames(3);
      UserSettingsData::SetMinimapPositionInverted(isRight);  // the statistics take the other side
      DRace race;
      Begin(race);
      Frames(2);
      for (const char* name : {"TrackMap", "Statistics", "DistanceTextContainer"}) {
        const Ref<RectTransform> part = Find(name)->Get<RectTransform>();
        const Vector3 center = part->object->Transform()->TransformPoint(Vector3(part->Rect().At({.5f, .5f}), 0));
        constexpr float margin = 80;  // pixels
        EXPECT_THAT(center.x, testing::AllOf(testing::Gt(margin), testing::Lt(float(engine::Screen::Width()) - margin)))
            << name << ", right: " << isRight << ", upright: " << isUpright;
      }
    }
}

TEST_F(GameHud, ASmallTimerShowsTheElapsedTimeOfARaceAgainstRivals) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  bench.rules.opponents = {"a"};
  Begin(bench.rules);
  bench.Run(2.5f);
  std::string clock;
  for (auto& text : Texts(Find("TimerMinor"))) clock += text;
  EXPECT_THAT(clock, testing::StartsWith("00:02:"));
}

TEST_F(GameHud, TheEndOfARoundEndsItsRace) {
  UserProgressData& progress = Storage::User().ProgressData();
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  bench.race->isTest = true;  // sends nothing to the server
  progress.currentGameMode = Data_Gameplay::Challenges().Daily_Distance();
  for (const bool isOver : {false, true}) {
    progress.currentRoundGracePeriodEnds = UnbiasedTime::Now() + (isOver ? -1 : 60) * Clock::TicksPerSecond;
    bench.Run(.5f);
    EXPECT_EQ(bench.race->EngineState(), isOver ? ENGINESTATE::lostLevel : ENGINESTATE::running);
    EXPECT_EQ(progress.raceEndedByGracePeriod, isOver);
  }
}
