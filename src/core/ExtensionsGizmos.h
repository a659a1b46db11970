#pragma once
#include <string_view>
#include "engine/core/Colour.h"
#include "engine/core/Maths.h"

namespace Norv::Extensions {

// Marks in the world for level authors. Whoever wants to see them takes the lines; nobody does in the game itself.
class ExtensionsGizmos {
 public:
  using Vector3 = engine::Vector3;
  struct Line {
    Vector3 from, to;  // s that it stays; 0: this frame
    engine::Colour colour;
    float duration;
  };
  static inline void (*Show)(const Line& line) = nullptr;
  static inline engine::Colour Colour{1, 1, 1, 1};  // of the next lines

  static void DrawCross(Vector3 pos, float radius);
  static void DrawCircle(
      Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Colour color = {1, 1, 1, 1});
  static void DrawArc(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Colour color = {1, 1, 1, 1},
      float initialGap = engine::Pi / 2);
  // tipWidthLengh: width and length of its head
  static void DrawArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up) {
    Arrow(A, B, tipWidthLengh, up, Colour, 0);
  }
  static void DrawDebugArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up,
      engine::Colour color = {0, 0, 1, 1}, float duration = 2) {
    Arrow(A, B, tipWidthLengh, up, color, duration);
  }
  static float GetGizmoScale(Vector3 position);  // keeps a mark as large on the screen; 20 while no camera draws

 private:
  static void Draw(Vector3 from, Vector3 to, engine::Colour colour, float duration = 0) {
    if (Show) Show({from, to, colour, duration});
  }
  static void Turn(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Colour color, float angle, float gap);
  static void Arrow(Vector3 A, Vector3 B, engine::Vector2 tip, Vector3 up, engine::Colour color, float duration);
};

}  // namespace Norv::Extensions
