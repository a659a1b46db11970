#include "engine/window/WindowContext.h"
#include <dlfcn.h>
#include <algorithm>
#include <array>
#include <cstdlib>
#include <stdexcept>
#include <utility>

namespace engine {

void WindowContext::Close() {
  if (context) SDL_GL_DeleteContext(context);
  if (window) SDL_DestroyWindow(window);
  *this = {};
}

namespace {

// While an object of this class exists, errors of the X server are ignored. Otherwise, Xlib would end the program at the first
// error, for example when a window is opened with an unsuitable graphics driver.
class IgnoredXErrors {
 public:
  IgnoredXErrors() = default;
  IgnoredXErrors(const IgnoredXErrors&) = delete;
  IgnoredXErrors& operator=(const IgnoredXErrors&) = delete;
  ~IgnoredXErrors() {
    if (setHandler) setHandler(previousHandler);
    if (library) dlclose(library);
  }

 private:
  using Handler = int (*)(void* display, void* error);
  using SetHandler = Handler (*)(Handler);
  void* const library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);  // null without an X server
  const SetHandler setHandler = library ? reinterpret_cast<SetHandler>(dlsym(library, "XSetErrorHandler")) : nullptr;
  const Handler previousHandler = setHandler ? setHandler([](void*, void*) { return 0; }) : nullptr;
};

// Returns true if the current context has what the game needs beyond OpenGL 3.1.
bool HasRequiredExtensions() {
  constexpr std::array extensions{"GL_ARB_explicit_attrib_location", "GL_ARB_instanced_arrays", "GL_ARB_texture_multisample"};
  return std::ranges::all_of(extensions, [](const char* name) { return SDL_GL_ExtensionSupported(name) == SDL_TRUE; });
}

// Tries to open a window with a certain kind of OpenGL. If the driver doesn't offer it, the returned WindowContext isn't open.
struct Opener {
  const std::string& title;
  Vector2 size;
  bool isVisible;

  WindowContext WithVersion(int major, int minor) const {
    const IgnoredXErrors ignored;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, major);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
    const bool hasProfiles = std::pair(major, minor) >= std::pair(3, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, hasProfiles ? SDL_GL_CONTEXT_PROFILE_CORE : 0);
    const Uint32 flags = SDL_WINDOW_OPENGL | (isVisible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN);
    WindowContext opened;
    opened.window =
        SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.x), int(size.y), flags);
    if (opened.window) opened.context = SDL_GL_CreateContext(opened.window);
    if (!opened.context) opened.Close();
    return opened;
  }

  // Tries OpenGL 3.1 with extensions, which is what drivers of single-board computers offer.
  WindowContext WithVersion31AndExtensions() const {
    WindowContext opened = WithVersion(3, 1);
    if (opened.IsOpen() && !HasRequiredExtensions()) opened.Close();
    return opened;
  }

  // Restarts SDL's video with Mesa's software renderer, which doesn't use the graphics card.
  WindowContext WithSoftwareRenderer() const {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", /*overwrite=*/true);
    setenv("__GLX_VENDOR_LIBRARY_NAME", "mesa", /*overwrite=*/true);
    unsetenv("MESA_LOADER_DRIVER_OVERRIDE");
    return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 ? WithVersion(3, 3) : WindowContext();
  }
};

}  // namespace

WindowContext WindowContext::Open(const std::string& title, Vector2 size, bool isVisible) {
  const Opener open{title, size, isVisible};
  if (const WindowContext opened = open.WithVersion(3, 3); opened.IsOpen()) return opened;
  const std::string driverError = SDL_GetError();  // why OpenGL 3.3 isn't available
  if (const WindowContext opened = open.WithVersion31AndExtensions(); opened.IsOpen()) return opened;
  WindowContext opened = open.WithSoftwareRenderer();
  if (!opened.IsOpen())
    throw std::runtime_error(
        "The game needs OpenGL 3.3, which neither this computer's graphics driver nor Mesa provides: " + driverError);
  opened.softwareReason = driverError;
  return opened;
}

}  // namespace engine
