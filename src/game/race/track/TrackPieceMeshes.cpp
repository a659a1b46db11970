#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/KvTrackObjectCombiner.h"
#include "game/race/track/TrackPiece.h"

using engine::Scope, engine::Ref;

namespace KovraEngine {

// A shader for dry roads. The name of its variant for wet roads ends in "_Wet".
struct RoadShader {
  std::string_view name;
  bool reflectsSky;  // when wet
};

static constexpr RoadShader roadShaders[] = {
    {.name = "Kovra/VF_Shadows_Dual_Spec", .reflectsSky = true},
    {.name = "Kovra/VF_Shadows_ReflectionMap", .reflectsSky = false},
    {.name = "Kovra/VF_Shadows_Ground", .reflectsSky = true},
};

static void MakeWet(engine::Material& material, const ColorGradeScheme& scheme) {
  const std::string dryName = material.GetShader()->name;
  const auto shader = std::ranges::find(roadShaders, dryName, &RoadShader::name);
  if (shader == std::end(roadShaders)) return;
  material.SetShader(engine::Shader::Find(dryName + "_Wet"));
  if (scheme.puddleTexture) material.SetTexture("_PatchTex", scheme.puddleTexture);
  if (scheme.texCube && shader->reflectsSky) material.SetTexture("_Cube", scheme.texCube);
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

void TrackPiece::RunMaterialSwapsForActiveGrade(bool forceWetWeather) {
  if (forceWetWeather) GameEngine::Instance()->SetCGEnvironment(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast);
  RunMaterialSwapsForActiveGrade();
}

template <class T> static bool IsA(const engine::Component& component) { return dynamic_cast<const T*>(&component); }

// Returns true if neither the object nor any object above it within the piece can move or disappear.
static bool IsStatic(const engine::SceneObject& object, const engine::SceneObject& piece) {
  const auto isPassive = [](const engine::Owned<engine::Component>& component) {
    return IsA<engine::Transform>(*component) || IsA<engine::Renderer>(*component) || IsA<engine::Collider>(*component);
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
