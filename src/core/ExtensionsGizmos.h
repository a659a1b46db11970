#pragma once
#include <string_view>
#include "engine/core/Colour.h"
#include "engine/core/Maths.h"

namespace Norv::Extensions {

// Marks in the world for level authors. Lines are only passed on if a tool sets `Show`; the game itself never does.
class ExtensionsGizmos {
 public:
  using Vector3 = engine::Vector3;
  struct Line {
    Vector3 from, to;
    engine::Colour colour;
    float duration;  // s for which it stays visible; 0: only in this frame
  };
  static inline void (*Show)(const Line& line) = nullptr;
  static inline engine::Colour Colour{1, 1, 1, 1};  // colour of the following lines

  static void DrawCross(Vector3 pos, float radius);
  // dirX and dirY span the plane of the circle. An arc is half a circle, and begins initialGap before dirX, in radians.
  // Both functions also set `Colour`.
  static void DrawCircle(
      Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Colour color = {1, 1, 1, 1});
  static void DrawArc(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Colour color = {1, 1, 1, 1},
      float initialGap = engine::Pi / 2);
  // tipWidthLengh: width and length of the arrow's head
  static void DrawArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up) {
    Arrow(A, B, tipWidthLengh, up, Colour, 0);
  }
  static void DrawDebugArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up,
      engine::Colour color = {0, 0, 1, 1}, float duration = 2) {
    Arrow(A, B, tipWidthLengh, up, color, duration);
  }
  static float GetGizmoScale(Vector3 position);  // length there that covers 80 pixels of the screen; 20 if no camera is drawing

 private:
  static void Draw(Vector3 from, Vector3 to, engine::Colour colour, float duration = 0) {
    if (Show) Show({from, to, colour, duration});
  }
  static void DrawPartialCircle(
      Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Colour color, float angle, float gap);
  static void Arrow(Vector3 A, Vector3 B, engine::Vector2 tip, Vector3 up, engine::Colour color, float duration);
};

}  // namespace Norv::Extensions
