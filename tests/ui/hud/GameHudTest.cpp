#include "core/UnbiasedTime.h"
#include "engine/animation/Animator.h"
#include "engine/core/Assets.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/TrackPiece.h"
#include "game/services/AdsManager.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/GameScreen.h"
#include "ui/hud/HUDStatistic.h"
#include "ui/hud/PauseScreenMenus.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/hud/RaceExtenderPopup.h"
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
    EXPECT_TRUE(Find("Speedo")->IsActive() && Find("BoostBar")->IsActive() && Find("PauseButton")->IsActive()) << name;
    EXPECT_EQ(hud->CanvasGroup()->Alpha(), 0) << "not before the intro is over";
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
  bench.AddRival("skylineR34", {0, 0, 60}, false);
  for (auto& [name, set, isShown] : cases) {
    DRace race;
    set(race);
    Begin(race);
    EXPECT_EQ(Find("RankList")->IsActive(), isShown) << name;
  }
}

TEST_F(GameHud, ShowsTheProgressTowardsTheGoal) {
  const auto shows = [&](const char* gauge, float reached, float asked) {
    Play(.5);
    const Ref<SceneObject> counter = Find(gauge);
    EXPECT_EQ(std::stof(counter->FindDescendant("ScoreText")->Get<TextLabel>()->Text()), reached) << gauge;
    EXPECT_EQ(std::stof(counter->FindDescendant("TargetText")->Get<TextLabel>()->Text()), asked) << gauge;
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
  EXPECT_THAT(Shown(screen->object), testing::HasSubstr("Time's up")) << "after the gauges have gone";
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
  const auto isSaid = [&] {
    for (auto& label : screen->object->All<TextLabel>(Scope::Descendants))
      if (label->Text() == "Tap to drop") return true;
    return false;
  };
  EXPECT_FALSE(isSaid());
  CinematicCutscene::CinematicOverlayRequest(cinematicOverlayRequestType::tapToDrop);
  EXPECT_TRUE(isSaid());
  CinematicCutscene::CloseCinematicOverlays(.2f);
  Play(.4);
  EXPECT_FALSE(isSaid());
}

TEST_F(GameHud, LeavingTheRoadHidesWarningsAndTheRespawnButton) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  controller->SetEngineState(ENGINESTATE::running);
  SendHudEvent(HUD_EVENT_TYPE::wrongWay);
  SendHudEvent(HUD_EVENT_TYPE::showManualRespawnButton);
  Play(1);
  EXPECT_TRUE(Find("WrongWay")->IsActive() && Find("InstaRespawnButton")->IsActive());
  GameEvents::EngineStateChanged({ENGINESTATE::running, ENGINESTATE::outOfBounds});
  EXPECT_FALSE(Find("WrongWay")->IsActive() || Find("InstaRespawnButton")->IsActive());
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

TEST_F(GameHud, KeysDriveUnlessAQuestionOrThePauseMenuIsOpen) {
  EXPECT_TRUE(screen->TakesKeys());
  const Ref<GameEngine> race = SceneObject::Create("race")->Add<GameEngine>();
  UI::Popups::ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_EventInfo());
  EXPECT_FALSE(screen->TakesKeys());
  race->SetEngineState(ENGINESTATE::running);
  EXPECT_TRUE(screen->TakesKeys()) << "it is only a hint";
  UIPopupManager::CloseAllActivePopups();
  race->SetEngineState(ENGINESTATE::paused);
  EXPECT_FALSE(screen->TakesKeys());
}

TEST_F(GameHud, AHintClosesByItsButtonOrForAMoreUrgentOne) {
  DRace race;
  race.requiredTakedowns = 1;
  race.timeLimit = 90;
  Begin(race);
  const auto shown = [] { return UIPopupManager::Instance()->CurrentPopup().As<Popups::ConversationPopup>(); };
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Frames(40);
  auto brake = shown();
  ASSERT_TRUE(brake);
  const auto button = brake->object->FindDescendant("NextButton");
  ASSERT_TRUE(button && button->Get<Button>()->IsInteractable());
  button->Get<Button>()->onClick();
  Play(1);
  EXPECT_FALSE(shown());
  GameEvents::EngineStateChanged({ENGINESTATE::running, ENGINESTATE::reload});
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Frames(40);
  brake = shown();
  ASSERT_TRUE(brake);
  SendHudEvent(HUD_EVENT_TYPE::tutorial_drivingTrouble);
  Frames(2);
  EXPECT_TRUE((!brake || brake->IsClosing()) && shown() && shown() != brake);
}

TEST_F(GameHud, HintsPlayTheirSoundWhenShownNotWhenCreated) {
  KovraAudio::AudioManager::Initialize();
  DRace race;
  race.requiredTakedowns = 1;
  Begin(race);
  EXPECT_FALSE(Data_Audio::sounds().UIPopupOpen()->IsPlaying());
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Frames(2);
  EXPECT_TRUE(Data_Audio::sounds().UIGameSmallDialogueOpen()->IsPlaying());
}

TEST_F(GameHud, TheBrakeHintClosesByItselfAfterAWhile) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(3);
  EXPECT_TRUE(popups->CurrentPopup());
  bench.Run(2);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(GameHud, ATakedownClosesTheBrakeHint) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  ASSERT_TRUE(popups->CurrentPopup());
  bench.race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::takedownEvent, .eventObject = TakedownEvent{}});
  bench.Run(1);
  EXPECT_FALSE(popups->CurrentPopup());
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
  for (const auto& [type, told] : {std::pair(TakedownTargetType::Standard, ""), {TakedownTargetType::Special, "Armored Van Ahead"},
           {TakedownTargetType::Boss, "Explosives Truck Ahead"}}) {
    kind->TargetType = type;
    SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, target);
    bench.Run(.5f);
    EXPECT_EQ(message->IsActive(), *told != 0);
    EXPECT_TRUE(!*told || std::ranges::count(Texts(message), told)) << told;
    bench.Run(6);
    EXPECT_FALSE(message->IsActive());
  }
}

TEST_F(GameHud, AStuckCarCanBePutBackOnTheRoad) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  int returns = 0;
  const Subscription ofReturns = bench.player->DidRespawn.Add([&](Vector3) { ++returns; });
  const Ref<SceneObject> button = Find("InstaRespawnButton");
  EXPECT_FALSE(button->IsActive());
  SendHudEvent(HUD_EVENT_TYPE::showManualRespawnButton);
  ASSERT_TRUE(button->IsActive());
  button->Get<KovraButton>()->onClick();
  EXPECT_EQ(returns, 1);
  SendHudEvent(HUD_EVENT_TYPE::hideManualRespawnButton);
  Play(.5);
  EXPECT_FALSE(button->IsActive());
}

TEST_F(GameHud, ARestartedRaceShowsItsHintsAgain) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  for (int attempt = 0; attempt < 2; ++attempt) {
    SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
    bench.Run(1);
    EXPECT_TRUE(popups->CurrentPopup());
    GameEvents::EngineStateChanged({ENGINESTATE::running, ENGINESTATE::reload});
    bench.Run(1);
    EXPECT_FALSE(popups->CurrentPopup());
  }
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
  EXPECT_FALSE(message->IsActive()) << "it was read";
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

TEST_F(GameHud, ALessonReplacesAHint) {
  DRace race;
  race.isEndless = true;
  race.raceMode = Mode::Takedown;
  Begin(race);
  SceneObject::Create("race")->Add<GameEngine>();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Rampage, 1, {.forceIfLess = true});
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  Play(1);
  SendHudEvent(HUD_EVENT_TYPE::furyModeStarted);
  Play(1);
  const auto lesson = popups->CurrentPopup().As<Popups::ConversationPopup>();
  ASSERT_TRUE(lesson && popups->ActivePopups().size() == 1);
  EXPECT_EQ(lesson->ConvoData(), Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Rampage2());
}

// The arrows also return after a pause.
TEST_F(GameHud, ArrowsShowTheSwipeUntilThePlayerDoesIt) {
  const Ref<SceneObject> swipes = Find("TutorialAnimator"), up = swipes->Child("Up/Arrows"), down = swipes->Child("Down/Arrows");
  const Ref<Animator> animator = swipes->Get<Animator>();
  swipes->SetActive(true);
  animator->SetBool("boost", true);
  animator->Play("SwipeUp");
  Frames(3);
  EXPECT_TRUE(up->IsActive() && !down->IsActive());
  swipes->SetActive(false);
  swipes->SetActive(true);
  EXPECT_TRUE(up->IsActive() && animator->GetBool("boost"));
  animator->Play("SwipeUp");
  animator->SetBool("boost", false);
  Frames(60);
  EXPECT_FALSE(up->IsActive());
  animator->SetBool("boost", true);  // the next race teaches it again
  animator->Play("SwipeUp");
  Frames(3);
  EXPECT_TRUE(up->IsActive() && up->Get<CanvasGroup>()->Alpha() == 1);
}

TEST_F(GameHud, AStatisticKeepsItsRowWhileOthersComeAndGo) {
  HUDStatistic& label = *screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include).front();
  const float row = label.rect.Position().y;
  label.MoveRelativeVertical(50, nullptr, .15f);  // a label above has left
  Play(.17);
  label.MoveRelativeVertical(-50, nullptr, 0);  // and the next one appears
  Play(1);
  EXPECT_NEAR(label.rect.Position().y, row, .1f);
}

TEST_F(GameHud, ANewStatisticDoesNotOverlapTheOneBelow) {
  const auto labels = screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include);
  HUDStatistic &before = *labels[0], &next = *labels[1];
  for (HUDStatistic* label : {&before, &next}) label->object->SetActive(true);
  before.MoveRelativeVertical(5 - before.Height(), nullptr, 0);
  next.AnimateIn(nullptr);
  const auto edge = [](HUDStatistic& label, float way) {  // edge of the digits; way: from their middle
    TextLabel& value = *label.object->FindDescendant("Value")->Get<TextLabel>();
    return value.rect.ToScreen()(value.rect.Rect().Center() + Vector2(0, way * value.FontSize() * .37f)).y;
  };
  for (int frame = 0; frame < 20; ++frame) {
    Frames();
    const bool isSeen = edge(next, 1) > edge(next, -1);
    EXPECT_TRUE(!isSeen || edge(before, 1) < edge(next, -1)) << "in frame " << frame;
  }
}

TEST_F(GameHud, ARestartedRaceBeginsWithoutStatistics) {
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  DRace race;
  race.timeLimit = 60;
  Begin(race);
  controller->SetEngineState(ENGINESTATE::running);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 1, Row<DStatsTracking>(Data_Gameplay::StatsTracking().CloseCalls()));
  Frames();
  EXPECT_TRUE(Find("CloseCalls")->IsActive());
  Begin(race);
  EXPECT_FALSE(Find("CloseCalls")->IsActive());
}

TEST_F(GameHud, StatisticsStayInTheirColumnAfterARotation) {
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  DRace race;
  race.timeLimit = 60;
  Begin(race);
  controller->SetEngineState(ENGINESTATE::running);
  const bool wasUpright = engine::Screen::Height() > engine::Screen::Width();
  engine::Screen::SetSize(wasUpright ? 1920 : 1080, wasUpright ? 1080 : 1920);
  Frames(2);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 1, Row<DStatsTracking>(Data_Gameplay::StatsTracking().CloseCalls()));
  Frames(2);
  const Ref<RectTransform> column = Find("Statistics")->Get<RectTransform>(), label = Find("CloseCalls")->Get<RectTransform>();
  ASSERT_TRUE(label->object->IsActive());
  EXPECT_LT(Distance(label->ToScreen()(label->Rect().Center()), column->ToScreen()(column->Rect().Center())), 1);
}

TEST_F(GameHud, StatisticsAreWrittenInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::de);
  HUDStatistic& label = *screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include).front();
  label.Init(Data_Gameplay::StatsTracking().AirTime());
  label.SetValue(1.25f);
  EXPECT_EQ(Gauges::Text(&label, "Value"), "1,25s");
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
  EXPECT_TRUE(weakShake > 0 && weakShake < 2.5f) << weakShake;
  hud->ShakeStop();
  EXPECT_LT(Distance(hud->RectTransform()->LocalPosition(), place), .01f);
}

TEST_F(GameHud, ThePauseMenuAlwaysBeginsWithItsMainPage) {
  DRace race;
  Storage::User().ProgressData().currentRace = Row<DRace>(&race);
  const Ref<PauseScreenModule> pause = screen->object->Get<PauseScreenModule>(Scope::Descendants, Inactive::Include);
  pause->SetVisible(true, Transition::Instant);
  Frames(2);
  EXPECT_TRUE(Find("MainMenu")->IsActive() && !Find("ControlsMenu")->IsActive() && !Find("SoundMenu")->IsActive());
  EXPECT_FALSE(Find("QuitButton")->IsActive()) << "nobody leaves the training";
  pause->OpenMenu(Find("ControlsMenu")->Get<PauseScreenMenu>());
  Frames();
  EXPECT_TRUE(!Find("MainMenu")->IsActive() && Find("ControlsMenu")->IsActive());
  pause->SetVisible(false, Transition::Instant);
  pause->SetVisible(true, Transition::Instant);
  Frames();
  EXPECT_TRUE(Find("MainMenu")->IsActive() && !Find("ControlsMenu")->IsActive());
  EXPECT_FALSE(pause->GoBack());
  pause->OpenMenu(Find("SoundMenu")->Get<PauseScreenMenu>());
  Frames();
  EXPECT_EQ(screen->ActivePart(), "SoundMenu") << "the keys' frame has a place of its own on each page";
  EXPECT_TRUE(pause->GoBack()) << "the back key leads to the main page first";
  EXPECT_TRUE(Find("MainMenu")->IsActive());
  EXPECT_EQ(screen->ActivePart(), "");

  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  for (const eGameMode mode : {eGameMode::Mission, eGameMode::Versus}) {
    Storage::User().ProgressData().eGameMode = mode;
    pause->SetVisible(false, Transition::Instant);
    pause->SetVisible(true, Transition::Instant);
    EXPECT_TRUE(Find("QuitButton")->IsActive());
    EXPECT_EQ(Find("RestartButton")->IsActive(), mode == eGameMode::Mission) << "against others there is one try";
  }
}

TEST_F(GameHud, ControlsThatAreNotTaughtYetCannotBeChanged) {
  RaceBench bench;
  for (const bool learns : {true, false}) {
    if (learns) bench.level->object->Add<TutorialSystem>();
    else bench.level->object->Get<TutorialSystem>()->Destroy();
    Begin(*DTraining::Training()->races.at(0));
    const Ref<PauseScreenModule> pause = screen->object->Get<PauseScreenModule>(Scope::Descendants, Inactive::Include);
    pause->SetVisible(true, Transition::Instant);
    Frames(2);
    pause->OpenMenu(Find("ControlsMenu")->Get<PauseScreenMenu>());
    Frames(2);
    for (const char* group : {"SteerControlGroup", "BoostControlGroup"}) {
      EXPECT_EQ(Find(group)->Get<CanvasGroup>()->IsInteractable(), !learns) << group;
      EXPECT_EQ(Find(group)->Get<CanvasGroup>()->Alpha() < 1, learns) << group;
    }
    pause->SetVisible(false, Transition::Instant);
  }
}

TEST_F(GameHud, TheBackKeyThatSkipsAFilmDoesNotPauseTheRaceBehindIt) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  controller->SetEngineState(ENGINESTATE::rollingStart);
  controller->SetEngineState(ENGINESTATE::running);
  screen->HandleBackButton();
  EXPECT_EQ(controller->EngineState(), ENGINESTATE::running);
  ++Clock::frame;
  screen->HandleBackButton();
  EXPECT_EQ(controller->EngineState(), ENGINESTATE::paused);
}

TEST_F(GameHud, PressingResumeTwiceDoesNotPauseAgain) {
  KovraAudio::AudioManager::Initialize();
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  controller->SetEngineState(ENGINESTATE::running);
  const auto mix = KovraAudio::AudioManager::currentSnapshot();
  controller->SetEngineState(ENGINESTATE::paused);
  EXPECT_NE(KovraAudio::AudioManager::currentSnapshot(), mix) << "the race is quiet meanwhile";
  EXPECT_TRUE(screen->object->Get<PauseScreenModule>(Scope::Descendants, Inactive::Include)->IsVisible());
  EXPECT_TRUE(Data_Audio::sounds().UIGamePause()->IsPlaying());
  for (int press = 0; press < 2; ++press) {
    screen->HidePauseMenu();
    EXPECT_EQ(controller->EngineState(), ENGINESTATE::running);
    EXPECT_TRUE(Data_Audio::sounds().UIGameUnpause()->IsPlaying());
    EXPECT_EQ(KovraAudio::AudioManager::currentSnapshot(), mix);
  }
}

TEST_F(GameHud, QuittingARaceNeedsAConfirmation) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  controller->SetEngineState(ENGINESTATE::running);
  Popups::ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_EventInfo());
  controller->SetEngineState(ENGINESTATE::paused);
  const auto isBehindThePause = [&] { return popups->PopupContainer()->object->SiblingIndex() < screen->object->SiblingIndex(); };
  EXPECT_TRUE(isBehindThePause()) << "the hint";
  for (const bool isSure : {false, true}) {
    screen->HandleBackButton();
    EXPECT_FALSE(isBehindThePause());
    Play(1);
    const auto question = popups->GetPopupInstance<MessagePopup>(UIPopupType::Message);
    ASSERT_TRUE(question);
    if (isSure) question->OnConfirmPressed();
    else question->OnCancelPressed();
    Play(1);
    EXPECT_EQ(controller->EngineState(), isSure ? ENGINESTATE::lostLevel : ENGINESTATE::paused);
    EXPECT_EQ(isBehindThePause(), !isSure);
  }
}

TEST_F(GameHud, ARaceCannotBeRestartedAfterItsRoundHasEnded) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  controller->SetEngineState(ENGINESTATE::running);
  controller->SetEngineState(ENGINESTATE::paused);
  Storage::User().ProgressData().currentGameMode = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().currentRoundGracePeriodEnds = UnbiasedTime::Now() - 1;
  screen->RestartRace();
  Play(1);
  const auto message = popups->GetPopupInstance<MessagePopup>(UIPopupType::Message);
  ASSERT_TRUE(message);
  EXPECT_THAT(Texts(message->object), testing::Contains("Round ended"));
  message->OnConfirmPressed();
  Play(1);
  EXPECT_EQ(controller->EngineState(), ENGINESTATE::lostLevel);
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
        EXPECT_TRUE(centre.x > 80 && centre.x < float(engine::Screen::Width()) - 80) << name << isRight << isUpright << centre.x;
      }
    }
}

TEST_F(GameHud, TheMapChangesSidesOnceThePauseIsOver) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  const float before = Find("TrackMap")->Transform()->Position().x;
  bench.race->SetEngineState(ENGINESTATE::paused);
  UserSettingsData::SetMinimapPositionInverted(true);
  screen->HidePauseMenu();
  EXPECT_GT(Find("TrackMap")->Transform()->Position().x, before + 300);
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

TEST_F(GameHud, TheOfferAfterAWreckExpires) {
  bool closed = false, extended = true;
  const auto offer = RaceExtenderPopup::ShowRaceExtenderPopup({screen.Get(), [&](Ref<UIPopupBase> popup) {
                                                                 closed = true;
                                                                 extended = popup.As<RaceExtenderPopup>()->hasExtended();
                                                               }});
  const Ref<TextLabel> count = offer->object->FindDescendant("CountLabel")->Get<TextLabel>();
  EXPECT_EQ(count->Text(), "10");
  Play(5);
  EXPECT_EQ(count->Text(), "05");
  const auto message = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Race_RoundEnded(), nullptr);
  Play(6);
  EXPECT_EQ(count->Text(), "05") << "another message stops the time";
  message->ClosePopup();
  Play(1);
  EXPECT_FALSE(closed);
  Input::SetFocusLost(true);
  Play(20);
  EXPECT_FALSE(closed) << "so does another window";
  Input::SetFocusLost(false);
  Play(6);
  EXPECT_TRUE(closed && !extended);
}

TEST_F(GameHud, TheOfferAfterAWreckIgnoresAnEarlyBackPress) {
  bool closed = false;
  const auto offer = RaceExtenderPopup::ShowRaceExtenderPopup({screen.Get(), [&](Ref<UIPopupBase>) { closed = true; }});
  Play(.1);
  offer->HandleBackButton();
  Play(1.5);
  EXPECT_FALSE(closed);
  EXPECT_LT(offer->object->FindDescendant("CountLabel")->Get<TextLabel>()->Text(), "10");
  offer->HandleBackButton();
  Play(1);
  EXPECT_TRUE(closed);
}

TEST_F(GameHud, ATouchBesideTheOfferAfterAWreckDoesNotDeclineIt) {
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // before that, a touch beside a popup closes none
  const auto offer = RaceExtenderPopup::ShowRaceExtenderPopup(nullptr);
  Play(1);
  Tap({40, 100});
  Play(1);
  EXPECT_TRUE(offer);
}

TEST_F(GameHud, AnOfferAfterAWreckDoesNotWaitForAHint) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  SendHudEvent(HUD_EVENT_TYPE::brake_reminder);
  bench.Run(1);
  GameEngine::Instance()->SetEngineState(ENGINESTATE::playerDied);
  SendHudEvent(HUD_EVENT_TYPE::raceExtenderShown);
  bench.Run(2);
  const auto offer = popups->CurrentPopup().As<RaceExtenderPopup>();
  ASSERT_TRUE(offer);
  EXPECT_LT(offer->object->FindDescendant("CountLabel")->Get<TextLabel>()->Text(), "10");
  offer->OnSkipClick();
  bench.Run(1);
  EXPECT_TRUE(GameEngine::Instance()->DidPlayerCrashAndLose()) << "it was declined";
}

// The race tester repairs wrecks this way.
TEST_F(GameHud, ARepairedWreckBringsNoOffer) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  SendHudEvent(HUD_EVENT_TYPE::raceExtenderShown);
  EXPECT_FALSE(popups->CurrentPopup());
}

TEST_F(GameHud, AnAdvertRepairsAWreckOnlyIfWatchedToTheEnd) {
  AdsManager::Init();
  Storage::User().SettingsData().SetGDPRConsent(true, true, {});
  bool closed = false;
  const auto offer =
      RaceExtenderPopup::ShowRaceExtenderPopup({screen.Get(), [&](Ref<UIPopupBase> popup) {
                                                  closed = true;
                                                  EXPECT_TRUE(popup.As<RaceExtenderPopup>()->hasExtended());
                                                  EXPECT_EQ(popup.As<RaceExtenderPopup>()->healthRecoveryPercent(), .25f);
                                                }});
  Play(2);
  const Ref<SceneObject> button = offer->object->FindDescendant("AdPanel")->FindDescendant("Button");
  ASSERT_TRUE(button->IsActive());
  const Ref<RectTransform> gold = offer->object->FindDescendant("BuyContainer")->Get<RectTransform>();
  EXPECT_FALSE(gold->Covers(button->Transform()->Position())) << "there is room for both";
  const Ref<TextLabel> left = offer->object->FindDescendant("CountLabel")->Get<TextLabel>();
  const std::string before = left->Text();
  Tap(button->Transform()->Position());
  Play(1);
  PressEscape();  // the player may choose again
  EXPECT_EQ(left->Text(), before) << "its time stands still meanwhile";
  Play(1);
  EXPECT_FALSE(closed);
  Tap(button->Transform()->Position());
  Play(3);
  EXPECT_FALSE(closed);
  Play(4);
  EXPECT_TRUE(closed);
}
