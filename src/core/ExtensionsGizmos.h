#pragma once
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace Norv::Extensions {

// Lines and marks in the world, with which developers find errors. They are only visible while a tool shows them: see
// src/tools/readouts/Marks.cpp.
class ExtensionsGizmos {
 public:
  using Vector3 = engine::Vector3;
  struct Line {
    Vector3 from;
    Vector3 to;
    engine::Color color;
    float duration;  // how long the line stays visible, in s; 0: only in this frame
  };
  static inline void (*Show)(const Line& line) = nullptr;  // the tool's function, which receives each line; null without a tool

  // Draws an arrow from A towards B. Its tip ends before B, by the length of its head. tipWidthLengh: x is the width of the head,
  // y twice its length.
  static void DrawDebugArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up,
      engine::Color color = {0, 0, 1, 1}, float duration = 2);

  // ---- not called by the game yet
  static inline engine::Color Color{1, 1, 1, 1};  // colour of DrawArrow and DrawCross; DrawCircle and DrawArc set it to their own
  static void DrawArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up = engine::Vector3Up) {
    DrawDebugArrow(A, B, tipWidthLengh, up, Color, 0);
  }
  static void DrawCross(Vector3 pos, float radius);
  // dirX and dirY span the plane of the circle.
  static void DrawCircle(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Color color = {1, 1, 1, 1});
  // Draws half a circle. initialGap: angle from the beginning of the arc to dirX, in radians
  static void DrawArc(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps = 16, engine::Color color = {1, 1, 1, 1},
      float initialGap = engine::Pi / 2);
  // Returns the length in m that covers 80 pixels of the screen at this position; 20 if no camera is drawing.
  static float GetGizmoScale(Vector3 position);
};

}  // namespace Norv::Extensions
