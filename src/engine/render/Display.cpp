#include "engine/render/Display.h"
#include <epoxy/gl.h>
#include <array>
#include <chrono>
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/DisplayDrawing.h"
#include "engine/render/GpuTimer.h"
#include "engine/render/Quality.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderWarmup.h"
#include "engine/storage/Files.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"

namespace engine {

static Display::Kind kind = Display::Kind::None;
static bool hasGpu = true;              // queried once, since each query would stop the threads of a driver
static Owned<RenderTexture> screen;     // the game's picture, which the window shows
static Owned<RenderTexture> composite;  // cameras and overlays together, if overlays have a higher resolution
static bool usesComposite = false;      // `composite` was used in the last frame
static Display::Counts lastCounts;

static GpuTimer gpuTimer;

static bool isScreenDirty = true;  // something other than overlays has drawn on it since they were last painted

Overlay::Overlay() { LiveInstances<Overlay>().push_back(this); }
Overlay::~Overlay() {
  std::erase(LiveInstances<Overlay>(), this);
  isScreenDirty = true;  // a new overlay may get the same address
}

// ---- opening and closing

static bool IsHardwareRenderer() {
  const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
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
  std::vector<uint32_t> fromTop;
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

// ---- the picture

static bool EnsureSize(Owned<RenderTexture>& picture, Vector2 size) {
  if (picture && Vector2(picture->Width(), picture->Height()) == size) return false;
  picture = RenderTexture::Create(int(size.x), int(size.y));
  return true;
}

static Vector2 DrawnSize() { return {Screen::Width(), Screen::Height()}; }
static RenderTexture& ScreenPicture(Vector2 size = DrawnSize()) {
  isScreenDirty |= EnsureSize(screen, size);
  return *screen;
}

void Display::SaveScreenshot(const std::string& path) { Files::WriteAllBytes(path, Screenshot()->EncodePng({.withAlpha = false})); }

static const std::vector<Overlay*>& ShownOverlays(Ref<Camera> camera) {
  static std::vector<Overlay*> shown;
  shown.clear();
  for (Overlay* o : LiveInstances<Overlay>())
    if (o->camera == camera && o->IsShown()) shown.push_back(o);
  std::stable_sort(shown.begin(), shown.end(), [](Overlay* a, Overlay* b) { return a->order < b->order; });
  return shown;
}

void PaintOverlays(Ref<Camera> camera, unsigned framebuffer, int width, int height) {
  for (Overlay* o : ShownOverlays(camera)) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, width, height);
    Shader::SetGlobalKeywords(0);  // otherwise their shaders would be compiled for the features that the last camera left out
    try {
      o->Paint(width, height);
    } catch (...) {
      ReportException(ObjectOf(o));
    }
  }
}

// Draws the cameras' picture, scaled to the size, and the overlays over it.
static void Composite(unsigned framebuffer, Vector2 size) {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_BLEND);
  glViewport(0, 0, int(size.x), int(size.y));
  DrawCopy(*screen);
  PaintOverlays(nullptr, framebuffer, int(size.x), int(size.y));
}
static RenderTexture& CompositePicture() {
  if (!usesComposite) return screen ? *screen : ScreenPicture();
  EnsureSize(composite, Screen::InterfaceSize());
  Composite(composite->Framebuffer(), Screen::InterfaceSize());
  return *composite;
}

Owned<Texture> Display::Screenshot() { return CompositePicture().Read(); }

// Shows a picture centred in the window, as large as possible. It isn't blitted, since software rendering
// would compile that at each start.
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

// Areas are left, bottom, right and top edges.
static Vector4 Union(Vector4 a, Vector4 b) {
  return {glm::min(Vector2(a), Vector2(b)), glm::max(Vector2(a.z, a.w), Vector2(b.z, b.w))};
}
static float PixelCount(Vector4 area) { return (area.z - area.x) * (area.w - area.y); }

// Each area needs a pass over all overlays. So there are few, and areas close to each other are merged.
static void AddArea(std::vector<Vector4>& areas, Vector4 area) {
  constexpr size_t maxAreas = 8;
  constexpr float passCost = 20'000;  // pixels that could be painted in the same time
  const auto waste = [&](Vector4 other) { return PixelCount(Union(other, area)) - PixelCount(other) - PixelCount(area); };
  const auto nearest = std::ranges::min_element(areas, {}, waste);
  if (nearest != areas.end() && (areas.size() == maxAreas || waste(*nearest) < passCost)) *nearest = Union(*nearest, area);
  else areas.push_back(area);
}

// The areas that have to be painted again: none for a menu at rest without a camera behind it.
static std::vector<Vector4> DirtyAreas() {
  ScreenPicture(Screen::InterfaceSize());  // the size may have changed
  static std::vector<Overlay*> lastShown;
  const std::vector<Overlay*>& shown = ShownOverlays(nullptr);
  const Vector2 size(screen->Width(), screen->Height());
  const bool isAllDirty = isScreenDirty || lastShown != shown;
  isScreenDirty = false;
  lastShown = shown;
  if (isAllDirty) return {{0, 0, size}};
  std::vector<Vector4> dirty;
  for (Overlay* o : shown)
    for (const Vector4& area : o->ChangedAreas(screen->Width(), screen->Height())) AddArea(dirty, area);
  for (Vector4& area : dirty)
    area = {glm::max(glm::floor(Vector2(area)) - 1.f, Vector2(0)), glm::min(glm::ceil(Vector2(area.z, area.w)) + 1.f, size)};
  return dirty;
}

static bool PaintDirtyAreas(bool hasNoCamera) {  // returns false if nothing was dirty
  const std::vector<Vector4> dirty = DirtyAreas();
  for (const Vector4& area : dirty) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(int(area.x), int(area.y), int(area.z - area.x), int(area.w - area.y));
    if (hasNoCamera) screen->Clear({0, 0, 0, 1});
    PaintOverlays(nullptr, screen->Framebuffer(), screen->Width(), screen->Height());
    glDisable(GL_SCISSOR_TEST);
  }
  return !dirty.empty();
}

static bool isUnwatched = false;
void Display::SetUnwatched(bool to) {
  if (isUnwatched == to) return;
  isUnwatched = to;
  isScreenDirty = true;
}
RenderTexture& BeginScreen() {
  isScreenDirty = true;
  return ScreenPicture();
}
bool IsDrawn(const Camera& camera) { return Display::IsOpen() && (!isUnwatched || camera.target); }

static float MillisecondsSince(std::chrono::steady_clock::time_point then) {
  return std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - then).count();
}

// Preparations before the cameras draw. Cameras with a target of their own also draw while nobody watches the screen.
static void Prepare(bool hasNoCamera) {
  if (kind != Display::Kind::None) {
    GlObject::DeleteReleased();
    RenderTargets::FreeUnused();
    if (!isUnwatched && !hasNoCamera && std::ranges::none_of(Camera::Running(), FillsScreen)) {
      ScreenPicture().Clear({0, 0, 0, 1});
      isScreenDirty = true;
    }
  }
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

static void Draw() {
  Display::Counts& counts = CameraDrawing::counts;
  const auto start = std::chrono::steady_clock::now();
  const bool hasNoCamera = std::ranges::none_of(Camera::Running(), [](const Camera* c) { return !c->target; });
  const bool isTimed = kind == Display::Kind::Window && Display::HasGpu() && !isUnwatched;
  Prepare(hasNoCamera);
  counts.preparationMilliseconds = MillisecondsSince(start);
  if (isTimed) counts.gpuMilliseconds = gpuTimer.Begin();
  DrawCameras();
  gpuTimer.End();  // without drawing into the window, which waits for the screen
  if (kind == Display::Kind::None || isUnwatched) return;
  isScreenDirty |= Window::TakeSuspension();
  usesComposite = !hasNoCamera && Screen::InterfaceSize() != DrawnSize();  // texts stay sharp if the cameras' resolution is lower
  // The composite can be drawn directly into a window of the same size.
  const bool fillsWindow = usesComposite && kind == Display::Kind::Window && Window::DrawableSize() == Screen::InterfaceSize();
  bool isNew = true;  // false: the window already shows this picture
  if (!usesComposite) isNew = PaintDirtyAreas(hasNoCamera);
  else if (fillsWindow) Composite(0, Screen::InterfaceSize());
  else CompositePicture();
  isScreenDirty |= !hasNoCamera;  // cameras have drawn below the overlays
  counts.drawMilliseconds = MillisecondsSince(start) - counts.preparationMilliseconds;
  if (kind == Display::Kind::Window) {
    constexpr int refreshInterval = 30;  // frames; the desktop may have lost the picture
    if (fillsWindow) Window::SwapBuffers();
    else if (isNew || Window::TakeExposure() || Clock::frame % refreshInterval == 0)
      ShowInWindow(usesComposite ? *composite : *screen);
    ShaderWarmup::CompileNext();
  }
  lastCounts = std::exchange(counts, {});
}
static const AtStartup registerStage([] { stages[int(Stage::Drawing)] = &Draw; });

}  // namespace engine
