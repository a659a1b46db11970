#pragma once
#include <string_view>
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace Norv::Extensions {

// Marks in the world for level authors. Lines are only passed on if a tool sets `Show`; the game itself never does.
class ExtensionsGizmos {
 public:
  using Vector3 = engine::Vector3;
  struct Line {
    Vector3 from;
    Vector3 to;
    engine::Color color;
    float duration;  // s for which it stays visible; 0: only in this frame
  };
  static inline void (*Show)(const Line& line) = nullptr;
  static inline engine::Color Color{1, 1, 1, 1};  // colour of the following lines

  // dirX and dirY span the plane of the circle. An arc is half a circle, and begins initialGap before dirX, in radians.
  // Both functions also set `Color`.
  static void DrawCircle(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Color color = {1, 1, 1, 1});
  static void DrawArc(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Color color = {1, 1, 1, 1},
      float initialGap = engine::Pi / 2);
  // tipWidthLengh: width and length of the arrow's head
  static void DrawArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up) {
    Arrow(A, B, tipWidthLengh, up, Color, 0);
  }
  static void DrawDebugArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up,
      engine::Color color = {0, 0, 1, 1}, float duration = 2) {
    Arrow(A, B, tipWidthLengh, up, color, duration);
  }
  static float GetGizmoScale(Vector3 position);  // length there that covers 80 pixels of the screen; 20 if no camera is drawing

  // ---- not called by the game yet
  static void DrawCross(Vector3 pos, float radius);

 private:
  static void Draw(Vector3 from, Vector3 to, engine::Color color, float duration = 0) {
    if (Show) Show({from, to, color, duration});
  }
  static void DrawPartialCircle(
      Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Color color, float angle, float gap);
  static void Arrow(Vector3 A, Vector3 B, engine::Vector2 tip, Vector3 up, engine::Color color, float duration);
};

}  // namespace Norv::Extensions
