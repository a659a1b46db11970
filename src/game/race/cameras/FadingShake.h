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
    bool keepsLastOffset = false;  // the camera doesn't return to its place when all entries have faded; its offset is tiny then
  };

  // amplitude: x to the side, y up; see CarCamera::ShakeBroad
  void Add(engine::Vector2 amplitude) {
    amplitudes[next] = amplitude;
    next = (next + 1) % maxEntries;
  }
  // Adds an entry in each frame for this time. The entries become weaker during the last second.
  void Sustain(float seconds) { sustain = std::max(sustain, seconds); }
  float SustainTime() const { return sustain; }  // s for which entries are still added
  void Clear() {
    amplitudes.fill(engine::Vector2(0));
    sustain = 0;
    easedOffset = engine::Vector2(0);
  }

  // Call one of these in each frame.
  void Update(const Noise& noise);  // each entry moves the camera along a noise wave of its own
  void UpdateAsRumble();            // for entries that are random offsets: the camera moves by their average; ignores Sustain

  engine::Vector2 Offset() const { return easedOffset; }  // x: to the side, y: up; see CarCamera::ShakeCamera for the unit

 private:
  static constexpr size_t maxEntries = 60;  // further ones replace the oldest
  struct Waves {                            // sum of all entries
    engine::Vector2 offset{0};
    float strength = 0;  // mean of both axes
  };
  Waves AddUpWaves(const Noise& noise);
  void AddSustained(float delta);  // adds the entry of this frame; see Sustain
  std::array<engine::Vector2, maxEntries> amplitudes{};
  size_t next = 0;
  float sustain = 0;  // s
  engine::Vector2 easedOffset{0};
};
