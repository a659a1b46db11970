#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>
#include "engine/core/Transform.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Frustum.h"
#include "engine/render/Renderer.h"

namespace engine {

struct Particle {
  Vector3 position;         // m, in the system's space
  Vector3 velocity;         // m/s
  float startLifetime;      // seconds
  float remainingLifetime;  // seconds
  float size;               // m
  float rotation;           // degrees
  float spin;               // rotation speed, degrees per second
  uint32_t color;           // red in the lowest byte
  uint32_t seed;
  float Random() const { return float(seed >> 8) / 16777216.f; }  // its random number from 0 to 1
};

// The data of a particle for the graphics card.
struct ParticleVertex {
  Vector3 position;
  float size;
  Vector3 streak;    // m, from its tail to its head
  float rotation;    // radians
  Vector4 color;     // linear, with alpha
  float age;         // 0 to 1
  float random;      // 0 to 1
  float heat;        // 1: burning; 0: only lit
  float unused = 0;  // fills up the last group of four numbers
};

// The particles of one kind from one emitter, which start along its z axis. The same seed and steps give the same particles.
// Lengths scale with the object. Below a canvas, particles are drawn on it, in units instead of metres.
class ParticleSystem : public Renderer {
 public:
  ParticleSystem();
  ~ParticleSystem() override;
  ParticleSettings settings;
  float strength = 1;  // factor on the rate
  uint32_t seed = 0;
  bool seedsItself = true;                     // uses a new seed at each start
  Ref<engine::Transform> customSpace;          // coordinate system of the particles if the space is ParticleSpace::Custom
  std::vector<Ref<engine::Transform>> planes;  // particles bounce off them; their up axis is the normal

  // Play, Stop, Pause and Clear also affect the systems of all descendants, unless the scope is Self.
  void Play(Scope scope = Scope::Descendants);  // resumes after Pause; restarts if it had ended; living particles stay
  void Stop(Scope scope = Scope::Descendants);  // stops emitting; living particles stay until they expire
  void Pause(Scope scope = Scope::Descendants);
  void Clear(Scope scope = Scope::Descendants);  // removes the living particles
  void Emit(int count);
  void EmitAt(Vector3 position, int count = 1);  // emits particles around a position in the system's space
  void SimulateFromStart(float seconds);         // restarts, simulates this many seconds at once, and pauses
  void Simulate(float seconds);                  // simulates this many seconds at once, and pauses

  bool IsPlaying() const { return state == State::Playing; }  // true until the duration is over and the last particle has expired
  bool IsPaused() const { return state == State::Paused; }
  bool IsAlive() const { return IsPlaying() || !particles.empty(); }  // also after Stop, until the last particle has expired
  int Count() const { return int(particles.size()); }
  float Time() const { return time; }                       // seconds since the end of the delay
  std::vector<Particle>& Particles() { return particles; }  // may be changed

  struct Viewer {
    Vector3 position{0};  // m, in the world
    Vector3 velocity{0};  // m/s
  };
  void AppendVertices(std::vector<ParticleVertex>& out, const Viewer& viewer);  // puffs and shards are sorted from far to near
  static void DrawNothing();  // an invisible particle, to warm up the current program
  // Called once per frame, before the cameras draw. views: what they see. Invisible systems take longer steps.
  static void UpdateAll(float seconds, std::span<const FrustumPlanes> views);

  Bounds LocalBounds() const override { return {}; }
  Bounds WorldBounds() const override { return bounds; }
  bool DrawsItself() const override { return !particles.empty() && !canvasOverlay; }
  void Paint(CameraDrawing& drawing) override;
  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  enum class State { Stopped, Playing, Paused };
  class CanvasOverlay;
  struct CurveSample {
    Vector4 color;
    float size;
    float heat;
  };
  static constexpr int curveSteps = 64;  // samples of the curves over life, minus 1
  struct LocalPlane {                    // one of `planes`, in the system's space
    Vector3 normal;
    float distance;  // m, from the origin along the normal
  };
  struct Birth;     // a particle to emit: when and where
  struct LoopPart;  // the part of one loop of the emission that lies in the current step

  // ---- steps
  void Begin();
  void WakeUp();
  float TakeElapsedSeconds();  // since the last call
  void TakeStep();
  void Update(float seconds);
  bool IsIdle() const { return state == State::Stopped && particles.empty(); }
  bool IsSeen(std::span<const FrustumPlanes> views) const;
  Matrix4 SpaceToWorld() const;
  Matrix4 EmitterPose() const;
  void TrackEmitter(float seconds);
  void TrackIdleEmitter();  // idle systems track their emitters only now and then, so this comes before emitting
  void UpdateLocalPlanes(const Matrix4& toSpace);
  void UpdateBounds(const Matrix4& spaceToWorld);

  // ---- motion
  void MoveParticles(float seconds);
  void MoveParticle(Particle& p, float seconds);
  void Bounce(Particle& p, float bounce);  // bounce: see ParticleSettings
  void WrapAroundViewer(Particle& p);

  // ---- emitting, in ParticleSpawning.cpp
  static uint32_t NextSeed();   // doesn't use the random numbers of the game
  void EmitDue(float seconds);  // emits the particles of the last `seconds`, and advances `time`
  void EmitLoop(const LoopPart& part);
  void Spawn(const Birth& birth);
  float InheritedShare() const;  // fraction of the emitter's velocity that new particles get

  // ---- drawing, in ParticleVertices.cpp and ParticlePainting.cpp
  void Bake();  // computes `curves`
  // The particles from far to near. Each number consists of a sort key and, in the lower 32 bits, the particle's index.
  const std::vector<uint64_t>& DrawingOrder(const Matrix4& space, Vector3 eye) const;
  void UpdateCanvasOverlay();

  // state
  State state = State::Stopped;
  std::vector<Particle> particles;
  bool isInUpdateList = false;
  bool mustUpdate = false;  // even while out of view, since the bounds are outdated
  float time = 0;           // see Time()
  double lastStepTime = 0;  // time of the last step, on the clock that all systems share
  uint32_t spawnCount = 0;
  float dueParticles = 0;  // fraction of the next particle to emit

  // the emitter
  bool hasPose = false;             // `currentPose` is set
  Matrix4 lastPose{1};              // the emitter's pose at the last step, in the system's space
  Matrix4 currentPose{1};           // the emitter's pose at this step, in the system's space
  Vector3 emitterVelocity{0};       // m/s; unaffected when the object is teleported
  Vector3 lastMeasuredVelocity{0};  // m/s in the last step, even if the object was teleported

  // surroundings, updated in each step
  Bounds bounds;                        // box around all particles, in world coordinates
  std::vector<LocalPlane> localPlanes;  // empty if the particles ignore `planes`
  Vector3 down{0, -1, 0};               // a metre downwards, or a unit below a canvas; in the system's space

  // the current step
  int hitCount = 0;                // particles that have hit a plane
  bool hasVelocityCurves = false;  // settings.velocity is set
  bool hasForceCurves = false;     // settings.force is set

  // drawing
  std::array<CurveSample, curveSteps + 1> curves;
  bool isBaked = false;     // `curves` is up to date
  float pixelsPerUnit = 1;  // scale of the canvas that shows the particles
  std::unique_ptr<CanvasOverlay> canvasOverlay;
};

// Interface of components on the system's object that are notified of each particle that hits a plane.
class ParticleListener {
 public:
  virtual void AtParticleHit(ParticleSystem& system) = 0;

 protected:
  ~ParticleListener() = default;
};

}  // namespace engine
