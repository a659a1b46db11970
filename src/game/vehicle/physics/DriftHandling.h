#pragma once
#include <algorithm>
#include <array>
#include <optional>
#include "core/Timers.h"
#include "engine/physics/RigidBody.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/race/effects/FxExhaust.h"
#include "game/vehicle/physics/BoostMeter.h"
#include "game/vehicle/physics/CarBodyDynamics.h"
#include "game/vehicle/physics/CarForces.h"
#include "game/vehicle/physics/DrivingHints.h"
#include "game/vehicle/physics/HandlingParameters.h"
#include "game/vehicle/physics/HandlingTuning.h"
#include "game/vehicle/physics/WheelData.h"

namespace KovraEngine {

class CarCollisionResolver;
class CarStabiliser;
class DriftCar;
namespace Vehicles {
class CarWheelsController;
class Vehicle;
}  // namespace Vehicles

struct EndBoostOptions {
  bool resetMeter = false;  // true: empties the meter; false: returns the unused part of the boost to the meter
};

struct SpeedModifierOptions {
  float highClamp = 1;        // upper limit of the modifier
  float extraSpeedBoost = 0;  // an additional push forwards, which isn't limited
};

// Driving physics of a race car: the player's, a rival's or a ghost's. Four rays detect the ground. Springs, sideways grip, drive
// and boost apply forces to the body; steering sets its angular velocity directly. EachStep in DriftHandling.cpp lists the order.
//   DriftHandling.cpp            set-up, physics step, drift and gears
//   DriftHandlingSteering.cpp    steering of players and rivals, help at the roadside
//   DriftHandlingWheels.cpp      wheel contacts and springs
//   DriftHandlingGrip.cpp        sideways grip, braking
//   DriftHandlingDrive.cpp       thrust, and the speed that a car regains after drifts
//   DriftHandlingBoost.cpp       effect of the boost on the car, nitro flames; BoostMeter is the meter itself
//   DriftHandlingParameters.cpp  values that follow from stats, level overrides and rubber-banding
//   DriftHandlingFrame.cpp       work of each frame: speed display, hints, jumps, brake lights, body lean
class DriftHandling : public engine::Component, public HandlingParameters {
 public:
  DriftHandling();

  // ---- set-up
  void SetupHandling(engine::Ref<Vehicles::Vehicle> vehicle);  // once for each new vehicle, after its parameters
  void InitRigidBody();                    // called at set-up, and whenever control changes between replay, AI and player
  void Reset(float speedRatio = 0);        // speedRatio: share of the top speed at which the car continues
  void SnapToGround(float castDist = 25);  // castDist: m below the car in which the ground is searched, plus 2 m above it
  void UpdateCenterOfMass();

  // ---- motion
  engine::Vector3 velocity() const { return carRB ? carRB->Velocity() : engine::Vector3Zero; }  // m/s
  engine::Vector3 VelocityNormal() const { return engine::Normalized(velocity()); }
  float VelocityMagnitude() const { return _rbVelMag; }                       // horizontal, m/s
  float CurrentSpeedRatio() const { return _currentSpeedRatio; }              // share of the top speed, 0 to 1
  int VisualSpeed() const { return _kmPerHour; }                              // km/h, as displayed
  engine::Vector3 VelDirectionCached() const { return _velDirectionCached; }  // direction of travel at the end of the last step
  engine::Vector3 CachedVelocity() const { return _cachedVelocity; }  // velocity at the end of the last step, before collisions
  engine::Vector3 CachedAngularVelocity() const { return _cachedAngularVelocity; }
  void ResetCachedVelocity() { _cachedVelocity = velocity(); }
  void ResetCachedAngularVelocity() {
    if (carRB) _cachedAngularVelocity = carRB->AngularVelocity();
  }
  // These ignore vectors that aren't finite.
  void SetVelocity(engine::Vector3 to);
  void SetAngularVelocity(engine::Vector3 to);
  void AddVelocity(engine::Vector3 v);
  void LerpVelocity(engine::Vector3 to, float t);
  void LerpAngularVelocity(engine::Vector3 to, float t);
  virtual void SetSpeed(float speedRatio);        // forwards
  virtual void SetSpeedPlanar(float speedRatio);  // the same, but keeps the vertical velocity

  float DriftP() const { return _driftP; }           // 0: straight; 1: drifting at 45 degrees
  float GearSpeed() const { return _gearSpeedRaw; }  // 0.1 to 1; rises while the car drives fast and straight; scales its thrust
  void SetGearSpeed(float to) { _gearSpeedRaw = to; }
  bool IsTouchingGround() const { return _isTouchingGround; }
  bool WasTouchingGround() const { return _wasTouchingGround; }
  bool IsGrinding() const;  // scrapes along a wall
  int NumContactWheels() const { return _numContactWheels; }
  const std::array<KovraEngine::WheelData, 4>& WheelData() const { return _wheelData; }  // see WheelData.h for the order
  // Fixed points of the car from which the wheels hang.
  const std::array<engine::Ref<engine::Transform>, 4>& wheelAnchors() const { return _wheelPositionAnchorArray; }
  float WheelRadius() const { return _wheelRadius; }                 // m
  float SpringLength() const { return springLength; }                // m
  float MaxWheelCompression() const { return maxWheelCompression; }  // m
  // Distance in m by which wheels are drawn lower, since their visible radius is a sixth smaller than the physical one.
  float VisualWheelOffset() const { return _wheelRadius / 6; }

  // ---- driving
  void ApplyPlayerSteering(float steerVal);  // -1 left to 1 right
  void ApplyAISteering(float steerVal);
  void ApplyManualBrakes();
  void CancelBrakes() { _manualBrakeBuffer = _brakeLightBuffer = 0; }
  bool IsBraking() const { return _manualBrakeBuffer > 0; }
  float ManualBrakeBuffer() const { return _manualBrakeBuffer; }  // s left
  float ManualBrakeBufferNormalized() const { return engine::Clamp01(_manualBrakeBuffer / PARAM_maxBrakeForce); }
  // Losses through collisions, as shares from 0 to 1. KnockFriction reduces the grip; a third of it returns each second.
  void KnockFriction(float amplitude) { _knockFrictionLoss = engine::Clamp01(amplitude); }
  void ReduceGearSpeed(float amount) { _gearSpeedRaw = engine::Clamp01(_gearSpeedRaw - amount); }
  void ReduceSteerControl(float amount) { _steerControl = engine::Clamp01(_steerControl - amount); }
  void LimitStraightLineSpeed(float fraction) {  // fraction: share of the present speed that the car can still regain
    _straightLineSpeed = std::min(_straightLineSpeed, engine::Magnitude(velocity()) * fraction);
  }

  // ---- boost
  // Starting a boost empties the meter. What is left of the boost is then measured by BoostLeftTimer and BoostTimer.
  float BoostMeter() const { return _boost.Level(); }               // share of a full meter
  float BoostP() const { return engine::Clamp01(_boost.Level()); }  // the same, as displayed
  float BoostLeftTimer() const { return _boost.FractionLeft(); }    // what is left of the boost, as a share of the longest one
  float BoostTimer() const { return _boost.TimeLeft(); }            // the same in s
  float BoostDuration() const { return _boost.fullDuration; }       // s of a boost from a full meter
  bool IsBoosting() const { return _boost.IsBoosting(); }
  bool IsMaximumBoost() const { return _boost.WasStartedFull(); }
  bool CanTriggerBoost() const;
  // True if the current drift is long enough to be rewarded.
  bool IsStatMeterDrifting() const { return _currentStatMeterDriftTime > MinDriftStatTime; }
  void AddToBoostMeter(float points, float weight);             // rewards a feat, see BoostMeter::Feat; ignored while boosting
  void RefillBoost(float level) { _boost.SetLevel(level); }     // 0 to 1
  void PassiveBoostGain(float amount) { _boost.Fill(amount); }  // share of a full meter
  void TriggerBoost();                                          // called by drivers: needs at least a tenth of the meter
  void TriggerBoost(FxNitroStrength strength);                  // called by the game: works even with an empty meter
  FxNitroStrength GetDefaultBoostFXStrength() const;
  void EndBoost(EndBoostOptions options = {});  // called when something interrupts the boost, such as a hit or a crash
  void DisengageBoost();                        // called when the driver stops boosting, to keep the rest for later
  void BoostFXStart(FxNitroStrength strength);
  void BoostFXStop();
  bool InfiniteBoost = false;
  static engine::Static<bool> ultraSuperHyperBoostForever;  // infinite boost for all cars

  // ---- parameters
  void SetUpgradeParams(const CarUpgradeData& data);
  void SetLevelOverrideParams();
  void SetTankerProperties();
  // Rubber-banding of rivals, called each frame. pace: -1.25 slows the car down most, 0 leaves it as it is, 1 speeds it up.
  void ApplySpeedModifiers(float pace, const SpeedModifierOptions& options = {});
  static float GetNumbers() { return 17.4f; }  // identifies the handling model; the game sends it when it connects to the server

  void ReloadBodyDynamicsSettings();
  void DisableBadDriverHint() { _hints.WatchDriving(false); }
  void EnableBadDriverHint() { _hints.WatchDriving(true); }
  engine::Ref<DriftCar> Car() const { return _car; }

  engine::Ref<engine::RigidBody> carRB;  // scripted animations replace it temporarily
  engine::Ref<CarCollisionResolver> collisionResolver;
  engine::Ref<CarStabiliser> stabiliser;
  engine::Ref<engine::SceneObject> hollywoodJumpFwdLookTarget;  // 5 m ahead in the direction of travel
  bool linkHandlingToCamera = true;                             // the player's car also steers towards the camera's direction
  bool isBigVehicle = false;                                    // a tanker, see SetTankerProperties

  // Set on the car's template
  HandlingTuning tuning;
  // Surface of body and wheels; it has little friction, since DriftHandling computes the grip
  engine::Ref<engine::PhysicMaterial> pMaterial;
  engine::Ref<engine::PhysicMaterial> crashedPhysicsMaterial;
  int wheelLayerMask;  // layers that wheels can stand on

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachStep() override;
  void EachFrame() override;

  static constexpr float PARAM_maxBrakeForce = 1.6f;  // s of braking for each press
  static constexpr float MinDriftStatTime = .15f;     // s of steady drifting after which a drift is rewarded

  // ---- not called by the game yet
  engine::Vector3 FrameVelocity() const { return velocity() * Timers::GameDT(); }  // m per frame
  const KovraEngine::WheelData& wheelGroundPointRL() const { return _wheelData[rearLeft]; }
  const KovraEngine::WheelData& wheelGroundPointRR() const { return _wheelData[rearRight]; }
  engine::Ref<engine::Transform> wheelRLTransform() const { return _wheelPositionAnchorArray[rearLeft]; }
  engine::Ref<engine::Transform> wheelRRTransform() const { return _wheelPositionAnchorArray[rearRight]; }
  void ApplyAISoftBrakes(float, bool) {}  // does nothing: rivals never slow down for bends
  float BoostLaunchAdditional() const { return _boostLaunchAdditional; }
  void ResetBoostMeter() { _boost.SetLevel(0); }
  void CapBoostMeter(float maxLevel) { _boost.SetLevel(std::min(_boost.Level(), maxLevel)); }  // maxLevel: 0 to 1

 private:
  bool IsPlayer() const;
  bool NavigatorHasControl() const;
  bool DidCrash() const;

  // set-up
  void SetupWheels(Vehicles::Vehicle& vehicle);
  engine::Ref<engine::Transform> MakeAnchor(
      engine::Transform& wheel, int index, engine::Ref<engine::SceneObject> parent, int layer);
  void AddWheelSphere(engine::SceneObject& anchor, Vehicles::Vehicle& vehicle);

  // parts of the physics step, called in this order
  void CacheAxes();
  void RecoverFromKnock(float step);
  void UpdateDrag();
  void RespawnIfUpsideDown(float step);  // respawns a car that has been upside down for some seconds
  void UpdateStatMeterDrift(float step);
  void UpdateDrift();
  void UpdateStraightLineSpeed(float step);
  void UpdateGearSpeed(float step);
  void UpdateTopGear(float step);
  void UpdateWheelContacts(float step, bool reusesGrip);  // wheels, spring forces, grip
  void ApplyDriveForces(float step);
  void ApplyDragAboveTopSpeed(float step);
  void ApplySprings();
  void Steer(float step);
  void SteerAlongRoadside(float step);
  void UpdateBodyDynamics(float step);
  void RotateWheelsOfReplay();  // called instead of the functions above for recorded cars

  // DriftHandlingWheels.cpp
  bool UpdateWheelContact(int i, float step);
  float GripOfGround(const engine::RaycastHit& hit);
  void UpdateSpring(int i, float extension);
  void FollowSteering(float step);
  engine::Vector3 SpringForce(const KovraEngine::WheelData& wheel) const;

  // DriftHandlingSteering.cpp
  float SteeringTimeScale() const;  // lower in slow motion
  bool IsStuckAtWall() const;
  float FullLockTurnRate(bool isTurningOffWall) const;
  float GripTurnRateIntoWall(float wallSide, float step) const;

  // DriftHandlingGrip.cpp
  struct GripRange {
    float min;
    float max;
  };
  GripRange GripAtSpeed() const;
  float RaiseGrip(float grip, float minGrip) const;
  float LowerGrip(float grip, float maxGrip, float steer) const;
  float GripFactorOfDrift(float alignment) const;
  float LimitedTyreGrip(float steer) const;
  float DriftGrip(float steer, float alignment) const;
  float DriftGripWeight(float steer) const;
  engine::Vector3 WithoutBrakingPart(engine::Vector3 grip, float alignment) const;
  struct WheelGrip {       // what the grip of one wheel depends on
    float weight;          // factor of the grip: rear wheels have twice as much as front wheels
    float alignment;       // cosine of the angle between heading and velocity, negative when moving backwards
    float sidewaysSpeed;   // m/s to the right
    float knockDivisor;    // above 1 after a collision
    float steerStability;  // 0 to 1; drops when the steering changes suddenly
  };
  WheelGrip GripOfWheel(int index) const;
  engine::Vector3 DriftForce(int index, const WheelGrip& wheel) const;
  engine::Vector3 PassiveForce(const WheelGrip& wheel) const;
  void PushWheel(int index, engine::Vector3 force);
  void PushWreck(int index, float sidewaysSpeed);
  void AddDriftCost(int index, const WheelGrip& wheel, engine::Vector3 driftForce);
  void ApplyWheelFriction(int index);
  void ReapplyWheelFriction(int index);
  void PreventCreeping();
  engine::Vector3 AtCenterOfMassHeight(engine::Vector3 point) const;

  // DriftHandlingDrive.cpp
  struct Thrust {  // what the engine's forces depend on
    engine::Vector3 point;
    engine::Vector3 direction;
    float weight = 0;  // 0.5 for each rear wheel that touches the ground
    float drive = 0;   // share of the full acceleration at this speed: see HandlingTuning::rbAccelCurve
    float gear = 0;    // factor of the gear speed: see HandlingTuning::gearSpeedCurve
    float factor = 0;  // 1 while driving straight on; drifting and steering reduce it
    float Reduce(float fullAcceleration) const { return fullAcceleration * drive * weight * gear * factor; }
  };
  Thrust ThrustAt(engine::Vector3 point, float weight) const;
  void ApplyWheelTorque(engine::Vector3 point, float weight, float step);
  void Push(const Thrust& thrust, engine::Vector3 acceleration);
  void PushInTopGear(Thrust thrust);
  void PushRival(const Thrust& thrust);
  void PushUphill(const Thrust& thrust);
  void StartOnSlope(const Thrust& thrust);
  void ApplyMuscleLaunch(Thrust& thrust, float step);
  void LiftNose(float drive);
  float SpeedLostByDrift() const;
  void RecoverStraightLineSpeed(const Thrust& thrust, float step);

  // DriftHandlingBoost.cpp
  float MaxBoostedSpeed() const;
  float BoostThrust() const;
  void ApplyBoostForce(engine::Vector3 point, engine::Vector3 direction, float weight, float step);
  void UpdateBoost();
  void StartNewBoost();
  void StopBoostEffects();  // call before the boost itself ends
  void UpdateCameraRumble();
  bool AdvanceRumbleTimer();  // returns true if the camera should rumble again

  // DriftHandlingParameters.cpp
  void SlowDown(float strength);

  // DriftHandlingFrame.cpp
  void UpdateBodyPitch(float step);
  void UpdateNoseLift(float delta);
  void UpdateVisualSpeed();
  void FillStreetCarsBoost(float delta);
  void UpdateAirborneGrip(float delta);
  void UpdateHints();
  void UpdateBrakeLights();
  void UpdateJump();
  void UpdateTimeInAir(float delta);

  engine::Ref<DriftCar> _car;
  engine::Ref<Vehicles::CarWheelsController> _wheelsController;
  bool _didSetupVehicle = false;

  // set-up; HandlingParameters has the rest
  float _aiSpeedBoost = 0;     // additional push of a rival, see ApplySpeedModifiers
  float _suspensionForce = 0;  // force of a spring for a mass of 1
  float _springDamp = 0;       // damping of a spring for a mass of 1
  engine::Vector3 centerOfMassOffset{0};
  float _wheelRadius = 0;                // m
  float springLength = 0;                // m
  float maxWheelCompression = 0;         // m
  float _rearWheelRadiusDifference = 0;  // difference in m between the radii of the visible rear and front wheels

  // wheels
  std::array<KovraEngine::WheelData, 4> _wheelData;
  std::array<CarForces, 4> _carForces;
  std::array<engine::Ref<engine::Transform>, 4> _wheelPositionAnchorArray;  // fixed points from which the wheels hang
  std::array<engine::Ref<engine::Transform>, 4> _wheelArray;                // visible wheels, children of these points
  engine::Ref<engine::SceneObject> _groundWithoutSampler;  // object without GroundSurfaceSampler, found in this step
  int _numContactWheels = 0;
  bool _isTouchingGround = false;
  bool _wasTouchingGround = false;

  // motion
  engine::Vector3 _TransformUp{0, 1, 0};
  engine::Vector3 _TransformForward{0, 0, 1};
  engine::Vector3 _TransformRight{1, 0, 0};
  engine::Vector3 _TransformPosition{0};

  engine::Vector3 _cachedVelocity{0};
  engine::Vector3 _cachedAngularVelocity{0};
  engine::Vector3 _velDirectionCached{0};
  float _rbVelMag = 0;
  float _currentSpeedRatio = 0;
  float _driftP = 0;
  float _lastDriftP = 0;
  float _straightLineSpeed = 0;                  // m/s that the car regains after a drift
  float _straightLineSpeedIncreaseBuffer = 0;    // s of driving straight
  float _gearSpeedRaw = 0;                       // 0.1 to 1, see UpdateGearSpeed
  float _topGearLevel = 0;                       // 0 to 1, see UpdateTopGear
  float _clampedTurnAngle = 0;                   // steering, -1 left to 1 right; ApplyPlayerSteering can exceed that
  float _passiveSteerMatchEased = 0;             // the same, smoothed
  float _steerControl = 1;                       // share of the control over the car that collisions have left
  float _steeringMultiplier = 1;                 // weight of the steering, which fades in the air
  float _airBourneFrictionState = 1;             // share of the grip, which fades in the air
  float _airBourneFrictionStateRate = 0;         // loss of that share in a frame of 1/60 s
  engine::Vector3 _dragCompensationVec{0};       // what the drift costs in this step, see AddDriftCost
  std::optional<engine::Vector3> _lastPosition;  // where the car stands still; empty while it moves
  float _knockFrictionLoss = 0;                  // loss of grip after a collision, 0 to 1
  float _manualBrakeBuffer = 0;                  // s for which the brakes stay on
  float _brakeLightBuffer = 0;                   // s for which the brake lights stay on
  float _muscleAccelBonusBuffer = 0;             // progress of a muscle car's fast start, 0 to 1
  float _tiltBuffer = 3;                         // while this is above 0, the nose of a muscle car can lift; falls by 0.25 per s
  float _upsideDownBuffer = 0;                   // s for which the car has been upside down
  float _timeInAir = 0;                          // s
  float _hollywoodJumpBuffer = 0;                // s on the ground since the last jump in slow motion
  float _timeSinceSteering = engine::Infinity;   // s

  // boost
  KovraEngine::BoostMeter _boost;
  float _boostLaunchAdditional = 0;  // s since a street car's boost began, up to 1
  bool wasBoosting = false;
  FxNitroStrength _boostFxTriggerStrength = FxNitroStrength::None;
  FxNitroStrength _boostFxActiveStrength = FxNitroStrength::None;
  float _cameraRumbleTimer = 0;          // frames of 1/60 s since the camera last rumbled
  float _boostInitialRumble = 1;         // s for which a new boost will still shake the camera more strongly
  float _currentStatMeterDriftTime = 0;  // s of the current drift

  // display and body motion
  CarBodyDynamicsSettings _bodyDynamicsSettings;
  float _carBodyPitch = 0;                          // degrees
  std::array<float, 30> _distancePerSecondCache{};  // m/s in the last 30 frames of 1/60 s
  int _dpsIndex = 0;
  int _kmPerHour = 0;
  DrivingHints _hints;

  int CurrentFrameOffset = 0;  // counts physics steps; rivals compute their grip in odd ones only
  // Initial CurrentFrameOffset of the next car, so that new rivals take turns. Reset later sets the offset to 0.
  static engine::Static<int> TotalCars;
};

}  // namespace KovraEngine
