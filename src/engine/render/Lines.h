#pragma once
#include <vector>
#include "engine/render/Renderer.h"

namespace engine {

// A band through points: skid marks, beams, lanes. Its material's shader is "Line"; the keyword RUBBER wears it like a skid
// mark, SHINES makes it of light.
class LineRenderer : public Renderer {
 public:
  struct Point {
    Vector3 place{0};
    Vector3 across{0};   // the way its width lies; zero: flat to the viewer
    float strength = 1;  // 0 leaves a gap
    float age = 0;       // seconds, of trails
  };
  float startWidth = 0.1f, endWidth = 0.1f;  // metres
  Colour startColour, endColour;
  float shine = 1;      // factor on its light
  bool inWorld = true;  // else its points go with the object

  int Count() const { return int(points.size()); }
  void SetCount(int count) { points.resize(size_t(count)); }
  void SetPoint(int index, Vector3 place) { points.at(size_t(index)).place = place; }
  void Add(const Point& point) { points.push_back(point); }
  const std::vector<Point>& Points() const { return points; }

  Bounds LocalBounds() const override { return {}; }
  Bounds WorldBounds() const override;
  bool IsPainted() const override { return points.size() > 1; }
  void Paint(CameraDrawing& drawing) override;
  void Declare(Declaration& d) override;

 protected:
  virtual float Fading(const Point&) const { return 1; }
  std::vector<Point> points;  // from its start to its end
};

// A line that its object leaves behind as it moves. It goes on fading wherever the object is taken.
class TrailRenderer : public LineRenderer {
 public:
  float life = 1;               // seconds until a point has faded
  float step = 0.1f;            // metres between points
  bool grows = true;            // false: it only fades
  bool destroysItself = false;  // with its object, once all has faded
  Vector3 across{0};            // of new points, in the object's own axes

  void Clear() { points.clear(); }
  void AfterFrame() override;
  void Declare(Declaration& d) override;

 protected:
  float Fading(const Point& point) const override { return Clamp01(1 - point.age / life); }
};

}  // namespace engine
