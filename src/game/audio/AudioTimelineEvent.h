#pragma once
#include <string>
#include "game/audio/AudioManager.h"

namespace KovraAudio {

// ---- not used by the game yet

// Plays sounds on an object, for timelines and other events that call functions by name.
class AudioTimelineEvent : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> container;
  void Play(const std::string& eventName) { AudioManager::Play(eventName, container); }
  void Stop(const std::string& eventName) { AudioManager::Stop(eventName, container); }
  void Declare(engine::Declaration& d) override;
};

// A sound that was chosen from a list.
struct AudioHolder {
  std::string eventName;
  int editorIndex = 0;  // in the list
  void Play() const { AudioManager::Play(eventName); }
  void Stop() const { AudioManager::Stop(eventName); }
  bool IsNull() const { return eventName == "None"; }
};

}  // namespace KovraAudio
