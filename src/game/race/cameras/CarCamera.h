#pragma once
#include <utility>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Event.h"
#include "engine/core/Transform.h"
#include "game/race/cameras/BoostWidening.h"
#include "game/race/cameras/CameraSlamSettings.h"
#include "game/race/cameras/FadingShake.h"
#include "game/race/cameras/NearObjectHider.h"
#include "game/race/cameras/SequenceCamera.h"

class CameraWeatherFx;
class CarCameraAntiClipSolver;
namespace engine {
class Camera;
}
namespace KovraEngine {
class CameraRumble;
class DriftCar;
class DriftHandling;
}  // namespace KovraEngine

// The race's chase camera. Its object, the rig, follows the car, and the player's steering depends on the rig's direction. The
// rendering camera is a child of the rig. It adds shakes, avoids obstacles, and is controlled by the SequenceCamera while a
// scripted sequence runs.
//   CarCamera.cpp             set-up, order of the steps in a frame, blur and other effects of speed
//   CarCameraFollow.cpp       position of the rig
//   CarCameraDirection.cpp    direction of the rig
//   CarCameraFieldOfView.cpp  field of view, by boost, braking and screen
//   CarCameraShake.cpp        rumble, shakes, reaction to heavy landings
//   CarCameraObstacles.cpp    keeps the rendering camera out of walls and cars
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

  static engine::Ref<CarCamera> OfRace();                               // null outside a race
  engine::Ref<engine::Camera> Camera() const { return _renderCamera; }  // draws the picture
  engine::Ref<engine::CameraBrain> Brain() const;                       // lets virtual cameras control the rendering camera
  // Its lens holds the field of view and the near plane, which Brain() copies to the rendering camera.
  engine::Ref<engine::VirtualCamera> vCam() const { return _virtualCamera; }
  engine::Ref<CameraWeatherFx> WeatherFx() const { return weatherFx; }

  // ---- following a car
  engine::Ref<KovraEngine::DriftCar> cameraSubject;        // the followed car
  void Setup(engine::Ref<KovraEngine::DriftCar> subject);  // call once for each race
  void Reset(engine::Ref<KovraEngine::DriftCar> subject);  // moves the camera directly behind the car
  void forceUpdate();                                      // updates the camera at once, for a cut in the middle of a frame
  // Pose of the rig in this frame, without the effects of sequences and shakes.
  engine::Vector3 NormalGameplayPosition() const { return _normalGameplayPosition; }
  engine::Quaternion NormalGameplayRotation() const { return _normalGameplayRotation; }
  engine::Event<> OnCameraLateUpdate;  // sent at the end of each frame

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
  engine::Ref<KovraEngine::CameraRumble> rumble;  // shakes the virtual camera during the rev-counter game and the start after it

  // ---- sequences
  bool aimsBelowDriverNames = false;  // sequences show the car below the centre of the screen, under the drivers' names
  // The rest of this group is for SequenceCamera.
  static constexpr float maxRiseSpeed = 7;  // m/s at which the camera rises over obstacles, independent of slow motion
  engine::Vector3 EasedSubjectForward() const { return _easedSubjectForward; }
  // Returns the target, moved towards the followed car as far as needed to keep the car in the picture of a camera at `from`.
  // carHalfWidth: m
  engine::Vector3 LimitAngleToCar(engine::Vector3 from, engine::Vector3 target, float carHalfWidth) const;
  engine::Ref<CarCameraAntiClipSolver> AntiClipSolver() const { return mAntiClipSolver; }

  // ---- set on the template
  ViewModifier _portraitDefaultModifiers;
  ViewModifier _portraitBoostModifiers;
  ViewModifier _landscapeDefaultModifiers;
  ViewModifier _landscapeBoostModifiers;
  // The camera's height by the car's share of its top speed. Also scales how far the camera leans.
  engine::Curve _heightBySpeed = engine::Curve::Ease(0, .3f, 1, 1);
  engine::Ref<CameraSlamSettings> _cameraSlamSettings;
  engine::Ref<CameraImpulseAsset> shakeSource;  // for ShakeImpulse

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override { forceUpdate(); }
  void AfterFrame() override;
  void AtDisable() override;
  void AtDestruction() override;

  // ---- options that no template and no sequence uses yet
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
  bool IsLimitCameraShake() const { return LimitCameraShake; }
  void SetJitterState(bool isCameraJitter) {
    ShakePosition = ShakeRotation = isCameraJitter;
    LimitCameraShake = !isCameraJitter;
  }
  void EachStep() override;                                             // for sequences that move the camera in the physics steps
  void LerpFieldOfView(const KovraEngine::ScriptedSequence& sequence);  // for sequences with a cameraFOVLerp
  engine::Event<> OnCameraUpdate;                                       // sent at the end of each update, before OnCameraLateUpdate

 private:
  static engine::Ref<KovraEngine::ScriptedSequence> RunningSequence();  // null if there is none
  const KovraEngine::DriftHandling& Handling() const;
  engine::Transform& Rig() const { return *object->Transform(); }
  engine::Transform& SubjectTransform() const;
  float Steer() const;
  // Moves the value towards its target by this share of the difference.
  template <class T> static void Ease(T& value, T to, float share) { value += (to - value) * engine::Clamp01(share); }

  engine::Ref<engine::Camera> _renderCamera;          // set on the template, or found at creation
  engine::Ref<engine::VirtualCamera> _virtualCamera;  // set on the template, or found at creation
  engine::Ref<CameraWeatherFx> weatherFx;
  KovraEngine::SequenceCamera _sequenceCamera{*this};

  // ---- each frame (CarCamera.cpp)
  void ChooseViewModifier();
  void CenterRenderCamera();  // on the rig: removes the shakes and the effects of sequences
  void MoveCamera(engine::Ref<KovraEngine::ScriptedSequence> sequence);
  float MovementForBlur();
  void UpdateSpeedEffects();

  bool isLandscape = false;
  ViewModifier _activeViewModifier;
  ViewModifier _easedViewModifierState;  // follows _activeViewModifier smoothly; its Distance is in m instead of a share
  engine::Vector3 _normalGameplayPosition{0};
  engine::Quaternion _normalGameplayRotation{1, 0, 0, 0};
  engine::Vector3 _previousPosition{0};          // of the rig
  std::pair<float, float> _lastDistances{0, 0};  // m moved per 1/60 s in the two previous frames, the earlier one first
  float _subjectSpeedRatio = 0;                  // the car's share of its top speed
  float _subjectSpeedRatioEased = 0;

  // For sequences that move the camera after the frame or in the physics steps; there are none yet.
  void ApplySequenceLate(KovraEngine::ScriptedSequence& sequence);
  bool _updateScriptedSeqFrame = false;  // the running sequence must still be applied in this frame

  // ---- position of the rig (CarCameraFollow.cpp)

  // Parameters for following the car in this step, depending on the kind of car.
  struct FollowParameters {
    float delta;                    // s
    bool resetting = false;         // the camera has been put in another place: it doesn't move there gradually
    float slope = .51f;             // of the line from the car up to the camera: m of height for each m of distance
    float maxSmoothYChange = .15f;  // limit of the slope's changes
    float smoothYEase = 20;         // rate at which the slope changes, per second
    float tightness = 1.05f;        // how closely the camera follows when the car turns
    float lookFactor = 1;           // how far it looks into bends
  };
  void PlaceBehindCar();
  void FollowCar(FollowParameters follow);
  void AdaptToCar(FollowParameters& follow);
  void AdaptToLightCar(FollowParameters& follow) const;
  void AdaptToHeavyCar(FollowParameters& follow);
  void UpdateCameraDirection(const FollowParameters& follow);
  float ModifierDistance() const;  // m that the active view modifier adds to the distance
  float FollowDistance(const FollowParameters& follow);
  void AdaptDistanceToSequence();  // no sequence needs this yet
  engine::Vector3 FollowPosition(float distance, float delta);
  void RiseOverBigVehicles(engine::Vector3& position, float delta);
  void ApplyHeightNodes(engine::Vector3& position);
  void RaiseForBoost(float delta);  // behind a light car

  float _camDistCurrent = 0;                         // m
  engine::Vector3 _easedSubjectForward{0, 0, 1};     // smoothed direction of the car
  engine::Vector3 _easedCameraDirection{0, 0, -1};   // smoothed direction from the car to the camera
  engine::Quaternion _lowSpeedRotation{1, 0, 0, 0};  // smoothed heading of the car, for the camera's position at low speed
  float _smoothFwdAngleY = 0;                        // smoothed y of the direction from the camera to the car
  float _airbourneHeightAdd = 0;                     // 0 on the ground, rising to 1 in the air
  float _muscleCamLagBuffer = 0;                     // smoothed steering of a heavy car, for the camera's lag
  float _lowCameraBoostCounterEased = 0;             // how far a boost raises the camera behind a light car, 0 to 1
  float _bigVehicleRiseEased = 0;                    // m by which the camera rises to see over big vehicles
  float _easedCameraHeightNodeValueShift = 0;        // m by which the camera rises near a CameraHeightNode; mostly negative

  // ---- direction of the rig (CarCameraDirection.cpp)
  engine::Vector3 LookTarget(const FollowParameters& follow);
  void UpdateRigRotation(engine::Vector3 target, float delta);
  void KeepCarInPicture();
  float VisibleHalfWidth(engine::Vector3 from) const;  // m

  float _forwardTargetProject = 0;  // m ahead of the car at which the camera looks, at most 1
  float _easedLookLateral = 0;      // radians between rig and car, smoothed: how far aside the camera looks during a drift
  float _sideLookEased = 0;         // smoothed steering, -1 to 1: how far aside the camera looks in a bend
  float _cameraBank = 0;            // degrees by which the camera leans to the side in bends
  float _rxInheritEased = 0;        // degrees by which the camera tilts up or down with the car

  // ---- field of view and near plane (CarCameraFieldOfView.cpp)
  static constexpr float raceNearClip = .639f;     // m
  static constexpr float closeUpNearClip = .174f;  // m
  void SetNearClip(float to);
  static float ModifierScale();  // factor on Distance and Fov of view modifiers, which have less effect in landscape
  void UpdateFieldOfView(float delta);
  void EaseFovModifier(float delta);
  void EaseBraking(float delta);
  float ComputeFinalFOV(float inFov) const;

  BoostWidening _boostWidening;
  float _finalFOV = 0;                // degrees, without boost, braking and the screen's format
  float _manualBrakeBufferEased = 0;  // how far braking narrows the view, 0 to 1

  // Not used by the game yet: see FixFOVJitter.
  void UpdateFieldOfViewBySpeed(float delta);
  void EaseAtConstantRates(float delta);
  void SetCoarseFieldOfView(float to);

  // ---- shakes (CarCameraShake.cpp)
  static float SequenceShakeScale();  // factor by which the running sequence weakens shakes
  void ClearShakes();
  void ShakeCamera();
  void ApplySlam(engine::Vector3& position, engine::Vector3 refPosition, float delta);
  engine::Vector3 PullTowardsCar(engine::Vector3 position, float slamProgress) const;  // no template needs this yet

  FadingShake _cameraRumble;
  FadingShake _cameraShakeFine;
  FadingShake _cameraShakeBroad;
  float _wallKnockRepeatBuffer = 1;  // weakens hits that follow shortly after others
  float _slamTime = 0;               // s left
  float _slamScale = 0;              // strength of the landing, 0 to 1
  float _slamDamping = 1;            // factor of the movement up and down, which fades

  // ---- obstacles (CarCameraObstacles.cpp)
  void ApplyAntiClipping(engine::Ref<KovraEngine::ScriptedSequence> sequence);
  void RiseOverOthers();

  engine::Ref<CarCameraAntiClipSolver> mAntiClipSolver;
  NearObjectHider _nearObjectHider;
  float _riseOverOthers = 0;              // m by which the camera is raised above cars that come near
  engine::Vector3 _lastOffsetFromCar{0};  // from the followed car to the camera in the last frame, before the camera was raised
};
