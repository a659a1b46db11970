#include "engine/core/Log.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"

namespace KovraAudio {

using enum AudioManager::AudioSnapshot;

AudioManager::AudioSnapshot AudioManager::GetSnapshotType(Snapshot snapshot) {
  auto found = std::ranges::find(state.snapshots, snapshot);
  return found == state.snapshots.end() ? Default : AudioSnapshot(found - state.snapshots.begin());
}

// ---- snapshots

// Returns true for snapshots that are heard even during slow motion.
static bool TakesOverFromSlowMotion(AudioManager::AudioSnapshot snapshot) {
  return snapshot == PreRace || snapshot == Gameplay || snapshot == Crash || snapshot == Paused || snapshot == TunnelGameplay;
}

// The history ends with the slow motion. Puts the jump before it, so that the mix returns to the jump afterwards.
static void HearAfterSlowMotion(AudioManager::Snapshot jump, std::vector<AudioManager::Snapshot>& history) {
  history.insert(history.empty() ? history.end() : history.end() - 1, jump);
}

// The history ends with the current snapshot, which TransitionToPreviousSnapshot removes.
void AudioManager::TransitionToSnapshot(AudioSnapshot snapshot, float duration) {
  if (!IsAudioEnabled()) return;
  const Snapshot target = GetSnapshot(snapshot), current = state.currentSnapshot;
  if (!target)
    return engine::LogError(
        "[AudioManager] Couldn't swap to Audio Mixer Snapshot: " + std::string(engine::EnumNames<AudioSnapshot>::Of(snapshot)));
  auto& history = state.snapshotHistory;
  const bool isAllowed = !state.isSlowMotion || current == GetSnapshot(Paused) || TakesOverFromSlowMotion(snapshot);
  if (target != current && isAllowed) {
    state.currentSnapshot = target;
    state.effects->mixer->TransitionTo(*target, duration);
    // TransitionToPreviousSnapshot has already removed the last entry, so the history ends with its target.
    const Snapshot last = history.empty() ? GetSnapshot(Default) : history.back();
    if (target != last) history.push_back(target);
    return;
  }

  // The change isn't allowed now. A jump that begins during slow motion is heard afterwards.
  const bool isJump = snapshot == Airtime || snapshot == TunnelAirtime;
  const bool isUsualSlowMotion = state.isSlowMotion && current == GetSnapshot(SlowMotion);  // not that of a takedown
  if (isJump && isUsualSlowMotion) HearAfterSlowMotion(target, history);
}

void AudioManager::TransitionToPreviousSnapshot(float duration) {
  if (!IsAudioEnabled() || state.snapshotHistory.size() < 2) return;
  state.snapshotHistory.pop_back();
  TransitionToSnapshot(GetSnapshotType(state.snapshotHistory.back()), duration);
}

// Sets the volume of the missile warning, which the snapshots don't affect. In slow motion it would drown out everything else, for
// as long as the player reads a lesson.
static void SetWarningVolume(float volume) { Data_Audio::sounds().HelicopterMissileLocked()->SetVolume(volume, nullptr); }

void AudioManager::TransitionToSlowMotion(bool isTakedown, float fadeDuration) {
  const AudioSnapshot target = isTakedown ? SlowMotionTakedown : SlowMotion;
  if (!IsAudioEnabled() || state.currentSnapshot == GetSnapshot(target) || state.currentSnapshot == GetSnapshot(Crash)) return;
  TransitionToSnapshot(target, fadeDuration);
  state.isSlowMotion = true;
  SetWarningVolume(.3f);
  Data_Audio::sounds().UIGameSlowMotionLoop()->Play();
}

void AudioManager::TransitionFromSlowMotion(bool isTakedown, float fadeDuration) {
  if (!IsAudioEnabled() || !state.isSlowMotion) return;
  ResetSlowMotion();
  if (state.currentSnapshot == GetSnapshot(isTakedown ? SlowMotionTakedown : SlowMotion))
    TransitionToPreviousSnapshot(fadeDuration);
  if (state.isInTunnel) TransitionToTunnel();  // the car may have entered or left a tunnel during the slow motion
  else TransitionFromTunnel();
}

void AudioManager::TransitionToTunnel() {
  state.isInTunnel = true;
  if (!IsAudioEnabled() || !state.currentSnapshot) return;
  if (state.currentSnapshot == GetSnapshot(Gameplay)) TransitionToSnapshot(TunnelGameplay);
  else if (state.currentSnapshot == GetSnapshot(Airtime)) TransitionToSnapshot(TunnelAirtime);
}

void AudioManager::TransitionFromTunnel() {
  state.isInTunnel = false;
  if (!IsAudioEnabled() || !state.currentSnapshot) return;
  if (state.currentSnapshot == GetSnapshot(TunnelGameplay)) TransitionToSnapshot(Gameplay);
  else if (state.currentSnapshot == GetSnapshot(TunnelAirtime)) TransitionToSnapshot(Airtime);
}

// ---- phases of a race

void AudioManager::LoadGroup(const std::string& group, const std::string& parent) {
  if (!IsReady()) return;
  state.isEngineLoaded = true;
  engine::AudioHost::Find()->LoadBank(group, parent);
}

void AudioManager::UnloadGroup(const std::string& name) {
  if (!IsReady()) return;
  state.isEngineLoaded = false;
  engine::AudioHost::Find()->UnloadBank(name);
}

// Loops of the interface in a race. The mixer doesn't lower them in the pause menu, so they are paused explicitly.
static std::array<Row<DAudio>, 2> ScreenLoops() {
  return {Data_Audio::sounds().UIGameSlowMotionLoop(), Data_Audio::sounds().HelicopterMissileLocked()};
}

void AudioManager::ResetSlowMotion() {
  state.isSlowMotion = false;
  SetWarningVolume(1);
  Data_Audio::sounds().UIGameSlowMotionLoop()->Stop();
}

void AudioManager::StartRaceIntro(const std::string& engineGroup) {
  if (!IsAudioEnabled()) return;
  if (state.isEngineLoaded && state.engineGroup != engineGroup) UnloadRace();  // a different car than in the previous race
  state.engineGroup = engineGroup;
  ResetSlowMotion();
  state.isInTunnel = false;
  state.snapshotHistory.clear();
  TransitionToSnapshot(PreRace);
  if (!state.isEngineLoaded) LoadGroup(engineGroup, EngineGroupPath);
}

void AudioManager::StartRace() {
  TransitionToSnapshot(Gameplay);
  SetRaceMusicParameter("cue", 1);
}

// PauseGame and UnpauseGame: without a mixer, GetSnapshot returns null, and they only pause and resume the loops.
void AudioManager::PauseGame() {
  if (state.initialized && GetSnapshot(Paused)) TransitionToSnapshot(Paused);
  for (const Row<DAudio> loop : ScreenLoops()) loop->Pause();
}

void AudioManager::UnpauseGame() {
  if (state.initialized && GetSnapshot(Gameplay)) TransitionToPreviousSnapshot();
  for (const Row<DAudio> loop : ScreenLoops()) loop->Resume();
}

void AudioManager::EndRace() {
  if (!IsAudioEnabled()) return;
  ResetSlowMotion();
  TransitionToSnapshot(Default);
}

void AudioManager::UnloadRace() {
  if (!IsAudioEnabled()) return;
  if (state.initialized) EndRace();  // the player may have quit from the pause menu, even in slow motion
  UnloadGroup(EngineGroupPath + "_" + state.engineGroup);
}

}  // namespace KovraAudio
