#include "engine/render/Display.h"
#include <epoxy/gl.h>
#include <array>
#include "engine/render/DisplayDrawing.h"
#include "engine/render/GpuObjects.h"
#include "engine/render/Overlay.h"
#include "engine/window/Window.h"

namespace engine {

static Display::Kind kind = Display::Kind::None;
static bool hasGpu = true;  // set once by Open, since the driver waits for its own threads at each query; true without a display
static bool isUnwatched = false;

// ---- the graphics card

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

bool Display::HasGpu() { return hasGpu || emulatesGpu; }

// ---- opening and closing

Display::Kind Display::CurrentKind() { return kind; }

void Display::Open(Kind to, const std::string& title) {
  if (kind != Kind::None) throw std::logic_error("the display is open already");
  if (to == Kind::None) return;
  Window::Open(to == Kind::Window, title);
  kind = to;
  hasGpu = IsHardwareRenderer();
  OpenGpuTimer();
}

void Display::Close() {
  FreeScreen();
  GlObject::ForgetContext();
  Window::Close();
  kind = Kind::None;
  hasGpu = true;
}

// ---- the window

bool Display::IsQuitRequested() { return Window::IsQuitRequested(); }
bool Display::IsMinimized() { return Window::IsMinimized(); }

void Display::SetIcon(const Texture& picture) {
  const int width = picture.Width();
  const int height = picture.Height();
  std::vector<uint32_t> fromTop;  // the window expects the top row first, while textures begin with the bottom row
  for (int y = height - 1; y >= 0; --y) {
    const uint32_t* row = &picture.pixels[size_t(y * width)];
    fromTop.insert(fromTop.end(), row, row + width);
  }
  Window::SetIcon(width, height, fromTop.data());
}

// ---- what is drawn

void Display::SetUnwatched(bool to) {
  if (isUnwatched == to) return;
  isUnwatched = to;
  InvalidateOverlays();
}

bool IsWatched() { return Display::IsOpen() && !isUnwatched; }
bool IsDrawn(const Camera& camera) { return Display::IsOpen() && (!isUnwatched || camera.target); }

}  // namespace engine
