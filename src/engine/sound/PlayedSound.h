#pragma once
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/core/Scene.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/AudioVoice.h"
#include "engine/sound/EngineVoice.h"
#include "engine/sound/Gearbox.h"
#include "engine/sound/SoundCache.h"

namespace engine {

// Settings of an event on an object. They can be set before it is played, and also apply to later plays.
struct AudioControls {
  float volume = 1;
  std::string switchValue;
  std::map<std::string, float, std::less<>> parameters;
  float Value(std::string_view parameter) const;  // 0 to 1; .5 if it was never set
};

// One play of an event: waits for its recording, plays, pauses and fades out. A recording can have several layers, which are mixed
// by the event's parameters. Music can have an introduction, which repeats until the game gives the cue to go on.
class PlayedSound {
 public:
  // The parts of the host that a sound needs to play.
  struct Context {
    AudioOutput& output;
    const AudioMixer& mixer;
    SoundCache& sounds;
    Vector3 listener;
  };
  PlayedSound(const AudioEvent& event, std::string path, Ref<SceneObject> source, const AudioControls& controls, float pitch)
      : controls(controls), event(event), path(std::move(path)), source(source), pitch(pitch), fade(event.loops ? 0 : 1) {}

  void Advance(const Context& context, float seconds);  // real time
  void Pause() { state = State::Paused; }               // fades out, then waits for Resume
  void Resume();                                        // continues after a pause, or while it is ending
  void End() { state = State::Ending; }                 // fades out for good
  void OnDeviceLost();                                  // a loop restarts on the next device
  bool IsActive() const { return state == State::Playing || state == State::Paused; }
  bool IsOver() const { return state == State::Over; }
  float Age() const { return age; }        // s since it was started, without pauses; of a playlist: since its recording was ready
  bool IsNew() const { return age <= 0; }  // true until the end of the frame in which it was started
  bool HasTakeEnded() const { return state == State::Playing && RemainingTime() <= 0; }  // another take should follow
  bool HasPlaceChanged() const {  // see AudioEvent::dependsOnPlace: another recording should follow
    return event.dependsOnPlace && state == State::Playing && !path.ends_with("@" + controls.switchValue);
  }
  const AudioEvent& Event() const { return event; }
  // The parameter that blends its layers. For sounds of crashes, that is how hard the crash is, from 0 to 1.
  float Strength() const { return controls.Value(event.blendParameter); }
  float DistanceGain(Vector3 listener) const;  // 1 where it has its full volume, less further away
  float Loudness(Vector3 listener) const;      // approximate, to compare sounds of the same event

  // ---- for engine sounds
  bool IsEngineOn() const { return IsActive() && (event.loops || age < event.seconds - crossfadeTime); }  // not about to end
  // True for an engine loop that was stopped: it must still be heard running down. See UpdateFade.
  bool MustRunDown() const { return event.loops && state == State::Ending && !isReplaced; }

  // ---- set by AudioHost
  AudioControls controls;
  float overlapGain = 1;          // less than 1 if others of its event are playing
  int playNumber = 0;             // number of this play, counted over all events
  int latestPlayWhenStopped = 0;  // highest playNumber when this sound was stopped: sounds with a higher one began later

  // ---- for engine sounds, set by AudioHost
  Shared<Gearbox> gearbox;    // shared by all engine sounds of an object; null for other sounds
  bool isDrownedOut = false;  // muted, since another sound of the same engine is playing
  bool isReplaced = false;    // a new sound of the same engine has begun after this one was stopped

 private:
  // A sound is Playing or Paused, then Ending, and at last Over. It is also Playing while it waits for its recording.
  enum class State { Playing, Paused, Ending, Over };
  static constexpr float fadeInTime = .07f;     // s, of loops
  static constexpr float takeFadeTime = 8;      // s in which a take fades out before the next one begins
  static constexpr float crossfadeTime = .12f;  // s in which an engine sound fades out when another replaces it
  static constexpr float runDownTime = 2.4f;    // s in which a stopped engine fades out
  bool IsSourceDestroyed() const { return !source.Id().IsAlive(); }
  void Begin(const Context& context);
  void UpdateFade(float seconds);
  void PauseVoices();
  void UpdateVoices(const Context& context, float seconds);
  float ComputeGain(const Context& context) const;
  float ComputePitch(const AudioMixer& mixer) const;
  AudioVoice::Settings ComputeSettings(const Context& context);
  float RemainingTime() const;  // s until the recording has been repeated as often as the event demands; Infinity: no playlist
  // The layers for one value of the event's switch, such as a road surface.
  std::span<const Recording> LayersOfSwitch(const std::string& switchValue) const;
  float LayerGain(size_t layer) const;
  void UpdateLayers(const Context& context, AudioVoice::Settings settings);
  // Lets music go on from its introduction: see Cue.
  void UpdateCue(const Context& context, AudioVoice::Settings settings, float seconds);
  void UpdateEngine(const Context& context, float seconds);
  void UpdateGearbox(float seconds);

  // ---- what is played
  const AudioEvent& event;
  const std::string path;         // of the recording
  const Ref<SceneObject> source;  // object that makes the sound; null: it is heard at the listener
  const bool isPositional = bool(source);
  Vector3 lastPosition{0};  // last known position of the source
  const float pitch;        // factor, slightly different each time

  // ---- playing
  State state = State::Playing;
  float age = 0;                                    // s; see Age
  const LoadedSound* sound = nullptr;               // null until it begins
  std::vector<std::unique_ptr<AudioVoice>> voices;  // one for each layer of the sound; null for inaudible layers
  std::vector<float> layerGains;
  // Factors of the sound's volume; see ComputeGain.
  float fade;          // less than 1 while it fades in or out
  float presence = 1;  // 0 while isDrownedOut

  // ---- music with an introduction; see UpdateCue
  bool isInIntroduction = false;              // repeats the part before the cue
  float timeSinceCue = 0;                     // s since isInIntroduction changed
  std::unique_ptr<AudioVoice> previousVoice;  // the part before the cue, while it fades out

  // ---- engines
  std::unique_ptr<EngineVoice> engineVoice;
  float longestFrame = 0;  // duration of the longest recent frame, in s
};
using PlayedSounds = std::vector<std::unique_ptr<PlayedSound>>;  // sorted by age; the latest play is the last element

}  // namespace engine
