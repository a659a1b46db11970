#pragma once
#include <vector>
#include "app/demos/DrawingCar.h"
#include "app/demos/DrawingScenes.h"
#include "engine/particles/ParticleSystem.h"

struct DrawingEffectLight;
namespace engine {
class Light;
}

// The effects of a RaceScene, and the light of flames and sparks on their surroundings.
class DrawingEffects {
 public:
  void Add(const TimedEffect& timedEffect, const DrawingCar& car);
  void Update(float time);  // starts effects and changes their light. time: s since the start of the scene

 private:
  // Position and direction of particles: in the car's space or, for effects that aren't on the car, in the world.
  struct Emitter {
    engine::Vector3 position;
    engine::Vector3 direction;
  };
  struct Effect {
    const TimedEffect* timedEffect;
    engine::Ref<engine::SceneObject> carAnchor;
    engine::Ref<engine::ParticleSystem> particles;
    bool hasStarted = false;

    // ---- both are null if the effect doesn't shine
    const DrawingEffectLight* lightSettings = nullptr;
    engine::Ref<engine::Light> light;
  };
  static std::vector<Emitter> EmittersOf(TimedEffect::Place place, const content::Car& car);
  static std::vector<Emitter> EmittersOfWheels(const content::Car& car, size_t firstWheel);
  void Add(const TimedEffect& timedEffect, const DrawingCar& car, const Emitter& emitter);
  static void Start(Effect& effect);
  static void UpdateLight(const Effect& effect, float age);  // age: s since the effect's start

  std::vector<Effect> effects;
};
