#pragma once
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Mesh.h"

namespace engine {

// A range from which each particle draws a random value. A single number gives all particles the same.
struct MinMax {
  float low = 0;
  float high = 0;
  MinMax(float value = 0) : low(value), high(value) {}
  MinMax(float low, float high) : low(low), high(high) {}
};

// A value over a particle's life: the same for all particles, or random between two values or curves.
class ValueOverLife {
 public:
  ValueOverLife(float value = 0) : low(Curve::Constant(value)), high(low) {}
  ValueOverLife(float low, float high) : low(Curve::Constant(low)), high(Curve::Constant(high)) {}
  ValueOverLife(Curve curve) : low(curve), high(std::move(curve)) {}
  ValueOverLife(Curve low, Curve high) : low(std::move(low)), high(std::move(high)) {}
  float At(float age, float random) const { return LerpUnclamped(low.Evaluate(age), high.Evaluate(age), random); }
  bool IsZero() const;
  ValueOverLife Negated() const;

 private:
  Curve low;
  Curve high;
};

// How a particle is painted; assets/shaders/particle.frag has a function for each.
ENUM(ParticleLook,
    Puff,   // a lit ball of smoke or dust; of fire if it has heat
    Spark,  // a glowing line, brightest at its head
    Glow,   // a soft light
    Shard,  // a flat splinter that turns and glints
    Ring,   // a thin circle; lies on the ground
    Jet,    // a flame, fixed at its root
    Drop,   // a clear line of water, or a flake when it is slow
    Bird    // two wings that beat
)

// What particles move with: the world, the emitter, or ParticleSystem::customSpace.
ENUM(ParticleSpace, World, Local, Custom);
ENUM(ParticleShape, Box, Circle, Sphere, Mesh);  // emission shape; from a mesh or a sphere, particles fly outwards

// Settings of one kind of particle. By default, it stays where it starts and fades out.
struct ParticleSettings {
  struct Key {
    float age;  // share of life, from 0 to 1
    float value;
  };
  struct Tint {
    float age;       // as in Key
    uint32_t color;  // 0xRRGGBB
  };
  struct Burst {
    float time;  // seconds since the end of the delay or, in later loops, since the start of the loop
    uint16_t minCount;
    uint16_t maxCount;
  };

  ParticleLook look = ParticleLook::Puff;

  // ---- when particles are emitted
  float rate = 0;      // particles per second
  float perMeter = 0;  // additional particles per metre that the emitter moves
  std::vector<Burst> bursts;
  float delay = 0;             // seconds
  float duration = 1;          // seconds
  bool loops = false;          // repeats until Stop, including the bursts
  bool playsOnEnable = false;  // starts when its object becomes active
  int maxParticles = 1000;     // limit of particles that exist at the same time
  float timeScale = 1;         // speed of the whole effect

  // ---- how particles start
  MinMax life = 1;        // seconds
  MinMax size = 1;        // metres across
  MinMax speed = 0;       // m/s, along the emitter's forward
  float lifeFactor = 1;   // multiplies `life`; for code that varies it while the system runs
  float sizeFactor = 1;   // the same for `size`
  float speedFactor = 1;  // the same for `speed`
  MinMax rotation = 0;    // initial rotation in degrees; random if `spin` is above 0
  // A new particle's colour is a random mixture of these two.
  Color color{1, 1, 1, 1};
  Color otherColor{1, 1, 1, 1};

  // ---- where particles start, relative to the emitter
  ParticleShape shape = ParticleShape::Box;
  float spread = 0;       // maximum angle from forward, degrees; 180: all directions
  Vector3 volume{0};      // for Box: half its size, in m
  float radius = 0;       // for Circle and Sphere: m
  Vector3 shapeScale{1};  // stretches the shape along each axis
  Ref<Mesh> mesh;         // for Mesh: particles start on its triangles

  // ---- motion
  // Half the size of a box that follows the viewer, as for rain: particles that leave it re-enter on the opposite side. With a
  // height of 0 they lie on the first of ParticleSystem::planes. Only for ParticleSpace::World.
  Vector3 aroundViewer{0};
  bool IsAroundViewer() const { return aroundViewer.x > 0; }
  float inherit = 0;  // share of the emitter's velocity that particles inherit
  // m/s by which new particles may be slower than the emitter. If `inherit` would make them slower, they inherit more.
  float maxLag = Infinity;
  ParticleSpace space = ParticleSpace::World;
  float gravity = 0;            // m/s² downwards; negative rises
  float drag = 0;               // 1/s: rate at which the velocity decreases
  float swirl = 0;              // m/s of swirling motion
  float spin = 0;               // maximum rotation speed, degrees per second
  MinMax spinBySpeed = 0;       // additional rotation for fast particles: degrees per second for each m/s
  ValueOverLife velocity[3];    // additional velocity along the axes of `space`, in m/s
  ValueOverLife force[3];       // m/s² along these axes
  std::optional<float> bounce;  // share of speed kept after hitting a plane of the system; empty: particles pass through planes

  // ---- look over a particle's life
  // Turns particles into streaks, as long as their way in this many seconds, relative to the camera. Below 0, the streaks extend
  // ahead of the particles instead of behind them, like flames.
  float stretch = 0;
  float shine = 1;                 // factor of the colour's brightness
  float soft = 0.4f;               // metres over which particles fade out near solid surfaces
  std::vector<Key> sizes{{0, 1}};  // factors
  std::vector<Key> alphas{{0, 1}, {1, 0}};
  std::vector<Key> heats{{0, 0}};  // 1: burning, 0: only lit
  std::vector<Tint> tints{{0, 0xFFFFFF}};
};

}  // namespace engine
