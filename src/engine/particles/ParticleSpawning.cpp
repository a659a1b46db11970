// How ParticleSystem emits particles: when, where, and with which random values.
#include <cmath>
#include "engine/core/Static.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

// ---- random numbers

namespace {
// The random numbers of a single particle. Each particle has its own, so that it looks the same whatever the length of the frames.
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
    const float y = PlusMinus(1);
    const float angle = PlusMinus(Pi);
    const float radius = std::sqrt(std::max(0.f, 1 - y * y));
    return {std::cos(angle) * radius, y, std::sin(angle) * radius};
  }
};
}  // namespace

// Turns successive numbers into seeds that have nothing in common. Any large odd factor would do.
static uint32_t Scrambled(uint32_t number) { return number * 0x9E3779B9u; }

uint32_t ParticleSystem::NextSeed() {
  static Static<uint32_t> startCount;
  startCount.value += 1;
  return Scrambled(startCount.value);
}

// ---- where a particle starts

namespace {
struct SpawnPoint {  // relative to the emitter, which looks along z
  Vector3 position;
  Vector3 direction;
};
}  // namespace

static SpawnPoint PointOnMesh(const Mesh& mesh, ParticleRandom& random) {
  const size_t first = size_t(random.Next()) % (mesh.triangles.size() / 3) * 3;
  const auto corner = [&](size_t i) -> const Vertex& { return mesh.vertices[mesh.triangles[first + i]]; };
  const Vector3 a = corner(0).position;
  const Vector3 toB = corner(1).position - a;
  const Vector3 toC = corner(2).position - a;
  float u = random.Fraction();
  float v = random.Fraction();
  if (u + v > 1) {  // beyond the triangle, in the other half of the parallelogram
    u = 1 - u;
    v = 1 - v;
  }
  return {.position = a + toB * u + toC * v, .direction = corner(0).normal};
}

// Returns a random direction that differs from z by at most `spread` degrees.
static Vector3 DirectionInCone(float spread, ParticleRandom& random) {
  const float angle = random.PlusMinus(Pi);
  const float minForward = std::cos(spread * Deg2Rad);
  const float forward = 1 - random.Fraction() * (1 - minForward);
  const float sideways = std::sqrt(std::max(0.f, 1 - forward * forward));
  return {std::cos(angle) * sideways, std::sin(angle) * sideways, forward};
}

static Vector3 PointInBox(Vector3 halfSize, ParticleRandom& random) {
  const float x = random.PlusMinus(halfSize.x);
  const float y = random.PlusMinus(halfSize.y);
  const float z = random.PlusMinus(halfSize.z);
  return {x, y, z};
}

static SpawnPoint PointInSphere(float radius, ParticleRandom& random) {
  const Vector3 direction = random.Direction();
  const float distance = radius * std::cbrt(random.Fraction());  // the cube root distributes the points evenly over the volume
  return {.position = direction * distance, .direction = direction};
}

static Vector3 PointInCircle(float radius, ParticleRandom& random) {
  const float angle = random.PlusMinus(Pi);
  const float distance = radius * std::sqrt(random.Fraction());  // the square root distributes the points evenly over the area
  return {std::cos(angle) * distance, std::sin(angle) * distance, 0};
}

static SpawnPoint ChooseSpawnPoint(const ParticleSettings& s, ParticleRandom& random) {
  // Meshes and spheres replace this direction. It is drawn for them, too: otherwise their next random numbers, and so the looks of
  // effects, would change.
  SpawnPoint start{.position = Vector3(0), .direction = DirectionInCone(s.spread, random)};
  const bool hasMesh = s.mesh && s.mesh->triangles.size() > 2;
  if (s.shape == ParticleShape::Mesh && hasMesh) start = PointOnMesh(*s.mesh, random);
  else if (s.shape == ParticleShape::Sphere) start = PointInSphere(s.radius, random);
  else if (s.shape == ParticleShape::Circle) start.position = PointInCircle(s.radius, random);
  else start.position = PointInBox(s.IsAroundViewer() ? s.aroundViewer : s.volume, random);
  start.position *= s.shapeScale;
  return start;
}

// ---- a new particle

// Returns the fraction of the emitter's velocity that new particles inherit. A fast emitter passes on more than `inherit`, so that
// no particle is slower than the emitter by more than maxLag.
float ParticleSystem::InheritedShare() const {
  const float speed = std::max(Magnitude(emitter.velocity), 1e-3f);
  return std::max(settings.inherit, 1 - settings.maxLag / speed);
}

// Adds a particle that was emitted `age` seconds ago, when the emitter was at `origin`, in the system's space.
void ParticleSystem::Spawn(Vector3 origin, float age) {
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
  const glm::mat3 axes(emitter.Pose());  // rotation and scale
  p.size *= Magnitude(axes[1]);
  p.position = origin + (s.IsAroundViewer() ? start.position : axes * start.position);  // the box around the viewer never rotates
  p.velocity = axes * start.direction * (random.In(s.speed) * s.speedFactor) + emitter.velocity * InheritedShare();
  MoveParticle(p, age);
  if (p.remainingLifetime > 0) particles.push_back(p);
}

void ParticleSystem::Emit(int count) {
  TrackEmitterIfIdle();
  if (count > 0) WakeUp();
  for (int i = 0; i < count; ++i) Spawn(emitter.PositionAt(1), /*age=*/0);
}

void ParticleSystem::EmitAt(Vector3 position, int count) {
  TrackEmitterIfIdle();
  WakeUp();
  for (int i = 0; i < count; ++i) Spawn(position, /*age=*/0);
}

// ---- emission over time

// All in seconds. Example: with loops of 1 s, the step from 1.9 to 2.1 s consists of the part from 0.9 to 1 of the second loop, and
// the part from 0 to 0.1 of the third.
struct ParticleSystem::LoopPart {
  float from;        // since the start of the loop
  float to;          // since the start of the loop
  float secondsAgo;  // time from the end of this part to the end of the step
  float step;        // length of the whole step
};

void ParticleSystem::EmitDue(float seconds) {
  const ParticleSettings& s = settings;
  const float length = std::max(s.duration, 1e-3f);
  // Goes back to the same moment of the first loop, since a large float would lose precision.
  if (s.loops && time > 1000 * length) time = std::fmod(time, length);
  const float from = std::max(time, 0.f);
  const float to = time + seconds;
  time = to;
  if (to <= 0) return;  // the delay isn't over
  if (s.IsAroundViewer()) return EmitAroundViewer();

  for (float loopStart = s.loops ? std::floor(from / length) * length : 0; loopStart < to; loopStart += length) {
    const float end = std::min(to, loopStart + length);
    EmitLoop({.from = std::max(from - loopStart, 0.f), .to = end - loopStart, .secondsAgo = to - end, .step = seconds});
    if (!s.loops) break;
  }
  if (!s.loops && to >= length && particles.empty()) state = State::Stopped;
}

// Emits as many particles as are missing. Particles that leave the box around the viewer re-enter it, so only expired ones are
// replaced.
void ParticleSystem::EmitAroundViewer() {
  int maxCount = 0;
  for (const ParticleSettings::Burst& burst : settings.bursts) maxCount += burst.maxCount;
  Emit(std::max(0, maxCount - Count()));
}

void ParticleSystem::EmitLoop(const LoopPart& part) {
  for (const ParticleSettings::Burst& burst : settings.bursts) {
    if (burst.time < part.from || burst.time >= part.to) continue;
    constexpr uint32_t burstFactor = 0x85EBCA6B;  // differs from Scrambled's factor, so that particles get other random numbers
    ParticleRandom random{seed ^ (spawnCount * burstFactor + 1)};
    Emit(burst.minCount + int(random.Fraction() * float(burst.maxCount - burst.minCount + 1)));
  }

  const float rate = (settings.rate + settings.perMeter * Magnitude(emitter.velocity)) * strength;
  dueParticles += rate * std::max(0.f, part.to - part.from);
  while (dueParticles >= 1) {
    dueParticles -= 1;
    const float age = part.secondsAgo + dueParticles / rate;
    Spawn(emitter.PositionAt(Clamp01(1 - age / part.step)), age);
  }
}

}  // namespace engine
