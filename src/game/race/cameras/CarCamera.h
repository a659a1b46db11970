#pragma once
#include <array>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Transform.h"
#include "game/race/cameras/CameraSlamSettings.h"
#include "game/race/cameras/FlyingThrough.h"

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

// The race's chase camera. Its object, the rig, follows the car; the rendering camera below it adds shakes and what the
// running sequence wants. The player's steering leans on where the rig looks.
//   CarCamera.cpp             set-up and the work of a frame
//   CarCameraFollow.cpp       where the rig stands and looks
//   CarCameraFieldOfView.cpp  field of view: boost, brake, screen
//   CarCameraShake.cpp        rumble, shakes, slams
//   CarCameraSequence.cpp     the running sequence
class CarCamera : public engine::Component {
 public:
  ENUM_IN_CLASS(CAMERA_VIEW_MODE, standard, reverse, aerial, firstPerson)  // only standard follows
  struct ViewModifier {   // of an orientation of the screen, with or without a boost
    float Distance = 0;   // share of 11 m, by the screen's height to its width
    float Height = 0;     // m
    float Fov = 0;        // share that it is wider, likewise
    float BrakeFov = 70;  // degrees that braking narrows the view to
    float MotionBlurStrength = 0, MotionBlurDepth = 0;
    void Declare(engine::Declaration& d);
  };

  engine::Event<> OnCameraUpdate, OnCameraLateUpdate;  // the first ends each update, the second each frame

  void Setup(engine::Ref<KovraEngine::DriftCar> subject);
  void Reset(engine::Ref<KovraEngine::DriftCar> subject);  // behind it, at once
  void forceUpdate();
  engine::Ref<engine::Camera> Camera() const { return _renderCamera; }
  engine::Ref<engine::VirtualCamera> vCam() const { return _virtualCamera; }
  engine::Vector3 NormalGameplayPosition() const { return _normalGameplayPosition; }  // of this frame, without sequences
  engine::Quaternion NormalGameplayRotation() const { return _normalGameplayRotation; }
  engine::Ref<CameraWeatherFx> WeatherFx() const { return weatherFx; }

  // ---- field of view and clip planes
  float FieldOfView() const;  // degrees
  void SetFieldOfView(float to);
  void BoostStart();
  void ResetBoostOutTimer(bool wasMaximum);  // a boost has ended
  void ResetCameraNearClip() { SetNearClip(.639f); }
  void SetCameraNearClipEndSequence() { SetNearClip(.174f); }

  // ---- shakes; amplitudes add up, sustain is in s
  void Rumble(float inAmplitude);
  void ShakeBroad(float inAmplitude, float sustain);
  void ShakeFine(float inAmplitude, float sustain);
  void ShakeImpulse(float amplitudeGain, float frequencyGain);
  void ShakeImpulse(engine::Vector3 velocity);
  void BoostStartShake(float inAmplitude, bool affectRepeatBuffer, float inShortenMultiplier);
  static void Explosion(float magnitude);  // on the race's camera
  // A running sequence may weaken these, and the last hits do
  void WallKnock(float inAmplitude, float xMovement, bool ignoreRepeatBuffer, bool affectRepeatBuffer, float inShortenMultiplier);
  void WallGrind(float inAmplitude, float shortenMultiplier = 1);
  void HitSmashable(float inAmplitude);
  void HitRival(float inAmplitude);
  void TakedownDamageHit();
  void GroundSlam(float inAmplitude);
  void SetJitterState(bool isCameraJitter) {
    ShakePosition = ShakeRotation = isCameraJitter;
    LimitCameraShake = !isCameraJitter;
  }
  bool IsLimitCameraShake() const { return LimitCameraShake; }
  bool LimitCameraShake = false, ShakePosition = true, ShakeRotation = true;
  bool isBetweenResults = false;  // running sequences show the car below the middle, under the drivers' names

  engine::Ref<KovraEngine::DriftCar> cameraSubject;  // the car it follows
  engine::Ref<KovraEngine::CameraRumble> rumble;

  // Set on the template
  CAMERA_VIEW_MODE viewMode = CAMERA_VIEW_MODE::standard;
  bool FixFOVJitter = true, FixFOV = true;                 // the field of view doesn't follow the speed; boosts are timed
  bool _fovBrakeBuffer = false, _fovSubjectSpeed = false;  // they do all the same
  ViewModifier _portraitDefaultModifiers, _portraitBoostModifiers, _landscapeDefaultModifiers, _landscapeBoostModifiers;
  engine::Curve _heightBySpeed = engine::Curve::Ease(0, .3f, 1, 1);  // over the share of the top speed; so much it leans, too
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
  // How this step follows, by the kind of car
  struct Follow {
    float delta;  // s
    bool resetting;
    float angleOffsetHeight = .51f, maxSmoothYChange = .15f, smoothYEase = 20, tightness = 1.05f, look = 1;
  };
  enum class When { EachFrame, AfterFrame, EachStep };
  struct Shake {  // waves of noise; callers add to it, it fades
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

  struct Waves {    // on which a shake's entries go to and fro
    float speed;    // in a second
    float spacing;  // s from one entry to the next
    float strength;
    bool keepAtRest = false;  // once all have faded, the camera stays where they left it
  };

  struct WreckView {  // where the shot of a wreck is taken from
    float turn = 0;   // degrees round it, from where the shot began
    bool isOverRoad = true;
    float hiddenTime = 0;        // s that something has stood before the wreck
    engine::Vector3 fromCar{0};  // in the last frame
  };

  void ChooseModifier();
  void ApplyAntiClipping(KovraEngine::ScriptedSequence* sequence);
  void OverlaySequence(When when);
  void SetBlur();

  // CarCameraFollow.cpp
  void FollowCar(float delta, bool resetting);
  Follow Tune(float delta, bool resetting);
  void AimBehind(const Follow& follow);
  float FollowDistance(const Follow& follow);
  engine::Vector3 Candidate(float distance, float delta);
  void RiseOverBigVehicles(engine::Vector3& place, float delta);
  void ObeyHeightNodes(engine::Vector3& place);
  engine::Vector3 LookTarget(const Follow& follow);
  void TurnTo(engine::Vector3 target, float delta);
  float HalfCarSeenFrom(engine::Vector3 from) const;                                                           // m
  engine::Vector3 KeepCarInPicture(engine::Vector3 from, engine::Vector3 target, float halfCar = 2.7f) const;  // m
  void KeepCarInPicture();

  // CarCameraFieldOfView.cpp
  void FollowFieldOfView(float delta);
  float ComputeFinalFOV(float inFov, float delta);
  float BoostShown() const;  // 0 to 1, as it widens the view
  void WidenForBoost(float delta);
  void SetRoundedFieldOfView(float to);
  void SetNearClip(float to);

  // CarCameraShake.cpp
  void ShakeCamera();
  void Wobble(Shake& shake, const Waves& waves);
  void Slam(engine::Vector3& place, float delta);
  float Unsuppressed() const;  // share of shakes that the running sequence lets through

  // CarCameraSequence.cpp
  void RunScriptedSequenceOnCamera(KovraEngine::ScriptedSequence& sequence);
  void SequenceFieldOfView(KovraEngine::ScriptedSequence& sequence);
  void SequencePosition(KovraEngine::ScriptedSequence& sequence);
  void SequenceRotation(KovraEngine::ScriptedSequence& sequence);
  void RiseOverOthers();
  void KeepAim(const KovraEngine::ScriptedSequence& sequence, engine::Vector3 before);
  engine::Vector3 BesideTarget(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 BeforeBoth(const KovraEngine::ScriptedSequence& sequence);
  engine::Vector3 WhereRoomIs(const KovraEngine::ScriptedSequence& sequence, engine::Transform& car, engine::Vector3 place);
  float WorthGoingRound(engine::Vector3 place, const engine::Transform& seen) const;
  engine::Vector3 SeenFrom(const WreckView& view, engine::Vector3 place) const;
  void KeepWreckInSight(const KovraEngine::ScriptedSequence& sequence);
  void LookBetweenResults();

  const KovraEngine::DriftHandling& Handling() const;
  engine::Transform& Rig() const { return *object->Transform(); }
  engine::Transform& SubjectPlace() const;
  float Steer() const;

  // Set on the template
  engine::Ref<engine::Camera> _renderCamera;
  engine::Ref<engine::VirtualCamera> _virtualCamera;

  engine::Ref<CarCameraAntiClipSolver> mAntiClipSolver;
  engine::Ref<CameraWeatherFx> weatherFx;
  ViewModifier _activeViewModifier, _easedViewModifierState;
  bool isLandscape = false, _updateScriptedSeqFrame = false;  // the running sequence still has to have its way
  engine::Vector3 _previousPosition{0}, _normalGameplayPosition{0};
  std::pair<float, float> _lastWays{0, 0};  // in the two frames before, m
  engine::Quaternion _normalGameplayRotation{1, 0, 0, 0};

  // follow
  float _subjectSpeedRatio = 0, _subjectSpeedRatioEased = 0, _camDistCurrent = 0;
  engine::Vector3 _easedSubjectForward{0, 0, 1}, _easedCameraDirection{0, 0, -1};
  engine::Quaternion _lowSpeedRotation{1, 0, 0, 0};
  float _smoothFwdAngleY = 0, _airbourneHeightAdd = 0, _muscleCamLagBuffer = 0, _lowCameraBoostCounterEased = 0;
  float _forwardTargetProject = 0, _easedLookLateral = 0, _sideLookEased = 0;
  float _cameraBank = 0, _rxInheritEased = 0, _rzInheritEased = 0, _bigVehicleRiseEased = 0, _easedCameraHeightNodeValueShift = 0;

  // field of view
  float _finalFOV = 0, _boostFOVEased = 0, _boostFOVEasedMini = 0, _boostFOVEasedOUT = 0, _boostFOVEasedMiniOUT = 0,
        _manualBrakeBufferEased = 0;
  float boostFOVEaseInTime = 0, boostFOVEaseInTimeCurrentTotal = .24f, boostFOVEaseOutTime = 0;  // s
  float boostTargetFov = 34.8f, boostTargetMiniFov = 34.8f;                                      // degrees that the boost adds

  // m that it is raised over cars that come near, and, by running sequences, over the one that it looks at
  float _risenOverOthers = 0, _risenOverAim = 0;
  float _lookedBetween = 0;                       // share of the way to where the car is seen between the results
  float _roundOthers = 0, _roundOthersSpeed = 0;  // degrees that a shot has gone round its car, where something stood; a second
  bool _isTargetBehind = false;                   // the player's car, as a shot of both began
  FlyingThrough _flyingThrough;
  engine::Vector3 _lastFromCar{0};  // from the player's car to where it was before that, in the last frame
  WreckView _wreckView;

  // shakes
  Shake _cameraRumble, _cameraShakeFine, _cameraShakeBroad;
  float _wallKnockRepeatBuffer = 1;  // weakens hits soon after others
  float _slamTime = 0, _slamScale = 0, _slamDamping = 1;
  engine::Vector3 refPosition{0};
};
