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
  Bounds box{object->Transform()->Position(), Vector3(0)};
  if (points.empty()) return box;
  auto at = [&](const Point& p) { return inWorld ? p.place : object->Transform()->TransformPoint(p.place); };
  box.center = at(points[0]);
  for (const Point& p : points) box.Encapsulate(at(p));
  box.extents += std::max(startWidth, endWidth);
  return box;
}

void LineRenderer::Paint(CameraDrawing& drawing) {
  struct Corner {
    Vector3 place;
    Vector4 band, colour;
  };
  static std::vector<Corner> corners;
  static VertexStream stream({3, 4, 4});
  static Owned<Material> defaultMaterial = Material::Create("Line");
  corners.clear();
  const Matrix4 place = inWorld ? Matrix4(1) : object->Transform()->LocalToWorld();
  const Vector3 start = LinearLight(Vector3(startColour.r, startColour.g, startColour.b)) * shine;
  const Vector3 end = LinearLight(Vector3(endColour.r, endColour.g, endColour.b)) * shine;
  float along = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const Point& p = points[i];
    const Vector3 at(place * Vector4(p.place, 1)), last = points[i ? i - 1 : 0].place,
                                                   next = points[std::min(i + 1, points.size() - 1)].place;
    if (i) along += Distance(p.place, last);
    const float share = float(i) / float(points.size() - 1);
    const Vector3 across = p.across != Vector3(0) ? glm::mat3(place) * p.across
                                                  : Normalized(Cross(glm::mat3(place) * (next - last), drawing.Values().eye - at));
    const Vector4 colour(LerpUnclamped(start, end, share), LerpUnclamped(startColour.a, endColour.a, share));
    for (float side : {-1.f, 1.f})
      corners.push_back({at + across * (side * LerpUnclamped(startWidth, endWidth, share) / 2),
          {side, along, p.strength * Fading(p), 0}, colour});
  }
  drawing.Use(SharedMaterial() ? *SharedMaterial() : *defaultMaterial, *this);
  stream.Send(corners);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, GLsizei(corners.size()));
  CameraDrawing::CountDraw(int(corners.size()) - 2);
}

void LineRenderer::Declare(Declaration& d) {
  Renderer::Declare(d);
  FIELD(startWidth);
  FIELD(endWidth);
  FIELD(startColour);
  FIELD(endColour);
  FIELD(shine);
  FIELD(inWorld);
}

void TrailRenderer::AfterFrame() {
  for (Point& p : points) p.age += Clock::delta;
  points.erase(points.begin(), std::find_if(points.begin(), points.end(), [&](const Point& p) { return p.age < life; }));
  const Vector3 now = object->Transform()->Position();
  if (grows && (points.empty() || Distance(points.back().place, now) >= step)) {
    const Vector3 way = across == Vector3(0) ? across : object->Transform()->TransformDirection(across);
    Add({now, way, 1, 0});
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
