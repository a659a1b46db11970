#pragma once
#include "engine/core/Geometry.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "engine/core/Scene.h"

namespace engine {
class CanvasGroup;
class Graphic;
class Texture;
}  // namespace engine

// Helpers for pictures and rectangles of the interface
namespace Norv::Extensions {

struct ExtensionsImage {
  // Activates the image and shows it in its own colours. Scales it in proportion until it covers its parent.
  static void EnvelopeParent(engine::Ref<engine::Graphic> image);
};

// ---- nothing below is called by the game yet

struct ExtensionsCanvasGroup {
  static void Set(engine::Ref<engine::CanvasGroup> group, bool status);  // true: visible and interactive; false: neither
};

// Return a changed copy of a box: SetX and SetY move it, SetW and SetH resize it and keep its lower left corner in place.
struct ExtensionsRect {
  static engine::Box SetX(engine::Box rect, float val) { return Move(rect, {val - rect.min.x, 0}); }
  static engine::Box SetY(engine::Box rect, float val) { return Move(rect, {0, val - rect.min.y}); }
  static engine::Box SetW(engine::Box rect, float val) { return {rect.min, {rect.min.x + val, rect.max.y}}; }
  static engine::Box SetH(engine::Box rect, float val) { return {rect.min, {rect.max.x, rect.min.y + val}}; }

 private:
  static engine::Box Move(engine::Box rect, engine::Vector2 offset) { return {rect.min + offset, rect.max + offset}; }
};

}  // namespace Norv::Extensions

struct ImageHelpers {
  // Returns a picture with `top` drawn over `bottom`. Both have the same size.
  static engine::Owned<engine::Texture> AlphaBlend(const engine::Texture& top, const engine::Texture& bottom);
};
