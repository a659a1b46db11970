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

// The front end through which the game makes all its sounds, which an engine::AudioHost plays. Nothing is played while audio is
// disabled, nor before Initialize has created the AudioHost. Most callers play sounds through their rows: see DAudio.
class AudioManager {
 public:
  using ObjectRef = engine::Ref<engine::SceneObject>;

  // ---- set-up: AudioManager.cpp
  static void Initialize(ObjectRef manager = nullptr);  // manager: template of the AudioHost; null loads the game's own
  static bool initialized() { return state.initialized; }
  static bool IsAudioMiddlewareSetup();  // true if the AudioHost exists
  static void EnableAudio(bool enable);  // disabling stops all sounds; only the race tester does so
  static bool IsAudioEnabled() { return state.isAudioEnabled; }

  // ---- volumes, 0 to 1
  static void SFXVolume(float value);                               // sets the volume of all sounds except music
  static void MusicVolume(float value, MusicOptions options = {});  // sets the volume of the music; 0 stops or pauses it

  // ---- events, by their names in the AudioHost
  // emitter: the object that makes the sound; null: for Play, no particular object, for the other functions, all objects
  static void Play(const std::string& event, ObjectRef emitter = nullptr);
  static void Stop(const std::string& event, ObjectRef emitter = nullptr);
  static void Pause(const std::string& event, ObjectRef emitter = nullptr);
  static void Resume(const std::string& event, ObjectRef emitter = nullptr);
  static void Switch(const std::string& event, const std::string& switchID, ObjectRef emitter = nullptr);
  static void SetParameter(const std::string& event, const std::string& parameter, float value, ObjectRef emitter = nullptr);
  static void SetVolume(const std::string& event, float value, ObjectRef emitter);  // value: 0 to 1
  static void SetGlobalParameter(const std::string& parameter, float value);
  static bool IsPlaying(const std::string& event, ObjectRef emitter = nullptr);

  // ---- groups of sounds, which are objects below the AudioHost
  static constexpr const char* EffectsPath = "KovraAudioMiddlewareManager_SFX";  // all sounds except music
  // The engine sounds of the current race.
  static inline const std::string EngineGroupPath = "KovraAudioMiddlewareManager_SFX_GroupCarEngines";
  // Returns the component with this path: an AudioGroup or an AudioContainer. Null if there is none.
  template <class T> static engine::Ref<T> GetAudioComponent(const std::string& path) {
    const engine::Ref<engine::AudioHost> host = Host();
    return host ? host->FindPart<T>(path) : nullptr;
  }

  // ---- music: AudioManagerMusic.cpp
  static void PlayArrivalMusic();  // plays from the title screen until the music of the menu or a race begins
  static void PlayMainMusic();
  static void PlayGameMusic();
  // Sets a parameter of the music of races, including the first tutorial race.
  static void SetRaceMusicParameter(const std::string& parameter, float value);

  // ---- the phases of a race, in this order: AudioManagerRace.cpp
  static void StartRaceIntro(const std::string& engineGroup);  // engineGroup: name of the engine sounds of the player's car
  static const std::string& engineGroup() { return state.engineGroup; }
  static void StartRace();
  static void PauseGame();
  static void UnpauseGame();
  static void EndRace();     // ends the slow motion, and returns to the default mix
  static void UnloadRace();  // does the same as EndRace, and frees the engine sounds

  // ---- the mix: AudioManagerMix.cpp
  // A snapshot is a state of the mixer, such as the volumes during a pause. The game names snapshots by the enumeration
  // AudioSnapshot; Snapshot is the mixer's object.
  ENUM_IN_CLASS(AudioSnapshot, Default, PreRace, Gameplay, Paused, Crash, Airtime, SlowMotion, SlowMotionTakedown, TunnelGameplay,
      TunnelAirtime)
  using Snapshot = engine::Row<const engine::AudioSnapshot>;
  static constexpr float ShortFade = .01f;  // s

  static Snapshot currentSnapshot() { return state.currentSnapshot; }
  static void TransitionToSnapshot(AudioSnapshot snapshot, float duration = ShortFade);
  // Returns to the previous snapshot; each further call goes back by one more snapshot.
  static void TransitionToPreviousSnapshot(float duration = ShortFade);
  static void TransitionToSlowMotion(bool isTakedown, float fadeDuration = ShortFade);
  static void TransitionFromSlowMotion(bool isTakedown, float fadeDuration = ShortFade);
  static bool isSlowMotion() { return state.isSlowMotion; }
  static void TransitionToTunnel();
  static void TransitionFromTunnel();
  static bool isInTunnel() { return state.isInTunnel; }

 private:
  static constexpr size_t snapshotCount = size_t(AudioSnapshot::TunnelAirtime) + 1;

  struct State {
    bool isAudioEnabled = true;
    bool initialized = false;
    engine::Ref<engine::AudioGroup> effects;  // gives access to the mixer; null if there is none

    // volumes, 0 to 1
    float sfxVolumeRatio = 1;
    float musicVolumeRatio = 1;

    // music
    bool isMainMusicPlaying = false;                 // the menu's music is the current one, even if its volume is 0
    engine::Row<DEnvironmentAudio> gameEnvironment;  // background sounds of the current or previous race

    // engine sounds
    std::string engineGroup;
    bool isEngineLoaded = false;  // the sounds of engineGroup are loaded

    // the mix
    std::array<Snapshot, snapshotCount> snapshots;  // indexed by AudioSnapshot
    Snapshot currentSnapshot;
    std::vector<Snapshot> snapshotHistory;  // the current snapshot is the last entry
    bool isSlowMotion = false;
    bool isInTunnel = false;
  };
  static engine::Static<State> state;

  // ---- set-up and volumes
  static engine::Ref<engine::AudioHost> Host();  // null while calls have no effect
  static void SetUp(ObjectRef manager);
  static void FindSnapshots();
  static void ApplyVolumes();

  // ---- music
  static bool IsCurrentMusicPlaying();
  static void PlayCurrentMusic();
  static void StopCurrentMusic();

  // ---- the race and the mix
  static void LoadGroup(const std::string& group, const std::string& parent);  // loads the engine sounds of a car
  static void UnloadGroup(const std::string& name);                            // name: parent and group, joined by an underscore
  static Snapshot GetSnapshot(AudioSnapshot type) { return state.snapshots.at(size_t(type)); }  // null without a mixer
  static AudioSnapshot GetSnapshotType(Snapshot snapshot);
  static void ResetSlowMotion();
};

}  // namespace KovraAudio
