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
#include "game/vehicle/physics/SpeedRumble.h"
#include "game/vehicle/physics/Speedometer.h"
#include "game/vehicle/physics/WheelData.h"

class CarCamera;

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
  float extraSpeedBoost = 0;  // an additional push forwards, which isn't limited

  // ---- not used by the game yet
  float highClamp = 1;  // upper limit of the pace
};

// Driving physics of a race car: the player's, a rival's or a ghost's. Four rays detect the ground. Springs, sideways grip, drive
// and boost apply forces to the body; steering sets its angular velocity directly. EachStep in DriftHandling.cpp lists the order.
//   DriftHandling.cpp            set-up, velocities, physics step
//   DriftHandlingWheels.cpp      wheel contacts and springs
//   DriftHandlingGrip.cpp        forces that hold the car sideways, braking
//   DriftHandlingDriftGrip.cpp   strength of these forces in a drift
//   DriftHandlingDrive.cpp       thrust of the engine
//   DriftHandlingGears.cpp       gear speed and top gear, which increase the thrust
//   DriftHandlingRecovery.cpp    speed that a car regains after a drift
//   DriftHandlingBoost.cpp       effect of the boost on the car, nitro flames; BoostMeter is the meter itself
//   DriftHandlingSteering.cpp    steering of players and rivals, help at the roadside
//   DriftHandlingParameters.cpp  stats, level overrides and rubber-banding; HandlingParameters has what follows from them
//   DriftHandlingFrame.cpp       work of each frame: hints, brake lights, jumps
//   DriftHandlingBody.cpp        lean of the visible body
class DriftHandling : public engine::Component, public HandlingParameters {
 public:
  DriftHandling();

  // ---- set-up
  void SetupHandling(engine::Ref<Vehicles::Vehicle> vehicle);  // once for each new vehicle, after its parameters
  void InitRigidBody();                    // called at set-up, and whenever control changes between replay, AI and player
  void Reset(float speedRatio = 0);        // speedRatio: share of the top speed at which the car continues
  void SnapToGround(float castDist = 25);  // castDist: m below the car in which the ground is searched, plus 2 m above it
  void UpdateCenterOfMass();

  // ---- abilities
  void SetUpgradeParams(const CarUpgradeData& data);
  void SetLevelOverrideParams();
  void SetTankerProperties();  // for tankers and other lorries; reduces the results of the functions above; call it once after them
  // Rubber-banding of rivals, called each frame. pace: -1.25 slows the car down most, 0 leaves it as it is, 1 speeds it up.
  void ApplySpeedModifiers(float pace, const SpeedModifierOptions& options = {});
  static float GetNumbers() { return 17.4f; }  // identifies the handling model; the game sends it when it connects to the server

  // ---- velocity in m/s
  engine::Vector3 velocity() const { return carRB ? carRB->Velocity() : engine::Vector3Zero; }
  engine::Vector3 VelocityNormal() const { return engine::Normalized(velocity()); }
  float VelocityMagnitude() const { return _rbVelMag; }           // horizontal
  float CurrentSpeedRatio() const { return _currentSpeedRatio; }  // share of the top speed, 0 to 1
  int VisualSpeed() const { return _speedometer.KmPerHour(); }    // km/h, as displayed
  void SetSpeed(float speedRatio);                                // forwards; speedRatio: share of the top speed
  void SetSpeedPlanar(float speedRatio);                          // the same, but keeps the vertical velocity
  // These ignore vectors that aren't finite.
  void SetVelocity(engine::Vector3 to);
  void SetAngularVelocity(engine::Vector3 to);
  void AddVelocity(engine::Vector3 v);
  void LerpVelocity(engine::Vector3 to, float t);
  void LerpAngularVelocity(engine::Vector3 to, float t);
  // Values at the end of the last physics step, before collisions
  engine::Vector3 CachedVelocity() const { return _cachedVelocity; }
  engine::Vector3 CachedAngularVelocity() const { return _cachedAngularVelocity; }
  engine::Vector3 VelDirectionCached() const { return _velDirectionCached; }
  void ResetCachedVelocity() { _cachedVelocity = velocity(); }
  void ResetCachedAngularVelocity() {
    if (carRB) _cachedAngularVelocity = carRB->AngularVelocity();
  }

  // ---- steering, drift, gears and brakes
  void ApplyPlayerSteering(float steerVal);  // -1 left to 1 right
  void ApplyAISteering(float steerVal);
  float DriftP() const { return _driftP; }           // 0: straight; 1: drifting at 45 degrees
  float GearSpeed() const { return _gearSpeedRaw; }  // 0.1 to 1; rises while the car drives fast and straight; scales its thrust
  void SetGearSpeed(float to) { _gearSpeedRaw = to; }
  void ApplyManualBrakes();
  void CancelBrakes() { _manualBrakeBuffer = _brakeLightBuffer = 0; }
  bool IsBraking() const { return _manualBrakeBuffer > 0; }
  float ManualBrakeBuffer() const { return _manualBrakeBuffer; }  // s left
  float ManualBrakeBufferNormalized() const { return engine::Clamp01(_manualBrakeBuffer / PARAM_maxBrakeForce); }

  // ---- losses through collisions, as shares from 0 to 1
  void KnockFriction(float amplitude) { _knockFrictionLoss = engine::Clamp01(amplitude); }  // loss of grip; falls by 1/3 per s
  void ReduceGearSpeed(float amount) { _gearSpeedRaw = engine::Clamp01(_gearSpeedRaw - amount); }
  void ReduceSteerControl(float amount) { _steerControl = engine::Clamp01(_steerControl - amount); }
  void LimitStraightLineSpeed(float fraction) {  // fraction: share of the present speed that the car can still regain
    _straightLineSpeed = std::min(_straightLineSpeed, engine::Magnitude(velocity()) * fraction);
  }

  // ---- wheels and ground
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

  // ---- boost meter, which is full at 1
  float BoostMeter() const { return _boost.Level(); }
  float BoostP() const { return engine::Clamp01(_boost.Level()); }  // as displayed
  float BoostDuration() const { return _boost.fullDuration; }       // s of a boost from a full meter
  void AddToBoostMeter(float points, float weight);                 // rewards a feat, see BoostMeter::Feat; ignored while boosting
  void RefillBoost(float level) { _boost.SetLevel(level); }
  void PassiveBoostGain(float amount) { _boost.Fill(amount); }
  // True if the current drift is long enough to be rewarded.
  bool IsStatMeterDrifting() const { return _currentStatMeterDriftTime > MinDriftStatTime; }

  // ---- boost. Its start empties the meter; BoostLeftTimer then tells what is left of the boost.
  bool CanTriggerBoost() const;
  void TriggerBoost();                          // called by drivers: needs at least a tenth of the meter
  void TriggerBoost(FxNitroStrength strength);  // called by the game: works even with an empty meter
  void EndBoost(EndBoostOptions options = {});  // called when something interrupts the boost, such as a hit or a crash
  void DisengageBoost();                        // called when the driver stops boosting, to keep the rest for later
  bool IsBoosting() const { return _boost.IsBoosting(); }
  bool IsMaximumBoost() const { return _boost.IsMaximum(); }
  float BoostLeftTimer() const { return _boost.FractionLeft(); }  // share of the longest boost
  FxNitroStrength GetDefaultBoostFXStrength() const;
  void BoostFXStart(FxNitroStrength strength);
  void BoostFXStop();
  bool InfiniteBoost = false;
  static engine::Static<bool> ultraSuperHyperBoostForever;  // infinite boost for all cars

  // ---- hints and body lean
  void DisableBadDriverHint() { _hints.WatchDriving(false); }
  void EnableBadDriverHint() { _hints.WatchDriving(true); }
  void ReloadBodyDynamicsSettings();

  // ---- the car and its parts
  engine::Ref<DriftCar> Car() const { return _car; }
  engine::Ref<engine::RigidBody> carRB;  // scripted animations replace it temporarily
  engine::Ref<CarCollisionResolver> collisionResolver;
  engine::Ref<CarStabiliser> stabiliser;
  bool linkHandlingToCamera = true;  // the player's car also steers towards the camera's direction
  bool isBigVehicle = false;         // a tanker, see SetTankerProperties

  // ---- set on the car's template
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
  void ApplyAISoftBrakes(float, bool) {}                  // does nothing: rivals never slow down for bends
  float BoostTimer() const { return _boost.TimeLeft(); }  // s left of the boost
  float BoostLaunchAdditional() const { return _boostLaunchAdditional; }
  void ResetBoostMeter() { _boost.SetLevel(0); }
  void CapBoostMeter(float maxLevel) { _boost.SetLevel(std::min(_boost.Level(), maxLevel)); }  // maxLevel: 0 to 1

 private:
  // DriftHandling.cpp
  bool IsPlayer() const;
  bool DidCrash() const;
  bool NavigatorHasControl() const;
  static bool IsWaitingForStart();  // while the race loads, and during its intro
  void CacheAxes();
  void UpdateDrag();
  void RespawnIfUpsideDown(float step);
  void UpdateDrift();
  void RotateWheelsOfReplay();

  // DriftHandlingWheels.cpp
  void SetupWheels(Vehicles::Vehicle& vehicle);
  void AddWheelSphere(engine::SceneObject& anchor, Vehicles::Vehicle& vehicle);
  void UpdateWheelContacts(float step);
  bool UpdateWheelContact(int i, float step);
  engine::RaycastHit CastWheelRay(int i) const;
  float GripOfGround(const engine::RaycastHit& hit);
  void PlaceWheel(int i, float extension);
  void UpdateSpring(int i);
  engine::Vector3 SpringForce(const KovraEngine::WheelData& wheel) const;
  void ApplySprings();

  // DriftHandlingGrip.cpp
  struct WheelGrip {       // what the grip of one wheel depends on
    float weight;          // factor of the grip: rear wheels have twice as much as front wheels
    float alignment;       // cosine of the angle between heading and velocity, negative when moving backwards
    float sidewaysSpeed;   // m/s to the right
    float knockDivisor;    // above 1 after a collision
    float steerStability;  // 0 to 1; drops when the steering changes suddenly
  };
  bool ReusesGrip() const;
  void ReapplyWheelFriction(int index);
  void ApplyWheelFriction(int index);
  WheelGrip GripOfWheel(int index) const;
  void SlowWheelDown(int index, float alignment);
  engine::Vector3 DriftForce(int index, const WheelGrip& wheel) const;
  engine::Vector3 PassiveForce(const WheelGrip& wheel) const;
  engine::Vector3 WithoutBrakingPart(engine::Vector3 grip, float alignment) const;
  void AddDriftCost(int index, const WheelGrip& wheel, engine::Vector3 driftForce);
  void PushWreck(int index, float sidewaysSpeed);
  void PushWheel(int index, engine::Vector3 force);
  engine::Vector3 AtCenterOfMassHeight(engine::Vector3 point) const;
  void FollowSteering(float step);
  void RecoverFromKnock(float step);
  void UpdateAirborneGrip(float delta);
  void PreventCreeping();

  // DriftHandlingDriftGrip.cpp
  struct GripRange {
    float min;
    float max;
  };
  float DriftGrip(float alignment) const;
  float LimitedTyreGrip() const;
  GripRange GripAtSpeed() const;
  float RaiseGrip(float grip, float minGrip) const;
  float LowerGrip(float grip, float maxGrip) const;
  float GripFactorOfDrift(float alignment) const;
  float DriftGripWeight() const;
  float SteeringAmount() const;  // how far the driver steers to either side, 0 to 1

  // DriftHandlingDrive.cpp
  struct Thrust {  // what the engine's forces depend on
    engine::Vector3 point;
    engine::Vector3 direction;
    float weight = 0;  // 0.5 for each rear wheel that touches the ground
    float drive = 0;   // share of the full acceleration at this speed: see HandlingTuning::rbAccelCurve
    float gear = 0;    // factor of the gear speed: see HandlingTuning::gearSpeedCurve
    float factor = 0;  // 1 while driving straight on; drifting and steering reduce it
    float AccelerationFrom(float fullAcceleration) const { return fullAcceleration * drive * weight * gear * factor; }
  };
  void ApplyDriveForces(float step);
  void ApplyThrust(engine::Vector3 point, float weight, float step);
  Thrust ThrustAt(engine::Vector3 point, float weight) const;
  void Push(const Thrust& thrust, engine::Vector3 acceleration);
  void PushInTopGear(Thrust thrust);
  void PushRival(const Thrust& thrust);
  void PushUphill(const Thrust& thrust);
  void StartOnSlope(const Thrust& thrust);
  void IncreaseMuscleThrust(Thrust& thrust) const;
  void LiftNose(float drive, float step);
  void UpdateNoseLift(float delta);

  // DriftHandlingGears.cpp
  void UpdateGearSpeed(float step);
  void UpdateTopGear(float step);

  // DriftHandlingRecovery.cpp
  void UpdateStraightLineSpeed(float step);
  void RecoverStraightLineSpeed(const Thrust& thrust, float step);

  // DriftHandlingBoost.cpp
  void FillStreetCarsBoost(float delta);
  void UpdateStatMeterDrift(float step);
  void UpdateBoost();
  void FollowBoostOfReplay();
  void BurnBoost();
  void ApplyDragAboveTopSpeed(float step);
  float MaxBoostedSpeed() const;
  float BoostThrust() const;
  void ApplyBoostForce(engine::Vector3 point, engine::Vector3 direction, float weight, float step);
  engine::Ref<CarCamera> CameraOnCar() const;  // null while the camera shows another car, so that this car can't shake the picture
  void StopBoostEffects();                     // call before the boost itself ends

  // DriftHandlingSteering.cpp
  static float SteeringTimeScale();  // lower in slow motion
  bool IsStuckAtWall() const;
  float FullLockTurnRate(float gain) const;
  float TargetTurnRate() const;
  void Steer(float step);
  float GripTurnRateIntoWall(float wallSide, float step) const;
  void SteerAlongRoadside(float step);

  // DriftHandlingParameters.cpp
  struct BoostShares {  // shares of the ranges in HandlingParameters and BoostMeter, 0 to 1
    float force;
    float duration;
    float refillRate;
  };
  void SetBoost(const BoostShares& shares);
  void SlowDown(float strength);

  // DriftHandlingFrame.cpp
  void UpdateHints(float delta);
  void UpdateBrakeLights(float delta);
  void UpdateJump(float delta);
  void UpdateTimeInAir(float delta);

  // DriftHandlingBody.cpp
  void UpdateBodyDynamics(float step);
  void UpdateBodyPitch(float step);

  engine::Ref<DriftCar> _car;
  bool _didSetupVehicle = false;
  int CurrentFrameOffset = 0;  // counts physics steps; rivals compute their grip in odd steps only
  // Initial CurrentFrameOffset of the next car, so that new rivals take turns. Reset later sets the offset to 0.
  static engine::Static<int> TotalCars;

  // place and motion, updated at the start of each physics step
  engine::Vector3 _TransformPosition{0};
  engine::Vector3 _TransformUp{0, 1, 0};
  engine::Vector3 _TransformForward{0, 0, 1};
  engine::Vector3 _TransformRight{1, 0, 0};
  float _rbVelMag = 0;           // horizontal speed in m/s
  float _currentSpeedRatio = 0;  // share of the top speed, 0 to 1
  float _driftP = 0;             // 0 to 1, see DriftP
  float _lastDriftP = 0;         // _driftP in the previous step

  // motion at the end of the previous step
  engine::Vector3 _cachedVelocity{0};
  engine::Vector3 _cachedAngularVelocity{0};
  engine::Vector3 _velDirectionCached{0};

  // wheels
  engine::Ref<Vehicles::CarWheelsController> _wheelsController;
  std::array<KovraEngine::WheelData, 4> _wheelData;
  std::array<engine::Ref<engine::Transform>, 4> _wheelPositionAnchorArray;  // fixed points from which the wheels hang
  std::array<engine::Ref<engine::Transform>, 4> _wheelArray;                // visible wheels, children of these points
  engine::Vector3 centerOfMassOffset{0};
  float _wheelRadius = 0;                // m
  float _rearWheelRadiusDifference = 0;  // difference in m between the radii of the visible rear and front wheels
  float springLength = 0;                // m
  float maxWheelCompression = 0;         // m
  float _suspensionForce = 0;            // force of a spring for a mass of 1
  float _springDamp = 0;                 // damping of a spring for a mass of 1
  int _numContactWheels = 0;
  bool _isTouchingGround = false;
  bool _wasTouchingGround = false;                         // in the previous step
  engine::Ref<engine::SceneObject> _groundWithoutSampler;  // object without GroundSurfaceSampler, found in this step

  // grip
  std::array<CarForces, 4> _carForces;
  float _knockFrictionLoss = 0;                  // loss of grip after a collision, 0 to 1
  float _airBourneFrictionState = 1;             // share of the grip, which fades in the air
  float _airBourneFrictionStateRate = 0;         // loss of that share in a frame of 1/60 s
  float _manualBrakeBuffer = 0;                  // s for which the brakes stay on
  std::optional<engine::Vector3> _lastPosition;  // where the car stands still; empty while it moves

  // thrust
  float _gearSpeedRaw = 0;                     // 0.1 to 1, see UpdateGearSpeed
  float _topGearLevel = 0;                     // 0 to 1, see UpdateTopGear
  float _straightLineSpeed = 0;                // m/s that the car regains after a drift
  float _straightLineSpeedIncreaseBuffer = 0;  // s of driving straight
  engine::Vector3 _dragCompensationVec{0};     // what the drift costs in this step, see AddDriftCost
  float _aiSpeedBoost = 0;                     // additional push of a rival, see ApplySpeedModifiers
  float _muscleAccelBonusBuffer = 0;           // how far the nose of a muscle car lifts, 0 to 1; builds up while it drives straight
  float _tiltBuffer = 3;                       // the nose can lift while this is above 0; falls by 0.25 per s

  // steering
  float _clampedTurnAngle = 0;                  // -1 left to 1 right; ApplyPlayerSteering can exceed that
  float _passiveSteerMatchEased = 0;            // the same, smoothed
  float _steerControl = 1;                      // share of the control over the car that collisions have left
  float _steeringMultiplier = 1;                // weight of the steering, which fades in the air
  float _timeSinceSteering = engine::Infinity;  // s

  // boost
  KovraEngine::BoostMeter _boost;
  bool wasBoosting = false;                                         // in the previous frame
  float _boostLaunchAdditional = 0;                                 // s since a street car's boost began, up to 1
  float _currentStatMeterDriftTime = 0;                             // s of the current drift
  FxNitroStrength _boostFxTriggerStrength = FxNitroStrength::None;  // of the flames that belong to the last boost
  FxNitroStrength _boostFxActiveStrength = FxNitroStrength::None;   // of the flames that burn
  SpeedRumble _rumble;

  // jumps and accidents
  float _timeInAir = 0;                                         // s
  float _hollywoodJumpBuffer = 0;                               // s on the ground since the last jump in slow motion
  engine::Ref<engine::SceneObject> hollywoodJumpFwdLookTarget;  // camera target in slow motion, 5 m ahead in direction of travel
  float _upsideDownBuffer = 0;                                  // s for which the car has been upside down

  // display and hints
  CarBodyDynamicsSettings _bodyDynamicsSettings;
  float _carBodyPitch = 0;      // degrees by which the brakes tilt the body
  float _brakeLightBuffer = 0;  // s for which the brake lights stay on
  Speedometer _speedometer;
  DrivingHints _hints;
};

}  // namespace KovraEngine
