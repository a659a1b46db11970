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
static bool quitAsked, visible, touched, asleep;
static std::string cardFault;
static Vector2 shape;   // the device's size when the window was last given it
static Vector2 chosen;  // what its player gave it; a window that was turned may be smaller
static Vector2 framed;  // the window's size when it last didn't fill the screen
static float fineness;  // pixels to a unit of these sizes: 2 on a screen with twice the points, where the desktop says so

// It tells nobody how much of the screen its panels take, and the window's frame, nor where the window is.
static bool IsOnWayland() { return SDL_GetCurrentVideoDriver() == std::string_view("wayland"); }
static constexpr int waylandFrame = 84;  // what they take of its height in common desktops

static Vector2 PutOnScreen();
static void TellSize();

// ---- the context

// X ends the program at a fault that nobody hears, and a driver that doesn't fit its card makes them.
class HeardFaults {
  using Hear = int (*)(void* display, void* fault);
  using SetHear = Hear (*)(Hear);
  void* const x = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);
  const SetHear set = x ? reinterpret_cast<SetHear>(dlsym(x, "XSetErrorHandler")) : nullptr;
  const Hear before = set ? set([](void*, void*) { return 0; }) : nullptr;

 public:
  HeardFaults() = default;
  HeardFaults(const HeardFaults&) = delete;
  HeardFaults& operator=(const HeardFaults&) = delete;
  ~HeardFaults() {
    if (set) set(before);
    if (x) dlclose(x);
  }
};

static bool OpenWith(int major, int minor, const std::string& title) {
  const HeardFaults heard;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, major);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, minor > 1 ? SDL_GL_CONTEXT_PROFILE_CORE : 0);
  const Uint32 flags = SDL_WINDOW_OPENGL | (visible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN);
  window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(shape.x), int(shape.y), flags);
  context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) Window::Close();
  return context;
}

// Small boards' drivers call it 3.1, but have all that is drawn with.
static bool OpenOnBoard(const std::string& title) {
  const char* const needed[] = {"GL_ARB_explicit_attrib_location", "GL_ARB_instanced_arrays", "GL_ARB_texture_multisample"};
  if (!OpenWith(3, 1, title)) return false;
  const bool hasAll = std::ranges::all_of(needed, [](const char* what) { return SDL_GL_ExtensionSupported(what); });
  if (!hasAll) Window::Close();
  return hasAll;
}

// The driver is loaded anew, as one that leaves the card alone.
static bool OpenWithoutCard(const std::string& title) {
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
  setenv("LIBGL_ALWAYS_SOFTWARE", "1", true);
  setenv("__GLX_VENDOR_LIBRARY_NAME", "mesa", true);
  unsetenv("MESA_LOADER_DRIVER_OVERRIDE");
  return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && OpenWith(3, 3, title);
}

static void OpenAsWellAsItGoes(const std::string& title) {
  cardFault = "";
  if (OpenWith(3, 3, title)) return;
  const std::string fault = SDL_GetError();
  if (OpenOnBoard(title)) return;
  if (!OpenWithoutCard(title))
    throw std::runtime_error(
        "The game draws with OpenGL 3.3, which neither the graphics card's driver nor Mesa has here: " + fault);
  cardFault = fault;
}

void Window::Open(bool show, const std::string& title) {
  if (window) return;
  // A rasteriser without a card takes megabytes for each picture and gives them back: they stay with the process, or a
  // third of a frame would go into asking for them again.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 512 << 20);
  mallopt(M_TOP_PAD, 16 << 20);
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // fingers are told apart from the mouse
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  if (!show) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");  // needs no screen at all
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    throw std::runtime_error("There is no screen to play on (" + std::string(SDL_GetError()) + "). --headless needs none.");
  shape = chosen = framed = Screen::DeviceSize();
  fineness = 1;
  visible = show;
  quitAsked = false;
  float density = 0;
  if (show && SDL_GetDisplayDPI(0, &density, nullptr, nullptr) == 0) Screen::SetSize(int(shape.x), int(shape.y), density);
  OpenAsWellAsItGoes(title);
  SetFlipInterval(show ? 1 : 0);
  SDL_PumpEvents();  // tells of the frame that the desktop has put around it
  int border = 0;
  const bool isFramed = IsOnWayland() || SDL_GetWindowBordersSize(window, &border, &border, &border, &border) == 0;
  if (!show || !isFramed) return;  // nobody could move it
  shape = framed = PutOnScreen();
  TellSize();
  SDL_SetWindowSize(window, int(shape.x), int(shape.y));
}

void Window::SetIcon(int width, int height, const uint32_t* pixels) {
  SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormatFrom(
      const_cast<uint32_t*>(pixels), width, height, 32, width * int(sizeof *pixels), SDL_PIXELFORMAT_RGBA32);
  if (window && picture) SDL_SetWindowIcon(window, picture);
  SDL_FreeSurface(picture);
}

void Window::Close() {
  if (context) SDL_GL_DeleteContext(context);
  if (window) SDL_DestroyWindow(window);
  context = nullptr;
  window = nullptr;
}

bool Window::IsOpen() { return window; }
bool Window::IsWithoutTouch() { return window && visible && SDL_GetNumTouchDevices() == 0; }
// Without a screen some versions of SDL go on, as if they had been asked to.
bool Window::IsUnseen() {
  return window && visible && !std::getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
}
bool Window::IsQuitAsked() { return quitAsked; }
bool Window::WasTouched() { return std::exchange(touched, false); }
const std::string& Window::CardFault() { return cardFault; }
bool Window::WasAsleep() { return std::exchange(asleep, false); }
bool Window::IsMinimized() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED; }

Vector2 Window::Pixels() {
  int width = 0, height = 0;
  if (window) SDL_GL_GetDrawableSize(window, &width, &height);
  return {width, height};
}

// The picture fills the window as far as it fits, in the middle.
Vector2 Window::ToScreen(Vector2 at) {
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  Vector2 size(width, height), picture(Screen::Width(), Screen::Height());
  const float scale = std::min(size.x / picture.x, size.y / picture.y);
  Vector2 place = (at - (size - picture * scale) / 2.f) / scale;
  return {place.x, picture.y - place.y};
}

void Window::Flip() { SDL_GL_SwapWindow(window); }
void Window::SetFlipInterval(int to) { SDL_GL_SetSwapInterval(to); }

void Window::KeepAwake(bool to) { to ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
bool Window::IsKeptAwake() { return !SDL_IsScreenSaverEnabled(); }

int Window::Refresh() {
  SDL_DisplayMode mode{};
  return window && SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode) == 0 ? mode.refresh_rate : 0;
}

double Window::FrameTime(int rate, int refresh) {
  if (refresh <= 0) return 1. / rate;
  const int pictures = std::max(1, int(double(refresh) / rate + .1));  // of the screen, for each frame
  // Where it is one, the screen keeps the time: a clock of the same pace would miss a picture now and then.
  return pictures == 1 ? .98 / refresh : double(pictures) / refresh;
}

void Window::Tell(const std::string& title, const std::string& text) {
  constexpr size_t longest = 80;  // characters: without a desktop's own message a line runs off the screen
  std::string lines = text;
  for (size_t begin = 0; lines.size() - begin > longest;) {
    const size_t end = lines.find('\n', begin), gap = lines.rfind(' ', begin + longest);
    if (end > begin + longest && gap != lines.npos && gap > begin) lines[gap] = '\n';
    const size_t next = lines.find('\n', begin);
    if (next == lines.npos) break;
    begin = next + 1;
  }
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), lines.c_str(), window);
}

// It stays on the spot, and whole on the screen, which may be smaller than its player or the game wants it: its size then.
static Vector2 PutOnScreen() {
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(std::max(SDL_GetWindowDisplayIndex(window), 0), &room) != 0) return chosen;
  int top = 0, left = 0, bottom = 0, right = 0, x = 0, y = 0, width = 0, height = 0;
  SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
  if (IsOnWayland()) top = waylandFrame;
  SDL_GetWindowPosition(window, &x, &y);
  SDL_GetWindowSize(window, &width, &height);
  const Vector2 most(room.w - left - right, room.h - top - bottom);
  const Vector2 size = glm::floor(chosen * std::min({1.f, most.x / chosen.x, most.y / chosen.y}));
  auto place = [](int middle, float length, int begin, float space) {
    return std::clamp(middle - int(length) / 2, begin, begin + int(space - length));
  };
  SDL_RestoreWindow(window);  // one that fills the screen wouldn't turn
  SDL_SetWindowPosition(
      window, place(x + width / 2, size.x, room.x + left, most.x), place(y + height / 2, size.y, room.y + top, most.y));
  return size;
}

static Vector2 ShapeInPixels() { return glm::round(shape * fineness); }  // the desktop may have one and a half to a unit
static void TellSize() { Screen::SetSize(int(ShapeInPixels().x), int(ShapeInPixels().y), Screen::Density()); }

// It may have been pulled to another screen.
static void LookHowFineItIs() {
  int width = 0;
  SDL_GetWindowSize(window, &width, nullptr);
  const float now = Window::Pixels().x / float(std::max(width, 1));
  if (now > 0 && std::exchange(fineness, now) != now) TellSize();
}

// The device was turned, or is another one.
static void TakeShape(Vector2 size) {
  const bool isTurned = size == Vector2(shape.y, shape.x);
  if (!isTurned) chosen = size;
  else if ((size.x > size.y) != (chosen.x > chosen.y)) std::swap(chosen.x, chosen.y);
  shape = isTurned && visible && !Screen::IsFullScreen() ? PutOnScreen() : size;
  if (!Screen::IsFullScreen()) framed = shape;
  TellSize();
  SDL_SetWindowSize(window, int(shape.x), int(shape.y));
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

// The mouse's button was let go while its player was away, which nobody told SDL: it keeps the next press to itself.
static bool isPressMissed;
static void LookForMissedRelease() {
  const auto isHeld = [](Uint32 buttons) { return (buttons & SDL_BUTTON_LMASK) != 0; };
  isPressMissed |= isHeld(SDL_GetMouseState(nullptr, nullptr)) && !isHeld(SDL_GetGlobalMouseState(nullptr, nullptr));
}

static void SetFocus(bool has) {
  Input::SetAway(!has);
  TellAll<&Component::AtFocus>(has);
}

// Whoever comes back to a computer that slept finds the game as if they had looked away: a race is paused.
static void LookForSleep() {
  timespec all{}, awake{};
  clock_gettime(CLOCK_BOOTTIME, &all);
  clock_gettime(CLOCK_MONOTONIC, &awake);  // stands still in sleep; both go on through a frame that takes long
  const time_t slept = all.tv_sec - awake.tv_sec;
  static time_t last = slept;
  const bool hasSlept = slept - std::exchange(last, slept) >= 5;
  asleep |= hasSlept;
  if (!hasSlept || !visible || !(SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS)) return;
  SetFocus(false);
  SetFocus(true);
}

static void Take(const SDL_Event& event) {
  auto finger = [&] { return Window::ToScreen(Vector2(event.tfinger.x, event.tfinger.y) * shape); };
  switch (event.type) {
    case SDL_QUIT: quitAsked = true; break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
      const int button = event.button.button == SDL_BUTTON_LEFT ? 0
          : event.button.button == SDL_BUTTON_RIGHT             ? 1
          : event.button.button == SDL_BUTTON_MIDDLE            ? 2
                                                                : 3;
      SDL_ShowCursor(SDL_ENABLE);
      const bool isMissed = button == 0 && std::exchange(isPressMissed, false) && !Input::IsAway();
      if (event.type == SDL_MOUSEBUTTONDOWN || isMissed)
        Input::MouseDown(button, Window::ToScreen({event.button.x, event.button.y}));
      if (event.type == SDL_MOUSEBUTTONUP) Input::MouseUp(button);
      break;
    }
    case SDL_MOUSEMOTION:
      SDL_ShowCursor(SDL_ENABLE);
      Input::MouseMove(Window::ToScreen({event.motion.x, event.motion.y}));
      break;
    case SDL_MOUSEWHEEL: Input::Wheel({event.wheel.preciseX, event.wheel.preciseY}); break;
    case SDL_FINGERDOWN: Input::TouchDown(1 + int(event.tfinger.fingerId), finger(), event.tfinger.pressure); break;
    case SDL_FINGERMOTION: Input::TouchMove(1 + int(event.tfinger.fingerId), finger(), event.tfinger.pressure); break;
    case SDL_FINGERUP: Input::TouchUp(1 + int(event.tfinger.fingerId)); break;
    case SDL_TEXTINPUT: Input::Type(event.text.text); break;
    case SDL_KEYDOWN:
      if (event.key.repeat) break;
      SDL_ShowCursor(SDL_DISABLE);  // it would lie on the road of whoever drives with keys
      if (event.key.keysym.sym == SDLK_F10)
        Screen::Turn(Screen::IsPortrait() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
      if (event.key.keysym.sym == SDLK_F11) Screen::SetResolution(Screen::Width(), Screen::Height(), !Screen::IsFullScreen());
      if (Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::KeyDown(key);
      break;
    case SDL_KEYUP:
      if (Key key = KeyOf(event.key.keysym.sym); key != Key::None) Input::KeyUp(key);
      break;
    case SDL_WINDOWEVENT:
      touched = true;
      switch (event.window.event) {
        case SDL_WINDOWEVENT_FOCUS_LOST: SetFocus(false); break;
        case SDL_WINDOWEVENT_FOCUS_GAINED: SetFocus(true); break;
        case SDL_WINDOWEVENT_MINIMIZED: TellAll<&Component::AtPause>(true); break;
        case SDL_WINDOWEVENT_RESTORED: TellAll<&Component::AtPause>(false); break;
        default: break;
      }
      if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED && Vector2(event.window.data1, event.window.data2) != shape) {
        shape = Vector2(event.window.data1, event.window.data2);
        if (!Screen::IsFullScreen() && shape != framed) chosen = framed = shape;
        TellSize();
      }
      break;
    default: break;
  }
}

void Window::Poll() {
  if (!window) return;
  LookForSleep();
  SDL_Event event;
  while (SDL_PollEvent(&event)) Take(event);
  if (Input::IsAway()) LookForMissedRelease();  // by now: their click into the window may be what brings them back
  if (Screen::DeviceSize() != ShapeInPixels()) TakeShape(glm::round(Screen::DeviceSize() / fineness));
  LookHowFineItIs();
  const bool full = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
  if (visible && full != Screen::IsFullScreen())
    SDL_SetWindowFullscreen(window, Screen::IsFullScreen() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

}  // namespace engine
