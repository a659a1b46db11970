/*
 * Uploads the mesh of each renderer at once and gathers the shaders of its materials, which are
 * compiled one frame later.
 */
#include "game/race/session/GpuResources.h"
#include <set>
#include "engine/render/DrawnMesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"

using engine::MeshRenderer, engine::Ref, engine::SceneObject;

engine::Routine Experimental_UploadGpuResources() {
  // A set, because materials can share a shader: each shader is then compiled once.
  std::set<engine::Shader*> shaders;
  for (const Ref<MeshRenderer>& renderer : SceneObject::AllInScenes<MeshRenderer>(engine::Inactive::Include)) {
    if (renderer->mesh) engine::UploadNow(*renderer->mesh);
    for (const Ref<engine::Material>& material : renderer->materials)
      if (material && material->GetShader()) shaders.insert(material->GetShader().Get());
  }
  co_await engine::NextFrame();
  for (engine::Shader* shader : shaders) shader->CompileAllKinds();
}
