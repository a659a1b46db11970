// The sounds of a car while it drives: engine, wind and tyres.
#include <set>
#include "content/tracks/PieceModel.h"
#include "tests/DeviceRecording.h"
#include "tests/audio/AudibleCar.h"
#include "tests/audio/MixerSnapshot.h"

using namespace engine;
using namespace KovraAudio;
using enum CarAudio::DrivingState;

namespace {
// Joins the car fixture to a recording of the output, so that a test can measure loudness where
// asking whether a sound plays isn't enough. DeviceRecording is named first and is therefore
// constructed before AudibleCar.
struct RecordedCar : DeviceRecording, AudibleCar {};
}  // namespace

// ---- before the start

TEST_F(AudibleCar, TheEngineRevsQuietlyInTheIntro) {
  // Full throttle in the intro has to give the rev-up sound at volume .4, above the idling. The
  // same throttle without isIntro gives the rev limiter instead, as the next test shows.
  audio->Rev(1, {.revUp = true, .isIntro = true});
  EXPECT_TRUE(Plays(Sounds().EngineRevUp()));
  EXPECT_TRUE(Plays(Sounds().EngineIdle()));
  EXPECT_FLOAT_EQ(Volume(Sounds().EngineRevUp()), .4f);
}

TEST_F(AudibleCar, TheEngineSoundFollowsTheThrottleBeforeTheStart) {
  audio->Rev(.9f, {.revUp = true});
  EXPECT_TRUE(Plays(Sounds().EngineRevUp()));

  audio->Rev(1, {.revUp = true});
  EXPECT_TRUE(Plays(Sounds().EngineRevLimit()));
  EXPECT_FALSE(Plays(Sounds().EngineRevUp()));

  // The throttle is .9 as in the first step, where it gave the rev-up sound. Only revUp differs,
  // so the flag and not the value has to choose between revving up and down.
  audio->Rev(.9f, {.revUp = false});
  EXPECT_TRUE(Plays(Sounds().EngineRevDown()));
  EXPECT_FALSE(Plays(Sounds().EngineRevLimit()));
}

TEST_F(AudibleCar, RevvingEndsWithTheStart) {
  audio->Rev(1, {.revUp = true});
  Begin();
  EXPECT_FALSE(Plays(Sounds().EngineRevUp()));
  EXPECT_FALSE(Plays(Sounds().EngineRevLimit()));
}

// ---- driving

TEST_F(AudibleCar, TheEngineSoundChangesOnceTheCarHasStarted) {
  BeginAt(15);
  Run(1.5f);
  EXPECT_EQ(audio->State(), Starting);
  EXPECT_TRUE(Plays(Sounds().EngineStart()));
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));

  // Now 3.5 s after the start. At 1.5 s the state was still Starting, so the change to
  // Accelerating has to fall between the two checks.
  Run(2);
  EXPECT_EQ(audio->State(), Accelerating);
  EXPECT_TRUE(Plays(Sounds().EngineAcceleration()));
  EXPECT_FALSE(Plays(Sounds().EngineStart()));
  EXPECT_GT(Parameter(Sounds().EngineAcceleration(), "Speed"), .3f);
}

TEST_F(AudibleCar, ACrashSilencesDrivingUntilTheCarRespawns) {
  DriveAt(15);

  player->Crash();
  Run(.1f);
  EXPECT_EQ(audio->State(), Crashing);
  EXPECT_EQ(MixerSnapshot(), "terminal crash");
  EXPECT_TRUE(Plays(Sounds().CarCollisionTerminal()));
  EXPECT_FALSE(Plays(Sounds().CarSurfaceRoll()));
  EXPECT_FALSE(Plays(Sounds().CarTravelWind()));

  // A respawned car has to pass through Starting again instead of returning to the state it had
  // before the crash.
  player->Respawn();
  SetSpeed(20);
  Run(.2f);
  EXPECT_EQ(audio->State(), Starting);
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));
}

TEST_F(RecordedCar, TheEngineSoundContinuesAfterAnEarlyPause) {
  BeginAt(15);
  // With wind and tyres muted, the engine dominates what is measured. Otherwise those two could
  // hide an engine that stays silent after the pause.
  for (const Sound other : {Sounds().CarTravelWind(), Sounds().CarSurfaceRoll()}) Mute(other);
  const float before = Magnitude(MeasureLoudness());  // loudness of both channels
  // Without this lower limit, a recording that was silent from the beginning would make the
  // comparison with before / 2 below almost meaningless.
  EXPECT_GT(before, .01f);

  race->togglePause(PauseSwitch::On);
  Run(.5f);
  EXPECT_TRUE(IsSilent());

  race->togglePause(PauseSwitch::Off);
  EXPECT_GT(Magnitude(MeasureLoudness()), before / 2);
  EXPECT_EQ(audio->State(), Starting);
}

TEST_F(AudibleCar, IdlingIsAudibleAfterRevvingAtTheStart) {
  // 40 frames of .02 s make .8 s of revving. The volume of 1 expected after BeginAt(0) then proves
  // that the start undoes the fade.
  for (int frame = 0; frame < 40; ++frame) {  // fades out the sound of idling
    audio->Rev(.9f, {.revUp = true});
    Run(.02f);
  }
  EXPECT_FLOAT_EQ(Parameter(Sounds().EngineRevUp(), "Speed"), .9f);

  BeginAt(0);
  EXPECT_EQ(audio->State(), Idling);
  EXPECT_FLOAT_EQ(Volume(Sounds().EngineIdle()), 1);
  EXPECT_TRUE(Plays(Sounds().EngineRevUp())) << "the car pulls away without revving up";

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
  // The boost is requested directly from the audio, without the car's handling. The state has to
  // remain Jumping, because a change to Boosting would bring back sounds of driving in mid-air.
  audio->Boost();
  EXPECT_EQ(audio->State(), Jumping) << "a boost was heard in the air";

  Run(3);  // time to land
  EXPECT_FALSE(Plays(Sounds().CarAirtimeWind()));
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));
  EXPECT_EQ(MixerSnapshot(), "gameplay");
}

TEST_F(AudibleCar, TyreSoundsDependOnTheSurface) {
  AddRoad(2000);
  BeginAt(30);
  Run(1);
  using enum Kovra::RoadSurfaceType;
  for (const char* sound : {"surfaces/roll", "surfaces/skid"}) {
    // Collects the switch value that each surface selects. A set drops duplicates, so if two of
    // the four surfaces shared a value, its size would be 3 and the check would fail.
    std::set<std::string> heard;
    for (const auto surface : {Dirt, Water, Ice, Asphalt}) {
      SetGroundMaterial(content::GroundMaterial(surface));
      Run(.1f);
      heard.insert(AudioHost::Find()->ControlsOf(sound, player->vehicle->object).switchValue);
    }
    EXPECT_EQ(heard.size(), 4u) << sound << " " << testing::PrintToString(heard);
  }
}

// ---- silence

TEST_F(AudibleCar, IsOnlySilentWhileAudioIsOff) {
  DriveAt(30);

  AudioManager::EnableAudio(false);
  Run(.1f);
  EXPECT_FALSE(audio->IsCarAudioEnabled());
  EXPECT_FALSE(Plays(Sounds().CarTravelWind()));

  AudioManager::EnableAudio(true);
  SetSpeed(40);
  Run(4);  // until the starting sound has ended again
  EXPECT_TRUE(audio->IsCarAudioEnabled());
  EXPECT_TRUE(Plays(Sounds().EngineAcceleration()));
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().CarSurfaceRoll()));
}

TEST_F(AudibleCar, IsSilentAfterTheRace) {
  DriveAt(30);
  FinishRace();
  EXPECT_FALSE(Plays(Sounds().EngineAcceleration()));
  EXPECT_FALSE(Plays(Sounds().CarTravelWind()));
  EXPECT_FALSE(Plays(Sounds().CarSurfaceRoll()));
}

// Leaves as much behind as possible before the car is reused: fury mode, revving and the event of
// a won race. Initialize has to clear all this, or the second Rev would stay silent.
TEST_F(AudibleCar, APooledCarResetsItsSounds) {
  Begin();
  audio->StartFuryMode();
  audio->Rev(1, {.revUp = true, .isIntro = true});
  SendEvent(HUD_EVENT_TYPE::wonLevel);

  audio->Initialize();
  audio->Rev(1, {.revUp = true, .isIntro = true});
  EXPECT_TRUE(Plays(Sounds().EngineRevUp()));

  BeginAt(30);
  Run(1);  // the previous race's StopSoundsCoroutine, which waits for half a second, must not silence the new race
  EXPECT_TRUE(Plays(Sounds().CarTravelWind()));
  EXPECT_TRUE(Plays(Sounds().EngineStart()));
}

TEST_F(AudibleCar, AnOpponentMakesFewSounds) {
  AddRoad(500);
  Ref<KovraEngine::DriftCar> rival = AddRival("gtx", {6, 0, 20}, {.isTarget = false});
  Begin();
  Run(.2f);
  // Asks for the sounds on the rival's own vehicle. The player's car starts at the same time, and
  // its engine must not count here.
  const auto rivalPlays = [&](Sound sound) { return sound->IsPlaying(rival->vehicle->object); };
  EXPECT_FALSE(rivalPlays(Sounds().EngineStart()));
  EXPECT_FALSE(rivalPlays(Sounds().EngineIdle()));

  // Even the strongest case, a big vehicle at force 1, has to stay silent for an opponent, while
  // braking is still heard.
  rival->Audio()->CarKnock(/*force=*/1, /*impactPoint=*/{}, /*isBigVehicle=*/true);
  EXPECT_FALSE(rivalPlays(Sounds().CarCollision()));
  rival->Audio()->Brake();
  EXPECT_TRUE(rivalPlays(Sounds().CarSurfaceBrake()));
}
