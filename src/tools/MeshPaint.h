#pragma once
#include <array>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Scene.h"
#include "engine/render/Camera.h"

class DebugDraw;

// Paints the vertices of its object's mesh, which affects all objects with that mesh. Shaders can read the blue as a mask, such as
// for dirt. The brush leaves its middle free and paints more strongly towards its edge, for dirt around something that stays clean.
class MeshPaint : public engine::Component {
 public:
  float value = 1;          // strength of the blue
  float opacity = 1;        // opacity of a single stroke
  float brushSize = 1;      // radius in m
  float brushHardness = 0;  // 0: the paint gets stronger evenly towards the edge; 1: it is strong almost everywhere

  void FloodBlack() { Flood({0, 0, 0, 1}); }
  void FloodBlue() { Flood({0, 0, 1, 1}); }
  void Flood(engine::Color color);
  void Paint(const engine::Camera::Ray& ray);  // where the ray hits the mesh; does nothing unless the mesh was flooded before
  void Preview(const engine::Transform& camera, const engine::Camera::Ray& ray);  // shows the brush where the ray hits
  void Draw(const DebugDraw& debugDraw) const;
  // Colour of each vertex. The opacity exceeds 1 if `value` does, which paints faster.
  const std::vector<engine::Color>& Colors() const { return colors; }

 private:
  void UpdateMesh();
  std::vector<engine::Color> colors;
  // The preview of the brush in the scene
  std::array<engine::Vector3, 2> basePreviewLine{};  // its axis, from the ground upwards
  std::vector<engine::Vector3> radialLines;          // the corners of its outline
};
