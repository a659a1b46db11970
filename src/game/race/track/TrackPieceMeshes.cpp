#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/KvTrackObjectCombiner.h"
#include "game/race/track/TrackPiece.h"

using engine::Scope, engine::Ref;

namespace KovraEngine {

// A shader that has a variant for wet roads, whose name ends in "_Wet".
struct WetShader {
  const char* name;
  bool reflectsSky;
};

static constexpr WetShader wetShaders[] = {
    {.name = "Kovra/VF_Shadows_Dual_Spec", .reflectsSky = true},
    {.name = "Kovra/VF_Shadows_ReflectionMap", .reflectsSky = false},
    {.name = "Kovra/VF_Shadows_Ground", .reflectsSky = true},
};

static void MakeWet(engine::Material& material, const ColorGradeScheme& scheme) {
  const auto wetShader =
      std::ranges::find_if(wetShaders, [&](const WetShader& candidate) { return material.GetShader()->name == candidate.name; });
  if (wetShader == std::end(wetShaders)) return;
  material.SetShader(engine::Shader::Find(std::string(wetShader->name) + "_Wet"));
  if (scheme.puddleTexture) material.SetTexture("_PatchTex", scheme.puddleTexture);
  if (scheme.texCube && wetShader->reflectsSky) material.SetTexture("_Cube", scheme.texCube);
}

// Makes the road shine if it rains. A "grade" is the race's colour scheme, which includes the weather.
void TrackPiece::RunMaterialSwapsForActiveGrade() {
  const Ref<ColorGradeScheme> scheme =
      ColorGradeManager::IsInstantiated() ? ColorGradeManager::Instance()->ActiveScheme() : nullptr;
  if (!GameEngine::Instance()->IsWet() || !scheme) return;
  for (const Ref<engine::Renderer>& renderer : wetSurfaceLookups) {
    if (!renderer) continue;
    for (size_t i = 0; i < renderer->materials.size(); ++i) {
      const Ref<engine::Material> material = renderer->OwnMaterial(i);
      if (material && material->GetShader()) MakeWet(*material, *scheme);
    }
  }
}

// ---- not called by the game yet

// forceWetWeather: also changes the race's weather.
void TrackPiece::RunMaterialSwapsForActiveGrade(bool forceWetWeather) {
  if (forceWetWeather) GameEngine::Instance()->SetCGEnvironment(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast);
  RunMaterialSwapsForActiveGrade();
}

// Returns true if neither the object nor any object above it within the piece can move or disappear.
static bool IsStatic(const engine::SceneObject& object, const engine::SceneObject& piece) {
  const auto isPassive = [](const auto& component) {
    return dynamic_cast<const engine::Transform*>(component.get()) || dynamic_cast<const engine::Renderer*>(component.get()) ||
        dynamic_cast<const engine::Collider*>(component.get());
  };
  for (const engine::SceneObject* current = &object; current != &piece; current = current->Parent().Get())
    if (!std::ranges::all_of(current->Components(), isPassive)) return false;
  return true;
}

void TrackPiece::BuildStaticBatch() {
  std::vector<Ref<engine::SceneObject>> staticObjects;
  for (const Ref<engine::MeshRenderer>& renderer : object->All<engine::MeshRenderer>(Scope::Descendants))
    if (IsStatic(*renderer->object, *object)) staticObjects.push_back(renderer->object);
  KvTrackObjectCombiner::CombineMembers(*object, staticObjects);
}

}  // namespace KovraEngine
