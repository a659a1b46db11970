// How the race screen reacts to events: countdowns, checkpoints, shakes, the end of a race. ModeGaugesTest.cpp tests what it shows
// in each mode.
#include "core/UnbiasedTime.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/GameHud.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;
using namespace world;
using namespace UI;

// ---- when the HUD is visible

TEST_F(GameHud, IsTransparentDuringTheIntro) {
  DRace rules;
  Begin(rules);
  EXPECT_EQ(hud->CanvasGroup()->Alpha(), 0);
}

TEST_F(GameHud, CanBeHiddenAndShown) {
  DRace rules;
  Begin(rules);
  // Each event has to bring the HUD back by itself. The HUD is therefore hidden again before each
  // one, or the second event would pass on a HUD that the first had already shown.
  for (const HUD_EVENT_TYPE showingEvent : {HUD_EVENT_TYPE::show_ui, HUD_EVENT_TYPE::hudActivate}) {
    SendHudEvent(HUD_EVENT_TYPE::hide_ui);
    EXPECT_FALSE(hud->IsVisible());
    SendHudEvent(showingEvent);
    EXPECT_TRUE(hud->IsVisible());
  }
}

TEST_F(GameHud, ReturnsWhenAWonRaceIsRestarted) {
  DRace rules;
  Begin(rules);
  SendHudEvent(HUD_EVENT_TYPE::wonLevel);
  // The HUD may take up to a second to clear after the win, so nothing is checked before then.
  Play(1);
  EXPECT_EQ(Shown(hud->object), "");
  SendHudEvent(HUD_EVENT_TYPE::hudActivate);
  hud->CanvasGroup()->SetAlpha(1);  // as after the intro
  // Looks only for the pause button, so the test doesn't depend on which other parts are visible
  // in this mode.
  EXPECT_THAT(Shown(hud->object), testing::HasSubstr("control/pause"));
}

// ---- the countdown after a pause

struct ResumeCountdowns : GameHud {
  // A member, not a local of the constructor: Begin passes on its address, and the tests go on
  // with the race after the constructor has returned.
  DRace rules;

  ResumeCountdowns() {
    Begin(rules);
    // Not a whole number, so that the rounding shows: 2.1 rounded up is 3, while rounding down or
    // to the nearest number would give 2.
    constexpr float secondsLeft = 2.1f;
    SendHudEvent(HUD_EVENT_TYPE::resumeCountdown, secondsLeft);
  }
};

TEST_F(ResumeCountdowns, RoundUpUntilTheirEnd) {
  EXPECT_TRUE(IsShown("ResumeCountdown"));
  EXPECT_EQ(TextOf(Find("ResumeCountdown"), "Number"), "3");
  // The test lets no time pass here: the countdown has to go because of this event, not because
  // its 2.1 s are over.
  SendHudEvent(HUD_EVENT_TYPE::resumeCountdownEnd);
  EXPECT_FALSE(IsShown("ResumeCountdown"));
}

TEST_F(ResumeCountdowns, AreInTheMiddleInBothOrientations) {
  for (const Vector2& screenSize : {landscapeScreen, portraitScreen}) {
    ResizeScreen(screenSize);
    Frames(2);
    const RectTransform& number = RectOf(*Find("ResumeCountdown/Number"));
    // The centre of the rectangle is in the label's own units. ToScreen turns it into pixels,
    // which can be compared with half the width of the screen.
    EXPECT_NEAR(number.ToScreen()(number.Rect().Center()).x, screenSize.x / 2, 2);
  }
}

// ---- events while the player drives

TEST_F(GameHud, CountsTakedownsThatEarnNoPoints) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  // The mode has to be set before Begin, which hands the rules to the goals and then initializes
  // the HUD.
  SetEndlessTakedown(bench.rules);
  Begin(bench.rules);
  // Registered before the event is sent, so that the count is already 1 when the gauge reacts. The
  // event itself is empty and brings no points.
  LevelGoalCheck::RegisterTakedown();
  SendHudEvent(HUD_EVENT_TYPE::takedownEvent, TakedownEvent{});
  EXPECT_EQ(TextOf(Find("TakedownScore"), "CountText"), "1");
}

TEST_F(GameHud, ShowsHowMuchACheckpointRepairs) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, bench.player);  // creates the panel above the car
  const auto panels = hud->object->Get<HUDFloatingInfoManager>(Scope::Descendants);
  const Ref<SceneObject> gain = panels->PlayerInfo()->object->FindDescendant("HealthGainContainer");
  const Ref<KovraEngine::TrackPiece> piece = SceneObject::Create("piece")->Add<KovraEngine::TrackPiece>();

  // The checkpoint without a repair comes first. After a repair, the text would stay for a while
  // and could be mistaken for a wrong announcement.
  bench.race->TriggerCheckpoint(*piece);
  bench.Run(.3f);
  EXPECT_FALSE(gain->IsActive()) << "a checkpoint that repairs nothing announces a repair";

  piece->isHealthRestoreCheckpoint = true;
  bench.race->TriggerCheckpoint(*piece);
  bench.Run(.3f);
  EXPECT_TRUE(gain->IsActive());
  EXPECT_THAT(Texts(gain), testing::ElementsAre("+20%"));  // checkpointHealth in GameEngineClock.cpp
  bench.Run(3);
  // The text may vanish in two ways: its object becomes inactive, or it stays active with an
  // opacity of 0. The opacity is read only if the object is active.
  EXPECT_FALSE(gain->IsActive() && gain->Get<CanvasGroup>()->Alpha() > 0) << "the text doesn't disappear";
}

TEST_F(GameHud, AStuckCarCanBePutBackOnTheRoad) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  int respawnCount = 0;
  // Declared after the counter, which its callback changes by reference. Locals are destroyed in
  // reverse order, so the subscription goes first.
  const Subscription respawnSubscription = bench.player->DidRespawn.Add([&](Vector3) { ++respawnCount; });
  const Ref<SceneObject> button = Find("InstaRespawnButton");
  EXPECT_FALSE(button->IsActive());
  SendHudEvent(HUD_EVENT_TYPE::showManualRespawnButton);
  ASSERT_TRUE(button->IsActive());
  // Calls the handler of the button directly, without a simulated touch. The count must then be
  // exactly 1, so one click must not respawn the car twice.
  button->Get<KovraButton>()->onClick();
  EXPECT_EQ(respawnCount, 1);
  SendHudEvent(HUD_EVENT_TYPE::hideManualRespawnButton);
  // The button appears at once but may take up to half a second to disappear.
  Play(.5);
  EXPECT_FALSE(button->IsActive());
}

// ---- shakes

// A shake moves the HUD by less than its strength, in units.
struct HudShakes : GameHud {
  static constexpr float strongShake = 20;
  static constexpr float weakShake = 1;
  DRace rules;
  Vector3 restPosition{0};

  HudShakes() {
    Begin(rules);
    // Taken after the frames that Begin runs and before the first shake, since all distances in
    // these tests are measured from here.
    restPosition = hud->RectTransform()->LocalPosition();
  }
  float DistanceFromRest() const { return Distance(hud->RectTransform()->LocalPosition(), restPosition); }
  // Looks at the offset after each frame and keeps the largest one, because a shaking HUD can be
  // close to its place in a single frame.
  float MaxDistanceWithin(int frames) const {
    float maxDistance = 0;
    for (int frame = 0; frame < frames; ++frame) {
      Frames();
      maxDistance = std::max(maxDistance, DistanceFromRest());
    }
    return maxDistance;
  }
};

TEST_F(HudShakes, MoveTheHudByTheirStrength) {
  hud->Shake(weakShake);
  EXPECT_THAT(MaxDistanceWithin(/*frames=*/10), testing::AllOf(testing::Gt(0), testing::Lt(weakShake)));
}

TEST_F(HudShakes, AreNotReplacedByWeakerOnes) {
  hud->Shake(strongShake);
  Frames(10);
  hud->Shake(weakShake);
  // The strong shake must still move the HUD by more than 1 unit. Had the weak one replaced it,
  // the distance would stay below 1, as the test above shows.
  EXPECT_GT(MaxDistanceWithin(/*frames=*/6), weakShake);
}

TEST_F(HudShakes, ReturnTheHudToItsPlaceWhenStopped) {
  hud->Shake(strongShake);
  Frames(10);
  hud->ShakeStop();
  // No frame is run after ShakeStop, so the call itself has to put the HUD back.
  EXPECT_LT(DistanceFromRest(), .01f);
}

// ---- the side of the map

struct MapSides : GameHud {
  // Starts a race in both orientations. The map and the texts beside it have to be on the screen.
  void ExpectMapOnScreen() {
    for (const Vector2& screenSize : {portraitScreen, landscapeScreen}) {
      // The size changes before Begin, so that the HUD is initialized for the new orientation.
      ResizeScreen(screenSize);
      Frames(3);
      DRace rules;
      Begin(rules);
      Frames(2);
      for (const char* name : {"TrackMap", "Statistics", "DistanceTextContainer"}) {
        const RectTransform& part = RectOf(*Find(name));
        const float x = part.ToScreen()(part.Rect().Center()).x;
        constexpr float margin = 80;  // pixels
        // The centre of each part must keep the margin from both edges. On a screen 720 pixels
        // wide, x has to lie between 80 and 640.
        EXPECT_THAT(x, testing::AllOf(testing::Gt(margin), testing::Lt(screenSize.x - margin)))
            << name << " on a screen of " << screenSize.x << " pixels";
      }
    }
  }
};

TEST_F(MapSides, TheMapCanBeAtTheLeft) { ExpectMapOnScreen(); }

TEST_F(MapSides, TheMapCanBeAtTheRight) {
  UserSettingsData::SetMinimapPositionInverted(true);
  ExpectMapOnScreen();
}

// ---- the end of a race

TEST_F(GameHud, ShowsAPositionGainedAtTheFinishLine) {
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  const Ref<KovraEngine::DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 60}, {.isTarget = false});
  DRace rules;
  rules.opponents = {"a"};  // any name makes it a race against rivals
  Begin(rules);
  bench.race->OverrideTimeElapsed(20);  // s; the rank list has no positions in the first 5 s of a race
  Find("RankList")->Get<HUDRankList>()->SetupRace({bench.player, rival});

  bench.player->CurrentRacePosition = 1;  // from 0
  rival->CurrentRacePosition = 0;
  Frames(2);
  // The player overtakes only two frames before the win. The position gauge otherwise changes at
  // intervals of .25 s, so the win has to bring the new position forward. Position 0 is shown as
  // "01".
  std::swap(bench.player->CurrentRacePosition, rival->CurrentRacePosition);
  Frames(2);
  SendHudEvent(HUD_EVENT_TYPE::wonLevel);
  Frames();
  EXPECT_EQ(TextOf(Find("RacePosition"), "ScoreText"), "01");
}

// Races that are still running when their round ends may be finished within a grace period.
TEST_F(GameHud, ADailyRaceEndsWithTheGracePeriodOfItsRound) {
  UserProgressData& progress = Storage::User().ProgressData();
  RaceBench bench;
  bench.AddPlayer("gtx");
  Begin(bench.rules);
  bench.race->isTest = true;  // sends nothing to the server
  progress.currentGameMode = Data_Gameplay::Challenges().Daily_Distance();

  // Times are in ticks, so the seconds are multiplied: this period ends 60 s from now, and the
  // race has to go on.
  progress.currentRoundGracePeriodEnds = UnbiasedTime::Now() + 60 * Clock::TicksPerSecond;
  bench.Run(.5f);
  EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::running);
  EXPECT_FALSE(progress.raceEndedByGracePeriod);

  // Moves the end to one second ago. Within the next half second, the race must notice this by
  // itself and end as lost.
  progress.currentRoundGracePeriodEnds = UnbiasedTime::Now() - Clock::TicksPerSecond;
  bench.Run(.5f);
  EXPECT_EQ(bench.race->EngineState(), ENGINESTATE::lostLevel);
  // The flag tells this end apart from a race that the player lost while driving.
  EXPECT_TRUE(progress.raceEndedByGracePeriod);
}
