#pragma once
#include <vector>
#include "core/MonoSingleton.h"

class SmashableObject;

// Activates only those loose objects (SmashableObject) that are near the player, since hundreds of them would slow down the
// physics. Objects that are still flying far behind the player are put on the ground.
class UpdatableObjectManager : public MonoSingleton<UpdatableObjectManager> {
 public:
  static constexpr float UpdateTime = .471f;                   // s between updates
  static constexpr float SmashableObjectUpdateDistance = 174;  // m from the player; grows above 100 km/h
  void AddSmashableObject(engine::Ref<SmashableObject> obj);   // the next frame decides whether it is active
  void RemoveSmashableObject(engine::Ref<SmashableObject> obj);
  void Clear();  // removes all objects from the list
  void EachFrame() override;

  // For the track tester: activates the objects near `core` instead of those near the player. null: near the player again
  void SetCoreObject(engine::Ref<engine::SceneObject> core);

  // ---- not called by the game yet
  int ActiveSmashables() const { return activeSmashables; }  // number of active objects at the last update

 protected:
  void OnAwake() override {}
  void OnDestroyed() override { Clear(); }

 private:
  engine::Vector3 Center() const;  // near this position, objects are active
  void UpdateSmashableObjects();
  void UpdateRadius();
  std::vector<engine::Ref<SmashableObject>> smashableObjects;
  engine::Ref<engine::SceneObject> CoreObject;   // see SetCoreObject; null: the player's car
  float timeSinceUpdate = 0;                     // s
  float radius = SmashableObjectUpdateDistance;  // m, depending on the player's speed
  int activeSmashables = 0;
};
