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
  auto toWorld = [&](const Point& p) { return inWorld ? p.position : object->Transform()->TransformPoint(p.position); };
  bounds.center = toWorld(points[0]);
  for (const Point& p : points) bounds.Encapsulate(toWorld(p));
  bounds.extents += std::max(startWidth, endWidth);
  return bounds;
}

void LineRenderer::Paint(CameraDrawing& drawing) {
  struct RibbonVertex {
    Vector3 position;
    Vector4 band;  // side (-1 or 1), metres from the start, opacity, unused
    Vector4 color;
  };
  static std::vector<RibbonVertex> vertices;
  static VertexStream stream({3, 4, 4});
  static Owned<Material> defaultMaterial = Material::Create("Line");
  vertices.clear();
  const Matrix4 toWorld = inWorld ? Matrix4(1) : object->Transform()->LocalToWorld();
  const Vector3 start = LinearLight(Vector3(startColor.r, startColor.g, startColor.b)) * shine;
  const Vector3 end = LinearLight(Vector3(endColor.r, endColor.g, endColor.b)) * shine;
  float along = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const Point& p = points[i];
    const Vector3 position(toWorld * Vector4(p.position, 1));
    const Vector3 last = points[i ? i - 1 : 0].position, next = points[std::min(i + 1, points.size() - 1)].position;
    if (i) along += Distance(p.position, last);
    const float fraction = float(i) / float(points.size() - 1);
    const Vector3 across = p.across != Vector3(0)
        ? glm::mat3(toWorld) * p.across
        : Normalized(Cross(glm::mat3(toWorld) * (next - last), drawing.Values().eye - position));
    const Vector4 color(LerpUnclamped(start, end, fraction), LerpUnclamped(startColor.a, endColor.a, fraction));
    for (float side : {-1.f, 1.f})
      vertices.push_back({position + across * (side * LerpUnclamped(startWidth, endWidth, fraction) / 2),
          {side, along, p.strength * Opacity(p), 0}, color});
  }
  drawing.Use(SharedMaterial() ? *SharedMaterial() : *defaultMaterial, *this);
  stream.Send(vertices);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, GLsizei(vertices.size()));
  CameraDrawing::CountDraw(int(vertices.size()) - 2);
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

void TrailRenderer::AfterFrame() {
  for (Point& p : points) p.age += Clock::delta;
  points.erase(points.begin(), std::find_if(points.begin(), points.end(), [&](const Point& p) { return p.age < life; }));
  const Vector3 position = object->Transform()->Position();
  if (grows && (points.empty() || Distance(points.back().position, position) >= step)) {
    const Vector3 direction = across == Vector3(0) ? across : object->Transform()->TransformDirection(across);
    Add({position, direction, /*strength=*/1, /*age=*/0});
  }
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
