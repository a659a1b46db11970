// Drawing with a camera: its picture, the effects on it and what is painted over it.
#include <epoxy/gl.h>
#include "engine/render/CameraDrawing.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/OverlayPainting.h"
#include "engine/render/Shader.h"

namespace engine {

static Ref<Camera> current;
Ref<Camera> Camera::Current() { return current; }

namespace {

// One drawing for each level of nesting, since a camera may be rendered while another one draws.
std::vector<std::unique_ptr<CameraDrawing>> drawings;
size_t nestingLevel = 0;

// Makes a camera the current one until this object is destroyed, which also happens if drawing throws an exception.
class CurrentCameraScope {
 public:
  explicit CurrentCameraScope(Camera& camera) : outer(std::exchange(current, &camera)) {
    ++nestingLevel;
    if (drawings.size() < nestingLevel) drawings.push_back(std::make_unique<CameraDrawing>());
  }
  CurrentCameraScope(const CurrentCameraScope&) = delete;
  ~CurrentCameraScope() {
    current = outer;
    --nestingLevel;
  }
  CameraDrawing& Drawing() const { return *drawings[nestingLevel - 1]; }

 private:
  const Ref<Camera> outer;
};

struct BorrowedTexture {
  const Ref<RenderTexture> texture;
  BorrowedTexture(int width, int height) : texture(RenderTexture::Borrow(width, height)) {}
  BorrowedTexture(const BorrowedTexture&) = delete;
  ~BorrowedTexture() { RenderTexture::GiveBack(texture); }
};

}  // namespace

// Returns the bottom left of the camera's part of the target, in pixels.
static glm::ivec2 ViewportCorner(const Camera& camera, const RenderTexture& target) {
  return {int(camera.viewport.x * float(target.Width())), int(camera.viewport.y * float(target.Height()))};
}

// Draws into a temporary picture, which the effects process one after the other. The result gets into the camera's part of the
// target.
static void DrawWithEffects(
    Camera& camera, CameraDrawing& drawing, RenderTexture& target, const std::vector<Ref<ImageEffect>>& effects) {
  const int width = camera.PixelWidth(), height = camera.PixelHeight();
  const BorrowedTexture first(width, height), second(width, height);
  RenderTexture *from = first.texture.Get(), *to = second.texture.Get();
  drawing.Draw(camera, from->Framebuffer(), 0, 0);
  for (auto& effect : effects) {
    if (!effect || !effect->IsEnabled()) continue;  // an earlier effect may have disabled it
    try {
      effect->Apply(*from, *to);
      std::swap(from, to);
    } catch (...) {
      ReportException(effect.Get());
    }
  }
  const glm::ivec2 corner = ViewportCorner(camera, target);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, from->Framebuffer());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.Framebuffer());
  glBlitFramebuffer(0, 0, width, height, corner.x, corner.y, corner.x + width, corner.y + height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Camera::Render() {
  if (!IsDrawn(*this)) return;
  const CurrentCameraScope scope(*this);
  MeasureVelocity();
  RenderTexture& picture = target ? *target : BeginScreen();

  std::vector<Ref<ImageEffect>> effects = object->All<ImageEffect>();
  std::erase_if(effects, [](auto& e) { return !e->IsEnabled(); });
  if (!effects.empty()) accumulatedFrames = 0;  // pictures that effects change can't be averaged over several frames
  // A camera without layers, as behind a canvas, draws no objects: then it is enough to fill the background.
  const bool isPlainBackground = !cullingMask && clear == Clear::Color && viewport == Vector4(0, 0, 1, 1);
  if (!effects.empty()) {
    DrawWithEffects(*this, scope.Drawing(), picture, effects);
  } else if (isPlainBackground) {
    const Vector3 premultiplied = Vector3(background.r, background.g, background.b) * background.a;
    picture.Clear(Vector4(premultiplied, background.a));
  } else {
    const glm::ivec2 corner = ViewportCorner(*this, picture);
    scope.Drawing().Draw(*this, picture.Framebuffer(), corner.x, corner.y);
  }

  for (auto& after : object->All<AfterCamera>())
    if (after) after->AtCameraDone(*this, picture);
  PaintOverlays(this, picture.Framebuffer(), picture.Width(), picture.Height());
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

// Draws the material over the bound framebuffer.
static void DrawOverViewport(Material& material, const PropertyBlock& block) {
  ShaderProgram& program = material.GetShader()->ProgramFor(material, &block, 0);
  program.Use();
  program.SetValues(&block, &material);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  CameraDrawing::DrawFullScreen();
}

// Draws the material over a whole texture.
static void DrawOverTexture(RenderTexture& target, Material& material, const PropertyBlock& block) {
  glBindFramebuffer(GL_FRAMEBUFFER, target.Framebuffer());
  glViewport(0, 0, target.Width(), target.Height());
  DrawOverViewport(material, block);
}

// Declared in DisplayDrawing.h.
void DrawCopy(RenderTexture& source) { DrawOverViewport(CopyMaterial(), WithTexture(source)); }

void ImageEffect::Copy(RenderTexture& source, RenderTexture& destination) { Draw(source, destination, CopyMaterial()); }

void ImageEffect::Draw(RenderTexture& source, RenderTexture& destination, Material& material) {
  if (!material.GetShader()) return Copy(source, destination);
  glDisable(GL_BLEND);
  DrawOverTexture(destination, material, WithTexture(source));
}

void ImageEffect::Blend(RenderTexture& target, Material& material) {
  if (!Display::IsOpen() || !material.GetShader()) return;
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  DrawOverTexture(target, material, {});
  glDisable(GL_BLEND);
}

}  // namespace engine
