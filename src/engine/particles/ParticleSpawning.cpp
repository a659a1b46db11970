// How ParticleSystem emits particles: when, where, and with which random values.
#include <cmath>
#include "engine/core/Static.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

namespace {

// Random numbers of a single particle. Each has a generator of its own, so that the length of frames doesn't change what it looks
// like.
struct ParticleRandom {
  uint32_t state;
  uint32_t Next() {  // the PCG algorithm
    state = state * 747796405u + 2891336453u;
    const uint32_t word = ((state >> ((state >> 28) + 4)) ^ state) * 277803737u;
    return (word >> 22) ^ word;
  }
  float Fraction() { return float(Next() >> 8) / 16777216.f; }
  float In(const MinMax& range) { return range.low + (range.high - range.low) * Fraction(); }
  float PlusMinus(float limit) { return (Fraction() * 2 - 1) * limit; }
  Vector3 Direction() {  // all directions are equally likely
    const float y = PlusMinus(1), angle = PlusMinus(Pi), radius = std::sqrt(std::max(0.f, 1 - y * y));
    return {std::cos(angle) * radius, y, std::sin(angle) * radius};
  }
};

// Where a particle starts, relative to the emitter.
struct SpawnPoint {
  Vector3 position;
  Vector3 direction;
};

}  // namespace

struct ParticleSystem::Birth {
  float age = 0;                      // s since the particle's birth
  float progress = 1;                 // where the emitter was at the birth: 0 as at the beginning of this step, 1 as at its end
  const Vector3* position = nullptr;  // null: at the emitter
};

// The part of one loop that lies in the current step; all in s. Example: with loops of 1 s, the step from 1.9 to 2.1 s consists of
// the part from 0.9 to 1 of the second loop and the part from 0 to 0.1 of the third.
struct ParticleSystem::LoopPart {
  float from;        // since the start of the loop
  float to;          // since the start of the loop
  float secondsAgo;  // time from the end of this part to the end of the step
  float step;        // length of the whole step
};

static SpawnPoint PointOnMesh(const Mesh& mesh, ParticleRandom& random) {
  const size_t first = size_t(random.Next()) % (mesh.triangles.size() / 3) * 3;
  const auto corner = [&](size_t i) -> const Vertex& { return mesh.vertices[mesh.triangles[first + i]]; };
  const Vertex &a = corner(0), &b = corner(1), &c = corner(2);
  float u = random.Fraction(), v = random.Fraction();
  if (u + v > 1) {  // beyond the triangle, in the other half of the parallelogram
    u = 1 - u;
    v = 1 - v;
  }
  return {a.position + (b.position - a.position) * u + (c.position - a.position) * v, a.normal};
}

static SpawnPoint ChooseSpawnPoint(const ParticleSettings& s, ParticleRandom& random) {
  // A direction within the cone around the emitter's forward. It is drawn for every shape, although meshes and spheres replace it
  // below: otherwise the random numbers after it, and so the looks of effects, would change.
  const float angle = random.PlusMinus(Pi);
  const float minForward = std::cos(s.spread * Deg2Rad);
  const float forward = 1 - random.Fraction() * (1 - minForward);
  const float sideways = std::sqrt(std::max(0.f, 1 - forward * forward));
  SpawnPoint start{Vector3(0), Vector3(std::cos(angle) * sideways, std::sin(angle) * sideways, forward)};

  if (s.shape == ParticleShape::Mesh && s.mesh && s.mesh->triangles.size() > 2) start = PointOnMesh(*s.mesh, random);
  else if (s.shape == ParticleShape::Sphere) {
    start.direction = random.Direction();
    const float distance = s.radius * std::cbrt(random.Fraction());  // the cube root distributes the points evenly over the volume
    start.position = start.direction * distance;
  } else if (s.shape == ParticleShape::Circle) {
    const float turn = random.PlusMinus(Pi);
    const float distance = s.radius * std::sqrt(random.Fraction());  // the square root distributes them evenly over the area
    start.position = {std::cos(turn) * distance, std::sin(turn) * distance, 0};
  } else {
    const Vector3 half = s.IsAroundViewer() ? s.aroundViewer : s.volume;
    const float x = random.PlusMinus(half.x);
    const float y = random.PlusMinus(half.y);
    const float z = random.PlusMinus(half.z);
    start.position = {x, y, z};
  }
  start.position *= s.shapeScale;
  return start;
}

// Turns successive numbers into seeds that have nothing in common. Any large odd factor would do.
static uint32_t Scrambled(uint32_t number) { return number * 0x9E3779B9u; }

uint32_t ParticleSystem::NextSeed() {
  static Static<uint32_t> startCount;
  startCount.value += 1;
  return Scrambled(startCount.value);
}

// Returns the fraction of the emitter's velocity that new particles inherit.
// A fast emitter passes on more than `inherit`, so that no particle is slower by more than maxLag.
float ParticleSystem::InheritedShare() const {
  const float speed = std::max(Magnitude(emitterVelocity), 1e-3f);
  return std::max(settings.inherit, 1 - settings.maxLag / speed);
}

void ParticleSystem::Spawn(const Birth& birth) {
  if (Count() >= settings.maxParticles) return;
  const ParticleSettings& s = settings;
  ++spawnCount;
  ParticleRandom random{seed ^ Scrambled(spawnCount)};
  Particle p;
  p.seed = random.Next();
  p.startLifetime = std::max(random.In(s.life) * s.lifeFactor, 1e-4f);
  p.remainingLifetime = p.startLifetime;
  p.size = random.In(s.size) * s.sizeFactor;
  p.rotation = s.spin > 0 ? random.PlusMinus(180) : random.In(s.rotation);  // spinning particles start at any angle
  p.spin = random.PlusMinus(s.spin);
  p.color = s.color.Mix(s.otherColor, random.Fraction()).Packed();

  const SpawnPoint start = ChooseSpawnPoint(s, random);
  const glm::mat3 axes(currentPose);  // rotation and scale
  p.size *= Magnitude(axes[1]);
  const Vector3 emitterAtBirth = LerpUnclamped(Vector3(lastPose[3]), Vector3(currentPose[3]), birth.progress);
  const Vector3 origin = birth.position ? *birth.position : emitterAtBirth;
  p.position = origin + (s.IsAroundViewer() ? start.position : axes * start.position);  // the box around the viewer never rotates
  p.velocity = axes * start.direction * (random.In(s.speed) * s.speedFactor) + emitterVelocity * InheritedShare();
  MoveParticle(p, birth.age);
  if (p.remainingLifetime > 0) particles.push_back(p);
}

void ParticleSystem::Emit(int count) {
  TrackIdleEmitter();
  if (count > 0) WakeUp();
  for (int i = 0; i < count; ++i) Spawn({});
}
void ParticleSystem::EmitAt(Vector3 position, int count) {
  TrackIdleEmitter();
  WakeUp();
  for (int i = 0; i < count; ++i) Spawn({.position = &position});
}

void ParticleSystem::EmitDue(float seconds) {
  const ParticleSettings& s = settings;
  const float length = std::max(s.duration, 1e-3f);
  // Goes back to the same moment of the first loop, since a large float would lose precision.
  if (s.loops && time > 1000 * length) time = std::fmod(time, length);
  const float from = std::max(time, 0.f);
  const float to = time + seconds;
  time = to;
  if (to <= 0) return;

  if (s.IsAroundViewer()) {  // particles that leave the box re-enter it, so only expired ones are replaced
    int maxCount = 0;
    for (const auto& burst : s.bursts) maxCount += burst.maxCount;
    return Emit(std::max(0, maxCount - Count()));
  }
  for (float loopStart = s.loops ? std::floor(from / length) * length : 0; loopStart < to; loopStart += length) {
    const float end = std::min(to, loopStart + length);
    EmitLoop({.from = std::max(from - loopStart, 0.f), .to = end - loopStart, .secondsAgo = to - end, .step = seconds});
    if (!s.loops) break;
  }
  if (!s.loops && to >= length && particles.empty()) state = State::Stopped;
}

void ParticleSystem::EmitLoop(const LoopPart& part) {
  const ParticleSettings& s = settings;
  for (const auto& burst : s.bursts)
    if (burst.time >= part.from && burst.time < part.to) {
      constexpr uint32_t burstFactor = 0x85EBCA6B;  // differs from Scrambled's factor, so that particles get other random numbers
      ParticleRandom random{seed ^ (spawnCount * burstFactor + 1)};
      Emit(burst.minCount + int(random.Fraction() * float(burst.maxCount - burst.minCount + 1)));
    }
  const float rate = (s.rate + s.perMeter * Magnitude(emitterVelocity)) * strength;
  dueParticles += rate * std::max(0.f, part.to - part.from);
  while (dueParticles >= 1) {
    dueParticles -= 1;
    const float timeSinceBirth = part.secondsAgo + dueParticles / rate;
    Spawn({.age = timeSinceBirth, .progress = Clamp01(1 - timeSinceBirth / part.step)});
  }
}

}  // namespace engine
