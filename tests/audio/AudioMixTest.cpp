// The snapshots of the mixer in the phases of a race.
#include <functional>
#include "engine/sound/AudioHost.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/audio/AudioInARace.h"
#include "tests/audio/MixerSnapshot.h"
using namespace KovraAudio;
using enum AudioManager::AudioSnapshot;

// Values of isTakedown, the argument of TransitionToSlowMotion and TransitionFromSlowMotion.
static constexpr bool ofTakedown = true;
static constexpr bool ofBoost = false;

// Tells whether the loop itself plays, whereas AudioManager::isSlowMotion tells the state of the
// manager.
static bool IsSlowMotionHeard() { return Data_Audio::sounds().UIGameSlowMotionLoop()->IsPlaying(); }

// The pause begins in air time and not in gameplay, because a pause that simply returned to
// gameplay would otherwise pass.
TEST_F(AudioInARace, APauseReturnsToTheMixBeforeIt) {
  AudioManager::TransitionToSnapshot(Airtime);
  AudioManager::PauseGame();
  EXPECT_EQ(MixerSnapshot(), "paused");
  AudioManager::UnpauseGame();
  EXPECT_EQ(MixerSnapshot(), "air time");
}

// The fixture has gone through the intro and the start of the race, so the mixes so far are
// PreRace, gameplay and air time. Two steps back reach PreRace; the third has nowhere further to
// go and stays there.
TEST_F(AudioInARace, TheMixGoesBackToTheIntroOfTheRaceAtMost) {
  AudioManager::TransitionToSnapshot(Airtime);
  for (const char* previous : {"gameplay", "PreRace", "PreRace"}) {
    AudioManager::TransitionToPreviousSnapshot();
    EXPECT_EQ(MixerSnapshot(), previous);
  }
}

// ---- tunnels

TEST_F(AudioInARace, TunnelsChangeTheMix) {
  const struct {
    AudioManager::AudioSnapshot snapshot;
    const char* outside;
    const char* inside;
  } cases[] = {
      {Gameplay, "gameplay", "gameplayTunnel"},
      {Airtime, "air time", "air time Tunnel"},
  };
  // Each round leaves the tunnel again, so the next snapshot is set outside, as its first column
  // requires.
  for (const auto& [snapshot, outside, inside] : cases) {
    AudioManager::TransitionToSnapshot(snapshot);
    AudioManager::TransitionToTunnel();
    EXPECT_EQ(MixerSnapshot(), inside);
    AudioManager::TransitionFromTunnel();
    EXPECT_EQ(MixerSnapshot(), outside);
  }
}

// The tunnel is entered while the pause is in force, and its mix must not replace that of the
// pause.
TEST_F(AudioInARace, ATunnelDoesNotEndAPause) {
  AudioManager::TransitionToSnapshot(Paused);
  AudioManager::TransitionToTunnel();
  EXPECT_EQ(MixerSnapshot(), "paused");
}

// ---- slow motion

TEST_F(AudioInARace, SlowMotionHasASoundOfItsOwn) {
  for (const bool isTakedown : {ofBoost, ofTakedown}) {
    AudioManager::TransitionToSlowMotion(isTakedown);
    EXPECT_TRUE(AudioManager::isSlowMotion());
    EXPECT_TRUE(IsSlowMotionHeard());
    AudioManager::TransitionFromSlowMotion(isTakedown);
    EXPECT_FALSE(IsSlowMotionHeard());
  }
}

TEST_F(AudioInARace, SlowMotionSoftensWarnings) {
  // Reads the volume that applies to the warning at the moment of the call; the warning doesn't
  // have to be played for this.
  const auto warningVolume = [] { return engine::AudioHost::Find()->ControlsOf("chopper/missileLocked", nullptr).volume; };
  for (const bool isTakedown : {ofBoost, ofTakedown}) {
    AudioManager::TransitionToSlowMotion(isTakedown);
    EXPECT_LT(warningVolume(), .5f) << "warnings drown out everything else";
    AudioManager::TransitionFromSlowMotion(isTakedown);
    // The comparison is exact, so the softening has to be undone completely.
    EXPECT_EQ(warningVolume(), 1);
  }
}

TEST_F(AudioInARace, SlowMotionKeepsItsMixInPausesAndJumps) {
  // Only the first pair spells out its type; the list takes the type of its elements from it.
  for (const auto& [isTakedown, mix] : {std::pair(ofBoost, "SlowMo"), {ofTakedown, "TakedownSloMo"}}) {
    // The jump at the end of a round can outlast slow motion, so each round starts anew from
    // gameplay.
    AudioManager::StartRace();
    AudioManager::TransitionToSlowMotion(isTakedown);
    AudioManager::PauseGame();
    AudioManager::UnpauseGame();
    EXPECT_EQ(MixerSnapshot(), mix);
    AudioManager::TransitionToSnapshot(Airtime);
    EXPECT_EQ(MixerSnapshot(), mix);
    AudioManager::TransitionFromSlowMotion(isTakedown);
  }
}

TEST_F(AudioInARace, AJumpDuringSlowMotionIsHeardAfterItUnlessItShowsATakedown) {
  // After a boost the jump is kept and becomes audible; after a takedown it is dropped and
  // gameplay returns. StartRace is needed in each round: the first ends in air time, which would
  // otherwise be the mix from which the takedown begins.
  for (const auto& [isTakedown, mixAfterwards] : {std::pair(ofBoost, "air time"), {ofTakedown, "gameplay"}}) {
    AudioManager::StartRace();
    AudioManager::TransitionToSlowMotion(isTakedown);
    AudioManager::TransitionToSnapshot(Airtime);
    AudioManager::TransitionFromSlowMotion(isTakedown);
    EXPECT_EQ(MixerSnapshot(), mixAfterwards);
  }
}

// The car enters and leaves the tunnel while slow motion holds the mix, so either change shows
// only when slow motion ends. The second half relies on the first, which leaves the race inside
// the tunnel.
TEST_F(AudioInARace, ATunnelThatBeginsOrEndsDuringSlowMotionIsHeardAfterIt) {
  AudioManager::TransitionToSlowMotion(ofTakedown);
  AudioManager::TransitionToTunnel();
  AudioManager::TransitionFromSlowMotion(ofTakedown);
  EXPECT_EQ(MixerSnapshot(), "gameplayTunnel");

  AudioManager::TransitionToSlowMotion(ofTakedown);
  AudioManager::TransitionFromTunnel();
  AudioManager::TransitionFromSlowMotion(ofTakedown);
  EXPECT_EQ(MixerSnapshot(), "gameplay");
}

// The crash comes first, and the request for slow motion is then refused as a whole: neither the
// mix nor the state changes.
TEST_F(AudioInARace, ACrashHasPriorityOverSlowMotion) {
  AudioManager::TransitionToSnapshot(Crash);
  AudioManager::TransitionToSlowMotion(ofBoost);
  EXPECT_EQ(MixerSnapshot(), "terminal crash");
  EXPECT_FALSE(AudioManager::isSlowMotion());
}

TEST_F(AudioInARace, LeavingFromThePauseMenuEndsTheSoundOfSlowMotion) {
  const auto restart = [] { AudioManager::StartRaceIntro(engineSound); };
  // A lambda and a function pointer have different types, so both are wrapped in std::function to
  // share a list. UnloadRace has to come last, because the check after the loop expects the mix of
  // the menus.
  for (const std::function<void()>& leave : {std::function<void()>(restart), std::function<void()>(&AudioManager::UnloadRace)}) {
    AudioManager::StartRace();
    AudioManager::TransitionToSlowMotion(ofTakedown);
    AudioManager::PauseGame();
    leave();
    EXPECT_FALSE(AudioManager::isSlowMotion());
    EXPECT_FALSE(IsSlowMotionHeard());
  }
  EXPECT_EQ(MixerSnapshot(), "default") << "the menus would be as quiet as the pause";
}
