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

using namespace engine;  // makers of templates, for which this header is, consist of the engine's objects

// ---- particles

// Returns the layers of particles that form an effect, such as "tyreSmoke". Throws for an unknown name.
const std::vector<ParticleSettings>& EffectNamed(std::string_view name);
std::vector<std::string> EffectNames();

// Creates an object with an effect of that name, which isn't playing yet; further layers are on its children.
Ref<ParticleSystem> MakeEffect(std::string_view name, Ref<SceneObject> parent = nullptr);

Ref<ParticleSystem> AddSplashes(SceneObject& camera);  // splashes of rain, round a race's camera; off until it rains

// ---- the camera

// Returns the camera shake for one of the causes in Impulses.cpp, such as "explosion". Throws for an unknown one.
Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause);

// ---- light

// Adds the light of the lamps on the road to the template of a race's car, and their reflection in wet asphalt.
void AddCarLamps(SceneObject& car);

// Adds sharper shadows, for a scene that shows cars from close by.
void AddNearShadows(SceneObject& scene, float distance = 60);  // m

// Returns the material of trails that glow.
Ref<Material> GlowingLineMaterial();

}  // namespace content
