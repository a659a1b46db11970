#pragma once
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Mesh.h"

namespace engine {

struct MinMax {
  float low = 0, high = 0;
  MinMax(float value = 0) : low(value), high(value) {}
  MinMax(float low, float high) : low(low), high(high) {}
};

// A number over a particle's life: one for all, or for each another between two.
class OverLife {
 public:
  OverLife(float value = 0) : low(Curve::Constant(value)), high(low) {}
  OverLife(float low, float high) : low(Curve::Constant(low)), high(Curve::Constant(high)) {}
  OverLife(Curve curve) : low(curve), high(std::move(curve)) {}
  OverLife(Curve low, Curve high) : low(std::move(low)), high(std::move(high)) {}
  float At(float age, float luck) const { return LerpUnclamped(low.Evaluate(age), high.Evaluate(age), luck); }
  bool IsZero() const;
  OverLife Mirrored() const;  // with the other sign
 private:
  Curve low, high;
};

// How a particle is painted; assets/shaders/particle.frag has a function for each.
ENUM(ParticleLook,
    Puff,   // a lit ball of smoke or dust; with heat, of fire
    Spark,  // a glowing line, brightest at its head
    Glow,   // a soft light
    Shard,  // a flat splinter that turns and glints
    Ring,   // a thin circle; lies on the ground
    Jet,    // a flame, held at its root
    Drop,   // a clear line of water, or a flake when it is slow
    Bird    // two wings that beat
)

ENUM(ParticleSpace, World, Local, Custom);       // Local: they go with the emitter
ENUM(ParticleShape, Box, Circle, Sphere, Mesh);  // where they are born; from a mesh or a sphere they fly outwards

// All that makes one kind of particle. Fields left out do nothing.
struct ParticleSettings {
  struct Key {
    float at, value;  // share of life from 0 to 1
  };
  struct Tint {
    float at;  // 0xRRGGBB
    uint32_t colour;
  };
  struct Burst {
    float time;  // seconds from the end of the delay
    uint16_t least, most;
  };

  ParticleLook look = ParticleLook::Puff;
  float rate = 0;      // particles a second …
  float perMetre = 0;  // … and for each metre that the emitter moves
  std::vector<Burst> bursts;
  float delay = 0, duration = 1;  // seconds
  bool loops = false;             // goes on until Stop; bursts come in each round
  bool playsAtOnce = false;       // when its object becomes active
  int most = 1000;                // living at a time
  float pace = 1;                 // speed of its time

  MinMax life = 1;   // seconds
  MinMax size = 1;   // metres across
  MinMax speed = 0;  // m/s, along the emitter's forward
  float lifeFactor = 1, sizeFactor = 1, speedFactor = 1;
  MinMax rotation = 0;                                 // degrees
  Colour colour{1, 1, 1, 1}, otherColour{1, 1, 1, 1};  // at birth: one between the two

  ParticleShape shape = ParticleShape::Box;
  float spread = 0;   // degrees off forward; 180 is all round
  Vector3 volume{0};  // half the box, metres
  float radius = 0;   // of circle or sphere
  Vector3 shapeScale{1};
  Ref<Mesh> mesh;  // whose triangles they come from

  // half a box that goes with the viewer; who leaves it comes in at the other side. With a height of 0 they lie on the first plane
  Vector3 around{0};
  float inherit = 0;         // share of the emitter's velocity …
  float mostLag = Infinity;  // … but no more m/s are lost
  ParticleSpace space = ParticleSpace::World;
  float gravity = 0;               // m/s² downwards; negative rises
  float drag = 0;                  // share of speed lost in a second
  float swirl = 0;                 // m/s of wandering
  float spin = 0;                  // most turning, degrees a second
  MinMax spinBySpeed = 0;          // degrees a second for each m/s
  OverLife velocity[3], force[3];  // along the axes of its space: added m/s, and m/s²

  float stretch = 0;               // seconds of its path, as the viewer sees it, that are drawn as a streak
  float bounce = -1;               // speed kept when it hits one of the system's planes; below 0 it passes through
  bool collides = true;            // with them
  float shine = 1;                 // factor on colour
  float soft = 0.4f;               // metres over which it fades towards solid things
  std::vector<Key> sizes{{0, 1}};  // factors over life
  std::vector<Key> alphas{{0, 1}, {1, 0}};
  std::vector<Key> heats{{0, 0}};  // 1 burns, 0 is only lit
  std::vector<Tint> tints{{0, 0xFFFFFF}};
};

}  // namespace engine
