#include "engine/physics/Casts.h"
#include "engine/physics/MeshRay.h"
#include "engine/physics/SolverWorld.h"
#include "engine/physics/Way.h"

namespace engine::physics {

bool Wanted::Takes(const Collider& collider) const {
  if (!(uint32_t(mask) >> (collider.object->layer & 31) & 1) || (triggers == Triggers::Ignore && collider.IsTrigger()))
    return false;
  return !mover || (!collider.IsTrigger() && !Solver::Feels(collider) && Solver::Meet(*mover, collider));
}

namespace {

// Visits each wanted collider whose box lies on a way, the nearest box first, up to the nearest hit so far.
template <class F> class Walk {
 public:
  using Node = const btDbvtNode*;

  // margin: half the size of what moves
  Walk(const btVector3& from, const btVector3& to, const btVector3& margin, const CastHit& nearest, const Wanted& wanted, F visit)
      : way(from, to), margin(ToNumbers(margin)), nearest(nearest), wanted(wanted), visit(visit) {
    for (const btDbvt& tree : Solver::Get().World().broadphase.m_sets)
      if (tree.m_root && Enters(tree.m_root, nearest.fraction) <= nearest.fraction) NearestFirst(*this, tree.m_root, nearest.fraction);
  }
  static bool IsLeaf(Node node) { return node->isleaf(); }
  static std::pair<Node, Node> Halves(Node node) { return {node->childs[0], node->childs[1]}; }
  float Enters(Node node, float most) const { return Enters(node->volume.Mins(), node->volume.Maxs(), most); }
  void Visit(Node node) {
    const auto& proxy = *static_cast<const btBroadphaseProxy*>(node->data);
    if (!Reaches(proxy.m_aabbMin, proxy.m_aabbMax)) return;
    Solid& solid = Solid::Of(&proxy);
    for (size_t i = 0; i < solid.colliders.size(); ++i) {
      if (!wanted.Takes(*solid.colliders[i])) continue;                // most don't, and their place takes time
      const btTransform at = solid.PlaceOf(int(i));
      btVector3 low, high;
      if (solid.moving) solid.ShapeOf(int(i)).getAabb(at, low, high);
      if (!solid.moving || Reaches(low, high)) visit(solid, int(i), at);
    }
  }

 private:
  float Enters(const btVector3& low, const btVector3& high, float most) const {
    return way.Enters(ToNumbers(low) - margin, ToNumbers(high) + margin, most);
  }
  bool Reaches(const btVector3& low, const btVector3& high) const { return Enters(low, high, nearest.fraction) <= nearest.fraction; }

  const Way way;
  const Numbers margin;
  const CastHit& nearest;
  const Wanted& wanted;
  F visit;
};

struct NearestRay final : btCollisionWorld::RayResultCallback {
  btVector3 normal;
  NearestRay(float fraction) { m_closestHitFraction = fraction; }
  float addSingleResult(btCollisionWorld::LocalRayResult& hit, bool) override {
    m_collisionObject = hit.m_collisionObject;
    normal = hit.m_hitNormalLocal;                     // in the world, whatever its name
    return m_closestHitFraction = hit.m_hitFraction;
  }
};

struct NearestShape final : btCollisionWorld::ConvexResultCallback {
  const btCollisionShape& shape;
  const btTransform& at;
  const btVector3& way;
  const float against;
  btVector3 normal, point;
  int triangle = -1;
  bool any = false;
  NearestShape(float fraction, const btCollisionShape& shape, const btTransform& at, const btVector3& way, float against)
      : shape(shape), at(at), way(way), against(against * way.length()) {
    m_closestHitFraction = fraction;
  }
  float addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool) override {
    const int t = hit.m_localShapeInfo ? hit.m_localShapeInfo->m_triangleIndex : -1;
    const bool startsInside = hit.m_hitFraction <= 0, fromBehind = t >= 0 && (at.getBasis() * Across(shape, t)).dot(way) >= 0;
    const bool aslant = hit.m_hitNormalLocal.dot(way) > -against;
    if (startsInside || fromBehind || aslant || hit.m_hitFraction >= m_closestHitFraction) return m_closestHitFraction;
    any = true, triangle = t, normal = hit.m_hitNormalLocal, point = hit.m_hitPointLocal;              // in the world
    return m_closestHitFraction = hit.m_hitFraction;
  }
  // Of a mesh's triangle: across it, on the side from which it is solid.
  static btVector3 Across(const btCollisionShape& mesh, int triangle) {
    const btIndexedMesh& part =
        static_cast<const btTriangleIndexVertexArray*>(static_cast<const btTriangleMeshShape&>(mesh).getMeshInterface())
            ->getIndexedMeshArray()[0];
    const int* corners = reinterpret_cast<const int*>(part.m_triangleIndexBase + triangle * part.m_triangleIndexStride);
    const auto corner = [&](int i) -> const btVector3& {
      return *reinterpret_cast<const btVector3*>(part.m_vertexBase + corners[i] * part.m_vertexStride);
    };
    return (corner(1) - corner(0)).cross(corner(2) - corner(0));
  }
};

}  // namespace

// Exact, where the search for convex shapes loses decimetres on a box of some hundred metres.
static void CastRayAtBox(const btVector3& half, const btTransform& at, const btVector3& from, const btVector3& to, CastHit& nearest,
                         Collider* collider) {
  const btVector3 start = at.invXform(from), way = at.invXform(to) - start;
  float entry = -1, exit = nearest.fraction;
  btVector3 normal(0, 0, 0);
  for (int i = 0; i < 3; ++i) {
    if (way[i] == 0) {
      if (std::abs(start[i]) > half[i]) return;
      continue;
    }
    const float side = way[i] > 0 ? -half[i] : half[i], enters = (side - start[i]) / way[i];
    if (enters > entry) entry = enters, normal.setZero(), normal[i] = way[i] > 0 ? -1 : 1;
    exit = std::min(exit, (-side - start[i]) / way[i]);
  }
  if (entry >= 0 && entry <= exit) nearest = {entry, from.lerp(to, entry), at.getBasis() * normal, -1, collider};
}

void CastRayAt(Solid& solid, int child, const btTransform& at, const btVector3& from, const btVector3& to, CastHit& nearest) {
  const btCollisionShape& shape = solid.ShapeOf(child);
  if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE)
    return CastRayAtBox(static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin(), at, from, to, nearest,
                        solid.colliders[child]);
  if (shape.getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
    const btTransform toMesh = at.inverse();
    MeshHit hit{nearest.fraction, {}};
    CastRayAtMesh(static_cast<const btBvhTriangleMeshShape&>(shape), toMesh * from, toMesh * to, hit);
    if (hit.triangle >= 0)
      nearest = {hit.fraction, from.lerp(to, hit.fraction), at.getBasis() * hit.normal, hit.triangle, solid.colliders[child]};
    return;
  }
  NearestRay ray(nearest.fraction);
  btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), from), btTransform(btQuaternion::getIdentity(), to),
                                  &solid.object, &shape, at, ray);
  if (ray.hasHit())
    nearest = {ray.m_closestHitFraction, from.lerp(to, ray.m_closestHitFraction), ray.normal, -1, solid.colliders[child]};
}

void EachOnWay(const btVector3& from, const btVector3& to, const Wanted& wanted,
               const std::function<void(Solid& solid, int child, const btTransform& at)>& call) {
  const CastHit none;
  Walk(from, to, btVector3(0, 0, 0), none, wanted, std::cref(call));
}

CastHit CastRay(const btVector3& from, const btVector3& to, const Wanted& wanted) {
  CastHit nearest;
  Walk(from, to, btVector3(0, 0, 0), nearest, wanted, [&](Solid& solid, int child, const btTransform& at) {
    CastRayAt(solid, child, at, from, to, nearest);
  });
  return nearest;
}

void CastShapeAt(Solid& solid, int child, const btTransform& at, const btConvexShape& shape, const btTransform& from,
                 const btVector3& way, float against, CastHit& nearest) {
  NearestShape cast(nearest.fraction, solid.ShapeOf(child), at, way, against);
  const btTransform to(from.getBasis(), from.getOrigin() + way);
  btCollisionWorld::objectQuerySingle(&shape, from, to, &solid.object, &solid.ShapeOf(child), at, cast, 0);
  if (cast.any) nearest = {cast.m_closestHitFraction, cast.point, cast.normal, cast.triangle, solid.colliders[child]};
}

CastHit CastShape(const btConvexShape& shape, const btTransform& from, const btVector3& way, const Wanted& wanted) {
  CastHit nearest;
  btVector3 low, high;
  shape.getAabb(btTransform(from.getBasis()), low, high);
  const btVector3 half = (high - low) / 2, middle = from.getOrigin() + (high + low) / 2;
  Walk(middle, middle + way, half, nearest, wanted, [&](Solid& solid, int child, const btTransform& at) {
    CastShapeAt(solid, child, at, shape, from, way, wanted.against, nearest);
  });
  return nearest;
}

}  // namespace engine::physics
