#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>
#include "engine/core/Transform.h"
#include "engine/particles/EmitterMotion.h"
#include "engine/particles/LifeCurves.h"
#include "engine/particles/Particle.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Frustum.h"
#include "engine/render/Renderer.h"

namespace engine {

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
  std::vector<Ref<engine::Transform>> planes;  // particles with `settings.bounce` bounce off them; their up axis is the normal

  // ---- control, also of the systems of all descendants, unless the scope is Self
  void Play(Scope scope = Scope::Descendants);  // resumes after Pause; restarts if it had ended; living particles stay
  void Stop(Scope scope = Scope::Descendants);  // stops emitting; living particles stay until they expire
  void Pause(Scope scope = Scope::Descendants);
  void Clear(Scope scope = Scope::Descendants);  // removes the living particles

  // ---- control of this system only
  void Emit(int count);
  void EmitAt(Vector3 position, int count = 1);  // emits particles around a position in the system's space
  void SimulateFromStart(float seconds);         // restarts, simulates this many seconds at once, and pauses
  void Simulate(float seconds);                  // simulates this many seconds at once, and pauses

  // ---- state
  bool IsPlaying() const { return state == State::Playing; }  // true until the duration is over and the last particle has expired
  bool IsPaused() const { return state == State::Paused; }
  bool IsAlive() const { return IsPlaying() || !particles.empty(); }  // also after Stop, until the last particle has expired
  float Time() const { return time; }                                 // seconds since the end of the delay
  int Count() const { return int(particles.size()); }
  std::vector<Particle>& Particles() { return particles; }  // may be changed

  // ---- for drawing
  struct Viewer {
    Vector3 position{0};  // m, in the world
    Vector3 velocity{0};  // m/s
  };
  void AppendVertices(std::vector<ParticleVertex>& out, const Viewer& viewer);  // puffs and shards are sorted from far to near
  static void DrawNothing();  // an invisible particle, to warm up the current program
  // Called once per frame, before the cameras draw. views: what they see. Invisible systems take longer steps.
  static void UpdateAll(float seconds, std::span<const FrustumPlanes> views);

  // ---- called by the engine
  Bounds LocalBounds() const override { return {}; }
  Bounds WorldBounds() const override { return bounds; }
  bool DrawsItself() const override { return !particles.empty() && !canvasOverlay; }
  void Paint(CameraDrawing& drawing) override;
  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  // ---- start and end
  enum class State { Stopped, Playing, Paused };
  void Begin();
  void BeginOrResume();
  void WakeUp();  // starts the simulation, which runs until the system is idle
  bool IsIdle() const { return state == State::Stopped && particles.empty(); }

  State state = State::Stopped;
  std::vector<Particle> particles;
  float time = 0;  // see Time()
  bool isInUpdateList = false;

  // ---- steps
  static void TrackIdleEmitters();
  void TakeStepIfDue(std::span<const FrustumPlanes> views);
  void TakeStep();
  void Update(float seconds);
  float TakeElapsedSeconds();  // returns the time since its last call
  bool IsSeen(std::span<const FrustumPlanes> views) const;
  void UpdateBounds(const Matrix4& spaceToWorld);
  void NotifyListeners();

  double lastStepTime = 0;  // s, on the clock that all systems share
  bool mustUpdate = false;  // simulates the system in this frame even if it is invisible, since its bounds are outdated
  Bounds bounds;            // box around all particles, in world coordinates
  int hitCount = 0;         // particles that have hit a plane since the listeners were notified

  // ---- the emitter
  Matrix4 SpaceToWorld() const;
  Matrix4 EmitterPose() const;
  void TrackEmitter(float seconds) { emitter.Track(EmitterPose(), seconds); }
  void TrackEmitterIfIdle();  // idle systems track their emitters only now and then, so this comes before emitting

  EmitterMotion emitter;

  // ---- emission, in ParticleSpawning.cpp
  struct LoopPart;              // the part of one loop of the emission that lies in the current step
  static uint32_t NextSeed();   // doesn't use the random numbers of the game
  void EmitDue(float seconds);  // emits the particles of the last `seconds`, and advances `time`
  void EmitAroundViewer();
  void EmitLoop(const LoopPart& part);
  void Spawn(Vector3 origin, float age);
  float InheritedShare() const;

  uint32_t spawnCount = 0;  // particles since the start; each gets a random seed from its number
  float dueParticles = 0;   // fraction of the next particle to emit

  // ---- motion, in ParticleMotion.cpp
  struct LocalPlane {  // one of `planes`, in the system's space
    Vector3 normal;
    float distance;  // m, from the origin along the normal
  };
  void PrepareMotion(const Matrix4& worldToSpace);  // updates the members below
  void MoveParticles(float seconds);
  void MoveParticle(Particle& p, float seconds);
  void Bounce(Particle& p, float bounce);  // bounce: see ParticleSettings
  void KeepAroundViewer(Particle& p) const;

  std::vector<LocalPlane> localPlanes;
  Vector3 down{0, -1, 0};          // a metre downwards, or a unit below a canvas; in the system's space
  bool hasVelocityCurves = false;  // settings.velocity is set
  bool hasForceCurves = false;     // settings.force is set

  // ---- drawing, in ParticleVertices.cpp and ParticlePainting.cpp
  class CanvasOverlay;
  void AdaptToCanvas();

  std::optional<LifeCurves> curves;              // computed when the particles are first drawn after a start
  float pixelsPerUnit = 1;                       // scale of the canvas that shows the particles
  std::unique_ptr<CanvasOverlay> canvasOverlay;  // draws the particles if the system is below a canvas; otherwise null
};

// Interface of components on the system's object that are notified of each particle that hits a plane.
class ParticleListener {
 public:
  virtual void AtParticleHit(ParticleSystem& system) = 0;

 protected:
  ~ParticleListener() = default;
};

}  // namespace engine
