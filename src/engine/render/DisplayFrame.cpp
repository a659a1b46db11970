// How the display draws a frame: the pictures of all cameras, the overlays over them, and their way into the window.
#include <epoxy/gl.h>
#include <chrono>
#include "engine/core/Frame.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/Display.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/GpuTimer.h"
#include "engine/render/Overlay.h"
#include "engine/render/ShaderWarmup.h"
#include "engine/storage/Files.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"

namespace engine {

// ---- measuring

static Display::Counts lastCounts;
const Display::Counts& Display::LastCounts() { return lastCounts; }

static GpuTimer gpuTimer;
void OpenGpuTimer() { gpuTimer.Open(); }

static float MillisecondsSince(std::chrono::steady_clock::time_point then) {
  return std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - then).count();
}

// ---- the pictures

// Cameras draw into `screen`. If they draw in the full resolution, or there is no camera, the overlays are painted into it, too,
// and the window shows it.
//
// If cameras draw in a lower resolution, the overlays need a larger picture, since their texts have to be sharp: a copy of `screen`
// is enlarged, and the overlays are painted over it. That happens in the window itself, or in `composite` if the window has another
// size.
static Owned<RenderTexture> screen;
static Owned<RenderTexture> composite;
static bool usesComposite = false;  // the last frame had such an enlarged copy

void FreeScreen() {
  screen = nullptr;
  composite = nullptr;
  usesComposite = false;
}

// Makes sure that the picture exists and has this size. Returns true if a new one was created.
static bool EnsureSize(Owned<RenderTexture>& picture, Vector2 size) {
  if (picture && Vector2(picture->Width(), picture->Height()) == size) return false;
  picture = RenderTexture::Create(int(size.x), int(size.y));
  return true;
}

// Size of the picture that the cameras draw.
static Vector2 DrawnSize() { return {Screen::Width(), Screen::Height()}; }

// Returns `screen`, after replacing it if it hasn't this size.
static RenderTexture& ScreenPicture(Vector2 size) {
  if (EnsureSize(screen, size)) InvalidateOverlays();
  return *screen;
}

// Draws the cameras' picture, enlarged to the size, and the overlays over it.
static void DrawEnlarged(unsigned framebuffer, Vector2 size) {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_BLEND);
  glViewport(0, 0, int(size.x), int(size.y));
  DrawCopy(*screen);
  PaintOverlays(nullptr, framebuffer, int(size.x), int(size.y));
}

static void UpdateComposite() {
  EnsureSize(composite, Screen::InterfaceSize());
  DrawEnlarged(composite->Framebuffer(), Screen::InterfaceSize());
}

Owned<Texture> Display::Screenshot() {
  if (!usesComposite) {
    RenderTexture& lastPicture = screen ? *screen : ScreenPicture(DrawnSize());  // black before the first frame
    return lastPicture.Read();
  }
  UpdateComposite();  // the last frame may have been drawn into the window directly, so `composite` may be outdated
  return composite->Read();
}

void Display::SaveScreenshot(const std::string& path) { Files::WriteAllBytes(path, Screenshot()->EncodePng({.withAlpha = false})); }

// Shows a picture centred in the window, as large as possible. Draws it instead of using glBlitFramebuffer, for which software
// rendering would compile a program at each start.
static void ShowInWindow(RenderTexture& picture) {
  const Vector2 windowSize = Window::DrawableSize();
  const Vector2 pictureSize(picture.Width(), picture.Height());
  const float scale = std::min(windowSize.x / pictureSize.x, windowSize.y / pictureSize.y);
  const Vector2 shownSize = pictureSize * scale;
  const Vector2 corner = (windowSize - shownSize) / 2.f;

  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_BLEND);
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glViewport(int(corner.x), int(corner.y), int(shownSize.x), int(shownSize.y));
  DrawCopy(picture);
  Window::SwapBuffers();
}

// Paints the areas of the interface that have changed. Returns false if there are none, as in a menu at rest without a camera
// behind it.
static bool PaintDirtyAreas(bool hasScreenCamera) {
  // Without a camera, the interface decides the size; with one, both sizes are equal here.
  ScreenPicture(Screen::InterfaceSize());
  const std::vector<Box> dirty = TakeDirtyAreas(screen->Width(), screen->Height());
  for (const Box& area : dirty) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(int(area.min.x), int(area.min.y), int(area.Size().x), int(area.Size().y));
    if (!hasScreenCamera) screen->Clear({0, 0, 0, 1});
    PaintOverlays(nullptr, screen->Framebuffer(), screen->Width(), screen->Height());
    glDisable(GL_SCISSOR_TEST);
  }
  return !dirty.empty();
}

RenderTexture& ScreenForCamera() {
  InvalidateOverlays();
  return ScreenPicture(DrawnSize());
}

// ---- a frame

static void FreeUnused() {
  GlObject::DeleteReleased();
  RenderTargets::FreeUnused();
}

static bool FillsScreen(const Camera* camera) {
  return !camera->target && camera->clear == Camera::Clear::Sky && camera->viewport == Vector4(0, 0, 1, 1);
}

// Clears the screen, unless a camera fills it.
static void ClearBackground() {
  if (std::ranges::any_of(Camera::Running(), FillsScreen)) return;
  ScreenPicture(DrawnSize()).Clear({0, 0, 0, 1});
  InvalidateOverlays();
}

// Updates particle systems and culling groups, which depend on what the cameras see. Cameras that draw into a texture count even
// while nobody watches the screen.
static void UpdateVisibility() {
  static std::vector<FrustumPlanes> views;
  views.clear();
  for (Camera* camera : Camera::Running())
    if (IsDrawn(*camera)) views.push_back(camera->Planes());
  ParticleSystem::UpdateAll(Clock::delta, views);
  CullingGroup::UpdateAll();
}

static void DrawCameras() {
  static std::vector<Ref<Camera>> cameras;  // a copy, since drawing may create or destroy cameras
  cameras.assign(Camera::Running().begin(), Camera::Running().end());
  for (auto& camera : cameras)
    if (camera) camera->Render();
}

// How the finished picture gets into the window.
enum class Delivery {
  AlreadyShown,   // nothing has changed since the last frame
  CopyScreen,     // from `screen`
  CopyComposite,  // from `composite`
  DrawnDirectly,  // already drawn into the window's back buffer
};

// Paints the overlays over the cameras' picture.
static Delivery PaintScreen(bool hasScreenCamera) {
  usesComposite = hasScreenCamera && Screen::InterfaceSize() != DrawnSize();
  if (!usesComposite) return PaintDirtyAreas(hasScreenCamera) ? Delivery::CopyScreen : Delivery::AlreadyShown;

  const bool fillsWindow = Display::CurrentKind() == Display::Kind::Window && Window::DrawableSize() == Screen::InterfaceSize();
  if (fillsWindow) {
    DrawEnlarged(/*framebuffer=*/0, Screen::InterfaceSize());
    return Delivery::DrawnDirectly;
  }
  UpdateComposite();
  return Delivery::CopyComposite;
}

static void Show(Delivery delivery) {
  constexpr int refreshInterval = 30;  // frames; the desktop may have lost the picture
  switch (delivery) {
    case Delivery::DrawnDirectly: return Window::SwapBuffers();
    case Delivery::CopyComposite: return ShowInWindow(*composite);
    case Delivery::CopyScreen: return ShowInWindow(*screen);
    case Delivery::AlreadyShown:
      if (Window::TakeExposure() || Clock::frame % refreshInterval == 0) ShowInWindow(*screen);
  }
}

// Draws the pictures of all cameras, and measures how long the graphics card takes. The measurement ends before the window is
// drawn, which may wait for the monitor.
static void DrawAndMeasureCameras() {
  const bool isTimed = Display::CurrentKind() == Display::Kind::Window && Display::HasGpu() && IsWatched();
  if (!isTimed) return DrawCameras();
  CameraDrawing::counts.gpuMilliseconds = gpuTimer.TakeOldestResult();
  gpuTimer.Begin();
  DrawCameras();
  gpuTimer.End();
}

static void Draw() {
  Display::Counts& counts = CameraDrawing::counts;
  const auto start = std::chrono::steady_clock::now();
  const bool isWatched = IsWatched();
  const bool hasScreenCamera = std::ranges::any_of(Camera::Running(), [](const Camera* camera) { return !camera->target; });

  if (Display::IsOpen()) FreeUnused();
  if (isWatched && hasScreenCamera) ClearBackground();
  UpdateVisibility();
  counts.preparationMilliseconds = MillisecondsSince(start);
  DrawAndMeasureCameras();  // with a target texture, cameras draw even if nobody watches the screen
  if (!isWatched) {
    counts = {};
    return;
  }

  if (Window::TakeSuspension()) InvalidateOverlays();  // the graphics card has lost the picture
  const Delivery delivery = PaintScreen(hasScreenCamera);
  if (hasScreenCamera) InvalidateOverlays();  // in the next frame, cameras draw a new picture below the overlays
  counts.drawMilliseconds = MillisecondsSince(start) - counts.preparationMilliseconds;

  if (Display::CurrentKind() == Display::Kind::Window) {
    Show(delivery);
    ShaderWarmup::CompileNext();
  }
  lastCounts = std::exchange(counts, {});
}

static const AtStartup registerStage([] { stages[int(Stage::Drawing)] = &Draw; });

}  // namespace engine
