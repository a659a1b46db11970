#include "engine/physics/MeshContacts.h"
#include "engine/physics/PaddedShape.h"
#include "engine/physics/TriangleContacts.h"

namespace engine::physics {

namespace {
// A triangle with its bounding box, in the mesh's own space.
struct NearbyTriangle {
  btVector3 corners[3];
  btVector3 low;
  btVector3 high;
};
}  // namespace

void MeshContacts::Register(btCollisionDispatcher& dispatcher) {
  for (int bodyShape : {CONVEX_HULL_SHAPE_PROXYTYPE, BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE, COMPOUND_SHAPE_PROXYTYPE})
    RegisterAlgorithm<MeshContacts>(dispatcher, TRIANGLE_MESH_SHAPE_PROXYTYPE, bodyShape);
}

MeshContacts::~MeshContacts() {
  for (btPersistentManifold* manifold : manifolds)
    if (manifold) m_dispatcher->releaseManifold(manifold);
}

void MeshContacts::getAllContactManifolds(btManifoldArray& list) {
  for (btPersistentManifold* manifold : manifolds)
    if (manifold) list.push_back(manifold);
}

// ---- finding contacts

// Replaces the list by the triangles near the body.
static void FindTriangles(
    const btCollisionObjectWrapper& mesh, const btCollisionObjectWrapper& body, std::vector<NearbyTriangle>& triangles) {
  struct Collector final : btTriangleCallback {
    std::vector<NearbyTriangle>& triangles;
    explicit Collector(std::vector<NearbyTriangle>& triangles) : triangles(triangles) {}
    void processTriangle(btVector3* corners, int, int) override {
      NearbyTriangle triangle{.corners = {corners[0], corners[1], corners[2]}, .low = corners[0], .high = corners[0]};
      for (int i : {1, 2}) {
        triangle.low.setMin(corners[i]);
        triangle.high.setMax(corners[i]);
      }
      triangles.push_back(triangle);
    }
  } collector(triangles);

  btVector3 low, high;
  body.getCollisionShape()->getAabb(mesh.getWorldTransform().inverseTimes(body.getWorldTransform()), low, high);
  triangles.clear();
  static_cast<const btConcaveShape*>(mesh.getCollisionShape())
      ->processAllTriangles(&collector, low - ContactMargins(), high + ContactMargins());
}

// Adds the triangles that are near this part of the body.
static void AddTriangles(TriangleContacts& contacts, const btCollisionShape& part, const btTransform& meshToPart,
    const std::vector<NearbyTriangle>& triangles) {
  btVector3 low, high;  // bounding box of the part, in the mesh's own space
  part.getAabb(meshToPart.inverse(), low, high);
  low -= ContactMargins();
  high += ContactMargins();
  for (const NearbyTriangle& triangle : triangles) {
    const auto& [a, b, c] = triangle.corners;
    if (TestAabbAgainstAabb2(triangle.low, triangle.high, low, high))
      contacts.AddTriangle(meshToPart * a, meshToPart * b, meshToPart * c);
  }
}

// Tells the solver which parts of the two objects the next contacts belong to.
static void SetIndices(btManifoldResult& result, const btCollisionObjectWrapper& mesh, int bodyPart) {
  // The result may have the two objects in the opposite order.
  const bool isMeshFirst = result.getBody0Internal() == mesh.getCollisionObject();
  result.setShapeIdentifiersA(-1, isMeshFirst ? mesh.m_index : bodyPart);
  result.setShapeIdentifiersB(-1, isMeshFirst ? bodyPart : mesh.m_index);
}

void MeshContacts::FindContacts(const btCollisionObjectWrapper& mesh, const btCollisionObjectWrapper& body,
    const btDispatcherInfo& info, btManifoldResult& result) {
  for (btPersistentManifold* manifold : manifolds)
    if (manifold) manifold->clearManifold();
  static std::vector<NearbyTriangle> triangles;  // keeps its memory; all bodies are in one thread
  FindTriangles(mesh, body, triangles);
  if (triangles.empty()) return;

  // index: of the part within a compound; usually -1 for a body that is no compound
  const auto collidePart = [&](const btCollisionShape& part, const btTransform& partToWorld, int index) {
    TriangleContacts contacts(part, partToWorld, btRigidBody::upcast(body.getCollisionObject()), info.m_timeStep);
    AddTriangles(contacts, part, partToWorld.inverseTimes(mesh.getWorldTransform()), triangles);
    SetIndices(result, mesh, index);
    Report(contacts, partToWorld, std::max(index, 0), result);
  };
  const btCollisionShape& shape = *body.getCollisionShape();
  const btTransform& toWorld = body.getWorldTransform();
  if (shape.isCompound()) {
    const auto& compound = static_cast<const btCompoundShape&>(shape);
    for (int i = 0; i < compound.getNumChildShapes(); ++i)
      collidePart(*compound.getChildShape(i), toWorld * compound.getChildTransform(i), i);
  } else collidePart(shape, toWorld, body.m_index);
  result.setPersistentManifold(nullptr);
}

void MeshContacts::Report(TriangleContacts& contacts, const btTransform& partToWorld, int part, btManifoldResult& result) {
  constexpr int groupCount = TriangleContacts::groupCount;
  const size_t firstManifold = size_t(part * groupCount);
  if (manifolds.size() < firstManifold + groupCount) manifolds.resize(firstManifold + groupCount);
  for (int i = 0; i < groupCount; ++i) {
    ContactGroup& group = contacts.groups[i];
    if (group.count == 0) continue;
    group.Reduce();
    btPersistentManifold*& manifold = manifolds[firstManifold + i];
    if (!manifold) manifold = NewManifold();
    result.setPersistentManifold(manifold);
    for (int k = 0; k < group.count; ++k) {
      const auto& [position, normal, height] = group.points[k];
      AddContact(result,
          {
              .normal = partToWorld.getBasis() * normal,
              .onSurface = partToWorld * (position - normal * height),
              .onOther = partToWorld * position,
              .gap = height,
          });
    }
  }
}

}  // namespace engine::physics
