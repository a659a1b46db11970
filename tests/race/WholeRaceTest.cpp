// Races from the start to the results on real tracks, with the AI driving every car.
#include "content/tracks/PieceTemplates.h"
#include "engine/render/Camera.h"
#include "engine/sound/AudioHost.h"
#include "engine/window/Window.h"
#include "game/audio/AudioManager.h"
#include "game/audio/DEnvironmentAudio.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/gameplay/RampageCarTypeDepletion.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/ReplaySystem.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/ViewChecks.h"
#include "toolkit/framework/UIScreenManager.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;
using testing::ElementsAre;

TEST(WholeRace, TheAIStaysOnTheRoad) {
  WholeRace alone(0);
  alone.rules.requiredPlacement = 1;
  alone.Start();
  const DriftHandling& car = *alone.Player().Handling();
  float alongWalls = 0;  // s
  while (alone.race->EngineState() == running && alone.race->TimeElapsed() < 100) {
    world::Frames(1, 1 / 60.);
    if (car.IsGrinding()) alongWalls += 1 / 60.f;
  }
  EXPECT_LT(alongWalls, 2.5f);
  EXPECT_EQ(alone.race->EngineState(), wonLevel);
  EXPECT_GT(alone.Player().TrackProgressVal() / alone.race->TimeElapsed(), .7f * car.TopSpeed());
}

TEST(WholeRace, TheWinnerStaysInThePicture) {
  WholeRace alone(0);
  alone.Start();
  world::Play(4);
  const Camera& camera = *alone.race->Camera()->Camera();
  int shots = 0;
  for (const Ref<ScriptedSequence>& shot : SceneObject::AllInScenes<ScriptedSequence>()) {
    if (!shot->object->Parent() || shot->object->Parent()->name != "Outros") continue;
    ++shots;
    alone.race->RemoveCurrentScriptedSequence();
    world::Play(.5);
    alone.race->SetScriptedSequence(shot, {.forceReset = true});
    for (float time = 0; time < 3; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      const Vector3 seen = camera.WorldToViewport(PositionOf(alone.Player()));
      ASSERT_GT(seen.z, 0) << shots << " after " << time << " s";
      ASSERT_NEAR(seen.x, .5f, .3f) << shots << " after " << time << " s";
      ASSERT_NEAR(seen.y, .5f, .45f) << shots << " after " << time << " s";
    }
  }
  EXPECT_GT(shots, 0);
}

TEST(WholeRace, TheWreckStaysInThePicture) {
  WholeRace alone(0);
  alone.Start();
  world::Play(4);
  const Vector3 place = PositionOf(alone.Player());
  alone.Player().Crash();
  const Camera& camera = *alone.race->Camera()->Camera();
  const Transform &view = *camera.object->Transform(), &wreck = *alone.Player().object->Transform();
  Quaternion before[]{view.Rotation(), wreck.Rotation()};
  float turned[]{0, 0};  // total rotation of camera and wreck in degrees, in any direction
  for (float time = 0; time < 5 && alone.race->EngineState() == playerDied; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    const Vector3 seen = camera.WorldToViewport(PositionOf(alone.Player()));
    ASSERT_NEAR(seen.x, .5f, .3f) << "after " << time << " s";
    ASSERT_NEAR(seen.y, .5f, .3f) << "after " << time << " s";
    ASSERT_NEAR(seen.z, 13, 8) << "after " << time << " s";  // m away
    for (int i : {0, 1}) {
      const Quaternion now = (i ? wreck : view).Rotation();
      turned[i] += Angle(now, before[i]);
      before[i] = now;
    }
  }
  EXPECT_GT(turned[1], 180);
  EXPECT_LT(turned[0], turned[1] / 2) << "the view spins with it";
  EXPECT_GT(Distance(PositionOf(alone.Player()), place), 30);  // it slid far
}

// Races are so close that both often cross the line in the same step.
TEST(WholeRace, InATieWithARivalThePlayerIsFirstInAllLists) {
  for (const bool isCountedFirst : {true, false}) {
    Reset();
    WholeRace whole(1);
    whole.Start();
    DriftCar &player = whole.Player(), &rival = *whole.race->CarManager()->GetRivalCarNonAlloc(0);
    const auto isBehind = [&] { return player.TrackProgressP() < rival.TrackProgressP(); };
    for (int i = 0; i < 3600 && isBehind() != isCountedFirst; ++i) world::Frames(1, 1 / 60.);
    ASSERT_EQ(isBehind(), isCountedFirst);
    DriftCar &first = isCountedFirst ? player : rival, &second = isCountedFirst ? rival : player;
    first.FinishLap(1);
    second.FinishLap(2);
    EXPECT_EQ(player.FinishPosition, 0);
    EXPECT_EQ(player.CurrentRacePosition, 0);
    EXPECT_TRUE(whole.race->CarManager()->GetCarsFinishingList().front()->IsPlayer);
  }
}

TEST(WholeRace, AFingerPlacedDuringAPauseSteersFromItsNewPosition) {
  UserSettingsData::SetSteerControls(UserSettingsData::Steering::Drag);
  SheetRace byHand(SheetRace::Named("Campaign_Chapter02_Mission07"));
  byHand.race->useAIPlayer = false;
  ASSERT_TRUE(byHand.StartAndWait());
  Input::TouchDown(1, {900, 300});
  for (int way = 0; way < 20; ++way) {
    world::Frames();
    Input::TouchMove(1, {900 + way, 300});
  }
  byHand.race->togglePause(PauseSwitch::On);
  world::Frames(3);
  Input::TouchUp(1);
  world::Frames(3);
  Input::TouchDown(1, {300, 300});
  world::Frames(3);
  byHand.race->togglePause(PauseSwitch::Off);
  world::Frames(20);
  EXPECT_NEAR(byHand.Player().CInput()->CurrentSteer(), 0, .1f);
}

TEST(WholeRace, PausesIfThePlayerLeftWhileItWasLoading) {
  WholeRace whole;
  world::Make<UIScreenManager>();
  Input::SetFocusLost(true);
  whole.Load();
  whole.race->StartRace();
  ASSERT_TRUE(whole.PlayUntil(ENGINESTATE::paused, 20));
  Input::SetFocusLost(false);
  std::vector<float> counted;  // the values of the countdown, as they are shown
  int starts = 0;
  const Subscription ofCountdown = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdown) counted.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::resumeCountdownEnd) ++starts;
  });
  whole.race->togglePause(PauseSwitch::Off);
  world::Frames(5);
  EXPECT_EQ(whole.race->EngineState(), ENGINESTATE::running);
  EXPECT_TRUE(whole.race->IsReturningFromPauseState()) << "they need a moment to take the wheel";
  EXPECT_EQ(starts, 0);
  world::Play(2);
  EXPECT_EQ(starts, 1);
  ASSERT_GT(counted.size(), 50u);
  EXPECT_NEAR(counted.front(), 3, .1f);
  EXPECT_NEAR(counted.back(), 0, .1f);
}

// Takedown targets start near the player and boost, which must not be heard while the race loads.
TEST(WholeRace, MakesSoundOnlyFromTheStartToTheResults) {
  KovraAudio::AudioManager::Initialize();
  WholeRace whole(3);
  whole.rules.requiredTakedowns = 3;
  whole.rules.requiredPlacement = 0;
  whole.Load();
  world::Play(2);
  EXPECT_EQ(AudioHost::Find()->SoundCount(), 0) << "while it loads";
  const Row<DEnvironmentAudio> ofRoad = whole.rules.Level()->GetEnvironment();
  whole.race->StartRace();
  EXPECT_TRUE(ofRoad->isPlaying());
  whole.race->SetEngineState(suspended);
  EXPECT_FALSE(ofRoad->isPlaying());
  EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
}

TEST(WholeRace, IsWonByFinishing) {
  WholeRace whole;
  std::array<int, 2> shown{};  // position, and number of cars
  int briefs = 0;
  const Subscription ofPlaces = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::showMissionBrief) ++briefs;
    if (event.eventType == HUD_EVENT_TYPE::racePositionsUpdate) shown = std::any_cast<std::array<int, 2>>(event.eventObject);
  });
  whole.Start();
  const float line = whole.race->Level()->GetFinishLine()->Position().z;
  while (whole.race->EngineState() == running && GameEngine::CarPosition().z < line - 20) world::Frames(1, 1 / 60.);
  whole.Player().SwitchToPlayerControlled();
  ASSERT_TRUE(whole.PlayUntil(wonLevel));
  EXPECT_TRUE(whole.Player().Navigator()->HasControl()) << "nobody has to steer any more";
  const float finish = whole.race->TimeElapsed();
  ASSERT_TRUE(whole.PlayUntil(suspended, 10));
  EXPECT_THAT(whole.states, ElementsAre(loading, starting, running, wonLevel, suspended));
  EXPECT_THAT(whole.announcements, ElementsAre(HUD_EVENT_TYPE::wonLevel));
  EXPECT_TRUE(LevelGoalCheck::WonLastRace());
  EXPECT_THAT(shown, ElementsAre(LevelGoalCheck::PlayerPlacementAtEnd(), 4));
  EXPECT_EQ(briefs, 1) << "what it asks for is said at its start";
  EXPECT_NEAR(whole.Player().Laptime(), finish, .05f);

  const CarManager::Cars order = whole.race->CarManager()->GetCarsFinishingList();
  ASSERT_EQ(order.size(), 4u);
  for (size_t i = 1; i < order.size(); ++i) EXPECT_GE(order[i]->Laptime(), order[i - 1]->Laptime());

  world::Frames(20 * 60, 1 / 60.);  // the player reads the results
  for (const Ref<DriftCar>& car : order) {
    const Vector3 place = PositionOf(*car);
    EXPECT_LT(Magnitude(car->Handling()->velocity()), 4);
    EXPECT_NEAR(whole.race->Level()->getGroundHeightAt(place, 2).value_or(1000), place.y, 2)
        << "neither on the road nor on who halted there first";
  }
}

// With a gamepad, or during cinematics, the desktop receives no input and would switch the screen off.
TEST(WholeRace, TheScreenStaysOnUntilTheRaceIsOver) {
  Window::Open(false, "Test");
  EXPECT_FALSE(Window::IsKeptAwake());
  WholeRace whole(0);
  whole.Load();
  EXPECT_TRUE(Window::IsKeptAwake());
  whole.race->Shutdown();
  EXPECT_FALSE(Window::IsKeptAwake());
  Window::Close();
}

TEST(WholeRace, ACarSlidesPastARoadIsland) {
  struct Way {
    // m from the road's centre; degrees to the right: direction of travel, and orientation relative to it.
    float aside, heading, drift;
    float speed = 60;
  };
  const std::pair<const char*, std::vector<Way>> forks[] = {
      {"DTN_fork_A", {{0, 0, 0}, {.4f, 0, 0}, {-.8f, 0, 0}, {5.3f, -8, 0}, {4.4f, -8, 0}, {4.4f, -8, 15}, {-2.6f, 4, -30}}},
      {"QRY_fork_C", {{5.5f, -7, 0, 90}, {5.5f, -9, 0, 90}, {6, -11, 18, 90}}}};  // too late to change sides
  for (const auto& [name, ways] : forks) {
    Reset();
    const std::string fork = std::string("trackPiece_LA_") + name;
    WholeRace alone(0);
    alone.rules.level = "track_LA_" + std::string(name, 3) + "_Endless";
    TrackManager::overrideTrackPieces = {fork};
    alone.Start();
    DriftCar& car = alone.Player();
    car.SwitchToPlayerControlled();
    for (const Way& way : ways) {
      const Transform& piece = *alone.race->Level()->trackManager->ActiveTrackPieces().at(2)->object->Transform();
      const content::Piece& made = content::ModelOf(fork);
      const float road = made.Yaw(60) * Rad2Deg + way.heading;
      car.RespawnAt(piece.TransformPoint(made.PositionAt(60, way.aside, .5f)), Euler(0, road + way.drift, 0));
      car.Handling()->SetVelocity(Euler(0, road, 0) * Vector3(0, 0, way.speed));
      for (int i = 0; i < 90; ++i) {
        world::Frames(1, 1 / 60.);
        ASSERT_GT(Magnitude(car.Handling()->velocity()), 25) << name << ' ' << way.aside << " m aside, " << way.heading << " and "
                                                             << way.drift << " degrees, after " << i << " frames";
      }
    }
  }
}

TEST(WholeRace, ACarQuicklyRecoversFromAHeadOnCollision) {
  for (const float turned : {-80.f, -60.f}) {  // degrees relative to the road
    Reset();
    WholeRace alone(0);
    alone.Start();
    DriftCar& car = alone.Player();
    while (car.TrackProgressVal() < 60) world::Frames(1, 1 / 60.);  // m; the car is in the air until there
    ASSERT_TRUE(car.Handling()->IsTouchingGround());
    car.SwitchToPlayerControlled();
    car.CInput()->ClearSteering();  // the AI has left the steering as it was
    world::Play(1.1);               // waits until the car no longer follows the road by itself
    Transform& place = *car.object->Transform();
    place.SetRotation(AngleAxis(turned, Vector3Up) * place.Rotation());
    car.Handling()->SetVelocity(place.Forward() * 45.f);
    float crawled = 0, time = 0;  // s
    bool isSlower = false;
    for (; time < 4 && (!isSlower || Dot(car.Handling()->velocity(), car.GetPlanarTrackForward()) < 25); time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      isSlower |= car.Handling()->VelocityMagnitude() < 35;
      if (car.Handling()->VelocityMagnitude() < 25) crawled += 1 / 60.f;
    }
    EXPECT_TRUE(isSlower) << "it hurts";
    EXPECT_LT(crawled, 1.9f) << turned;
    EXPECT_LT(time, 2.6f) << turned;
  }
}

TEST(WholeRace, ObstaclesBesideAWallDoNotStopASlidingCar) {
  struct Way {
    const char *level, *piece;
    float z, aside;  // m
  };
  for (const Way& way : {Way{"track_LA_DKS_Endless", "trackPiece_LA_DKS_dip_C", 50, -10.8f},  // past the leg of a crane
           {"track_LA_QRY_Endless", "trackPiece_LA_QRY_tunnel_B", 35, 10.5f},                 // into a gallery
           {"track_SI_BNK_Endless", "trackPiece_SI_BNK_crest_A", 60, -9.5f}}) {               // past a blast door
    Reset();
    WholeRace alone(0);
    alone.rules.level = way.level;
    TrackManager::overrideTrackPieces = {way.piece};
    alone.Start();
    DriftCar& car = alone.Player();
    car.SwitchToPlayerControlled();
    const Transform& piece = *alone.race->Level()->trackManager->ActiveTrackPieces().at(2)->object->Transform();
    const content::Piece& made = content::ModelOf(way.piece);
    const Quaternion heading = Euler(0, made.Yaw(way.z) * Rad2Deg + (way.aside > 0 ? 2 : -2), 0);
    car.RespawnAt(piece.TransformPoint(made.PositionAt(way.z, way.aside, .5f)), heading);
    car.Handling()->SetVelocity(heading * Vector3(0, 0, 85));
    for (int i = 0; i < 60; ++i) {
      world::Frames(1, 1 / 60.);
      ASSERT_GT(Magnitude(car.Handling()->velocity()), 35) << way.piece << ", after " << i << " frames";
    }
  }
}

TEST(WholeRace, AnEarlyWreckDoesNotChangeTheTimesOfRivals) {
  float usual = 0;
  for (float wreckedAt : {0.f, 2.f, 6.f, 20.f}) {  // s; 0: never
    Reset();
    WholeRace whole;
    whole.Start();
    if (wreckedAt > 0) {
      world::Play(wreckedAt);
      whole.Player().Crash();
      world::Play(2);
      whole.race->RaceExtenderReject();
    }
    ASSERT_TRUE(whole.PlayUntil(suspended));
    const CarManager::Cars order = whole.race->CarManager()->GetCarsFinishingList();
    if (wreckedAt == 0) usual = order[1]->Laptime();
    for (const Ref<DriftCar>& car : order) {
      if (!car->IsPlayer) {
        EXPECT_NEAR(car->Laptime(), usual, .4f * usual) << wreckedAt;
      }
    }
  }
}

TEST(WholeRace, TakedownTargetsStartAhead) {
  WholeRace whole(3);
  whole.rules.requiredTakedowns = 3;
  whole.rules.requiredPlacement = 0;
  whole.Load();
  for (const auto& target : whole.race->CarManager()->GetRivalCarsNonAlloc())
    EXPECT_GT(PositionOf(*target).z, PositionOf(whole.Player()).z + 15);
}

TEST(WholeRace, ATakedownRaceHandsOverControlOnAStraight) {
  for (const int seed : {11, 12}) {  // after the start, their roads have a long bend and a short one
    Reset();
    SheetRace whole(SheetRace::Named("Campaign_Chapter01_Mission01"));
    ASSERT_TRUE(whole.StartForSimulatedPlayer(seed));
    KovraEngine::AISteering::AheadPointData there;
    ASSERT_TRUE(whole.Player().Navigator()->TryFindPointAheadOnSteeringPath(80, there));  // m
    EXPECT_LT(Angle(there.Forward, whole.Player().GetPlanarTrackForward()), 5) << seed;
  }
}

TEST(WholeRace, AWreckInTheFirstLessonsIsRepairedAtOnce) {
  WholeRace whole(0);
  whole.Start();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, 0, {.forceIfLess = true});
  world::Play(3);
  whole.Player().ApplyDamage(100);
  ASSERT_EQ(whole.race->EngineState(), playerDied);
  ASSERT_TRUE(whole.PlayUntil(running, 5));
  EXPECT_EQ(whole.Player().HealthP(), 1);
  EXPECT_TRUE(whole.announcements.empty()) << "nothing is lost or offered";
}

TEST(WholeRace, SomeRacesHaveEndlessBoost) {
  for (const bool isEndless : {false, true}) {
    Reset();
    WholeRace whole(0);
    whole.rules.isMoostMode = isEndless;
    whole.Start();
    whole.Player().Handling()->RefillBoost(1);
    whole.Player().Handling()->TriggerBoost();
    world::Play(12);
    EXPECT_EQ(whole.Player().Handling()->IsBoosting(), isEndless);
  }
}

TEST(WholeRace, IsLostWhenTheTimeIsUp) {
  WholeRace whole(0);
  whole.rules.requiredPlacement = 0;
  whole.rules.timeLimit = 20;
  whole.Start();
  ASSERT_TRUE(whole.PlayUntil(lostLevel, 30));
  EXPECT_NEAR(whole.race->TimeElapsed(), 21, .1f);  // with a tolerance of one second
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::outOftime);
  ASSERT_TRUE(whole.PlayUntil(suspended, 20));
  EXPECT_THAT(whole.announcements, ElementsAre(HUD_EVENT_TYPE::lostLevel));
}

TEST(WholeRace, ANarrowDefeatShowsTheRivalToo) {
  for (const float ahead : {20.f, -15.f}) {  // m
    Reset();
    WholeRace whole(1);
    whole.Start();
    world::Play(8);
    const Transform& player = *whole.Player().object->Transform();
    Transform& rival = *whole.race->CarManager()->GetRivalCarsNonAlloc()[0]->object->Transform();
    rival.SetPosition(player.Position() + player.Forward() * ahead);
    whole.race->SetEngineState(lostLevel);
    const Transform& eye = *whole.race->Camera()->Camera()->object->Transform();
    const auto sees = [&](const Transform& car) {
      EXPECT_GT(Dot(Normalized(car.Position() - eye.Position()), eye.Forward()), .85f) << ahead;
    };
    world::Play(1);
    sees(player);
    sees(rival);
    EXPECT_LT(Dot(eye.Forward(), rival.Forward()), -.5f) << "from in front";
    world::Play(2);
    sees(player);
    whole.race->QuitRace();
    EXPECT_TRUE(whole.race->CarManager()->GetCarsFinishingList().back()->IsPlayer) << "whoever quits is last";
  }
}

TEST(WholeRace, ARestartResetsEverything) {
  WholeRace whole(1);
  whole.rules.timeLimit = 60;
  whole.Start();
  whole.race->AddTime(10);
  world::Frames(180, 1 / 60.);
  whole.race->CarManager()->GetRivalCarNonAlloc(0)->TakenDown();
  Storage::User().ProgressData().extendersUsed = 1;
  whole.race->QuitRace();
  whole.race->RaceExtenderReject();
  EXPECT_GT(GameEngine::lastPlayerPosition.value, 20);  // m
  EXPECT_TRUE(whole.race->DidQuitRace() && whole.race->DidPlayerCrashAndLose());
  whole.race->Reset();
  ASSERT_TRUE(whole.PlayUntil(running, 20));
  EXPECT_LT(whole.race->TimeElapsed(), 1);
  EXPECT_NEAR(whole.race->TimeLeft(), 60, 1);
  EXPECT_FALSE(whole.race->DidQuitRace() || whole.race->DidPlayerCrashAndLose());
  EXPECT_EQ(GameEngine::lastPlayerPosition.value, 0);
  EXPECT_LT(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().DistanceDriven()), 20);
  EXPECT_EQ(whole.race->TakedownEventManager()->Scores()->TotalTakedownCount(), 0);
  EXPECT_EQ(Storage::User().ProgressData().extendersUsed, 0);

  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Training, 0, {.forceIfLess = true});  // the training can't be lost
  whole.race->SetEngineState(lostLevel);
  EXPECT_TRUE(whole.PlayUntil(running, 20));
}

// The length of the road depends on the time limit: a practised player succeeds, but not by far.
TEST(WholeRace, PractisedPlayersWinTimeTrialsNarrowly) {
  for (const char* id : {"Campaign_Chapter01_Mission05", "HeroEscort_Round_03_Race04", "Random_Chapter01_Mission36"}) {
    float left = -1;
    for (int seed = 1; seed <= 6 && left < 0; ++seed) {
      Reset();
      SheetRace whole(SheetRace::Named(id));
      whole.car = "Car=civic";  // roads for fast cars are shorter than the time limit
      whole.race->useAIPlayer = false;
      whole.FitRivalsToCar();
      ASSERT_TRUE(whole.StartAndWait(seed));
      Random::Seed(uint64_t(seed));
      DriveToTheEnd(whole, practised, 200);
      if (whole.race->EngineState() == ENGINESTATE::wonLevel) left = whole.race->TimeLeft() / whole.row.timeLimit;
    }
    EXPECT_GE(left, 0) << id;
    EXPECT_LT(left, .45f) << id;
  }
}

TEST(WholeRace, IsReproducibleFromItsSeed) {
  std::vector<float> times[2];
  for (auto& seen : times) {
    Reset();
    Random::Seed(7);
    WholeRace whole;
    whole.Start();
    ASSERT_TRUE(whole.PlayUntil(wonLevel));
    for (auto& car : whole.race->CarManager()->GetCarsFinishingList()) seen.push_back(car->Laptime());
  }
  EXPECT_EQ(times[0], times[1]);
}

// Compares cars and camera, also in slow motion and while the camera shakes, since players would notice any difference.
TEST(WholeRace, IsNotChangedByAPause) {
  // Without a pause; with a pause ended by a countdown; with a pause that ends at once, as in lessons.
  std::vector<Vector3> seen[3];
  for (auto& places : seen) {
    Reset();
    Random::Seed(7);
    WholeRace whole;
    world::Make<UIScreenManager>();
    whole.Start();
    world::Frames(300, 1 / 60.);
    whole.Player().Handling()->TriggerBoost();
    whole.race->Camera()->ShakeBroad(1, .75f);
    const auto slow = world::Make<KovraEngine::ScriptedSequence>();
    slow->isHollywoodSequence = &places != &seen[2];
    slow->sequenceDuration = 1;
    slow->timeCurve = Curve::Lines({{0, .3f}, {1, .3f}});
    whole.race->SetScriptedSequence(slow, {.forceReset = true});
    world::Frames(20, 1 / 60.);
    if (&places != &seen[0]) {
      whole.race->togglePause(PauseSwitch::On);
      world::Frames(70, 1 / 60.);
      whole.race->togglePause(PauseSwitch::Off);
      int countdown = 0;  // frames
      for (; whole.race->IsReturningFromPauseState(); ++countdown) world::Frames(1, 1 / 60.);
      EXPECT_TRUE(countdown > 60 || &places == &seen[2]) << "one needs a moment to take the wheel again";
    }
    for (int frame = 0; frame < 90; ++frame) {
      world::Frames(1, 1 / 60.);
      for (auto& car : whole.race->CarManager()->GetAllCarsNonAlloc()) places.push_back(PositionOf(*car));
      places.push_back(PositionOf(*whole.race->Camera()->Camera()));
    }
  }
  for (auto& places : {seen[1], seen[2]}) {
    const auto apart = std::ranges::mismatch(seen[0], places, [](Vector3 a, Vector3 b) { return Distance(a, b) < .001f; });
    EXPECT_EQ(apart.in1, seen[0].end()) << "from frame " << (apart.in1 - seen[0].begin()) / 5;
  }
}

TEST(WholeRace, TheCameraStaysBelowTheRoofWhenItShowsAWreck) {
  constexpr float roof = 7.4f;  // m above a bunker's road
  WholeRace whole;
  whole.rules.level = "track_SI_BNK_bunkerTunnelsVersus";
  whole.Start();
  world::Play(8);
  for (int wreck = 0; wreck < 4; ++wreck) {  // each time at another place
    whole.Player().Crash();
    const float ground = PositionOf(whole.Player()).y;
    for (int i = 0; i < 60; ++i) {
      world::Frames(1, 1 / 60.);
      EXPECT_LT(PositionOf(*whole.race->Camera()->Camera()).y, ground + roof);
    }
    whole.race->RaceExtenderAccept(1);
    whole.Player().SwitchToAiControlled();
    world::Play(4);
  }
}

// Returns the z coordinate of the road's centre line at the point nearest to the car. All roads lead along z, but bends turn them
// by up to 60 degrees, so cars that are side by side can have different z coordinates.
static float WayOf(const DriftCar& car) {
  const Ref<TrackPiece> piece = GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  if (!piece) return PositionOf(car).z;
  const std::string& name = piece->object->name;
  const content::Piece& road = content::ModelOf(name.substr(0, name.find('(')));
  const Vector3 place = piece->object->Transform()->InverseTransformPoint(PositionOf(car));
  const auto middle = [&](size_t i) { return (road.leftEdge[i] + road.rightEdge[i]) * .5f; };
  Vector3 nearest = middle(0);
  for (size_t i = 1; i < road.leftEdge.size(); ++i) {
    const Vector3 from = middle(i - 1), way = middle(i) - from;
    const Vector3 point = from + way * Clamp01(Dot(place - from, way) / SqrMagnitude(way));
    if (Distance(point, place) < Distance(nearest, place)) nearest = point;
  }
  return PositionOf(*piece).z + nearest.z;
}

// The car that is further along the road is ahead, whichever branch it takes, and driving on never reduces a car's progress.
TEST(WholeRace, RankingFollowsTheRoad) {
  constexpr float step = 1 / 60.f, carLength = 4, farthest = 3;  // s; m; more m than any car drives in a frame
  int onBranches = 0;
  for (const char* id : {"Wildcard_LA_4", "HeroEsc_Round_01_Race04", "Daily_Takedown_Race01"}) {
    Reset();
    SCOPED_TRACE(id);
    SheetRace whole(SheetRace::Named(id));
    ASSERT_TRUE(whole.StartAndWait());
    struct Seen {
      Vector3 place;
      float way, progress;  // m
      int frames = 0;       // since the start or the last respawn
    };
    std::map<DriftCar*, Seen> seen;
    for (float time = 0; time < 60 && whole.race->EngineState() == running; time += step) {
      if (std::abs(time - 15) < step / 2) whole.Player().Respawn({.enableCameraSequence = true});
      world::Frames(1, step);
      const auto before = std::exchange(seen, {});
      for (const Ref<DriftCar>& car : whole.race->CarManager()->GetAllCarsNonAlloc()) {
        if (car->DidCrash || car->HasCompletedLap() || car->TrackProgress() <= 0) continue;
        Seen& now = seen[car.Get()];
        now = {PositionOf(*car), WayOf(*car), car->TrackProgress()};
        const auto last = before.find(car.Get());
        if (last == before.end() || Distance(now.place, last->second.place) > farthest) continue;
        now.frames = last->second.frames + 1;
        ASSERT_TRUE(now.frames < 3 || now.way <= last->second.way || now.progress >= last->second.progress) << PieceUnder(*car);
        onBranches += car->Navigator()->NearestNode()->isAltPath;
      }
      for (const auto& [car, at] : seen)
        for (const auto& [other, there] : seen)
          ASSERT_TRUE(std::min(at.frames, there.frames) < 3 || at.way <= there.way + carLength ||
              car->CurrentRacePosition < other->CurrentRacePosition)
              << PieceUnder(*car) << " behind " << PieceUnder(*other);
    }
  }
  EXPECT_GT(onBranches, 0);
}

// Weaker rivals catch up, stronger ones wait.
TEST(WholeRace, RivalsStayNearThePlayer) {
  for (int relative : {-40, 150}) {
    Reset();
    WholeRace whole;
    whole.rules.IdealPI += relative;
    whole.rules.SetupOpponents();
    whole.Start();
    ASSERT_TRUE(whole.PlayUntil(wonLevel));
    std::vector<float> distances;
    for (auto& rival : whole.race->CarManager()->GetRivalCarsNonAlloc())
      distances.push_back(std::abs(rival->TrackProgressVal() - whole.Player().TrackProgressVal()));
    std::ranges::sort(distances);
    EXPECT_LT(distances[0], 350) << relative;
    EXPECT_LT(distances[1], 600) << relative;  // the others may have been knocked off the road
  }
}

// A time trial without rivals, but with an escort.
TEST(WholeRace, AnEscortLeadsTheWayToTheEnd) {
  WholeRace whole(0);
  whole.rules.level = "track_SI_MTN_ridgeClimb";
  whole.rules.StoryID = "L";
  whole.rules.raceMode = DRace::eRaceMode::TimeTrial;
  whole.rules.timeLimit = 90;
  whole.rules.requiredPlacement = 0;
  whole.rules.opponents.clear();
  whole.Start();
  const auto rivals = whole.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 1u);
  for (int i = 0; i < 4; ++i) {
    world::Play(6);
    const float lead = rivals[0]->TrackProgressVal() - whole.Player().TrackProgressVal();
    EXPECT_GT(lead, -50);
    EXPECT_LT(lead, 150);
  }
  ASSERT_TRUE(whole.PlayUntil(wonLevel));
  const float line = whole.race->Level()->EndNodeDistanceValue();
  EXPECT_LT(whole.Player().TrackProgress(), line);  // the finish line itself needn't be reached
  EXPECT_GT(whole.Player().TrackProgress(), line - 50);
}

TEST(WholeRace, IsLostInSecondPlaceIfAVictoryIsRequired) {
  WholeRace whole(1);
  whole.rules.requiredPlacement = 1;
  whole.Start();
  const float line = whole.race->Level()->GetFinishLine()->Position().z;
  const auto putBeforeLine = [&](DriftCar& car, float way) {
    const auto [place, turn] = car.RespawnPoseFor({0, 0, line - way}, nullptr);
    car.RespawnAt(place, turn);
  };
  putBeforeLine(*whole.race->CarManager()->GetRivalCarNonAlloc(0), 100);
  putBeforeLine(whole.Player(), 300);
  ASSERT_TRUE(whole.PlayUntil(lostLevel, 30));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::lostRace);
  EXPECT_EQ(LevelGoalCheck::PlayerPlacementAtEnd(), 2);
}

TEST(WholeRace, IsLostWhenATargetEscapes) {
  WholeRace whole(0);
  DRace& rules = whole.rules;
  rules.raceMode = DRace::eRaceMode::Takedown;
  rules.requiredTakedowns = 1;
  rules.requiredPlacement = 0;
  rules.timeLimit = 300;
  rules.opponents = {"LA_TDBrakmor_Standard"};
  rules.numberOfOpponents = 1;
  rules.aiHeadStart = {150};  // m
  rules.SetupOpponents();
  whole.Start();
  const auto rivals = whole.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 1u);
  EXPECT_GT(rivals[0]->takedownEvasionTimer, 10) << "nobody catches it at once";
  EXPECT_GT(PositionOf(*rivals[0]).z, PositionOf(whole.Player()).z + 100);
  const Vector3 finish = whole.race->Level()->GetFinishLine()->Position();
  rivals[0]->RespawnAt(finish - Vector3Forward * 100.f, Quaternion(1, 0, 0, 0));
  ASSERT_TRUE(whole.PlayUntil(lostLevel, 20));
  EXPECT_EQ(LevelGoalCheck::FailReason(), ENUM_FailReason::targetEscaped);
}

TEST(WholeRace, TargetsStartWithTheirHeadStart) {
  WholeRace whole(0);
  DRace& rules = whole.rules;
  rules.level = "track_LA_DTN_downtownEndless";  // its road begins far behind the player
  rules.raceMode = DRace::eRaceMode::Takedown;
  rules.requiredTakedowns = 2;
  rules.requiredPlacement = 0;
  rules.opponents = {"LA_TDBrakmor_Standard"};
  rules.aiHeadStart = {100, 200};  // m
  rules.SetupOpponents();
  whole.Start();
  const auto rivals = whole.race->CarManager()->GetRivalCarsNonAlloc();
  ASSERT_EQ(rivals.size(), 2u);
  for (int i = 0; i < 2; ++i) EXPECT_NEAR(PositionOf(*rivals[i]).z - PositionOf(whole.Player()).z, float(rules.aiHeadStart[i]), 10);
}

// New targets keep appearing. Takedowns give time, health and fury.
TEST(WholeRace, EndlessTakedownLastsWhileTakedownsAddTime) {
  WholeRace whole(0);
  DRace& rules = whole.rules;
  rules.level = "track_LA_DTN_downtownEndless";
  rules.isEndless = true;
  rules.raceMode = DRace::eRaceMode::Takedown;
  rules.requiredPlacement = 0;
  rules.timeLimit = 25;
  rules.aiHeadStart = {100, 200, 250};
  DEndlessTakedown tuning;
  tuning.idealSessionLength = 180;
  tuning.bonusTimeMin = 2;
  tuning.standardOpponents = {"LA_TDBrakmor_Standard"};
  tuning.maxStandardTargets = 3;
  tuning.bonusTimeStandardTarget = 10;
  tuning.specialOpponents = {"LA_TDBrakmor_Armoured"};
  tuning.maxSpecialTargets = 1;
  tuning.specialTargetFrequency = 2;
  tuning.bonusTimeSpecialTarget = 15;
  tuning.healthRepairSpecialTarget = 10;
  tuning.bossOpponents = {"LA_TDBrakmor_Truck"};
  tuning.maxBossTargets = 1;
  tuning.bossTargetFrequency = 6;
  DGameMode mode;
  rules.endlessTakedownMode = &tuning;
  rules.gameMode = &mode;
  whole.Start();
  const Ref<CarManager> cars = whole.race->CarManager();
  const auto target = [&](TakedownTargetType type) -> Ref<DriftCar> {
    for (auto& car : cars->GetRivalCarsNonAlloc())
      if (car && !car->DidGetTakenDown && car->object->Get<TakedownOpponentData>()->TargetType == type) return car;
    return nullptr;
  };
  const auto wreck = [&](Ref<DriftCar> car) {
    whole.race->TakedownEventManager()->RegisterDamageInflicted(car->Health(), car);
    car->TakenDown();
  };
  const auto played = [&](float seconds) {  // slow enough that the AI takes nobody down
    for (float time = 0; time < seconds; time += .02f) {
      whole.Player().Handling()->SetVelocity(ClampMagnitude(whole.Player().Handling()->velocity(), 25));
      world::Frames();
    }
  };
  EXPECT_EQ(cars->HowManyRivalCars(), 3);
  const auto& fury = whole.Player().object->Get<Gameplay::EndlessTakedown::FuryMode>()->State();
  std::string ofFury;  // events of the fury mode
  std::vector<float> healed;
  const Subscription telling = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::playerHealthGain) healed.push_back(event.eventParam);
    if (event.eventType == HUD_EVENT_TYPE::furyModeStarted) ofFury += "starts ";
    if (event.eventType == HUD_EVENT_TYPE::furyModeStoppped) ofFury += "ends ";
  });
  EXPECT_EQ(fury.MaxDuration(), Data_Gameplay::RampageCarTypeDepletion().Item("Muscle")->duration);
  EXPECT_LT(target(TakedownTargetType::Standard)->takedownEvasionStrength, .5f) << "there is little time for each";
  const int strength = target(TakedownTargetType::Standard)->PI();

  float left = whole.race->TimeLeft();
  wreck(target(TakedownTargetType::Standard));
  EXPECT_NEAR(whole.race->TimeLeft() - left, 9, .1f);  // 10 s, reduced slightly
  EXPECT_NEAR(fury.PoolPercentage(), .25f, .01f);
  const Ref<DriftCar> second = target(TakedownTargetType::Standard);
  second->object->Transform()->SetPosition(whole.Player().object->Transform()->TransformPoint({0, 0, 40}));
  wreck(second);
  played(.5f);
  EXPECT_TRUE(second->object->IsActive()) << "the player still looks at it";
  played(5);
  EXPECT_TRUE(target(TakedownTargetType::Special));  // comes after two takedowns
  whole.Player().AddHealth(-50);
  const float health = whole.Player().Health();
  wreck(target(TakedownTargetType::Special));
  whole.Player().ApplyDamage(5);  // the car is invincible for a moment
  EXPECT_FLOAT_EQ(whole.Player().Health(), health + 10);
  EXPECT_THAT(healed, ElementsAre(10)) << "it is shown";
  wreck(target(TakedownTargetType::Standard));
  for (int i = 0; i < 3 && !target(TakedownTargetType::Standard); ++i) played(5);
  wreck(target(TakedownTargetType::Standard));  // refills what the fury pool has lost meanwhile
  played(.5f);
  EXPECT_TRUE(whole.Player().IsInFuryMode());
  for (int i = 0; i < 3 && !target(TakedownTargetType::Standard); ++i) played(5);
  EXPECT_GT(target(TakedownTargetType::Standard)->PI(), strength);
  left = whole.race->TimeLeft();
  wreck(target(TakedownTargetType::Standard));
  EXPECT_NEAR(whole.race->TimeLeft() - left, tuning.bonusTimeMin, .1f);
  EXPECT_EQ(fury.Pool(), 0);
  EXPECT_EQ(LevelGoalCheck::EndlessTakedownScores->TotalFuryTakedownCount(), 1);
  EXPECT_EQ(LevelGoalCheck::EndlessTakedownScores->TotalFuryModeAcivationCount(), 1);
  EXPECT_EQ(LevelGoalCheck::EndlessTakedownScores->TotalTakedownCount(), 6);
  EXPECT_GT(LevelGoalCheck::EndlessTakedownScores->TotalPoints(), 0);
  EXPECT_EQ(int(LevelGoalCheck::EndlessTakedownScore), LevelGoalCheck::EndlessTakedownScores->TotalPoints());
  // Takedowns in fury mode, and of vans.
  for (auto [mission, counted] : {std::pair{"ChallengeMission_27", 1}, {"ChallengeMission_23", 1}})
    EXPECT_EQ(UserMissionsData::CountConditionalTakedowns(
                  MissionData(0, DMission::GetMission(mission), 1, 0), {.TakedownScores = LevelGoalCheck::EndlessTakedownScores}),
        counted);
  played(5.5f);
  ASSERT_TRUE(target(TakedownTargetType::Boss));  // comes after six takedowns
  const float before = fury.PoolPercentage();
  wreck(target(TakedownTargetType::Boss));
  EXPECT_NEAR(fury.PoolPercentage(), before + .5f, .01f) << "a boss counts twice";
  for (int i = 0; i < 3 && !target(TakedownTargetType::Standard); ++i) played(5);
  DriftCar& leftBehind = *target(TakedownTargetType::Standard);
  const auto [place, turn] = leftBehind.RespawnPoseFor(PositionOf(whole.Player()) - Vector3Forward * 160.f, nullptr);
  leftBehind.RespawnAt(place, turn);
  EXPECT_LT(PositionOf(leftBehind).z, PositionOf(whole.Player()).z - 100);
  played(2);
  EXPECT_GT(PositionOf(leftBehind).z, PositionOf(whole.Player()).z);
  EXPECT_TRUE(whole.PlayUntil(lostLevel, 200));
  EXPECT_FALSE(whole.Player().IsInFuryMode());
  EXPECT_TRUE(ofFury.starts_with("starts ends ")) << ofFury;  // afterwards the AI takes down targets by itself
}

// Ghosts move in a straight line from one keyframe to the next. Without a keyframe at the landing they would cut the corner.
TEST(WholeRace, LandingsAreRecorded) {
  WholeRace whole(0);
  whole.Start();
  DriftHandling& handling = *whole.Player().Handling();
  const auto playUntil = [&](bool isDown) {
    for (int frames = 0; frames < 300 && handling.IsTouchingGround() != isDown; ++frames) world::Frames(1, 1 / 60.);
  };
  for (int leap = 0; leap < 3; ++leap) {
    world::Frames(120, 1 / 60.);
    playUntil(true);
    handling.AddVelocity({0, 4 - handling.velocity().y, 0});
    playUntil(false);
    playUntil(true);
    EXPECT_FLOAT_EQ(whole.race->CarManager()->PlayerRecorder()->Replay()->Duration(), whole.race->TimeElapsed());
  }
  const auto showsFlames = [&] { return whole.race->CarManager()->PlayerRecorder()->Replay()->Keyframes.back().IsBoosting(); };
  for (int frames = 0; frames < 60 && !showsFlames(); ++frames) {
    handling.RefillBoost(1);
    if (!handling.IsBoosting()) handling.TriggerBoost();  // a hit may have ended the boost
    world::Frames(1, 1 / 60.);
  }
  EXPECT_TRUE(showsFlames());
}

// This also holds for a stored replay on another day, since the road depends only on the seed.
TEST(WholeRace, AGhostFollowsItsRoadToTheFinish) {
  for (const char* level : {"track_LA_RVR_QRY_redRiver", "track_SI_BNK_siloDropDropDrop", "track_LA_DTN_jumpCity"}) {
    SCOPED_TRACE(level);
    std::string stored;
    float lapTime = 0;
    for (bool again : {false, true}) {
      Reset();
      WholeRace whole(0);
      whole.rules.level = level;
      whole.rules.requiredPlacement = 4;
      const Shared<DGhost> ghost = MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=gtx"), 1000);
      if (again) {
        const Shared<Replays::Replay> replay = MakeShared<Replays::Replay>();
        replay->Deserialize(stored);
        ghost->SetReplay(replay);
      }
      // The player's car is slow this time, so that it doesn't finish before the ghost.
      const auto driver = MakeShared<DGhost>(0, "", Vehicles::VehicleDescriptor("Car=gtx"), again ? 300 : 1000);
      ASSERT_TRUE(world::Finish(
          whole.race->SetupRaceAsync(&whole.rules, driver, again ? std::vector{ghost} : std::vector<Shared<DGhost>>(), 3)));
      whole.race->StartRace();
      ASSERT_TRUE(whole.PlayUntil(running, 20));
      whole.Player().SwitchToAiControlled();
      if (!again) {
        ASSERT_TRUE(whole.PlayUntil(wonLevel));
        stored = whole.race->CarManager()->PlayerRecorder()->Replay()->SerializeToBase64();
        lapTime = whole.Player().Laptime();
        continue;
      }
      const Ref<DriftCar> car = whole.race->CarManager()->GetRivalCarNonAlloc(0);
      ASSERT_TRUE(car && car->IsReplayMode());
      float highest = 0, deepest = 0;  // m above the road
      while (car->IsReplayMode() && whole.race->TimeElapsed() < lapTime - .5f) {
        world::Frames(1, 1 / 60.);
        // The player could overtake a ghost that a wall has slowed down, but the race must not end before the ghost finishes.
        if (whole.Player().TrackProgressVal() > car->TrackProgressVal()) whole.Player().Handling()->SetVelocity(Vector3Zero);
        float ground = 0;
        const Vector3 place = PositionOf(*car);
        ASSERT_TRUE(whole.race->Level()->TryGetGroundHeightAt(place, ground, {.heightOffset = 30}))
            << "beside the road after " << whole.race->TimeElapsed() << " s";
        highest = std::max(highest, place.y - ground);
        deepest = std::min(deepest, place.y - ground);
      }
      EXPECT_NEAR(whole.race->TimeElapsed(), lapTime, 1);
      EXPECT_GT(deepest, -.5f);
      EXPECT_LT(highest, 15);
    }
  }
}

// The road may have changed since the recording.
TEST(WholeRace, TheAIReplacesAGhostRecordedBesideTheRoad) {
  std::vector<Vector3> line;
  {
    WholeRace before(0);
    before.Load();
    for (auto node = before.race->Level()->FirstPiece()->firstAINode(); node; node = node->nextNode)
      line.push_back(node->Position());
  }
  Reset();
  std::vector<Shared<DGhost>> rivals;
  for (float aside : {0.f, 30.f}) {
    const auto drive = MakeShared<Replays::Replay>();
    for (size_t i = 0; i < line.size(); ++i)
      drive->AddKeyframe({Replays::ReplayKeyframe::Full, float(i) * .5f, line[i] + Vector3(i * 2 < line.size() ? 0 : aside, 0, 0)});
    rivals.push_back(MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=gtx"), 1000));
    rivals.back()->SetReplay(drive);
  }
  WholeRace whole(0);
  const auto driver = MakeShared<DGhost>(0, "", Vehicles::VehicleDescriptor("Car=gtx"), 1000);
  ASSERT_TRUE(world::Finish(whole.race->SetupRaceAsync(&whole.rules, driver, rivals, 3)));
  EXPECT_TRUE(whole.race->CarManager()->GetRivalCarNonAlloc(0)->IsReplayMode());
  EXPECT_FALSE(whole.race->CarManager()->GetRivalCarNonAlloc(1)->IsReplayMode());
}
