#pragma once
#include <array>
#include "engine/core/Maths.h"

// A shake of the chase camera: the sum of many jolts, each of which fades. In all vectors, x points to the side and y up.
class FadingShake {
 public:
  // How the jolts move the camera: each along a wave of its own through smooth noise.
  struct Noise {
    float speed;                   // about how many swings per second
    float spacing;                 // s by which the wave of each jolt is ahead of the previous jolt's wave
    float strength;                // factor of all movements
    bool keepsLastOffset = false;  // true: after the last jolt, a tiny offset of the camera remains
  };

  void Add(engine::Vector2 amplitude);  // adds a jolt
  // Adds a jolt of amplitude 1 in each frame for this time. During the last second, the jolts become weaker.
  void Sustain(float seconds) { sustain = std::max(sustain, seconds); }
  float SustainTime() const { return sustain; }  // s for which jolts are still added
  void Clear();

  // ---- call one of these in each frame
  void Update(const Noise& noise);
  void UpdateAsRumble();  // for jolts of random directions: the camera moves by the mean of the last 60; ignores Sustain

  engine::Vector2 Offset() const { return easedOffset; }  // CarCamera::ShakeCamera converts it to m and degrees

 private:
  static constexpr size_t maxJolts = 60;  // further jolts replace the oldest
  struct Sum {
    engine::Vector2 offset{0};
    float strength = 0;  // mean of both axes
  };
  Sum AddUpJolts(const Noise& noise) const;
  void FadeJolts(float rate);                           // rate: share per second
  void EaseOffset(engine::Vector2 target, float rate);  // rate: share of the remaining way per second
  void AddSustainedJolt();

  std::array<engine::Vector2, maxJolts> jolts{};  // their current amplitudes
  size_t next = 0;                                // index of the jolt that Add replaces
  float sustain = 0;                              // s
  engine::Vector2 easedOffset{0};
};
