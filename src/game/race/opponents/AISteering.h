#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Static.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/CarInput.h"

namespace KovraEngine {

class DriftHandling;

ENUM(TARGETING_MODE, trackNodes, objectTarget)

// The computer at the wheel: of rivals always, of the player's car when the game takes it over; there it follows the
// driving line all the same, for whoever asks where the car is on it. It only steers and boosts: how fast a rival goes is
// decided by its logic (RaceOpponentLogic and its neighbours).
//   AISteering.cpp           set-up, the frame, where to go
//   AISteeringNodes.cpp      the nodes it knows, which are near, which branch it takes, points ahead
//   AISteeringControl.cpp    how it gets there: the wheel, other cars, walls, boost; how much of each, and by what chance, stands
//                            in DriverTuning.h
class AISteering : public CarInput {
 public:
  struct AheadPointData {  // a place further along the line
    engine::Vector3 Position{0}, Forward{0};
    engine::Vector3 NavigatorPosition{0}, NavigatorPositionOnPath{0};  // of the car
    engine::Ref<AISteeringNode> NodeA, NodeB;                          // that it lies between
  };

  void Setup() override;
  bool HasInput() const override { return true; }
  bool HasControl() const;  // also while a scripted sequence drives
  void SetHasControl(bool to) { _hasControl = to; }
  void AILogic();  // each frame in which time goes on
  void EachFrame() override;

  // ---- the driving line
  void AddTrackNodeRange(const std::vector<engine::Ref<AISteeringNode>>& nodes);
  void PreDetermineAltChoicesOnNodeList(const std::vector<engine::Ref<AISteeringNode>>& nodes);
  void InitNodes();  // the car stands somewhere else
  void Reset();      // forgets all but the level's own nodes
  void ResetLTP();   // looks straight ahead
  engine::Ref<AISteeringNode> NearestNode() const { return _nearestNode; }
  engine::Ref<AISteeringNode> NearestNodeInFront() const { return _nearestNodeInFront ? _nearestNodeInFront : _nearestNode; }
  engine::Ref<AISteeringNode> LastNodePassed() const { return _lastNodePassed; }
  engine::Ref<AISteeringNode> GetNextNode(engine::Ref<AISteeringNode> fromNode) const;  // on the branch it has chosen
  const std::vector<engine::Ref<AISteeringNode>>& GetNearbyNodesNonAlloc() const { return _nearbyNodes; }  // the nearest first
  bool HasAtleastThreeNodesAhead() const { return _nearestNode && _nearestNode->nextNode && _nearestNode->nextNode->nextNode; }
  engine::Vector3 GetCurrentPositionOnSteeringPath() const;
  bool TryFindPointAheadOnSteeringPath(float distance, AheadPointData& data) const;

  // ---- where it goes
  void SetTargetTransform(engine::Ref<engine::Transform> t) { _targetTransform = t; }
  engine::Vector3 TargetPosition() const { return _targetPosition; }
  float DistanceToTarget() const { return engine::SqrMagnitude(_targetPosition - Place()); }  // m²
  float VelProbeDanger() const { return engine::Clamp01(1 - velCollisionRayProbeP); }         // 0: free for 100 m ahead

  TARGETING_MODE targetingMode = TARGETING_MODE::trackNodes;
  bool canMakeAltPathDecisions = true;
  float easeIn = 0, easeInDuration = 2;  // s over which it takes the wheel
  float maxSteer = 1;
  float lateralOffset = 0;  // where on the road it likes to drive, -1 to 1

  void Declare(engine::Declaration& d) override;

 private:
  using Node = engine::Ref<AISteeringNode>;
  engine::Vector3 Place() const { return object->Transform()->Position(); }
  bool CanSteer() const;  // it has the wheel, and the race is on

  // AISteering.cpp
  void FollowTrack();
  engine::Vector3 FindTargetPoint() const;
  engine::Vector3 PointBeside(engine::Transform& target);
  void UpdateLastNodePassed();
  void MarkAims() const;

  // AISteeringNodes.cpp
  void AddMissingLevelNodes();
  void GetNearNodesFromFarList();
  void GetNearestNode();
  void UpdateTrackNodes();
  Node ChooseTargetNode() const;
  bool IsOnAltPath() const;
  bool HasChosen(Node branch) const;
  bool CheckLOSToPoint(engine::Vector3 point) const;

  // AISteeringControl.cpp
  void AnalyseForwardDanger();
  void UseBoost();
  bool MayBoost();
  bool HasLongWayAhead(const DriftHandling& handling) const;
  bool IsSlow(const DriftHandling& handling, float tank) const;
  bool Crawls(const DriftHandling& handling, float tank) const;
  bool IsToldToBoost(const DriftHandling& handling, float tank) const;
  void CalculatePrimarySteeringAngle(float swerveRadius);
  struct Bend {
    float share = 0, counterSteer = 0;  // share of a right angle
  };
  Bend AnticipateBend() const;
  float Wander(float swerveRadius);
  void CalculateVehicleAvoidance();
  void CalculateCrashPreventionFromSideProbes();
  float ProbeSide(engine::Vector3 origin, float heading, float endHeight);

  bool _hasControl = false;
  std::vector<Node> _allNodes, _nearbyNodes;
  std::vector<std::pair<Node, bool>> _pathChoices;  // by a branch's first node, made once for each
  Node _nearestNode, _nearestNodeInFront, _targetNode, _lastNodePassed;
  bool _isOnAltPath = false;
  float _farNodeRecheckTimer = 0, _nearNodeCheckTimer = 0;  // s
  static constexpr float nearNodeCheckInterval = .33f;      // s
  static engine::Static<float> _ncTimerGlobalOffset;        // below that: drivers search at different times

  engine::Ref<engine::Transform> _targetTransform;
  engine::Vector3 _targetPosition{0}, _lerpedTargetPosition{0};
  float targetRHS = 1;  // side of the target that it aims for

  float _initialSteerBuffer = 0;  // after a reset it takes hold of the wheel slowly
  float _currentSwerveRadius = 0;
  float velCollisionRayProbeP = 0;        // free share of the way ahead
  float _probeLeft = 0, _probeRight = 0;  // away from a wall on the other side
  float _outputEased = 0, _vehicleAvoidanceEased = 0, _sideAvoidanceEased = 0;
  float _wanderSineF = .015f, _wanderSine = 0, _wanderStrengthSine = 0, _easedWanderStrength = 0;
  float _velocityYaw = 0;     // radians, 0 to 2π
  float _timeSinceBoost = 0;  // s
};

}  // namespace KovraEngine
