#pragma once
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

  void WakeRB(float bufferRecheckTimer);  // bufferRecheckTimer: minimum time awake, in s
  void WakeChildren();                    // separates its parts; only the first call has an effect
  void SettleOnGround();                  // puts it on the ground below immediately
  bool IsSleeping() const { return _isSleeping; }
  bool IsFlying() const;  // as debris, after a hit
  engine::CullingGroup::Sphere GetBoundingSphere() const;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void EachStep() override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtDestruction() override;

  // ---- not used by templates yet
  bool didShakeCamera = false;  // true: hitting it doesn't shake the camera

 private:
  bool HasBounds() const;            // true if it has a renderer
  engine::Bounds GetBounds() const;  // the object's bounds in world space; empty if HasBounds is false
  void PlayObjectAudio() const;
  engine::Ref<engine::RigidBody> _rb;
  bool _isSleeping = true;  // stays asleep until something hits it, whereas the physics also wakes bodies that merely touch others
  bool _firstUpdate = true;
  bool _didWakeChildren = false;
  float _reSleepCheckTimer = 0;  // s
};
