/*
 * Sets up the AudioHost once and passes the game's calls about sounds on to it. Initialize has to
 * come first: it copies the AudioHost from a template, reaches the mixer through the group of
 * effects, looks up the snapshots and applies the user's volumes. From then on, each call about an
 * event asks Host() for the AudioHost and does nothing if that is null. The results are kept in
 * the static state, which the functions for music and the mix share.
 */
#include "game/audio/AudioManager.h"
#include "engine/core/Log.h"
#include "engine/storage/Resources.h"
#include "game/profile/UserSettingsData.h"

using engine::AudioHost, engine::Ref;

namespace KovraAudio {

engine::Static<AudioManager::State> AudioManager::state;

Ref<AudioHost> AudioManager::Host() { return IsAudioEnabled() && state.initialized ? AudioHost::Find() : nullptr; }
// Unlike Host(), this ignores whether audio is enabled and whether SetUp has run.
bool AudioManager::IsAudioMiddlewareSetup() { return bool(AudioHost::Find()); }

// ---- set-up

void AudioManager::Initialize(ObjectRef manager) {
  engine::LogInfo(std::string("[AudioManager] Initializing | IsAudioEnabled: ") + (IsAudioEnabled() ? "True" : "False"));
  if (!IsAudioEnabled()) return;
  // A second call must not run SetUp again, since that would add another AudioHost and reset the
  // history of snapshots.
  const bool isFirstCall = !state.initialized && !AudioHost::Find();
  if (isFirstCall) SetUp(manager);
  if (AudioHost::Find()) engine::LogInfo("[AudioManager] Initialized Successfully");
  else engine::LogError("[AudioManager] There was an issue with initialization");
}

void AudioManager::SetUp(ObjectRef manager) {
  // Has to be set before GetAudioComponent is called below, because Host() returns null until then
  // and the effects wouldn't be found.
  state.initialized = true;
  if (!manager) manager = engine::Resources::Load<engine::SceneObject>("AudioEngine");
  if (manager) manager->Copy()->KeepAcrossScenes();

  state.effects = GetAudioComponent<engine::AudioGroup>(EffectsPath);
  if (state.effects) FindSnapshots();
  else engine::LogError("[AudioManager] Can't find the correct AudioMixer");
  // Null if there is no mixer; the functions for tunnels test for this.
  state.currentSnapshot = GetSnapshot(AudioSnapshot::Default);
  // The first entry stays at the bottom: TransitionToPreviousSnapshot does nothing when fewer than
  // two are left.
  state.snapshotHistory = {state.currentSnapshot};

  // Replaces volumes that were set before Initialize.
  state.sfxVolumeRatio = UserSettingsData::SfxVolume();
  state.musicVolumeRatio = UserSettingsData::MusicVolume();
  ApplyVolumes();
}

void AudioManager::FindSnapshots() {
  // The mixer's names of the snapshots, in the order of AudioSnapshot.
  constexpr std::array names{"default", "PreRace", "gameplay", "paused", "terminal crash", "air time", "SlowMo", "TakedownSloMo",
      "gameplayTunnel", "air time Tunnel"};
  // Checks only the number of names. A wrong order would still compile, and would give an
  // AudioSnapshot the wrong mix.
  static_assert(names.size() == snapshotCount);
  std::string list;
  for (size_t i = 0; i < snapshotCount; ++i) {
    state.snapshots[i] = state.effects->mixer->FindSnapshot(names[i]);
    // A missing snapshot appears as "none" in its place, such as "default | none | gameplay", so
    // its position tells which one it is.
    list += (i ? " | " : "") + std::string(state.snapshots[i] ? names[i] : "none");
  }
  const bool isAnyMissing = std::ranges::any_of(state.snapshots, [](Snapshot snapshot) { return !snapshot; });
  if (isAnyMissing) engine::LogError("[AudioManager] Can't find the Audio Mixer snapshots | " + list);
}

// ---- volumes; MusicVolume is in AudioManagerMusic.cpp

// Converts a slider's ratio to decibels: -80 dB at 0, -20 dB at .2, -2.5 dB at .5. The formula doesn't quite reach 0 dB, so 1 is a
// special case.
static float VolumeInDecibels(float ratio) {
  constexpr float minDecibels = -80;
  // Each step of .1 halves the decibels: -80, -40, -20. At 1 the formula would give -80 / 1024,
  // about -.08 dB.
  return ratio == 1 ? 0 : minDecibels * std::exp2(-10 * ratio);
}

void AudioManager::ApplyVolumes() {
  // Without the group of effects there is no mixer to set; the ratios remain stored in the state.
  if (!state.effects) return;
  state.effects->mixer->SetLevel("sfxVolume", VolumeInDecibels(state.sfxVolumeRatio));
  state.effects->mixer->SetLevel("musicVolume", VolumeInDecibels(state.musicVolumeRatio));
}

void AudioManager::SFXVolume(float value) {
  if (!IsAudioEnabled()) return;
  state.sfxVolumeRatio = value;
  ApplyVolumes();
}

// ---- events

void AudioManager::Play(const std::string& event, ObjectRef emitter) {
  if (const Ref<AudioHost> host = Host()) host->Play(event, emitter);
}
void AudioManager::Stop(const std::string& event, ObjectRef emitter) {
  if (const Ref<AudioHost> host = Host()) host->Stop(event, emitter);
}
void AudioManager::Pause(const std::string& event, ObjectRef emitter) {
  if (const Ref<AudioHost> host = Host()) host->Pause(event, emitter);
}
void AudioManager::Resume(const std::string& event, ObjectRef emitter) {
  if (const Ref<AudioHost> host = Host()) host->Resume(event, emitter);
}
void AudioManager::Switch(const std::string& event, const std::string& switchID, ObjectRef emitter) {
  if (const Ref<AudioHost> host = Host()) host->SetSwitch(event, switchID, emitter);
}
void AudioManager::SetParameter(const std::string& event, const std::string& parameter, float value, ObjectRef emitter) {
  if (const Ref<AudioHost> host = Host()) host->SetParameter(event, parameter, value, emitter);
}
void AudioManager::SetVolume(const std::string& event, float value, ObjectRef emitter) {
  if (const Ref<AudioHost> host = Host()) host->SetVolume(event, value, emitter);
}
void AudioManager::SetGlobalParameter(const std::string& parameter, float value) {
  if (const Ref<AudioHost> host = Host()) host->SetGlobalParameter(parameter, value);
}
bool AudioManager::IsPlaying(const std::string& event, ObjectRef emitter) {
  const Ref<AudioHost> host = Host();
  // Also false while audio is disabled, as Host() is null then.
  return host && host->IsActive(event, emitter);
}

}  // namespace KovraAudio
