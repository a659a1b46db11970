/*
 * Holds the state of the computer driver: whether it has the wheel, where on the road it likes to
 * be, whether it may pick branches, and how far it has eased in. The path queries pass their own
 * name to engine::NotBuilt.
 */
#pragma once
#include "engine/core/NotBuilt.h"
#include "race/track/AISteeringNode.h"
#include "vehicle/physics/CarInput.h"

namespace KovraEngine {

// The computer at the wheel: of rivals always, of the player's car when the game takes it over.
class AISteering : public CarInput {
 public:
  void Setup() override { engine::NotBuilt("AISteering::Setup"); }
  bool HasControl() const { return hasControl; }
  void SetHasControl(bool to) { hasControl = to; }
  float lateralOffset = 0;                             // where on the road it likes to drive, -1 to 1
  bool TryFindPointAheadOnSteeringPath(float, engine::Vector3&, engine::Vector3&) const { return engine::NotBuilt("AISteering::TryFindPointAheadOnSteeringPath"); }
  bool canMakeAltPathDecisions = true;
  // Steering is scaled by easeIn / easeInDuration, and easeIn grows with game time until it
  // reaches the duration. Equal defaults mean full steering at once; for a gradual takeover set
  // easeIn back to 0. It also scales the push away from walls, by its square.
  float easeIn = 1, easeInDuration = 1;                // s over which it takes over

  engine::Ref<AISteeringNode> NearestNode() const { return engine::NotBuilt("AISteering::NearestNode"); }
  engine::Ref<AISteeringNode> NearestNodeInFront() const { return engine::NotBuilt("AISteering::NearestNodeInFront"); }
  engine::Ref<AISteeringNode> LastNodePassed() const { return engine::NotBuilt("AISteering::LastNodePassed"); }
  engine::Vector3 TargetPosition() const { return engine::NotBuilt("AISteering::TargetPosition"); }
  float VelProbeDanger() const { return engine::NotBuilt("AISteering::VelProbeDanger"); }        // 0 to 1
  bool HasAtleastThreeNodesAhead() const { engine::NotBuilt("AISteering::HasAtleastThreeNodesAhead"); return true; }
  void Reset() { engine::NotBuilt("AISteering::Reset"); }
  void ResetLTP() { engine::NotBuilt("AISteering::ResetLTP"); }
  void InitNodes() { engine::NotBuilt("AISteering::InitNodes"); }
  void AddTrackNodeRange(const std::vector<engine::Ref<AISteeringNode>>&) { engine::NotBuilt("AISteering::AddTrackNodeRange"); }
  void PreDetermineAltChoicesOnNodeList(const std::vector<engine::Ref<AISteeringNode>>&) { engine::NotBuilt("AISteering::PreDetermineAltChoicesOnNodeList"); }

 private:
  // False at first, so the computer counts as driving only after SetHasControl(true).
  bool hasControl = false;
};

}  // namespace KovraEngine
