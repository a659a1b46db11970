// How AI drivers steer towards their target. Steering ranges from -1 (full left) to 1 (full right). AISteeringAvoidance.cpp then
// adds the steering round cars and walls.
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Vector3;

namespace KovraEngine {

// Returns the angle clockwise from +z in radians. For a zero direction it returns the fallback.
static float YawOfDirection(Vector3 direction, float fallback) {
  return direction.x == 0 && direction.z == 0 ? fallback : std::atan2(direction.x, direction.z);
}

void AISteering::CalculatePrimarySteeringAngle() {
  constexpr float bendLookAhead = 25;  // m, before a bend of 90 degrees
  const Bend bend = AnticipateBend();
  const Vector3 direction = Car()->Handling()->VelocityNormal();
  const float carYaw = YawOfDirection(object->Transform()->Forward(), /*fallback=*/0);
  const float velocityYaw = YawOfDirection(direction, carYaw);
  _velocityYaw = velocityYaw < 0 ? velocityYaw + DzMath::R360 : velocityYaw;

  // Before a bend, the driver aims as if the car were further ahead, and so begins to turn early.
  const Vector3 aimOrigin = CarPosition() + direction * (bend.sharpness * bendLookAhead);
  const float aimYaw = YawOfDirection(_lerpedTargetPosition - aimOrigin, carYaw);

  const float wander = UpdateWander();
  // At a fork, the error is exaggerated, so that the car takes the turn-off.
  const float velocityError = DzMath::getShortestAngleDiff(aimYaw, velocityYaw + wander) * (1 + SharpnessOfFork());
  const float headingError = DzMath::getShortestAngleDiff(aimYaw, carYaw);
  const float wantedSteer = Clamp(SteerToTarget(velocityError, headingError) + bend.counterSteer, -1, 1);
  EaseOutput(wantedSteer, velocityError);

  constexpr float outputGain = 1.25f;  // the car gets more steering than the smoothed value
  const float steer = Clamp(Clamp(_outputEased, -1, 1) * outputGain, -1, 1);
  mCurrentSteerBase = SteerInAir(steer) * ControlShare();
}

// Reduces the steering in the air, unless there is an obstacle ahead.
float AISteering::SteerInAir(float steer) {
  constexpr float airFactor = .1f;
  constexpr float maxDanger = .8f;
  const bool isInAir = !Car()->Handling()->IsTouchingGround() && !(_nearestNode && _nearestNode->allowAirSteer);
  return isInAir && VelProbeDanger() < maxDanger ? steer * airFactor : steer;
}

// Advances `easeIn` by a frame. Returns how much of the steering the AI has taken over, from 0 to 1.
float AISteering::ControlShare() {
  if (easeIn < easeInDuration) easeIn += Timers::GameDT();
  return easeInDuration > 0 ? Clamp01(easeIn / easeInDuration) : 1;
}

// Turns the car's velocity towards the target. While the car drifts, its heading differs from the velocity: part of this difference
// is added on a clear road; near walls, only the velocity counts. The errors are angles in radians, positive if the target is
// further right.
float AISteering::SteerToTarget(float velocityError, float headingError) const {
  constexpr float steerPer45Degrees = 1.1f;
  constexpr float headingWeight = .5f;
  const float drift = DzMath::getShortestAngleDiff(headingError, velocityError);
  const float headingCorrection = headingWeight * (1 - VelProbeDanger()) * drift;
  return Clamp((velocityError + headingCorrection) / DzMath::R45 * steerPer45Degrees, -1, 1);
}

// Moves the smoothed steering towards the wanted one: by 8 % in 1/60 s, and faster if the car is far off the right direction, but
// not just after the AI has taken control.
void AISteering::EaseOutput(float wantedSteer, float velocityError) {
  constexpr float easeRate = .77f;      // tenths of the difference per 1/60 s
  constexpr float errorEaseRate = .5f;  // added at 45 degrees of error, for each second of easeIn, which stops at easeInDuration
  const float errorRatio = Clamp01(std::abs(velocityError) / DzMath::R45);
  _outputEased += (wantedSteer - _outputEased) * Timers::Frac10() * (easeRate + easeIn * errorRatio * errorEaseRate);
}

// ---- bends and forks

// Returns the angle in radians by which the road turns at a node; positive to the right.
static float TurnAngle(const AISteeringNode& previous, const AISteeringNode& node, const AISteeringNode& next) {
  // These angles grow to the left, unlike yaw angles.
  const float angleBefore = DzMath::Heading(node.Position() - previous.Position());
  const float angleAfter = DzMath::Heading(next.Position() - node.Position());
  return DzMath::getShortestAngleDiff(angleBefore, angleAfter);
}

// Returns how sharp the next bend is. Just before its node, the driver also swings out slightly, to the outside of the bend.
AISteering::Bend AISteering::AnticipateBend() const {
  // Squared distances from the node in m²: the swing begins fully at 8.9 m, and has faded at 5.9 m.
  constexpr float farSquared = 80;
  constexpr float nearSquared = 35;
  constexpr float maxSwing = .15f;        // in a bend of 90 degrees
  constexpr float reductionByWall = .5f;  // by a wall directly beside the car
  const Node& node = _nearestNodeInFront;
  if (!node || !node->prevNode || !node->nextNode) return {};

  const float angle = TurnAngle(*node->prevNode, *node, *node->nextNode);
  const float sharpness = Clamp01(std::abs(angle) / DzMath::R90);
  const float squaredDistance = SquaredDistanceTo(*node);
  if (squaredDistance <= nearSquared || squaredDistance >= farSquared) return {.sharpness = sharpness};

  // A close wall on the right counts like a bend of 90 degrees to the right, so that the car doesn't swing towards the wall.
  const bool swingsRight = angle + DangerOnRight() * DzMath::R90 < 0;
  // If there is a wall on the other side, the car steers away from it anyway, so it needs less swing.
  const float otherDanger = swingsRight ? DangerOnLeft() : DangerOnRight();
  const float fullSwing = sharpness * (squaredDistance - nearSquared) / (farSquared - nearSquared) * maxSwing;
  const float swing = std::max(fullSwing - reductionByWall * otherDanger, 0.f);
  return {.sharpness = sharpness, .counterSteer = swingsRight ? swing : -swing};
}

// Returns how far the chosen branch turns off the road, in relation to 45 degrees. A sharp turn-off needs stronger steering.
float AISteering::SharpnessOfFork() const {
  const Node& fork = _nearestNode;
  if (!_isOnAltPath || !fork || !fork->altNextNode || !fork->prevNode) return 0;
  return std::abs(TurnAngle(*fork->prevNode, *fork, *fork->altNextNode)) / DzMath::R45;
}

// ---- random deviation

// No driver keeps a perfectly straight line. Returns the deviation from the line in radians, the product of two sine waves, and
// moves the waves on by a frame. Their rate changes now and then. The deviation decreases near walls.
float AISteering::UpdateWander() {
  constexpr float secondWaveRateRatio = 1.33f;
  constexpr float rateChangeProbability = .005f;  // per frame
  constexpr float minRate = .004f;                // radians per frame
  constexpr float rateRange = .004f;              // radians per frame
  constexpr float strength = .05f;
  _wanderSine += _wanderSineF;
  _wanderStrengthSine += _wanderSineF * secondWaveRateRatio;
  if (Happens(rateChangeProbability)) _wanderSineF = RandomNorv::Value() * rateRange * Timers::GameDP() + minRate;

  const float clearance = velCollisionRayProbeP;
  _easedWanderStrength += (clearance * clearance * clearance - _easedWanderStrength) * Timers::Frac5();
  // Without the factor `strength`, each metre of the nearest node's swerve radius gives one degree.
  const float amplitude = DzMath::degreesToRadians(clearance * clearance * _currentSwerveRadius * std::sin(_wanderStrengthSine));
  return amplitude * std::sin(_wanderSine) * _easedWanderStrength * strength;
}

}  // namespace KovraEngine
