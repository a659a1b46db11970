#include "app/demos/DrawingCourse.h"
#include "content/tracks/PieceParts.h"
#include "engine/core/Core.h"
#include "engine/core/Hermite.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Renderer.h"

using namespace engine;
using content::Piece;

DrawingCourse::DrawingCourse(content::Area area, const std::vector<content::Shape>& shapes) {
  Vector3 origin(0);
  uint32_t variant = 100;  // any number; different variants keep neighbouring pieces from looking alike
  for (const content::Shape shape : shapes) {
    const Piece& piece = pieces.emplace_back(content::MakePiece(area, shape, variant++));
    origins.push_back(origin);
    Draw(piece, origin);
    for (const content::TrackNode& node : piece.drivingLine)
      if (!node.isOnBranch) nodes.push_back({origin + node.position, node.forward});
    origin += piece.exit;
  }
}

void DrawingCourse::Draw(const Piece& piece, Vector3 origin) {
  const Ref<SceneObject> object = SceneObject::Create("piece");
  object->Transform()->SetPosition(origin);
  for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) {
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->mesh = mesh;
    renderer->castsShadow = mesh != piece.road.get();
  }
}

DrawingCourse::Point DrawingCourse::PointAt(float z) const {
  size_t i = 1;
  while (i + 1 < nodes.size() && nodes[i].position.z < z) ++i;
  const Point &previous = nodes[i - 1], &next = nodes[i];

  // Tangents are the change of the position while the fraction grows from 0 to 1. Meanwhile, z grows by `length`.
  const float length = next.position.z - previous.position.z;
  const Vector3 startTangent = previous.forward / previous.forward.z * length;
  const Vector3 endTangent = next.forward / next.forward.z * length;
  const auto positionAt = [&](float fraction) {
    return Hermite(previous.position, startTangent, next.position, endTangent, fraction);
  };

  const float fraction = (z - previous.position.z) / length;
  constexpr float step = .01f;  // fraction to each side, over which the direction is measured
  return {positionAt(fraction), Normalized(positionAt(fraction + step) - positionAt(fraction - step))};
}

Vector3 DrawingCourse::LampsAt(Vector3 position) const {
  constexpr float brightness = .7f;  // chosen by eye
  size_t i = 0;
  while (i + 1 < pieces.size() && position.z > origins[i + 1].z) ++i;
  const Vector3 onCar = position + Vector3Up;  // 1 m above the road
  return content::LampLight(pieces[i].lamps, onCar - origins[i], Vector3Up) * brightness;
}
