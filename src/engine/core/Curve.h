#pragma once
#include <string_view>
#include <utility>
#include <vector>
#include "engine/core/Color.h"

namespace engine {

// A value over time or another quantity: a cubic Hermite spline through its keys, constant beyond both ends.
class Curve {
 public:
  struct Key {
    float time;
    float value;
    float inTangent = 0;   // slope before the key
    float outTangent = 0;  // slope after it
  };
  Curve();                       // 0 everywhere
  Curve(std::vector<Key> keys);  // sorts them by time

  static Curve Constant(float value);
  static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
  static Curve Lines(const std::vector<std::pair<float, float>>& points);           // straight between [time, value] points
  static Curve Ease(float fromTime, float fromValue, float toTime, float toValue);  // level at both ends

  float Evaluate(float time) const;
  const std::vector<Key>& Keys() const { return keys; }
  // The time of the first and of the last key; 0 without keys
  float Begin() const;
  float End() const;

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
