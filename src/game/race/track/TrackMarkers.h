#pragma once
#include "core/Layers.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

// Small components that mark objects of a track.

// A trigger that disappears once the player has reached it.
class Waypoint : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};

// A waypoint in front of a destination at the end of a road.
class EndZoneTrigger : public Waypoint {};

// ---- instructions for content/tracks/Dressing.h, which builds the roadside objects of a track piece and removes these components

// Merges the meshes of all objects below this one.
class MeshCombineParent : public engine::Component {};

// Puts the object on the ground.
class GroundAlign : public engine::Component {
 public:
  float yPaddingOnGroundPin = .5f;  // m above the ground
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { DestroyAtFrameEnd(); }  // races don't need this component

  // ---- not used by templates yet
  bool adoptGroundNormal = false;            // tilts the object like the ground
  float groundNormalPercentage = 1;          // amount of tilt, from 0 to 1
  engine::Vector3 grondNormalOffset{0};      // additional rotation in degrees
  bool liveSnap = false;                     // keeps this component, so that the object can be aligned again
  int layerMask = LayerMasks::EngineGround;  // layers that count as ground; has no effect yet
};

// ---- not used by levels yet

namespace KovraEngine {
// Marks a single object for merging. MeshCombineParent needs no such marks, since it merges all objects below its own.
class CombinableObject : public engine::Component {};
}  // namespace KovraEngine

// Marks the collider of an invisible wall. Has no effect.
class InvisWall : public engine::Component {};

// Belongs on a trigger. Wrecks the player's car as soon as an object of the layer EngineDeath enters the trigger.
class DeathCollider : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};
