#pragma once
#include "engine/core/Scene.h"
#include "game/data/DData.h"

// A sound, known to the game by its row, to the sound layer by its event. Played on an object it is heard from there.
class DAudio : public DData {
 public:
  using On = engine::Ref<engine::SceneObject>;
  std::string eventName;

  void Play(On on = nullptr) const;
  void Stop(On on = nullptr) const;  // on no object: wherever it plays; so with all that follow
  void Pause(On on = nullptr) const;
  void Resume(On on = nullptr) const;
  void SetParameter(const std::string& parameter, float value, On on = nullptr) const;
  void SetVolume(float value, On on) const;  // 0 to 1
  void Switch(const std::string& id, On on = nullptr) const;
  bool IsPlaying(On on = nullptr) const;
};
