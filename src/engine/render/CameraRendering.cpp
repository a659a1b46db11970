// Drawing with a camera: its picture, the effects on it and what is painted over it.
#include <epoxy/gl.h>
#include "engine/render/CameraDrawing.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/Shader.h"

namespace engine {

static Ref<Camera> current;
Ref<Camera> Camera::Current() { return current; }

// Draws into a temporary picture, which the effects process one after the other.
static void ApplyEffects(Camera& camera, RenderTexture& target, std::vector<Ref<ImageEffect>>& effects,
    const std::function<void(RenderTexture&)>& draw) {
  const int width = camera.PixelWidth(), height = camera.PixelHeight();
  Ref<RenderTexture> from = RenderTexture::Borrow(width, height), to = RenderTexture::Borrow(width, height);
  draw(*from);
  for (auto& effect : effects) {
    if (!effect || !effect->IsEnabled()) continue;
    try {
      effect->Apply(*from, *to);
      std::swap(from, to);
    } catch (...) {
      ReportException(effect.Get());
    }
  }
  const int x = int(camera.viewport.x * float(target.Width())), y = int(camera.viewport.y * float(target.Height()));
  glBindFramebuffer(GL_READ_FRAMEBUFFER, from->Framebuffer());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.Framebuffer());
  glBlitFramebuffer(0, 0, width, height, x, y, x + width, y + height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  RenderTexture::GiveBack(from);
  RenderTexture::GiveBack(to);
}

void Camera::Render() {
  // One for each level of nesting, since a camera may be rendered while another one draws.
  static std::vector<std::unique_ptr<CameraDrawing>> drawings;
  static size_t level = 0;
  if (!IsDrawn(*this)) return;
  if (drawings.size() == level) drawings.push_back(std::make_unique<CameraDrawing>());
  CameraDrawing& drawing = *drawings[level];
  const struct Nesting {  // also ends if drawing fails
    Ref<Camera> outer;
    ~Nesting() {
      current = outer;
      --level;
    }
  } nesting{std::exchange(current, this)};
  ++level;

  MeasureVelocity();
  RenderTexture& to = target ? *target : BeginScreen();
  std::vector<Ref<ImageEffect>> effects = object->All<ImageEffect>();
  std::erase_if(effects, [](auto& e) { return !e->IsEnabled(); });
  if (!effects.empty()) accumulatedFrames = 0;  // effects need a new picture each time
  const bool isPlainBackground = !cullingMask && clear == Clear::Color && viewport == Vector4(0, 0, 1, 1);  // for a canvas
  if (effects.empty() && isPlainBackground)
    to.Clear(Vector4(Vector3(background.r, background.g, background.b) * background.a, background.a));
  else if (effects.empty())
    drawing.Draw(*this, to.Framebuffer(), int(viewport.x * float(to.Width())), int(viewport.y * float(to.Height())));
  else ApplyEffects(*this, to, effects, [&](RenderTexture& own) { drawing.Draw(*this, own.Framebuffer(), 0, 0); });
  for (auto& after : object->All<AfterCamera>())
    if (after) after->AtCameraDone(*this, to);
  PaintOverlays(this, to.Framebuffer(), to.Width(), to.Height());
}

// ---- image effects

static Material& CopyMaterial() {
  static const Owned<Material> copy = Material::Create("Copy");
  return *copy;
}
static PropertyBlock WithTexture(RenderTexture& source) {
  static const PropertyId picture = "_MainTex";
  PropertyBlock block;
  block.SetTexture(picture, &source);
  return block;
}

// Draws over the whole viewport.
static void DrawWith(Material& material, const PropertyBlock& block) {
  ShaderProgram& program = material.GetShader()->ProgramFor(material, &block, 0);
  program.Use();
  program.Set(&block, &material);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  CameraDrawing::DrawFullScreen();
}
static void DrawInto(RenderTexture& target, Material& material, const PropertyBlock& block) {
  glBindFramebuffer(GL_FRAMEBUFFER, target.Framebuffer());
  glViewport(0, 0, target.Width(), target.Height());
  DrawWith(material, block);
}
void DrawCopy(RenderTexture& source) { DrawWith(CopyMaterial(), WithTexture(source)); }

void ImageEffect::Copy(RenderTexture& source, RenderTexture& destination) { Draw(source, destination, CopyMaterial()); }

void ImageEffect::Draw(RenderTexture& source, RenderTexture& destination, Material& material) {
  if (!material.GetShader()) return Copy(source, destination);
  glDisable(GL_BLEND);
  DrawInto(destination, material, WithTexture(source));
}

void ImageEffect::Blend(RenderTexture& target, Material& material) {
  if (!Display::IsOpen() || !material.GetShader()) return;
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  DrawInto(target, material, {});
  glDisable(GL_BLEND);
}

}  // namespace engine
