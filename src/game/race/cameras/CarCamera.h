#pragma once
#include <utility>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Transform.h"
#include "game/race/cameras/CameraSlamSettings.h"
#include "game/race/cameras/FadingShake.h"
#include "game/race/cameras/NearObjectHider.h"

class CameraWeatherFx;
class CarCameraAntiClipSolver;
namespace engine {
class Camera;
}
namespace KovraEngine {
class CameraRumble;
class DriftCar;
class DriftHandling;
class ScriptedSequence;
}  // namespace KovraEngine

// The race's chase camera. Its object, the rig, follows the car. The rendering camera, a child of the rig, adds shakes and the
// effects of the running scripted sequence. The player's steering depends on the rig's direction.
//   CarCamera.cpp             set-up and update of each frame
//   CarCameraFollow.cpp       position and direction of the rig
//   CarCameraFieldOfView.cpp  field of view, by boost, braking and screen
//   CarCameraShake.cpp        rumble, shakes, slams
//   CarCameraSequence.cpp     camera control by the running scripted sequence
//   CarCameraShots.cpp        camera positions for the shots of these sequences
//   CarCameraObstacles.cpp    keeps cars and scenery out of the sequence's view
//   CarCameraUnused.cpp       settings that no template and no sequence uses yet
class CarCamera : public engine::Component {
 public:
  struct ViewModifier {   // view settings for one screen orientation, with or without boost
    float Distance = 0;   // additional distance, as a share of the usual one; in landscape multiplied by the inverse aspect ratio
    float Height = 0;     // m
    float Fov = 0;        // additional field of view, as a share; in landscape scaled likewise
    float BrakeFov = 70;  // degrees to which braking narrows the view

    // ---- not used by the game yet
    float MotionBlurStrength = 0;
    float MotionBlurDepth = 0;
    void Declare(engine::Declaration& d);
  };

  static engine::Ref<CarCamera> OfRace();          // null outside a race
  engine::Ref<engine::CameraBrain> Brain() const;  // lets virtual cameras control the rendering camera
  engine::Event<> OnCameraLateUpdate;              // sent at the end of each frame

  void Setup(engine::Ref<KovraEngine::DriftCar> subject);
  void Reset(engine::Ref<KovraEngine::DriftCar> subject);  // moves the camera directly behind the car
  void forceUpdate();                                      // updates the camera at once, for a cut in the middle of a frame
  engine::Ref<engine::Camera> Camera() const { return _renderCamera; }  // draws the picture
  // Its lens holds the field of view and the near plane, which Brain() copies to the rendering camera.
  engine::Ref<engine::VirtualCamera> vCam() const { return _virtualCamera; }
  // Position in this frame without the effect of the sequence.
  engine::Vector3 NormalGameplayPosition() const { return _normalGameplayPosition; }
  engine::Quaternion NormalGameplayRotation() const { return _normalGameplayRotation; }
  engine::Ref<CameraWeatherFx> WeatherFx() const { return weatherFx; }

  // ---- field of view and near plane
  float FieldOfView() const;  // degrees
  void SetFieldOfView(float to);
  void BoostStart();
  void ResetBoostOutTimer(bool wasMaximum);  // call when a boost has ended; the view stays wide longer after a maximum boost
  void ResetCameraNearClip() { SetNearClip(raceNearClip); }
  // For the shots after the race, which come close to the car.
  void SetCameraNearClipEndSequence() { SetNearClip(closeUpNearClip); }

  // ---- shakes of this camera. Amplitudes add up; 1 is a clear knock. sustain: s. Other shakes: a CameraImpulseAsset shakes all
  // cameras near a place, a CameraRumble one virtual camera, and a CameraNoiseObject any object.

  // Adds a random jolt. For a steady rumble, call it in each frame with .2 to 3; a single jolt needs more, such as 40 for a
  // takedown.
  void Rumble(float inAmplitude);
  void ShakeBroad(float inAmplitude, float sustain = 0);  // slow, wide swaying
  void ShakeFine(float inAmplitude, float sustain = 0);   // fast trembling
  void ShakeImpulse(float amplitudeGain, float frequencyGain);
  void ShakeImpulse(engine::Vector3 velocity);
  void BoostStartShake();
  static void Explosion(float magnitude);  // shakes the race's camera
  // The running sequence can weaken these shakes. Knocks and hits that follow others closely are weaker, too.
  void WallKnock(float inAmplitude);
  void WallGrind(float inAmplitude);
  void HitSmashable(float inAmplitude);
  void HitRival(float inAmplitude);
  void TakedownDamageHit();
  void GroundSlam(float inAmplitude);

  bool aimsBelowDriverNames = false;  // sequences show the car below the centre of the screen, under the drivers' names

  engine::Ref<KovraEngine::DriftCar> cameraSubject;  // the followed car
  engine::Ref<KovraEngine::CameraRumble> rumble;     // shakes the virtual camera during the rev-counter game and the start after it

  // ---- set on the template
  ViewModifier _portraitDefaultModifiers;
  ViewModifier _portraitBoostModifiers;
  ViewModifier _landscapeDefaultModifiers;
  ViewModifier _landscapeBoostModifiers;
  // The camera's height by the car's share of its top speed. Also scales how far the camera leans.
  engine::Curve _heightBySpeed = engine::Curve::Ease(0, .3f, 1, 1);
  engine::Ref<CameraSlamSettings> _cameraSlamSettings;
  engine::Ref<CameraImpulseAsset> shakeSource;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override { forceUpdate(); }
  void AfterFrame() override;
  void AtDisable() override;
  void AtDestruction() override;

  // ---- not used by the game yet: no template sets these, and CarCameraUnused.cpp contains most of their effects
  ENUM_IN_CLASS(CAMERA_VIEW_MODE, standard, reverse, aerial, firstPerson)  // only standard follows the car
  CAMERA_VIEW_MODE viewMode = CAMERA_VIEW_MODE::standard;
  // With FixFOVJitter, only boosts, brakes and the screen's format change the field of view. Without FixFOVJitter, the speed
  // changes it, too, unless FixFOV is set.
  bool FixFOVJitter = true;
  bool FixFOV = true;
  bool _fovBrakeBuffer = false;   // braking changes the field of view in spite of FixFOV
  bool _fovSubjectSpeed = false;  // speed changes it in spite of FixFOV
  bool LimitCameraShake = false;  // no shake by boosts
  bool ShakePosition = true;
  bool ShakeRotation = true;
  void EachStep() override;  // for sequences that move the camera in the physics steps
  bool IsLimitCameraShake() const { return LimitCameraShake; }
  void SetJitterState(bool isCameraJitter) {
    ShakePosition = ShakeRotation = isCameraJitter;
    LimitCameraShake = !isCameraJitter;
  }
  engine::Event<> OnCameraUpdate;  // sent at the end of each update, before OnCameraLateUpdate

 private:
  // Parameters for following the car in this step, depending on the kind of car.
  struct FollowParameters {
    float delta;                     // s
    bool resetting = false;          // the camera has been put in another place: it doesn't move there gradually
    float angleOffsetHeight = .51f;  // height of the camera, as a part of its direction from the car
    float maxSmoothYChange = .15f;   // limit of the height's changes
    float smoothYEase = 20;          // rate at which the height changes
    float tightness = 1.05f;         // how closely the camera follows when the car turns
    float lookFactor = 1;            // how far it looks into bends
  };

  struct WreckView {       // camera position for the shot of a wreck
    float orbitAngle = 0;  // degrees around the wreck since the start of the shot
    bool isOverRoad = true;
    float hiddenTime = 0;              // how long the wreck has been hidden from the camera, in s
    engine::Vector3 offsetFromCar{0};  // offset from the car in the last frame
  };

  static engine::Ref<KovraEngine::ScriptedSequence> RunningSequence();  // null if there is none
  const KovraEngine::DriftHandling& Handling() const;
  engine::Transform& Rig() const { return *object->Transform(); }
  engine::Transform& SubjectTransform() const;
  float Steer() const;

  void SkipViewTransition();  // called after a rotation of the screen
  void ChooseViewModifier();
  void MoveCamera(KovraEngine::ScriptedSequence* sequence);
  void ApplyAntiClipping(KovraEngine::ScriptedSequence* sequence);
  float MovementForBlur();
  void UpdateSpeedEffects();

  // Defined in CarCameraFollow.cpp:
  void FollowCar(FollowParameters follow);
  void AdaptToCar(FollowParameters& follow);
  void AdaptToLightCar(FollowParameters& follow) const;
  void AdaptToHeavyCar(FollowParameters& follow);
  void UpdateCameraDirection(const FollowParameters& follow);
  static float ModifierScale();    // factor on Distance and Fov of view modifiers, which have less effect in landscape
  float ModifierDistance() const;  // m that the active view modifier adds to the distance
  float FollowDistance(const FollowParameters& follow);
  engine::Vector3 FollowPosition(float distance, float delta);
  void RiseOverBigVehicles(engine::Vector3& position, float delta);
  void ApplyHeightNodes(engine::Vector3& position, const FollowParameters& follow);
  engine::Vector3 LookTarget(const FollowParameters& follow);
  void UpdateRigRotation(engine::Vector3 target, float delta);
  float VisibleHalfWidth(engine::Vector3 from) const;  // m

  // carHalfWidth: m; the default includes a margin beside the car
  engine::Vector3 LimitAngleToCar(engine::Vector3 from, engine::Vector3 target, float carHalfWidth = 2.7f) const;
  void KeepCarInPicture();
  void RaiseForBoost(float delta);  // behind a light car

  // Defined in CarCameraFieldOfView.cpp:
  static constexpr float raceNearClip = .639f;              // m
  static constexpr float closeUpNearClip = .174f;           // m
  static constexpr float baseFov = 85.06f;                  // degrees
  static constexpr float boostFov = 33, boostFovMini = 12;  // degrees that a full boost adds to the field of view
  void UpdateFieldOfView(float delta);
  float ComputeFinalFOV(float inFov, float delta);
  float BoostIntensity() const;  // how far a boost has widened the view, 0 to 1
  void WidenForBoost(float delta);
  void EaseFieldOfViewModifier(float delta);
  static float RoundFieldOfView(float degrees);  // to 1/10000, so that tiny changes don't make the picture tremble
  void SetNearClip(float to);

  // Defined in CarCameraShake.cpp:
  void ShakeCamera();
  void ApplySlam(engine::Vector3& position, float delta);
  static float SequenceShakeScale();  // factor by which the running sequence weakens shakes

  // Defined in CarCameraSequence.cpp:
  void RunScriptedSequenceOnCamera(KovraEngine::ScriptedSequence& sequence);
  // Returns the point at which the camera looks: on or near the sequence's look target.
  static engine::Vector3 LookPoint(const KovraEngine::ScriptedSequence& sequence);
  void ApplySequenceFieldOfView(KovraEngine::ScriptedSequence& sequence);
  void MoveToSequencePosition(KovraEngine::ScriptedSequence& sequence);
  void TurnToSequenceRotation(KovraEngine::ScriptedSequence& sequence);
  void LookAtPlayer(const KovraEngine::ScriptedSequence& sequence);
  void RiseAndKeepAim(const KovraEngine::ScriptedSequence& sequence, engine::Vector3 intendedPosition);
  void AimBelowDriverNames();

  // Defined in CarCameraShots.cpp:
  engine::Vector3 WreckPosition(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 WreckCameraPosition(const WreckView& view, engine::Vector3 position) const;
  engine::Vector3 PositionBesideTarget(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 PositionAheadOfBothCars(const KovraEngine::ScriptedSequence& sequence);

  // Defined in CarCameraObstacles.cpp:
  static constexpr float maxRiseSpeed = 7;  // m/s, independent of slow motion
  void RiseOverOthers();
  void KeepWreckInSight(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 FindUnobstructedPosition(
      const KovraEngine::ScriptedSequence& sequence, engine::Transform& car, engine::Vector3 position);
  float ObstructionCost(engine::Vector3 position, const engine::Transform& target) const;

  // Defined in CarCameraUnused.cpp:
  void ApplySequenceAfterFrame();
  engine::Vector3 PullTowardsCar(engine::Vector3 position, float slamProgress) const;
  void AdaptDistanceToSequence();
  void UpdateFieldOfViewBySpeed(float delta);
  void WidenGradually(float delta);
  void SetCoarseFieldOfView(float to);
  void LerpFieldOfView(const KovraEngine::ScriptedSequence& sequence);
  void MoveBehindCar(const KovraEngine::ScriptedSequence& sequence);
  void RestrictToChaseView(const KovraEngine::ScriptedSequence& sequence);

  // ---- set on the template
  engine::Ref<engine::Camera> _renderCamera;
  engine::Ref<engine::VirtualCamera> _virtualCamera;

  // ---- state
  engine::Ref<CarCameraAntiClipSolver> mAntiClipSolver;
  engine::Ref<CameraWeatherFx> weatherFx;
  ViewModifier _activeViewModifier;
  ViewModifier _easedViewModifierState;  // follows _activeViewModifier smoothly; its Distance is in m instead of a share
  bool isLandscape = false;
  bool _updateScriptedSeqFrame = false;  // the running sequence must still be applied in this frame
  engine::Vector3 _previousPosition{0};
  engine::Vector3 _normalGameplayPosition{0};
  engine::Quaternion _normalGameplayRotation{1, 0, 0, 0};
  std::pair<float, float> _lastDistances{0, 0};  // m moved per 1/60 s in the two previous frames, the earlier one first

  // ---- following the car (CarCameraFollow.cpp)
  float _subjectSpeedRatio = 0;  // share of the top speed
  float _subjectSpeedRatioEased = 0;
  float _camDistCurrent = 0;  // m

  engine::Vector3 _easedSubjectForward{0, 0, 1};     // smoothed direction of the car
  engine::Vector3 _easedCameraDirection{0, 0, -1};   // smoothed direction from the car to the camera
  engine::Quaternion _lowSpeedRotation{1, 0, 0, 0};  // smoothed heading of the car, for the camera's position at low speed
  float _smoothFwdAngleY = 0;                        // smoothed y of the direction from the camera to the car
  float _airbourneHeightAdd = 0;                     // 0 on the ground, rising to 1 in the air
  float _muscleCamLagBuffer = 0;                     // smoothed steering of a heavy car, whose camera lags behind
  float _lowCameraBoostCounterEased = 0;             // how far a boost raises the camera behind a light car, 0 to 1
  float _forwardTargetProject = 0;                   // m ahead of the car at which the camera looks, at most 1
  float _easedLookLateral = 0;                       // how far aside the camera looks because of a drift
  float _sideLookEased = 0;                          // how far aside the camera looks because of the steering

  float _cameraBank = 0;                       // degrees by which the camera leans to the side in bends
  float _rxInheritEased = 0;                   // degrees by which the camera tilts up or down with the car
  float _bigVehicleRiseEased = 0;              // m by which the camera rises to see over big vehicles
  float _easedCameraHeightNodeValueShift = 0;  // m by which the camera rises near a CameraHeightNode; mostly negative

  // ---- field of view in degrees (CarCameraFieldOfView.cpp). A boost widens it by the sum of two angles, of which the smaller one
  // is called Mini.
  float _finalFOV = 0;  // field of view of the chase camera without boost, braking and the screen's format
  float _boostFOVEased = 0;
  float _boostFOVEasedMini = 0;
  float _boostFOVEasedOUT = 0;      // _boostFOVEased when the last boost began or ended
  float _boostFOVEasedMiniOUT = 0;  // _boostFOVEasedMini at the same moment
  float boostTargetFov = 34.8f;     // _boostFOVEased at the end of the widening; BoostStart sets it
  float boostTargetMiniFov = 34.8f;
  float boostFOVEaseInTime = 0;                 // s left of the widening
  float boostFOVEaseInTimeCurrentTotal = .24f;  // duration of the whole widening in s
  float boostFOVEaseOutTime = 0;                // remaining time in s in which the view narrows after a boost
  float _manualBrakeBufferEased = 0;            // how far braking narrows the view, 0 to 1

  // ---- sequences (CarCameraSequence.cpp, CarCameraShots.cpp, CarCameraObstacles.cpp)
  float _riseOverOthers = 0;      // m by which the camera is raised above cars that come near
  float _riseOverTarget = 0;      // m by which the camera is raised above the car that the sequence looks at
  float _belowNamesProgress = 0;  // 0 to 1: how far the aim has moved to show the car below the drivers' names
  float _avoidanceAngle = 0;      // degrees by which a shot has moved around its car to avoid obstacles
  float _avoidanceSpeed = 0;      // degrees per second
  bool _isTargetBehind = false;   // whether the target was behind the player's car when a shot of both began
  NearObjectHider _nearObjectHider;
  engine::Vector3 _lastOffsetFromCar{0};  // offset from the player's car in the last frame, before the camera was raised
  WreckView _wreckView;

  // ---- shakes (CarCameraShake.cpp)
  FadingShake _cameraRumble;
  FadingShake _cameraShakeFine;
  FadingShake _cameraShakeBroad;
  float _wallKnockRepeatBuffer = 1;  // weakens hits that follow shortly after others
  float _slamTime = 0;               // s left
  float _slamScale = 0;              // strength of the landing, 0 to 1
  float _slamDamping = 1;            // factor of the movement up and down, which fades
  engine::Vector3 refPosition{0};    // the rig's position without the height that nodes, jumps and the view modifier add
};
