// The rolling start in which the player drives towards the camera and past it.
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/intros/RollingStartShots.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"

using engine::Clamp01, engine::Ref, engine::Vector3, engine::Vector3Up;

namespace KovraEngine {

REGISTER(RollingStartIntro_FrontOnPassThrough);

static constexpr float nearDistance = 25;  // m between camera and car at which the camera begins to let the car pass

bool RollingStartIntro_FrontOnPassThrough::Validate() const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  return level && level->FirstPiece();
}

void RollingStartIntro_FrontOnPassThrough::StartSequence() {
  RollingStartIntro_Base::StartSequence();
  Sequence->sequenceDuration = 1.5f;  // s in which the camera returns to the chase, once SwingBehind has cleared waitFlag
  _introFOV = 50;                     // degrees
  constexpr float distanceAhead = 250, wallDistance = 25;  // m
  _cameraPosition = VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * distanceAhead + Vector3Up, wallDistance);
}

void RollingStartIntro_FrontOnPassThrough::MoveCamera() {
  constexpr float swingDuration = 3;  // time in s before the end of the intro, in which the camera swings behind the car
  constexpr float minHeight = 2;      // m above the ground
  _aimPosition = PlayerTransform().Position();

  const float timeLeft = std::max(_rollingStartDuration - _introTimer, 0.f);
  const float proximity = ApproachCar(timeLeft / _rollingStartDuration);
  if (timeLeft < swingDuration) {
    const float progress = 1 - timeLeft / swingDuration;
    Sequence->timeScaleMultiplierProgrammatic = SwingTimeScale(proximity, progress);
    SwingBehind(progress);
  }
  _cameraPosition = AboveGround(_cameraPosition, minHeight);
}

// Moves the camera towards a point nearDistance ahead of the car, ever more slowly. Once the car is nearer than that, the camera
// also backs away from it. Returns how near the car is: 1 at the camera, 0 at nearDistance, negative beyond.
float RollingStartIntro_FrontOnPassThrough::ApproachCar(float shareOfTimeLeft) {
  constexpr float initialSpeed = 30;  // m/s; falls to 0
  constexpr float wallDistance = 5;   // m
  const Vector3 pointAhead =
      VisiblePoint(PlayerTransform(), PlayerTransform().Forward() * nearDistance + PlayerTransform().Up(), wallDistance);
  const auto moveAhead = [&](float distance) { _cameraPosition += engine::Normalized(pointAhead - _cameraPosition) * distance; };
  moveAhead(Timers::GameDT() * initialSpeed * shareOfTimeLeft);
  const float proximity = 1 - engine::Distance(_cameraPosition, _aimPosition) / nearDistance;
  if (proximity > 0) moveAhead(proximity * Timers::UIDP());  // the camera moves at most 1 m in a frame of 1/60 s
  return proximity;
}

// Returns the time scale, which equals the proximity: it drops to almost 0 when the car comes within nearDistance, and rises again
// as the car comes nearer.
float RollingStartIntro_FrontOnPassThrough::SwingTimeScale(float proximity, float progress) {
  if (proximity <= 0) return 1;
  // So that time never stands still, a scale below a minimum, which grows to 1, is raised by a sixth of what is missing.
  const float minTimeScale = .95f * progress + .05f;
  const float missing = std::max(minTimeScale - proximity, 0.f);
  constexpr float frameTime = 1 / 60.f, riseRate = 10;  // s; share per second
  return proximity + missing * frameTime * riseRate;
}

// Swings the camera round the car, to about where the race camera is.
void RollingStartIntro_FrontOnPassThrough::SwingBehind(float progress) {
  constexpr float finalDistance = 9, finalFov = 70;  // m, degrees
  constexpr float releaseProgress = .25f;            // progress from which on the sequence may end
  // Share of the remaining way that the camera moves in this frame.
  const float share = Clamp01(progress * progress * Timers::UIDP());
  const engine::Quaternion rotation = engine::LookRotation(_cameraPosition - _aimPosition);
  const engine::Quaternion rotationBehindCar = engine::LookRotation(ChaseCamera().NormalGameplayPosition() - _aimPosition);
  const float angle = engine::Angle(rotation, rotationBehindCar);
  const Vector3 direction = engine::RotateTowards(rotation, rotationBehindCar, share * angle) * engine::Vector3Forward;
  _cameraPosition += (_aimPosition + direction * finalDistance - _cameraPosition) * share;
  _introFOV += share * (finalFov - _introFOV);
  if (progress > releaseProgress) Sequence->waitFlag = SEQUENCE_WAIT_FLAG::NONE;
}

}  // namespace KovraEngine
