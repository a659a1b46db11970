#pragma once
#include <algorithm>
#include <cmath>
#include <concepts>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

// The coordinate system is left-handed: x points right, y up, z forward. Angles are in degrees. A positive angle about y turns to
// the right.
namespace engine {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;  // a * b turns by b first
using Matrix4 = glm::mat4;

inline constexpr Vector3 Vector3Zero{0, 0, 0};
inline constexpr Vector3 Vector3One{1, 1, 1};
inline constexpr Vector3 Vector3Right{1, 0, 0};
inline constexpr Vector3 Vector3Up{0, 1, 0};
inline constexpr Vector3 Vector3Forward{0, 0, 1};

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float Deg2Rad = Pi / 180;
inline constexpr float Rad2Deg = 180 / Pi;
inline constexpr float Infinity = INFINITY;

// ---- numbers

template <class T> T Clamp(T value, std::type_identity_t<T> low, std::type_identity_t<T> high) {
  return value < low ? low : value > high ? high : value;
}
inline float Clamp01(float value) { return Clamp(value, 0, 1); }
template <class T> T LerpUnclamped(T from, T to, float t) { return from + (to - from) * t; }
template <class T> T Lerp(T from, T to, float t) { return LerpUnclamped(from, to, Clamp01(t)); }

// Returns how far `value` is on the way from `from` to `to`: 0 to 1.
inline float InverseLerp(float from, float to, float value) { return from == to ? 0 : Clamp01((value - from) / (to - from)); }
inline float Sign(float value) { return value < 0 ? -1 : 1; }  // 1 for 0

// Returns the remainder of value / length, which is never negative: Repeat(-1, 360) is 359.
inline float Repeat(float value, float length) { return Clamp(value - std::floor(value / length) * length, 0, length); }
inline float MoveTowards(float from, float to, float maxStep) {
  return std::abs(to - from) <= maxStep ? to : from + Sign(to - from) * maxStep;
}
// Like Lerp, but begins and ends gently.
inline float SmoothStep(float from, float to, float t) {
  t = Clamp01(t);
  return from + (to - from) * t * t * (3 - 2 * t);
}

// Returns the shortest turn between two angles, from -180 to 180.
inline float DeltaAngle(float from, float to) {
  const float difference = Repeat(to - from, 360);
  return difference > 180 ? difference - 360 : difference;
}
inline float LerpAngle(float from, float to, float t) { return from + DeltaAngle(from, to) * Clamp01(t); }

bool Approximately(float a, float b);  // equal except for rounding errors

// Returns the next position on the way from `from` to `to`, which slows down before the target and doesn't pass it.
//   velocity  changed by each call, so pass the same variable again
//   time      about how long the way takes, in s
//   delta     s since the last call
float SmoothDamp(float from, float to, float& velocity, float time, float delta, float maxSpeed = Infinity);

// ---- vectors

template <class V>
concept Vector = std::same_as<V, Vector2> || std::same_as<V, Vector3> || std::same_as<V, Vector4>;

template <Vector V> float Dot(V a, V b) { return glm::dot(a, b); }
inline Vector3 Cross(Vector3 a, Vector3 b) { return glm::cross(a, b); }
template <Vector V> float SqrMagnitude(V v) { return glm::dot(v, v); }
template <Vector V> float Magnitude(V v) { return std::sqrt(glm::dot(v, v)); }
template <Vector V> float Distance(V a, V b) { return Magnitude(a - b); }

// Returns zero for vectors shorter than 1e-5.
template <Vector V> V Normalized(V v) {
  const float length = Magnitude(v);
  return length > 1e-5f ? v / length : V(0);
}
template <Vector V> V ClampMagnitude(V v, float maxLength) {
  return SqrMagnitude(v) > maxLength * maxLength ? Normalized(v) * maxLength : v;
}
template <Vector V> V MoveTowards(V from, V to, float maxStep) {
  const float distance = Distance(from, to);
  return distance <= maxStep || distance == 0 ? to : from + (to - from) / distance * maxStep;
}
template <Vector V> bool IsFinite(V v) {
  for (int i = 0; i < v.length(); ++i)
    if (!std::isfinite(v[i])) return false;
  return true;
}

float Angle(Vector3 a, Vector3 b);                          // 0 to 180; 0 if either vector is zero
float SignedAngle(Vector3 from, Vector3 to, Vector3 axis);  // -180 to 180
Vector3 Project(Vector3 v, Vector3 onto);
Vector3 Slerp(Vector3 from, Vector3 to, float t);  // interpolates both direction and length
Vector3 SmoothDamp(Vector3 from, Vector3 to, Vector3& velocity, float time, float delta, float maxSpeed = Infinity);

// ---- rotations

Quaternion AngleAxis(float angle, Vector3 axis);
Quaternion Euler(Vector3 angles);  // about z, then x, then y
inline Quaternion Euler(float x, float y, float z) { return Euler(Vector3(x, y, z)); }
Vector3 ToEuler(Quaternion q);                                             // each 0 to 360
Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3Up);          // turns +z to `forward`; no rotation if that is zero
Quaternion FromToRotation(Vector3 from, Vector3 to);                       // the shortest rotation that turns `from` to `to`
Quaternion Normalized(Quaternion q);                                       // no rotation if q is zero
inline Quaternion Inverse(Quaternion q) { return glm::conjugate(q); }      // q must have length 1
float Angle(Quaternion a, Quaternion b);                                   // 0 to 180
Quaternion Slerp(Quaternion from, Quaternion to, float t);                 // clamped, the shorter way round
Quaternion Lerp(Quaternion from, Quaternion to, float t);                  // approximates Slerp, but faster
Quaternion RotateTowards(Quaternion from, Quaternion to, float maxAngle);  // turns by at most maxAngle
inline bool IsFinite(Quaternion q) { return IsFinite(Vector4(q.x, q.y, q.z, q.w)); }

// ---- boxes

// An axis-aligned box.
struct Bounds {
  Vector3 center{0};
  Vector3 extents{0};  // half the size
  Vector3 Min() const { return center - extents; }
  Vector3 Max() const { return center + extents; }
  Vector3 Size() const { return extents * 2.f; }
  static Bounds Between(Vector3 a, Vector3 b) { return {(a + b) / 2.f, glm::abs(b - a) / 2.f}; }
  bool Contains(Vector3 p) const;
  void Encapsulate(Vector3 p);
  void Encapsulate(const Bounds& o);
  Bounds Transformed(const Matrix4& by) const;  // the axis-aligned box around the transformed box
};

}  // namespace engine
