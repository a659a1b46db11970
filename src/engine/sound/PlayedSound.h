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
  float Value(std::string_view parameter, float fallback = .5f) const;  // 0 to 1; `fallback` if the parameter was never set
};

// One play of an event: waits for its recording, plays, pauses and fades out. AudioHost creates it, and calls Advance each frame.
class PlayedSound {
 public:
  // The parts of the host that a sound needs to play.
  struct Context {
    AudioOutput& output;
    const AudioMixer& mixer;
    SoundCache& sounds;
    Vector3 listener;
  };
  // path: of the recording; source: the object that makes the sound, or null if it is heard at the listener; pitch: a factor
  PlayedSound(const AudioEvent& event, std::string path, Ref<SceneObject> source, const AudioControls& controls, float pitch)
      : controls(controls), event(event), path(std::move(path)), source(source), pitch(pitch) {}

  const AudioEvent& Event() const { return event; }
  AudioControls controls;
  int playNumber = 0;  // set by AudioHost: number of this play, counted over all events

  // ---- playing
  void Advance(const Context& context, float seconds);  // real time
  void Pause() { state = State::Paused; }               // fades out, then waits for Resume
  void Resume();                                        // continues after a pause, or while it is ending
  void End() { state = State::Ending; }                 // fades out for good
  void OnDeviceLost();                                  // a loop restarts on the next device
  bool IsActive() const { return state == State::Playing || state == State::Paused; }
  bool IsOver() const { return state == State::Over; }
  float Age() const { return age; }        // s since it was started, without pauses; of a playlist: since its recording was ready
  bool IsNew() const { return age <= 0; }  // true until the end of the frame in which it was started
  // True if another recording should follow: the next take of a playlist, or that of another place. See AudioEvent.
  bool HasTakeEnded() const { return state == State::Playing && RemainingTime() <= 0; }
  bool HasPlaceChanged() const { return state == State::Playing && event.dependsOnPlace && controls.switchValue != place; }

  // ---- loudness
  // The parameter that blends its layers. For sounds of crashes, that is how hard the crash is, from 0 to 1.
  float Strength() const { return controls.Value(event.blendParameter); }
  float DistanceGain(Vector3 listener) const;  // 1 where it has its full volume, less further away
  float Loudness(Vector3 listener) const;      // approximate, to compare sounds of the same event
  float overlapGain = 1;                       // set by AttenuateOverlapping: less than 1 if other sounds of the event are playing

  // ---- engine sounds. A car's engine can have several at once, of which only one is heard: see SelectEngineSounds.
  Shared<Gearbox> gearbox;        // shared by the sounds of one engine; null for other sounds
  bool IsEngineOn() const;        // the engine is running, and the sound isn't about to end
  bool MustRunDown() const;       // a stopped engine that must still be heard running down
  int latestPlayWhenStopped = 0;  // set by AudioHost: playNumber of the latest sound when this sound was stopped
  bool isDrownedOut = false;      // set by SelectEngineSounds: another sound of the same engine is heard
  bool isReplaced = false;        // set by SelectEngineSounds: another sound has taken the place of this one, which was stopped

 private:
  // A sound is Playing or Paused, then Ending, and at last Over. It is also Playing while it waits for its recording.
  enum class State { Playing, Paused, Ending, Over };
  static constexpr float shortFadeTime = .07f;  // s; just long enough to prevent a click
  static constexpr float crossfadeTime = .12f;  // s in which an engine sound fades out when another engine sound is heard instead

  bool IsSourceDestroyed() const { return !source.Id().IsAlive(); }
  Vector3 Position() const;     // of the source
  float RemainingTime() const;  // s until a take has been repeated as often as its playlist demands; Infinity: no playlist

  // ---- each frame: PlayedSound.cpp
  void Begin(const Context& context);
  void UpdateFade(float seconds);
  float FadeOutTime() const;
  void PauseVoices();
  void UpdateVoices(const Context& context, float seconds);

  // ---- the result of all controls: PlayedSoundSettings.cpp
  AudioVoice::Settings ComputeSettings(const Context& context) const;
  float ComputeGain(const Context& context) const;
  float ComputePitch(const AudioMixer& mixer) const;

  // ---- three ways to play recordings: PlayedSoundVoices.cpp
  void UpdateLayers(const Context& context);
  float LayerGain(const Recording& layer) const;
  std::span<const Recording> LayersOfSwitch(const std::string& switchValue) const;
  void UpdateMusic(const Context& context, float seconds);
  void UpdateEngine(const Context& context, float seconds);
  void UpdateGearbox(float seconds);

  // ---- what is played
  const AudioEvent& event;
  const std::string path;
  const std::string place = controls.switchValue;  // only for events that depend on the place
  const Ref<SceneObject> source;
  const bool isPositional = bool(source);
  Vector3 lastPosition{0};  // of the source, which may be destroyed
  const float pitch;

  // ---- progress
  State state = State::Playing;
  float age = 0;       // s; see Age
  float fade = 0;      // factor of the volume: less than 1 while it fades in or out
  float presence = 1;  // factor of the volume: 0 while isDrownedOut

  // ---- voices
  const LoadedSound* sound = nullptr;               // null until it begins
  std::vector<std::unique_ptr<AudioVoice>> voices;  // one per layer, null until the layer is audible; engine sounds have one
  std::vector<float> layerGains;                    // for each voice

  // ---- music with an introduction
  const AudioClip* musicPart = nullptr;       // what voices[0] plays: the introduction or the whole piece
  std::unique_ptr<AudioVoice> previousVoice;  // the previous part, while it fades out
  float timeSinceCue = 0;                     // s since musicPart changed

  // ---- engines
  std::unique_ptr<EngineVoice> engineVoice;
  float longestFrame = 0;  // duration of the longest recent frame, in s
};
using PlayedSounds = std::vector<std::unique_ptr<PlayedSound>>;  // sorted by age; the latest play is the last element

}  // namespace engine
