#include "app/demos/DrawingCourse.h"
#include "content/tracks/PieceParts.h"
#include "engine/core/Core.h"
#include "engine/core/Hermite.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Renderer.h"

using namespace engine;
using content::Piece, content::TrackNode;

DrawingCourse::DrawingCourse(content::Area area, const std::vector<content::Shape>& shapes) {
  constexpr uint32_t firstVariant = 100;  // any number; different variants keep neighbouring pieces from looking alike
  Vector3 end(0);
  for (size_t i = 0; i < shapes.size(); ++i) {
    const Piece& piece = pieces.emplace_back(content::MakePiece(area, shapes[i], firstVariant + uint32_t(i)));
    origins.push_back(end);
    auto object = SceneObject::Create("piece " + std::to_string(i));
    object->Transform()->SetPosition(end);
    for (Mesh* mesh : {piece.road.get(), piece.land.get(), piece.scenery.get()}) {
      Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
      renderer->mesh = mesh;
      renderer->castsShadow = mesh != piece.road.get();
    }
    for (TrackNode node : piece.drivingLine) {
      if (node.isOnBranch) continue;
      node.position += end;
      nodes.push_back(node);
    }
    end += piece.exit;
  }
}

// The nodes are joined by a smooth curve.
TrackNode DrawingCourse::NodeAt(float z) const {
  size_t i = 1;
  while (i + 1 < nodes.size() && nodes[i].position.z < z) ++i;
  const TrackNode &previous = nodes[i - 1], &next = nodes[i];
  const float length = next.position.z - previous.position.z;

  // While z grows by `length`, the curve's parameter runs from 0 to 1. So the tangents have to be `length` long in the direction of
  // z.
  const Vector3 startTangent = previous.forward / previous.forward.z * length;
  const Vector3 endTangent = next.forward / next.forward.z * length;
  const auto positionAt = [&](float fraction) {
    return Hermite(previous.position, startTangent, next.position, endTangent, fraction);
  };
  const float fraction = (z - previous.position.z) / length;
  TrackNode node = previous;
  node.position = positionAt(fraction);
  node.forward = Normalized(positionAt(fraction + .01f) - positionAt(fraction - .01f));
  return node;
}

Vector3 DrawingCourse::LampsAt(Vector3 position) const {
  constexpr float brightness = .7f;  // chosen by eye
  size_t i = 0;
  while (i + 1 < pieces.size() && position.z > origins[i + 1].z) ++i;
  const Vector3 onCar = position + Vector3Up;  // 1 m above the road
  return content::LampLight(pieces[i].lamps, onCar - origins[i], Vector3Up) * brightness;
}
