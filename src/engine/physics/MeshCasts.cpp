#include "engine/physics/MeshCasts.h"
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include "engine/physics/Way.h"

namespace engine::physics {

namespace {

struct NearestTriangle final : btTriangleRaycastCallback {
  MeshHit& hit;
  NearestTriangle(const btVector3& from, const btVector3& to, MeshHit& hit)
      : btTriangleRaycastCallback(from, to, kF_FilterBackfaces), hit(hit) {
    m_hitFraction = hit.fraction;
  }
  float reportHit(const btVector3& normal, float fraction, int, int triangle) override {
    hit = {fraction, normal, {}, triangle};
    return fraction;
  }
};

// The library's tree of a mesh. Its boxes are whole numbers from 0 to 65535, so the ray is brought into their space.
class MeshTree {
 public:
  using Node = const btQuantizedBvhNode*;

  MeshTree(const btBvhTriangleMeshShape& mesh, const btVector3& from, const btVector3& to, NearestTriangle& nearest)
      : tree(*const_cast<btBvhTriangleMeshShape&>(mesh).getOptimizedBvh()), way(ToTree(from), ToTree(to)), nearest(nearest),
        part(static_cast<const btTriangleIndexVertexArray*>(mesh.getMeshInterface())->getIndexedMeshArray()[0]) {}
  Node Top() const { return &tree.getQuantizedNodeArray()[0]; }
  static bool IsLeaf(Node node) { return node->isLeafNode(); }
  static std::pair<Node, Node> Halves(Node node) {
    const Node first = node + 1;
    return {first, first + (first->isLeafNode() ? 1 : first->getEscapeIndex())};
  }
  float Enters(Node node, float most) const {
    return way.Enters(Corner(node->m_quantizedAabbMin), Corner(node->m_quantizedAabbMax), most);
  }
  void Visit(Node node) {
    const int triangle = node->getTriangleIndex();
    const int* indices = reinterpret_cast<const int*>(part.m_triangleIndexBase + triangle * part.m_triangleIndexStride);
    btVector3 corners[3];
    for (int i = 0; i < 3; ++i) corners[i] = *reinterpret_cast<const btVector3*>(part.m_vertexBase + indices[i] * part.m_vertexStride);
    nearest.processTriangle(corners, 0, triangle);
  }

 private:
  static Numbers Corner(const unsigned short* corner) {                // reads four, since what follows it is there too
    using Shorts = unsigned short __attribute__((vector_size(16)));
    using Wholes = int __attribute__((vector_size(16)));
    Shorts four{};
    std::memcpy(&four, corner, 8);
    return __builtin_convertvector((Wholes)__builtin_shuffle(four, Shorts{}, Shorts{0, 8, 1, 9, 2, 10, 3, 11}), Numbers);
  }
  btVector3 ToTree(const btVector3& point) const {
    constexpr unsigned short lowest[] = {0, 0, 0}, highest[] = {65535, 65535, 65535};
    const btVector3 low = tree.unQuantize(lowest), size = tree.unQuantize(highest) - low;
    return (point - low) / size * 65535;
  }

  btOptimizedBvh& tree;
  Way way;
  NearestTriangle& nearest;
  const btIndexedMesh& part;
};

// The search for the moment of impact takes long, so it is left out for triangles that can't stop the shape.
struct StoppingTriangle final : btTriangleConvexcastCallback {
  const btVector3& way;
  const float against;
  MeshHit& hit;
  StoppingTriangle(const btBvhTriangleMeshShape& mesh, const btTransform& at, const btConvexShape& shape, const btTransform& from,
                   const btVector3& way, float against, MeshHit& hit)
      : btTriangleConvexcastCallback(&shape, from, btTransform(from.getBasis(), from.getOrigin() + way), at, mesh.getMargin()),
        way(way), against(against * way.length()), hit(hit) {
    m_hitFraction = hit.fraction, m_allowedPenetration = 0;
  }
  void processTriangle(btVector3* corners, int part, int triangle) override {
    const btVector3 up = m_triangleToWorld.getBasis() * (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    const float rising = up.dot(way);
    if (rising >= 0) return;                           // from behind, or away
    const btVector3 lowest = m_convexShapeFrom * m_convexShape->localGetSupportingVertex(-up * m_convexShapeFrom.getBasis());
    const float height = up.dot(lowest - m_triangleToWorld * corners[0]), near = m_triangleCollisionMargin + .01f;
    if (height + rising <= near * up.length()) btTriangleConvexcastCallback::processTriangle(corners, part, triangle);
  }
  float reportHit(const btVector3& normal, const btVector3& point, float fraction, int, int triangle) override {
    const bool startsInside = fraction <= 0, aslant = normal.dot(way) > -against;
    if (!startsInside && !aslant && fraction < hit.fraction) hit = {fraction, normal, point, triangle};
    return hit.fraction;
  }
};

}  // namespace

void CastRayAtMesh(const btBvhTriangleMeshShape& mesh, const btVector3& from, const btVector3& to, MeshHit& hit) {
  NearestTriangle nearest(from, to, hit);
  MeshTree tree(mesh, from, to, nearest);
  NearestFirst(tree, tree.Top(), hit.fraction);
}

void CastShapeAtMesh(const btBvhTriangleMeshShape& mesh, const btTransform& at, const btConvexShape& shape, const btTransform& from,
                     const btVector3& way, float against, MeshHit& hit) {
  StoppingTriangle nearest(mesh, at, shape, from, way, against, hit);
  const btTransform toMesh = at.inverse();
  btVector3 low, high;
  shape.getAabb(btTransform(toMesh.getBasis() * from.getBasis()), low, high);
  const_cast<btBvhTriangleMeshShape&>(mesh).performConvexcast(&nearest, toMesh * from.getOrigin(), toMesh * (from.getOrigin() + way), low, high);
}

}  // namespace engine::physics
