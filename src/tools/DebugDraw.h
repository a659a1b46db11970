#pragma once
#include <imgui/imgui.h>
#include <string>
#include <vector>
#include "engine/core/Maths.h"

namespace engine {
class Camera;
class Transform;
}  // namespace engine

// Draws lines and labels at positions in the world, over the picture and behind all windows. Only usable within an ImGui frame.
class DebugDraw {
 public:
  static constexpr ImU32 white = IM_COL32(255, 255, 255, 220);
  static constexpr ImU32 gray = IM_COL32(128, 128, 128, 255);
  static constexpr ImU32 blue = IM_COL32(70, 170, 255, 255);
  static constexpr ImU32 red = IM_COL32(255, 80, 60, 255);
  static constexpr ImU32 green = IM_COL32(90, 230, 90, 255);
  static constexpr ImU32 yellow = IM_COL32(255, 220, 70, 255);

  DebugDraw();  // draws from the view of the screen's topmost camera
  explicit DebugDraw(const engine::Camera& camera) : camera(&camera) {}

  void Line(engine::Vector3 from, engine::Vector3 to, ImU32 color = white, float width = 1.5f) const;
  void Outline(const std::vector<engine::Vector3>& corners, ImU32 color = white) const;  // a closed line
  // Labels aren't drawn from far away, where they would overlap.
  void Label(engine::Vector3 position, const std::string& text, ImU32 color = white) const;

 private:
  ImVec2 ToScreen(engine::Vector3 position) const;
  const engine::Camera* camera;  // null: nothing is drawn
};

// A grid on the floor. It extends to the right of the corner and ahead of it.
struct GizmoGrid {
  int columns = 4;
  int rows = 4;
  engine::Vector2 cellSize{1, 2};  // m
  ImU32 color = DebugDraw::gray;
  void Draw(const DebugDraw& debugDraw, const engine::Transform& corner) const;
};
