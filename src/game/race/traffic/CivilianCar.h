#pragma once
#include <vector>
#include "core/Ranges.h"
#include "engine/physics/RigidBody.h"

namespace engine {
class ParticleSystem;
class Renderer;
}  // namespace engine
class MeshRendererVisibilityCallback;

namespace KovraEngine {

class DriftCar;
class TrafficNode;

// A traffic car. It follows its lane, keeps its distance, brakes for road blocks, and swerves when a race car comes straight at it.
// When it is hit, it becomes a loose body. The traffic manager takes it from a pool and returns it there.
//   CivilianCar.cpp          life cycle and crashes
//   CivilianCarDriving.cpp   driving
//   CivilianCarPanic.cpp     reaction to race cars that come straight at it
class CivilianCar : public engine::Component {
 public:
  enum class State {
    Driving,
    Panicking,   // brakes and swerves for a race car
    Stationary,  // parked, or stopped after a panic or at the end of the road
    Crashed,     // a loose body
  };

  engine::Ref<CivilianCar> Template;  // the template of which this is a copy

  // ---- set in the template
  FloatRange m_SpeedRange{15, 27};  // m/s
  float m_WheelBaseLength = 2;      // m
  float m_WheelRadius = .35f;       // m
  // Factor on the impulse that throws the car, and on its resistance to spinning. The mass of its body is always 1 t.
  float m_Mass = 1;
  bool m_AlwaysStationary = false;  // parked in the level
  std::vector<engine::Ref<engine::Transform>> m_Wheels;
  std::vector<engine::Ref<engine::Renderer>> m_Paint;
  std::vector<engine::Color> m_PaintColors;                                    // chosen at random for each use
  engine::Ref<MeshRendererVisibilityCallback> meshRendererVisibilityCallback;  // tells whether the car's body is visible
  engine::Ref<engine::ParticleSystem> m_CrashEffect;
  std::vector<engine::Ref<engine::SceneObject>> m_DeactivateOnCrash;  // lights and the like

  int Id() const { return mId; }
  engine::Ref<engine::RigidBody> RB() const { return mRigidBody; }
  bool IsVisible() const;
  bool IsCrashed() const { return mState == State::Crashed; }
  bool IsAtRest() const;                 // parked, stopped after a panic, or a wreck that hardly moves
  bool IsDead() const { return mDead; }  // the traffic manager can take it back

  void ResetState();  // call it before each use
  void Initialize(int id, const TrafficNode& spawnNode, int lane, engine::Vector3 spawnPosition);
  // Turns the car into a wreck that continues at its speed. torqueMultiplier: how fast it rolls over when it slides sideways.
  void SendFlyingB(float torqueMultiplier = 1);
  // These turn the car into a wreck, and throw it by an impulse of: magnitude × m_Mass × (2 × impactVelocity + upModifier upwards).
  // SendFlying throws the whole car, without spin. With SendFlyingFrom, the impulse acts at one point, so the car also spins.
  void SendFlying(engine::Vector3 impactVelocity, float magnitude, float upModifier);
  void SendFlyingFrom(engine::Vector3 sourcePosition, engine::Vector3 impactVelocity, float magnitude, float upModifier);
  void SpeedUp(float amount) { mSpeedAdjust += amount; }  // temporarily, in m/s; negative values brake
  // Returns true if no traffic car within 30 m is in that lane of the car's direction. The car itself counts, too.
  bool CheckLaneIsClearAtLocation(int lane) const;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void EachFrame() override;
  void EachStep() override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtContactEnd(const engine::Contact& contact) override;

  // ---- not used by templates yet
  engine::Ref<engine::SceneObject> m_DamagedModel;  // a model for wrecks; always hidden so far

 private:
  engine::Transform& OwnTransform() const { return *object->Transform(); }
  void SetCrashedState();
  engine::Vector3 CrashAndComputeImpulse(engine::Vector3 impactVelocity, float magnitude, float upModifier);
  void RollOver();
  void ResetBody();
  void RepairModel();
  void ApplyRandomPaint();
  void LimitCrashEffect();  // according to the graphics quality

  // ---- CivilianCarDriving.cpp

  // What the car does in each frame, and in each state.
  void Act();
  void Drive();
  void Idle();

  // Along the lane, among other traffic.
  void AimAlongLane(float targetSpeed);
  float CruisingSpeed() const;
  bool IsInLane(int lane, bool isOncoming) const;
  void UpdateNearbyCivilians();
  void KeepDistance();
  bool BrakeForRoadBlock();

  // Movement.
  void AimAt(engine::Vector3 position, float searchHeight);
  void AimAhead();
  engine::Quaternion RotationToTarget() const;  // the car's own if it has no target
  void DriveTowards(engine::Quaternion targetRotation, float degreesPerSecond);
  void FollowGround();
  void TurnWheels();

  // ---- CivilianCarPanic.cpp
  void CheckForThreats();
  bool IsThreat(const DriftCar& car) const;
  void Panic();
  void Swerve(const DriftCar& source);
  float BrakingShare(float minBraking) const;
  bool CrashIntoObstacleAhead();

  engine::Ref<engine::RigidBody> mRigidBody;
  State mState = State::Driving;
  int mId = 0;
  float mAge = 0;             // s since it appeared
  bool mInitialized = false;  // true once the car has been placed on the road
  bool mDead = false;         // true if the traffic manager can remove the car
  engine::Vector3 mLastPosition{0};
  engine::Vector3 mPositionDelta{0};  // movement in m since the last frame

  // Driving.
  engine::Ref<TrafficNode> mTargetNode;  // null at the end of the road
  int mCurrentLane = 0;
  bool mOncoming = false;
  bool mObstructed = false;                                // a road block is near
  float mSpeed = 0;                                        // m/s that the driver prefers
  float mSpeedEased = 0;                                   // m/s at which the car drives now
  float mSpeedAdjust = 0;                                  // temporary change of the preferred speed because of other cars, in m/s
  engine::Vector3 mTargetPoint{0};                         // point to which the car steers
  bool mHasTargetPoint = false;                            // false if there is no ground at that point
  float mWheelAngle = 0;                                   // degrees
  std::vector<engine::Ref<CivilianCar>> mNearbyCivilians;  // other traffic cars in the same lane
  float mNearbyCivilianTimer = 0;                          // s

  // Panic.
  engine::Ref<DriftCar> mPanicSource;
  float mPanicTimer = 0;        // s since the panic began
  float mThreatCheckTimer = 0;  // s
  // How early the driver notices a race car ("Dc", for DriftCar), drawn at random.
  float mDcProjectionLength = 0;  // the driver looks at the point this many m ahead of the race car
  float mDcThreatThreshold = 0;   // the race car is a threat if that point is less than this many m away

  // Wrecks.
  bool mFlipped = false;  // true once the wreck has rolled over, which it does only once
  bool mOnGround = false;
  engine::Ref<engine::SceneObject> mLastGround;  // the piece of ground that it has touched last
  float mTorqueMultiplier = 0;                   // how fast a wreck rolls over when it slides sideways
};

}  // namespace KovraEngine
