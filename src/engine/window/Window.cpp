#include "engine/window/Window.h"
#include <SDL2/SDL.h>
#include <malloc.h>
#include "engine/window/Screen.h"
#include "engine/window/WindowContext.h"
#include "engine/window/WindowEvents.h"
#include "engine/window/WindowSize.h"

namespace engine {

static WindowContext opened;  // not open while there is no window
static WindowSize windowSize;
static WindowEvents events;
static bool isVisible;  // false: the window only serves to draw

// ---- opening

// Lets the process keep the memory that it frees. A software renderer allocates and frees megabytes in each frame, and requesting
// them again would take a third of the frame time.
static void KeepFreedMemory() {
  constexpr int megabyte = 1 << 20;
  mallopt(M_MMAP_THRESHOLD, 32 * megabyte);   // smaller blocks come from the heap instead of the system
  mallopt(M_TRIM_THRESHOLD, 512 * megabyte);  // unused memory that the heap keeps
  mallopt(M_TOP_PAD, 16 * megabyte);          // by which the heap grows beyond what is needed
}

static void SetHints() {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // touches generate no mouse events, nor the reverse
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  if (!isVisible) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");  // works without a screen
}

static void ReportDensity() {
  float density = 0;
  const Vector2 size = Screen::DeviceSize();
  if (SDL_GetDisplayDPI(0, &density, nullptr, nullptr) == 0) Screen::SetDeviceSize(int(size.x), int(size.y), density);
}

void Window::Open(bool visible, const std::string& title) {
  if (IsOpen()) return;
  isVisible = visible;
  events = {};
  KeepFreedMemory();
  SetHints();
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    throw std::runtime_error("No display found (" + std::string(SDL_GetError()) + "). Use --headless to run the game without one.");
  if (isVisible) ReportDensity();
  opened = WindowContext::Open(title, Screen::DeviceSize(), isVisible);
  SetSwapInterval(isVisible ? 1 : 0);
  SDL_PumpEvents();  // receives the size of the window's frame from the desktop, which WindowSize needs
  windowSize.Begin(opened.window, isVisible);
}

void Window::Close() { opened.Close(); }
bool Window::IsOpen() { return opened.IsOpen(); }

void Window::SetIcon(int width, int height, const uint32_t* pixels) {
  SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(
      const_cast<uint32_t*>(pixels), width, height, 32, width * int(sizeof *pixels), SDL_PIXELFORMAT_RGBA32);
  if (IsOpen() && icon) SDL_SetWindowIcon(opened.window, icon);
  SDL_FreeSurface(icon);
}

const std::string& Window::SoftwareRenderingReason() { return opened.softwareReason; }

// Without a screen, some versions of SDL use the offscreen driver, as if it had been requested.
bool Window::IsScreenMissing() {
  return IsOpen() && isVisible && !std::getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
}
bool Window::IsTouchscreenMissing() { return IsOpen() && isVisible && SDL_GetNumTouchDevices() == 0; }

// ---- events

void Window::Poll() {
  if (!IsOpen()) return;
  events.Receive(opened.window, windowSize);
  windowSize.FollowScreen();
}

bool Window::IsQuitRequested() { return events.isQuitRequested; }
bool Window::IsMinimized() { return IsOpen() && SDL_GetWindowFlags(opened.window) & SDL_WINDOW_MINIMIZED; }
bool Window::TakeExposure() { return std::exchange(events.wasExposed, false); }
bool Window::TakeSuspension() { return std::exchange(events.wasSuspended, false); }

// ---- size

Vector2 Window::Size() { return windowSize.Current(); }

Vector2 Window::DrawableSize() {
  int width = 0, height = 0;
  if (IsOpen()) SDL_GL_GetDrawableSize(opened.window, &width, &height);
  return {width, height};
}

// The picture is in the centre of the window, and as large as fits into it.
Vector2 Window::ToScreen(Vector2 position) {
  int width = 1, height = 1;
  SDL_GetWindowSize(opened.window, &width, &height);
  const Vector2 size(width, height), picture(Screen::Width(), Screen::Height());
  const float scale = std::min(size.x / picture.x, size.y / picture.y);
  const Vector2 margin = (size - picture * scale) / 2.f;
  const Vector2 fromTopLeft = (position - margin) / scale;
  return {fromTopLeft.x, picture.y - fromTopLeft.y};
}

// ---- frames

void Window::SwapBuffers() { SDL_GL_SwapWindow(opened.window); }
void Window::SetSwapInterval(int to) { SDL_GL_SetSwapInterval(to); }

int Window::RefreshRate() {
  SDL_DisplayMode mode{};
  const bool isKnown = IsOpen() && SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(opened.window), &mode) == 0;
  return isKnown ? mode.refresh_rate : 0;
}

double Window::FrameTime(int rate, int refreshRate) {
  if (refreshRate <= 0) return 1. / rate;
  constexpr double tolerance = .1;  // makes 119 Hz count as 120
  const int refreshes = std::max(1, int(double(refreshRate) / rate + tolerance));
  // With one refresh per frame, waiting for the screen sets the pace: a timer of the same length would miss a refresh now and then.
  constexpr double almostOne = .98;
  return (refreshes == 1 ? almostOne : refreshes) / refreshRate;
}

// ---- desktop

void Window::KeepAwake(bool to) {
  if (to) SDL_DisableScreenSaver();
  else SDL_EnableScreenSaver();
}
bool Window::IsKeptAwake() { return !SDL_IsScreenSaverEnabled(); }

// Replaces blanks by line breaks, so that only lines of a single word can be longer than maxLength characters.
static std::string WrapLines(std::string text, size_t maxLength) {
  size_t lineBegin = 0;
  while (text.size() - lineBegin > maxLength) {
    size_t lineEnd = text.find('\n', lineBegin);
    const bool isTooLong = lineEnd == text.npos || lineEnd - lineBegin > maxLength;
    if (isTooLong) {
      lineEnd = text.rfind(' ', lineBegin + maxLength);
      const bool beginsWithLongWord = lineEnd == text.npos || lineEnd < lineBegin;
      if (beginsWithLongWord) lineEnd = text.find_first_of(" \n", lineBegin);
      if (lineEnd == text.npos) break;
      text[lineEnd] = '\n';
    }
    lineBegin = lineEnd + 1;
  }
  return text;
}

void Window::ShowMessage(const std::string& title, const std::string& text) {
  constexpr size_t maxLineLength = 80;  // without a desktop's own message box, long lines leave the screen
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), WrapLines(text, maxLineLength).c_str(), opened.window);
}

}  // namespace engine
