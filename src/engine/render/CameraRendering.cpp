// How a camera draws: its picture, the effects on it and what is painted over it.
#include <epoxy/gl.h>
#include "engine/render/CameraDrawing.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/ImageEffect.h"
#include "engine/render/Overlay.h"

namespace engine {

static Ref<Camera> current;
Ref<Camera> Camera::Current() { return current; }

namespace {

// Drawings that aren't in use. They keep their memory for the next picture. A camera may be rendered while another camera draws, so
// there can be several drawings.
std::vector<std::unique_ptr<CameraDrawing>> idleDrawings;

// Makes a camera the current one until this object is destroyed, which also happens if drawing throws an exception.
class CurrentCameraScope {
 public:
  explicit CurrentCameraScope(Camera& camera) : outer(std::exchange(current, &camera)) {
    if (idleDrawings.empty()) idleDrawings.push_back(std::make_unique<CameraDrawing>());
    drawing = std::move(idleDrawings.back());
    idleDrawings.pop_back();
  }
  CurrentCameraScope(const CurrentCameraScope&) = delete;
  ~CurrentCameraScope() {
    current = outer;
    idleDrawings.push_back(std::move(drawing));
  }
  CameraDrawing& Drawing() const { return *drawing; }

 private:
  const Ref<Camera> outer;
  std::unique_ptr<CameraDrawing> drawing;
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

static std::vector<Ref<ImageEffect>> EnabledEffects(const Camera& camera) {
  std::vector<Ref<ImageEffect>> effects = camera.object->All<ImageEffect>();
  std::erase_if(effects, [](const Ref<ImageEffect>& effect) { return !effect->IsEnabled(); });
  return effects;
}

// Draws into a temporary texture, which the effects process one after the other. The result is copied to the camera's part of the
// target.
static void DrawWithEffects(
    const Camera& camera, CameraDrawing& drawing, RenderTexture& target, const std::vector<Ref<ImageEffect>>& effects) {
  const int width = camera.PixelWidth();
  const int height = camera.PixelHeight();
  const BorrowedTexture first(width, height);
  const BorrowedTexture second(width, height);
  RenderTexture* from = first.texture.Get();
  RenderTexture* to = second.texture.Get();
  drawing.Draw(camera, {.framebuffer = from->Framebuffer()});
  for (const Ref<ImageEffect>& effect : effects) {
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

// Returns true for a camera without layers that only shows a colour, as behind a canvas.
static bool HasOnlyBackground(const Camera& camera) {
  return !camera.cullingMask && camera.clear == Camera::Clear::Color && camera.viewport == Vector4(0, 0, 1, 1);
}

void Camera::Render() {
  if (!IsDrawn(*this)) return;
  const CurrentCameraScope scope(*this);
  MeasureVelocity();
  RenderTexture& picture = target ? *target : ScreenForCamera();

  const std::vector<Ref<ImageEffect>> effects = EnabledEffects(*this);
  if (!effects.empty()) {
    accumulatedFrames = 0;  // pictures that effects change can't be averaged over several frames
    DrawWithEffects(*this, scope.Drawing(), picture, effects);
  } else if (HasOnlyBackground(*this)) {
    const Vector3 premultiplied = Vector3(background.r, background.g, background.b) * background.a;
    picture.Clear(Vector4(premultiplied, background.a));
  } else {
    const glm::ivec2 corner = ViewportCorner(*this, picture);
    scope.Drawing().Draw(*this, {.framebuffer = picture.Framebuffer(), .x = corner.x, .y = corner.y});
  }

  PaintOverlays(this, picture.Framebuffer(), picture.Width(), picture.Height());
}

}  // namespace engine
