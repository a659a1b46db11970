#include "engine/window/Window.h"
#include <SDL2/SDL.h>
#include <malloc.h>
#include "engine/core/Scene.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "engine/window/WindowContext.h"
#include "engine/window/WindowInput.h"

namespace engine {

static WindowContext opened;
static SDL_Window*& window = opened.window;  // SDL's handle of the window; null while no window is open
static bool isVisible;
static bool isQuitRequested;
static bool wasExposed;
static bool wasSuspended;

static Vector2 windowSize;     // current size, in the desktop's units, like the following sizes
static Vector2 preferredSize;  // chosen by the player; a turned window may be smaller, to fit on the screen
static Vector2 windowedSize;   // last size that wasn't full screen
static float pixelsPerUnit;    // 2 on a screen with double density, if the desktop scales it

// Wayland reports neither the size of the desktop's panels and of the window's frame, nor the window's position.
static bool IsOnWayland() { return SDL_GetCurrentVideoDriver() == std::string_view("wayland"); }
static constexpr int waylandFrameHeight = 84;  // height of panels and frame in common desktops

// Returns true if the window has a frame, with which the player can move it. Wayland doesn't report this; there, the result is
// true.
static bool HasFrame() {
  int ignored = 0;
  return IsOnWayland() || SDL_GetWindowBordersSize(window, &ignored, &ignored, &ignored, &ignored) == 0;
}

// ---- size

// Moves the window so that it will be completely on the screen, with its centre in place if possible. Returns the size that the
// caller has to give it: the preferred one, or a smaller one that fits.
static Vector2 MoveOntoScreen() {
  SDL_Rect usable;
  if (SDL_GetDisplayUsableBounds(std::max(SDL_GetWindowDisplayIndex(window), 0), &usable) != 0) return preferredSize;
  int top = 0, left = 0, bottom = 0, right = 0;  // the window's frame
  SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
  if (IsOnWayland()) top = waylandFrameHeight;

  int x = 0, y = 0, width = 0, height = 0;
  SDL_GetWindowPosition(window, &x, &y);
  SDL_GetWindowSize(window, &width, &height);
  const Vector2 maxSize(usable.w - left - right, usable.h - top - bottom);
  const Vector2 size = glm::floor(preferredSize * std::min({1.f, maxSize.x / preferredSize.x, maxSize.y / preferredSize.y}));

  // Returns where a window of this length begins along one axis, within the available space.
  const auto fit = [](int middle, float length, int begin, float available) {
    return std::clamp(middle - int(length) / 2, begin, begin + int(available - length));
  };
  const int newX = fit(x + width / 2, size.x, usable.x + left, maxSize.x);
  const int newY = fit(y + height / 2, size.y, usable.y + top, maxSize.y);

  SDL_RestoreWindow(window);  // a maximised window would keep its size
  SDL_SetWindowPosition(window, newX, newY);
  return size;
}

static Vector2 SizeInPixels() { return glm::round(windowSize * pixelsPerUnit); }  // the desktop may have 1.5 pixels per unit
static void ReportSize() { Screen::SetDeviceSize(int(SizeInPixels().x), int(SizeInPixels().y), Screen::Density()); }

// Updates the pixel density, since the player may have moved the window to another screen.
static void UpdatePixelsPerUnit() {
  int width = 0;
  SDL_GetWindowSize(window, &width, nullptr);
  const float newPixelsPerUnit = Window::DrawableSize().x / float(std::max(width, 1));
  if (newPixelsPerUnit <= 0 || newPixelsPerUnit == pixelsPerUnit) return;
  pixelsPerUnit = newPixelsPerUnit;
  ReportSize();
}

// ---- opening

// Lets the process keep the memory that it frees. A software renderer allocates and frees megabytes in each frame, and requesting
// them again would take a third of the frame time.
static void KeepFreedMemory() {
  constexpr int megabyte = 1 << 20;
  mallopt(M_MMAP_THRESHOLD, 32 * megabyte);   // smaller blocks come from the heap instead of the system
  mallopt(M_TRIM_THRESHOLD, 512 * megabyte);  // unused memory that the heap keeps
  mallopt(M_TOP_PAD, 16 * megabyte);          // by which the heap grows beyond what is needed
}

static void SetHints(bool visible) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // touches generate no mouse events, nor the reverse
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  if (!visible) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");  // works without a screen
}

void Window::Open(bool visible, const std::string& title) {
  if (window) return;
  KeepFreedMemory();
  SetHints(visible);
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    throw std::runtime_error("No display found (" + std::string(SDL_GetError()) + "). Use --headless to run the game without one.");
  windowSize = Screen::DeviceSize();
  preferredSize = windowSize;
  windowedSize = windowSize;
  pixelsPerUnit = 1;
  isVisible = visible;
  isQuitRequested = false;
  float density = 0;
  if (visible && SDL_GetDisplayDPI(0, &density, nullptr, nullptr) == 0)
    Screen::SetDeviceSize(int(windowSize.x), int(windowSize.y), density);
  opened = WindowContext::Open(title, windowSize, isVisible);
  SetSwapInterval(visible ? 1 : 0);
  SDL_PumpEvents();  // receives the size of the window's frame from the desktop, which HasFrame and MoveOntoScreen need
  if (!visible || !HasFrame()) return;
  windowSize = MoveOntoScreen();
  windowedSize = windowSize;
  ReportSize();
  SDL_SetWindowSize(window, int(windowSize.x), int(windowSize.y));
}

void Window::SetIcon(int width, int height, const uint32_t* pixels) {
  SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(
      const_cast<uint32_t*>(pixels), width, height, 32, width * int(sizeof *pixels), SDL_PIXELFORMAT_RGBA32);
  if (window && icon) SDL_SetWindowIcon(window, icon);
  SDL_FreeSurface(icon);
}

void Window::Close() { opened.Close(); }

// ---- state

bool Window::IsOpen() { return window; }
bool Window::IsTouchscreenMissing() { return window && isVisible && SDL_GetNumTouchDevices() == 0; }
// Without a screen, some versions of SDL use the offscreen driver, as if it had been requested.
bool Window::IsScreenMissing() {
  return window && isVisible && !std::getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
}
bool Window::IsQuitRequested() { return isQuitRequested; }
bool Window::TakeExposure() { return std::exchange(wasExposed, false); }
const std::string& Window::SoftwareRenderingReason() { return opened.softwareReason; }
bool Window::TakeSuspension() { return std::exchange(wasSuspended, false); }
bool Window::IsMinimized() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED; }

Vector2 Window::Size() { return windowSize; }
Vector2 Window::DrawableSize() {
  int width = 0, height = 0;
  if (window) SDL_GL_GetDrawableSize(window, &width, &height);
  return {width, height};
}

// The picture is in the centre of the window, and as large as fits into it.
Vector2 Window::ToScreen(Vector2 position) {
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  const Vector2 size(width, height), picture(Screen::Width(), Screen::Height());
  const float scale = std::min(size.x / picture.x, size.y / picture.y);
  const Vector2 fromTopLeft = (position - (size - picture * scale) / 2.f) / scale;
  return {fromTopLeft.x, picture.y - fromTopLeft.y};
}

void Window::SwapBuffers() { SDL_GL_SwapWindow(window); }
void Window::SetSwapInterval(int to) { SDL_GL_SetSwapInterval(to); }

void Window::KeepAwake(bool to) {
  if (to) SDL_DisableScreenSaver();
  else SDL_EnableScreenSaver();
}
bool Window::IsKeptAwake() { return !SDL_IsScreenSaverEnabled(); }

// ---- frame rate

int Window::RefreshRate() {
  SDL_DisplayMode mode{};
  return window && SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode) == 0 ? mode.refresh_rate : 0;
}

double Window::FrameTime(int rate, int refreshRate) {
  if (refreshRate <= 0) return 1. / rate;
  // Number of screen refreshes per frame. The .1 makes 119 Hz count as 120.
  const int refreshes = std::max(1, int(double(refreshRate) / rate + .1));
  // With one refresh per frame, waiting for the screen sets the pace: a timer of the same length would miss a refresh now and then.
  return refreshes == 1 ? .98 / refreshRate : double(refreshes) / refreshRate;
}

// ---- messages

// Replaces blanks by line breaks, so that only lines of a single word can be longer than maxLength characters.
static std::string WrapLines(std::string text, size_t maxLength) {
  size_t lineBegin = 0, lastBlank = text.npos;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\n') {
      lineBegin = i + 1;
      lastBlank = text.npos;
      continue;
    }
    if (text[i] == ' ') lastBlank = i;
    if (i - lineBegin < maxLength || lastBlank == text.npos) continue;
    text[lastBlank] = '\n';
    lineBegin = lastBlank + 1;
    lastBlank = text.npos;
  }
  return text;
}

void Window::ShowMessage(const std::string& title, const std::string& text) {
  constexpr size_t maxLineLength = 80;  // without a desktop's own message box, long lines leave the screen
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), WrapLines(text, maxLineLength).c_str(), window);
}

// ---- events and changes

// Resizes the window after the game's screen was turned or got another size.
static void FollowScreenSize(Vector2 size) {
  const bool isTurned = size == Vector2(windowSize.y, windowSize.x);
  // When the screen is turned, so is the preferred size. Any other size from the game becomes the preferred size.
  if (!isTurned) preferredSize = size;
  else if ((size.x > size.y) != (preferredSize.x > preferredSize.y)) std::swap(preferredSize.x, preferredSize.y);
  windowSize = isTurned && isVisible && !Screen::IsFullScreen() ? MoveOntoScreen() : size;
  if (!Screen::IsFullScreen()) windowedSize = windowSize;
  ReportSize();
  SDL_SetWindowSize(window, int(windowSize.x), int(windowSize.y));
}

static void SetFocus(bool hasFocus) {
  Input::SetFocusLost(!hasFocus);
  InvokeAll<&Component::AtFocus>(hasFocus);
}

// Detects that the computer was suspended. The game then behaves as if the window had lost the focus: a race is paused.
static void DetectSuspension() {
  constexpr time_t minSleep = 5;  // s
  timespec sinceBoot{}, awakeSinceBoot{};
  clock_gettime(CLOCK_BOOTTIME, &sinceBoot);
  clock_gettime(CLOCK_MONOTONIC, &awakeSinceBoot);  // stops during suspension; both clocks advance during a slow frame
  const time_t timeAsleep = sinceBoot.tv_sec - awakeSinceBoot.tv_sec;
  static time_t last = timeAsleep;
  const bool wasAsleep = timeAsleep - last >= minSleep;
  last = timeAsleep;
  wasSuspended |= wasAsleep;
  if (!wasAsleep || !isVisible || !(SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS)) return;
  SetFocus(false);
  SetFocus(true);
}

static void HandleWindowEvent(const SDL_WindowEvent& event) {
  wasExposed = true;  // any of these events may mean that the picture is lost
  switch (event.event) {
    case SDL_WINDOWEVENT_FOCUS_LOST: SetFocus(false); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: SetFocus(true); break;
    case SDL_WINDOWEVENT_MINIMIZED: InvokeAll<&Component::AtPause>(true); break;
    case SDL_WINDOWEVENT_RESTORED: InvokeAll<&Component::AtPause>(false); break;
    default: break;
  }
  if (event.event != SDL_WINDOWEVENT_SIZE_CHANGED) return;
  const Vector2 newSize(event.data1, event.data2);
  if (newSize == windowSize) return;
  windowSize = newSize;
  if (!Screen::IsFullScreen() && windowSize != windowedSize) {
    preferredSize = windowSize;
    windowedSize = windowSize;
  }
  ReportSize();
}

static void HandleEvent(const SDL_Event& event) {
  if (event.type == SDL_QUIT) isQuitRequested = true;
  else if (event.type == SDL_WINDOWEVENT) HandleWindowEvent(event.window);
  else {
    const bool isKey = event.type == SDL_KEYDOWN && !event.key.repeat;
    if (isKey && event.key.keysym.sym == SDLK_F10)
      Screen::RotateDevice(Screen::IsPortrait() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
    if (isKey && event.key.keysym.sym == SDLK_F11) Screen::SetFullScreen(!Screen::IsFullScreen());
    WindowInput::Handle(event);
  }
}

// Applies the size and the mode that the game has set for its screen to the window.
static void ApplyScreenChanges() {
  if (Screen::DeviceSize() != SizeInPixels()) FollowScreenSize(glm::round(Screen::DeviceSize() / pixelsPerUnit));
  UpdatePixelsPerUnit();
  const bool isFullScreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
  if (isVisible && isFullScreen != Screen::IsFullScreen())
    SDL_SetWindowFullscreen(window, Screen::IsFullScreen() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Window::Poll() {
  if (!window) return;
  DetectSuspension();
  SDL_Event event;
  while (SDL_PollEvent(&event)) HandleEvent(event);
  // Checks the focus after the events, since a click into the window may have returned it.
  if (Input::HasLostFocus()) WindowInput::DetectMissedRelease();
  ApplyScreenChanges();
}

}  // namespace engine
