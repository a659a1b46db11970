#pragma once
#include "engine/core/Colour.h"
#include "engine/core/Scene.h"
#include "engine/render/Camera.h"

class Guides;

// Paints the corners of its object's mesh, which all who use that mesh then show. The brush paints towards blue, more so
// towards its edge.
class MeshPaint : public engine::Component {
 public:
  float value = 1;      // how blue
  float opacity = 1;    // share of the way that one stroke covers
  float brushSize = 1;  // m, its radius
  float brushHardness = 0;

  void FloodBlack() { Flood({0, 0, 0, 1}); }
  void FloodBlue() { Flood({0, 0, 1, 1}); }
  void Flood(engine::Colour colour);
  void Paint(const engine::Camera::Ray& ray);  // where it hits; nothing before the mesh was flooded
  void Preview(const engine::Transform& camera, const engine::Camera::Ray& ray);  // where that would be
  void Draw(const Guides& guides) const;
  const std::vector<engine::Colour>& Colours() const { return colours; }  // of the corners; no value has an upper end but blue

 private:
  void Write();
  std::vector<engine::Colour> colours;
  std::array<engine::Vector3, 2> basePreviewLine{};
  std::vector<engine::Vector3> radialLines;
};
