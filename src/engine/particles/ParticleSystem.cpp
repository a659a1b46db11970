#include "engine/particles/ParticleSystem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/core/ShownDelta.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "engine/render/FrameValues.h"

namespace engine {

REGISTER(ParticleSystem);

bool ValueOverLife::IsZero() const {
  auto isZero = [](const Curve& c) {
    return std::all_of(c.Keys().begin(), c.Keys().end(),
        [](const Curve::Key& k) { return k.value == 0 && k.inTangent == 0 && k.outTangent == 0; });
  };
  return isZero(low) && isZero(high);
}

ValueOverLife ValueOverLife::Negated() const {
  auto negated = [](const Curve& c) {
    std::vector<Curve::Key> keys = c.Keys();
    for (Curve::Key& k : keys) {
      k.value = -k.value;
      k.inTangent = -k.inTangent;
      k.outTangent = -k.outTangent;
    }
    return Curve(std::move(keys));
  };
  return {negated(low), negated(high)};
}

// Systems that are updated. Idle ones only track their emitters, in turns.
static std::vector<ParticleSystem*>& updated = *new std::vector<ParticleSystem*>;
static double sharedTime = 0;  // seconds

float ParticleSystem::BeginStep() {
  const double seconds = sharedTime - lastStepTime;
  lastStepTime = sharedTime;
  return float(seconds);
}
void ParticleSystem::WakeUp() {
  hasNewParticles = true;
  const bool isActive = IsEnabled() && object->IsActive();  // otherwise AtEnable starts it
  if (!isActive || isUpdated) return;
  isUpdated = true;
  updated.push_back(this);
}

// ---- control

template <class F> static void ForEachSystem(SceneObject& object, Scope scope, F action) {
  for (const Ref<ParticleSystem>& system : object.All<ParticleSystem>(scope))
    if (system) action(*system);
}

static Static<uint32_t> starts;  // own seeds, since the shared generator is for the game
void ParticleSystem::Begin() {
  if (seedsItself) {
    starts.value += 1;
    seed = starts.value * 0x9E3779B9u;
  }
  time = -settings.delay;
  dueParticles = 0;
  spawnCount = 0;
  if (hasPose) TrackEmitter(BeginStep());
  isBaked = false;
  WakeUp();
}

void ParticleSystem::Play(Scope scope) {
  ForEachSystem(*object, scope, [](ParticleSystem& s) {
    // A system that only has bursts can restart at once.
    const bool hasEnded = !s.settings.loops && s.time > (s.settings.rate > 0 ? s.settings.duration : 0);
    if (s.state == State::Stopped || (s.state == State::Playing && hasEnded)) s.Begin();
    if (!s.isUpdated) s.WakeUp();  // paused before its first start
    s.state = State::Playing;
  });
}
void ParticleSystem::Stop(Scope scope) {
  ForEachSystem(*object, scope, [](ParticleSystem& s) { s.state = State::Stopped; });
}
void ParticleSystem::Pause(Scope scope) {
  ForEachSystem(*object, scope, [](ParticleSystem& s) { s.state = State::Paused; });
}
void ParticleSystem::Clear(Scope scope) {
  ForEachSystem(*object, scope, [](ParticleSystem& s) { s.particles.clear(); });
}

void ParticleSystem::Emit(int count) {
  if (!hasPose || IsIdle()) TrackEmitter(BeginStep());
  if (count > 0) WakeUp();
  for (int i = 0; i < count; ++i) Spawn({});
}
void ParticleSystem::EmitAt(Vector3 position, int count) {
  if (!hasPose || IsIdle()) TrackEmitter(BeginStep());
  WakeUp();
  for (int i = 0; i < count; ++i) Spawn({.position = &position});
}

void ParticleSystem::SimulateFromStart(float seconds) {
  particles.clear();
  hasPose = false;
  emitterVelocity = Vector3(0);
  Begin();
  Simulate(seconds);
}
void ParticleSystem::Simulate(float seconds) {
  constexpr float maxStep = 0.05f;  // s
  const float scaledSeconds = seconds * settings.timeScale;
  const int stepCount = std::max(1, int(std::ceil(scaledSeconds / maxStep)));
  state = State::Playing;
  TrackEmitter(/*seconds=*/0);
  for (int i = 0; i < stepCount; ++i) Update(scaledSeconds / float(stepCount));
  state = State::Paused;
}

void ParticleSystem::AtEnable() {
  Renderer::AtEnable();
  LiveInstances<ParticleSystem>().push_back(this);
  FindCanvas();
  hasPose = isBaked = false;
  lastStepTime = sharedTime;
  if (settings.playsOnEnable) Play(Scope::Self);
  else if (!IsIdle()) WakeUp();
}

void ParticleSystem::AtDisable() {
  std::erase(LiveInstances<ParticleSystem>(), this);
  if (isUpdated) std::erase(updated, this);
  isUpdated = false;
  particles.clear();
  state = State::Stopped;
  Renderer::AtDisable();
}

void ParticleSystem::Declare(Declaration& d) {
  Renderer::Declare(d);
  FIELD(settings);
  FIELD(strength);
  FIELD(seed);
  FIELD(seedsItself);
  FIELD(customSpace);
  FIELD(planes);
}

// ---- a step

static constexpr float maxUnseenStep = .09f;  // s

// True if it is visible, or may become visible before its next step.
bool ParticleSystem::IsSeen(std::span<const FrustumPlanes> views) const {
  const Bounds reachable{bounds.center, bounds.extents + 5.f + Magnitude(emitterVelocity) * maxUnseenStep};
  return canvasOverlay || std::ranges::any_of(views, [&](const FrustumPlanes& view) { return IsInside(view, reachable); });
}

void ParticleSystem::TakeStep() {
  const float seconds = BeginStep();
  TrackEmitter(seconds);
  hasNewParticles = false;
  Update(seconds * settings.timeScale);
  if (!hitCount) return;
  for (auto& listener : object->All<ParticleListener>())
    for (int hit = 0; hit < hitCount && listener; ++hit) listener->AtParticleHit(*this);
  hitCount = 0;
}

void ParticleSystem::UpdateAll(float seconds, std::span<const FrustumPlanes> views) {
  constexpr size_t interval = 16;  // frames
  sharedTime += seconds;
  const std::vector<ParticleSystem*>& all = LiveInstances<ParticleSystem>();
  for (size_t i = size_t(Clock::frame) % interval; i < all.size(); i += interval)
    if (all[i]->IsIdle()) all[i]->TrackEmitter(all[i]->BeginStep());
  for (size_t i = 0; i < updated.size(); ++i) {
    ParticleSystem& s = *updated[i];
    if (s.state == State::Paused) s.lastStepTime = sharedTime;
    else if (s.hasNewParticles || sharedTime - s.lastStepTime >= maxUnseenStep || s.IsSeen(views)) s.TakeStep();
  }
  std::erase_if(updated, [](ParticleSystem* s) {
    if (s->IsIdle()) s->isUpdated = false;
    return !s->isUpdated;
  });
}

// The inverse of a pose; 0 if the pose is scaled to zero.
static Matrix4 InverseOf(const Matrix4& pose) {
  return std::abs(glm::determinant(pose)) > 1e-18f ? glm::inverse(pose) : Matrix4(0);
}

Matrix4 ParticleSystem::SpaceToWorld() const {
  if (settings.space == ParticleSpace::Local) return object->Transform()->LocalToWorld();
  if (settings.space == ParticleSpace::Custom && customSpace) return customSpace->LocalToWorld();
  return Matrix4(1);
}

// Tracks the emitter's velocity, also while idle, since the first particles inherit it. If the emitter is moved elsewhere, like a
// car that is put back on the road, its velocity stays the same, and no particles are emitted in between.
void ParticleSystem::TrackEmitter(float seconds) {
  Matrix4 pose(1);  // in the space of the particles
  if (settings.space == ParticleSpace::World) pose = object->Transform()->LocalToWorld();
  else if (settings.space == ParticleSpace::Custom) pose = InverseOf(SpaceToWorld()) * object->Transform()->LocalToWorld();
  lastPose = hasPose ? currentPose : pose;
  currentPose = pose;
  hasPose = true;
  const float elapsed = seconds + ShownDelta() - Clock::delta;  // in which the emitter has moved on the screen
  if (seconds <= 0 || elapsed <= 0) return;
  constexpr float maxDeviation = .6f, maxAcceleration = 150;  // maxDeviation: m from its path; maxAcceleration: m/s²
  const Vector3 measured = Vector3(currentPose[3] - lastPose[3]) / elapsed, lastMeasured = lastMeasuredVelocity;
  lastMeasuredVelocity = measured;
  const float maxDifference = maxDeviation / seconds + maxAcceleration * seconds;
  if (Distance(measured, emitterVelocity) < maxDifference || Distance(measured, lastMeasured) < maxDifference)
    emitterVelocity = measured;
  else lastPose = currentPose;
}

void ParticleSystem::Update(float seconds) {
  const Matrix4 space = SpaceToWorld(), toSpace = settings.space == ParticleSpace::World ? Matrix4(1) : InverseOf(space);
  down = glm::mat3(toSpace) * Vector3(0, -pixelsPerUnit, 0);
  walls.clear();
  if (settings.collides)
    for (auto& plane : planes) {
      if (!plane) continue;
      const Vector3 normal = Normalized(glm::mat3(toSpace) * plane->Up()), position(toSpace * Vector4(plane->Position(), 1));
      walls.push_back(Vector4(normal, Dot(normal, position)));
    }
  hasVelocityCurves = hasForceCurves = false;
  for (int axis = 0; axis < 3; ++axis) {
    hasVelocityCurves |= !settings.velocity[axis].IsZero();
    hasForceCurves |= !settings.force[axis].IsZero();
  }

  MoveParticles(seconds);
  if (state == State::Playing) EmitDue(seconds);

  bounds = {Vector3(currentPose[3]), Vector3(0)};
  if (!particles.empty()) {
    Vector3 low(1e9f), high(-1e9f);
    float maxSize = 0;
    for (const Particle& p : particles) {
      low = glm::min(low, p.position);
      high = glm::max(high, p.position);
      maxSize = std::max(maxSize, p.size);
    }
    bounds = {(low + high) / 2.f, (high - low) / 2.f + maxSize * 2};
  }
  if (settings.space != ParticleSpace::World) {
    Vector3 extents(0);
    for (int i = 0; i < 3; ++i) extents += glm::abs(Vector3(space[i])) * bounds.extents[i];
    bounds = {Vector3(space * Vector4(bounds.center, 1)), extents};
  }
}

// ---- spawning

// Random numbers of a single particle, so that frame times don't affect which particles are emitted.
struct ParticleRandom {
  uint32_t state;
  uint32_t Next() {
    state = state * 747796405u + 2891336453u;
    const uint32_t word = ((state >> ((state >> 28) + 4)) ^ state) * 277803737u;
    return (word >> 22) ^ word;
  }
  float Fraction() { return float(Next() >> 8) / 16777216.f; }
  float In(const MinMax& range) { return range.low + (range.high - range.low) * Fraction(); }
  float PlusMinus(float limit) { return (Fraction() * 2 - 1) * limit; }
  Vector3 Direction() {
    const float y = PlusMinus(1), angle = PlusMinus(Pi), radius = std::sqrt(std::max(0.f, 1 - y * y));
    return {std::cos(angle) * radius, y, std::sin(angle) * radius};
  }
};

struct Start {
  Vector3 position;
  Vector3 direction;
};

static Start FromMesh(const Mesh& mesh, ParticleRandom& random) {
  const size_t first = size_t(random.Next()) % (mesh.triangles.size() / 3) * 3;
  const Vertex &a = mesh.vertices[mesh.triangles[first]], &b = mesh.vertices[mesh.triangles[first + 1]],
               &c = mesh.vertices[mesh.triangles[first + 2]];
  float u = random.Fraction(), v = random.Fraction();
  if (u + v > 1) {
    u = 1 - u;
    v = 1 - v;
  }
  return {a.position + (b.position - a.position) * u + (c.position - a.position) * v, a.normal};
}

static Start StartOf(const ParticleSettings& s, ParticleRandom& random) {
  const float angle = random.PlusMinus(Pi), minForward = std::cos(s.spread * Deg2Rad);
  const float forward = 1 - random.Fraction() * (1 - minForward), sideways = std::sqrt(std::max(0.f, 1 - forward * forward));
  Start start{Vector3(0), Vector3(std::cos(angle) * sideways, std::sin(angle) * sideways, forward)};
  if (s.shape == ParticleShape::Mesh && s.mesh && s.mesh->triangles.size() > 2) start = FromMesh(*s.mesh, random);
  else if (s.shape == ParticleShape::Sphere) {
    start.direction = random.Direction();
    start.position = start.direction * (s.radius * std::cbrt(random.Fraction()));
  } else if (s.shape == ParticleShape::Circle) {
    const float turn = random.PlusMinus(Pi), distance = s.radius * std::sqrt(random.Fraction());
    start.position = {std::cos(turn) * distance, std::sin(turn) * distance, 0};
  } else {
    const Vector3 half = s.aroundViewer.x > 0 ? s.aroundViewer : s.volume;
    start.position = {random.PlusMinus(half.x), random.PlusMinus(half.y), random.PlusMinus(half.z)};
  }
  start.position *= s.shapeScale;
  return start;
}

void ParticleSystem::Spawn(const Birth& birth) {
  if (Count() >= settings.maxParticles) return;
  const ParticleSettings& s = settings;
  ++spawnCount;
  ParticleRandom random{seed ^ (spawnCount * 0x9E3779B9u)};
  Particle p;
  p.seed = random.Next();
  p.startLifetime = std::max(random.In(s.life) * s.lifeFactor, 1e-4f);
  p.remainingLifetime = p.startLifetime;
  p.size = random.In(s.size) * s.sizeFactor;
  p.rotation = s.spin > 0 ? random.PlusMinus(180) : random.In(s.rotation);
  p.spin = random.PlusMinus(s.spin);
  p.color = s.color.Mix(s.otherColor, random.Fraction()).Packed();
  const Start start = StartOf(s, random);
  const glm::mat3 rotation(currentPose);
  p.size *= Magnitude(rotation[1]);
  const Vector3 origin =
      birth.position ? *birth.position : LerpUnclamped(Vector3(lastPose[3]), Vector3(currentPose[3]), birth.progress);
  p.position =
      origin + (s.aroundViewer.x > 0 ? start.position : rotation * start.position);  // the box around the viewer never rotates
  p.velocity = rotation * start.direction * (random.In(s.speed) * s.speedFactor) +
      emitterVelocity * std::max(s.inherit, 1 - s.maxLag / std::max(Magnitude(emitterVelocity), 1e-3f));
  MoveParticle(p, birth.age);
  if (p.remainingLifetime > 0) particles.push_back(p);
}

void ParticleSystem::EmitDue(float seconds) {
  const ParticleSettings& s = settings;
  const float length = std::max(s.duration, 1e-3f);
  // Goes back to the same moment of the first loop, since a large float would lose precision.
  if (s.loops && time > 1000 * length) time = std::fmod(time, length);
  const float from = std::max(time, 0.f), to = time + seconds;
  time = to;
  if (to <= 0) return;
  if (s.aroundViewer.x > 0) {  // particles around the viewer are emitted only once
    int maxCount = 0;
    for (const auto& burst : s.bursts) maxCount += burst.maxCount;
    return Emit(std::max(0, maxCount - Count()));
  }
  for (float loopStart = s.loops ? std::floor(from / length) * length : 0; loopStart < to; loopStart += length) {
    const float end = std::min(to, loopStart + length);
    EmitLoop(std::max(from - loopStart, 0.f), end - loopStart, to - end, seconds);
    if (!s.loops) break;
  }
  if (!s.loops && to >= length && particles.empty()) state = State::Stopped;
}

// Emits the particles due in a part of a loop that ended `secondsAgo` before the end of this step.
void ParticleSystem::EmitLoop(float from, float to, float secondsAgo, float seconds) {
  const ParticleSettings& s = settings;
  for (const auto& burst : s.bursts)
    if (burst.time >= from && burst.time < to) {
      ParticleRandom random{seed ^ (spawnCount * 0x85EBCA6Bu + 1)};
      Emit(burst.minCount + int(random.Fraction() * float(burst.maxCount - burst.minCount + 1)));
    }
  const float rate = (s.rate + s.perMetre * Magnitude(emitterVelocity)) * strength;
  dueParticles += rate * std::max(0.f, to - from);
  while (dueParticles >= 1) {
    dueParticles -= 1;
    const float timeSinceBirth = secondsAgo + dueParticles / rate;
    Spawn({.age = timeSinceBirth, .progress = Clamp01(1 - timeSinceBirth / seconds)});
  }
}

// ---- motion

void ParticleSystem::MoveParticle(Particle& p, float seconds) {
  const ParticleSettings& s = settings;
  p.remainingLifetime -= seconds;
  p.velocity += down * (s.gravity * seconds);
  const float age = 1 - p.remainingLifetime / p.startLifetime, random = p.Random();
  if (hasForceCurves)
    for (int i = 0; i < 3; ++i) p.velocity[i] += s.force[i].At(age, random) * seconds;
  p.velocity *= 1 / (1 + s.drag * seconds);
  Vector3 step = p.velocity;
  if (hasVelocityCurves)
    for (int i = 0; i < 3; ++i) step[i] += s.velocity[i].At(age, random);
  if (s.swirl > 0) {
    const float phase = random * 40 + age * 5;  // differs for each particle
    step += Vector3(std::sin(phase + p.position.y), std::sin(phase * 1.3f) * 0.5f, std::sin(phase * 0.8f + 2)) * s.swirl;
  }
  p.position += step * seconds;
  p.rotation += p.spin * seconds;
  if (s.spinBySpeed.high != 0 || s.spinBySpeed.low != 0)
    p.rotation += LerpUnclamped(s.spinBySpeed.low, s.spinBySpeed.high, random) * Magnitude(p.velocity) * seconds;
  if (s.bounce >= 0 && !walls.empty()) Bounce(p);
}

void ParticleSystem::Bounce(Particle& p) {
  constexpr float maxDepth = 1.5f;  // m; deeper particles came from behind the plane
  constexpr float keptSpin = .6f;
  constexpr float minKeptSpeed = .4f;  // along the plane; the less a particle bounces, the more it is also slowed down there
  const float keptSpeed = minKeptSpeed + (1 - minKeptSpeed) * settings.bounce;
  for (const Vector4& wall : walls) {
    const Vector3 normal(wall);
    const float height = Dot(normal, p.position) - wall.w, approach = Dot(normal, p.velocity);
    if (height >= 0 || height < -maxDepth || approach >= 0) continue;
    p.position -= normal * height;
    p.velocity = (p.velocity - normal * approach) * keptSpeed - normal * (approach * settings.bounce);
    p.spin *= keptSpin;
    ++hitCount;
  }
}

void ParticleSystem::WrapAroundViewer(Particle& p) {
  const Vector3& half = settings.aroundViewer;
  if (p.remainingLifetime <= 0 && state == State::Playing) p.remainingLifetime += p.startLifetime;
  const Ref<Camera> camera = Camera::Main();
  const Vector3 centre = camera ? camera->object->Transform()->Position() : Vector3(currentPose[3]);
  for (int i = 0; i < 3; ++i)
    if (half[i] > 0) p.position[i] -= std::floor((p.position[i] - centre[i] + half[i]) / (2 * half[i])) * 2 * half[i];
  if (half.y == 0 && !walls.empty())
    p.position.y = (walls[0].w - walls[0].x * p.position.x - walls[0].z * p.position.z) / walls[0].y;
}

void ParticleSystem::MoveParticles(float seconds) {
  const bool wrapsAround = settings.aroundViewer.x > 0;
  size_t count = 0;
  for (Particle& p : particles) {
    MoveParticle(p, seconds);
    if (wrapsAround) WrapAroundViewer(p);
    if (p.remainingLifetime > 0) particles[count++] = p;
  }
  particles.resize(count);
}

// ---- drawing

template <class K, class F> static auto Interpolate(const std::vector<K>& keys, float age, F value) {
  size_t i = 0;
  while (i < keys.size() && keys[i].age < age) ++i;
  if (i == 0) return value(keys.front());
  if (i == keys.size()) return value(keys.back());
  return LerpUnclamped(value(keys[i - 1]), value(keys[i]), (age - keys[i - 1].age) / (keys[i].age - keys[i - 1].age));
}

void ParticleSystem::Bake() {
  auto value = [](const ParticleSettings::Key& key) { return key.value; };
  auto light = [](const ParticleSettings::Tint& t) {
    return LinearLight(Vector3(t.color >> 16 & 255, t.color >> 8 & 255, t.color & 255) / 255.f);
  };
  for (int i = 0; i <= curveSteps; ++i) {
    const float age = float(i) / curveSteps;
    curves[size_t(i)] = {
        Vector4(Interpolate(settings.tints, age, light) * settings.shine, Interpolate(settings.alphas, age, value)),
        Interpolate(settings.sizes, age, value), Interpolate(settings.heats, age, value)};
  }
}

void ParticleSystem::Write(std::vector<ParticleVertex>& out, const Viewer& viewer) {
  if (!isBaked) Bake();
  isBaked = true;
  const ParticleSettings& s = settings;
  const Matrix4 space = SpaceToWorld();
  const glm::mat3 rotation(space);
  const bool inWorld = s.space == ParticleSpace::World;
  const float scale = inWorld ? 1 : Magnitude(rotation[1]);
  // Sort keys: the inverted bits of the distance, above the index, so that the farthest particle comes first.
  static std::vector<uint64_t> order;
  order.clear();
  for (size_t i = 0; i < particles.size(); ++i) {
    const Vector3 offset = (inWorld ? particles[i].position : Vector3(space * Vector4(particles[i].position, 1))) - viewer.position;
    const float distanceSqr = Dot(offset, offset);
    uint32_t bits;
    std::memcpy(&bits, &distanceSqr, 4);
    order.push_back(uint64_t(~bits) << 32 | i);
  }
  if (s.look == ParticleLook::Puff || s.look == ParticleLook::Shard) std::sort(order.begin(), order.end());

  const size_t first = out.size();
  out.resize(first + particles.size());
  for (size_t i = 0; i < order.size(); ++i) {
    const Particle& p = particles[uint32_t(order[i])];
    const float age = Clamp01(1 - p.remainingLifetime / p.startLifetime);
    const CurveSample& sample = curves[size_t(age * curveSteps)];
    Vector4 color = sample.color;
    if (p.color != 0xFFFFFFFF)
      color *=
          Vector4(LinearLight(Vector3(p.color & 255, p.color >> 8 & 255, p.color >> 16 & 255) / 255.f), float(p.color >> 24) / 255);
    Vector3 position = p.position, streak = (p.velocity - viewer.velocity) * s.stretch;
    if (!inWorld) {
      position = Vector3(space * Vector4(position, 1));
      streak = rotation * p.velocity * s.stretch;
    }
    out[first + i] = {position, p.size * sample.size * scale, streak, p.rotation * Deg2Rad, color, age, p.Random(), sample.heat, 0};
  }
}

}  // namespace engine
