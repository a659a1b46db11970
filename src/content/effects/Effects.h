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

using namespace engine;

// Returns the layers of particles that form an effect, such as "tyreSmoke". Throws for an unknown name.
const std::vector<ParticleSettings>& EffectNamed(std::string_view name);
std::vector<std::string> EffectNames();

// Creates an object with an effect of that name, which isn't playing yet; further layers are on its children.
Ref<ParticleSystem> MakeEffect(std::string_view name, Ref<SceneObject> parent = nullptr);

Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause);  // the camera shake for "explosion", "missile" …

Ref<ParticleSystem> AddSplashes(SceneObject& camera);  // splashes of rain, round a race's camera; off until it rains
// Adds lamps to the template of a race's car.
void AddCarLamps(SceneObject& car);

// Adds sharper shadows, for a scene that shows cars from close by.
void AddNearShadows(SceneObject& scene, float distance = 60);  // m

// Returns the material of trails that glow.
Ref<Material> GlowingLine();

}  // namespace content
