#pragma once
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "engine/physics/Contact.h"
#include "engine/render/CullingGroup.h"

ENUM(SmashableType, Default, Barrel, Fence, Box, Billboard, Table, Lightpole)  // determines the sound

// A loose object beside the road. It stays asleep until something hits it. Then it flies off, its parts come loose, and the player
// gets points. At rest, it falls asleep again.
class SmashableObject : public engine::Component {
 public:
  int value = 0;  // points for the player who hits it
  SmashableType type = SmashableType::Default;
  bool didShakeCamera = false;  // true: hitting it doesn't shake the camera

  void WakeRB(float bufferRecheckTimer);  // bufferRecheckTimer: minimum time awake, in s
  void WakeChildren();                    // separates its parts; only the first call has an effect
  void SettleOnGround();                  // puts it on the ground below immediately
  bool IsSleeping() const { return _isSleeping; }
  bool IsFlying() const;             // as debris, after a hit
  bool HasBounds() const;            // true if it has a renderer
  engine::Bounds GetBounds() const;  // in world space; empty if HasBounds is false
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
  bool _isSleeping = true;
  bool _firstUpdate = true;
  bool _didWakeChildren = false;
  float _reSleepCheckTimer = 0;  // s
};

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
  std::vector<engine::Ref<SmashableObject>> smashableObjects;
  engine::Ref<engine::SceneObject> CoreObject;
  float currentTimeBetween = 0;                  // s
  float radius = SmashableObjectUpdateDistance;  // m, depending on the player's speed
  int activeSmashables = 0;
};
