#pragma once
#include <array>
#include <span>
#include "engine/core/Transform.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Frustum.h"
#include "engine/render/Renderer.h"

namespace engine {

struct Particle {
  Vector3 position, velocity;              // metres and m/s, in the system's space
  float startLifetime, remainingLifetime;  // seconds
  float size, rotation, spin;              // size in metres, rotation in degrees, spin in degrees per second
  uint32_t color, seed;
  float Random() const { return float(seed >> 8) / 16777216.f; }  // its random number from 0 to 1
};

// The data of a particle for the graphics card.
struct ParticleVertex {
  Vector3 position;
  float size;
  Vector3 streak;
  float rotation;                   // streak: metres behind the head; rotation: radians
  Vector4 color;                    // linear, with alpha
  float age, random, heat, unused;  // age and random: 0 to 1
};

// The particles of one kind from one emitter, which start along its z axis. The same seed and steps give the same particles.
// Lengths scale with the object. Below a canvas, particles are drawn on
// it, in units instead of metres.
class ParticleSystem : public Renderer {
 public:
  ParticleSystem();
  ~ParticleSystem() override;
  ParticleSettings settings;
  float strength = 1;  // factor on the rate
  uint32_t seed = 0;
  bool seedsItself = true;  // uses a new seed at each start
  Ref<engine::Transform> customSpace;
  std::vector<Ref<engine::Transform>> planes;  // particles bounce off them; their up axis is the normal

  // These four also affect the systems of all descendants, unless the scope is Self.
  void Play(Scope scope = Scope::Descendants);  // resumes after Pause; restarts if it had ended; living particles stay
  void Stop(Scope scope = Scope::Descendants);  // stops emitting; living particles stay until they expire
  void Pause(Scope scope = Scope::Descendants);
  void Clear(Scope scope = Scope::Descendants);  // removes the living particles
  void Emit(int count);
  void EmitAt(Vector3 position, int count = 1);  // in the system's space; the shape is added to it
  void SimulateFromStart(float seconds);         // restarts, skips this time, and pauses
  void Simulate(float seconds);                  // skips this time, and pauses

  bool IsPlaying() const { return state == State::Playing; }  // until its duration is over and the last particle has expired
  bool IsPaused() const { return state == State::Paused; }
  bool IsAlive() const { return IsPlaying() || !particles.empty(); }
  int Count() const { return int(particles.size()); }
  float Time() const { return time; }                       // seconds since the end of the delay
  std::vector<Particle>& Particles() { return particles; }  // may be changed

  struct Viewer {
    Vector3 position{0}, velocity{0};
  };
  void Write(std::vector<ParticleVertex>& out, const Viewer& viewer);  // puffs and shards are sorted from far to near
  // Called once per frame, before the cameras that these views belong to. Invisible systems take longer steps.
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
    float size, heat;
  };
  static constexpr int curveSteps = 64;  // samples of the curves over life, minus 1

  void Begin();
  void Bake();
  void FindCanvas();
  float BeginStep();  // returns the seconds since the last step
  void TakeStep();
  void WakeUp();
  bool IsIdle() const { return state == State::Stopped && particles.empty(); }
  bool IsSeen(std::span<const FrustumPlanes> views) const;
  void TrackEmitter(float seconds);
  void Update(float seconds);
  void MoveParticles(float seconds);
  void EmitDue(float seconds);
  void EmitLoop(float from, float to, float secondsAgo, float seconds);
  void Spawn(float age, float progress, const Vector3* position = nullptr);
  void MoveParticle(Particle& p, float seconds);
  void Bounce(Particle& p);
  void WrapAroundViewer(Particle& p);
  Matrix4 SpaceToWorld() const;

  std::array<CurveSample, curveSteps + 1> curves;
  std::vector<Particle> particles;
  std::vector<Vector4> walls;  // `planes` in the system's space: normal and distance
  Bounds bounds;
  Matrix4 lastPose{1}, currentPose{1};  // the emitter's pose in the system's space, at the last step and at this one
  // m/s; emitterVelocity: without jumps, lastMeasuredVelocity: including them; down: a metre downwards in the system's space
  Vector3 emitterVelocity{0}, lastMeasuredVelocity{0}, down{0, -1, 0};
  State state = State::Stopped;
  uint32_t spawnCount = 0;
  int hitCount = 0;                  // particles that have hit a plane in this step
  float time = 0, dueParticles = 0;  // time: see Time(); dueParticles: fraction of the next particle to emit
  float pixelsPerUnit = 1;           // of the canvas
  double lastStepTime = 0;           // `sharedTime` of the last step
  bool isUpdated = false;            // in the list of updated systems
  bool hasNewParticles = false;      // since the last step: the bounds are outdated
  std::unique_ptr<CanvasOverlay> canvasOverlay;
  bool hasPose = false, hasVelocityCurves = false, hasForceCurves = false;  // hasPose: `currentPose` is set
  bool isBaked = false;                                                     // `curves` is up to date
};

// Interface of components on the system's object that are notified of each particle that hits a plane.
class ParticleListener {
 public:
  virtual void AtParticleHit(ParticleSystem& system) = 0;

 protected:
  ~ParticleListener() = default;
};

}  // namespace engine
