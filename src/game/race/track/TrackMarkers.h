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

// For road design: the objects below it that are marked as CombinableObject are merged. Dressing::MergeMarkedMeshes merges them,
// and removes both marks.
class MeshCombineParent : public engine::Component {};
namespace KovraEngine {
// For road design: may be merged with others below the same MeshCombineParent.
class CombinableObject : public engine::Component {};
}  // namespace KovraEngine

// For road design: aligns the object with the ground. Dressing::AlignToGround evaluates it; it doesn't exist during races.
class GroundAlign : public engine::Component {
 public:
  float yPaddingOnGroundPin = .5f;  // m above the ground
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { DestroyAtFrameEnd(); }

  // ---- not used by templates yet
  bool adoptGroundNormal = false;            // tilts the object like the ground
  float groundNormalPercentage = 1;          // amount of tilt, from 0 to 1
  engine::Vector3 grondNormalOffset{0};      // additional rotation in degrees
  bool liveSnap = false;                     // keeps the mark during road design, so that the object is aligned repeatedly
  int layerMask = LayerMasks::EngineGround;  // layers that count as ground
};

// ---- not used by levels yet

// For a trigger: the player's car crashes when something deadly enters it.
class DeathCollider : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};
