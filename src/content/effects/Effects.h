#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/particles/ParticleSystem.h"

class CameraImpulseAsset;

namespace content {

using namespace engine;

// The kinds of particle that together make one effect, such as "tyreSmoke". Throws for an unknown name.
const std::vector<ParticleSettings>& EffectNamed(std::string_view name);
std::vector<std::string> EffectNames();

// An object of that name with the effect on it, not playing yet; its other kinds are on children.
Ref<ParticleSystem> MakeEffect(std::string_view name, Ref<SceneObject> parent = nullptr);

Ref<CameraImpulseAsset> ImpulseOf(std::string_view cause);  // what it does to the camera: "explosion", "missile" …

Ref<ParticleSystem> AddSplashes(SceneObject& camera);  // of rain, round a race's camera; off until it rains
void AddCarLamps(SceneObject& car);                    // to the template of a race's car

// Sharper shadows while a scene plays in which cars are seen from near.
void AddNearShadows(SceneObject& scene, float distance = 60);  // m

}  // namespace content
