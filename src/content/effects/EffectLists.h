#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>
#include "engine/particles/ParticleSettings.h"

// The particles of all effects, in a list for each theme. Use EffectNamed (in Effects.h) to find one.
//
// ParticleSettings.h explains the fields of an effect. Some of them are lists of numbers:
//   .bursts = {{.5f, 14, 22}}     after half a second, 14 to 22 particles start at once
//   .sizes = {{0, .4f}, {1, 2}}   a particle begins with .4 of its size, and ends with twice its size
// alphas, heats and tints have the same form as sizes.
//
// Emitters point along their z axis: backwards on wheels, exhausts and scraped sides, upwards on the ground.
namespace content {

using engine::ParticleLook, engine::ParticleSettings, engine::ParticleShape, engine::ParticleSpace, engine::Vector3;

using ParticleTints = std::vector<ParticleSettings::Tint>;
using EffectList = std::map<std::string, std::vector<ParticleSettings>, std::less<>>;  // the layers of each effect, by its name

// Returns the colours of embers, from glowing to almost burnt out.
inline ParticleTints Embers() { return {{0, 0xFFD070}, {0.4f, 0xFF6A18}, {1, 0xC01808}}; }

EffectList EffectsOfCars();
EffectList EffectsOfFires();
EffectList EffectsOfPlaces();

}  // namespace content
