#pragma once
#include <vector>
#include "game/data/DData.h"

namespace Data_AudioTypes {
class Music;
class Ambient;
}  // namespace Data_AudioTypes

struct EnvironmentStartOptions {
  bool usePreviousIfAvailable = false;  // resumes the last choice instead of making a new one
};
struct EnvironmentStopOptions {
  bool clearHistory = false;  // stops the sounds for good instead of pausing them, so that the next start makes a new choice
};

// Music and ambience of an environment, both chosen at random from lists. The choice is kept, to resume it after a pause.
class DEnvironmentAudio : public DData {
 public:
  std::vector<Row<Data_AudioTypes::Music>> music;
  std::vector<Row<Data_AudioTypes::Ambient>> ambient;

  bool isPlaying() const { return _isPlaying; }

  void PlayEnvironment(EnvironmentStartOptions options = {});  // no effect while it plays
  void StopEnvironment(EnvironmentStopOptions options = {});

  // ---- not called by the game yet
  Row<Data_AudioTypes::Music> currentMusic() const { return _currentMusic; }  // the last choice
  Row<Data_AudioTypes::Ambient> currentAmbient() const { return _currentAmbient; }

 private:
  Row<Data_AudioTypes::Music> GetRandomMusic() const;
  Row<Data_AudioTypes::Ambient> GetRandomAmbient() const;

  bool _isPlaying = false;
  Row<Data_AudioTypes::Music> _currentMusic;
  Row<Data_AudioTypes::Ambient> _currentAmbient;
};
