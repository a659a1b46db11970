#include <epoxy/gl.h>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Shader.h"

namespace engine {

void ParticleSystem::Paint(CameraDrawing& drawing) {
  static std::vector<ParticleVertex> vertices;
  static CardName array, buffer;
  static Owned<Material> usual = Material::Create("Particles");
  vertices.clear();
  Write(vertices, {drawing.Values().eye, drawing.EyeVelocity()});
  ShaderProgram& program = drawing.Use(SharedMaterial() ? *SharedMaterial() : *usual, *this, int(settings.look));
  program.Set("soft", settings.soft);

  const bool fresh = !array;
  if (fresh) array = CardName(CardName::Vertices), buffer = CardName(CardName::Buffer);
  glBindVertexArray(array);
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(ParticleVertex)), vertices.data(), GL_STREAM_DRAW);
  for (unsigned i = 0; fresh && i < 4; ++i) {
    glEnableVertexAttribArray(i);
    glVertexAttribPointer(i, 4, GL_FLOAT, GL_FALSE, sizeof(ParticleVertex), reinterpret_cast<void*>(size_t(i) * 16));
    glVertexAttribDivisor(i, 1);
  }
  glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, GLsizei(vertices.size()));
  CameraDrawing::CountDraw(int(vertices.size()) * 2, int(vertices.size()));
}

}  // namespace engine
