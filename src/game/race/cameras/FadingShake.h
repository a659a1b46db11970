#pragma once
#include <array>
#include "engine/core/Maths.h"

// A shake of the chase camera. Each cause adds an entry, which then fades, and the movements of all entries add up.
class FadingShake {
 public:
  struct Noise {                   // how the entries move the camera
    float speed;                   // waves per second
    float spacing;                 // s by which the wave of each entry is ahead of the previous one's
    float strength;                // factor of all movements
    bool keepsLastOffset = false;  // when all entries have faded, the camera keeps its last offset, which is too small to be seen
  };

  // amplitude: x to the side, y up; see CarCamera::ShakeBroad
  void Add(engine::Vector2 amplitude) {
    amplitudes[next] = amplitude;
    next = (next + 1) % maxEntries;
  }
  void Sustain(float seconds) { sustain = std::max(sustain, seconds); }  // adds an entry in each frame for this time
  float SustainTime() const { return sustain; }                          // s for which entries are still added
  void Clear() {
    amplitudes.fill(engine::Vector2(0));
    sustain = 0;
  }

  // Call one of these in each frame.
  void Update(const Noise& noise);  // each entry moves the camera along a noise wave of its own
  void UpdateAsRumble();            // the entries are random offsets, which move the camera by their average; ignores Sustain

  engine::Vector2 Offset() const { return easedOffset; }  // x: to the side, y: up

 private:
  static constexpr size_t maxEntries = 60;  // further ones replace the oldest
  struct Waves {                            // sum of all entries
    engine::Vector2 offset{0};
    float strength = 0;  // mean of both axes
  };
  Waves AddUpWaves(const Noise& noise);
  std::array<engine::Vector2, maxEntries> amplitudes{};
  size_t next = 0;
  float sustain = 0;  // s
  engine::Vector2 easedOffset{0};
};
