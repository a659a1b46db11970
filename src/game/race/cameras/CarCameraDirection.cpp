// Where the chase camera's rig looks, and how the rendering camera keeps the car in the picture.
#include "core/DzMath.h"
#include "game/race/cameras/CarCamera.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp, engine::Deg2Rad, engine::Rad2Deg, engine::Transform, engine::Vector3;

// Returns a - b as an angle from -π to π.
static float AngleDifference(float a, float b) { return DzMath::getShortestAngleDiff(a, b); }
// Returns the angle in radians by which the direction is turned to the right of the z axis.
static float YawOf(Vector3 direction) { return std::atan2(direction.x, direction.z); }

// ---- the rig

// Returns the point at which the camera looks: above the car, and to the side to which it drifts or steers.
Vector3 CarCamera::LookTarget(const FollowParameters& follow) {
  const Transform& car = SubjectTransform();
  const float drift = AngleDifference(Rig().EulerAngles().y * Deg2Rad, car.EulerAngles().y * Deg2Rad);  // radians

  // The more the car drifts, the farther ahead of it the camera looks.
  constexpr float aheadPerRadian = 10, maxAhead = 1;  // m
  constexpr float aheadRate = .5f;                    // per second
  Ease(_forwardTargetProject, std::abs(drift) * aheadPerRadian, aheadRate * follow.delta);
  _forwardTargetProject = Clamp(_forwardTargetProject, 0, maxAhead);

  constexpr float sidePerRadian = -3.5f;  // m to the right; `drift` is negative while the car points to the right of the view
  constexpr float driftRate = 3.1f;       // per second
  Ease(_easedLookLateral, drift, driftRate * follow.delta);
  const float sideByDrift = _easedLookLateral * sidePerRadian * follow.lookFactor;

  // When the player steers the other way, the camera quickly returns to looking straight ahead.
  constexpr float sideAtFullSteering = 3;               // m
  constexpr float steerRate = .15f, steerBackRate = 2;  // per second
  const float steer = Steer();
  Ease(_sideLookEased, steer, steerRate * follow.delta);
  if (_sideLookEased * steer < 0) Ease(_sideLookEased, 0.f, steerBackRate * follow.delta);
  const float sideBySteering = _sideLookEased * sideAtFullSteering;

  constexpr Vector3 aboveCar(0, 2.15f, 0);  // m
  return car.Position() + aboveCar + _easedSubjectForward * _forwardTargetProject + car.Right() * (sideByDrift + sideBySteering);
}

// Returns the degrees by which the picture rolls with the car. It hardly follows a car that rolls over. carRoll: radians
static float RollOfPicture(float carRoll) {
  constexpr float degreesPerRadian = 30, maxRoll = 12;
  constexpr float hiddenRoll = .9f;  // share of the largest roll that isn't shown
  const float roll = Clamp(AngleDifference(0, carRoll) * degreesPerRadian, -maxRoll, maxRoll);
  const float rollRatio = std::abs(roll) / maxRoll;
  return roll * (1 - hiddenRoll * rollRatio * rollRatio);
}

// Turns the rig to the target, and adds a little of the car's lean.
void CarCamera::UpdateRigRotation(Vector3 target, float delta) {
  const Vector3 lean = SubjectTransform().LocalEulerAngles() * Deg2Rad;
  const float yawOffset = AngleDifference(Rig().EulerAngles().y * Deg2Rad, SubjectTransform().EulerAngles().y * Deg2Rad);
  Rig().LookAt(target);

  constexpr float pitchFactor = 10;  // degrees for each radian by which the car tilts up or down
  constexpr float pitchRate = 45;    // per second
  Ease(_rxInheritEased, AngleDifference(0, lean.x) * pitchFactor, pitchRate * delta);

  // In bends, the camera leans to the side, by the angle between car and rig.
  constexpr float bankFactor = -45;  // degrees for each radian
  Ease(_cameraBank, yawOffset * bankFactor, delta);
  const float bank = _heightBySpeed.Evaluate(_subjectSpeedRatioEased) * _cameraBank;

  constexpr float bankStrength = 1.4f, rollStrength = 1.1f;
  Rig().Rotate({_rxInheritEased, 0, bank * bankStrength + RollOfPicture(lean.z) * rollStrength});

  constexpr float pitchPerMeter = .5f;  // degrees by which the camera looks down for each metre that it has risen
  Rig().Rotate({_bigVehicleRiseEased * pitchPerMeter, 0, 0});
}

// ---- the rendering camera

// In long fast bends and strong slides the rig lags behind and looks past the car, which would leave an upright picture. Only the
// rendering camera is turned towards the car, since the player's steering depends on the rig's direction.
void CarCamera::KeepCarInPicture() {
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 from = camera.Position();
  const Vector3 forward = camera.Forward();
  const Vector3 direction = LimitAngleToCar(from, from + forward, VisibleHalfWidth(from)) - from;
  const float yaw = AngleDifference(YawOf(direction), YawOf(forward));
  camera.SetRotation(engine::Euler(0, yaw * Rad2Deg, 0) * camera.Rotation());
}

// Returns half the visible width of the car in m. A sliding car is seen from the side, and its rear is nearer than its centre.
float CarCamera::VisibleHalfWidth(Vector3 from) const {
  constexpr float halfWidth = 1, halfLength = 2.9f;  // m; of the longest cars
  const Vector3 toCar = SubjectTransform().Position() - from;
  const float angle = std::abs(AngleDifference(YawOf(SubjectTransform().Forward()), YawOf(toCar)));
  const float distance = std::max(std::hypot(toCar.x, toCar.z), 1.f);
  const float rearDistance = std::max(distance - halfLength * std::cos(angle), 1.f);
  return (halfWidth * std::cos(angle) + halfLength * std::sin(angle)) * distance / rearDistance;
}

// Offsets are tangents of the horizontal angle between car and target. At maxOffset, the car would leave the picture. Up to half of
// that, the target stays where it is; a larger offset is reduced, so that it never exceeds maxOffset.
Vector3 CarCamera::LimitAngleToCar(Vector3 from, Vector3 target, float carHalfWidth) const {
  const Vector3 toCar = SubjectTransform().Position() - from;
  const Vector3 toTarget = target - from;
  const float angle = AngleDifference(YawOf(toCar), YawOf(toTarget));
  constexpr float maxAngle = 1.5f;  // radians; the tangent of a right angle would be infinite
  const float offset = std::tan(std::min(std::abs(angle), maxAngle));

  const float edge = std::tan(FieldOfView() / 2 * Deg2Rad) * Kovra::ScreenDimensions::Current().AspectRatio();
  constexpr float minLimit = .05f;  // for a car that fills the picture
  const float maxOffset = std::max(edge - carHalfWidth / std::hypot(toCar.x, toCar.z), minLimit);
  const float freeOffset = maxOffset / 2;
  if (offset <= freeOffset) return target;

  const float softRange = maxOffset - freeOffset;
  const float keptAngle = std::atan(freeOffset + softRange * std::tanh((offset - freeOffset) / softRange));
  const float yaw = std::copysign(std::abs(angle) - keptAngle, angle);  // radians by which the target moves towards the car
  return from + engine::Euler(0, yaw / Deg2Rad, 0) * toTarget;
}
