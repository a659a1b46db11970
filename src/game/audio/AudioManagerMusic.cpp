#include "engine/core/Log.h"
#include "game/audio/AudioManager.h"
#include "game/audio/DEnvironmentAudio.h"
#include "game/data/races/DLevel.h"
#include "game/data/races/DRace.h"
#include "game/data/sheets/audio/music.h"
#include "game/race/session/GameEngine.h"

namespace KovraAudio {

static bool IsFirstTutorialRace() { return GameEngine::currentRace.Get() && GameEngine::currentRace->IsFirstTutorialRace(); }
static Row<DAudio> MainMusic() { return Data_Audio::music().MusicMain(); }
// The sheet names the arrival music after the texts of the tutorial.
static Row<DAudio> ArrivalMusic() { return Data_Audio::music().MusicTutorialText(); }
static Row<DAudio> TutorialMusic() { return Data_Audio::music().MusicTutorialGame(); }

// Races play either the city music or, in the first tutorial race, the tutorial music.
void AudioManager::SetRaceMusicParameter(const std::string& parameter, float value) {
  for (const Row<DAudio> music : {Row<DAudio>(Data_Audio::music().MusicCity()), TutorialMusic()})
    music->SetParameter(parameter, value);
}

// ---- the current music: that of the menu, that of the first tutorial race, or that of the level with its ambience

bool AudioManager::IsCurrentMusicPlaying() {
  if (state.isMainMusicPlaying) return MainMusic()->IsPlaying();
  if (IsFirstTutorialRace()) return TutorialMusic()->IsPlaying();
  return state.gameEnvironment && state.gameEnvironment->isPlaying();
}

void AudioManager::PlayCurrentMusic() {
  if (state.musicVolumeRatio <= 0) return;
  if (state.isMainMusicPlaying) MainMusic()->Play();
  else if (IsFirstTutorialRace()) TutorialMusic()->Play();
  else if (state.gameEnvironment) state.gameEnvironment->PlayEnvironment({.usePreviousIfAvailable = true});
}

void AudioManager::StopCurrentMusic() {
  if (state.isMainMusicPlaying) MainMusic()->Stop();
  else if (IsFirstTutorialRace()) TutorialMusic()->Stop();
  else if (state.gameEnvironment) state.gameEnvironment->StopEnvironment();
}

void AudioManager::MusicVolume(float value, MusicOptions options) {
  if (!IsAudioEnabled()) return;
  state.musicVolumeRatio = value;
  if (!state.initialized) return;
  ApplyVolumes();
  if (value <= 0) StopCurrentMusic();
  else if (options.forcePlay || !IsCurrentMusicPlaying()) PlayCurrentMusic();
}

// ---- changes of the music

void AudioManager::PlayArrivalMusic() {
  if (IsAudioEnabled() && state.musicVolumeRatio > 0 && !ArrivalMusic()->IsPlaying()) ArrivalMusic()->Play();
}

void AudioManager::PlayMainMusic() {
  if (!IsAudioEnabled()) return;
  ArrivalMusic()->Stop();

  if (!state.isMainMusicPlaying) {
    state.isMainMusicPlaying = true;
    if (IsFirstTutorialRace()) TutorialMusic()->Stop();  // at the end of a race, currentRace is still set
    if (state.gameEnvironment) state.gameEnvironment->StopEnvironment({.clearHistory = true});
  }
  if (!IsCurrentMusicPlaying()) PlayCurrentMusic();  // the reveal of a new car may have stopped it
}

// Returns music and ambience of the current race; null if its level has none.
static Row<DEnvironmentAudio> FindEnvironmentOfRace() {
  const Row<DRace> race = GameEngine::currentRace;
  const Row<DLevel> level = race ? race->Level() : nullptr;
  const Row<DEnvironmentAudio> environment = level ? level->GetEnvironment() : nullptr;
  if (!environment) engine::LogError("No environment sound assigned to this level: " + (race ? race->level : ""));
  return environment;
}

void AudioManager::PlayGameMusic() {
  if (!IsAudioEnabled()) return;
  ArrivalMusic()->Stop();
  if (state.isMainMusicPlaying) MainMusic()->Stop();
  state.isMainMusicPlaying = false;

  SetRaceMusicParameter("cue", 0);  // repeats the introduction of the music until StartRace sets it to 1
  if (IsFirstTutorialRace()) return TutorialMusic()->Play();

  // Unlike PlayCurrentMusic, this chooses new music and ambience.
  state.gameEnvironment = FindEnvironmentOfRace();
  if (state.gameEnvironment && state.musicVolumeRatio > 0) state.gameEnvironment->PlayEnvironment();
}

// ---- enabling and disabling audio

void AudioManager::EnableAudio(bool enable) {
  if (IsAudioEnabled() == enable) return;
  const engine::Ref<engine::AudioHost> host = engine::AudioHost::Find();
  if (enable) {
    state.isAudioEnabled = true;
    if (host) host->object->SetActive(true);
    if (!IsCurrentMusicPlaying()) PlayCurrentMusic();
  } else {
    if (state.initialized) TransitionToSnapshot(AudioSnapshot::Default);
    StopCurrentMusic();
    // A disabled AudioHost discards paused sounds, so the next start must choose new sounds instead of resuming the old ones.
    if (state.gameEnvironment) state.gameEnvironment->StopEnvironment({.clearHistory = true});
    state.isAudioEnabled = false;
    if (host) host->object->SetActive(false);
  }
}

}  // namespace KovraAudio
