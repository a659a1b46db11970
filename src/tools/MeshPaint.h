#pragma once
#include <array>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Scene.h"
#include "engine/render/Camera.h"

class DebugDraw;

// Paints a mask for shaders, such as for dirt, into the blue of a mesh's vertex colours. All objects with that mesh are affected.
// The brush leaves its middle free and paints more strongly towards its edge, for dirt around something that stays clean.
class MeshPaint : public engine::Component {
 public:
  float value = 1;          // blue of the paint, 0 to 1; above 1, fewer strokes lead to full blue
  float opacity = 1;        // opacity of a single stroke
  float brushSize = 1;      // radius in m
  float brushHardness = 0;  // 0: the paint gets stronger evenly towards the edge; 1: it is strong almost everywhere

  void FloodBlack() { Flood({0, 0, 0, 1}); }
  void FloodBlue() { Flood({0, 0, 1, 1}); }
  void Flood(engine::Color color);
  void Paint(const engine::Camera::Ray& ray);  // where the ray hits the mesh; does nothing unless the mesh was flooded before
  void Preview(const engine::Transform& camera, const engine::Camera::Ray& ray);  // finds the brush's outline where the ray hits
  void Draw(const DebugDraw& debugDraw) const;                                    // draws this outline; call it in each frame
  const std::vector<engine::Color>& Colors() const { return colors; }             // by vertex; empty before the mesh was flooded

 private:
  void UpdateMesh();
  std::vector<engine::Color> colors;
  // The preview of the brush in the scene
  std::array<engine::Vector3, 2> basePreviewLine{};  // its axis, from the ground upwards
  std::vector<engine::Vector3> radialLines;          // the corners of its outline
};
