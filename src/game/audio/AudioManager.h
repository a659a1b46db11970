#pragma once
#include <array>
#include <string>
#include <vector>
#include "engine/core/Core.h"
#include "engine/sound/AudioHost.h"

class DEnvironmentAudio;

namespace KovraAudio {

struct MusicOptions {
  bool forcePlay = false;  // starts the music again even if it seems to be playing: after an advert
};

// The front end through which the game makes all its sounds: enables audio, sets volumes, plays the music of the current screen or
// race, and switches the mixer between snapshots in the phases of a race.
//   AudioManager.cpp       initialisation, events, volumes
//   AudioManagerMix.cpp    mixer snapshots, and the phases of a race
//   AudioManagerMusic.cpp  music and ambience; enabling and disabling audio
// Sounds are played through their rows (DAudio). Calls have no effect while audio is disabled or before Initialize has created the
// AudioHost.
class AudioManager {
 public:
  using ObjectRef = engine::Ref<engine::SceneObject>;
  // A snapshot is a state of the mixer, such as the volumes during a pause. The game names snapshots by the enumeration
  // AudioSnapshot; Snapshot is the mixer's object.
  using Snapshot = engine::Row<const engine::AudioSnapshot>;
  ENUM_IN_CLASS(AudioSnapshot, Default, PreRace, Gameplay, Paused, Crash, Airtime, SlowMotion, SlowMotionTakedown, TunnelGameplay,
      TunnelAirtime)
  static constexpr float ShortFade = .01f;  // s
  // Name of the group that contains all sounds except music.
  static constexpr const char* EffectsPath = "KovraAudioMiddlewareManager_SFX";
  // Name of the group that contains the engine sounds of the current race.
  static inline const std::string EngineGroupPath = "KovraAudioMiddlewareManager_SFX_GroupCarEngines";

  static bool IsAudioEnabled() { return state.isAudioEnabled; }  // see EnableAudio
  static void Initialize(ObjectRef manager = nullptr);           // manager: template of the audio host; null loads the game's own
  static bool IsAudioMiddlewareSetup();                          // true if the AudioHost exists
  static void EnableAudio(bool enable);                          // disabling stops all sounds; only the race tester does so
  static bool initialized() { return state.initialized; }
  // Name of the engine sounds of the player's car in this race.
  static const std::string& engineGroup() { return state.engineGroup; }
  static bool isSlowMotion() { return state.isSlowMotion; }
  static Snapshot currentSnapshot() { return state.currentSnapshot; }

  // ---- the mix
  static void TransitionToSnapshot(AudioSnapshot snapshot, float duration = ShortFade);
  // Returns to the previous snapshot; each further call goes back by one more snapshot.
  static void TransitionToPreviousSnapshot(float duration = ShortFade);
  static void TransitionToSlowMotion(bool isTakedown, float fadeDuration = ShortFade);
  static void TransitionFromSlowMotion(bool isTakedown, float fadeDuration = ShortFade);
  static void TransitionToTunnel();
  static void TransitionFromTunnel();
  static bool isInTunnel() { return state.isInTunnel; }

  // ---- a race, in this order
  static void StartRaceIntro(const std::string& engineGroup);
  static void StartRace();
  static void PauseGame();
  static void UnpauseGame();
  static void EndRace();     // ends the slow motion, and returns to the default mix
  static void UnloadRace();  // does the same as EndRace, and frees the engine sounds

  // ---- volumes, 0 to 1, and music
  static void SFXVolume(float value);                               // sets the volume of all sounds except music
  static void MusicVolume(float value, MusicOptions options = {});  // sets the volume of the music; 0 stops or pauses it
  static void PlayArrivalMusic();  // plays from the title screen until the music of the menu or a race begins
  static void PlayMainMusic();
  static void PlayGameMusic();
  // Sets a parameter of the music of races, including the first tutorial race.
  static void SetRaceMusicParameter(const std::string& parameter, float value);

  // ---- events, by their names in the AudioHost. emitter: the object from which the sound comes; null: everywhere; volumes: 0 to 1
  static void Play(const std::string& event, ObjectRef emitter = nullptr);
  static void Stop(const std::string& event, ObjectRef emitter = nullptr);
  static void Pause(const std::string& event, ObjectRef emitter = nullptr);
  static void Resume(const std::string& event, ObjectRef emitter = nullptr);
  static void Switch(const std::string& event, const std::string& switchID, ObjectRef emitter = nullptr);
  static void SetParameter(const std::string& event, const std::string& parameter, float value, ObjectRef emitter = nullptr);
  static void SetVolume(const std::string& event, float value, ObjectRef emitter);
  static void SetGlobalParameter(const std::string& parameter, float value);
  static bool IsPlaying(const std::string& event, ObjectRef emitter = nullptr);
  template <class T> static engine::Ref<T> GetAudioComponent(const std::string& path) {
    return IsReady() ? engine::AudioHost::Find()->FindPart<T>(path) : nullptr;
  }

 private:
  struct State {
    bool isAudioEnabled = true;
    bool initialized = false;
    bool isSlowMotion = false;
    bool isInTunnel = false;
    bool isEngineLoaded = false;      // the sounds of engineGroup are loaded
    bool isMainMusicPlaying = false;  // the menu's music is the current one, even if its volume is 0
    std::string engineGroup;
    float sfxVolumeRatio = 1;
    float musicVolumeRatio = 1;
    engine::Ref<engine::AudioGroup> effects;  // gives access to the mixer
    std::array<Snapshot, 10> snapshots;       // indexed by AudioSnapshot
    Snapshot currentSnapshot;
    std::vector<Snapshot> snapshotHistory;           // the mixes so far, the current one last
    engine::Row<DEnvironmentAudio> gameEnvironment;  // background sounds of the current or previous race
  };
  static engine::Static<State> state;
  static bool IsReady();     // true if audio is enabled and the AudioHost exists
  static void SetUpMixer();  // finds the mixer and its snapshots, and sets the volumes
  static void SetMixerVolume(const char* name, float ratio);
  static bool IsCurrentMusicPlaying();
  static void PlayCurrentMusic();
  static void StopCurrentMusic();
  static Snapshot GetSnapshot(AudioSnapshot type) { return state.snapshots.at(size_t(type)); }
  static AudioSnapshot GetSnapshotType(Snapshot snapshot);
  static void ResetSlowMotion();
  static void LoadGroup(const std::string& group, const std::string& parent);  // the engine sounds of a car
  static void UnloadGroup(const std::string& name);                            // name: parent and group, joined by an underscore
};

// The clock for sounds: they continue in real time while the game is slowed down or paused.
class AudioCustomTimer : public engine::Component, public engine::SoundClock {
 public:
  double Get() override;
  void AtFirstFrame() override;
};

// ---- not used by the game yet

// A sound that was chosen from a list.
struct AudioHolder {
  std::string eventName;
  int editorIndex = 0;  // in the list
  void Play() const { AudioManager::Play(eventName); }
  void Stop() const { AudioManager::Stop(eventName); }
  bool IsNull() const { return eventName == "None"; }
};

// Plays sounds on an object, for timelines and other events that call by name.
class AudioTimelineEvent : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> container;
  void Play(const std::string& eventName) { AudioManager::Play(eventName, container); }
  void Stop(const std::string& eventName) { AudioManager::Stop(eventName, container); }
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraAudio
