/*
 * Draws one picture into another through a material. Draw binds the destination and sets its
 * viewport, then leaves the rest to DrawWithMaterial; DrawCopy calls that directly and so draws
 * into whatever framebuffer and viewport are set.
 */
#include "engine/render/ImageEffect.h"
#include <epoxy/gl.h>
#include "engine/render/CameraDrawing.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/Shader.h"

namespace engine {

static Material& CopyMaterial() {
  static const Owned<Material> copy = Material::Create("Copy");
  return *copy;
}

// Draws the source with the material over the whole viewport of the bound framebuffer.
static void DrawWithMaterial(RenderTexture& source, Material& material) {
  static const PropertyId picture = "_MainTex";
  PropertyBlock block;
  block.SetTexture(picture, &source);
  ShaderProgram& program = material.GetShader()->ProgramFor(material, &block, /*kind=*/0);
  program.Use();
  program.SetValues(&block, &material);
  // The picture has to cover every pixel, whatever depths or culling earlier drawing left behind.
  // Neither state is restored afterwards.
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  CameraDrawing::DrawFullScreen();
}

// Declared in DisplayDrawing.h.
void DrawCopy(RenderTexture& source) { DrawWithMaterial(source, CopyMaterial()); }

void ImageEffect::Copy(RenderTexture& source, RenderTexture& destination) { Draw(source, destination, CopyMaterial()); }

void ImageEffect::Draw(RenderTexture& source, RenderTexture& destination, Material& material) {
  // Without a shader the source is passed on unchanged. Copy comes back here with its own
  // material, which therefore needs a shader.
  if (!material.GetShader()) return Copy(source, destination);
  glDisable(GL_BLEND);
  glBindFramebuffer(GL_FRAMEBUFFER, destination.Framebuffer());
  glViewport(0, 0, destination.Width(), destination.Height());
  DrawWithMaterial(source, material);
}

}  // namespace engine
