// The sounds of boosts and of fury mode.
#include "game/race/effects/FxExhaust.h"
#include "tests/World.h"
#include "tests/audio/AudibleCar.h"
#include "tests/audio/MixerSnapshot.h"

using namespace KovraAudio;
using enum CarAudio::DrivingState;

// The boost is triggered through the handling, not the audio, so this also covers the path from
// the car's physics to its sounds.
TEST_F(AudibleCar, ABoostReplacesTheSoundOfAcceleration) {
  DriveAt(15);
  Handling().TriggerBoost(FxNitroStrength::Mid);
  Run(.1f);
  EXPECT_EQ(audio->State(), Boosting);
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
  EXPECT_TRUE(Plays(Sounds().EngineBoost()));
  EXPECT_FALSE(Plays(Sounds().EngineAcceleration()));
}

TEST_F(AudibleCar, ABoostThatBeginsInTheAirIsHeardAfterTheLanding) {
  DriveAt(30);
  LiftIntoTheAir();
  Handling().TriggerBoost(FxNitroStrength::Mid);
  EXPECT_FALSE(Plays(Sounds().CarBoost()));

  // The landing has to come while the boost still lasts. The check of IsBoosting guards this: if
  // the boost had run out in the air, a missing sound would say nothing about landings.
  RunUntil([&] { return Handling().IsTouchingGround(); });
  Run(.1f);
  EXPECT_TRUE(Handling().IsBoosting());
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
}

TEST_F(AudibleCar, TheEndOfABoostKeepsTheTunnelMix) {
  DriveAt(30);
  Handling().TriggerBoost(FxNitroStrength::Mid);
  Run(.1f);

  // The tunnel mix is chosen during the boost, so ending the boost must not put back the mix from
  // before it.
  AudioManager::TransitionToTunnel();
  Handling().EndBoost();
  Run(.1f);
  EXPECT_EQ(audio->State(), Accelerating);
  EXPECT_EQ(MixerSnapshot(), "gameplayTunnel");
}

TEST_F(AudibleCar, AnAbortedBoostDoesNotRoar) {
  DriveAt(30);
  constexpr float minDuration = .25f;  // s
  // One duration on each side of the limit: after .02 s the sound has to be gone .04 s later,
  // while after .4 s, which is more than .25 s, it plays on.
  for (const float duration : {.02f, .4f}) {
    Handling().TriggerBoost(FxNitroStrength::Mid);
    Run(duration);
    Handling().DisengageBoost();
    Run(.04f);
    EXPECT_EQ(Plays(Sounds().CarBoost()), duration > minDuration) << duration << " s";
  }
}

TEST_F(AudibleCar, ABoostThatContinuesAfterTheRaceSoundsOnce) {
  Begin();
  FinishRace();
  audio->Boost();
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
  // Stopped by hand, because a sound that is still playing couldn't be told from one that the next
  // call starts again.
  Sounds().CarBoost()->Stop(player->vehicle->object);

  for (int frame = 0; frame < 30; ++frame) {
    audio->Boost();  // the AI calls this in each frame of a boost
    EXPECT_FALSE(Plays(Sounds().CarBoost()));
    // Even frames last .15 s and odd ones .02 s. A gap of .15 s between two calls must still count
    // as the same boost, whereas the .4 s below has to count as a pause.
    world::Frames(1, frame % 2 ? .02 : .15);  // alternates between a high and a low frame rate
  }

  Run(.4f);  // pause between two boosts
  audio->Boost();
  EXPECT_TRUE(Plays(Sounds().CarBoost()));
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
