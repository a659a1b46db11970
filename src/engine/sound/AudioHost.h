#pragma once
#include <deque>
#include <memory>
#include <string>
#include "engine/core/Maths.h"
#include "engine/core/Random.h"
#include "engine/sound/AudioChannel.h"

namespace engine {

// A clock for AudioHost: real seconds since the start.
class SoundClock {
 public:
  virtual double Get() = 0;

 protected:
  ~SoundClock() = default;
};

// These components mark objects below the AudioHost that the game looks up by name: see AudioHost::FindPart.
class AudioGroup : public Component {
 public:
  AudioMixer* mixer = nullptr;  // mixer for the sounds of this group
};
class AudioContainer : public Component {  // the recordings of one event of a bank
 public:
  float length = 0;  // s
};

// Plays all sounds: events by their names, each on a scene object or on none. It exists even if nothing can be heard. While its
// object is inactive, it is silent, forgets what was playing and ignores all calls.
class AudioHost : public Component {
 public:
  Row<const AudioDesign> design;  // set by its template

  static Ref<AudioHost> Find();  // null if there is none

  // ---- events. source: the object that makes the sound; null: the sound is heard right at the listener
  void Play(const std::string& eventName, Ref<SceneObject> source = nullptr);  // a loop that is playing or paused continues

  // For the following functions, null stands for all objects.
  void Stop(const std::string& eventName, Ref<SceneObject> source = nullptr);
  void Pause(const std::string& eventName, Ref<SceneObject> source = nullptr);
  void Resume(const std::string& eventName, Ref<SceneObject> source = nullptr);
  bool IsActive(const std::string& eventName, Ref<SceneObject> source = nullptr);  // playing or paused

  // ---- settings of an event. They apply to its latest sound and to later ones.
  void SetVolume(const std::string& eventName, float volume, Ref<SceneObject> source = nullptr);  // 0 to 1
  void SetSwitch(const std::string& eventName, const std::string& value, Ref<SceneObject> source = nullptr);
  void SetParameter(const std::string& eventName, const std::string& parameter, float value, Ref<SceneObject> source = nullptr);
  void SetGlobalParameter(const std::string& parameter, float value);  // sets a parameter for all events that use it
  AudioControls ControlsOf(const std::string& eventName, Ref<SceneObject> source) const;  // the last settings

  // ---- banks. A bank contains the recordings of a car's engine, for the events with `fromBank`.
  void LoadBank(const std::string& bank, const std::string& group);  // loads it below this AudioGroup; unloads the previous bank
  void UnloadBank(const std::string& name);                          // name: "GROUP_BANK"; no-op if it isn't loaded

  // Returns the AudioGroup or AudioContainer whose object has this name; null if there is none.
  template <class T> Ref<T> FindPart(const std::string& name) {
    for (Ref<T> component : object->All<T>(Scope::Descendants, Inactive::Include))
      if (component->object->name == name) return component;
    return nullptr;
  }
  // Replaces the clock of all sounds, for example by one that stops while the game is paused. It must exist as long as the host.
  // null: real time again
  void SetCustomTimer(SoundClock* newTimer) { timer = newTimer; }
  int SoundCount() const;  // number of sounds that haven't ended

  void Declare(Declaration& d) override;
  void AtCreation() override;
  void AfterFrame() override;
  void AtDisable() override;
  void AtDestruction() override;

 private:
  // ---- each frame: AudioHost.cpp
  void ForgetSounds();
  void CloseDevice();
  void UpdateDevice();
  void UpdateOutput();
  float TakeElapsedTime();
  void AdvanceChannel(AudioChannel& channel, float seconds);
  void ContinueLoop(AudioChannel& channel, AudioEmitter& emitter, Ref<SceneObject> source);

  // ---- events: AudioHostEvents.cpp
  AudioChannel* FindOrAddChannel(
      const std::string& eventName, const Ref<SceneObject>& source);  // null if the call has to be ignored
  template <class F> void ForEachEmitter(const std::string& eventName, Ref<SceneObject> source, F callback);
  template <class F> void ChangeControls(const std::string& eventName, Ref<SceneObject> source, F change);
  void StartPlay(AudioChannel& channel, AudioEmitter& emitter, Ref<SceneObject> source);

  // ---- recordings: AudioHostRecordings.cpp
  void ShuffleTakes();
  std::string ChooseRecording(AudioChannel& channel, const AudioControls& controls);  // its path; "" if its bank isn't loaded
  void KeepOnlyNeededSongs(const AudioChannel& channel, int currentTake);
  void QueuePreloads();
  void Preload();
  void UnloadCurrentBank();

  std::unique_ptr<AudioOutput> output;
  std::unique_ptr<AudioMixer> mixer;
  Vector3 listenerPosition{0};
  SoundClock* timer = nullptr;  // null: real time
  double lastTime = 0;          // s, of the timer

  SoundCache sounds;                     // destroyed after `channels`, which use it
  std::deque<std::string> preloadQueue;  // paths of recordings; the first one is created next
  std::string bank;                      // name of the loaded bank; "" if there is none
  Ref<AudioGroup> bankGroup;             // the objects of the loaded bank

  AudioChannels channels;
  int latestPlayNumber = 0;  // PlayedSound::playNumber of the latest sound
  RandomGenerator random;    // a separate generator, so that sounds don't affect the game's random numbers
};

}  // namespace engine
