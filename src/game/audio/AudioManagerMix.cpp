#include "engine/core/Log.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"

namespace KovraAudio {

using enum AudioManager::AudioSnapshot;

// ---- snapshots

AudioManager::AudioSnapshot AudioManager::GetSnapshotType(Snapshot snapshot) {
  const auto found = std::ranges::find(state.snapshots, snapshot);
  return found == state.snapshots.end() ? Default : AudioSnapshot(found - state.snapshots.begin());
}

// Returns true for snapshots to which the mix may change during slow motion.
static bool MayInterruptSlowMotion(AudioManager::AudioSnapshot snapshot) {
  return snapshot == PreRace || snapshot == Gameplay || snapshot == Crash || snapshot == Paused || snapshot == TunnelGameplay;
}

void AudioManager::TransitionToSnapshot(AudioSnapshot snapshot, float duration) {
  if (!IsAudioEnabled()) return;
  const Snapshot target = GetSnapshot(snapshot);
  if (!target)
    return engine::LogError(
        "[AudioManager] Couldn't swap to Audio Mixer Snapshot: " + std::string(engine::EnumNames<AudioSnapshot>::Of(snapshot)));
  if (target == state.currentSnapshot) return;

  const bool isPaused = state.currentSnapshot == GetSnapshot(Paused);
  const bool isRefused = state.isSlowMotion && !isPaused && !MayInterruptSlowMotion(snapshot);
  std::vector<Snapshot>& history = state.snapshotHistory;
  if (isRefused) {
    // If a jump begins during slow motion, the mix changes to the jump when the slow motion ends, except after a takedown.
    const bool isJump = snapshot == Airtime || snapshot == TunnelAirtime;
    const bool isTakedown = state.currentSnapshot != GetSnapshot(SlowMotion);
    if (isJump && !isTakedown) history.insert(history.end() - 1, target);  // before the current snapshot
    return;
  }

  state.currentSnapshot = target;
  state.effects->mixer->TransitionTo(*target, duration);
  // The history must end with the current snapshot. It already does when TransitionToPreviousSnapshot calls this function.
  const Snapshot last = history.empty() ? GetSnapshot(Default) : history.back();
  if (target != last) history.push_back(target);
}

void AudioManager::TransitionToPreviousSnapshot(float duration) {
  if (!IsAudioEnabled() || state.snapshotHistory.size() < 2) return;
  state.snapshotHistory.pop_back();
  TransitionToSnapshot(GetSnapshotType(state.snapshotHistory.back()), duration);
}

// ---- slow motion

// The snapshots don't affect the missile warning. At full volume, it would drown out all other sounds during slow motion, which a
// tutorial can make long.
static constexpr float slowMotionWarningVolume = .3f;
static void SetWarningVolume(float volume) { Data_Audio::sounds().HelicopterMissileLocked()->SetVolume(volume, nullptr); }

void AudioManager::TransitionToSlowMotion(bool isTakedown, float fadeDuration) {
  if (!IsAudioEnabled()) return;
  const AudioSnapshot target = isTakedown ? SlowMotionTakedown : SlowMotion;
  if (state.currentSnapshot == GetSnapshot(target) || state.currentSnapshot == GetSnapshot(Crash)) return;
  TransitionToSnapshot(target, fadeDuration);
  state.isSlowMotion = true;
  SetWarningVolume(slowMotionWarningVolume);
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

void AudioManager::ResetSlowMotion() {
  state.isSlowMotion = false;
  SetWarningVolume(1);
  Data_Audio::sounds().UIGameSlowMotionLoop()->Stop();
}

// ---- tunnels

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

}  // namespace KovraAudio
