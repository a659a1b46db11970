// How CameraDrawing warms up a new program: see CameraDrawing::warmupDraw.
#include <epoxy/gl.h>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Lines.h"
#include "engine/render/Shapes.h"

namespace engine {

bool CameraDrawing::IsWarmupDue(Pass pass) {
  const Shader* shader = warmupDraw.shader.Get();
  if (!shader) return false;
  if (shader->IsForSky()) return pass == Pass::Sky;
  if (shader->IsForScreen()) return pass == Pass::Screen;
  return pass == (shader->GetBlend() == Shader::Blend::None ? Pass::Solid : Pass::Blended);
}

// Draws particles, a ribbon or a mesh, since the vertices must have the format that the program expects.
void CameraDrawing::DrawWarmup() {
  MakeCurrent(*warmupDraw.program);
  program->SetValues(nullptr, nullptr);
  if (warmupDraw.shader->IsForParticles()) ParticleSystem::DrawNothing();
  else if (warmupDraw.shader->IsForRibbons()) LineRenderer::DrawNothing();
  else DrawInvisible(*program);
}

void CameraDrawing::DrawInvisible(ShaderProgram& used) {
  used.Set("model", Matrix4(0));  // shrinks the mesh to a point
  glBindVertexArray(Upload(*SquareMesh()).vertexArray);
  glDrawElements(GL_TRIANGLES, 3, GL_UNSIGNED_INT, nullptr);
}

}  // namespace engine
