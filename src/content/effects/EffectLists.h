#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>
#include "engine/particles/ParticleSettings.h"

// The particles of all effects, in a list for each theme. Use EffectNamed (in Effects.h) to find one.
//
// Emitters point along their z axis: backwards on wheels, exhausts and scraped sides, upwards on the ground.
// bursts: time in s, least and greatest number of particles. sizes, alphas, heats and tints: values by age, as a share of a
// particle's life.
namespace content {

using engine::ParticleLook, engine::ParticleSettings, engine::ParticleShape, engine::ParticleSpace, engine::Vector3;

using ParticleTints = std::vector<ParticleSettings::Tint>;
using EffectList = std::map<std::string, std::vector<ParticleSettings>, std::less<>>;  // layers of particles by name

inline ParticleTints Embers() { return {{0, 0xFFD070}, {0.4f, 0xFF6A18}, {1, 0xC01808}}; }  // colours of glowing embers

EffectList EffectsOfCars();
EffectList EffectsOfFires();
EffectList EffectsOfPlaces();

}  // namespace content
