/*
 * Creates the particles of a scene in advance, then starts each effect at its time and dims or
 * moves its light. Add turns a place on the car into emitters, and each emitter gets its own
 * particle system and, if the effect shines, its own light. Update has to run after the cars have
 * moved, because an effect on the ground takes its position from the car's anchor at that moment.
 */
#include "app/demos/DrawingEffects.h"
#include <optional>
#include "app/demos/DrawingLight.h"
#include "content/effects/Effects.h"
#include "engine/core/Core.h"

using namespace engine;
using content::Car;
using Place = TimedEffect::Place;

// ---- the light of flames and sparks

struct DrawingEffectLight {
  // Has to equal the name in TimedEffect exactly: "explosionFlash" doesn't match "explosion", so
  // it gets no light.
  std::string_view effect;
  float height = 0;  // m above the effect
  float range;       // m
  Vector3 color;     // linear
  float intensity;
  std::optional<float> fadeTime;  // s; otherwise the light stays
  float flashTime = 0;            // s for which the light has its full intensity at first; then it falls to intensityAfterFlash
};
static constexpr float intensityAfterFlash = .375f;  // fraction of the full intensity
static const DrawingEffectLight effectLights[] = {
    {.effect = "explosion",
        .height = 2.5f,
        .range = 45,
        .color = {1.0f, .4f, .1f},
        .intensity = 16,
        .fadeTime = 1.2f,
        .flashTime = .12f},
    {.effect = "boost", .range = 5.5f, .color = {.25f, .6f, 1.5f}, .intensity = 1.8f},
    {.effect = "scrapeSparks", .range = 6, .color = {1.0f, .5f, .16f}, .intensity = 2.5f},
    {.effect = "crashSparks", .range = 12, .color = {1.0f, .6f, .25f}, .intensity = 6, .fadeTime = .3f},
};

// Fade and flash multiply. Example: an explosion at an age of .45 s has 16 * (1 - .45 / 1.2) *
// .375 = 3.75. Once the fade time is over, the intensity stays at 0 instead of becoming negative.
void DrawingEffects::UpdateLight(const Effect& effect, float age) {
  const DrawingEffectLight& settings = *effect.lightSettings;
  effect.light->intensity = settings.intensity;
  if (settings.fadeTime) effect.light->intensity *= std::max(0.f, 1 - age / *settings.fadeTime);
  if (settings.flashTime > 0 && age > settings.flashTime) effect.light->intensity *= intensityAfterFlash;
  const Vector3 above(0, settings.height, 0);
  // Set in world space, because the particles' own axes are turned towards the emitter's
  // direction, so their y axis needn't point up.
  effect.light->object->Transform()->SetPosition(effect.particles->object->Transform()->Position() + above);
}

// ---- places. Positions on the car are in m: x to its right, y up, z ahead. Particles fly backwards from a moving car.

std::vector<DrawingEffects::Emitter> DrawingEffects::EmittersOf(Place place, const Car& car) {
  switch (place) {
    case Place::RearWheels: return EmittersOfWheels(car, Car::RearLeft);
    case Place::AllWheels: return EmittersOfWheels(car, Car::FrontLeft);
    case Place::Exhausts: {
      std::vector<Emitter> emitters;
      // A car without such markers gets no emitters, and so no effect.
      for (const content::Marker& marker : car.markers)
        if (marker.name.starts_with("exhaust")) emitters.push_back({marker.position, {0, 0, -1}});
      return emitters;
    }
    case Place::Bonnet: return {{{0, car.height * .68f, car.length / 2 * .62f}, Vector3Up}};
    case Place::LeftSide: return {{{-car.width / 2, .5f, .2f}, {.35f, .25f, -1}}};
    case Place::Windows: return {{{0, car.height * .8f, .1f}, Vector3Up}};
    case Place::Ground: return {{Vector3Zero, Vector3Up}};  // Start sets the position
    case Place::Air: return {{Vector3Zero, -Vector3Up}};    // these particles follow the camera by themselves
  }
  return {};
}

std::vector<DrawingEffects::Emitter> DrawingEffects::EmittersOfWheels(const Car& car, size_t firstWheel) {
  std::vector<Emitter> emitters;
  // Relies on the order of the wheel indices: starting at RearLeft skips the front wheels, and
  // FurtherWheels itself is excluded.
  for (size_t i = firstWheel; i < Car::FurtherWheels; ++i) {
    const Vector3 center = car.wheels[i].center;
    emitters.push_back({{center.x, .08f, center.z - .25f}, {0, .27f, -1}});
  }
  return emitters;
}

// ---- particles

void DrawingEffects::Add(const TimedEffect& timedEffect, const DrawingCar& car) {
  for (const Emitter& emitter : EmittersOf(timedEffect.place, car.Model())) Add(timedEffect, car, emitter);
}

void DrawingEffects::Add(const TimedEffect& timedEffect, const DrawingCar& car, const Emitter& emitter) {
  const bool isOnCar = timedEffect.place != Place::Ground && timedEffect.place != Place::Air;
  const Ref<ParticleSystem> particles = content::MakeEffect(timedEffect.effect, isOnCar ? car.Body() : nullptr);
  // A rotation needs an up vector that isn't parallel to the direction, so vertical emitters use
  // the forward axis instead.
  const bool isVertical = std::abs(emitter.direction.y) > .95f;
  particles->object->Transform()->SetLocalPosition(emitter.position);
  particles->object->Transform()->SetLocalRotation(LookRotation(emitter.direction, isVertical ? Vector3Forward : Vector3Up));
  for (auto& layer : particles->object->All<ParticleSystem>(Scope::Descendants)) {
    layer->planes = {car.Anchor()->Transform()};  // particles bounce off the road
    layer->seedsItself = false;
    // Read before the new effect is stored, so the effects get 1, 11, 21 and so on. Layers of one
    // effect share a seed, and reordering a scene's effects changes their particles.
    layer->seed = uint32_t(effects.size() * 10 + 1);  // different for each effect, but the same in each run
  }

  // Keeps a pointer to the timed effect, which therefore has to outlive this object.
  Effect& effect = effects.emplace_back(Effect{.timedEffect = &timedEffect, .carAnchor = car.Anchor(), .particles = particles});
  const auto settings = std::ranges::find(effectLights, std::string_view(timedEffect.effect), &DrawingEffectLight::effect);
  if (settings == std::end(effectLights)) return;
  effect.lightSettings = settings;
  effect.light = AddLight(particles->object, Light::Kind::Lamp, settings->color, settings->range);
  effect.light->intensity = 0;  // until the effect starts
}

void DrawingEffects::Update(float time) {
  for (Effect& effect : effects) {
    const float age = time - effect.timedEffect->startTime;
    if (age < 0) continue;
    // Has to come before UpdateLight: Start may move the particles, and the light takes its
    // position from them.
    if (!effect.hasStarted) Start(effect);
    if (effect.light) UpdateLight(effect, age);
  }
}

void DrawingEffects::Start(Effect& effect) {
  effect.hasStarted = true;
  if (effect.timedEffect->place == Place::Ground) {
    constexpr Vector3 aboveRoad(0, .4f, 0);  // m
    // Set once, so the effect stays behind while the car moves on. In Explosion(), the wreck moves
    // 16 * .45 = 7.2 m away from it before the picture.
    effect.particles->object->Transform()->SetPosition(effect.carAnchor->Transform()->TransformPoint(aboveRoad));
  }
  effect.particles->Play();
}
