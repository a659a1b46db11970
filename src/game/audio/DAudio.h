#pragma once
#include <string>
#include "engine/core/Scene.h"
#include "game/data/DData.h"

// A sound: the game identifies it by its row, AudioManager by its event name.
class DAudio : public DData {
 public:
  using ObjectRef = engine::Ref<engine::SceneObject>;
  std::string eventName;

  // Plays the sound at the position of the emitter, or with its full volume everywhere if there is none.
  void Play(ObjectRef emitter = nullptr) const;

  // Without an emitter, these functions apply to the sound wherever it plays.
  void Stop(ObjectRef emitter = nullptr) const;
  void Pause(ObjectRef emitter = nullptr) const;
  void Resume(ObjectRef emitter = nullptr) const;
  void SetParameter(const std::string& parameter, float value, ObjectRef emitter = nullptr) const;
  void Switch(const std::string& id, ObjectRef emitter = nullptr) const;  // chooses a variant, such as that for a wet road
  bool IsPlaying(ObjectRef emitter = nullptr) const;
  void SetVolume(float value, ObjectRef emitter) const;  // 0 to 1
};
