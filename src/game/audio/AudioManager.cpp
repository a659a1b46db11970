#include "game/audio/AudioManager.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "game/profile/UserSettingsData.h"

using engine::AudioHost, engine::Ref;

namespace KovraAudio {

REGISTER(AudioCustomTimer);
REGISTER(AudioTimelineEvent);

engine::Static<AudioManager::State> AudioManager::state;

bool AudioManager::IsReady() { return IsAudioEnabled() && state.initialized && AudioHost::Find(); }
bool AudioManager::IsAudioMiddlewareSetup() { return bool(AudioHost::Find()); }

// ---- initialisation

void AudioManager::Initialize(ObjectRef manager) {
  engine::LogInfo(std::string("[AudioManager] Initializing | IsAudioEnabled: ") + (IsAudioEnabled() ? "True" : "False"));
  if (!IsAudioEnabled()) return;
  const bool isFirstCall = !state.initialized && !AudioHost::Find();
  if (isFirstCall) {
    state.initialized = true;
    state.isEngineLoaded = false;
    if (!manager) manager = engine::Resources::Load<engine::SceneObject>("AudioEngine");
    if (manager) manager->Copy()->KeepAcrossScenes();
    state.sfxVolumeRatio = UserSettingsData::SfxVolume();
    state.musicVolumeRatio = UserSettingsData::MusicVolume();
    SetUpMixer();
    state.snapshotHistory = {GetSnapshot(AudioSnapshot::Default)};
  }
  if (AudioHost::Find()) engine::LogInfo("[AudioManager] Initialized Successfully");
  else engine::LogError("[AudioManager] There was an issue with initialization");
}

void AudioManager::SetUpMixer() {
  state.effects = GetAudioComponent<engine::AudioGroup>(EffectsPath);
  if (!state.effects) return engine::LogError("[AudioManager] Can't find the correct AudioMixer");
  // The mixer's names of the snapshots, in the order of AudioSnapshot.
  constexpr std::array names{"default", "PreRace", "gameplay", "paused", "terminal crash", "air time", "SlowMo", "TakedownSloMo",
      "gameplayTunnel", "air time Tunnel"};
  static_assert(names.size() == std::tuple_size_v<decltype(State::snapshots)>);
  static_assert(names.size() == size_t(AudioSnapshot::TunnelAirtime) + 1);
  std::string list;
  for (size_t i = 0; i < names.size(); ++i) {
    state.snapshots[i] = state.effects->mixer->FindSnapshot(names[i]);
    list += (i ? " | " : "") + std::string(state.snapshots[i] ? names[i] : "none");
  }
  if (std::ranges::any_of(state.snapshots, [](Snapshot s) { return !s; }))
    engine::LogError("[AudioManager] Can't find the Audio Mixer snapshots | " + list);
  state.currentSnapshot = GetSnapshot(AudioSnapshot::Default);
  SetMixerVolume("sfxVolume", state.sfxVolumeRatio);
  SetMixerVolume("musicVolume", state.musicVolumeRatio);
}

// ---- volumes; MusicVolume is in AudioManagerMusic.cpp

// Converts a slider's ratio to decibels: -20 dB at .2, -2.5 dB at .5. The formula doesn't quite reach 0 dB, so 1 is a special case.
void AudioManager::SetMixerVolume(const char* name, float ratio) {
  constexpr float minDecibels = -80;
  if (state.effects) state.effects->mixer->SetLevel(name, ratio == 1 ? 0 : minDecibels * std::exp2(-10 * ratio));
}

void AudioManager::SFXVolume(float value) {
  if (!IsAudioEnabled()) return;
  state.sfxVolumeRatio = value;
  if (state.initialized) SetMixerVolume("sfxVolume", value);
}

// ---- events

void AudioManager::Play(const std::string& event, ObjectRef emitter) {
  if (IsReady()) AudioHost::Find()->Play(event, emitter);
}
void AudioManager::Stop(const std::string& event, ObjectRef emitter) {
  if (IsReady()) AudioHost::Find()->Stop(event, emitter);
}
void AudioManager::Pause(const std::string& event, ObjectRef emitter) {
  if (IsReady()) AudioHost::Find()->Pause(event, emitter);
}
void AudioManager::Resume(const std::string& event, ObjectRef emitter) {
  if (IsReady()) AudioHost::Find()->Resume(event, emitter);
}
void AudioManager::Switch(const std::string& event, const std::string& switchID, ObjectRef emitter) {
  if (IsReady()) AudioHost::Find()->SetSwitch(event, switchID, emitter);
}
void AudioManager::SetParameter(const std::string& event, const std::string& parameter, float value, ObjectRef emitter) {
  if (IsReady()) AudioHost::Find()->SetParameter(event, parameter, value, emitter);
}
void AudioManager::SetVolume(const std::string& event, float value, ObjectRef emitter) {
  if (IsReady()) AudioHost::Find()->SetVolume(event, value, emitter);
}
void AudioManager::SetGlobalParameter(const std::string& parameter, float value) {
  if (IsReady()) AudioHost::Find()->SetGlobalParameter(parameter, value);
}
bool AudioManager::IsPlaying(const std::string& event, ObjectRef emitter) {
  return IsReady() && AudioHost::Find()->IsActive(event, emitter);
}

// ---- components

double AudioCustomTimer::Get() { return engine::Clock::realTime; }
void AudioCustomTimer::AtFirstFrame() {
  if (Ref<AudioHost> host = AudioHost::Find()) host->SetCustomTimer(this);
}

void AudioTimelineEvent::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(container);
  CALL(Play);
  CALL(Stop);
}

}  // namespace KovraAudio
