#include "engine/core/Maths.h"

namespace engine {

// Below these limits, rounding errors would determine the result.
static constexpr float minLengthProduct = 1e-15f;    // product of two vectors' lengths; below it, one of them counts as zero
static constexpr float smallAngleCosine = .999999f;  // cosine of .08 degrees; smaller angles count as 0

bool Approximately(float a, float b) {
  constexpr float relativeTolerance = 1e-6f;
  constexpr float minTolerance = 1.2e-37f;  // for numbers close to 0: their relative tolerance would be rounded to 0
  return std::abs(b - a) < std::max(relativeTolerance * std::max(std::abs(a), std::abs(b)), minTolerance);
}

// These let Damp work with numbers as well as vectors.
static float Dot(float a, float b) { return a * b; }
static float ClampMagnitude(float number, float max) { return Clamp(number, -max, max); }

// Moves a value like a critically damped spring: as fast as possible without swinging past the target.
template <class V> static V Damp(V from, V to, V& velocity, float time, float delta, float maxSpeed) {
  if (delta <= 0) return from;
  time = std::max(time, 1e-4f);  // prevents a division by 0
  const float omega = 2 / time;  // the spring's angular frequency
  const float x = omega * delta;
  const float decay = 1 / (1 + x + .48f * x * x + .235f * x * x * x);  // approximates exp(-x)
  V offset = from - to;
  if (std::isfinite(maxSpeed)) offset = ClampMagnitude(offset, maxSpeed * time);
  const V nearTarget = from - offset;  // the target, or a point on the way to it that is near enough for maxSpeed
  const V change = (velocity + offset * omega) * delta;
  velocity = (velocity - change * omega) * decay;
  V next = nearTarget + (offset + change) * decay;

  const bool isPastTarget = Dot(to - from, next - to) > 0;
  if (isPastTarget) {  // a high initial velocity can carry the value past the target: it stops there instead
    next = to;
    velocity = V(0);
  }
  return next;
}

float SmoothDamp(float from, float to, float& velocity, float time, float delta, float maxSpeed) {
  return Damp(from, to, velocity, time, delta, maxSpeed);
}

Vector3 SmoothDamp(Vector3 from, Vector3 to, Vector3& velocity, float time, float delta, float maxSpeed) {
  return Damp(from, to, velocity, time, delta, maxSpeed);
}

float Angle(Vector3 a, Vector3 b) {
  const float lengthProduct = std::sqrt(SqrMagnitude(a) * SqrMagnitude(b));
  return lengthProduct < minLengthProduct ? 0 : std::acos(Clamp(Dot(a, b) / lengthProduct, -1, 1)) * Rad2Deg;
}

float SignedAngle(Vector3 from, Vector3 to, Vector3 axis) { return Angle(from, to) * Sign(Dot(axis, Cross(from, to))); }

Vector3 Project(Vector3 v, Vector3 onto) {
  const float squareLength = SqrMagnitude(onto);
  return squareLength < minLengthProduct ? Vector3Zero : onto * (Dot(v, onto) / squareLength);
}

Quaternion AngleAxis(float angle, Vector3 axis) {
  axis = Normalized(axis);
  const float half = angle * Deg2Rad / 2;
  return axis == Vector3Zero ? Quaternion(1, 0, 0, 0) : Quaternion(std::cos(half), axis * std::sin(half));
}

Quaternion Euler(Vector3 angles) {
  return AngleAxis(angles.y, Vector3Up) * AngleAxis(angles.x, Vector3Right) * AngleAxis(angles.z, Vector3Forward);
}

// Converts an angle from the range -180 to 180 to the range 0 to 360.
static float PositiveAngle(float angle) {
  const bool isRoundingError = angle < 0 && angle > -1e-4f;  // would become 360 instead of 0
  if (isRoundingError) return 0;
  return angle < 0 ? angle + 360 : angle;
}

Vector3 ToEuler(Quaternion q) {
  const Vector3 forward = q * Vector3Forward;
  const Vector3 right = q * Vector3Right;
  const Vector3 up = q * Vector3Up;
  Vector3 angles(std::asin(Clamp(-forward.y, -1, 1)), 0, 0);   // radians
  const bool isGimbalLocked = std::abs(forward.y) >= .99999f;  // straight up or down: y and z turn about the same axis
  if (isGimbalLocked) angles.y = std::atan2(-right.z, right.x);
  else {
    angles.y = std::atan2(forward.x, forward.z);
    angles.z = std::atan2(right.y, up.y);
  }

  angles *= Rad2Deg;
  return {PositiveAngle(angles.x), PositiveAngle(angles.y), PositiveAngle(angles.z)};
}

Quaternion LookRotation(Vector3 forward, Vector3 up) {
  forward = Normalized(forward);
  if (forward == Vector3Zero) return {1, 0, 0, 0};
  Vector3 right = Normalized(Cross(up, forward));
  if (right == Vector3Zero) return FromToRotation(Vector3Forward, forward);  // `forward` is parallel to `up`
  return glm::quat_cast(glm::mat3(right, Cross(forward, right), forward));
}

Quaternion FromToRotation(Vector3 from, Vector3 to) {
  from = Normalized(from);
  to = Normalized(to);
  const float cosine = Dot(from, to);
  if (from == Vector3Zero || to == Vector3Zero || cosine > smallAngleCosine) return {1, 0, 0, 0};

  const bool areOpposite = cosine <= -smallAngleCosine;
  if (areOpposite) {  // half a turn about any perpendicular axis
    const Vector3 axis = Cross(Vector3Right, from);
    const bool isParallelToRight = SqrMagnitude(axis) <= 1e-4f;
    return AngleAxis(180, isParallelToRight ? Cross(Vector3Up, from) : axis);
  }
  return Normalized(Quaternion(1 + cosine, Cross(from, to)));
}

Quaternion Normalized(Quaternion q) {
  const float length = glm::length(q);
  return length > 1e-10f ? q / length : Quaternion(1, 0, 0, 0);
}

float Angle(Quaternion a, Quaternion b) {
  const float cosine = std::min(std::abs(glm::dot(a, b)), 1.f);  // of half the angle
  return cosine > smallAngleCosine ? 0 : std::acos(cosine) * 2 * Rad2Deg;
}

Vector3 Slerp(Vector3 from, Vector3 to, float t) {
  constexpr float minLength = 1e-5f;  // shorter vectors have no reliable direction
  constexpr float minAngle = 1e-2f;   // radians; a smaller arc is almost straight, and its perpendicular would be imprecise
  const float fromLength = Magnitude(from);
  const float toLength = Magnitude(to);
  const float angle = Angle(from, to) * Deg2Rad;
  if (fromLength < minLength || toLength < minLength || angle < minAngle) return Lerp(from, to, t);

  t = Clamp01(t);
  const Vector3 start = from / fromLength;
  Vector3 perpendicular = to / toLength - start * std::cos(angle);  // perpendicular to `from`, in the plane of both vectors
  const bool areOpposite = Magnitude(perpendicular) < 1e-5f;        // any perpendicular vector is right for opposite directions
  if (areOpposite) perpendicular = Cross(from, std::abs(from.y) < .9f * fromLength ? Vector3Up : Vector3Right);

  const Vector3 direction = start * std::cos(angle * t) + Normalized(perpendicular) * std::sin(angle * t);
  return direction * Lerp(fromLength, toLength, t);
}

Quaternion Lerp(Quaternion from, Quaternion to, float t) {
  t = Clamp01(t);
  return Normalized(from * (1 - t) + (glm::dot(from, to) < 0 ? -to : to) * t);
}

Quaternion Slerp(Quaternion from, Quaternion to, float t) { return glm::slerp(from, to, Clamp01(t)); }

Quaternion RotateTowards(Quaternion from, Quaternion to, float maxAngle) {
  const float totalAngle = Angle(from, to);
  return totalAngle == 0 ? to : glm::slerp(from, to, std::min(1.f, maxAngle / totalAngle));
}

bool Bounds::Contains(Vector3 p) const {
  const Vector3 d = glm::abs(p - center);
  return d.x <= extents.x && d.y <= extents.y && d.z <= extents.z;
}

void Bounds::Encapsulate(Vector3 p) { *this = Between(glm::min(Min(), p), glm::max(Max(), p)); }
void Bounds::Encapsulate(const Bounds& o) { *this = Between(glm::min(Min(), o.Min()), glm::max(Max(), o.Max())); }

Bounds Bounds::Transformed(const Matrix4& by) const {
  Bounds result{Vector3(by * Vector4(center, 1)), Vector3(0)};
  // Along each axis, the new extent is the sum of what the three transformed extents of this box contribute.
  for (int i = 0; i < 3; ++i) result.extents += glm::abs(Vector3(by[i])) * extents[i];
  return result;
}

}  // namespace engine
