// Warnings, banners and messages of the race screen.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/GameHUDModule.h"

using namespace engine;
using namespace world;
using namespace UI;
using Mode = DRace::eRaceMode;

// Sends events to the HUD of a race and checks which warnings, banners and messages appear, and
// when they vanish again. The rules of a race are complete before Begin receives them. Tests
// without cars fill a DRace and let time pass with Play or Frames, while those with cars take the
// rules of a RaceBench and advance it with Run. Announcements adds two queries for the tests in
// which the banner and the message prompt compete for the player's attention.
TEST_F(GameHud, ShowsThatTheTimeIsUpUnlessThePlayerQuit) {
  DRace race;
  race.isEndless = true;
  race.raceMode = Mode::Takedown;
  Begin(race);
  const Ref<GameEngine> controller = CreateRace();
  SendHudEvent(HUD_EVENT_TYPE::lostLevel);  // without a reason, as when the player quits
  Frames(2);
  EXPECT_FALSE(Find("TimeUp")->IsActive());

  ASSERT_EQ(controller->TimeLeft(), 0);
  // The event below is the same as the first one. Only the reason stored here differs, so it
  // decides whether the message appears.
  const bool isFailed = LevelGoalCheck::IsLevelFailed();  // also stores the reason: the time is up
  ASSERT_TRUE(isFailed);
  SendHudEvent(HUD_EVENT_TYPE::lostLevel);
  Play(1.5);
  EXPECT_THAT(Shown(screen->object), testing::HasSubstr("Time's up")) << "the message disappears with the gauges";
  Play(2);
  EXPECT_THAT(Shown(screen->object), testing::Not(testing::HasSubstr("Time's up")));
}

TEST_F(GameHud, ShowsThatTheCarIsTooDamaged) {
  DRace race;
  race.damageLimit = .3f;
  Begin(race);
  CreateRace();
  LevelGoalCheck::AddPlayerDamage(40);
  // As with the time, the check has to run before the event, because it stores the reason for the
  // defeat.
  ASSERT_TRUE(LevelGoalCheck::IsLevelFailed());
  const Ref<SceneObject> warning = Find("CarTooDamaged");
  SendHudEvent(HUD_EVENT_TYPE::lostLevel);
  Frames(2);
  EXPECT_TRUE(warning->IsActive());
}

TEST_F(GameHud, WarnsWhileThePlayerDrivesTheWrongWay) {
  DRace race;
  Begin(race);
  CreateRace()->SetEngineState(ENGINESTATE::running);
  // The warning has to appear first, otherwise its absence after the correction would prove
  // nothing.
  for (const bool isWrong : {true, false}) {
    SendHudEvent(isWrong ? HUD_EVENT_TYPE::wrongWay : HUD_EVENT_TYPE::wrongWayCorrected);
    Play(1);
    EXPECT_EQ(IsShown("WrongWay"), isWrong);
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
  // No frame passes between the request and this check, so the hint has to appear within the call
  // itself.
  EXPECT_TRUE(isHintShown());
  CinematicCutscene::CloseCinematicOverlays(.2f);
  // Twice the .2 passed to the closing call, so the hint has time to go.
  Play(.4);
  EXPECT_FALSE(isHintShown());
}

TEST_F(GameHud, LeavingTheRoadHidesWarningsAndTheRespawnButton) {
  DRace race;
  Begin(race);
  const Ref<GameEngine> controller = CreateRace();
  controller->SetEngineState(ENGINESTATE::running);
  SendHudEvent(HUD_EVENT_TYPE::wrongWay);
  SendHudEvent(HUD_EVENT_TYPE::showManualRespawnButton);
  Play(1);
  EXPECT_TRUE(IsShown("WrongWay"));
  EXPECT_TRUE(IsShown("InstaRespawnButton"));
  // Raises the event directly, with the old and the new state. The checks follow without a frame
  // in between, so both objects have to be hidden while the event is handled.
  GameEvents::EngineStateChanged({ENGINESTATE::running, ENGINESTATE::outOfBounds});
  EXPECT_FALSE(IsShown("WrongWay"));
  EXPECT_FALSE(IsShown("InstaRespawnButton"));
}

// Sets up an endless takedown race with the player's car.
static void PrepareDailyTakedowns(RaceBench& bench) {
  // This function changes the rules of the bench but doesn't begin the race, so its callers pass
  // bench.rules to Begin afterwards.
  bench.AddPlayer("gtx");
  bench.rules.isEndless = true;
  bench.rules.raceMode = Mode::Takedown;
  bench.rules.gameMode = Data_Gameplay::Challenges().Daily_Takedown();
  bench.race->SetEnabled(false);  // otherwise the race would end immediately, since it has no time left
}

TEST_F(GameHud, AnnouncesSpecialAndBossTargets) {
  RaceBench bench;
  PrepareDailyTakedowns(bench);
  Begin(bench.rules);
  const Ref<KovraEngine::DriftCar> target = bench.AddRival("skylineR34", {0, 0, 60});
  const auto targetData = target->object->Get<KovraEngine::TakedownOpponentData>();
  const Ref<SceneObject> message = Find("PromptObjective")->Child("RootContainer");
  // One car plays all three targets. The standard one must leave the prompt hidden, so its empty
  // text is never compared. The special one must show "Armored Van Ahead" after .5 s and nothing
  // after another 6 s, which also leaves the prompt hidden for the boss.
  for (const auto& [type, expectedText] : {std::pair(TakedownTargetType::Standard, ""),
           {TakedownTargetType::Special, "Armored Van Ahead"}, {TakedownTargetType::Boss, "Explosives Truck Ahead"}}) {
    // The type has to be set before the event that announces the car.
    targetData->TargetType = type;
    SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, target);
    bench.Run(.5f);
    const bool isAnnounced = type != TakedownTargetType::Standard;
    EXPECT_EQ(message->IsActive(), isAnnounced);
    if (isAnnounced) {
      EXPECT_THAT(Texts(message), testing::Contains(expectedText));
    }
    bench.Run(6);
    EXPECT_FALSE(message->IsActive());
  }
}

// For the two places where the HUD announces something: the banner of a takedown, and the prompt for objectives and other messages.
struct Announcements : GameHud {
  bool IsBannerShown() { return Find("TakedownAnimation")->Child("Container")->IsActive(); }
  bool IsMessageShown() { return Find("PromptObjective")->Child("RootContainer")->IsActive(); }
};

TEST_F(Announcements, BannerAndMessageReplaceEachOther) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  bench.rules.raceMode = Mode::Takedown;  // gives the race an objective to announce
  Begin(bench.rules);
  // The rounds show banner, message, banner: the second replaces a banner and the third a message.
  // Each lasts only .3 s, so the earlier announcement has to give way at once.
  for (const bool isMessage : {false, true, false}) {  // each replaces the other, whichever comes first
    if (isMessage) SendHudEvent(HUD_EVENT_TYPE::showMissionBrief);
    else bench.race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::takedownEvent, .eventObject = TakedownEvent{}});
    bench.Run(.3f);
    EXPECT_EQ(IsBannerShown(), !isMessage);
    EXPECT_EQ(IsMessageShown(), isMessage);
  }
  // The last round ended with a banner, so this message replaces it and then has to end by itself
  // within 5 s.
  SendHudEvent(HUD_EVENT_TYPE::showMissionBrief);
  bench.Run(5);
  EXPECT_FALSE(IsMessageShown()) << "the message doesn't disappear";
}

TEST_F(Announcements, AMessageThatReplacesTheObjectiveBringsTheMapBack) {
  RaceBench bench;
  PrepareDailyTakedowns(bench);
  Begin(bench.rules);
  const Ref<CanvasGroup> leftGroup = Find("LeftGroup")->Get<CanvasGroup>();  // contains the map
  SendHudEvent(HUD_EVENT_TYPE::showMissionBrief);
  bench.Run(1);
  ASSERT_TRUE(IsMessageShown());
  // Proves that the objective has hidden the map. Otherwise the final check for an opacity of 1
  // could pass although nothing was ever brought back.
  EXPECT_EQ(leftGroup->Alpha(), 0);
  const Ref<KovraEngine::DriftCar> target = bench.AddRival("skylineR34", {0, 0, 60});
  target->object->Get<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Special;
  // Arrives 1 s after the objective, while that is still shown. The objective is cut short, so the
  // end of the new message has to bring the map back.
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, target);
  bench.Run(6);
  EXPECT_FALSE(IsMessageShown());
  EXPECT_EQ(leftGroup->Alpha(), 1) << "the map stays invisible";
}

TEST_F(Announcements, ATakedownHidesTheHudAndThenShowsItsBanner) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddPlayer("gtx");
  bench.rules.raceMode = Mode::Takedown;
  Begin(bench.rules);
  bench.Run(1);
  const TakedownEvent event{.SourceCar = bench.player, .TargetCar = bench.AddRival("skylineR34", {0, 0, 12})};
  // The film starts before the HUD hears of the takedown, and both get the same event. After .4 s
  // the HUD must be invisible and the banner absent; after 1.4 s both must be visible.
  bench.race->TakedownSequences()->PlayTakedown(event);
  bench.race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::takedownEvent, .eventObject = event});
  bench.Run(.4f);  // the film of the wreck is still running
  EXPECT_FALSE(IsBannerShown());
  EXPECT_EQ(hud->CanvasGroup()->Alpha(), 0) << "the gauges cover the wreck";
  bench.Run(1);  // the film is over
  EXPECT_TRUE(IsBannerShown());
  EXPECT_EQ(hud->CanvasGroup()->Alpha(), 1);
}

TEST_F(GameHud, TheObjectiveDoesNotCoverItsGauges) {
  for (const auto& [mode, gauges] : {std::pair{Mode::Takedown, std::vector{"TimerMajor", "TakedownScore", "FuryMode"}},
           {Mode::Distance, {"TimerMajor", "DistanceScore"}}})
    for (const bool isUpright : {true, false}) {
      // Two modes in two orientations make four rounds. The orientation is set before the race
      // begins, so the HUD starts in it.
      SetPortrait(isUpright);
      DRace race;
      race.isEndless = true;
      race.raceMode = mode;
      Begin(race);
      const Ref<RectTransform> goal = Find("PromptObjective")->Get<RectTransform>();
      // Switches the prompt on by hand, since only its place matters here and no objective is
      // announced.
      goal->object->SetActive(true);
      Frames(2);
      for (const char* name : gauges) {
        const Ref<RectTransform> gauge = Find(name)->Get<RectTransform>();
        // A gauge that is switched off would make the comparison below meaningless, so this stops
        // the test instead.
        ASSERT_TRUE(gauge->object->IsActive()) << name;
        // The corners are given as fractions of the gauge's rectangle, from {0, 0} to {1, 1} at
        // the opposite corner. Each is converted to a point on the screen, since the prompt and
        // the gauge have rectangles of their own.
        for (const Vector2& corner : {Vector2(0, 0), {1, 0}, {0, 1}, {1, 1}})
          EXPECT_FALSE(goal->Covers(gauge->ToScreen()(gauge->Rect().At(corner)))) << name << ", upright: " << isUpright;
      }
    }
}
