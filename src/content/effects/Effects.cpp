#include "content/effects/Effects.h"
#include "content/effects/EffectLists.h"
#include "engine/core/Static.h"
#include "engine/render/Material.h"
#include "game/race/effects/GlobalShadowModifier.h"

namespace content {

// ---- particles

static const EffectList& AllEffects() {
  static const EffectList effects = [] {
    EffectList all = EffectsOfCars();
    all.merge(EffectsOfFires());
    all.merge(EffectsOfPlaces());
    return all;
  }();
  return effects;
}

const std::vector<ParticleSettings>& EffectNamed(std::string_view name) {
  auto found = AllEffects().find(name);
  if (found == AllEffects().end()) throw std::out_of_range("unknown effect: " + std::string(name));
  return found->second;
}

std::vector<std::string> EffectNames() {
  std::vector<std::string> names;
  for (const auto& [name, layers] : AllEffects()) names.push_back(name);
  return names;
}

Ref<ParticleSystem> MakeEffect(std::string_view name, Ref<SceneObject> parent) {
  const std::vector<ParticleSettings>& layers = EffectNamed(name);
  const Ref<ParticleSystem> effect = SceneObject::Create(std::string(name), parent)->Add<ParticleSystem>();
  effect->settings = layers.front();
  for (size_t i = 1; i < layers.size(); ++i)
    SceneObject::Create("layer", effect->object)->Add<ParticleSystem>()->settings = layers[i];
  return effect;
}

// ---- light

void AddNearShadows(SceneObject& scene, float distance) {
  const Ref<KovraEngine::GlobalShadowModifier> shadows = scene.Add<KovraEngine::GlobalShadowModifier>();
  shadows->m_Distance = distance;
  shadows->m_NearPlaneOffset = 150;  // m; includes the shadows that distant hills and towers cast on the scene
}

Ref<Material> GlowingLineMaterial() {
  static Static<Owned<Material>> line;
  if (!line) {
    line = Material::Create("Line");
    line->EnableKeyword("SHINES");
  }
  return line.get();
}

}  // namespace content
