#include "engine/window/Window.h"
#include <SDL2/SDL.h>
#include <dlfcn.h>
#include <malloc.h>
#include "engine/core/Scene.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"

namespace engine {

static SDL_Window* window;
static SDL_GLContext context;
static bool isQuitRequested, isVisible, wasExposed, wasSuspended;
static std::string softwareRenderingReason;
static Vector2 windowSize;     // of the window, in the desktop's units, like the following sizes
static Vector2 preferredSize;  // chosen by the player; a turned window may be smaller, to fit on the screen
static Vector2 windowedSize;   // the last one that wasn't full screen
static float pixelsPerUnit;    // 2 on a screen with double density, if the desktop scales it

// Wayland reports neither the size of the desktop's panels and of the window's frame, nor the window's position.
static bool IsOnWayland() { return SDL_GetCurrentVideoDriver() == std::string_view("wayland"); }
static constexpr int waylandFrameHeight = 84;  // height of panels and frame in common desktops

static Vector2 FitOnScreen();
static void ReportSize();

// ---- the context

// Ignores errors of X as long as it exists: without a handler, Xlib ends the program at an error, and a driver that doesn't fit the
// graphics card causes some.
class IgnoredErrors {
  using Handler = int (*)(void* display, void* error);
  using SetHandler = Handler (*)(Handler);
  void* const library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);
  const SetHandler setHandler = library ? reinterpret_cast<SetHandler>(dlsym(library, "XSetErrorHandler")) : nullptr;
  const Handler previousHandler = setHandler ? setHandler([](void*, void*) { return 0; }) : nullptr;

 public:
  IgnoredErrors() = default;
  IgnoredErrors(const IgnoredErrors&) = delete;
  IgnoredErrors& operator=(const IgnoredErrors&) = delete;
  ~IgnoredErrors() {
    if (setHandler) setHandler(previousHandler);
    if (library) dlclose(library);
  }
};

static bool OpenWithVersion(int major, int minor, const std::string& title) {
  const IgnoredErrors ignored;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, major);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, minor > 1 ? SDL_GL_CONTEXT_PROFILE_CORE : 0);  // OpenGL 3.1 has no profiles
  const Uint32 flags = SDL_WINDOW_OPENGL | (isVisible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN);
  window =
      SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(windowSize.x), int(windowSize.y), flags);
  context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) Window::Close();
  return context;
}

// Drivers of single-board computers only offer OpenGL 3.1, but have the extensions that the game needs.
static bool OpenWithExtensions(const std::string& title) {
  const char* const requiredExtensions[] = {
      "GL_ARB_explicit_attrib_location", "GL_ARB_instanced_arrays", "GL_ARB_texture_multisample"};
  if (!OpenWithVersion(3, 1, title)) return false;
  const bool hasAll =
      std::ranges::all_of(requiredExtensions, [](const char* extension) { return SDL_GL_ExtensionSupported(extension); });
  if (!hasAll) Window::Close();
  return hasAll;
}

// Restarts SDL's video with Mesa's software renderer, which doesn't use the graphics card.
static bool OpenWithSoftwareRenderer(const std::string& title) {
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
  setenv("LIBGL_ALWAYS_SOFTWARE", "1", /*overwrite=*/true);
  setenv("__GLX_VENDOR_LIBRARY_NAME", "mesa", /*overwrite=*/true);
  unsetenv("MESA_LOADER_DRIVER_OVERRIDE");
  return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && OpenWithVersion(3, 3, title);
}

static void OpenWithFallbacks(const std::string& title) {
  softwareRenderingReason = "";
  if (OpenWithVersion(3, 3, title)) return;
  const std::string error = SDL_GetError();
  if (OpenWithExtensions(title)) return;
  if (!OpenWithSoftwareRenderer(title))
    throw std::runtime_error(
        "The game needs OpenGL 3.3, which neither this computer's graphics driver nor Mesa provides: " + error);
  softwareRenderingReason = error;
}

void Window::Open(bool show, const std::string& title) {
  if (window) return;
  // A software renderer allocates and frees megabytes in each frame. The process keeps that memory, since requesting it again would
  // take a third of the frame time.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 512 << 20);
  mallopt(M_TOP_PAD, 16 << 20);
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // touches generate no mouse events, nor the reverse
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  if (!show) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");  // works without a screen
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    throw std::runtime_error("No display found (" + std::string(SDL_GetError()) + "). Use --headless to run the game without one.");
  windowSize = Screen::DeviceSize();
  preferredSize = windowSize;
  windowedSize = windowSize;
  pixelsPerUnit = 1;
  isVisible = show;
  isQuitRequested = false;
  float density = 0;
  if (show && SDL_GetDisplayDPI(0, &density, nullptr, nullptr) == 0)
    Screen::SetDeviceSize(int(windowSize.x), int(windowSize.y), density);
  OpenWithFallbacks(title);
  SetSwapInterval(show ? 1 : 0);
  SDL_PumpEvents();  // receives the size of the window's frame from the desktop
  int border = 0;
  const bool isFramed = IsOnWayland() || SDL_GetWindowBordersSize(window, &border, &border, &border, &border) == 0;
  if (!show || !isFramed) return;  // without a frame, the player can't move the window
  windowSize = FitOnScreen();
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

void Window::Close() {
  if (context) SDL_GL_DeleteContext(context);
  if (window) SDL_DestroyWindow(window);
  context = nullptr;
  window = nullptr;
}

bool Window::IsOpen() { return window; }
bool Window::HasNoTouchscreen() { return window && isVisible && SDL_GetNumTouchDevices() == 0; }
// Without a screen, some versions of SDL use the offscreen driver, as if it had been requested.
bool Window::HasNoScreen() {
  return window && isVisible && !std::getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
}
bool Window::IsQuitRequested() { return isQuitRequested; }
bool Window::WasExposed() { return std::exchange(wasExposed, false); }
const std::string& Window::SoftwareRenderingReason() { return softwareRenderingReason; }
bool Window::WasSuspended() { return std::exchange(wasSuspended, false); }
bool Window::IsMinimized() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED; }

Vector2 Window::DrawableSize() {
  int width = 0, height = 0;
  if (window) SDL_GL_GetDrawableSize(window, &width, &height);
  return {width, height};
}

// The picture is as large as fits into the window, and centred.
Vector2 Window::ToScreen(Vector2 pixel) {
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  Vector2 size(width, height), picture(Screen::Width(), Screen::Height());
  const float scale = std::min(size.x / picture.x, size.y / picture.y);
  Vector2 position = (pixel - (size - picture * scale) / 2.f) / scale;
  return {position.x, picture.y - position.y};
}

void Window::SwapBuffers() { SDL_GL_SwapWindow(window); }
void Window::SetSwapInterval(int to) { SDL_GL_SetSwapInterval(to); }

void Window::KeepAwake(bool to) {
  if (to) SDL_DisableScreenSaver();
  else SDL_EnableScreenSaver();
}
bool Window::IsKeptAwake() { return !SDL_IsScreenSaverEnabled(); }

int Window::RefreshRate() {
  SDL_DisplayMode mode{};
  return window && SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode) == 0 ? mode.refresh_rate : 0;
}

double Window::FrameTime(int rate, int refreshRate) {
  if (refreshRate <= 0) return 1. / rate;
  const int refreshes = std::max(1, int(double(refreshRate) / rate + .1));  // per frame; .1: 119 Hz count as 120
  // With one refresh per frame, waiting for the screen sets the pace: a timer of the same length would miss a refresh now and then.
  return refreshes == 1 ? .98 / refreshRate : double(refreshes) / refreshRate;
}

void Window::ShowMessage(const std::string& title, const std::string& text) {
  constexpr size_t maxLineLength = 80;  // characters; without a desktop's own message box, long lines leave the screen
  std::string lines = text;
  size_t begin = 0;
  while (lines.size() - begin > maxLineLength) {
    const size_t end = lines.find('\n', begin), space = lines.rfind(' ', begin + maxLineLength);
    if (end > begin + maxLineLength && space != lines.npos && space > begin) lines[space] = '\n';
    const size_t next = lines.find('\n', begin);
    if (next == lines.npos) break;
    begin = next + 1;
  }
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), lines.c_str(), window);
}

// Moves the whole window onto the screen, with its centre in place if possible. Returns its new size, which is the preferred one if
// that fits.
static Vector2 FitOnScreen() {
  SDL_Rect usable;
  if (SDL_GetDisplayUsableBounds(std::max(SDL_GetWindowDisplayIndex(window), 0), &usable) != 0) return preferredSize;
  int top = 0, left = 0, bottom = 0, right = 0, x = 0, y = 0, width = 0, height = 0;
  SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
  if (IsOnWayland()) top = waylandFrameHeight;
  SDL_GetWindowPosition(window, &x, &y);
  SDL_GetWindowSize(window, &width, &height);
  const Vector2 maxSize(usable.w - left - right, usable.h - top - bottom);
  const Vector2 size = glm::floor(preferredSize * std::min({1.f, maxSize.x / preferredSize.x, maxSize.y / preferredSize.y}));
  auto fit = [](int middle, float length, int begin, float available) {
    return std::clamp(middle - int(length) / 2, begin, begin + int(available - length));
  };
  SDL_RestoreWindow(window);  // a maximised window would keep its size
  SDL_SetWindowPosition(
      window, fit(x + width / 2, size.x, usable.x + left, maxSize.x), fit(y + height / 2, size.y, usable.y + top, maxSize.y));
  return size;
}

static Vector2 SizeInPixels() { return glm::round(windowSize * pixelsPerUnit); }  // the desktop may have 1.5 pixels per unit
static void ReportSize() { Screen::SetDeviceSize(int(SizeInPixels().x), int(SizeInPixels().y), Screen::Density()); }

// The player may have moved the window to a screen of another density.
static void UpdatePixelsPerUnit() {
  int width = 0;
  SDL_GetWindowSize(window, &width, nullptr);
  const float newPixelsPerUnit = Window::DrawableSize().x / float(std::max(width, 1));
  if (newPixelsPerUnit <= 0 || newPixelsPerUnit == pixelsPerUnit) return;
  pixelsPerUnit = newPixelsPerUnit;
  ReportSize();
}

// Resizes the window after the game's screen was turned or got another size.
static void FollowScreenSize(Vector2 size) {
  const bool isTurned = size == Vector2(windowSize.y, windowSize.x);
  if (!isTurned) preferredSize = size;
  else if ((size.x > size.y) != (preferredSize.x > preferredSize.y)) std::swap(preferredSize.x, preferredSize.y);
  windowSize = isTurned && isVisible && !Screen::IsFullScreen() ? FitOnScreen() : size;
  if (!Screen::IsFullScreen()) windowedSize = windowSize;
  ReportSize();
  SDL_SetWindowSize(window, int(windowSize.x), int(windowSize.y));
}

static engine::Key KeyOf(SDL_Keycode code) {
  switch (code) {
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT: return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL: return Key::Control;
    case SDLK_LALT:
    case SDLK_RALT: return Key::Alt;
    case SDLK_KP_ENTER: return Key::Return;
    case SDLK_AC_BACK: return Key::Escape;
    default: break;
  }
  if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::F1) + int(code - SDLK_F1));
  return code > 0 && code < 128 ? Key(code) : Key::None;
}

// If the player releases the mouse button while another window has the focus, SDL doesn't notice, and drops the next press. Its
// release then has to count as a press, too.
static bool isNextPressDropped;
static void DetectMissedRelease() {
  const auto isHeld = [](Uint32 buttons) { return (buttons & SDL_BUTTON_LMASK) != 0; };
  isNextPressDropped |= isHeld(SDL_GetMouseState(nullptr, nullptr)) && !isHeld(SDL_GetGlobalMouseState(nullptr, nullptr));
}

static void SetFocus(bool hasFocus) {
  Input::SetFocusLost(!hasFocus);
  InvokeAll<&Component::AtFocus>(hasFocus);
}

// After the computer was suspended, the game behaves as if the window had lost the focus: a race is paused.
static void DetectSuspension() {
  timespec sinceBoot{}, awakeSinceBoot{};
  clock_gettime(CLOCK_BOOTTIME, &sinceBoot);
  clock_gettime(CLOCK_MONOTONIC, &awakeSinceBoot);  // stops during suspension; both clocks advance during a slow frame
  const time_t timeAsleep = sinceBoot.tv_sec - awakeSinceBoot.tv_sec;
  static time_t last = timeAsleep;
  const bool wasAsleep = timeAsleep - last >= 5;
  last = timeAsleep;
  wasSuspended |= wasAsleep;
  if (!wasAsleep || !isVisible || !(SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS)) return;
  SetFocus(false);
  SetFocus(true);
}

static int ButtonNumber(Uint8 button) {
  switch (button) {
    case SDL_BUTTON_LEFT: return 0;
    case SDL_BUTTON_RIGHT: return 1;
    case SDL_BUTTON_MIDDLE: return 2;
    default: return 3;
  }
}

static void HandleMouseButton(const SDL_MouseButtonEvent& event) {
  const int button = ButtonNumber(event.button);
  SDL_ShowCursor(SDL_ENABLE);
  const bool isPressMissing = button == 0 && isNextPressDropped && !Input::HasLostFocus();
  if (button == 0) isNextPressDropped = false;
  if (event.type == SDL_MOUSEBUTTONDOWN || isPressMissing) Input::MouseDown(button, Window::ToScreen({event.x, event.y}));
  if (event.type == SDL_MOUSEBUTTONUP) Input::MouseUp(button);
}

static void HandleWindowEvent(const SDL_WindowEvent& event) {
  wasExposed = true;
  switch (event.event) {
    case SDL_WINDOWEVENT_FOCUS_LOST: SetFocus(false); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: SetFocus(true); break;
    case SDL_WINDOWEVENT_MINIMIZED: InvokeAll<&Component::AtPause>(true); break;
    case SDL_WINDOWEVENT_RESTORED: InvokeAll<&Component::AtPause>(false); break;
    default: break;
  }
  const Vector2 newSize(event.data1, event.data2);
  if (event.event != SDL_WINDOWEVENT_SIZE_CHANGED || newSize == windowSize) return;
  windowSize = newSize;
  if (!Screen::IsFullScreen() && windowSize != windowedSize) {
    preferredSize = windowSize;
    windowedSize = windowSize;
  }
  ReportSize();
}

static void HandleEvent(const SDL_Event& event) {
  auto finger = [&] { return Window::ToScreen(Vector2(event.tfinger.x, event.tfinger.y) * windowSize); };
  switch (event.type) {
    case SDL_QUIT: isQuitRequested = true; break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: HandleMouseButton(event.button); break;
    case SDL_MOUSEMOTION:
      SDL_ShowCursor(SDL_ENABLE);
      Input::MouseMove(Window::ToScreen({event.motion.x, event.motion.y}));
      break;
    case SDL_MOUSEWHEEL: Input::Wheel({event.wheel.preciseX, event.wheel.preciseY}); break;
    // Fingers count from 1, since touch 0 is the mouse.
    case SDL_FINGERDOWN: Input::TouchDown(1 + int(event.tfinger.fingerId), finger(), event.tfinger.pressure); break;
    case SDL_FINGERMOTION: Input::TouchMove(1 + int(event.tfinger.fingerId), finger(), event.tfinger.pressure); break;
    case SDL_FINGERUP: Input::TouchUp(1 + int(event.tfinger.fingerId)); break;
    case SDL_TEXTINPUT: Input::Type(event.text.text); break;
    case SDL_KEYDOWN:
      if (event.key.repeat) break;
      SDL_ShowCursor(SDL_DISABLE);  // it would cover the road while the player drives with keys
      if (event.key.keysym.sym == SDLK_F10)
        Screen::RotateDevice(Screen::IsPortrait() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
      if (event.key.keysym.sym == SDLK_F11) Screen::SetFullScreen(!Screen::IsFullScreen());
      if (Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::KeyDown(key);
      break;
    case SDL_KEYUP:
      if (Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::KeyUp(key);
      break;
    case SDL_WINDOWEVENT: HandleWindowEvent(event.window); break;
    default: break;
  }
}

void Window::Poll() {
  if (!window) return;
  DetectSuspension();
  SDL_Event event;
  while (SDL_PollEvent(&event)) HandleEvent(event);
  if (Input::HasLostFocus()) DetectMissedRelease();  // after the events, since a click into the window may have returned the focus
  if (Screen::DeviceSize() != SizeInPixels()) FollowScreenSize(glm::round(Screen::DeviceSize() / pixelsPerUnit));
  UpdatePixelsPerUnit();
  const bool isFullScreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
  if (isVisible && isFullScreen != Screen::IsFullScreen())
    SDL_SetWindowFullscreen(window, Screen::IsFullScreen() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

}  // namespace engine
