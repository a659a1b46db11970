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
    float age = 0;       // seconds; for trails
  };
  float startWidth = 0.1f;  // m
  float endWidth = 0.1f;    // m
  Color startColor;
  Color endColor;
  float shine = 1;      // brightness factor
  bool inWorld = true;  // false: its points move with the object

  int Count() const { return int(points.size()); }
  void SetCount(int count) { points.resize(size_t(count)); }
  void SetPoint(int index, Vector3 position) { points.at(size_t(index)).position = position; }
  void Add(const Point& point) { points.push_back(point); }
  const std::vector<Point>& Points() const { return points; }

  Bounds LocalBounds() const override { return {}; }  // never called, since WorldBounds is computed from the points
  Bounds WorldBounds() const override;
  bool DrawsItself() const override { return points.size() > 1; }
  void Paint(CameraDrawing& drawing) override;
  static void DrawNothing();  // draws an invisible ribbon with the current program, to warm it up: see CameraDrawing
  void Declare(Declaration& d) override;

 protected:
  virtual float Opacity(const Point&) const { return 1; }  // factor of the opacity at a point, for subclasses
  std::vector<Point> points;                               // points of the line, from its start to its end

 private:
  Vector3 AcrossAt(size_t point, const Matrix4& toWorld, Vector3 eye) const;  // direction of the ribbon's width, in the world
};

// A trail that its object leaves behind. It continues to fade if the object is moved elsewhere. Its points are in the world, so
// inWorld must stay true.
class TrailRenderer : public LineRenderer {
 public:
  float life = 1;               // seconds until a point has faded
  float step = 0.1f;            // metres between points
  bool grows = true;            // adds a point at each step of its object; false: it only fades
  bool destroysItself = false;  // once the trail has faded and no longer grows, its object is destroyed
  Vector3 across{0};  // direction of the trail's width at new points, in the object's own space; zero: it faces the camera

  void Clear() { points.clear(); }
  void AfterFrame() override;
  void Declare(Declaration& d) override;

 protected:
  float Opacity(const Point& point) const override { return Clamp01(1 - point.age / life); }
};

}  // namespace engine
