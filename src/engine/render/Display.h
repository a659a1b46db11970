#pragma once
#include <string>
#include "engine/render/Texture.h"

namespace engine {

// Where the game is drawn: in a window, off-screen, or not at all. In the last case nothing calls OpenGL, and all else works.
struct Display {
  enum class Kind { None, OffScreen, Window };
  static void Open(Kind kind, const std::string& title = "");  // throws if drawing isn't possible
  static void Close();
  static Kind CurrentKind();
  static bool IsOpen() { return CurrentKind() != Kind::None; }

  // ---- the window
  static void SetIcon(const Texture& picture);  // shown by the desktop
  static bool IsQuitRequested();                // the player has closed the window
  static bool IsMinimized();

  // ---- the graphics card
  static std::string GraphicsCard();       // its name according to the driver; "none" if no display is open
  static std::string GraphicsVendor();     // its manufacturer
  static bool HasGpu();                    // false: software rendering, for which each pixel is expensive
  static inline bool emulatesGpu = false;  // makes HasGpu return true, so that software rendering draws all effects

  // ---- the picture
  // If true, nobody is watching the screen, so only cameras with a target texture draw. CullingGroup::changed is still called.
  static void SetUnwatched(bool to);
  static Owned<Texture> Screenshot();                   // the screen as last drawn
  static void SaveScreenshot(const std::string& path);  // as PNG; throws if the file can't be written

  // ---- statistics of a frame
  struct Counts {
    int draws = 0;  // draw calls
    int triangles = 0;
    int shadowDraws = 0;  // draw calls for the shadow map
    int particles = 0;
    float drawMilliseconds = 0;         // time that this thread took to draw all cameras and canvases
    float preparationMilliseconds = 0;  // its time for what comes before: particles, visibility
    float gpuMilliseconds = 0;          // the graphics card's time for all cameras, measured some frames ago; 0: unknown
  };
  static const Counts& LastCounts();  // of the last frame
};

}  // namespace engine
