#pragma once
#include <array>
#include "engine/core/Maths.h"

// A shake of the chase camera. Each cause adds an entry, which then fades, and the movements of all entries add up.
class FadingShake {
 public:
  struct Noise {                   // how the entries move the camera
    float speed;                   // waves per second
    float spacing;                 // s between the waves of two successive entries
    float strength;                // factor
    bool keepsLastOffset = false;  // when all entries have faded, the camera keeps its last offset
  };

  void Add(engine::Vector2 amplitude) {
    entries[next] = amplitude;
    next = (next + 1) % entries.size();
  }
  void Sustain(float seconds) { sustain = std::max(sustain, seconds); }  // the shake also continues for this time
  float SustainTime() const { return sustain; }                          // s for which the shake still continues
  void Clear() {
    entries.fill(engine::Vector2(0));
    sustain = 0;
  }

  // Call one of these in each frame.
  void Update(const Noise& noise);  // each entry moves on a noise wave of its own
  void UpdateAsRumble();            // the entries are random offsets, which move the camera by their average

  engine::Vector2 Offset() const { return easedOffset; }  // x: to the side, y: up

 private:
  std::array<engine::Vector2, 60> entries{};
  size_t next = 0;
  float sustain = 0;  // s
  engine::Vector2 easedOffset{0};
};
