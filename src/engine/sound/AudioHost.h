#pragma once
#include <unordered_map>
#include "engine/core/Maths.h"
#include "engine/core/Random.h"
#include "engine/sound/PlayedSound.h"

namespace engine {

// What the host's clock goes by: real seconds since the start.
class ICustomTimer {
 public:
  virtual double Get() = 0;

 protected:
  ~ICustomTimer() = default;
};

// Parts of the host that others look up by the names of their objects.
class AudioGroup : public Component {
 public:
  AudioMixer* mixer = nullptr;  // that it is heard through
};
class AudioContainer : public Component {  // the recordings of one event of a bank
 public:
  float length = 0;  // s
};

// The one place where sounds are played: by the names of events, each on a scene object or on none. It stands in the world
// also when nothing can be heard. Switched off, its object is silent, has forgotten what played, and ignores what is posted.
// Four missiles at once aren't four times as loud as one, and neither are four warnings: what joins others of its kind is softer.
// Without an object, a play is heard right at the listener; anything else then goes to every play of the event.
class AudioHost : public Component {
 public:
  Row<const AudioDesign> design;  // set on its template

  static Ref<AudioHost> Find();  // none: nobody has made it

  void Play(const std::string& event, Ref<SceneObject> on = nullptr);  // a loop that sounds goes on; a paused one too
  void Stop(const std::string& event, Ref<SceneObject> on = nullptr);
  void Pause(const std::string& event, Ref<SceneObject> on = nullptr);
  void Resume(const std::string& event, Ref<SceneObject> on = nullptr);
  // These hold for what sounds now, and for the plays to come.
  void SetVolume(const std::string& event, float volume, Ref<SceneObject> on = nullptr);  // 0 to 1
  void SetSwitch(const std::string& event, const std::string& value, Ref<SceneObject> on = nullptr);
  void SetParameter(const std::string& event, const std::string& parameter, float value, Ref<SceneObject> on = nullptr);
  void SetGlobalParameter(const std::string& parameter, float value);             // of every event that listens to it
  bool IsActive(const std::string& event, Ref<SceneObject> on = nullptr);         // sounding or paused
  AudioControls ControlsOf(const std::string& event, Ref<SceneObject> on) const;  // as they were set last

  // A bank holds the recordings of those events that come from one. There is one at a time.
  void LoadBank(const std::string& bank, const std::string& group);  // known from then on as the group's name, "_", its own
  void UnloadBank(const std::string& name);                          // by that; nothing when there is no such one
  template <class T> Ref<T> FindPart(const std::string& name) {
    for (Ref<T> part : object->All<T>(Reach::Below, true))
      if (part->object->name == name) return part;
    return nullptr;
  }

  void SetCustomTimer(ICustomTimer* to) { timer = to; }
  int SoundCount() const;  // plays that are not over

  void Declare(Declaration& d) override;
  void AtCreation() override;
  void AfterFrame() override;
  void AtDisable() override;
  void AtDestruction() override;

 private:
  static constexpr int MostPlays = 40, MostOfOne = 4;      // MostOfOne: of one event on one object
  static constexpr float RepeatTime = .2f, SalvoTime = 1;  // s
  static constexpr float TickTime = .055f;                 // s: two clicks at once are one, and stars that are counted don't buzz
  using Plays = std::vector<std::unique_ptr<PlayedSound>>;
  struct Emitter {  // an event on an object
    AudioControls controls;
    Plays plays;
  };
  struct Channel {
    const AudioEvent* event = nullptr;
    std::unordered_map<Ref<SceneObject>, Emitter> emitters;  // the one on no object holds what is new for others
    int take = 0;
    int Count() const;  // plays that sound
  };
  Channel* ChannelOf(const std::string& event);  // none: unknown, or nothing is to be heard
  template <class F> void Each(const std::string& event, Ref<SceneObject> on, F call);
  template <class F> void Set(const std::string& event, Ref<SceneObject> on, F change);
  template <class F> void EachPlay(F call);
  void Begin(Channel& channel, Emitter& emitter, Ref<SceneObject> on);
  std::string PathOf(Channel& channel, const AudioControls& controls);  // "": its bank isn't loaded
  std::string TakeOf(const Channel& channel) const;                     // which is to be heard next
  void ListWhatToPrepare();
  void ShareOut(Channel& channel);
  void MakeRoom();
  Shared<Gearbox> GearsOf(Ref<SceneObject> car);  // a new one, unless its engine sounds already
  void HearOneEngineEach();
  static void DropRepeats(Plays& plays);
  void MoveListener();
  void FindDevice();

  std::unique_ptr<AudioOutput> output;
  std::unique_ptr<AudioMixer> mixer;
  SoundBank sounds;
  std::unordered_map<std::string, Channel> channels;
  std::string bank;
  std::vector<std::string> toPrepare;  // paths; the last comes first
  RandomGenerator random;              // the game's own stays as it is
  int order = 0;                       // of the last play
  Vector3 ears{0};
  ICustomTimer* timer = nullptr;
  double lastTime = 0;
};

}  // namespace engine
