#pragma once
#include <array>
#include <span>
#include "engine/core/Transform.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Frustum.h"
#include "engine/render/Renderer.h"

namespace engine {

struct Particle {
  Vector3 position, velocity;              // in the system's space, m/s
  float startLifetime, remainingLifetime;  // seconds
  float size, rotation, spin;              // metres; degrees, and a second
  uint32_t colour, seed;
  float Luck() const { return float(seed >> 8) / 16777216.f; }  // its own number from 0 to 1
};

// What the graphics card gets for each particle.
struct ParticleVertex {
  Vector3 place;
  float size;
  Vector3 streak;
  float turn;                     // metres behind the head; radians
  Vector4 colour;                 // linear, with alpha
  float age, luck, heat, unused;  // the first two from 0 to 1
};

// The particles of one kind from one emitter, born along its z axis as it moves. Same seed and same steps, same particles.
// Lengths scale with the object. "With children" means every system below it too. Below a canvas, particles are painted on
// it, with its units for metres.
class ParticleSystem : public Renderer {
 public:
  ParticleSystem();
  ~ParticleSystem() override;
  ParticleSettings settings;
  float strength = 1;  // factor on the rate
  uint32_t seed = 0;
  bool seedsItself = true;  // anew at each start
  Ref<engine::Transform> customSpace;
  std::vector<Ref<engine::Transform>> planes;  // to bounce off: their up axis is the normal

  void Play(bool withChildren = true);  // goes on after Pause; begins at 0 when it was spent; living particles stay
  void Stop(bool withChildren = true);  // no more births; living particles finish
  void Pause(bool withChildren = true);
  void Clear(bool withChildren = true);  // takes the living ones away
  void Emit(int count);
  void EmitAt(Vector3 place, int count = 1);                                    // in its space; the shape is added
  void Simulate(float seconds, bool withChildren = true, bool restart = true);  // and stays paused

  bool IsPlaying() const { return state == State::Playing; }  // until its duration is over and no particle lives
  bool IsPaused() const { return state == State::Paused; }
  bool IsAlive() const { return IsPlaying() || !particles.empty(); }
  int Count() const { return int(particles.size()); }
  float Time() const { return clock; }                      // seconds since the end of the delay
  std::vector<Particle>& Particles() { return particles; }  // may be changed

  struct Viewer {
    Vector3 place{0}, velocity{0};
  };
  void Write(std::vector<ParticleVertex>& out, const Viewer& viewer);  // far ones first
  // Once a frame, before the cameras, whose views these are. What nobody sees takes longer steps.
  static void UpdateAll(float seconds, std::span<const FrustumPlanes> views);

  Bounds LocalBounds() const override { return {}; }
  Bounds WorldBounds() const override { return bounds; }
  bool IsPainted() const override { return !particles.empty() && !onCanvas; }
  void Paint(CameraDrawing& drawing) override;
  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  enum class State { Stopped, Playing, Paused };
  class OnCanvas;
  struct Step {
    Vector4 colour;
    float size, heat;
  };
  static constexpr int steps = 64;  // of the curves

  template <class F> void Each(bool withChildren, F call);
  void Begin();
  void Bake();
  void FindCanvas();
  float SinceLastStep();  // seconds; this is one
  void TakeStep();
  void WakeUp();
  bool IsIdle() const { return state == State::Stopped && particles.empty(); }
  bool IsSeen(std::span<const FrustumPlanes> views) const;
  void Place(float seconds);
  void Update(float seconds);
  void Move(float seconds);
  void Emission(float seconds);
  void Round(float from, float to, float late, float seconds);
  void Birth(float late, float share, const Vector3* at = nullptr);
  void MoveOne(Particle& p, float seconds);
  void Bounce(Particle& p);
  void KeepAround(Particle& p);
  Matrix4 SpaceToWorld() const;

  std::array<Step, steps + 1> curves;
  std::vector<Particle> particles;
  std::vector<Vector4> walls;  // the planes in its space: normal and distance
  Bounds bounds;
  Matrix4 before{1}, now{1};                                // the emitter's pose in its space, at the last step and at this one
  Vector3 emitterVelocity{0}, lastPace{0}, down{0, -1, 0};  // m/s; the second as it was measured, leaps and all
  State state = State::Stopped;
  uint32_t born = 0;
  int hits = 0;
  float clock = 0, owed = 0;
  float unit = 1;        // of a canvas, pixels
  double steppedAt = 0;  // seconds of the time that all systems share
  bool isBusy = false;   // it takes steps
  bool isFresh = false;  // something was born since: its bounds don't hold
  std::unique_ptr<OnCanvas> onCanvas;
  bool placed = false, moves = false, forced = false;
  bool isBaked = false;  // the curves hold
};

// On the system's object: told of each particle that hit a plane.
class ParticleListener {
 public:
  virtual void AtParticleHit(ParticleSystem& system) = 0;

 protected:
  ~ParticleListener() = default;
};

}  // namespace engine
