#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "engine/physics/Contact.h"
#include "engine/render/CullingGroup.h"

ENUM(SmashableType, Default, Barrel, Fence, Box, Billboard, Table, Lightpole)  // by its sound

// Something loose beside the road. It lies still until something hits it; then it flies, its own parts come off, and the player
// gets points for it. At rest it falls asleep again.
class SmashableObject : public engine::Component {
 public:
  int value = 0;  // points for the player who hits it
  SmashableType type = SmashableType::Default;
  bool didShakeCamera = false;  // true: hitting it leaves the camera still

  void WakeRB(float bufferRecheckTimer);  // s for which it stays awake, whatever it does
  void WakeChildren();                    // once
  void LieDown();                         // on the ground below, at once
  bool IsSleeping() const { return _isSleeping; }
  bool IsFlying() const;             // as debris, after a hit
  bool HasBounds() const;            // something of it is drawn
  engine::Bounds GetBounds() const;  // in the world; else empty
  engine::CullingGroup::Sphere GetBoundingSphere() const;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void EachStep() override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtDestruction() override;

 private:
  void PlayObjectAudio() const;
  engine::Ref<engine::RigidBody> _rb;
  bool _isSleeping = true, _firstUpdate = true, _didWakeChildren = false;
  float _reSleepCheckTimer = 0;  // s
};

// Keeps only those loose things of a race switched on that are near the player, or near what is watched in his place. What still
// flies about well behind him lies down.
class UpdatableObjectManager : public MonoSingleton<UpdatableObjectManager> {
 public:
  static constexpr float UpdateTime = .471f;                   // s between passes
  static constexpr float SmashableObjectUpdateDistance = 174;  // m, up to 100 km/h; further at speed
  void AddSmashableObject(engine::Ref<SmashableObject> obj);   // the next frame decides about it
  void RemoveSmashableObject(engine::Ref<SmashableObject> obj);
  void SetCoreObject(engine::Ref<engine::SceneObject> core);  // that is watched; none: the player's car
  void UpdateSmashableObjects();
  void Clear();                                              // forgets all of them
  int ActiveSmashables() const { return activeSmashables; }  // at the last pass
  void EachFrame() override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override { Clear(); }

 private:
  std::vector<engine::Ref<SmashableObject>> smashableObjects;
  engine::Ref<engine::SceneObject> CoreObject;
  float currentTimeBetween = 0;                  // s
  float radius = SmashableObjectUpdateDistance;  // m, by the player's speed
  int activeSmashables = 0;
};
