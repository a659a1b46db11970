#include "engine/render/Display.h"
#include <epoxy/gl.h>
#include <array>
#include <chrono>
#include "engine/core/Frame.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/GpuTimer.h"
#include "engine/render/OverlayPainting.h"
#include "engine/render/ShaderWarmup.h"
#include "engine/storage/Files.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"

namespace engine {

static Display::Kind kind = Display::Kind::None;
static bool hasGpu = true;        // queried once, since the driver waits for its own threads at each query
static bool isUnwatched = false;  // nobody is watching the screen, so only cameras with a target texture draw
static Display::Counts lastCounts;
static GpuTimer gpuTimer;

// Cameras draw into `screen`. If they draw in the full resolution, or there is no camera, the overlays are painted into it, too,
// and the window shows it.
//
// If cameras draw in a lower resolution, the overlays need a larger picture, since their texts have to be sharp: a copy of `screen`
// is enlarged, and the overlays are painted over it. That happens in the window itself, or in `composite` if the window has another
// size.
static Owned<RenderTexture> screen;
static Owned<RenderTexture> composite;
static bool usesComposite = false;  // the last frame had such an enlarged copy

// ---- opening and closing

static std::string DriverText(GLenum name) {
  const char* text = Display::IsOpen() ? reinterpret_cast<const char*>(glGetString(name)) : nullptr;
  return text ? text : "none";
}

std::string Display::GraphicsCard() { return DriverText(GL_RENDERER); }
std::string Display::GraphicsVendor() { return DriverText(GL_VENDOR); }

static bool IsHardwareRenderer() {
  const std::string renderer = Display::GraphicsCard();
  return std::ranges::none_of(std::array{"llvmpipe", "softpipe", "SwiftShader", "Software Rasterizer", "Basic Render"},
      [&](const char* software) { return renderer.find(software) != renderer.npos; });
}

void Display::Open(Kind to, const std::string& title) {
  if (kind != Kind::None) throw std::logic_error("the display is open already");
  if (to == Kind::None) return;
  Window::Open(to == Kind::Window, title);
  kind = to;
  hasGpu = IsHardwareRenderer();
  gpuTimer.Open();
}

void Display::SetIcon(const Texture& picture) {
  const int width = picture.Width(), height = picture.Height();
  std::vector<uint32_t> fromTop;  // the window expects the top row first, while textures begin with the bottom row
  for (int y = height; y-- > 0;)
    fromTop.insert(fromTop.end(), &picture.pixels[size_t(y * width)], &picture.pixels[size_t(y * width)] + width);
  Window::SetIcon(width, height, fromTop.data());
}

void Display::Close() {
  screen = nullptr;
  composite = nullptr;
  usesComposite = false;
  GlObject::ForgetContext();
  Window::Close();
  kind = Kind::None;
  hasGpu = true;
}

Display::Kind Display::CurrentKind() { return kind; }
bool Display::IsQuitRequested() { return Window::IsQuitRequested(); }
bool Display::IsMinimized() { return Window::IsMinimized(); }
const Display::Counts& Display::LastCounts() { return lastCounts; }

bool Display::HasGpu() { return hasGpu || emulatesGpu; }

void Display::SetUnwatched(bool to) {
  if (isUnwatched == to) return;
  isUnwatched = to;
  InvalidateOverlays();
}

// ---- the picture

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
  if (!usesComposite) return (screen ? *screen : ScreenPicture(DrawnSize())).Read();
  UpdateComposite();  // the last frame may have been drawn into the window directly, so `composite` may be outdated
  return composite->Read();
}

void Display::SaveScreenshot(const std::string& path) { Files::WriteAllBytes(path, Screenshot()->EncodePng({.withAlpha = false})); }

// Shows a picture centred in the window, as large as possible. Draws it instead of using glBlitFramebuffer, for which software
// rendering would compile a program at each start.
static void ShowInWindow(RenderTexture& shownPicture) {
  const Vector2 size = Window::DrawableSize(), picture(shownPicture.Width(), shownPicture.Height());
  const float scale = std::min(size.x / picture.x, size.y / picture.y);
  const Vector2 shown = picture * scale, corner = (size - shown) / 2.f;
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_BLEND);
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glViewport(int(corner.x), int(corner.y), int(shown.x), int(shown.y));
  DrawCopy(shownPicture);
  Window::SwapBuffers();
}

static bool FillsScreen(const Camera* camera) {
  return !camera->target && camera->clear == Camera::Clear::Sky && camera->viewport == Vector4(0, 0, 1, 1);
}

// Paints the areas of the interface that have changed. Returns false if there are none, as in a menu at rest without a camera
// behind it.
static bool PaintDirtyAreas(bool hasCamera) {
  // Without a camera, the interface decides the size; with one, both sizes are equal here.
  ScreenPicture(Screen::InterfaceSize());
  const std::vector<Box> dirty = TakeDirtyAreas(screen->Width(), screen->Height());
  for (const Box& area : dirty) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(int(area.min.x), int(area.min.y), int(area.Size().x), int(area.Size().y));
    if (!hasCamera) screen->Clear({0, 0, 0, 1});
    PaintOverlays(nullptr, screen->Framebuffer(), screen->Width(), screen->Height());
    glDisable(GL_SCISSOR_TEST);
  }
  return !dirty.empty();
}

// ---- called by cameras

RenderTexture& BeginScreen() {
  InvalidateOverlays();
  return ScreenPicture(DrawnSize());
}

bool IsDrawn(const Camera& camera) { return Display::IsOpen() && (!isUnwatched || camera.target); }

// ---- a frame

static float MillisecondsSince(std::chrono::steady_clock::time_point then) {
  return std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - then).count();
}

static void FreeUnused() {
  GlObject::DeleteReleased();
  RenderTargets::FreeUnused();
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

// How the picture gets into the window.
enum class Delivery { AlreadyShown, CopyScreen, CopyComposite, DrawnDirectly };

// Paints the overlays over the cameras' picture.
static Delivery PaintScreen(bool hasCamera) {
  usesComposite = hasCamera && Screen::InterfaceSize() != DrawnSize();
  if (!usesComposite) return PaintDirtyAreas(hasCamera) ? Delivery::CopyScreen : Delivery::AlreadyShown;
  const bool fillsWindow = kind == Display::Kind::Window && Window::DrawableSize() == Screen::InterfaceSize();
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
  const bool isTimed = kind == Display::Kind::Window && Display::HasGpu() && !isUnwatched;
  if (isTimed) {
    CameraDrawing::counts.gpuMilliseconds = gpuTimer.TakeOldestResult();
    gpuTimer.Begin();
  }
  DrawCameras();
  gpuTimer.End();
}

static void Draw() {
  Display::Counts& counts = CameraDrawing::counts;
  const auto start = std::chrono::steady_clock::now();
  const bool isWatched = Display::IsOpen() && !isUnwatched;
  const bool hasCamera = std::ranges::any_of(Camera::Running(), [](const Camera* c) { return !c->target; });
  if (Display::IsOpen()) FreeUnused();
  if (isWatched && hasCamera) ClearBackground();
  UpdateVisibility();
  counts.preparationMilliseconds = MillisecondsSince(start);
  DrawAndMeasureCameras();
  if (!isWatched) {
    counts = {};
    return;
  }

  if (Window::TakeSuspension()) InvalidateOverlays();  // the graphics card has lost the picture
  const Delivery delivery = PaintScreen(hasCamera);
  if (hasCamera) InvalidateOverlays();  // in the next frame, cameras draw a new picture below the overlays
  counts.drawMilliseconds = MillisecondsSince(start) - counts.preparationMilliseconds;
  if (kind == Display::Kind::Window) {
    Show(delivery);
    ShaderWarmup::CompileNext();
  }
  lastCounts = std::exchange(counts, {});
}

static const AtStartup registerStage([] { stages[int(Stage::Drawing)] = &Draw; });

}  // namespace engine
