// The sounds of the cars in a race.
#include "content/tracks/PieceModel.h"
#include "game/audio/AudioManager.h"
#include "game/audio/PlayerCarAudio.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/FxExhaust.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/traffic/CivilianCar.h"
#include "tests/DeviceRecording.h"
#include "tests/World.h"
#include "tests/audio/MixerSnapshot.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraAudio;
using KovraEngine::CivilianCar;
using enum CarAudio::DrivingState;

namespace {

auto& Sounds() { return Data_Audio::sounds(); }

// A race in which the player's car makes sounds.
struct AudibleCar : testing::Test, RaceBench {
  using RaceBench::Run;  // testing::Test has a private function of the same name
  Ref<CarAudio> audio;
  AudibleCar() {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    AudioManager::Initialize();
    AddPlayer("skylineR34");
    audio = player->Audio();
    AudioManager::StartRaceIntro(player->vehicle->CarData->engineSound);
  }
  void Begin() { SendEvent(HUD_EVENT_TYPE::startCarAudio); }
  void BeginAt(float speed) {  // m/s
    Begin();
    SetSpeed(speed);
  }
  void RunUntilAccelerating() {  // the engine's starting sound takes less than 3.5 s
    Run(3.5f);
    EXPECT_EQ(audio->State(), Accelerating);
  }
  void LiftIntoTheAir() {
    player->object->Transform()->SetPosition(Position() + Vector3(0, 12, 0));
    Run(.3f);
    EXPECT_EQ(audio->State(), Jumping);
  }
  void SendEvent(HUD_EVENT_TYPE type) { race->SendHUDEvent({.eventType = type}); }
  bool Plays(Row<DAudio> sound) const { return sound->IsPlaying(player->vehicle->object); }
  void Mute(Row<DAudio> sound) const { sound->SetVolume(0, player->vehicle->object); }
  float Volume(Row<DAudio> sound) const { return AudioHost::Find()->ControlsOf(sound->eventName, player->vehicle->object).volume; }
  float Value(Row<DAudio> sound, const std::string& parameter) const {
    return AudioHost::Find()->ControlsOf(sound->eventName, player->vehicle->object).parameters[parameter];
  }
};

struct RecordedCar : DeviceRecording, AudibleCar {};

}  // namespace

TEST_F(AudibleCar, TheEngineRevsUpAndDownBeforeTheStart) {
  audio->Rev(1, {.revUp = true, .isIntro = true});
  EXPECT_TRUE(Plays(Sounds().EngineRevUp()));
  EXPECT_TRUE(Plays(Sounds().EngineIdle()));
  EXPECT_FLOAT_EQ(Volume(Sounds().EngineRevUp()), .4f);
  audio->Rev(1, {.revUp = true});  // the player holds the throttle
  EXPECT_TRUE(Plays(Sounds().EngineRevLimit()));
  EXPECT_FALSE(Plays(Sounds().EngineRevUp()));
  audio->Rev(.9f);  // and releases it
  EXPECT_TRUE(Plays(Sounds().EngineRevDown()));
  EXPECT_FALSE(Plays(Sounds().EngineRevLimit()));
}

TEST_F(AudibleCar, TheEngineSoundChangesOnceTheCarHasStarted) {
  audio->Rev(1, {.revUp = true});
  Begin();
  EXPECT_EQ(audio->State(), Starting);
  EXPECT_FALSE(Plays(Sounds().EngineRevUp()));
  EXPECT_FALSE(Plays(Sounds().EngineRevLimit()));
  SetSpeed(15);
  Run(1.5f);
  EXPECT_EQ(audio->State(), Starting);
  EXPECT_TRUE(Plays(Sounds().EngineStart()));
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));
  Run(2);
  EXPECT_EQ(audio->State(), Accelerating);
  EXPECT_TRUE(Plays(Sounds().EngineAcceleration()));
  EXPECT_FALSE(Plays(Sounds().EngineStart()));
  EXPECT_GT(Value(Sounds().EngineAcceleration(), "Speed"), .3f);
}

TEST_F(AudibleCar, ABoostReplacesTheSoundOfAcceleration) {
  BeginAt(15);
  RunUntilAccelerating();
  Handling().TriggerBoost(FxNitroStrength::Mid);
  Run(.1f);
  EXPECT_EQ(audio->State(), Boosting);
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
  EXPECT_TRUE(Plays(Sounds().EngineBoost()));
  EXPECT_FALSE(Plays(Sounds().EngineAcceleration()));
}

TEST_F(AudibleCar, ACrashSilencesDrivingUntilTheCarRespawns) {
  BeginAt(15);
  RunUntilAccelerating();
  player->Crash();
  Run(.1f);
  EXPECT_EQ(audio->State(), Crashing);
  EXPECT_EQ(MixerSnapshot(), "terminal crash");
  EXPECT_TRUE(Plays(Sounds().CarCollisionTerminal()));
  EXPECT_FALSE(Plays(Sounds().CarSurfaceRoll()));
  EXPECT_FALSE(Plays(Sounds().CarTravelWind()));
  player->Respawn();
  SetSpeed(20);
  Run(.2f);
  EXPECT_EQ(audio->State(), Starting);
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));
}

TEST_F(RecordedCar, TheEngineSoundContinuesAfterAnEarlyPause) {
  BeginAt(15);
  Mute(Sounds().CarTravelWind());  // so that only the engine is measured
  Mute(Sounds().CarSurfaceRoll());
  const float before = Magnitude(MeasureLoudness());  // of both channels
  EXPECT_GT(before, .01f);
  race->togglePause(PauseSwitch::On);
  Run(.5f);
  EXPECT_TRUE(IsSilent());
  race->togglePause(PauseSwitch::Off);
  EXPECT_GT(Magnitude(MeasureLoudness()), before / 2);
  EXPECT_EQ(audio->State(), Starting);
}

TEST_F(AudibleCar, IdlingIsAudibleAfterRevvingAtTheStart) {
  for (int frame = 0; frame < 40; ++frame) {
    audio->Rev(.9f, {.revUp = true});
    Run(.02f);
  }
  EXPECT_FLOAT_EQ(Value(Sounds().EngineRevUp(), "Speed"), .9f);
  BeginAt(0);
  EXPECT_EQ(audio->State(), Idling);
  EXPECT_FLOAT_EQ(Volume(Sounds().EngineIdle()), 1);
  EXPECT_TRUE(Plays(Sounds().EngineRevUp())) << "the engine revs up before the car pulls away";
  SetSpeed(20);
  Run(.2f);
  EXPECT_FALSE(Plays(Sounds().EngineRevUp()));
}

TEST_F(AudibleCar, InTheAirOnlyTheWindIsHeard) {
  BeginAt(30);
  Run(.5f);
  LiftIntoTheAir();
  EXPECT_EQ(MixerSnapshot(), "air time");
  EXPECT_TRUE(Plays(Sounds().CarAirtimeWind()));
  EXPECT_FALSE(Plays(Sounds().CarTravelWind()));
  EXPECT_FALSE(Plays(Sounds().CarSurfaceRoll()));
  audio->Boost();  // no effect in the air
  EXPECT_EQ(audio->State(), Jumping);
  Run(3);  // time to land
  EXPECT_FALSE(Plays(Sounds().CarAirtimeWind()));
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));
  EXPECT_EQ(MixerSnapshot(), "gameplay");
}

TEST_F(AudibleCar, ABoostThatBeginsInTheAirIsHeardAfterTheLanding) {
  BeginAt(30);
  RunUntilAccelerating();
  LiftIntoTheAir();
  Handling().TriggerBoost(FxNitroStrength::Mid);
  EXPECT_FALSE(Plays(Sounds().CarBoost()));
  RunUntil([&] { return Handling().IsTouchingGround(); });
  Run(.1f);
  EXPECT_TRUE(Handling().IsBoosting());
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
}

TEST_F(AudibleCar, GrindingSoundsOnlyWhileTheCarTouchesTheWall) {
  AddSurface(Layers::EngineWall, /*corner=*/{3, -1, -50}, /*across=*/{0, 5, 0}, /*along=*/{0, 0, 2000});  // 3 m to the right
  Begin();
  player->object->Transform()->SetEulerAngles({0, 10, 0});
  SetSpeed(40);
  RunUntil([&] { return Handling().IsGrinding(); });
  Run(.1f);
  EXPECT_TRUE(Plays(Sounds().CarCollisionGrind()));
  player->object->Transform()->SetPosition(Position() - Vector3(30, 0, 0));
  Run(1);
  EXPECT_FALSE(Plays(Sounds().CarCollisionGrind()));
}

TEST_F(AudibleCar, TheEndOfABoostKeepsTheTunnelMix) {
  BeginAt(30);
  RunUntilAccelerating();
  Handling().TriggerBoost(FxNitroStrength::Mid);
  Run(.1f);
  AudioManager::TransitionToTunnel();
  Handling().EndBoost();
  Run(.1f);
  EXPECT_EQ(audio->State(), Accelerating);
  EXPECT_EQ(MixerSnapshot(), "gameplayTunnel");
}

TEST_F(AudibleCar, CollisionsAreSilentBeforeTheRace) {
  audio->CarKnock(/*force=*/1, /*impactPoint=*/{}, /*isBigVehicle=*/false);
  audio->Landing(/*force=*/1, /*playCollisionSound=*/true);
  EXPECT_FALSE(Plays(Sounds().CarCollision()));
  EXPECT_FALSE(Plays(Sounds().CarCollisionLand()));
}

TEST_F(AudibleCar, AWallMakesNoSoundForAStandingCar) {
  Begin();
  audio->WallKnock(/*force=*/1, /*impactPoint=*/{});
  EXPECT_FALSE(Plays(Sounds().CarCollision()));
}

TEST_F(AudibleCar, CollisionsWithCarsSoundAsStrongAsTheirForceWithinLimits) {
  BeginAt(30);
  Run(.1f);
  const struct {
    float force;
    bool isBigVehicle;
    float audibleForce;
  } knocks[] = {
      {.force = .05f, .isBigVehicle = false, .audibleForce = .1f},
      {.force = .2f, .isBigVehicle = false, .audibleForce = .2f},
      {.force = 2, .isBigVehicle = false, .audibleForce = .35f},
      {.force = .05f, .isBigVehicle = true, .audibleForce = 1},
  };
  for (auto& [force, isBigVehicle, audibleForce] : knocks) {
    audio->CarKnock(force, {}, isBigVehicle);
    EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), audibleForce) << "force " << force;
  }
}

TEST_F(AudibleCar, AWallCanSoundStrongerThanALanding) {
  BeginAt(30);
  Run(.1f);
  audio->WallKnock(/*force=*/3, /*impactPoint=*/{});
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), 1);
  audio->Landing(/*force=*/1.1f, /*playCollisionSound=*/true);
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollisionLand(), "force"), .5f);
}

TEST_F(AudibleCar, OnlyTheFinalHitSoundsLikeATakedown) {
  BeginAt(30);
  Run(.1f);
  audio->Takedown(/*isFinalHit=*/false, /*targetCar=*/nullptr);
  EXPECT_FALSE(Plays(Sounds().CarCollisionTakedown()));
  audio->Takedown(/*isFinalHit=*/true, /*targetCar=*/nullptr);
  EXPECT_TRUE(Plays(Sounds().CarCollisionTakedown()));
  EXPECT_FALSE(Plays(Sounds().TankerExplodes()));
  const Ref<KovraEngine::DriftCar> tanker = AddRival("gtx", {0, 0, 200});
  tanker->Handling()->isBigVehicle = true;
  audio->Takedown(/*isFinalHit=*/true, tanker);
  EXPECT_TRUE(Plays(Sounds().TankerExplodes()));
}

TEST_F(AudibleCar, ScrapingDoesNotInterruptAWallKnock) {
  BeginAt(30);
  Run(.1f);
  const auto scrape = [&] { audio->WallKnock(/*force=*/.05f, /*impactPoint=*/{}); };
  audio->WallKnock(/*force=*/.6f, /*impactPoint=*/{});
  scrape();
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), .6f);
  audio->WallKnock(/*force=*/.9f, /*impactPoint=*/{});
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), .9f);
  Run(1);
  scrape();
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), .05f);
}

TEST_F(AudibleCar, HittingTrafficMakesASound) {
  AddRoad(2000);
  const Ref<CivilianCar> other =
      Resources::Load<CivilianCar>("Vehicle/Civilian/Hatch")->object->Copy(level->object)->Get<CivilianCar>();
  other->object->Transform()->SetPosition({0, 0, 40});
  other->ResetState();
  BeginAt(30);
  EXPECT_FALSE(Plays(Sounds().CarCollisionAI()));
  RunUntil([&] { return Plays(Sounds().CarCollisionAI()); }, 3);
  EXPECT_TRUE(other->IsCrashed());
  EXPECT_TRUE(Plays(Sounds().CarCollisionAI()));
}

TEST_F(AudibleCar, FurySoundsUntilItEnds) {
  Begin();
  audio->StartFuryMode();
  EXPECT_TRUE(Plays(Sounds().CarFuryStart()));
  EXPECT_TRUE(Plays(Sounds().CarFuryLoop()));
  audio->StopFuryMode();
  EXPECT_TRUE(Plays(Sounds().CarFuryEnd()));
  EXPECT_FALSE(Plays(Sounds().CarFuryLoop()));
}

TEST_F(AudibleCar, TyreSoundsDependOnTheSurface) {
  AddRoad(2000);
  BeginAt(30);
  Run(1);
  using enum Kovra::RoadSurfaceType;
  for (const char* sound : {"surfaces/roll", "surfaces/skid"}) {
    std::set<std::string> heard;
    for (const auto surface : {Dirt, Water, Ice, Asphalt}) {
      ground->SetMaterial(content::GroundMaterial(surface));
      Run(.1f);
      heard.insert(AudioHost::Find()->ControlsOf(sound, player->vehicle->object).switchValue);
    }
    EXPECT_EQ(heard.size(), 4u) << sound << " " << testing::PrintToString(heard);
  }
}

TEST_F(AudibleCar, TheSoundOfSlowMotionEndsWhenTimeSpeedsUp) {
  BeginAt(30);
  auto sequence = SceneObject::Create("sequence")->Add<KovraEngine::ScriptedSequence>();
  sequence->sequenceDuration = 2;
  sequence->timeCurve = Curve::Lines({{0, 1}, {.1f, .2f}, {.5f, .2f}, {.7f, 1}, {1, 1}});
  race->SetScriptedSequence(sequence, {.forceReset = true});
  Run(.6f);
  EXPECT_EQ(MixerSnapshot(), "SlowMo");
  EXPECT_TRUE(Sounds().UIGameSlowMotionLoop()->IsPlaying());
  Run(.9f);  // the sequence continues at full speed
  EXPECT_TRUE(race->CurrentScriptedSequence());
  EXPECT_FALSE(AudioManager::isSlowMotion());
  EXPECT_FALSE(Sounds().UIGameSlowMotionLoop()->IsPlaying());
  EXPECT_EQ(MixerSnapshot(), "gameplay");
  auto next = SceneObject::Create("next")->Add<KovraEngine::ScriptedSequence>();
  next->timeCurve = Curve::Constant(.3f);
  race->SetScriptedSequence(next, {.forceReset = true});
  Run(.2f);
  EXPECT_TRUE(AudioManager::isSlowMotion());
}

TEST_F(AudibleCar, IsOnlySilentWhileAudioIsOff) {
  BeginAt(30);
  RunUntilAccelerating();
  AudioManager::EnableAudio(false);
  Run(.1f);
  EXPECT_FALSE(audio->IsCarAudioEnabled());
  EXPECT_FALSE(Plays(Sounds().CarTravelWind()));
  AudioManager::EnableAudio(true);
  SetSpeed(40);
  Run(4);
  EXPECT_TRUE(audio->IsCarAudioEnabled());
  EXPECT_TRUE(Plays(Sounds().EngineAcceleration()));
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));
}

TEST_F(AudibleCar, IsSilentAfterTheRace) {
  BeginAt(30);
  RunUntilAccelerating();
  SendEvent(HUD_EVENT_TYPE::wonLevel);
  Run(1.2f);
  EXPECT_FALSE(Plays(Sounds().EngineAcceleration()));
  EXPECT_FALSE(Plays(Sounds().CarTravelWind()));
  EXPECT_FALSE(Plays(Sounds().CarSurfaceRoll()));
}

TEST_F(AudibleCar, RaceEventsHaveTheirOwnSounds) {
  const auto endRace = [&](ENGINESTATE finalState) {
    race->SetEngineState(ENGINESTATE::running);
    race->SetEngineState(finalState);
  };
  const Ref<KovraEngine::TrackPiece> piece = SceneObject::Create("piece")->Add<KovraEngine::TrackPiece>();
  const std::pair<Row<DAudio>, std::function<void()>> cases[] = {
      {Sounds().UIGameCarRestart(), [&] { player->Respawn({.enableCameraSequence = true}); }},
      {Sounds().UIGameCheckpoint(), [&] { race->TriggerCheckpoint(*piece); }},
      {Sounds().UIGameCompleteFinish(), [&] { endRace(ENGINESTATE::wonLevel); }},
      {Sounds().UIGameCompleteDefeat(), [&] { endRace(ENGINESTATE::lostLevel); }},
  };
  Begin();
  for (const auto& [sound, causeEvent] : cases) {
    for (const auto& [other, _] : cases) other->Stop();
    causeEvent();
    for (const auto& [other, _] : cases)
      EXPECT_EQ(other->IsPlaying(), other == sound) << other->id << " at the event of " << sound->id;
  }
}

// Endless runs always end as lostLevel, once the time is up. This isn't a defeat.
TEST_F(AudibleCar, TheEndOfAnEndlessRunSoundsLikeTheTimer) {
  rules.isEndless = true;
  rules.raceMode = DRace::eRaceMode::Distance;
  Begin();
  race->OverrideTimeElapsed(100);
  EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());
  race->SetEngineState(ENGINESTATE::lostLevel);
  EXPECT_TRUE(Sounds().UIGameTimerOut()->IsPlaying());
  EXPECT_FALSE(Sounds().UIGameCompleteDefeat()->IsPlaying());
}

TEST_F(AudibleCar, ABoostThatContinuesAfterTheRaceSoundsOnce) {
  Begin();
  SendEvent(HUD_EVENT_TYPE::wonLevel);
  Run(1.2f);
  audio->Boost();
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
  Sounds().CarBoost()->Stop(player->vehicle->object);
  for (int frame = 0; frame < 30; ++frame) {
    audio->Boost();
    EXPECT_FALSE(Plays(Sounds().CarBoost()));
    world::Frames(1, frame % 2 ? .02 : .15);  // alternates between a high and a low frame rate
  }
  Run(.4f);
  audio->Boost();
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
}

TEST_F(AudibleCar, AnAbortedBoostDoesNotRoar) {
  BeginAt(30);
  RunUntilAccelerating();
  for (const float duration : {.02f, .4f}) {  // s
    Handling().TriggerBoost(FxNitroStrength::Mid);
    Run(duration);
    Handling().DisengageBoost();
    Run(.04f);
    EXPECT_EQ(Plays(Sounds().CarBoost()), duration > .25f) << "only a boost of more than .25 s roars";
  }
}

TEST_F(AudibleCar, TheMusicIsMoreIntenseWhileTheCarBoosts) {
  const auto heat = [] { return AudioHost::Find()->ControlsOf("Music/Racing", nullptr).Value("Heat"); };
  BeginAt(30);
  Run(1);
  EXPECT_LT(heat(), .1f);
  Handling().RefillBoost(1);
  Handling().TriggerBoost(FxNitroStrength::Mid);
  Run(1.5f);
  EXPECT_GT(heat(), .9f);
  SendEvent(HUD_EVENT_TYPE::wonLevel);  // a boost across the finish line must not affect the music of the results
  Run(1.5f);
  EXPECT_LT(heat(), .1f);
}

TEST_F(AudibleCar, APooledCarResetsItsSounds) {
  Begin();
  audio->StartFuryMode();
  audio->Rev(1, {.revUp = true, .isIntro = true});
  SendEvent(HUD_EVENT_TYPE::wonLevel);
  audio->Initialize();
  audio->Rev(1, {.revUp = true, .isIntro = true});
  EXPECT_TRUE(Plays(Sounds().EngineRevUp()));
  BeginAt(30);
  Run(1);  // the delayed StopSoundsLater() of the previous race must not silence this one
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().EngineStart()));
}

TEST_F(AudibleCar, AnOpponentMakesFewSounds) {
  AddRoad(500);
  Ref<KovraEngine::DriftCar> rival = AddRival("gtx", {6, 0, 20}, {.isTarget = false});
  Begin();
  Run(.2f);
  const Ref<SceneObject> from = rival->vehicle->object;
  EXPECT_FALSE(Sounds().EngineStart()->IsPlaying(from));
  EXPECT_FALSE(Sounds().EngineIdle()->IsPlaying(from));
  rival->Audio()->CarKnock(/*force=*/1, /*impactPoint=*/{}, /*isBigVehicle=*/true);
  EXPECT_FALSE(Sounds().CarCollision()->IsPlaying(from));
  rival->Audio()->Brake();
  EXPECT_TRUE(Sounds().CarSurfaceBrake()->IsPlaying(from));
}

// Opponents ahead of the player are in the picture, those behind aren't.
TEST_F(AudibleCar, OnlyVisibleOpponentsAreHeardHittingTraffic) {
  AddRoad(500);
  const Ref<KovraEngine::DriftCar> rival = AddRival("gtx", {6, 0, 20}, {.isTarget = false});
  Begin();
  for (const float distanceAhead : {-60.f, 30.f}) {  // m
    rival->object->Transform()->SetPosition(Position() + Vector3(0, 0, distanceAhead));
    rival->Audio()->CivilianCollision(/*target=*/nullptr, /*force=*/1);
    EXPECT_EQ(Sounds().CarCollisionAI()->IsPlaying(rival->vehicle->object), distanceAhead > 0) << distanceAhead;
  }
}
