// The sounds of a car while it drives: engine, wind, tyres and boosts.
#include <set>
#include "content/tracks/PieceModel.h"
#include "game/race/effects/FxExhaust.h"
#include "tests/DeviceRecording.h"
#include "tests/World.h"
#include "tests/audio/AudibleCar.h"
#include "tests/audio/MixerSnapshot.h"

using namespace engine;
using namespace KovraAudio;
using enum CarAudio::DrivingState;

namespace {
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
  audio->Rev(.9f);  // the player releases the throttle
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
  Mute(Sounds().CarTravelWind());  // mutes the wind, so that only the engine is measured
  Mute(Sounds().CarSurfaceRoll());
  const float before = Magnitude(MeasureLoudness());  // loudness of both channels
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
      SetGroundMaterial(content::GroundMaterial(surface));
      Run(.1f);
      heard.insert(AudioHost::Find()->ControlsOf(sound, player->vehicle->object).switchValue);
    }
    EXPECT_EQ(heard.size(), 4u) << sound << " " << testing::PrintToString(heard);
  }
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
