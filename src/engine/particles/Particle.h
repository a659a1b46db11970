#pragma once
#include <cstdint>
#include "engine/core/Maths.h"

namespace engine {

struct Particle {
  Vector3 position;         // m, in the system's space
  Vector3 velocity;         // m/s
  float startLifetime;      // s
  float remainingLifetime;  // s
  float size;               // m
  float rotation;           // degrees
  float spin;               // rotation speed, degrees per second
  uint32_t color;           // red in the lowest byte
  uint32_t seed;

  float Age() const { return 1 - remainingLifetime / startLifetime; }  // from 0 to 1 over its life
  float Random() const { return float(seed >> 8) / 16777216.f; }       // its random number from 0 to 1
};

// The data of a particle for the graphics card.
struct ParticleVertex {
  Vector3 position;  // m, in the world
  float size;        // m
  Vector3 streak;    // m, from its tail to its head
  float rotation;    // radians
  Vector4 color;     // linear, with alpha
  float age;         // 0 to 1
  float random;      // 0 to 1
  float heat;        // 1: burning; 0: only lit
  float unused = 0;  // fills up the last group of four numbers
};

}  // namespace engine
