#include "engine/interface/Painter.h"
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/interface/RectTransform.h"
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Display.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/ShaderWarmup.h"
#include "engine/window/Screen.h"

namespace engine {

Painter& Painter::Get() {
  static Painter* painter = nullptr;
  const bool isLost = painter && !painter->atlas.TextureName();  // the atlas was lost with its OpenGL context
  if (!painter || isLost) {
    delete painter;
    painter = nullptr;  // stays null if the constructor throws
    painter = new Painter;
  }
  return *painter;
}

// Allocates the atlas for menus while the splash screen covers them: later, players would notice the pause.
static const EveryFrame reserveAtlasEarly([] {
  constexpr int splashFrame = 20;  // frame by which the splash screen is visible
  if (Clock::frame == splashFrame && Display::CurrentKind() == Display::Kind::Window) Painter::Get().Atlas().Reserve();
});

// For gradients, stores where each vertex is within the whole element, from 0 to 1.
void Painter::End(Box element, const DrawContext& context) {
  const Vector2 size = glm::max(element.Size(), Vector2(1e-3f));
  for (ElementVertex& vertex : mesh->vertices)
    vertex.relativePosition = (context.toPixels.InverseOf(vertex.position) - element.min) / size;
}

// ---- painting

static Ref<Shader> DefaultInterfaceShader() {
  static const Ref<Shader> shader = Shader::Find("Interface");
  return shader;
}

void Painter::Draw(Painting& painting, int width, int height) {
  if (painting.batches.empty()) return;
  painting.Upload();
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  for (const Painting::Batch& batch : painting.batches)
    if (batch.begin != batch.end) DrawBatch(batch, Vector2(width, height));
  glActiveTexture(GL_TEXTURE0);
}

// Sends the mask's transformation: what the axes become (maskTurn), and its origin (maskStart). atlasScale: factor from the atlas's
// texture coordinates to those of its texture
static void SetMask(ShaderProgram& program, const SoftMask& mask, Vector2 atlasScale) {
  program.Set("maskTurn", Vector4(mask.toTexture.x * atlasScale, mask.toTexture.y * atlasScale));
  program.Set("maskStart", Vector4(mask.toTexture.origin * atlasScale, 0, 0));
  program.Set("maskArea", Vector4(mask.area.min * atlasScale, mask.area.max * atlasScale));
}

void Painter::DrawBatch(const Painting::Batch& batch, Vector2 screen) {
  static const std::vector<std::string> noKeywords, plainKeywords{"PLAIN"};
  const Material* material = batch.drawState.material.Get();
  Ref<Shader> shader = material ? material->GetShader() : nullptr;
  if (!shader) shader = DefaultInterfaceShader();
  const std::vector<std::string>& defaultKeywords = batch.canUsePlainShader ? plainKeywords : noKeywords;
  auto& program = shader->ProgramFor(material ? material->Keywords() : defaultKeywords);
  program.Use();
  program.SetValues(/*block=*/nullptr, material);

  const Vector2 atlasScale = atlas.TextureScale();  // texture coordinates are for the atlas's maximum height
  const Ref<Texture>& texture = batch.drawState.texture;
  const bool usesAtlas = !texture;
  const bool isPremultiplied = usesAtlas || texture.As<RenderTexture>();  // its colours are multiplied by alpha
  const float verticalScale = usesAtlas ? atlasScale.y : 1;               // factor on the vertical texture coordinates
  program.Set("screen", Vector4(screen, isPremultiplied ? 1 : 0, verticalScale));
  SetMask(program, batch.drawState.softMask, atlasScale);

  BindTexture(TextureUnit::Picture, usesAtlas ? atlas.TextureName() : texture->Upload());
  BindTexture(TextureUnit::Halo, atlas.TextureName());  // interface shaders read the mask, which is in the atlas, from this unit

  const size_t offset = batch.begin * sizeof(uint32_t);
  glDrawElements(GL_TRIANGLES, int(batch.end - batch.begin), GL_UNSIGNED_INT, reinterpret_cast<void*>(offset));
}

// Draws an invisible triangle to compile a shader in advance. Like elements in the game, it has no material if the shader is the
// default one.
static void DrawInvisibleElement(Ref<Shader> shader, const std::set<std::string>& keywords) {
  static const Owned<RenderTexture> target = RenderTexture::Create(100, 60);
  ElementMesh mesh;
  mesh.Clear();
  mesh.vertices.resize(3);
  mesh.indices = {0, 1, 2};
  mesh.canUsePlainShader = keywords.contains("PLAIN");
  mesh.bounds.max = Vector2(1);  // not empty, since meshes without an area are skipped
  const Owned<Material> material = Material::Create(shader);
  material->SetKeywords({keywords.begin(), keywords.end()});
  Painting painting;
  const bool isDefault = shader == DefaultInterfaceShader();
  painting.Add(mesh, {.texture = nullptr, .material = isDefault ? nullptr : Ref<Material>(material.get()), .softMask = {}});
  Shader::SetGlobalKeywords(0);
  // Windows have another colour format, for which software rendering compiles the shader again.
  for (const unsigned framebuffer : {target->Framebuffer(), 0u}) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, target->Width(), target->Height());
    Painter::Get().Draw(painting, target->Width(), target->Height());
  }
}
static const AtStartup registerWarmup([] { ShaderWarmup::warmUpCanvas = &DrawInvisibleElement; });

}  // namespace engine
