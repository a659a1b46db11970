// Sounds and music that belong to the race, not to a single car.
#include <functional>
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/TrackPiece.h"
#include "tests/audio/AudibleCar.h"
#include "tests/audio/MixerSnapshot.h"

using namespace engine;
using KovraAudio::AudioManager;

using RaceAudio = AudibleCar;

// ---- slow motion

// Two seconds that begin with slow motion and end at normal speed.
static Ref<KovraEngine::ScriptedSequence> MakeSlowMotionSequence() {
  const auto sequence = SceneObject::Create("sequence")->Add<KovraEngine::ScriptedSequence>();
  constexpr float normal = 1, slow = .2f;  // time scales
  sequence->sequenceDuration = 2;          // s
  sequence->timeCurve = Curve::Lines({
      // Share of the duration, and time scale
      {0, normal},
      {.1f, slow},
      {.5f, slow},
      {.7f, normal},
      {1, normal},
  });
  return sequence;
}

TEST_F(RaceAudio, TheSoundOfSlowMotionEndsWhenTimeSpeedsUp) {
  BeginAt(30);
  race->SetScriptedSequence(MakeSlowMotionSequence(), {.forceReset = true});
  Run(.6f);
  EXPECT_EQ(MixerSnapshot(), "SlowMo");
  EXPECT_TRUE(Sounds().UIGameSlowMotionLoop()->IsPlaying());

  Run(.9f);
  EXPECT_TRUE(race->CurrentScriptedSequence()) << "the sequence is over, so this test shows nothing";
  EXPECT_FALSE(AudioManager::isSlowMotion());
  EXPECT_FALSE(Sounds().UIGameSlowMotionLoop()->IsPlaying());
  EXPECT_EQ(MixerSnapshot(), "gameplay");
}

TEST_F(RaceAudio, TheNextSequenceHasTheSoundOfSlowMotionAgain) {
  BeginAt(30);
  race->SetScriptedSequence(MakeSlowMotionSequence(), {.forceReset = true});
  Run(1.5f);  // time has normal speed again, but the sequence isn't over
  EXPECT_FALSE(AudioManager::isSlowMotion());

  race->SetScriptedSequence(MakeSlowMotionSequence(), {.forceReset = true});
  Run(.6f);
  EXPECT_TRUE(AudioManager::isSlowMotion());
}

// ---- events

TEST_F(RaceAudio, RaceEventsHaveTheirOwnSounds) {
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
TEST_F(RaceAudio, TheEndOfAnEndlessRunSoundsLikeTheTimer) {
  rules.isEndless = true;
  rules.raceMode = DRace::eRaceMode::Distance;
  Begin();
  race->OverrideTimeElapsed(100);
  EXPECT_TRUE(LevelGoalCheck::IsLevelFailed());

  race->SetEngineState(ENGINESTATE::lostLevel);
  EXPECT_TRUE(Sounds().UIGameTimerOut()->IsPlaying());
  EXPECT_FALSE(Sounds().UIGameCompleteDefeat()->IsPlaying());
}

// ---- music

TEST_F(RaceAudio, TheMusicIsMoreIntenseWhileTheCarBoosts) {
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
