#include "engine/particles/ParticleSystem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(ParticleSystem);

// The systems that take steps: all except idle ones. The list is never destroyed, since static objects may still own systems when
// the program ends.
static std::vector<ParticleSystem*>& updated = *new std::vector<ParticleSystem*>;
static double sharedTime = 0;  // s; the clock of all systems

void ParticleSystem::Declare(Declaration& d) {
  Renderer::Declare(d);
  FIELD(settings);
  FIELD(strength);
  FIELD(seed);
  FIELD(seedsItself);
  FIELD(customSpace);
  FIELD(planes);
}

// ---- start and end

void ParticleSystem::WakeUp() {
  mustUpdate = true;
  const bool isActive = IsEnabled() && object->IsActive();  // otherwise AtEnable starts it
  if (!isActive || isInUpdateList) return;
  isInUpdateList = true;
  updated.push_back(this);
}

void ParticleSystem::AtEnable() {
  Renderer::AtEnable();
  LiveInstances<ParticleSystem>().push_back(this);
  AdaptToCanvas();
  emitter.ForgetPose();
  curves.reset();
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

void ParticleSystem::Begin() {
  if (seedsItself) seed = NextSeed();
  time = -settings.delay;
  dueParticles = 0;
  spawnCount = 0;
  if (emitter.IsTracked()) TrackEmitter(TakeElapsedSeconds());  // the first particles inherit the velocity that the emitter has now
  curves.reset();
  WakeUp();
}

void ParticleSystem::BeginOrResume() {
  // A system that emits continuously can only restart after its duration; a system that only has bursts can restart at any time.
  const bool isContinuous = settings.rate > 0 || settings.perMeter > 0;
  const float emissionEnd = isContinuous ? settings.duration : 0;
  const bool hasEnded = !settings.loops && time > emissionEnd;
  if (state == State::Stopped || (state == State::Playing && hasEnded)) Begin();
  if (!isInUpdateList) WakeUp();  // a system that was paused while idle is no longer in the list
  state = State::Playing;
}

// ---- control

template <class F> static void ForEachSystem(SceneObject& object, Scope scope, F action) {
  for (const Ref<ParticleSystem>& system : object.All<ParticleSystem>(scope))
    if (system) action(*system);
}

void ParticleSystem::Play(Scope scope) {
  ForEachSystem(*object, scope, [](ParticleSystem& s) { s.BeginOrResume(); });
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
  emitter.ForgetPose();
  emitter.velocity = Vector3(0);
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

// ---- the emitter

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

void ParticleSystem::TrackEmitterIfIdle() {
  if (!emitter.IsTracked() || IsIdle()) TrackEmitter(TakeElapsedSeconds());
}

// Tracks the emitters of idle systems, since the first particles inherit their velocity: each of them in one of 16 frames.
void ParticleSystem::TrackIdleEmitters() {
  constexpr size_t interval = 16;
  const std::vector<ParticleSystem*>& all = LiveInstances<ParticleSystem>();
  for (size_t i = size_t(Clock::frame) % interval; i < all.size(); i += interval)
    if (all[i]->IsIdle()) all[i]->TrackEmitter(all[i]->TakeElapsedSeconds());
}

// ---- steps

void ParticleSystem::UpdateAll(float seconds, std::span<const FrustumPlanes> views) {
  sharedTime += seconds;
  TrackIdleEmitters();
  // The loop uses an index, since listeners may start or disable systems. If a listener removes a system, the one after it may be
  // skipped in this frame.
  for (size_t i = 0; i < updated.size(); ++i) updated[i]->TakeStepIfDue(views);
  std::erase_if(updated, [](ParticleSystem* s) {
    if (s->IsIdle()) s->isInUpdateList = false;
    return !s->isInUpdateList;
  });
}

static constexpr float maxUnseenStep = .09f;  // s

void ParticleSystem::TakeStepIfDue(std::span<const FrustumPlanes> views) {
  if (state == State::Paused) lastStepTime = sharedTime;  // the next step won't include the pause
  else if (mustUpdate || sharedTime - lastStepTime >= maxUnseenStep || IsSeen(views)) TakeStep();
}

// Returns true if the system is visible, or may become visible before its next step.
bool ParticleSystem::IsSeen(std::span<const FrustumPlanes> views) const {
  constexpr float margin = 5;  // m; for the particles' own motion
  const Bounds reachable{bounds.center, bounds.extents + margin + Magnitude(emitter.velocity) * maxUnseenStep};
  return canvasOverlay || std::ranges::any_of(views, [&](const FrustumPlanes& view) { return Intersects(view, reachable); });
}

float ParticleSystem::TakeElapsedSeconds() {
  const double seconds = sharedTime - lastStepTime;
  lastStepTime = sharedTime;
  return float(seconds);
}

void ParticleSystem::TakeStep() {
  const float seconds = TakeElapsedSeconds();
  TrackEmitter(seconds);
  mustUpdate = false;
  Update(seconds * settings.timeScale);
  if (hitCount > 0) NotifyListeners();
}

void ParticleSystem::Update(float seconds) {
  const Matrix4 spaceToWorld = SpaceToWorld();
  PrepareMotion(settings.space == ParticleSpace::World ? Matrix4(1) : InverseOf(spaceToWorld));
  MoveParticles(seconds);
  if (state == State::Playing) EmitDue(seconds);
  UpdateBounds(spaceToWorld);
}

void ParticleSystem::UpdateBounds(const Matrix4& spaceToWorld) {
  bounds = {Vector3(emitter.Pose()[3]), Vector3(0)};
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
  if (settings.space != ParticleSpace::World) bounds = bounds.Transformed(spaceToWorld);
}

void ParticleSystem::NotifyListeners() {
  for (auto& listener : object->All<ParticleListener>())
    for (int hit = 0; hit < hitCount && listener; ++hit) listener->AtParticleHit(*this);
  hitCount = 0;
}

}  // namespace engine
