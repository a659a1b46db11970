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
static Row<DAudio> ArrivalMusic() { return Data_Audio::music().MusicTutorialText(); }
static Row<DAudio> TutorialMusic() { return Data_Audio::music().MusicTutorialGame(); }

void AudioManager::SetRaceMusicParameter(const std::string& parameter, float value) {
  for (const Row<DAudio> music : {Row<DAudio>(Data_Audio::music().MusicCity()), TutorialMusic()})
    music->SetParameter(parameter, value);
}

// The player's place in the game decides which music plays: the menu's, that of the first tutorial race and the screens before it,
// or the level's with its ambience.

void AudioManager::MusicVolume(float value, MusicOptions options) {
  if (!IsAudioEnabled()) return;
  state.musicVolumeRatio = value;
  if (!state.initialized) return;
  SetMixerVolume("musicVolume", value);
  const Row<DEnvironmentAudio> environment = state.gameEnvironment;
  auto needsChange = [&](bool isPlaying) { return value > 0 ? !isPlaying || options.forcePlay : isPlaying; };
  if (state.isMainMusicPlaying) {
    if (needsChange(MainMusic()->IsPlaying())) {
      if (value > 0) MainMusic()->Play();
      else MainMusic()->Stop();
    }
  } else if (IsFirstTutorialRace()) {
    if (value <= 0) TutorialMusic()->Stop();
    else if (needsChange(TutorialMusic()->IsPlaying())) TutorialMusic()->Play();
  } else if (environment && needsChange(environment->isPlaying())) {
    if (value > 0) environment->PlayEnvironment({.usePreviousIfAvailable = true});
    else environment->StopEnvironment();
  }
}

void AudioManager::PlayArrivalMusic() {
  if (IsAudioEnabled() && state.musicVolumeRatio > 0 && !ArrivalMusic()->IsPlaying()) ArrivalMusic()->Play();
}

void AudioManager::PlayMainMusic() {
  if (!IsAudioEnabled()) return;
  ArrivalMusic()->Stop();
  if (!state.isMainMusicPlaying) {
    state.isMainMusicPlaying = true;
    if (IsFirstTutorialRace()) TutorialMusic()->Stop();
    if (state.gameEnvironment) state.gameEnvironment->StopEnvironment({.clearHistory = true});
  }
  if (!MainMusic()->IsPlaying() && state.musicVolumeRatio > 0) MainMusic()->Play();  // the reveal of a new car may have stopped it
}

void AudioManager::PlayGameMusic() {
  if (!IsAudioEnabled()) return;
  ArrivalMusic()->Stop();
  if (state.isMainMusicPlaying) MainMusic()->Stop();
  state.isMainMusicPlaying = false;
  SetRaceMusicParameter("cue", 0);  // the music stays in its introduction until the race starts
  if (IsFirstTutorialRace()) return TutorialMusic()->Play();
  const Row<DRace> race = GameEngine::currentRace;
  const Row<DLevel> level = race ? race->Level() : nullptr;
  state.gameEnvironment = level ? level->GetEnvironment() : nullptr;
  if (!state.gameEnvironment) return engine::LogError("No environment sound assigned to this level: " + (race ? race->level : ""));
  if (!state.gameEnvironment->isPlaying() && state.musicVolumeRatio > 0) state.gameEnvironment->PlayEnvironment();
}

// ---- enabling and disabling audio

void AudioManager::EnableAudio(bool enable) {
  if (IsAudioEnabled() == enable) return;
  const engine::Ref<engine::AudioHost> host = engine::AudioHost::Find();
  const Row<DEnvironmentAudio> environment = state.gameEnvironment;
  if (enable) {
    state.isAudioEnabled = true;
    if (host) host->object->SetActive(true);
    if (state.isMainMusicPlaying) {
      if (!MainMusic()->IsPlaying()) MainMusic()->Play();
    } else if (IsFirstTutorialRace()) {
      if (!TutorialMusic()->IsPlaying()) TutorialMusic()->Play();
    } else if (environment && !environment->isPlaying()) environment->PlayEnvironment();
  } else {
    if (state.initialized) TransitionToSnapshot(AudioSnapshot::Default);
    if (state.isMainMusicPlaying) MainMusic()->Stop();
    else if (IsFirstTutorialRace()) TutorialMusic()->Stop();
    else if (environment && environment->isPlaying()) environment->StopEnvironment();
    state.isAudioEnabled = false;
    if (host) host->object->SetActive(false);
  }
}

}  // namespace KovraAudio
