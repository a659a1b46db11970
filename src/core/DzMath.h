#pragma once
#include <cmath>
#include <vector>
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// Maths helpers. Angles are in radians unless a name says degrees.
class DzMath {
 public:
  // ---- units of distance
  static constexpr float KMToMiles = .621371f;
  static constexpr float MeterToYard = 1.09361f;
  static engine::Static<bool> usesKilometers;   // the player's choice, which UserSettingsData sets; false: miles
  static float MetersToDistance(float meters);  // converts metres to kilometres or miles, as the player has chosen

  // ---- random numbers
  static bool maybe();    // returns true with a probability of 1/2
  static float rsplit();  // returns a number from -0.5 to 0.5
  static float rflip();   // returns -1 or 1

  // ---- angles
  // Named by their degrees: R90 is 90 degrees, R22 is 22.5.
  static constexpr float R360 = 6.2831855f;
  static constexpr float R180 = 3.1415927f;
  static constexpr float R90 = 1.5707964f;
  static constexpr float R45 = .7853982f;
  static constexpr float R22 = .3926991f;
  static float degreesToRadians(float degrees) { return degrees * .017453292f; }  // π / 180
  // Returns a1 - a2 as an angle from -π to π.
  static float getShortestAngleDiff(float a1, float a2) { return std::atan2(std::sin(a1 - a2), std::cos(a1 - a2)); }

  // ---- directions on the map, which ignore the height
  static engine::Vector3 Horizontal(engine::Vector3 v) { return {v.x, 0, v.z}; }
  // Returns the angle of a direction: 0 is along x, R90 along z.
  static float Heading(engine::Vector3 direction) { return std::atan2(direction.z, direction.x); }
  // Returns a vector with this heading and length.
  static engine::Vector3 radiansToXZVector3(float radians, float length) {
    return {std::cos(radians) * length, 0, std::sin(radians) * length};
  }

  // ---- curves
  // Returns a point of the cubic Bézier curve from p0 (t = 0) to p3 (t = 1). p1 and p2 are its control points.
  static engine::Vector3 CalculateBezierPoint(
      float t, engine::Vector3 p0, engine::Vector3 p1, engine::Vector3 p2, engine::Vector3 p3);

  // ---- not called by the game yet
  static constexpr float MilesToKm = 1.60934f;
  static constexpr float R315 = 5.4977875f;
  static constexpr float R270 = 4.712389f;
  static constexpr float R225 = 3.926991f;
  static constexpr float R135 = 2.3561945f;
  static constexpr float R11 = .19634955f;  // 11.25 degrees
  static constexpr float sqr2 = 1.414214f;  // square root of 2
  static float DistanceToMeters(float distance);
  static int randomIntFromArray(const std::vector<int>& inArray);  // returns a random index of the list, not one of its numbers
  static float sign(float val) { return engine::Sign(val); }       // -1 for negative numbers, otherwise 1
  static float modFloat(float inFloat, float inMod);               // remainder of the division, precise to thousandths
  static bool CloseEnough(float a, float b, float threshold) { return std::abs(a - b) < threshold; }
  static float radiansToDegrees(float radians) { return radians * 57.295776f; }  // 180 / π
  // Return the angle of a vector, or of the direction from source to target.
  static float vectorRadians(float x, float y) { return std::atan2(y, x); }
  static float getRadians(float sourceX, float sourceY, float targetX, float targetY) {
    return vectorRadians(targetX - sourceX, targetY - sourceY);
  }
  static float getXYVec3DiffRadians(engine::Vector3 source, engine::Vector3 target) {
    return getRadians(source.x, source.y, target.x, target.y);
  }
  static float getXZVec3DiffRadians(engine::Vector3 source, engine::Vector3 target) { return Heading(target - source); }
  // Return the vector with this angle and length.
  static engine::Vector2 radiansToVector(float radians, float length) {
    return {std::cos(radians) * length, std::sin(radians) * length};
  }
  static engine::Vector3 radiansToXYVector3(float radians, float length) {
    return {std::cos(radians) * length, std::sin(radians) * length, 0};
  }
  static float sqrDist(float sourceX, float sourceY, float targetX, float targetY) {
    return (sourceX - targetX) * (sourceX - targetX) + (sourceY - targetY) * (sourceY - targetY);
  }
  static float getDistance(float sourceX, float sourceY, float targetX, float targetY) {
    return std::sqrt(sqrDist(sourceX, sourceY, targetX, targetY));
  }
  static float getMagnitude(int x, int y) { return vecgorMag(float(x), float(y)); }
  static float vecgorMag(float x, float y) { return std::sqrt(x * x + y * y); }  // length of the vector
  static float dotprod(float ax, float ay, float bx, float by) { return ax * bx + ay * by; }
  static float dotprodVec(engine::Vector2 a, engine::Vector2 b) { return dotprod(a.x, a.y, b.x, b.y); }
  static float dotprodXZVec3(engine::Vector3 a, engine::Vector3 b) { return dotprod(a.x, a.z, b.x, b.z); }
  // Returns true if the circles overlap. Despite the function's name, neither circle has to lie within the other.
  static bool circleWithinCircle(float c1x, float c1y, float c1r, float c2x, float c2y, float c2r) {
    return sqrDist(c1x, c1y, c2x, c2y) < (c1r + c2r) * (c1r + c2r);
  }
  // Turns t towards the position: lerpVal 0 doesn't turn it, 1 makes it face the position.
  static void LerpAim(engine::Ref<engine::Transform> t, engine::Vector3 aimPosition, float lerpVal);
};
