#pragma once
#include <vector>
#include "core/Ranges.h"
#include "core/ValueBuffers.h"
#include "engine/core/Curve.h"
#include "engine/core/Transform.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/framework/Transition.h"

namespace KovraEngine {

class BlackHawkAttackController;
class BlackHawkDifficultyController;
class TrackPiece;

// Marks a position over which the helicopter has to fly higher. The x scale of the object is the radius in m.
class BlackHawkHeightControlNode : public engine::Component {};

// The helicopter that hunts the player. It flies ahead of the car, at a height that depends on the road and on obstacles, sways
// from side to side, and fires missiles. When the intro begins and when the player respawns, it is placed ahead of the car at once.
class BlackHawk : public engine::Component {
 public:
  struct BankingSettings {
    engine::Vector3 MaxAxisSpeeds{30, 1, 80};  // m/s to the side (x) and forwards (z) at which it tilts most; y has no effect
    float MaxRoll = 14;                        // degrees
    float MaxPitch = 12;                       // degrees
    void Declare(engine::Declaration& d);
  };
  // How the helicopter sways, see Sway.
  struct LateralVarianceSettings {
    FloatRange ChangeoverInterval{2, 4};                    // s from the start of one movement to the start of the next
    FloatRange ChangeoverDuration{2, 4};                    // s that a movement takes
    engine::Vector3 Distance{30, 0, 15};                    // m to the side, up, and along the road
    engine::Curve Curve = engine::Curve::Ease(0, 0, 1, 1);  // transition from the old position to the new one
    void Declare(engine::Declaration& d);
  };

  void HoldPosition();  // stops following the player, and stops firing; see Course::Holding
  // speed: degrees per second.
  static void TurnRotors(engine::Ref<engine::Transform> main, engine::Ref<engine::Transform> tail, float speed);
  static engine::Ref<BlackHawk> FindInLevel();  // null if there is none
  engine::Ref<BlackHawkAttackController> AttackController() const { return mAttackController; }
  engine::Ref<BlackHawkDifficultyController> DifficultyController() const { return mDifficultyController; }

  float TrackingDistance = 140;     // m ahead of the player
  float m_Speed = 50;               // how much faster than the player it can fly, in m/s
  float m_Mass = 10;                // only its ratio to m_MaxSteeringForce matters
  float m_MaxSteeringForce = 20;    // with m_Mass, limits the change of velocity to 2 m/s per physics step
  float m_CloseEnoughDistance = 4;  // distance in m from the target position at which the helicopter stops
  float m_ArrivalDistance = 10;     // distance in m from the target position at which the helicopter begins to slow down
  float m_HoverHeight = 50;         // m above the road
  BankingSettings m_Banking;
  LateralVarianceSettings m_LateralVariance;
  engine::Ref<engine::Transform> m_RotorMain;
  engine::Ref<engine::Transform> m_RotorTail;
  float m_RotorSpeed = 800;  // degrees per second

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AtDestruction() override;

  // ---- not used by levels yet
  void ExitScene();         // fires at what it has locked on, and disappears at the next respawn; see Course::Leaving
  void GotoLastSequence();  // skips to the last of the helicopter's attacks

 private:
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnPlayerRespawned(engine::Vector3);
  void ContinueAttack();
  void MoveIntoPosition();  // immediately
  void FindTrackPiece();
  void UpdateTrackPiece();
  void UpdateTarget(Transition transition);
  void StartNextSway();
  void UpdateHoverHeight(Transition transition);
  engine::Vector3 ComputeTargetPosition() const;
  engine::Vector3 ComputeDesiredVelocity(float maxSpeed) const;
  void Fly();
  void Tilt();
  void TeleportTo(engine::Vector3 position, engine::Vector3 forward);
  void StartLoopSound();

  enum class Course {
    Following,  // flies ahead of the player
    Leaving,    // flies ahead of the player, until the player respawns; then it disappears
    Holding,    // stays where it is, until the player respawns; then it disappears
  };
  // A slow movement from one offset to the next, in m to the side, up, and along the road.
  struct Sway {
    engine::Vector3 from{0};
    engine::Vector3 to{0};
    engine::Vector3 offset{0};  // now
    float startTime = 0;        // s
    float duration = 1;         // s
    float timeUntilNext = 0;    // s
  };

  engine::Ref<BlackHawkAttackController> mAttackController;
  engine::Ref<BlackHawkDifficultyController> mDifficultyController;
  Course mCourse = Course::Following;
  bool mStarted = false;         // has been placed in its first frame
  bool mHasLoopSound = false;    // true once the intro of the race has begun
  engine::Vector3 mVelocity{0};  // m/s
  engine::Vector3 mTarget{0};    // position to which it flies: above the road, with the sway
  Sway mSway;
  float mHeight = 0;  // m, in world space, without the sway

  CircularBuffer<float> mPlayerSpeedBuffer{10};                       // m/s
  engine::Vector3 mPathPosition{0};                                   // point of the road ahead of the player
  engine::Vector3 mPathForward{0, 0, 1};                              // direction of the road there
  engine::Ref<TrackPiece> mTrackPiece;                                // the piece below the helicopter
  std::vector<engine::Ref<BlackHawkHeightControlNode>> mHeightNodes;  // height nodes on the piece below the helicopter
  float mPieceSearchTimer = 0;                                        // time in s since the last search for that piece
};

}  // namespace KovraEngine
