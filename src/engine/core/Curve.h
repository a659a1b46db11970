#pragma once
#include <string_view>
#include <utility>
#include <vector>
#include "engine/core/Color.h"

namespace engine {

// A value over time or another quantity: a cubic Hermite spline through its keys, constant beyond both ends.
class Curve {
 public:
  // If a slope is infinite, the value is constant up to the next key, and jumps there.
  struct Key {
    float time;
    float value;
    float inTangent = 0;   // slope before the key
    float outTangent = 0;  // slope after the key
  };
  Curve();                       // 0 everywhere
  Curve(std::vector<Key> keys);  // sorts them by time

  static Curve Constant(float value);
  static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
  // Straight lines between points, which are pairs of time and value. Two points at the same time make the value jump.
  static Curve Lines(const std::vector<std::pair<float, float>>& points);
  static Curve Ease(float fromTime, float fromValue, float toTime, float toValue);  // level at both ends

  float Evaluate(float time) const;
  const std::vector<Key>& Keys() const { return keys; }
  float Begin() const;  // time of the first key; 0 if there is none
  float End() const;    // time of the last key; 0 if there is none

 private:
  std::vector<Key> keys;  // sorted by time
};

// A colour over 0 to 1, interpolated linearly between its keys.
class Gradient {
 public:
  struct Key {
    float time;
    Color color;
  };
  Gradient();                       // white
  Gradient(std::vector<Key> keys);  // sorts them by time
  Color Evaluate(float time) const;

 private:
  std::vector<Key> keys;  // sorted by time
};

}  // namespace engine
