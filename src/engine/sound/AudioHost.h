#pragma once
#include <deque>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Random.h"
#include "engine/sound/PlayedSound.h"

namespace engine {

// A clock for AudioHost: real seconds since the start.
class SoundClock {
 public:
  virtual double Get() = 0;

 protected:
  ~SoundClock() = default;
};

// The game looks up groups and recordings by the names of their objects: see AudioHost::FindPart. These components mark them.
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

  // A play is one start of an event. Without an object, Play is heard right at the listener; all other calls then affect every play
  // of the event.
  void Play(const std::string& event, Ref<SceneObject> source = nullptr);  // a loop that is playing or paused continues
  void Stop(const std::string& event, Ref<SceneObject> source = nullptr);
  void Pause(const std::string& event, Ref<SceneObject> source = nullptr);
  void Resume(const std::string& event, Ref<SceneObject> source = nullptr);
  // Settings for current and later plays of an event.
  void SetVolume(const std::string& event, float volume, Ref<SceneObject> source = nullptr);  // 0 to 1
  void SetSwitch(const std::string& event, const std::string& value, Ref<SceneObject> source = nullptr);
  void SetParameter(const std::string& event, const std::string& parameter, float value, Ref<SceneObject> source = nullptr);
  void SetGlobalParameter(const std::string& parameter, float value);                 // sets a parameter for all events that use it
  bool IsActive(const std::string& event, Ref<SceneObject> source = nullptr);         // playing or paused
  AudioControls ControlsOf(const std::string& event, Ref<SceneObject> source) const;  // the last settings

  // A bank contains the recordings for the events with `fromBank`: the engine sounds of a car. Loading one unloads the previous
  // one.
  void LoadBank(const std::string& bank, const std::string& group);  // loads it below the AudioGroup with that name
  void UnloadBank(const std::string& name);                          // name: "GROUP_BANK"; no-op if it isn't loaded
  template <class T> Ref<T> FindPart(const std::string& name) {
    for (Ref<T> component : object->All<T>(Scope::Descendants, Inactive::Include))
      if (component->object->name == name) return component;
    return nullptr;
  }

  // Replaces the clock of all sounds, for example by one that stops while the game is paused. null: real time again
  void SetCustomTimer(SoundClock* newTimer) { timer = newTimer; }
  int SoundCount() const;  // number of plays that haven't ended

  void Declare(Declaration& d) override;
  void AtCreation() override;
  void AfterFrame() override;
  void AtDisable() override;
  void AtDestruction() override;

 private:
  // Each event has a channel, which has an emitter for each object; an emitter has the plays on this object.
  struct Emitter {  // an event on one object, or on none
    AudioControls controls;
    PlayedSounds plays;
  };
  struct Channel {  // an event, wherever it plays
    const AudioEvent* event = nullptr;
    AudioControls defaults;  // settings for new emitters
    std::unordered_map<Ref<SceneObject>, Emitter> emitters;
    int nextTake = 0;  // see AudioEvent::takes

    Emitter& FindOrAddEmitter(const Ref<SceneObject>& source) {
      return emitters.try_emplace(source, Emitter{defaults, {}}).first->second;
    }
    void Clear();  // forgets plays and settings
  };

  // ---- events: AudioHostEvents.cpp
  Channel* FindOrAddChannel(const std::string& event, const Ref<SceneObject>& source);  // null if the call has to be ignored
  template <class F> void ForEachEmitter(const std::string& event, Ref<SceneObject> source, F callback);
  template <class F> void ChangeControls(const std::string& event, Ref<SceneObject> source, F change);
  void StartPlay(Channel& channel, Emitter& emitter, Ref<SceneObject> source);

  // ---- recordings: AudioHostRecordings.cpp
  void ShuffleTakes();
  std::string ChooseRecording(Channel& channel, const AudioControls& controls);  // its path; "" if its bank isn't loaded
  void KeepOnlyNeededSongs(const Channel& channel, int currentTake);
  void QueuePreloads();
  void Preload();  // creates the next recording of the queue
  void UnloadCurrentBank();

  // ---- sounds that play at the same time: AudioHostLimits.cpp
  template <class F> void ForEachPlay(F callback) const {
    for (auto& [name, channel] : channels)
      for (auto& [source, emitter] : channel.emitters)
        for (auto& play : emitter.plays) callback(*play);
  }
  void MakeRoomFor(PlayedSounds& plays);  // ends a sound if there are too many, on this emitter or in total
  // Makes sounds softer that play at the same time as others of their event: four missiles aren't four times as loud as one.
  void AttenuateOverlapping(Channel& channel);
  Shared<Gearbox> FindOrMakeGearbox(Ref<SceneObject> car);  // its revolutions count for all engine sounds of the car
  void SelectEngineSounds();                                // silences all sounds of a car's engine but the latest

  // ---- each frame: AudioHost.cpp
  void CloseDevice();
  void UpdateDevice();
  void UpdateListener();
  void AdvanceChannel(Channel& channel, float seconds);
  void ContinueLoop(Channel& channel, Emitter& emitter, Ref<SceneObject> source);

  std::unique_ptr<AudioOutput> output;
  std::unique_ptr<AudioMixer> mixer;
  SoundCache sounds;
  std::unordered_map<std::string, Channel> channels;  // channels by the names of their events
  std::string bank;                                   // name of the loaded bank; "" if there is none
  Ref<AudioGroup> bankGroup;                          // the objects of the loaded bank
  std::deque<std::string> preloadQueue;               // paths of recordings; the first one is created next
  // the sounds' own generator, so that they don't affect the game's random numbers
  RandomGenerator random;
  int latestPlayNumber = 0;  // PlayedSound::playNumber of the latest play
  Vector3 listenerPosition{0};
  SoundClock* timer = nullptr;
  double lastTime = 0;  // s, of the timer
};

}  // namespace engine
