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

// Marks the collider of an invisible wall.
class InvisWall : public engine::Component {};

// For road design: Dressing::MergeMarkedMeshes merges the meshes of all objects below this one, and removes this component.
class MeshCombineParent : public engine::Component {};
namespace KovraEngine {
// For road design: has no effect, since all objects below a MeshCombineParent are merged. It is removed together with it.
class CombinableObject : public engine::Component {};
}  // namespace KovraEngine

// For road design: aligns the object with the ground. Dressing::AlignToGround evaluates this component, which is removed before the
// race.
class GroundAlign : public engine::Component {
 public:
  float yPaddingOnGroundPin = .5f;  // m above the ground
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { DestroyAtFrameEnd(); }

  // ---- not used by templates yet
  bool adoptGroundNormal = false;            // tilts the object like the ground
  float groundNormalPercentage = 1;          // amount of tilt, from 0 to 1
  engine::Vector3 grondNormalOffset{0};      // additional rotation in degrees
  bool liveSnap = false;                     // keeps this component during road design, so that the object is aligned repeatedly
  int layerMask = LayerMasks::EngineGround;  // layers that count as ground
};

// ---- not used by levels yet

// Belongs on a trigger. Wrecks the player's car as soon as an object of the layer EngineDeath enters the trigger.
class DeathCollider : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};
