#pragma once
#include <array>
#include <utility>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Transform.h"
#include "game/race/cameras/CameraSlamSettings.h"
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

struct WallKnockOptions {
  bool affectRepeatBuffer = true;  // weakens the hits that follow closely

  // ---- not used by the game yet
  float xMovement = 0;
  bool ignoreRepeatBuffer = false;
  float shortenMultiplier = 1;
};

// The race's chase camera. Its object, the rig, follows the car. The rendering camera, a child of the rig, adds shakes and the
// effects of the running scripted sequence. The player's steering depends on the rig's direction.
//   CarCamera.cpp             set-up and update of each frame
//   CarCameraFollow.cpp       position and direction of the rig
//   CarCameraFieldOfView.cpp  field of view, by boost, braking and screen
//   CarCameraShake.cpp        rumble, shakes, slams
//   CarCameraSequence.cpp     camera control by the running scripted sequence
//   CarCameraObstacles.cpp    keeps cars and scenery out of the sequence's view
class CarCamera : public engine::Component {
 public:
  ENUM_IN_CLASS(CAMERA_VIEW_MODE, standard, reverse, aerial, firstPerson)  // only standard follows the car
  struct ViewModifier {   // view settings for one screen orientation, with or without boost
    float Distance = 0;   // additional distance as a share of 11 m; in landscape multiplied by the inverse aspect ratio
    float Height = 0;     // m
    float Fov = 0;        // additional field of view as a share; in landscape scaled likewise
    float BrakeFov = 70;  // degrees to which braking narrows the view
    float MotionBlurStrength = 0;
    float MotionBlurDepth = 0;
    void Declare(engine::Declaration& d);
  };

  engine::Event<> OnCameraUpdate;      // sent at the end of each update
  engine::Event<> OnCameraLateUpdate;  // sent at the end of each frame

  void Setup(engine::Ref<KovraEngine::DriftCar> subject);
  void Reset(engine::Ref<KovraEngine::DriftCar> subject);  // moves the camera directly behind the car
  void forceUpdate();
  engine::Ref<engine::Camera> Camera() const { return _renderCamera; }
  engine::Ref<engine::VirtualCamera> vCam() const { return _virtualCamera; }
  engine::Vector3 NormalGameplayPosition() const { return _normalGameplayPosition; }  // in this frame, without the sequence
  engine::Quaternion NormalGameplayRotation() const { return _normalGameplayRotation; }
  engine::Ref<CameraWeatherFx> WeatherFx() const { return weatherFx; }

  // ---- field of view and clip planes
  float FieldOfView() const;  // degrees
  void SetFieldOfView(float to);
  void BoostStart();
  void ResetBoostOutTimer(bool wasMaximum);  // call when a boost has ended
  void ResetCameraNearClip() { SetNearClip(.639f); }
  void SetCameraNearClipEndSequence() { SetNearClip(.174f); }

  // ---- shakes; amplitudes add up, sustain is in s
  void Rumble(float inAmplitude);
  void ShakeBroad(float inAmplitude, float sustain = 0);
  void ShakeFine(float inAmplitude, float sustain = 0);
  void ShakeImpulse(float amplitudeGain, float frequencyGain);
  void ShakeImpulse(engine::Vector3 velocity);
  // Ignores its arguments: the shake is always the same.
  void BoostStartShake(float inAmplitude = 1, bool affectRepeatBuffer = true, float inShortenMultiplier = 1);
  static void Explosion(float magnitude);  // shakes the race's camera
  // The running sequence can weaken these shakes. Knocks and hits that follow others closely are weaker, too.
  void WallKnock(float inAmplitude, const WallKnockOptions& options = {});
  void WallGrind(float inAmplitude, float shortenMultiplier = 1);  // shortenMultiplier has no effect
  void HitSmashable(float inAmplitude);
  void HitRival(float inAmplitude);
  void TakedownDamageHit();
  void GroundSlam(float inAmplitude);
  void SetJitterState(bool isCameraJitter) {
    ShakePosition = ShakeRotation = isCameraJitter;
    LimitCameraShake = !isCameraJitter;
  }
  bool IsLimitCameraShake() const { return LimitCameraShake; }
  bool LimitCameraShake = false;
  bool ShakePosition = true;
  bool ShakeRotation = true;
  bool aimsBelowDriverNames = false;  // sequences show the car below the centre of the screen, under the drivers' names

  engine::Ref<KovraEngine::DriftCar> cameraSubject;  // the followed car
  engine::Ref<KovraEngine::CameraRumble> rumble;

  // ---- set on the template
  CAMERA_VIEW_MODE viewMode = CAMERA_VIEW_MODE::standard;

  // If one of these is set, the field of view ignores the speed. With FixFOVJitter, boosts also change it over fixed times.
  bool FixFOVJitter = true;
  bool FixFOV = true;

  bool _fovBrakeBuffer = false;   // braking changes the field of view in spite of FixFOV
  bool _fovSubjectSpeed = false;  // speed does, too
  ViewModifier _portraitDefaultModifiers;
  ViewModifier _portraitBoostModifiers;
  ViewModifier _landscapeDefaultModifiers;
  ViewModifier _landscapeBoostModifiers;
  // By share of the top speed; also scales how far the camera leans.
  engine::Curve _heightBySpeed = engine::Curve::Ease(0, .3f, 1, 1);
  engine::Ref<CameraSlamSettings> _cameraSlamSettings;
  engine::Ref<CameraImpulseAsset> shakeSource;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override { forceUpdate(); }
  void AfterFrame() override;
  void EachStep() override;
  void AtDisable() override;
  void AtDestruction() override;

 private:
  // Parameters for following the car in this step, depending on the kind of car.
  struct FollowParameters {
    float delta;                     // s
    bool resetting = false;          // after a jump to another place: not limited by maxSmoothYChange
    float angleOffsetHeight = .51f;  // height of the camera, as a part of its direction from the car
    float maxSmoothYChange = .15f;   // limit of its changes
    float smoothYEase = 20;          // rate of its changes
    float tightness = 1.05f;         // how closely the camera follows when the car turns
    float lookFactor = 1;            // how far it looks into bends
  };
  enum class UpdatePhase { EachFrame, AfterFrame, EachStep };  // in the order of ScriptedSequence::UpdateMode
  struct Shake {                                               // a fading shake made of noise waves; callers add entries
    std::array<engine::Vector2, 60> entries{};
    int next = 0;
    float sustain = 0;  // s
    engine::Vector2 eased{0};
    void Add(engine::Vector2 amplitude) {
      entries[next] = amplitude;
      next = (next + 1) % int(entries.size());
    }
    void Clear() {
      entries.fill(engine::Vector2(0));
      sustain = 0;
    }
  };

  struct ShakeNoise {  // noise parameters of a shake
    float speed;       // per second
    float spacing;     // s of offset from one entry to the next
    float strength;
    bool keepsLastOffset = false;  // when all entries have faded, the camera keeps its last offset
  };

  struct WreckView {       // camera position for the shot of a wreck
    float orbitAngle = 0;  // degrees around the wreck since the start of the shot
    bool isOverRoad = true;
    float hiddenTime = 0;              // s for which the wreck has been hidden
    engine::Vector3 offsetFromCar{0};  // offset from the car in the last frame
  };

  void ChooseViewModifier();
  void ApplyAntiClipping(KovraEngine::ScriptedSequence* sequence);
  void ApplySequence(UpdatePhase phase);
  void UpdateMotionBlur();

  // CarCameraFollow.cpp
  void FollowCar(FollowParameters follow);
  void AdaptToCar(FollowParameters& follow);
  void FollowLightCar(FollowParameters& follow) const;
  void FollowHeavyCar(FollowParameters& follow);
  void UpdateCameraDirection(const FollowParameters& follow);
  float FollowDistance(const FollowParameters& follow);
  engine::Vector3 FollowPosition(float distance, float delta);
  void RiseOverBigVehicles(engine::Vector3& position, float delta);
  void ApplyHeightNodes(engine::Vector3& position);
  engine::Vector3 LookTarget(const FollowParameters& follow);
  void UpdateRigRotation(engine::Vector3 target, float delta);
  float VisibleHalfWidth(engine::Vector3 from) const;                                                               // m
  engine::Vector3 KeepCarInPicture(engine::Vector3 from, engine::Vector3 target, float carHalfWidth = 2.7f) const;  // m
  void KeepCarInPicture();

  // CarCameraFieldOfView.cpp
  void UpdateFieldOfView(float delta);
  float ComputeFinalFOV(float inFov, float delta);
  float BoostIntensity() const;  // how far a boost has widened the view, 0 to 1
  void WidenForBoost(float delta);
  void SetRoundedFieldOfView(float to);
  static float RoundFieldOfView(float degrees);  // to 1/10000, so that tiny changes don't make the picture tremble
  void SetNearClip(float to);

  // CarCameraShake.cpp
  void ShakeCamera();
  void UpdateShake(Shake& shake, const ShakeNoise& noise);
  void ApplySlam(engine::Vector3& position, float delta);
  float SequenceShakeScale() const;  // factor by which the running sequence weakens shakes

  // CarCameraSequence.cpp
  void RunScriptedSequenceOnCamera(KovraEngine::ScriptedSequence& sequence);
  void SequenceFieldOfView(KovraEngine::ScriptedSequence& sequence);
  void SequencePosition(KovraEngine::ScriptedSequence& sequence);
  void SequenceRotation(KovraEngine::ScriptedSequence& sequence);
  void KeepAim(const KovraEngine::ScriptedSequence& sequence, engine::Vector3 positionBefore);
  engine::Vector3 PositionBesideTarget(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 PositionAheadOfBothCars(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 WreckCameraPosition(const WreckView& view, engine::Vector3 position) const;
  void AimBelowDriverNames();

  // CarCameraObstacles.cpp
  static constexpr float maxRiseSpeed = 7;  // m/s, independent of slow motion
  void RiseOverOthers();
  void KeepWreckInSight(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 FindUnobstructedPosition(
      const KovraEngine::ScriptedSequence& sequence, engine::Transform& car, engine::Vector3 position);
  float ObstructionCost(engine::Vector3 position, const engine::Transform& target) const;

  const KovraEngine::DriftHandling& Handling() const;
  engine::Transform& Rig() const { return *object->Transform(); }
  engine::Transform& SubjectTransform() const;
  float Steer() const;

  // Set on the template.
  engine::Ref<engine::Camera> _renderCamera;
  engine::Ref<engine::VirtualCamera> _virtualCamera;

  engine::Ref<CarCameraAntiClipSolver> mAntiClipSolver;
  engine::Ref<CameraWeatherFx> weatherFx;
  ViewModifier _activeViewModifier;
  ViewModifier _easedViewModifierState;
  bool isLandscape = false;
  bool _updateScriptedSeqFrame = false;  // the running sequence must still be applied in this frame
  engine::Vector3 _previousPosition{0};
  engine::Vector3 _normalGameplayPosition{0};
  std::pair<float, float> _lastDistances{0, 0};  // m moved in the two previous frames
  engine::Quaternion _normalGameplayRotation{1, 0, 0, 0};

  // Following the car.
  float _subjectSpeedRatio = 0;
  float _subjectSpeedRatioEased = 0;
  float _camDistCurrent = 0;

  engine::Vector3 _easedSubjectForward{0, 0, 1};
  engine::Vector3 _easedCameraDirection{0, 0, -1};
  engine::Quaternion _lowSpeedRotation{1, 0, 0, 0};
  float _smoothFwdAngleY = 0;             // smoothed height of the direction in which the camera looks at the car
  float _airbourneHeightAdd = 0;          // 0 on the ground, rising to 1 in the air
  float _muscleCamLagBuffer = 0;          // smoothed steering of a heavy car, whose camera lags behind
  float _lowCameraBoostCounterEased = 0;  // how far a boost raises the camera behind a light car, 0 to 1
  float _forwardTargetProject = 0;        // m ahead of the car at which the camera looks
  float _easedLookLateral = 0;            // how far aside it looks because of a drift
  float _sideLookEased = 0;               // how far aside it looks because of the steering

  // Lean in degrees: in bends, and with the car's pitch and roll. Rise in m: over big vehicles, and at height nodes.
  float _cameraBank = 0;
  float _rxInheritEased = 0;
  float _rzInheritEased = 0;
  float _bigVehicleRiseEased = 0;
  float _easedCameraHeightNodeValueShift = 0;

  // Field of view. A boost widens it by the sum of two angles, of which the smaller one is called Mini. OUT: their values when the
  // last boost began or ended.
  float _finalFOV = 0;
  float _boostFOVEased = 0;
  float _boostFOVEasedMini = 0;
  float _boostFOVEasedOUT = 0;
  float _boostFOVEasedMiniOUT = 0;
  float _manualBrakeBufferEased = 0;

  float boostFOVEaseInTime = 0;                 // s
  float boostFOVEaseInTimeCurrentTotal = .24f;  // s
  float boostFOVEaseOutTime = 0;                // s
  float boostTargetFov = 34.8f;                 // degrees that the boost adds
  float boostTargetMiniFov = 34.8f;             // degrees that the boost adds

  // Height in m by which the camera is raised: above cars that come near, and above the car that a sequence looks at.
  float _riseOverOthers = 0;
  float _riseOverTarget = 0;

  float _belowNamesProgress = 0;  // 0 to 1: how far the aim has moved to show the car below the drivers' names

  // Angle in degrees by which a shot has moved around its car to avoid obstacles, and its speed per second.
  float _avoidanceAngle = 0;
  float _avoidanceSpeed = 0;

  bool _isTargetBehind = false;  // whether the target was behind the player's car when a shot of both began
  NearObjectHider _nearObjectHider;
  engine::Vector3 _lastOffsetFromCar{0};  // offset from the player's car in the last frame, before the camera was raised
  WreckView _wreckView;

  // Shakes.
  Shake _cameraRumble;
  Shake _cameraShakeFine;
  Shake _cameraShakeBroad;

  float _wallKnockRepeatBuffer = 1;  // weakens hits that follow shortly after others
  float _slamTime = 0;
  float _slamScale = 0;
  float _slamDamping = 1;
  engine::Vector3 refPosition{0};  // the rig's position before it is raised; slams start there
};
