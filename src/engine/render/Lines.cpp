#include "engine/render/Lines.h"
#include <epoxy/gl.h>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/CameraDrawing.h"

namespace engine {

REGISTER(LineRenderer);
REGISTER(TrailRenderer);

Bounds LineRenderer::WorldBounds() const {
  Bounds bounds{object->Transform()->Position(), Vector3(0)};
  if (points.empty()) return bounds;
  const auto toWorld = [&](const Point& p) { return inWorld ? p.position : object->Transform()->TransformPoint(p.position); };

  bounds.center = toWorld(points[0]);
  for (const Point& p : points) bounds.Encapsulate(toWorld(p));
  bounds.extents += std::max(startWidth, endWidth);
  return bounds;
}

namespace {
struct RibbonVertex {
  Vector3 position{0};
  float side = 0;   // -1 or 1
  float along = 0;  // m from the start
  float opacity = 0;
  float unused = 0;  // fills up the last group of four numbers
  Vector4 color{0};
};
}  // namespace

static void SendAndDraw(const std::vector<RibbonVertex>& vertices) {
  static VertexStream stream({3, 4, 4});  // position; side to unused; colour
  stream.Send(vertices);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, GLsizei(vertices.size()));
}

void LineRenderer::DrawNothing() { SendAndDraw(std::vector<RibbonVertex>(4)); }

Vector3 LineRenderer::AcrossAt(size_t i, const Matrix4& toWorld, Vector3 eye) const {
  const glm::mat3 rotation(toWorld);
  if (points[i].across != Vector3(0)) return rotation * points[i].across;

  // The ribbon faces the camera. The first and the last point of the line have only one neighbour, so the point itself takes the
  // place of the missing neighbour.
  const Vector3 previous = points[i > 0 ? i - 1 : i].position;
  const Vector3 next = points[i + 1 < points.size() ? i + 1 : i].position;
  const Vector3 along = rotation * (next - previous);
  const Vector3 toEye = eye - Vector3(toWorld * Vector4(points[i].position, 1));
  return Normalized(Cross(along, toEye));
}

void LineRenderer::Paint(CameraDrawing& drawing) {
  static Owned<Material> defaultMaterial = Material::Create("Line");
  static std::vector<RibbonVertex> vertices;  // keeps its memory between pictures
  vertices.clear();
  const Matrix4 toWorld = inWorld ? Matrix4(1) : object->Transform()->LocalToWorld();
  const Vector3 startLight = LinearLight(startColor) * shine;
  const Vector3 endLight = LinearLight(endColor) * shine;
  float along = 0;  // m from the start
  for (size_t i = 0; i < points.size(); ++i) {
    const Point& p = points[i];
    if (i) along += Distance(p.position, points[i - 1].position);
    const float fraction = float(i) / float(points.size() - 1);
    const float width = LerpUnclamped(startWidth, endWidth, fraction);
    const Vector3 position(toWorld * Vector4(p.position, 1));
    const Vector3 across = AcrossAt(i, toWorld, drawing.Values().eye);
    const Vector4 color(LerpUnclamped(startLight, endLight, fraction), LerpUnclamped(startColor.a, endColor.a, fraction));
    for (float side : {-1.f, 1.f})
      vertices.push_back({
          .position = position + across * (side * width / 2),
          .side = side,
          .along = along,
          .opacity = p.strength * Opacity(p),
          .color = color,
      });
  }

  drawing.Use(SharedMaterial() ? *SharedMaterial() : *defaultMaterial, *this);
  SendAndDraw(vertices);
  const int triangles = int(vertices.size()) - 2;  // a triangle strip has two more vertices than triangles
  CameraDrawing::CountDraw(triangles);
}

void LineRenderer::Declare(Declaration& d) {
  Renderer::Declare(d);
  FIELD(startWidth);
  FIELD(endWidth);
  FIELD(startColor);
  FIELD(endColor);
  FIELD(shine);
  FIELD(inWorld);
}

// Ages the points, removes faded ones, and adds one if the object has moved far enough.
void TrailRenderer::AfterFrame() {
  for (Point& p : points) p.age += Clock::delta;
  std::erase_if(points, [&](const Point& p) { return p.age >= life; });

  const Vector3 position = object->Transform()->Position();
  const bool isDue = points.empty() || Distance(points.back().position, position) >= step;
  if (grows && isDue) Add({.position = position, .across = object->Transform()->TransformDirection(across)});
  if (destroysItself && points.empty() && !grows) object->DestroyAtFrameEnd();
}

void TrailRenderer::Declare(Declaration& d) {
  LineRenderer::Declare(d);
  FIELD(life);
  FIELD(step);
  FIELD(grows);
  FIELD(destroysItself);
  FIELD(across);
}

}  // namespace engine
