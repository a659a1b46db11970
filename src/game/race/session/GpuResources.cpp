#include "game/race/session/GpuResources.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"

using engine::MeshRenderer, engine::Ref, engine::SceneObject;

engine::Routine Experimental_UploadGpuResources() {
  std::set<engine::Shader*> shaders;
  for (const Ref<MeshRenderer>& drawn : SceneObject::AllInScenes<MeshRenderer>(true)) {
    if (drawn->mesh) engine::PutOnCard(*drawn->mesh);
    for (const Ref<engine::Material>& material : drawn->materials)
      if (material && material->GetShader()) shaders.insert(material->GetShader().Get());
  }
  co_await engine::NextFrame();
  for (engine::Shader* shader : shaders) shader->WarmUp();
}
