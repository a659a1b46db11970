#pragma once
#include "game/data/DData.h"

namespace Data_AudioTypes {
class Music;
class Ambient;
}  // namespace Data_AudioTypes

// Music and ambience of an environment, and what of it plays now. All races there share the row.
class DEnvironmentAudio : public DData {
 public:
  std::vector<Row<Data_AudioTypes::Music>> music;
  std::vector<Row<Data_AudioTypes::Ambient>> ambient;

  bool isPlaying() const { return _isPlaying; }
  Row<Data_AudioTypes::Music> currentMusic() const { return _currentMusic; }  // picked last
  Row<Data_AudioTypes::Ambient> currentAmbient() const { return _currentAmbient; }

  void PlayEnvironment(bool usePreviousIfAvailable);  // goes on with the last picks, or picks anew
  void StopEnvironment(bool clearHistory);            // else it is only paused

 private:
  Row<Data_AudioTypes::Music> GetRandomMusic() const;
  Row<Data_AudioTypes::Ambient> GetRandomAmbient() const;
  bool _isPlaying = false;
  Row<Data_AudioTypes::Music> _currentMusic;
  Row<Data_AudioTypes::Ambient> _currentAmbient;
};
