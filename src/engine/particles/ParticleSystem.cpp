#include "engine/particles/ParticleSystem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/core/ShownDelta.h"
#include "engine/render/Camera.h"

namespace engine {

REGISTER(ParticleSystem);

// The systems that take steps: all except idle ones. The list is never destroyed, since static objects may still own systems when
// the program ends.
static std::vector<ParticleSystem*>& updated = *new std::vector<ParticleSystem*>;
static double sharedTime = 0;  // seconds

float ParticleSystem::TakeElapsedSeconds() {
  const double seconds = sharedTime - lastStepTime;
  lastStepTime = sharedTime;
  return float(seconds);
}

void ParticleSystem::WakeUp() {
  mustUpdate = true;
  const bool isActive = IsEnabled() && object->IsActive();  // otherwise AtEnable starts it
  if (!isActive || isInUpdateList) return;
  isInUpdateList = true;
  updated.push_back(this);
}

// ---- control

template <class F> static void ForEachSystem(SceneObject& object, Scope scope, F action) {
  for (const Ref<ParticleSystem>& system : object.All<ParticleSystem>(scope))
    if (system) action(*system);
}

void ParticleSystem::Begin() {
  if (seedsItself) seed = NextSeed();
  time = -settings.delay;
  dueParticles = 0;
  spawnCount = 0;
  if (hasPose) TrackEmitter(TakeElapsedSeconds());  // the first particles inherit the velocity that the emitter has now
  isBaked = false;
  WakeUp();
}

void ParticleSystem::Play(Scope scope) {
  ForEachSystem(*object, scope, [](ParticleSystem& s) {
    // A system that emits continuously can only restart after its duration; a system that only has bursts can restart at any time.
    const bool isContinuous = s.settings.rate > 0 || s.settings.perMeter > 0;
    const float emissionEnd = isContinuous ? s.settings.duration : 0;
    const bool hasEnded = !s.settings.loops && s.time > emissionEnd;
    if (s.state == State::Stopped || (s.state == State::Playing && hasEnded)) s.Begin();
    if (!s.isInUpdateList) s.WakeUp();  // a system that was paused while idle is no longer in the list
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
  UpdateCanvasOverlay();
  hasPose = isBaked = false;
  lastStepTime = sharedTime;
  if (settings.playsOnEnable) Play(Scope::Self);
  else if (!IsIdle()) WakeUp();
}

void ParticleSystem::AtDisable() {
  std::erase(LiveInstances<ParticleSystem>(), this);
  if (isInUpdateList) std::erase(updated, this);
  isInUpdateList = false;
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

// Returns true if the system is visible, or may become visible before its next step.
bool ParticleSystem::IsSeen(std::span<const FrustumPlanes> views) const {
  constexpr float margin = 5;  // m; for the particles' own motion
  const Bounds reachable{bounds.center, bounds.extents + margin + Magnitude(emitterVelocity) * maxUnseenStep};
  return canvasOverlay || std::ranges::any_of(views, [&](const FrustumPlanes& view) { return IsInside(view, reachable); });
}

void ParticleSystem::TakeStep() {
  const float seconds = TakeElapsedSeconds();
  TrackEmitter(seconds);
  mustUpdate = false;
  Update(seconds * settings.timeScale);
  if (!hitCount) return;
  for (auto& listener : object->All<ParticleListener>())
    for (int hit = 0; hit < hitCount && listener; ++hit) listener->AtParticleHit(*this);
  hitCount = 0;
}

void ParticleSystem::UpdateAll(float seconds, std::span<const FrustumPlanes> views) {
  sharedTime += seconds;

  // Idle systems only track their emitters, each in one of 16 frames.
  constexpr size_t interval = 16;
  const std::vector<ParticleSystem*>& all = LiveInstances<ParticleSystem>();
  for (size_t i = size_t(Clock::frame) % interval; i < all.size(); i += interval)
    if (all[i]->IsIdle()) all[i]->TrackEmitter(all[i]->TakeElapsedSeconds());

  // The loop uses an index, since listeners may start or disable systems. If a listener removes a system, the one after it may be
  // skipped in this frame.
  for (size_t i = 0; i < updated.size(); ++i) {
    ParticleSystem& s = *updated[i];
    if (s.state == State::Paused) s.lastStepTime = sharedTime;
    else if (s.mustUpdate || sharedTime - s.lastStepTime >= maxUnseenStep || s.IsSeen(views)) s.TakeStep();
  }
  std::erase_if(updated, [](ParticleSystem* s) {
    if (s->IsIdle()) s->isInUpdateList = false;
    return !s->isInUpdateList;
  });
}

// Returns the inverse of a pose; 0 if the pose is scaled to zero.
static Matrix4 InverseOf(const Matrix4& pose) {
  return std::abs(glm::determinant(pose)) > 1e-18f ? glm::inverse(pose) : Matrix4(0);
}

Matrix4 ParticleSystem::SpaceToWorld() const {
  if (settings.space == ParticleSpace::Local) return object->Transform()->LocalToWorld();
  if (settings.space == ParticleSpace::Custom && customSpace) return customSpace->LocalToWorld();
  return Matrix4(1);
}

// Returns the emitter's pose in the space of the particles.
Matrix4 ParticleSystem::EmitterPose() const {
  switch (settings.space) {
    case ParticleSpace::World: return object->Transform()->LocalToWorld();
    case ParticleSpace::Custom: return InverseOf(SpaceToWorld()) * object->Transform()->LocalToWorld();
    case ParticleSpace::Local: break;
  }
  return Matrix4(1);
}

// Tracks the emitter's velocity, also while idle, since the first particles inherit it. If the emitter is teleported, like a car
// that respawns, its velocity stays the same, and no particles are emitted between the two places.
void ParticleSystem::TrackEmitter(float seconds) {
  const Matrix4 pose = EmitterPose();
  lastPose = hasPose ? currentPose : pose;
  currentPose = pose;
  hasPose = true;
  // Moving bodies are shown with a delay, which changes during slow motion. ShownDelta() - Clock::delta corrects the time since the
  // last call to that for which the emitter has moved on the screen.
  const float elapsed = seconds + ShownDelta() - Clock::delta;
  if (seconds <= 0 || elapsed <= 0) return;
  const Vector3 measured = Vector3(currentPose[3] - lastPose[3]) / elapsed;
  const Vector3 lastMeasured = std::exchange(lastMeasuredVelocity, measured);
  // A jump to another place looks like a very high velocity for a single step. A velocity that is measured in two successive steps
  // is real, however much it differs from the previous velocity.
  constexpr float maxDeviation = .6f;                                              // m from the expected path
  constexpr float maxAcceleration = 150;                                           // m/s²
  const float maxDifference = maxDeviation / seconds + maxAcceleration * seconds;  // greatest change of velocity that isn't a jump
  const bool isPlausible = Distance(measured, emitterVelocity) < maxDifference || Distance(measured, lastMeasured) < maxDifference;
  if (isPlausible) emitterVelocity = measured;
  else lastPose = currentPose;  // the emitter has jumped: no particles appear on the way
}

void ParticleSystem::TrackIdleEmitter() {
  if (!hasPose || IsIdle()) TrackEmitter(TakeElapsedSeconds());
}

// Converts the planes off which particles bounce to the system's space.
void ParticleSystem::UpdateLocalPlanes(const Matrix4& toSpace) {
  localPlanes.clear();
  if (!settings.collides) return;
  for (auto& plane : planes) {
    if (!plane) continue;
    const Vector3 normal = Normalized(glm::mat3(toSpace) * plane->Up());
    const Vector3 position(toSpace * Vector4(plane->Position(), 1));
    localPlanes.push_back({.normal = normal, .distance = Dot(normal, position)});
  }
}

void ParticleSystem::UpdateBounds(const Matrix4& spaceToWorld) {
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
  if (settings.space == ParticleSpace::World) return;
  bounds = bounds.Transformed(spaceToWorld);
}

void ParticleSystem::Update(float seconds) {
  const Matrix4 space = SpaceToWorld();
  const Matrix4 toSpace = settings.space == ParticleSpace::World ? Matrix4(1) : InverseOf(space);
  down = glm::mat3(toSpace) * Vector3(0, -pixelsPerUnit, 0);
  UpdateLocalPlanes(toSpace);
  hasVelocityCurves = hasForceCurves = false;
  for (int axis = 0; axis < 3; ++axis) {
    hasVelocityCurves |= !settings.velocity[axis].IsZero();
    hasForceCurves |= !settings.force[axis].IsZero();
  }
  MoveParticles(seconds);
  if (state == State::Playing) EmitDue(seconds);
  UpdateBounds(space);
}

// ---- motion

void ParticleSystem::MoveParticle(Particle& p, float seconds) {
  const ParticleSettings& s = settings;
  p.remainingLifetime -= seconds;
  p.velocity += down * (s.gravity * seconds);
  const float age = 1 - p.remainingLifetime / p.startLifetime;
  const float random = p.Random();
  if (hasForceCurves)
    for (int i = 0; i < 3; ++i) p.velocity[i] += s.force[i].At(age, random) * seconds;
  p.velocity *= 1 / (1 + s.drag * seconds);

  Vector3 step = p.velocity;
  if (hasVelocityCurves)
    for (int i = 0; i < 3; ++i) step[i] += s.velocity[i].At(age, random);
  if (s.swirl > 0) {
    const float phase = random * 40 + age * 5;  // arbitrary numbers, so that neither two particles nor two axes swing together
    step += Vector3(std::sin(phase + p.position.y), std::sin(phase * 1.3f) * 0.5f, std::sin(phase * 0.8f + 2)) * s.swirl;
  }
  p.position += step * seconds;

  p.rotation += p.spin * seconds;
  if (s.spinBySpeed.high != 0 || s.spinBySpeed.low != 0)
    p.rotation += LerpUnclamped(s.spinBySpeed.low, s.spinBySpeed.high, random) * Magnitude(p.velocity) * seconds;
  if (s.bounce && !localPlanes.empty()) Bounce(p, *s.bounce);
}

void ParticleSystem::Bounce(Particle& p, float bounce) {
  constexpr float maxDepth = 1.5f;  // m; deeper particles came from behind the plane
  constexpr float keptSpin = .6f;
  constexpr float minKeptSpeed = .4f;  // along the plane; the less a particle bounces, the more it is also slowed down there
  const float keptSpeed = minKeptSpeed + (1 - minKeptSpeed) * bounce;
  for (const auto& [normal, distance] : localPlanes) {
    const float height = Dot(normal, p.position) - distance;
    const float approach = Dot(normal, p.velocity);  // below 0: towards the plane
    if (height >= 0 || height < -maxDepth || approach >= 0) continue;
    p.position -= normal * height;
    p.velocity = (p.velocity - normal * approach) * keptSpeed - normal * (approach * bounce);
    p.spin *= keptSpin;
    ++hitCount;
  }
}

// Moves a particle up or down onto a plane, unless that is vertical.
static void LayOnPlane(Vector3& position, Vector3 normal, float distance) {
  if (normal.y != 0) position.y = (distance - normal.x * position.x - normal.z * position.z) / normal.y;
}

// Keeps a particle, such as a raindrop, in the box around the camera: a particle that leaves the box comes in again on the opposite
// side, and an expired particle starts again.
void ParticleSystem::WrapAroundViewer(Particle& p) {
  const Vector3& half = settings.aroundViewer;
  if (p.remainingLifetime <= 0 && state == State::Playing) p.remainingLifetime += p.startLifetime;
  const Ref<Camera> camera = Camera::Main();
  const Vector3 center = camera ? camera->object->Transform()->Position() : Vector3(currentPose[3]);
  for (int i = 0; i < 3; ++i)
    if (half[i] > 0) p.position[i] -= std::floor((p.position[i] - center[i] + half[i]) / (2 * half[i])) * 2 * half[i];
  const bool isFlat = half.y == 0;
  if (isFlat && !localPlanes.empty()) LayOnPlane(p.position, localPlanes[0].normal, localPlanes[0].distance);
}

void ParticleSystem::MoveParticles(float seconds) {
  const bool wrapsAround = settings.IsAroundViewer();
  size_t count = 0;
  for (Particle& p : particles) {
    MoveParticle(p, seconds);
    if (wrapsAround) WrapAroundViewer(p);
    if (p.remainingLifetime > 0) particles[count++] = p;
  }
  particles.resize(count);
}

}  // namespace engine
