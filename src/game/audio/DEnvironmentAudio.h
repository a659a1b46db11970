#pragma once
#include "game/data/DData.h"

namespace Data_AudioTypes {
class Music;
class Ambient;
}  // namespace Data_AudioTypes

// Music and ambience of an environment, and the current choice of both. All races in that environment share the row.
class DEnvironmentAudio : public DData {
 public:
  std::vector<Row<Data_AudioTypes::Music>> music;
  std::vector<Row<Data_AudioTypes::Ambient>> ambient;

  bool isPlaying() const { return _isPlaying; }
  Row<Data_AudioTypes::Music> currentMusic() const { return _currentMusic; }  // the last choice
  Row<Data_AudioTypes::Ambient> currentAmbient() const { return _currentAmbient; }

  void PlayEnvironment(bool usePreviousIfAvailable);  // resumes the last choice, or makes a new one
  void StopEnvironment(bool clearHistory);            // clearHistory: stops instead of pausing

 private:
  Row<Data_AudioTypes::Music> GetRandomMusic() const;
  Row<Data_AudioTypes::Ambient> GetRandomAmbient() const;
  bool _isPlaying = false;
  Row<Data_AudioTypes::Music> _currentMusic;
  Row<Data_AudioTypes::Ambient> _currentAmbient;
};
