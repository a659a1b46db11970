#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Static.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/CarInput.h"

namespace KovraEngine {

class DriftHandling;

// What the driver steers towards: the driving line, or an object, which only tests use.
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
    engine::Vector3 NavigatorPosition{0};        // position of the car
    engine::Vector3 NavigatorPositionOnPath{0};  // the point of the driving line that is nearest to the car
    // The nodes before and after the point. If the point lies before the car's nearest node, NodeA is the nearest node and NodeB
    // the node after it. NodeB is null beyond the last node.
    engine::Ref<AISteeringNode> NodeA;
    engine::Ref<AISteeringNode> NodeB;
  };

  void Setup() override;
  bool HasInput() const override { return true; }
  bool HasControl() const;  // true after SetHasControl(true), and while a scripted sequence drives
  void SetHasControl(bool to) { _hasControl = to; }
  void EachFrame() override;

  // ---- the driving line
  void AddTrackNodeRange(const std::vector<engine::Ref<AISteeringNode>>& nodes);
  // Decides which of the branches that begin at these nodes the driver will take.
  void PreDetermineAltChoicesOnNodeList(const std::vector<engine::Ref<AISteeringNode>>& nodes);
  void InitNodes();  // call after the car has been moved
  void Reset();      // forgets all nodes except the level's own
  void ResetLTP();   // resets the smoothed ("lerped") target position to straight ahead
  engine::Ref<AISteeringNode> NearestNode() const { return _nearestNode; }
  // Falls back to the nearest node, which may be behind the car, if none is in front.
  engine::Ref<AISteeringNode> NearestNodeInFront() const { return _nearestNodeInFront ? _nearestNodeInFront : _nearestNode; }
  engine::Ref<AISteeringNode> LastNodePassed() const { return _lastNodePassed; }
  engine::Ref<AISteeringNode> GetNextNode(engine::Ref<AISteeringNode> fromNode) const;  // follows the chosen branch
  const std::vector<engine::Ref<AISteeringNode>>& GetNearbyNodesNonAlloc() const { return _nearbyNodes; }  // nearest first
  bool HasAtleastThreeNodesAhead() const { return _nearestNode && _nearestNode->nextNode && _nearestNode->nextNode->nextNode; }
  engine::Vector3 GetCurrentPositionOnSteeringPath() const;
  // Finds the point of the driving line at this distance in m ahead of the car. Returns false if the car's nearest node is unknown
  // or the last one of the road. Beyond the end of the road, the point lies straight ahead of the car.
  bool TryFindPointAheadOnSteeringPath(float distance, AheadPointData& data) const;

  // ---- target
  engine::Vector3 TargetPosition() const { return _targetPosition; }
  // 0: the road is clear for 100 m in the direction of movement; 1: a wall is right ahead.
  float VelProbeDanger() const { return engine::Clamp01(1 - velCollisionRayProbeP); }

  TARGETING_MODE targetingMode = TARGETING_MODE::trackNodes;
  float easeIn = 0;          // time in s since the AI began to take control
  float easeInDuration = 2;  // time in s that the AI takes to gain full control
  float maxSteer = 1;
  float lateralOffset = 0;  // preferred position across the road, -1 to 1

  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  bool canMakeAltPathDecisions = true;  // has no effect: all drivers choose branches
  void SetTargetTransform(engine::Ref<engine::Transform> t) { _targetTransform = t; }
  float DistanceToTarget() const { return engine::SqrMagnitude(_targetPosition - CarPosition()); }  // squared, in m²

 private:
  using Node = engine::Ref<AISteeringNode>;
  engine::Vector3 CarPosition() const { return object->Transform()->Position(); }
  bool CanSteer() const;  // true if the AI is in control and the race has started

  // AISteering.cpp
  void AILogic();  // drives for one frame
  void Steer();
  void FollowTrack();
  engine::Vector3 FindTargetPoint() const;
  engine::Vector3 PointBeyondNearestNode() const;
  engine::Vector3 PointBeside(engine::Transform& target);
  void UpdateLastNodePassed();
  void DrawDebugArrows();

  // AISteeringNodes.cpp
  void AddMissingLevelNodes();
  void UpdateNearbyNodes();  // chooses them from all nodes
  void UpdateNearestNode();  // also updates the nearest node in front
  void UpdateNearestNodeInFront();
  void SearchAllNodesForNearest();
  void UpdateTrackNodes();
  Node ChooseTargetNode() const;
  bool IsOnAltPath() const;
  bool HasChosen(Node branch) const;
  bool CheckLOSToPoint(engine::Vector3 point) const;

  // AISteeringBoost.cpp
  static bool Happens(float probability);  // returns true with this probability
  void UseBoost();
  bool IsBoostAllowed();
  bool IsBoostRecommended(const DriftHandling& handling, float boostLevel) const;
  // Each of these functions draws a random number if all other conditions are met.
  bool ShouldSprint(const DriftHandling& handling) const;
  bool ShouldBoostWhenSlow(const DriftHandling& handling, float boostLevel) const;
  bool ShouldBoostWhenCrawling(const DriftHandling& handling, float boostLevel) const;

  // AISteeringControl.cpp
  void AnalyseForwardDanger();
  void CalculatePrimarySteeringAngle();
  struct Bend {
    float sharpness = 0;  // share of a right angle
    float counterSteer = 0;
  };
  Bend AnticipateBend() const;
  float UpdateWander();
  float SharpnessOfFork() const;
  void CalculateVehicleAvoidance();
  void CalculateCrashPreventionFromSideProbes();
  void ProbeSides();  // updates the danger on both sides
  float ProbeSide(engine::Vector3 origin, float heading, float endHeight);

  bool _hasControl = false;

  // ---- nodes
  std::vector<Node> _allNodes;
  std::vector<Node> _nearbyNodes;  // nearest first
  struct PathChoice {
    Node branch;  // its first node
    bool isTaken;
  };
  std::vector<PathChoice> _pathChoices;  // decided once per branch
  Node _nearestNode;
  Node _nearestNodeInFront;
  Node _targetNode;
  Node _lastNodePassed;  // the nearest node while it was still ahead; see UpdateLastNodePassed
  bool _isOnAltPath = false;
  float _farNodeRecheckTimer = 0;                       // s since the last update of _nearbyNodes
  float _nearNodeCheckTimer = 0;                        // s until the next update of _nearestNode
  static constexpr float nearNodeCheckInterval = .33f;  // s
  // The first _nearNodeCheckTimer of the next driver. It differs between drivers, so that they don't all search in the same frame.
  static engine::Static<float> _ncTimerGlobalOffset;

  // ---- target
  engine::Ref<engine::Transform> _targetTransform;  // for TARGETING_MODE::objectTarget
  engine::Vector3 _targetPosition{0};
  engine::Vector3 _lerpedTargetPosition{0};  // follows _targetPosition smoothly
  float targetRHS = 1;                       // side of the target object to aim for: -1 left, 1 right

  // ---- steering
  float _initialSteerBuffer = 0;  // factor of the steering, which fades in after a reset
  float _outputEased = 0;         // smoothed steering; the car gets it with more strength
  float _velocityYaw = 0;         // direction of movement, clockwise from +z in radians, 0 to 2π

  // ---- steering round cars and walls
  float _vehicleAvoidanceEased = 0;
  float _sideAvoidanceEased = 0;
  float velCollisionRayProbeP = 0;  // squared share of the 100 m ahead that is clear
  // Danger from walls beside the car, 0 to 1. The fields are named after the direction in which the car evades.
  float _probeLeft = 0;
  float _probeRight = 0;
  float DangerOnRight() const { return _probeLeft; }
  float DangerOnLeft() const { return _probeRight; }

  // ---- random deviation from the driving line: the product of two sine waves, see UpdateWander
  float _currentSwerveRadius = 0;  // m; scales the deviation
  float _wanderSineF = .015f;      // radians per frame
  float _wanderSine = 0;           // phase in radians
  float _wanderStrengthSine = 0;   // phase of the second wave
  float _easedWanderStrength = 0;

  float _timeSinceBoost = 0;  // s
};

}  // namespace KovraEngine
