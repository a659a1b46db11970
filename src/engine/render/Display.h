#pragma once
#include <string>
#include "engine/core/Object.h"
#include "engine/render/Texture.h"

namespace engine {

class Camera;

// Something that is painted over a finished picture: a canvas, developer panels. It takes part from its making to its end.
class Overlay {
 public:
  Overlay();
  Overlay(const Overlay&) = delete;
  Overlay& operator=(const Overlay&) = delete;

  int order = 0;       // lower ones are painted first; equal ones in the order they came
  Ref<Camera> camera;  // none: over the screen, after all cameras; else into what that camera draws, each time

  // With the OpenGL context current and the frame buffer bound; whatever state it sets may stay.
  virtual void Paint(int width, int height) = 0;  // pixels
  virtual bool IsShown() const { return true; }
  // What looks otherwise since it was last painted: left, low, right and high edges, in pixels. The rest stays as it is.
  virtual std::vector<Vector4> Changed(int width, int height) { return {{0, 0, width, height}}; }

 protected:
  virtual ~Overlay();
};

// Where the game is drawn: in a window, off-screen, or not at all. Without it nothing touches OpenGL, and all else works.
struct Display {
  enum class Kind { None, OffScreen, Window };
  static void Open(Kind kind, const std::string& title = "");  // throws when nothing can draw
  static void SetIcon(const Texture& picture);                 // by which the window is known on the desktop
  static void Close();
  static Kind Is();
  static bool IsOpen() { return Is() != Kind::None; }
  static bool IsQuitAsked();  // the player closed the window
  static bool IsMinimized();

  static bool HasCard();                  // false: the processor draws, to which each pixel is dear
  static inline bool isLikeCard = false;  // it draws all that a card would

  // Nobody looks at the screen for now: only what cameras draw into textures is drawn, and who is visible is still told.
  static void SetUnwatched(bool to);
  static Owned<Texture> Picture();                   // the screen as last drawn
  static void SavePicture(const std::string& path);  // as PNG; throws when it can't be written

  struct Counts {
    int draws = 0, triangles = 0, shadowDraws = 0, particles = 0;
    float milliseconds = 0, preparation = 0;  // of this thread's time: in all cameras and canvases, and before them
    float card = 0;                           // milliseconds that it took for all cameras, some frames ago; 0: not known
  };
  static const Counts& Last();  // of the last frame
};

}  // namespace engine
