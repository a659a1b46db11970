#include "engine/particles/ParticleSystem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Living.h"
#include "engine/core/Register.h"
#include "engine/core/ShownDelta.h"
#include "engine/core/Static.h"
#include "engine/render/Camera.h"
#include "engine/render/FrameValues.h"

namespace engine {

REGISTER(ParticleSystem);

bool OverLife::IsZero() const {
  auto isZero = [](const Curve& c) {
    return std::all_of(
        c.Keys().begin(), c.Keys().end(), [](const Curve::Key& k) { return k.value == 0 && k.in == 0 && k.out == 0; });
  };
  return isZero(low) && isZero(high);
}

OverLife OverLife::Mirrored() const {
  auto mirrored = [](const Curve& c) {
    std::vector<Curve::Key> keys = c.Keys();
    for (Curve::Key& k : keys) {
      k.value = -k.value;
      k.in = -k.in;
      k.out = -k.out;
    }
    return Curve(std::move(keys));
  };
  return {mirrored(low), mirrored(high)};
}

// Systems that are updated. Idle ones only track their emitters, in turns.
static std::vector<ParticleSystem*>& updated = *new std::vector<ParticleSystem*>;
static double sharedTime = 0;  // seconds

float ParticleSystem::SinceLastStep() { return float(sharedTime - std::exchange(steppedAt, sharedTime)); }
void ParticleSystem::WakeUp() {
  isFresh = true;
  const bool isOn = IsEnabled() && object->IsActive();  // otherwise AtEnable starts it
  if (isOn && !std::exchange(isBusy, true)) updated.push_back(this);
}

// ---- control

template <class F> void ParticleSystem::Each(bool withChildren, F call) {
  if (!withChildren) return call(*this);
  for (auto& system : object->All<ParticleSystem>(Reach::Below))
    if (system) call(*system);
}

static Static<uint32_t> starts;  // own seeds, since the shared generator is for the game
void ParticleSystem::Begin() {
  if (seedsItself) seed = ++starts * 0x9E3779B9u;
  clock = -settings.delay;
  owed = 0;
  born = 0;
  if (placed) Place(SinceLastStep());
  isBaked = false;
  WakeUp();
}

void ParticleSystem::Play(bool withChildren) {
  Each(withChildren, [](ParticleSystem& s) {
    const bool hasEnded = !s.settings.loops && s.clock > (s.settings.rate > 0 ? s.settings.duration : 0);
    if (s.state == State::Stopped || (s.state == State::Playing && hasEnded)) s.Begin();
    if (!s.isBusy) s.WakeUp();  // paused before its first start
    s.state = State::Playing;
  });
}
void ParticleSystem::Stop(bool withChildren) {
  Each(withChildren, [](ParticleSystem& s) { s.state = State::Stopped; });
}
void ParticleSystem::Pause(bool withChildren) {
  Each(withChildren, [](ParticleSystem& s) { s.state = State::Paused; });
}
void ParticleSystem::Clear(bool withChildren) {
  Each(withChildren, [](ParticleSystem& s) { s.particles.clear(); });
}

void ParticleSystem::Emit(int count) {
  if (!placed || IsIdle()) Place(SinceLastStep());
  if (count > 0) WakeUp();
  for (int i = 0; i < count; ++i) Birth(0, 1);
}
void ParticleSystem::EmitAt(Vector3 place, int count) {
  if (!placed || IsIdle()) Place(SinceLastStep());
  WakeUp();
  for (int i = 0; i < count; ++i) Birth(0, 1, &place);
}

void ParticleSystem::Simulate(float seconds, bool withChildren, bool restart) {
  Each(withChildren, [&](ParticleSystem& s) {
    if (restart) {
      s.particles.clear();
      s.placed = false;
      s.emitterVelocity = Vector3(0);
      s.Begin();
    }
    s.state = State::Playing;
    constexpr float maxStep = 0.05f;
    const int count = std::max(1, int(std::ceil(seconds * s.settings.pace / maxStep)));
    s.Place(0);
    for (int i = 0; i < count; ++i) s.Update(seconds * s.settings.pace / float(count));
    s.state = State::Paused;
  });
}

void ParticleSystem::AtEnable() {
  Renderer::AtEnable();
  Living<ParticleSystem>().push_back(this);
  FindCanvas();
  placed = isBaked = false;
  steppedAt = sharedTime;
  if (settings.playsAtOnce) Play(false);
  else if (!IsIdle()) WakeUp();
}

void ParticleSystem::AtDisable() {
  std::erase(Living<ParticleSystem>(), this);
  if (std::exchange(isBusy, false)) std::erase(updated, this);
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

static constexpr float UnseenStep = .09f;  // s

// True if it is visible, or may become visible before its next step.
bool ParticleSystem::IsSeen(std::span<const FrustumPlanes> views) const {
  const Bounds near{bounds.center, bounds.extents + 5.f + Magnitude(emitterVelocity) * UnseenStep};
  return onCanvas || std::ranges::any_of(views, [&](const FrustumPlanes& view) { return IsInside(view, near); });
}

void ParticleSystem::TakeStep() {
  const float seconds = SinceLastStep();
  Place(seconds);
  isFresh = false;
  Update(seconds * settings.pace);
  if (!hits) return;
  for (auto& listener : object->All<ParticleListener>())
    for (int hit = 0; hit < hits && listener; ++hit) listener->AtParticleHit(*this);
  hits = 0;
}

void ParticleSystem::UpdateAll(float seconds, std::span<const FrustumPlanes> views) {
  constexpr size_t turns = 16;  // frames
  sharedTime += seconds;
  const std::vector<ParticleSystem*>& all = Living<ParticleSystem>();
  for (size_t i = size_t(Clock::frame) % turns; i < all.size(); i += turns)
    if (all[i]->IsIdle()) all[i]->Place(all[i]->SinceLastStep());
  for (size_t i = 0; i < updated.size(); ++i) {
    ParticleSystem& s = *updated[i];
    if (s.state == State::Paused) s.steppedAt = sharedTime;
    else if (s.isFresh || sharedTime - s.steppedAt >= UnseenStep || s.IsSeen(views)) s.TakeStep();
  }
  std::erase_if(updated, [](ParticleSystem* s) { return s->IsIdle() && std::exchange(s->isBusy, false); });
}

// The inverse of a pose; 0 if the pose is scaled to zero.
static Matrix4 Back(const Matrix4& place) { return std::abs(glm::determinant(place)) > 1e-18f ? glm::inverse(place) : Matrix4(0); }

Matrix4 ParticleSystem::SpaceToWorld() const {
  if (settings.space == ParticleSpace::Local) return object->Transform()->LocalToWorld();
  if (settings.space == ParticleSpace::Custom && customSpace) return customSpace->LocalToWorld();
  return Matrix4(1);
}

// Tracks the emitter's velocity, also while idle, since the first particles inherit it. If the emitter is moved elsewhere, like a
// car that is put back on the road, its velocity stays the same, and no particles are emitted in between.
void ParticleSystem::Place(float seconds) {
  const Matrix4 pose = settings.space == ParticleSpace::Local ? Matrix4(1)
      : settings.space == ParticleSpace::World                ? object->Transform()->LocalToWorld()
                                                              : Back(SpaceToWorld()) * object->Transform()->LocalToWorld();
  before = placed ? now : pose;
  now = pose;
  placed = true;
  const float elapsed = seconds + ShownDelta() - Clock::delta;
  if (seconds <= 0 || elapsed <= 0) return;
  constexpr float maxDeviation = .6f, maxAcceleration = 150;  // m of deviation from its path; m/s²
  const Vector3 pace = Vector3(now[3] - before[3]) / elapsed, last = std::exchange(lastPace, pace);
  const float maxDifference = maxDeviation / seconds + maxAcceleration * seconds;
  if (Distance(pace, emitterVelocity) < maxDifference || Distance(pace, last) < maxDifference) emitterVelocity = pace;
  else before = now;
}

void ParticleSystem::Update(float seconds) {
  const Matrix4 space = SpaceToWorld(), toSpace = settings.space == ParticleSpace::World ? Matrix4(1) : Back(space);
  down = glm::mat3(toSpace) * Vector3(0, -unit, 0);
  walls.clear();
  if (settings.collides)
    for (auto& plane : planes) {
      if (!plane) continue;
      const Vector3 normal = Normalized(glm::mat3(toSpace) * plane->Up()), place(toSpace * Vector4(plane->Position(), 1));
      walls.push_back(Vector4(normal, Dot(normal, place)));
    }
  moves = forced = false;
  for (int axis = 0; axis < 3; ++axis) {
    moves |= !settings.velocity[axis].IsZero();
    forced |= !settings.force[axis].IsZero();
  }

  Move(seconds);
  if (state == State::Playing) Emission(seconds);

  bounds = {Vector3(now[3]), Vector3(0)};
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

// ---- births

// Random numbers of a single particle, so that frame times don't affect which particles are born.
struct Luck {
  uint32_t state;
  uint32_t Next() {
    state = state * 747796405u + 2891336453u;
    const uint32_t word = ((state >> ((state >> 28) + 4)) ^ state) * 277803737u;
    return (word >> 22) ^ word;
  }
  float Share() { return float(Next() >> 8) / 16777216.f; }
  float In(const MinMax& range) { return range.low + (range.high - range.low) * Share(); }
  float PlusMinus(float limit) { return (Share() * 2 - 1) * limit; }
  Vector3 Direction() {
    const float y = PlusMinus(1), angle = PlusMinus(Pi), wide = std::sqrt(std::max(0.f, 1 - y * y));
    return {std::cos(angle) * wide, y, std::sin(angle) * wide};
  }
};

struct Start {
  Vector3 place, way;
};

static Start FromMesh(const Mesh& mesh, Luck& luck) {
  const size_t first = size_t(luck.Next()) % (mesh.triangles.size() / 3) * 3;
  const Vertex &a = mesh.vertices[mesh.triangles[first]], &b = mesh.vertices[mesh.triangles[first + 1]],
               &c = mesh.vertices[mesh.triangles[first + 2]];
  float u = luck.Share(), v = luck.Share();
  if (u + v > 1) {
    u = 1 - u;
    v = 1 - v;
  }
  return {a.position + (b.position - a.position) * u + (c.position - a.position) * v, a.normal};
}

static Start StartOf(const ParticleSettings& s, Luck& luck) {
  const float angle = luck.PlusMinus(Pi), minAlong = std::cos(s.spread * Deg2Rad);
  const float along = 1 - luck.Share() * (1 - minAlong), aside = std::sqrt(std::max(0.f, 1 - along * along));
  Start start{Vector3(0), Vector3(std::cos(angle) * aside, std::sin(angle) * aside, along)};
  if (s.shape == ParticleShape::Mesh && s.mesh && s.mesh->triangles.size() > 2) start = FromMesh(*s.mesh, luck);
  else if (s.shape == ParticleShape::Sphere) {
    start.way = luck.Direction();
    start.place = start.way * (s.radius * std::cbrt(luck.Share()));
  } else if (s.shape == ParticleShape::Circle) {
    const float turn = luck.PlusMinus(Pi), distance = s.radius * std::sqrt(luck.Share());
    start.place = {std::cos(turn) * distance, std::sin(turn) * distance, 0};
  } else {
    const Vector3 half = s.around.x > 0 ? s.around : s.volume;
    start.place = {luck.PlusMinus(half.x), luck.PlusMinus(half.y), luck.PlusMinus(half.z)};
  }
  start.place *= s.shapeScale;
  return start;
}

// late: seconds since the birth; share: progress of the emitter in this step at that time.
void ParticleSystem::Birth(float late, float share, const Vector3* at) {
  if (Count() >= settings.most) return;
  const ParticleSettings& s = settings;
  Luck luck{seed ^ (++born * 0x9E3779B9u)};
  Particle p;
  p.seed = luck.Next();
  p.startLifetime = std::max(luck.In(s.life) * s.lifeFactor, 1e-4f);
  p.remainingLifetime = p.startLifetime;
  p.size = luck.In(s.size) * s.sizeFactor;
  p.rotation = s.spin > 0 ? luck.PlusMinus(180) : luck.In(s.rotation);
  p.spin = luck.PlusMinus(s.spin);
  p.colour = s.colour.Mix(s.otherColour, luck.Share()).Packed();
  const Start start = StartOf(s, luck);
  const glm::mat3 turn(now);
  p.size *= Magnitude(turn[1]);
  const Vector3 origin = at ? *at : LerpUnclamped(Vector3(before[3]), Vector3(now[3]), share);
  p.position = origin + (s.around.x > 0 ? start.place : turn * start.place);  // the box around the viewer never rotates
  p.velocity = turn * start.way * (luck.In(s.speed) * s.speedFactor) +
      emitterVelocity * std::max(s.inherit, 1 - s.mostLag / std::max(Magnitude(emitterVelocity), 1e-3f));
  MoveOne(p, late);
  if (p.remainingLifetime > 0) particles.push_back(p);
}

void ParticleSystem::Emission(float seconds) {
  const ParticleSettings& s = settings;
  const float length = std::max(s.duration, 1e-3f);
  // Goes back to the same moment of the first loop, since a large float would lose precision.
  if (s.loops && clock > 1000 * length) clock = std::fmod(clock, length);
  const float from = std::max(clock, 0.f), to = clock += seconds;
  if (to <= 0) return;
  if (s.around.x > 0) {  // particles around the viewer are emitted only once
    int maxCount = 0;
    for (const auto& burst : s.bursts) maxCount += burst.most;
    return Emit(std::max(0, maxCount - Count()));
  }
  for (float round = s.loops ? std::floor(from / length) * length : 0; round < to; round += length) {
    const float end = std::min(to, round + length);
    Round(std::max(from - round, 0.f), end - round, to - end, seconds);
    if (!s.loops) break;
  }
  if (!s.loops && to >= length && particles.empty()) state = State::Stopped;
}

// Emits the particles due in a part of a round that ended `late` seconds before the end of this step.
void ParticleSystem::Round(float from, float to, float late, float seconds) {
  const ParticleSettings& s = settings;
  for (const auto& burst : s.bursts)
    if (burst.time >= from && burst.time < to) {
      Luck luck{seed ^ (born * 0x85EBCA6Bu + 1)};
      Emit(burst.least + int(luck.Share() * float(burst.most - burst.least + 1)));
    }
  const float rate = (s.rate + s.perMetre * Magnitude(emitterVelocity)) * strength;
  owed += rate * std::max(0.f, to - from);
  while (owed >= 1) {
    owed -= 1;
    const float timeSinceBirth = late + owed / rate;
    Birth(timeSinceBirth, Clamp01(1 - timeSinceBirth / seconds));
  }
}

// ---- motion

void ParticleSystem::MoveOne(Particle& p, float seconds) {
  const ParticleSettings& s = settings;
  p.remainingLifetime -= seconds;
  p.velocity += down * (s.gravity * seconds);
  const float age = 1 - p.remainingLifetime / p.startLifetime, luck = p.Luck();
  if (forced)
    for (int i = 0; i < 3; ++i) p.velocity[i] += s.force[i].At(age, luck) * seconds;
  p.velocity *= 1 / (1 + s.drag * seconds);
  Vector3 step = p.velocity;
  if (moves)
    for (int i = 0; i < 3; ++i) step[i] += s.velocity[i].At(age, luck);
  if (s.swirl > 0) {
    const float phase = luck * 40 + age * 5;
    step += Vector3(std::sin(phase + p.position.y), std::sin(phase * 1.3f) * 0.5f, std::sin(phase * 0.8f + 2)) * s.swirl;
  }
  p.position += step * seconds;
  p.rotation += p.spin * seconds;
  if (s.spinBySpeed.high != 0 || s.spinBySpeed.low != 0)
    p.rotation += LerpUnclamped(s.spinBySpeed.low, s.spinBySpeed.high, luck) * Magnitude(p.velocity) * seconds;
  if (s.bounce >= 0 && !walls.empty()) Bounce(p);
}

void ParticleSystem::Bounce(Particle& p) {
  for (const Vector4& wall : walls) {
    const Vector3 normal(wall);
    const float under = Dot(normal, p.position) - wall.w, into = Dot(normal, p.velocity);
    if (under >= 0 || under < -1.5f || into >= 0) continue;
    p.position -= normal * under;
    p.velocity = (p.velocity - normal * into) * (0.4f + 0.6f * settings.bounce) - normal * (into * settings.bounce);
    p.spin *= 0.6f;
    ++hits;
  }
}

void ParticleSystem::KeepAround(Particle& p) {
  const Vector3& half = settings.around;
  if (p.remainingLifetime <= 0 && state == State::Playing) p.remainingLifetime += p.startLifetime;
  const Ref<Camera> eye = Camera::Main();
  const Vector3 middle = eye ? eye->object->Transform()->Position() : Vector3(now[3]);
  for (int i = 0; i < 3; ++i)
    if (half[i] > 0) p.position[i] -= std::floor((p.position[i] - middle[i] + half[i]) / (2 * half[i])) * 2 * half[i];
  if (half.y == 0 && !walls.empty())
    p.position.y = (walls[0].w - walls[0].x * p.position.x - walls[0].z * p.position.z) / walls[0].y;
}

void ParticleSystem::Move(float seconds) {
  const bool around = settings.around.x > 0;
  size_t count = 0;
  for (Particle& p : particles) {
    MoveOne(p, seconds);
    if (around) KeepAround(p);
    if (p.remainingLifetime > 0) particles[count++] = p;
  }
  particles.resize(count);
}

// ---- drawing

template <class K, class F> static auto Between(const std::vector<K>& keys, float at, F value) {
  size_t i = 0;
  while (i < keys.size() && keys[i].at < at) ++i;
  if (i == 0) return value(keys.front());
  if (i == keys.size()) return value(keys.back());
  return LerpUnclamped(value(keys[i - 1]), value(keys[i]), (at - keys[i - 1].at) / (keys[i].at - keys[i - 1].at));
}

void ParticleSystem::Bake() {
  auto value = [](const ParticleSettings::Key& key) { return key.value; };
  auto light = [](const ParticleSettings::Tint& t) {
    return LinearLight(Vector3(t.colour >> 16 & 255, t.colour >> 8 & 255, t.colour & 255) / 255.f);
  };
  for (int i = 0; i <= steps; ++i) {
    const float at = float(i) / steps;
    curves[size_t(i)] = {Vector4(Between(settings.tints, at, light) * settings.shine, Between(settings.alphas, at, value)),
        Between(settings.sizes, at, value), Between(settings.heats, at, value)};
  }
}

void ParticleSystem::Write(std::vector<ParticleVertex>& out, const Viewer& viewer) {
  if (!std::exchange(isBaked, true)) Bake();
  const ParticleSettings& s = settings;
  const Matrix4 space = SpaceToWorld();
  const glm::mat3 turn(space);
  const bool inWorld = s.space == ParticleSpace::World;
  const float scale = inWorld ? 1 : Magnitude(turn[1]);
  // Sort keys: the inverted bits of the distance, above the index, so that the farthest particle comes first.
  static std::vector<uint64_t> order;
  order.clear();
  for (size_t i = 0; i < particles.size(); ++i) {
    const Vector3 away = (inWorld ? particles[i].position : Vector3(space * Vector4(particles[i].position, 1))) - viewer.place;
    const float distanceSqr = Dot(away, away);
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
    const Step& step = curves[size_t(age * steps)];
    Vector4 colour = step.colour;
    if (p.colour != 0xFFFFFFFF)
      colour *= Vector4(
          LinearLight(Vector3(p.colour & 255, p.colour >> 8 & 255, p.colour >> 16 & 255) / 255.f), float(p.colour >> 24) / 255);
    Vector3 place = p.position, streak = (p.velocity - viewer.velocity) * s.stretch;
    if (!inWorld) {
      place = Vector3(space * Vector4(place, 1));
      streak = turn * p.velocity * s.stretch;
    }
    out[first + i] = {place, p.size * step.size * scale, streak, p.rotation * Deg2Rad, colour, age, p.Luck(), step.heat, 0};
  }
}

}  // namespace engine
