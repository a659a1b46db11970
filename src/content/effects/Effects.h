#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/particles/ParticleSystem.h"

class CameraImpulseAsset;
namespace engine {
class Material;
}

namespace content {

using namespace engine;  // the files that include this header build templates from the engine's objects

// ---- particles

// Returns the layers of particles that form an effect, such as "tyreSmoke". Throws for an unknown name.
const std::vector<ParticleSettings>& EffectNamed(std::string_view name);
std::vector<std::string> EffectNames();

// Creates an object with the named effect, which isn't playing yet. Returns its first layer; the others are on child objects.
Ref<ParticleSystem> MakeEffect(std::string_view name, Ref<SceneObject> parent = nullptr);

// Adds the splashes of raindrops on the road around a race's camera. They are off until it rains.
Ref<ParticleSystem> AddSplashes(SceneObject& camera);

// ---- the camera

// Returns the camera shake for one of the causes in Impulses.cpp, such as "explosion". Throws for an unknown cause.
Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause);

// ---- light

// Adds to a car's template the light of its head lamps on the road, and the reflection of its tail lamps in wet asphalt.
void AddCarLamps(SceneObject& car);

// Makes shadows sharper while this scene is active, for films that show cars from close by. distance: m from the camera up to which
// objects cast shadows
void AddNearShadows(SceneObject& scene, float distance = 60);

// Returns the material of glowing trails, which they all share.
Ref<Material> GlowingLineMaterial();

}  // namespace content
