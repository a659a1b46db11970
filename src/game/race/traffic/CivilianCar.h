#pragma once
#include "core/RandomNorv.h"
#include "engine/physics/RigidBody.h"

namespace engine {
class ParticleSystem;
class Renderer;
}  // namespace engine
class MeshRendererVisibilityCallback;

namespace KovraEngine {

class DriftCar;
class TrafficNode;

// A car of the traffic. It glides along its lane, keeps its distance, brakes for road blocks, and when a race car
// comes straight at it, it swerves. Whoever hits it makes a loose body of it. The traffic manager hands it out and takes it back.
//   CivilianCar.cpp          its life, and crashes
//   CivilianCarDriving.cpp   how it drives
class CivilianCar : public engine::Component {
 public:
  enum class State { Driving, Panicking, Stationary, Crashed };

  engine::Ref<CivilianCar> Template;  // what it is a copy of

  // ---- set in the template
  FloatRange m_SpeedRange{15, 27};                    // m/s
  float m_WheelBaseLength = 2, m_WheelRadius = .35f;  // m
  float m_Mass = 1;                                   // tonnes, of what throws it about
  bool m_AlwaysStationary = false;                    // stands in a level, parked
  std::vector<engine::Ref<engine::Transform>> m_Wheels;
  std::vector<engine::Ref<engine::Renderer>> m_Paint;
  std::vector<engine::Colour> m_PaintColors;                                   // one of them each time
  engine::Ref<MeshRendererVisibilityCallback> meshRendererVisibilityCallback;  // on its body
  engine::Ref<engine::SceneObject> m_DamagedModel;                             // kept hidden: wrecks show their own model
  engine::Ref<engine::ParticleSystem> m_CrashEffect;
  std::vector<engine::Ref<engine::SceneObject>> m_DeactivateOnCrash;  // lights and the like

  int Id() const { return mId; }
  engine::Ref<engine::RigidBody> RB() const { return mRigidBody; }
  bool IsVisible() const;
  bool IsCrashed() const { return mState == State::Crashed; }
  bool IsAtRest() const;                 // parked, or a wreck that has come to lie
  bool IsDead() const { return mDead; }  // to be taken back

  void ResetState();  // as new; before each use
  void Initialize(int id, const TrafficNode& spawnNode, int lane, engine::Vector3 spawnPosition);
  void SendFlyingB(float torqueMultiplier);  // it crashes as if it had been hit, and rolls over as it slides
  void SendFlying(engine::Vector3 impactVelocity, float magnitude, float upModifier);  // as a whole, without a spin
  void SendFlyingFrom(engine::Vector3 sourcePosition, engine::Vector3 force, float magnitude, float upModifier);
  void SpeedUp(float amount) { mSpeedAdjust += amount; }  // m/s, for a moment; below 0 it brakes
  bool CheckLaneIsClearAtLocation(int lane) const;        // beside it; it stands in its own, too

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void EachFrame() override;
  void EachStep() override;
  void AtContactBegin(const engine::Contact& contact) override;
  void AtContactEnd(const engine::Contact& contact) override;

 private:
  engine::Transform& Place() const { return *object->Transform(); }
  void SetCrashedState();
  engine::Vector3 LiftOff(engine::Vector3 force, float magnitude, float upModifier);  // gives the push that it gets
  void ChoosePaint();
  void LimitCrashEffect();  // by what the drawing may cost

  // CivilianCarDriving.cpp
  void Drive();
  void AimAlongLane(float wantedSpeed);
  void KeepDistance();
  void BrakeForRoadBlock();
  void WatchForThreats();
  bool Threatens(const DriftCar& car) const;
  void Panic();
  bool RunsIntoSomething();
  void Stand();
  void TurnAndMove(engine::Quaternion towards, float degrees);
  void AimAt(engine::Vector3 place, float lift);
  void AimAhead();
  void FollowGround();
  void TurnWheels();

  engine::Ref<engine::RigidBody> mRigidBody;
  State mState = State::Driving;
  int mId = 0;
  float mAge = 0;  // s since it appeared
  bool mInitialized = false, mDead = false;
  engine::Vector3 mLastPosition{0}, mPositionDelta{0};

  engine::Ref<TrafficNode> mTargetNode;
  int mCurrentLane = 0;
  bool mOncoming = false, mObstructed = false;          // the second: a road block is near
  float mSpeed = 0, mSpeedEased = 0, mSpeedAdjust = 0;  // m/s: that it likes, that it drives, for the sake of others
  engine::Vector3 mAim{0};                              // a point on the ground that it drives to
  bool mHasAim = false;
  float mWheelAngle = 0;                                                   // degrees
  std::vector<engine::Ref<CivilianCar>> mNearbyCivilians;                  // in its lane
  float mNearbyCivilianTimer = 0, mThreatCheckTimer = 0, mPanicTimer = 0;  // s
  float mDcProjectionLength = 0, mDcThreatThreshold = 0;  // m: how far it looks ahead of others; how near is too near
  engine::Ref<DriftCar> mPanicSource;

  bool mFlipped = false, mOnGround = false;
  float mTorqueMultiplier = 0;
};

}  // namespace KovraEngine
