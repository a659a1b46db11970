#include "content/effects/Effects.h"
#include "content/effects/EffectLists.h"
#include "engine/core/Static.h"
#include "engine/render/Material.h"
#include "game/race/effects/GlobalShadowModifier.h"

namespace content {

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
  Ref<SceneObject> object = SceneObject::Create(std::string(name), parent);
  Ref<ParticleSystem> first;
  for (const ParticleSettings& settings : EffectNamed(name)) {
    const Ref<SceneObject> layer = first ? SceneObject::Create("layer", object) : object;
    const Ref<ParticleSystem> system = layer->Add<ParticleSystem>();
    system->settings = settings;
    if (!first) first = system;
  }
  return first;
}

void AddNearShadows(SceneObject& scene, float distance) {
  const Ref<KovraEngine::GlobalShadowModifier> shadows = scene.Add<KovraEngine::GlobalShadowModifier>();
  shadows->m_Distance = distance;
  shadows->m_NearPlaneOffset = 150;  // m; so that hills and towers further away still cast their shadows on the scene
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
