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

// Returns true for snapshots to which the mix may change during slow motion.
static bool MayInterruptSlowMotion(AudioManager::AudioSnapshot snapshot) {
  return snapshot == PreRace || snapshot == Gameplay || snapshot == Crash || snapshot == Paused || snapshot == TunnelGameplay;
}

// Inserts a snapshot before the current one, which is the last of the history. The mix returns to it when the current one ends.
static void InsertBeforeCurrent(AudioManager::Snapshot snapshot, std::vector<AudioManager::Snapshot>& history) {
  history.insert(history.empty() ? history.end() : history.end() - 1, snapshot);
}

void AudioManager::TransitionToSnapshot(AudioSnapshot snapshot, float duration) {
  if (!IsAudioEnabled()) return;
  const Snapshot target = GetSnapshot(snapshot), current = state.currentSnapshot;
  if (!target)
    return engine::LogError(
        "[AudioManager] Couldn't swap to Audio Mixer Snapshot: " + std::string(engine::EnumNames<AudioSnapshot>::Of(snapshot)));
  auto& history = state.snapshotHistory;
  const bool isAllowed = !state.isSlowMotion || current == GetSnapshot(Paused) || MayInterruptSlowMotion(snapshot);
  if (target != current && isAllowed) {
    state.currentSnapshot = target;
    state.effects->mixer->TransitionTo(*target, duration);
    // The history must end with the current snapshot. It already does when TransitionToPreviousSnapshot calls this function.
    const Snapshot last = history.empty() ? GetSnapshot(Default) : history.back();
    if (target != last) history.push_back(target);
    return;
  }

  // The mix stays as it is. If a jump begins during slow motion, the mix changes to the jump when the slow motion ends.
  const bool isJump = snapshot == Airtime || snapshot == TunnelAirtime;
  const bool isUsualSlowMotion = state.isSlowMotion && current == GetSnapshot(SlowMotion);  // false in a takedown's slow motion
  if (isJump && isUsualSlowMotion) InsertBeforeCurrent(target, history);
}

void AudioManager::TransitionToPreviousSnapshot(float duration) {
  if (!IsAudioEnabled() || state.snapshotHistory.size() < 2) return;
  state.snapshotHistory.pop_back();
  TransitionToSnapshot(GetSnapshotType(state.snapshotHistory.back()), duration);
}

// The snapshots don't affect the missile warning. At full volume, it would drown out all other sounds during slow motion, which a
// tutorial can make long.
static constexpr float slowMotionWarningVolume = .3f;
static void SetWarningVolume(float volume) { Data_Audio::sounds().HelicopterMissileLocked()->SetVolume(volume, nullptr); }

void AudioManager::TransitionToSlowMotion(bool isTakedown, float fadeDuration) {
  const AudioSnapshot target = isTakedown ? SlowMotionTakedown : SlowMotion;
  if (!IsAudioEnabled() || state.currentSnapshot == GetSnapshot(target) || state.currentSnapshot == GetSnapshot(Crash)) return;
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

// Without a mixer, GetSnapshot returns null. PauseGame and UnpauseGame then only pause and resume the loops.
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
