#pragma once
#include <vector>
#include "core/MonoSingleton.h"

class SmashableObject;

// Activates only those loose objects that are near the player, or near the object that the camera watches instead. Objects that are
// still flying far behind the player are put on the ground.
class UpdatableObjectManager : public MonoSingleton<UpdatableObjectManager> {
 public:
  static constexpr float UpdateTime = .471f;                   // s between updates
  static constexpr float SmashableObjectUpdateDistance = 174;  // m, up to 100 km/h; further at speed
  void AddSmashableObject(engine::Ref<SmashableObject> obj);   // the next frame decides whether it is active
  void RemoveSmashableObject(engine::Ref<SmashableObject> obj);
  void SetCoreObject(engine::Ref<engine::SceneObject> core);  // the object that the camera watches; null: the player's car
  void UpdateSmashableObjects();
  void Clear();  // removes all objects from the list
  void EachFrame() override;

  // ---- not called by the game yet
  int ActiveSmashables() const { return activeSmashables; }  // at the last update

 protected:
  void OnAwake() override {}
  void OnDestroyed() override { Clear(); }

 private:
  void UpdateRadius();
  std::vector<engine::Ref<SmashableObject>> smashableObjects;
  engine::Ref<engine::SceneObject> CoreObject;
  float currentTimeBetween = 0;                  // s
  float radius = SmashableObjectUpdateDistance;  // m, depending on the player's speed
  int activeSmashables = 0;
};
