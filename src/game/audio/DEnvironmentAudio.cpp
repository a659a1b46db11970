/*
 * Runs a pair of sounds, one of music and one of ambience. PlayEnvironment draws both through
 * PickRandom and keeps the rows, so that StopEnvironment can pause or stop the same two sounds and
 * a later start can resume them. The flag _isPlaying keeps a second start or a second pause from
 * having an effect.
 */
#include "game/audio/DEnvironmentAudio.h"
#include "core/QuonLog.h"
#include "core/RandomNorv.h"
#include "game/data/sheets/audio/ambient.h"
#include "game/data/sheets/audio/music.h"

void DEnvironmentAudio::PlayEnvironment(EnvironmentStartOptions options) {
  if (_isPlaying) return;
  _isPlaying = true;

  // After a stop with clearHistory both rows are null, so even this option leads to a new choice.
  if (options.usePreviousIfAvailable && _currentMusic && _currentAmbient) {
    _currentMusic->Resume();
    _currentAmbient->Resume();
    return;
  }

  _currentMusic = GetRandomMusic();
  _currentAmbient = GetRandomAmbient();
  // A row is null if its list is empty; the other sound still plays.
  if (_currentMusic) _currentMusic->Play();
  if (_currentAmbient) _currentAmbient->Play();
}

void DEnvironmentAudio::StopEnvironment(EnvironmentStopOptions options) {
  const bool wasPlaying = std::exchange(_isPlaying, false);
  // Doesn't depend on wasPlaying, since sounds that are already paused must be stopped too.
  if (options.clearHistory) {
    if (_currentMusic) _currentMusic->Stop();
    if (_currentAmbient) _currentAmbient->Stop();
    _currentMusic = nullptr;
    _currentAmbient = nullptr;
  } else if (wasPlaying) {
    if (_currentMusic) _currentMusic->Pause();
    if (_currentAmbient) _currentAmbient->Pause();
  }
}

// Returns a random row. If there are several, this reseeds the game's random generator from the clock, since the seed of the race
// would always give the same music.
template <class T> static Row<T> PickRandom(const std::vector<Row<T>>& rows, const char* errorMessage) {
  if (rows.empty()) {
    QuonLog::LogError(errorMessage);
    return nullptr;
  }
  if (rows.size() == 1) return rows[0];
  return rows[size_t(RandomNorv::RangeWithNewSeed(0, int(rows.size())))];
}

Row<Data_AudioTypes::Music> DEnvironmentAudio::GetRandomMusic() const {
  return PickRandom(music, "[DEnvironmentAudio] No music assigned to the sheet 'environment' in Audio");
}

Row<Data_AudioTypes::Ambient> DEnvironmentAudio::GetRandomAmbient() const {
  return PickRandom(ambient, "[DEnvironmentAudio] No ambient assigned to the sheet 'environment' in Audio");
}
