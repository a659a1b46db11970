#pragma once
#include <vector>
#include "engine/render/Renderer.h"

namespace engine {

// A ribbon through points: skid marks, beams, lanes. Its material has the shader "Line"; the keyword RUBBER makes it look like a
// skid mark, SHINES makes it emit light.
class LineRenderer : public Renderer {
 public:
  struct Point {
    Vector3 position{0};
    Vector3 across{0};   // direction of its width, of length 1; zero: it faces the camera
    float strength = 1;  // opacity, 0 to 1
    float age = 0;       // s; only for trails
  };
  float startWidth = 0.1f;  // m
  float endWidth = 0.1f;    // m
  Color startColor;
  Color endColor;
  float shine = 1;      // brightness factor
  bool inWorld = true;  // false: its points move with the object

  // ---- its points, from the start to the end
  int Count() const { return int(points.size()); }
  void SetCount(int count) { points.resize(size_t(count)); }
  void Add(const Point& point) { points.push_back(point); }
  const std::vector<Point>& Points() const { return points; }

  // ---- drawing
  Bounds WorldBounds() const override;
  bool DrawsItself() const override { return points.size() > 1; }
  void Paint(CameraDrawing& drawing) override;
  static void DrawNothing();  // draws an invisible ribbon with the current program: see CameraDrawing::WarmupDraw
  void Declare(Declaration& d) override;

 protected:
  virtual float Opacity(const Point&) const { return 1; }  // factor by which Point::strength is multiplied
  std::vector<Point> points;

 private:
  Vector3 AcrossAt(size_t point, const Matrix4& toWorld, Vector3 eye) const;  // direction of the ribbon's width, in the world
};

// A trail that its object leaves behind, and that fades. Its points stay at their place in the world, so inWorld must stay true.
class TrailRenderer : public LineRenderer {
 public:
  float life = 1;               // s until a point has faded
  float step = 0.1f;            // m that the object moves between two new points
  bool grows = true;            // false: no new points, so that it only fades
  bool destroysItself = false;  // once the trail has faded and no longer grows, its object is destroyed
  Vector3 across{0};  // direction of the trail's width at new points, in the object's own space; zero: it faces the camera

  void Clear() { points.clear(); }
  void AfterFrame() override;
  void Declare(Declaration& d) override;

 protected:
  float Opacity(const Point& point) const override { return Clamp01(1 - point.age / life); }
};

}  // namespace engine
