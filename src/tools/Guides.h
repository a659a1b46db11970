#pragma once
#include <imgui/imgui.h>
#include "engine/core/Maths.h"

namespace engine {
class Camera;
class Transform;
}  // namespace engine

// Lines and words that stand in the world, drawn over the picture and behind all windows. Within a frame of ImGui.
class Guides {
 public:
  static constexpr ImU32 white = IM_COL32(255, 255, 255, 220), grey = IM_COL32(128, 128, 128, 255),
                         blue = IM_COL32(70, 170, 255, 255), red = IM_COL32(255, 80, 60, 255), green = IM_COL32(90, 230, 90, 255),
                         yellow = IM_COL32(255, 220, 70, 255);
  Guides();  // as the topmost camera of the screen sees it
  explicit Guides(const engine::Camera& camera) : camera(&camera) {}

  void Line(engine::Vector3 from, engine::Vector3 to, ImU32 colour = white, float width = 1.5f) const;
  void Ring(const std::vector<engine::Vector3>& corners, ImU32 colour = white) const;
  // not from so far off that words would cover each other
  void Word(engine::Vector3 at, const std::string& text, ImU32 colour = white) const;

 private:
  ImVec2 ToScreen(engine::Vector3 place) const;
  const engine::Camera* camera;  // none: nothing is drawn
};

// A floor's squares, from a corner on.
struct GizmoGrid {
  int columns = 4, rows = 4;
  engine::Vector2 cellSize{1, 2};  // m
  ImU32 color = Guides::grey;
  void Draw(const Guides& guides, const engine::Transform& corner) const;
};
