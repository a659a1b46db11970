#include "engine/interface/CanvasRenderer.h"
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Display.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/ShaderWarmup.h"

namespace engine {

CanvasRenderer& CanvasRenderer::Get() {
  static CanvasRenderer* renderer = nullptr;                       // never destroyed at exit, when its textures may still be in use
  const bool isLost = renderer && !renderer->atlas.TextureName();  // the atlas was lost with its OpenGL context
  if (isLost) delete std::exchange(renderer, nullptr);
  if (!renderer) renderer = new CanvasRenderer;
  return *renderer;
}

// Allocates the atlas for menus while the splash screen covers them: later, players would notice the pause.
static const EveryFrame reserveAtlasEarly([] {
  constexpr int splashFrame = 20;  // frame by which the splash screen is visible
  if (Clock::frame == splashFrame && Display::CurrentKind() == Display::Kind::Window) CanvasRenderer::Get().Atlas().Reserve();
});

// ---- drawing

static Ref<Shader> DefaultInterfaceShader() {
  static const Ref<Shader> shader = Shader::Find("Interface");
  return shader;
}

void CanvasRenderer::Draw(Painting& painting, int width, int height) {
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

// Returns the program for a batch. Elements without a material get the default shader, in its cheaper variant if that suffices.
static ShaderProgram& ProgramFor(const Material* material, bool canUsePlainShader) {
  static const std::vector<std::string> noKeywords;
  static const std::vector<std::string> plainKeywords{"PLAIN"};
  const Ref<Shader> ownShader = material ? material->GetShader() : nullptr;
  const Ref<Shader> shader = ownShader ? ownShader : DefaultInterfaceShader();
  if (material) return shader->ProgramFor(material->Keywords());
  return shader->ProgramFor(canUsePlainShader ? plainKeywords : noKeywords);
}

// Sends the mask's transformation: what the axes become (maskTurn), and its origin (maskStart). atlasScale: factor from the atlas's
// texture coordinates to those of its texture
static void SetMask(ShaderProgram& program, const SoftMask& mask, Vector2 atlasScale) {
  program.Set("maskTurn", Vector4(mask.toTexture.x * atlasScale, mask.toTexture.y * atlasScale));
  program.Set("maskStart", Vector4(mask.toTexture.origin * atlasScale, 0, 0));
  program.Set("maskArea", Vector4(mask.area.min * atlasScale, mask.area.max * atlasScale));
}

void CanvasRenderer::DrawBatch(const Painting::Batch& batch, Vector2 framebufferSize) {
  const Material* material = batch.drawState.material.Get();
  ShaderProgram& program = ProgramFor(material, batch.canUsePlainShader);
  program.Use();
  program.SetValues(/*block=*/nullptr, material);

  const Vector2 atlasScale = atlas.TextureScale();  // texture coordinates are for the atlas's maximum height
  const Ref<Texture>& texture = batch.drawState.texture;
  const bool usesAtlas = !texture;
  const bool isPremultiplied = usesAtlas || texture.As<RenderTexture>();  // its colours are multiplied by alpha
  const float verticalScale = usesAtlas ? atlasScale.y : 1;               // factor on the vertical texture coordinates
  program.Set("screen", Vector4(framebufferSize, isPremultiplied ? 1 : 0, verticalScale));
  SetMask(program, batch.drawState.softMask, atlasScale);

  BindTexture(TextureUnit::Picture, usesAtlas ? atlas.TextureName() : texture->Upload());
  BindTexture(TextureUnit::Halo, atlas.TextureName());  // interface shaders read the mask, which is in the atlas, from this unit

  const size_t offset = batch.begin * sizeof(uint32_t);
  glDrawElements(GL_TRIANGLES, int(batch.end - batch.begin), GL_UNSIGNED_INT, reinterpret_cast<void*>(offset));
}

// ---- compiling shaders in advance

// Draws an invisible triangle. Like elements in the game, it has no material if the shader is the default one.
static void DrawInvisibleElement(Ref<Shader> shader, const std::set<std::string>& keywords) {
  static const Owned<RenderTexture> target = RenderTexture::Create(100, 60);
  ElementMesh mesh;
  mesh.BeginNewVersion();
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
    CanvasRenderer::Get().Draw(painting, target->Width(), target->Height());
  }
}
static const AtStartup registerWarmup([] { ShaderWarmup::warmUpCanvas = &DrawInvisibleElement; });

}  // namespace engine
