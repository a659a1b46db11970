#pragma once
#include <string>
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"
#include "engine/render/Texture.h"

namespace engine {

class Camera;

// Base of everything that is painted over a finished picture: canvases, developer panels. Overlays register themselves.
class Overlay {
 public:
  Overlay();
  Overlay(const Overlay&) = delete;
  Overlay& operator=(const Overlay&) = delete;

  int order = 0;       // overlays with a lower order are painted first; with the same order, those created first
  Ref<Camera> camera;  // null: over the screen, after all cameras; otherwise over the picture of this camera

  // Called with the OpenGL context current and the framebuffer bound. It doesn't need to restore OpenGL state.
  virtual void Paint(int width, int height) = 0;  // pixels
  virtual bool IsShown() const { return true; }
  // Areas that have changed since it was last painted, in pixels. Only these are painted again.
  virtual std::vector<Box> ChangedAreas(int width, int height) { return {{{0, 0}, {width, height}}}; }

 protected:
  virtual ~Overlay();
};

// Where the game is drawn: in a window, off-screen, or not at all. In the last case nothing calls OpenGL, and all else works.
struct Display {
  enum class Kind { None, OffScreen, Window };
  static void Open(Kind kind, const std::string& title = "");  // throws if drawing isn't possible
  static void SetIcon(const Texture& picture);                 // icon of the window on the desktop
  static void Close();
  static Kind CurrentKind();
  static bool IsOpen() { return CurrentKind() != Kind::None; }
  static bool IsQuitRequested();  // the player has closed the window
  static bool IsMinimized();

  static std::string GraphicsCard();       // its name according to the driver; "none" if no display is open
  static std::string GraphicsVendor();     // its manufacturer
  static bool HasGpu();                    // false: software rendering, for which each pixel is expensive
  static inline bool emulatesGpu = false;  // software rendering draws everything that a graphics card would

  // If true, nobody is watching the screen, so only cameras with a target texture draw. CullingGroup::changed is still called.
  static void SetUnwatched(bool to);
  static Owned<Texture> Screenshot();                   // the screen as last drawn
  static void SaveScreenshot(const std::string& path);  // as PNG; throws if the file can't be written

  struct Counts {
    int draws = 0;
    int triangles = 0;
    int shadowDraws = 0;
    int particles = 0;
    float drawMilliseconds = 0;         // time that this thread took to draw all cameras and canvases
    float preparationMilliseconds = 0;  // its time for what comes before: particles, visibility
    float gpuMilliseconds = 0;          // the graphics card's time for all cameras, measured some frames ago; 0: unknown
  };
  static const Counts& LastCounts();  // statistics of the last frame
};

}  // namespace engine
