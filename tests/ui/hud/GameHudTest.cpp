#include "engine/animation/Animator.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/GameScreen.h"
#include "ui/hud/HUDStatistic.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;
using namespace world;
using namespace UI;
using UI::Popups::MessagePopup;
using Mode = DRace::eRaceMode;

TEST_F(GameHud, ShowsWhatTheModeOfTheRaceNeeds) {
  static const char* const parts[] = {"TimerMajor", "TimerMinor", "PBTimer", "ProgressMajor", "ProgressMinor", "RacePosition",
      "TakedownCounter", "TakedownScore", "DistanceScore", "AirtimeCounter", "DestructionCounter", "FuryMode"};
  const struct {
    const char* name;
    std::function<void(DRace&)> set;
    std::set<std::string> shown;
  } cases[] = {
      {"endless takedown",
          [](DRace& r) {
            r.isEndless = true;
            r.raceMode = Mode::Takedown;
          },
          {"TimerMajor", "TakedownScore", "FuryMode"}},
      {"endless distance",
          [](DRace& r) {
            r.isEndless = true;
            r.raceMode = Mode::Distance;
          },
          {"TimerMajor", "DistanceScore"}},
      {"takedown",
          [](DRace& r) {
            r.requiredTakedowns = 3;
            r.timeLimit = 90;
          },
          {"TakedownCounter", "TimerMinor"}},
      {"airtime", [](DRace& r) { r.requiredAirTime = 5; }, {"AirtimeCounter", "TimerMinor", "ProgressMinor"}},
      {"rivals", [](DRace& r) { r.opponents = {"a"}; }, {"RacePosition", "TimerMinor", "ProgressMinor"}},
      {"destruction", [](DRace& r) { r.destructionTarget = 9; }, {"DestructionCounter", "TimerMinor"}},
      {"survival", [](DRace& r) { r.raceMode = Mode::Survival; }, {"ProgressMajor", "ProgressMinor", "TimerMinor"}},
      {"time trial", [](DRace& r) { r.timeLimit = 60; }, {"TimerMajor", "ProgressMinor"}},
  };
  for (auto& [name, set, shown] : cases) {
    DRace race;
    set(race);
    Begin(race);
    std::set<std::string> seen;
    for (const char* part : parts)
      if (Find(part)->IsActive()) seen.insert(part);
    EXPECT_EQ(seen, shown) << name;
    EXPECT_TRUE(Find("Speedo")->IsActive()) << name;
    EXPECT_TRUE(Find("BoostBar")->IsActive()) << name;
    EXPECT_TRUE(Find("PauseButton")->IsActive()) << name;
    EXPECT_EQ(hud->CanvasGroup()->Alpha(), 0) << "the HUD is invisible until the intro is over";
  }
}

TEST_F(GameHud, ShowsCashBonusesExceptInTakedownRaces) {
  for (const Mode mode : {Mode::Distance, Mode::Takedown}) {
    DRace race;
    race.isEndless = true;
    race.raceMode = mode;
    Begin(race);
    hud->CanvasGroup()->SetAlpha(1);
    SendHudEvent(HUD_EVENT_TYPE::bonusCashAwarded, 20);
    Play(1);
    EXPECT_EQ(Shown(Find("CashBonus")).find("+20") != std::string::npos, mode == Mode::Distance);
  }
}

TEST_F(GameHud, ShowsTheRankListOnlyWherePositionsCount) {
  const Row<DGameMode> chain = Data_Events::ChainEvents().Item(0), daily = Data_Gameplay::Challenges().Daily_Distance();
  const struct {
    const char* name;
    std::function<void(DRace&)> set;
    bool isShown;
  } cases[] = {
      {"rivals", [](DRace& r) { r.opponents = {"a"}; }, true},
      {"takedown", [](DRace& r) { r.requiredTakedowns = 3; }, false},
      {"airtime", [](DRace& r) { r.requiredAirTime = 5; }, false},
      {"survival", [](DRace& r) { r.raceMode = Mode::Survival; }, false},
      {"time trial", [](DRace& r) { r.timeLimit = 60; }, false},
      {"series of an event",
          [&](DRace& r) {
            r.opponents = {"a"};
            r.gameMode = chain;
          },
          false},
      {"daily run",
          [&](DRace& r) {
            r.isEndless = true;
            r.raceMode = Mode::Distance;
            r.gameMode = daily;
          },
          true},
  };
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  bench.AddRival("skylineR34", {0, 0, 60}, {.isTarget = false});
  for (auto& [name, set, isShown] : cases) {
    DRace race;
    set(race);
    Begin(race);
    EXPECT_EQ(Find("RankList")->IsActive(), isShown) << name;
  }
}

TEST_F(GameHud, ShowsAPositionGainedAtTheFinishLine) {
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  const auto rival = bench.AddRival("skylineR34", {0, 0, 60}, false);
  DRace race;
  race.opponents = {"a"};
  Begin(race);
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

TEST_F(GameHud, ShowsTheProgressTowardsTheGoal) {
  const auto shows = [&](const char* gauge, float reached, float required) {
    Play(.5);
    const Ref<SceneObject> counter = Find(gauge);
    EXPECT_EQ(std::stof(counter->FindDescendant("ScoreText")->Get<TextLabel>()->Text()), reached) << gauge;
    EXPECT_EQ(std::stof(counter->FindDescendant("TargetText")->Get<TextLabel>()->Text()), required) << gauge;
  };
  DRace hunt, flight, destruction;
  hunt.requiredTakedowns = 3;
  hunt.timeLimit = 90;
  Begin(hunt);
  for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterTakedown();
  shows("TakedownCounter", 2, 3);
  flight.requiredAirTime = 5;
  Begin(flight);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 2.5f, Row<DStatsTracking>(Data_Gameplay::StatsTracking().AirTime()));
  shows("AirtimeCounter", 2.5f, 5);
  destruction.destructionTarget = 9;
  Begin(destruction);
  SendHudEvent(HUD_EVENT_TYPE::destruction, 0, std::array{4, 9});
  shows("DestructionCounter", 4, 9);
}

TEST_F(GameHud, ShowsThatTheTimeIsUpUnlessThePlayerQuit) {
  DRace race;
  race.isEndless = true;
  race.raceMode = Mode::Takedown;
  Begin(race);
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  const Ref<SceneObject> timeUp = Find("TimeUp");
  SendHudEvent(HUD_EVENT_TYPE::lostLevel);
  Frames(2);
  EXPECT_FALSE(timeUp->IsActive());
  EXPECT_EQ(controller->TimeLeft(), 0);
  EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
  SendHudEvent(HUD_EVENT_TYPE::lostLevel);
  Play(1.5);
  EXPECT_THAT(Shown(screen->object), testing::HasSubstr("Time's up")) << "the message stays while the gauges fade out";
  Play(2);
  EXPECT_THAT(Shown(screen->object), testing::Not(testing::HasSubstr("Time's up")));
}

TEST_F(GameHud, ShowsThatTheCarIsTooDamaged) {
  DRace race;
  race.damageLimit = .3f;
  Begin(race);
  SceneObject::Create("race")->Add<GameEngine>();
  LevelGoalCheck::AddPlayerDamage(40);
  ASSERT_TRUE(LevelGoalCheck::IsLevelFailed());
  const Ref<SceneObject> warning = Find("CarTooDamaged");
  SendHudEvent(HUD_EVENT_TYPE::lostLevel);
  Frames(2);
  EXPECT_TRUE(warning->IsActive());
}

TEST_F(GameHud, WarnsWhileThePlayerDrivesTheWrongWay) {
  DRace race;
  Begin(race);
  SceneObject::Create("race")->Add<GameEngine>()->SetEngineState(ENGINESTATE::running);
  for (const bool isWrong : {true, false}) {
    SendHudEvent(isWrong ? HUD_EVENT_TYPE::wrongWay : HUD_EVENT_TYPE::wrongWayCorrected);
    Play(1);
    EXPECT_EQ(Find("WrongWay")->IsActive(), isWrong);
  }
}

TEST_F(GameHud, AFilmThatWaitsForATapShowsAHint) {
  using KovraEngine::CinematicCutscene, KovraEngine::cinematicOverlayRequestType;
  DRace race;
  Begin(race);
  const auto isHintShown = [&] {
    for (auto& label : screen->object->All<TextLabel>(Scope::Descendants))
      if (label->Text() == "Tap to drop") return true;
    return false;
  };
  EXPECT_FALSE(isHintShown());
  CinematicCutscene::CinematicOverlayRequest(cinematicOverlayRequestType::tapToDrop);
  EXPECT_TRUE(isHintShown());
  CinematicCutscene::CloseCinematicOverlays(.2f);
  Play(.4);
  EXPECT_FALSE(isHintShown());
}

TEST_F(GameHud, LeavingTheRoadHidesWarningsAndTheRespawnButton) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  controller->SetEngineState(ENGINESTATE::running);
  SendHudEvent(HUD_EVENT_TYPE::wrongWay);
  SendHudEvent(HUD_EVENT_TYPE::showManualRespawnButton);
  Play(1);
  EXPECT_TRUE(Find("WrongWay")->IsActive());
  EXPECT_TRUE(Find("InstaRespawnButton")->IsActive());
  GameEvents::EngineStateChanged({ENGINESTATE::running, ENGINESTATE::outOfBounds});
  EXPECT_FALSE(Find("WrongWay")->IsActive());
  EXPECT_FALSE(Find("InstaRespawnButton")->IsActive());
}

TEST_F(GameHud, CountsDownAfterAPauseAndComesBackOnceHidden) {
  DRace race;
  Begin(race);
  SendHudEvent(HUD_EVENT_TYPE::resumeCountdown, 2.1f);
  EXPECT_TRUE(Find("ResumeCountdown")->IsActive());
  EXPECT_EQ(Find("ResumeCountdown/Number")->Get<TextLabel>()->Text(), "3");
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    engine::Screen::SetSize(width, height);
    Frames(2);
    const engine::RectTransform& number = RectOf(*Find("ResumeCountdown/Number"));
    EXPECT_NEAR(number.ToScreen()(number.Rect().Center()).x, float(width) / 2, 2);
  }
  SendHudEvent(HUD_EVENT_TYPE::resumeCountdownEnd);
  EXPECT_FALSE(Find("ResumeCountdown")->IsActive());
  for (HUD_EVENT_TYPE back : {HUD_EVENT_TYPE::show_ui, HUD_EVENT_TYPE::hudActivate}) {
    SendHudEvent(HUD_EVENT_TYPE::hide_ui);
    EXPECT_FALSE(hud->IsVisible());
    SendHudEvent(back);
    EXPECT_TRUE(hud->IsVisible());
  }
  SceneObject::Create("race")->Add<GameEngine>();
  SendHudEvent(HUD_EVENT_TYPE::wonLevel);
  Play(1);
  EXPECT_EQ(Shown(hud->object), "");
  SendHudEvent(HUD_EVENT_TYPE::hudActivate);  // the race is restarted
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
  EXPECT_THAT(Texts(gain), testing::ElementsAre("+20%"));
  bench.Run(3);
  EXPECT_FALSE(gain->IsActive() && gain->Get<CanvasGroup>()->Alpha() > 0);
}

TEST_F(GameHud, AnnouncesSpecialAndBossTargets) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  bench.rules.isEndless = true;
  bench.rules.raceMode = Mode::Takedown;
  bench.rules.gameMode = Data_Gameplay::Challenges().Daily_Takedown();
  bench.race->SetEnabled(false);  // otherwise the race would end at once, since it has no time left
  Begin(bench.rules);
  const Ref<KovraEngine::DriftCar> target = bench.AddRival("skylineR34", {0, 0, 60});
  const auto kind = target->object->Get<KovraEngine::TakedownOpponentData>();
  const Ref<SceneObject> message = Find("PromptObjective")->Child("RootContainer");
  for (const auto& [type, expectedText] : {std::pair(TakedownTargetType::Standard, ""),
           {TakedownTargetType::Special, "Armored Van Ahead"}, {TakedownTargetType::Boss, "Explosives Truck Ahead"}}) {
    kind->TargetType = type;
    SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, target);
    bench.Run(.5f);
    EXPECT_EQ(message->IsActive(), *expectedText != 0);
    EXPECT_TRUE(!*expectedText || std::ranges::count(Texts(message), expectedText)) << expectedText;
    bench.Run(6);
    EXPECT_FALSE(message->IsActive());
  }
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

TEST_F(GameHud, BannerAndMessageReplaceEachOther) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  bench.rules.raceMode = Mode::Takedown;  // this mode has a message
  Begin(bench.rules);
  const Ref<SceneObject> banner = Find("TakedownAnimation")->Child("Container"),
                         message = Find("PromptObjective")->Child("RootContainer");
  for (const bool isMessage : {false, true, false}) {
    if (isMessage) SendHudEvent(HUD_EVENT_TYPE::showMissionBrief);
    else bench.race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::takedownEvent, .eventObject = TakedownEvent{}});
    bench.Run(.3f);
    EXPECT_EQ(banner->IsActive(), !isMessage);
    EXPECT_EQ(message->IsActive(), isMessage);
  }
  SendHudEvent(HUD_EVENT_TYPE::showMissionBrief);
  bench.Run(5);
  EXPECT_FALSE(message->IsActive()) << "the message disappears after a few seconds";
}

TEST_F(GameHud, ATakedownHidesTheHudAndThenShowsItsBanner) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  bench.rules.raceMode = Mode::Takedown;
  Begin(bench.rules);
  bench.Run(1);
  const TakedownEvent event{.SourceCar = bench.player, .TargetCar = bench.AddRival("skylineR34", {0, 0, 12})};
  bench.race->TakedownSequences()->PlayTakedown(event);
  bench.race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::takedownEvent, .eventObject = event});
  const Ref<SceneObject> banner = Find("TakedownAnimation")->Child("Container");
  for (const bool isOver : {false, true}) {
    bench.Run(isOver ? 1 : .4f);
    EXPECT_EQ(banner->IsActive(), isOver);
    EXPECT_EQ(hud->CanvasGroup()->Alpha(), isOver);
  }
}

// The arrows also return after a pause.
TEST_F(GameHud, ArrowsShowTheSwipeUntilThePlayerDoesIt) {
  const Ref<SceneObject> swipes = Find("TutorialAnimator"), up = swipes->Child("Up/Arrows"), down = swipes->Child("Down/Arrows");
  const Ref<Animator> animator = swipes->Get<Animator>();
  swipes->SetActive(true);
  animator->SetBool("boost", true);
  animator->Play("SwipeUp");
  Frames(3);
  EXPECT_TRUE(up->IsActive());
  EXPECT_FALSE(down->IsActive());
  swipes->SetActive(false);
  swipes->SetActive(true);
  EXPECT_TRUE(up->IsActive());
  EXPECT_TRUE(animator->GetBool("boost"));
  animator->Play("SwipeUp");
  animator->SetBool("boost", false);
  Frames(60);
  EXPECT_FALSE(up->IsActive());
  animator->SetBool("boost", true);  // the next race teaches it again
  animator->Play("SwipeUp");
  Frames(3);
  EXPECT_TRUE(up->IsActive());
  EXPECT_EQ(up->Get<CanvasGroup>()->Alpha(), 1);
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
  hud->Shake(20);
  Frames(10);
  hud->Shake(1);
  EXPECT_GT(furthest(6), 1.5f);
  Play(1);
  hud->Shake(.2f);
  const float weakShake = furthest(10);
  EXPECT_GT(weakShake, 0) << weakShake;
  EXPECT_LT(weakShake, 2.5f) << weakShake;
  hud->ShakeStop();
  EXPECT_LT(Distance(hud->RectTransform()->LocalPosition(), place), .01f);
}

TEST_F(GameHud, TheMapIsOnTheScreenAtEitherSide) {
  for (bool isRight : {false, true})
    for (bool isUpright : {true, false}) {
      engine::Screen::SetSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
      Frames(3);
      UserSettingsData::SetMinimapPositionInverted(isRight);
      DRace race;
      Begin(race);
      Frames(2);
      for (const char* name : {"TrackMap", "Statistics", "DistanceTextContainer"}) {
        const Ref<RectTransform> part = Find(name)->Get<RectTransform>();
        const Vector3 centre = part->object->Transform()->TransformPoint(Vector3(part->Rect().At({.5f, .5f}), 0));
        EXPECT_GT(centre.x, 80) << name << isRight << isUpright << centre.x;
        EXPECT_LT(centre.x, float(engine::Screen::Width()) - 80) << name << isRight << isUpright << centre.x;
      }
    }
}

TEST_F(GameHud, TheObjectiveDoesNotCoverItsGauges) {
  for (const auto& [mode, gauges] : {std::pair{Mode::Takedown, std::vector{"TimerMajor", "TakedownScore", "FuryMode"}},
           {Mode::Distance, {"TimerMajor", "DistanceScore"}}})
    for (const bool isUpright : {true, false}) {
      engine::Screen::SetSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
      DRace race;
      race.isEndless = true;
      race.raceMode = mode;
      Begin(race);
      const Ref<RectTransform> goal = Find("PromptObjective")->Get<RectTransform>();
      goal->object->SetActive(true);
      Frames(2);
      for (const char* name : gauges) {
        const Ref<RectTransform> gauge = Find(name)->Get<RectTransform>();
        ASSERT_TRUE(gauge->object->IsActive()) << name;
        for (const Vector2& corner : {Vector2(0, 0), {1, 0}, {0, 1}, {1, 1}})
          EXPECT_FALSE(goal->Covers(gauge->ToScreen()(gauge->Rect().At(corner)))) << name << isUpright;
      }
    }
}
