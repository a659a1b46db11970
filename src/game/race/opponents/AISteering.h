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
//   AISteering.cpp            set-up, steps of each frame, target position
//   AISteeringNodes.cpp       the nodes of the driving line around the car
//   AISteeringRoute.cpp       choice of branches and of the target node, points ahead
//   AISteeringControl.cpp     steering towards the target
//   AISteeringAvoidance.cpp   steering round cars and walls
//   AISteeringBoost.cpp       boost
class AISteering : public CarInput {
 public:
  using Node = engine::Ref<AISteeringNode>;
  using Nodes = std::vector<Node>;

  struct AheadPointData {  // a point further along the driving line
    engine::Vector3 Position{0};
    engine::Vector3 Forward{0};
    engine::Vector3 NavigatorPosition{0};        // position of the car
    engine::Vector3 NavigatorPositionOnPath{0};  // the point of the driving line that is nearest to the car
    // The nodes before and after the point. If the point lies before the car's nearest node, NodeA is the nearest node and NodeB
    // the node after it. NodeB is null beyond the last node.
    Node NodeA;
    Node NodeB;
  };

  void Setup() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- control of the car
  bool HasInput() const override { return true; }
  bool HasControl() const;  // true after SetHasControl(true), and while a scripted sequence drives
  void SetHasControl(bool to) { _hasControl = to; }
  float easeIn = 0;          // time in s since the AI began to take control
  float easeInDuration = 2;  // time in s that the AI takes to gain full control
  float maxSteer = 1;

  // ---- known nodes of the driving line
  void AddTrackNodeRange(const Nodes& nodes);
  // Decides which of the branches that begin at these nodes the driver will take.
  void PreDetermineAltChoicesOnNodeList(const Nodes& nodes);
  void InitNodes();                                                     // call after the car has been moved
  void Reset();                                                         // removes all nodes except the level's own
  const Nodes& GetNearbyNodesNonAlloc() const { return _nearbyNodes; }  // nearest first

  // ---- place on the driving line
  Node NearestNode() const { return _nearestNode; }
  // Falls back to the nearest node, which may be behind the car, if none is in front.
  Node NearestNodeInFront() const { return _nearestNodeInFront ? _nearestNodeInFront : _nearestNode; }
  Node LastNodePassed() const { return _lastNodePassed; }  // where the car respawns
  Node GetNextNode(Node fromNode) const;                   // follows the chosen branch
  bool HasAtleastThreeNodesAhead() const { return _nearestNode && _nearestNode->nextNode && _nearestNode->nextNode->nextNode; }
  engine::Vector3 GetCurrentPositionOnSteeringPath() const;
  // Finds the point of the driving line at this distance in m ahead of the car. Returns false if the car's nearest node is unknown
  // or the last one of the road. Beyond the end of the road, the point lies straight ahead of the car.
  bool TryFindPointAheadOnSteeringPath(float distance, AheadPointData& data) const;

  // ---- target
  TARGETING_MODE targetingMode = TARGETING_MODE::trackNodes;
  engine::Vector3 TargetPosition() const { return _targetPosition; }
  void ResetLTP();  // resets the smoothed ("lerped") target position to straight ahead
  // 0: the road is clear for 100 m in the direction of movement; 1: a wall is right ahead.
  float VelProbeDanger() const { return engine::Clamp01(1 - velCollisionRayProbeP); }

  // ---- not used by the game yet
  float lateralOffset = 0;              // position across the road, -1 to 1; CarManager sets it, but no driver follows it
  bool canMakeAltPathDecisions = true;  // has no effect: all drivers choose branches
  void SetTargetTransform(engine::Ref<engine::Transform> t) { _targetTransform = t; }
  float DistanceToTarget() const { return engine::SqrMagnitude(_targetPosition - CarPosition()); }  // squared, in m²

 private:
  engine::Vector3 CarPosition() const { return object->Transform()->Position(); }
  static bool Happens(float probability);  // draws a random number; returns true with this probability

  // ---- steps of each frame (AISteering.cpp)
  void AILogic();  // drives for one frame
  void FollowTrack();
  void FollowObject();
  engine::Vector3 FindTargetPoint() const;
  engine::Vector3 PointBeyondNearestNode() const;
  void UpdateLastNodePassed();
  bool CanSteer() const;  // true if the AI is in control and the race has started
  void Steer();
  void DrawDebugArrows();

  // ---- nodes (AISteeringNodes.cpp)
  void AddMissingLevelNodes();
  void UpdateNearbyNodes();         // chooses them from all nodes
  void UpdateNearestNode();         // chooses it from the nearby nodes
  void UpdateNearestNodeInFront();  // chooses it from the nearby nodes
  float SquaredDistanceTo(const AISteeringNode& node) const;
  bool IsAhead(const AISteeringNode& node) const;
  bool CheckLOSToPoint(engine::Vector3 point) const;  // LOS: line of sight

  // ---- route (AISteeringRoute.cpp)
  Node ChooseTargetNode() const;
  bool IsOnAltPath() const;
  bool HasChosen(Node branch) const;

  // ---- steering towards the target (AISteeringControl.cpp)
  struct Bend {
    float sharpness = 0;     // share of a right angle
    float counterSteer = 0;  // steering to the outside, before the bend
  };
  void CalculatePrimarySteeringAngle();  // sets mCurrentSteerBase
  float SteerInAir(float steer);
  float ControlShare();
  Bend AnticipateBend() const;
  float SharpnessOfFork() const;
  float UpdateWander();
  float SteerToTarget(float velocityError, float headingError) const;
  void EaseOutput(float wantedSteer, float velocityError);

  // ---- steering round cars and walls (AISteeringAvoidance.cpp)
  void AnalyseForwardDanger();                    // updates VelProbeDanger
  void CalculateVehicleAvoidance();               // adds to mCurrentSteerBase
  void CalculateCrashPreventionFromSideProbes();  // adds to mCurrentSteerBase
  void ProbeSides();                              // updates the danger on both sides
  float ProbeSide(engine::Vector3 origin, float heading, float endHeight);

  // ---- boost (AISteeringBoost.cpp)
  void UseBoost();
  bool IsBoostAllowed();
  bool CanSprint(const DriftHandling& handling) const;

  bool _hasControl = false;

  // ---- nodes
  Nodes _allNodes;
  Nodes _nearbyNodes;  // nearest first
  Node _nearestNode;
  Node _nearestNodeInFront;
  Node _lastNodePassed;            // the nearest node while it was still ahead; see UpdateLastNodePassed
  float _farNodeRecheckTimer = 0;  // s since the last update of _nearbyNodes
  float _nearNodeCheckTimer = 0;   // s until the next update of _nearestNode
  // The first _nearNodeCheckTimer of the next driver. It differs between drivers, so that they don't all search in the same frame.
  static engine::Static<float> _ncTimerGlobalOffset;

  // ---- route
  struct PathChoice {
    Node branch;  // its first node
    bool isTaken;
  };
  std::vector<PathChoice> _pathChoices;  // decided once per branch
  bool _isOnAltPath = false;             // true if the driver follows a branch
  Node _targetNode;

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
