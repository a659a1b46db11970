#pragma once
#include <map>
#include <memory>
#include "engine/core/Scene.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/EngineVoice.h"
#include "engine/sound/SoundBank.h"

namespace engine {

// How an event was set on an object. It can be set before it is played, and holds for the next time.
struct AudioControls {
  float volume = 1;
  std::string surface;
  std::map<std::string, float, std::less<>> parameters;
  float Value(std::string_view parameter) const;  // 0 to 1; what was never set is in the middle
};

// One play of an event: it waits for its recordings, sounds, is paused, and fades out.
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
  void Vanish() { isEnding = hasVanished = true; }        // its object is gone: it goes at once, from where it was
  void LeaveDevice();                                     // which is gone; a loop begins anew on the next
  bool IsActive() const { return !isEnding && !isOver; }  // sounding, waiting or paused
  bool IsOver() const { return isOver; }
  bool IsPlayedOut() const { return IsActive() && !isPaused && Left() <= 0; }  // another take is to follow
  float Age() const { return age; }                                            // s
  bool HasMoved() const { return event.isLocal && IsActive() && !isPaused && !path.ends_with("@" + controls.surface); }
  bool WillFollow() const { return event.loops && isEnding && !isReplaced; }
  bool IsRunning() const { return IsActive() && (event.loops || age < event.seconds - GiveWay); }  // an engine
  const AudioEvent& Event() const { return event; }
  float Strength() const { return controls.Value(event.blend); }  // of a blow, 0 to 1
  float Nearness(Vector3 ears) const;                             // 1 where it is as loud as it gets, less farther away
  float Loudness(Vector3 ears) const;                             // about, beside others of its event

  AudioControls controls;
  float share = 1;             // of its volume, where others of its kind sound too
  int order = 0, endedAt = 0;  // in which they were played; that of the last one when it was told to end
  Shared<Gearbox> gears;       // of an engine: all that it says on one object has them in common
  bool isDrownedOut = false;   // by what the same engine says now
  bool isReplaced = false;     // by what it began to say after this had ended

 private:
  static constexpr float FadeIn = .07f;                   // s, of loops
  static constexpr float FadeAway = 8;                    // s, of a take that another follows
  static constexpr float GiveWay = .12f, RunDown = 2.4f;  // s: of an engine whose next sound has begun; of one that has none
  void Begin(const Stage& stage);
  AudioVoice::Hearing Hear(const Stage& stage);
  float Left() const;  // s, of its rounds
  float ShareOf(size_t layer) const;
  void HearLayers(const Stage& stage, AudioVoice::Hearing heard);
  void FollowCue(const Stage& stage, AudioVoice::Hearing heard, float seconds);
  void TurnEngine(const Stage& stage, float seconds);

  const AudioEvent& event;
  const std::string path;
  const Ref<SceneObject> on;
  const float pitch;                                // no two are quite the same
  const LoadedSound* sound = nullptr;               // once it has begun
  std::vector<std::unique_ptr<AudioVoice>> voices;  // for the layers that are to be heard
  std::vector<float> shares;                        // how much of each
  std::unique_ptr<AudioVoice> before;               // the cue; it fades
  bool isWaiting = false;                           // for the cue
  float sinceChange = 0;                            // s, of that
  std::unique_ptr<EngineVoice> motor;
  float slowest = 0;                  // s that a frame has taken of late
  float fade, age = 0, presence = 1;  // presence: 0 when it is drowned out
  bool isPaused = false, isEnding = false, hasVanished = false, isOver = false;
  const bool isPlaced = bool(on);
  Vector3 place{0};  // where it was heard last
};

}  // namespace engine
