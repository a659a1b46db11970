#pragma once
#include "engine/core/Scene.h"
#include "game/data/DData.h"

// A sound: the game identifies it by its row, the sound layer by its event name. Played on an object, it is positioned there.
class DAudio : public DData {
 public:
  using On = engine::Ref<engine::SceneObject>;
  std::string eventName;

  void Play(On on = nullptr) const;
  void Stop(On on = nullptr) const;  // without an object: everywhere it plays; likewise in the functions below
  void Pause(On on = nullptr) const;
  void Resume(On on = nullptr) const;
  void SetParameter(const std::string& parameter, float value, On on = nullptr) const;
  void SetVolume(float value, On on) const;  // 0 to 1
  void Switch(const std::string& id, On on = nullptr) const;
  bool IsPlaying(On on = nullptr) const;
};
