#pragma once
#include <utility>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Static.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/CarInput.h"

namespace KovraEngine {

class DriftHandling;

ENUM(TARGETING_MODE, trackNodes, objectTarget)

// The AI driver. It steers rivals, and the player's car when the game takes control; at other times it still tracks the player's
// position on the driving line for other systems. It controls steering and boost only: the speed of a rival is set by its logic
// (RaceOpponentLogic and others).
//   AISteering.cpp           set-up, frame updates, choice of the target
//   AISteeringNodes.cpp      search for steering nodes, choice of branches, points ahead
//   AISteeringControl.cpp    steering, avoidance of cars and walls
//   AISteeringBoost.cpp      boost
// Weights and probabilities are in DriverTuning.h.
class AISteering : public CarInput {
 public:
  struct AheadPointData {  // a point further along the driving line
    engine::Vector3 Position{0};
    engine::Vector3 Forward{0};
    engine::Vector3 NavigatorPosition{0};        // of the car
    engine::Vector3 NavigatorPositionOnPath{0};  // of the car, projected on to the driving line
    engine::Ref<AISteeringNode> NodeA;           // the node before the point
    engine::Ref<AISteeringNode> NodeB;           // the node after it
  };

  void Setup() override;
  bool HasInput() const override { return true; }
  bool HasControl() const;  // true after SetHasControl, and while a scripted sequence drives
  void SetHasControl(bool to) { _hasControl = to; }
  void AILogic();  // called each frame unless the game is paused
  void EachFrame() override;

  // ---- the driving line
  void AddTrackNodeRange(const std::vector<engine::Ref<AISteeringNode>>& nodes);
  void PreDetermineAltChoicesOnNodeList(const std::vector<engine::Ref<AISteeringNode>>& nodes);
  void InitNodes();  // call after the car has been moved
  void Reset();      // forgets all nodes except the level's own
  void ResetLTP();   // resets the smoothed target position to straight ahead
  engine::Ref<AISteeringNode> NearestNode() const { return _nearestNode; }
  engine::Ref<AISteeringNode> NearestNodeInFront() const { return _nearestNodeInFront ? _nearestNodeInFront : _nearestNode; }
  engine::Ref<AISteeringNode> LastNodePassed() const { return _lastNodePassed; }
  engine::Ref<AISteeringNode> GetNextNode(engine::Ref<AISteeringNode> fromNode) const;  // follows the chosen branch
  const std::vector<engine::Ref<AISteeringNode>>& GetNearbyNodesNonAlloc() const { return _nearbyNodes; }  // nearest first
  bool HasAtleastThreeNodesAhead() const { return _nearestNode && _nearestNode->nextNode && _nearestNode->nextNode->nextNode; }
  engine::Vector3 GetCurrentPositionOnSteeringPath() const;
  bool TryFindPointAheadOnSteeringPath(float distance, AheadPointData& data) const;

  // ---- target
  engine::Vector3 TargetPosition() const { return _targetPosition; }
  float VelProbeDanger() const { return engine::Clamp01(1 - velCollisionRayProbeP); }  // 0 if the road is clear for 100 m

  TARGETING_MODE targetingMode = TARGETING_MODE::trackNodes;
  bool canMakeAltPathDecisions = true;
  float easeIn = 0;          // s since the AI has taken control
  float easeInDuration = 2;  // s until it has full control
  float maxSteer = 1;
  float lateralOffset = 0;  // preferred position across the road, -1 to 1

  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetTargetTransform(engine::Ref<engine::Transform> t) { _targetTransform = t; }
  float DistanceToTarget() const { return engine::SqrMagnitude(_targetPosition - CarPosition()); }  // m²

 private:
  using Node = engine::Ref<AISteeringNode>;
  engine::Vector3 CarPosition() const { return object->Transform()->Position(); }
  bool CanSteer() const;  // true if the AI is in control and the race has started

  // AISteering.cpp
  void FollowTrack();
  engine::Vector3 FindTargetPoint() const;
  engine::Vector3 PointBeyondNearestNode() const;
  engine::Vector3 PointBeside(engine::Transform& target);
  void UpdateLastNodePassed();
  void DrawDebugArrows() const;

  // AISteeringNodes.cpp
  void AddMissingLevelNodes();
  void UpdateNearbyNodes();  // chooses them from all nodes
  void UpdateNearestNode();  // updates the nearest node, and the nearest one ahead
  void SearchAllNodesForNearest();
  void UpdateTrackNodes();
  Node ChooseTargetNode() const;
  bool IsOnAltPath() const;
  bool HasChosen(Node branch) const;
  bool CheckLOSToPoint(engine::Vector3 point) const;

  // AISteeringBoost.cpp
  static bool RandomExceeds(float threshold);  // draws a random number from 0 to 1
  void UseBoost();
  bool IsBoostAllowed();
  bool HasClearRoadAhead(const DriftHandling& handling) const;
  bool IsSlow(const DriftHandling& handling, float boostLevel) const;
  bool IsSlowWithLowBoost(const DriftHandling& handling, float boostLevel) const;
  bool IsBoostRecommended(const DriftHandling& handling, float boostLevel) const;

  // AISteeringControl.cpp
  void AnalyseForwardDanger();
  void CalculatePrimarySteeringAngle(float swerveRadius);
  struct Bend {
    float sharpness = 0;  // share of a right angle
    float counterSteer = 0;
  };
  Bend AnticipateBend() const;
  float ComputeWander(float swerveRadius);
  float SharpnessOfFork() const;
  void CalculateVehicleAvoidance();
  void CalculateCrashPreventionFromSideProbes();
  void ProbeSides();  // updates _probeLeft and _probeRight
  float ProbeSide(engine::Vector3 origin, float heading, float endHeight);

  bool _hasControl = false;
  std::vector<Node> _allNodes;
  std::vector<Node> _nearbyNodes;
  std::vector<std::pair<Node, bool>> _pathChoices;  // key: first node of a branch; decided once per branch
  Node _nearestNode;
  Node _nearestNodeInFront;
  Node _targetNode;
  Node _lastNodePassed;
  bool _isOnAltPath = false;
  float _farNodeRecheckTimer = 0;                       // s
  float _nearNodeCheckTimer = 0;                        // s
  static constexpr float nearNodeCheckInterval = .33f;  // s
  static engine::Static<float> _ncTimerGlobalOffset;    // staggers the node searches of different drivers

  engine::Ref<engine::Transform> _targetTransform;
  engine::Vector3 _targetPosition{0};
  engine::Vector3 _lerpedTargetPosition{0};
  float targetRHS = 1;  // side of the target object to aim for: -1 left, 1 right

  float _initialSteerBuffer = 0;  // fades in the steering after a reset
  float _currentSwerveRadius = 0;
  float velCollisionRayProbeP = 0;  // squared share of the 100 m ahead that is clear
  float _probeLeft = 0;             // strength of steering to the left, away from a wall on the right
  float _probeRight = 0;            // strength of steering to the right
  float _outputEased = 0;
  float _vehicleAvoidanceEased = 0;
  float _sideAvoidanceEased = 0;
  float _wanderSineF = .015f;
  float _wanderSine = 0;
  float _wanderStrengthSine = 0;
  float _easedWanderStrength = 0;
  float _velocityYaw = 0;     // radians, 0 to 2π
  float _timeSinceBoost = 0;  // s
};

}  // namespace KovraEngine
