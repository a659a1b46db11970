#include "engine/render/DrawnMesh.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Card.h"
#include "engine/render/Display.h"

namespace engine {

void Append(Mesh& to, const Mesh& from, const Matrix4& place) {
  const glm::mat3 turn(place);
  const uint32_t first = uint32_t(to.vertices.size());
  for (Vertex vertex : from.vertices) {
    vertex.position = Vector3(place * Vector4(vertex.position, 1));
    vertex.normal = Normalized(turn * vertex.normal);
    to.vertices.push_back(vertex);
  }
  for (uint32_t corner : from.triangles) to.triangles.push_back(first + corner);
}

void OnlyDrawn(Mesh& mesh) {
  mesh.onCard = std::make_shared<MeshOnCard>();
  mesh.onCard->isOnlyCopy = true;
  mesh.onCard->corners = int(mesh.triangles.size());
  if (!Display::IsOpen()) FreeVertices(mesh);
}

void PutOnCard(Mesh& mesh) {
  if (Display::IsOpen() && !IsEmpty(mesh)) OnCard(mesh);
  if (mesh.farCopy) PutOnCard(*mesh.farCopy);
}

size_t CountTriangles(const Mesh& mesh) {
  return (mesh.triangles.empty() && mesh.onCard ? size_t(mesh.onCard->corners) : mesh.triangles.size()) / 3;
}

static void AddDrawnCopies(Mesh& mesh) {
  mesh.AddFarCopies();
  for (Mesh* copy = mesh.farCopy.get(); copy; copy = copy->farCopy.get()) OnlyDrawn(*copy);
}

void AddFarCopies(Mesh& mesh) {
  if (Display::IsOpen()) AddDrawnCopies(mesh);
}

void ThrowShadowOf(Mesh& mesh, const Mesh& whole) {
  mesh.shadow = whole.Coarser(.12f);
  if (Display::IsOpen()) mesh.shadow->AddFarCopies({.2f, .35f});
}

void AddFarCopiesLater(Mesh& mesh) {
  if (!Display::IsOpen()) return;
  if (!Clock::isMeasured) return AddDrawnCopies(mesh);
  static Workers workers("Far copies", 1);
  const std::shared_ptr<Mesh> copy = Owned<Mesh>(new Mesh);
  copy->name = mesh.name;
  copy->vertices = mesh.vertices;
  copy->triangles = mesh.triangles;
  copy->parts = mesh.parts;
  workers.Run([copy, to = Ref<Mesh>(&mesh), version = mesh.version] {
    AddDrawnCopies(*copy);
    MainThread::Later([copy, to, version] {
      if (to && to->version == version) to->farCopy = std::move(copy->farCopy);
    });
  });
}

}  // namespace engine
