#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"

namespace KovraAudio {

// ---- engine sounds

void AudioManager::LoadGroup(const std::string& group, const std::string& parent) {
  const engine::Ref<engine::AudioHost> host = Host();
  if (!host) return;
  state.isEngineLoaded = true;
  host->LoadBank(group, parent);
}

void AudioManager::UnloadGroup(const std::string& name) {
  const engine::Ref<engine::AudioHost> host = Host();
  if (!host) return;
  state.isEngineLoaded = false;
  host->UnloadBank(name);
}

// ---- phases

void AudioManager::StartRaceIntro(const std::string& engineGroup) {
  if (!IsAudioEnabled()) return;
  if (state.isEngineLoaded && state.engineGroup != engineGroup) UnloadRace();  // a different car than in the previous race
  state.engineGroup = engineGroup;
  ResetSlowMotion();
  state.isInTunnel = false;
  state.snapshotHistory.clear();
  TransitionToSnapshot(AudioSnapshot::PreRace);
  if (!state.isEngineLoaded) LoadGroup(engineGroup, EngineGroupPath);
}

void AudioManager::StartRace() {
  TransitionToSnapshot(AudioSnapshot::Gameplay);
  SetRaceMusicParameter("cue", 1);  // ends the introduction of the music, which PlayGameMusic has begun
}

// The interface's loops in a race. The mixer doesn't lower them in the pause menu, so they are paused explicitly.
static std::array<Row<DAudio>, 2> ScreenLoops() {
  return {Data_Audio::sounds().UIGameSlowMotionLoop(), Data_Audio::sounds().HelicopterMissileLocked()};
}

void AudioManager::PauseGame() {
  if (GetSnapshot(AudioSnapshot::Paused)) TransitionToSnapshot(AudioSnapshot::Paused);
  for (const Row<DAudio> loop : ScreenLoops()) loop->Pause();
}

void AudioManager::UnpauseGame() {
  if (GetSnapshot(AudioSnapshot::Gameplay)) TransitionToPreviousSnapshot();
  for (const Row<DAudio> loop : ScreenLoops()) loop->Resume();
}

void AudioManager::EndRace() {
  if (!IsAudioEnabled()) return;
  ResetSlowMotion();
  TransitionToSnapshot(AudioSnapshot::Default);
}

void AudioManager::UnloadRace() {
  if (!IsAudioEnabled()) return;
  if (state.initialized) EndRace();  // the player may have quit from the pause menu, even in slow motion
  UnloadGroup(EngineGroupPath + "_" + state.engineGroup);
}

}  // namespace KovraAudio
