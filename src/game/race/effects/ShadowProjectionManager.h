#pragma once
#include <vector>
#include "core/MonoSingleton.h"

namespace engine {
class Projector;
}

namespace KovraEngine {

// Disables the soft shadows below race cars that are too far away to be seen, measured from the player's car or from the car that a
// cinematic shows instead. Checks a few times per second. Each race has one.
class ShadowProjectionManager : public MonoSingleton<ShadowProjectionManager> {
 public:
  static constexpr float shadowProjectionRenderingDistance = 174;  // m from which on shadows are disabled

  static void Add(engine::Ref<engine::Projector> shadow);     // does nothing outside a race
  void SetCoreObject(engine::Ref<engine::SceneObject> core);  // the car that is shown; null: the player's car
  void EnableProjectors(bool enable);                         // shows or hides the shadows of all cars, including traffic
  bool ProjectorsEnabled() const { return projectorsEnabled; }
  void EachFrame() override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  static constexpr float UpdateTimeProjectors = .348f;                 // s of game time between two checks
  void ForceStartUpdate() { timeSinceUpdate = UpdateTimeProjectors; }  // checks in the next frame
  void UpdateShadowProjectors();
  std::vector<engine::Ref<engine::Projector>> shadowProjectors;
  engine::Ref<engine::SceneObject> CoreObject;   // null: the player's car
  float timeSinceUpdate = UpdateTimeProjectors;  // s
  bool projectorsEnabled = true;
};

}  // namespace KovraEngine
