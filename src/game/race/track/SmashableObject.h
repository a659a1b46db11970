#pragma once
#include "engine/core/EnumNames.h"
#include "engine/physics/Contact.h"
#include "engine/render/CullingGroup.h"

namespace KovraEngine {
class DriftCar;
}

// Determines the sound when the object is hit. Barrels and fences have sounds of their own, all others sound like a box.
ENUM(SmashableType, Default, Barrel, Fence, Box, Billboard, Table, Lightpole)

// A loose object beside the road. It stays asleep until something hits it. Then it flies off, its parts come loose, and the player
// gets points. At rest, it falls asleep again.
class SmashableObject : public engine::Component {
 public:
  int value = 0;  // points for the player who hits it
  SmashableType type = SmashableType::Default;

  void WakeRB(float minTimeAwake);  // wakes the object for at least this many s
  void SettleOnGround();            // puts it on the ground below immediately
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

  // ---- not used by templates yet
  bool didShakeCamera = false;  // true: hitting the object doesn't shake the camera

 private:
  void PlayObjectAudio() const;
  void WakeChildren();  // separates its parts; only the first call has an effect
  void OnHitByCar(KovraEngine::DriftCar& car) const;

  engine::Ref<engine::RigidBody> _rb;
  bool _isSleeping = true;   // until something hits it
  bool _firstUpdate = true;  // until its first physics step, in which it settles; contacts don't count
  bool _didWakeChildren = false;
  float _reSleepCheckTimer = 0;  // s until it is checked whether the object is at rest
};
