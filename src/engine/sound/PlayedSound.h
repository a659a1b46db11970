#pragma once
#include <map>
#include <memory>
#include "engine/core/Scene.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/EngineVoice.h"
#include "engine/sound/SoundBank.h"

namespace engine {

// Settings of an event on an object. They can be set before it is played, and also apply to later plays.
struct AudioControls {
  float volume = 1;
  std::string surface;
  std::map<std::string, float, std::less<>> parameters;
  float Value(std::string_view parameter) const;  // 0 to 1; .5 if it was never set
};

// One play of an event: waits for its recordings, plays, pauses and fades out.
class PlayedSound {
 public:
  struct Stage {
    AudioOutput& output;
    const AudioMixer& mixer;
    SoundBank& bank;
    Vector3 ears;
  };
  PlayedSound(const AudioEvent& event, std::string path, Ref<SceneObject> on, const AudioControls& controls, float pitch)
      : controls(controls), event(event), path(std::move(path)), on(on), pitch(pitch), fade(event.loops ? 0 : 1) {}

  void Advance(const Stage& stage, float seconds);  // real time
  void Pause() { isPaused = true; }
  void Resume();
  void End() { isEnding = true; }
  void Vanish() { isEnding = hasVanished = true; }        // its object was destroyed: fades out quickly at the last position
  void LeaveDevice();                                     // the device was lost; a loop restarts on the next one
  bool IsActive() const { return !isEnding && !isOver; }  // playing, waiting or paused
  bool IsOver() const { return isOver; }
  bool IsPlayedOut() const { return IsActive() && !isPaused && Left() <= 0; }  // another take should follow
  float Age() const { return age; }                                            // s
  bool HasMoved() const { return event.isLocal && IsActive() && !isPaused && !path.ends_with("@" + controls.surface); }
  bool WillFollow() const { return event.loops && isEnding && !isReplaced; }
  bool IsRunning() const { return IsActive() && (event.loops || age < event.seconds - GiveWay); }  // of an engine
  const AudioEvent& Event() const { return event; }
  float Strength() const { return controls.Value(event.blend); }  // of a crash, 0 to 1
  float Nearness(Vector3 ears) const;                             // 1 where it has its full volume, less at a distance
  float Loudness(Vector3 ears) const;                             // approximate, to compare sounds of the same event

  AudioControls controls;
  float share = 1;             // volume factor if others of its event are playing
  int order = 0, endedAt = 0;  // order: number of this play; endedAt: number of the latest one when this was stopped
  Shared<Gearbox> gears;       // shared by all engine sounds of an object
  bool isDrownedOut = false;   // by the current sound of the same engine
  bool isReplaced = false;     // by a sound of the same engine that began after this was stopped

 private:
  static constexpr float FadeIn = .07f;                   // s, of loops
  static constexpr float FadeAway = 8;                    // s, of a take before the next one
  static constexpr float GiveWay = .12f, RunDown = 2.4f;  // s; engine sounds with a successor, and without one
  void Begin(const Stage& stage);
  AudioVoice::Hearing Hear(const Stage& stage);
  float Left() const;  // s until its repetitions are over
  float ShareOf(size_t layer) const;
  void HearLayers(const Stage& stage, AudioVoice::Hearing heard);
  void FollowCue(const Stage& stage, AudioVoice::Hearing heard, float seconds);
  void TurnEngine(const Stage& stage, float seconds);

  const AudioEvent& event;
  const std::string path;
  const Ref<SceneObject> on;
  const float pitch;                                // slightly different each time
  const LoadedSound* sound = nullptr;               // null until it begins
  std::vector<std::unique_ptr<AudioVoice>> voices;  // of the audible layers
  std::vector<float> shares;                        // volume of each layer
  std::unique_ptr<AudioVoice> before;               // voice from before the cue, which fades out
  bool isWaiting = false;                           // before the cue
  float sinceChange = 0;                            // s since `isWaiting` changed
  std::unique_ptr<EngineVoice> motor;
  float slowest = 0;                  // s; length of the longest recent frame
  float fade, age = 0, presence = 1;  // presence: 0 while isDrownedOut
  bool isPaused = false, isEnding = false, hasVanished = false, isOver = false;
  const bool isPlaced = bool(on);
  Vector3 place{0};  // last position
};

}  // namespace engine
