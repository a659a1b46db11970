#include "engine/physics/MeshContacts.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <algorithm>
#include <cmath>

namespace engine::physics {

struct MeshContacts::Triangle {
  btVector3 corners[3];
  btVector3 low;
  btVector3 high;
};

struct MeshContacts::Points {
  btVector3 position[48];
  float height[48];  // above the triangle; negative: depth below it
  int count = 0;
  float deepest = -ContactMargin;
};

struct MeshContacts::ContactGroup {
  struct Point {
    btVector3 position;
    btVector3 normal;
    float height;
  };
  Point points[64];
  int count = 0;
  void Add(const Point& point) {
    if (count == 64) Reduce();
    points[count++] = point;
  }
  void Reduce();
};

namespace {

const btVector3 marginVector(MeshContacts::ContactMargin, MeshContacts::ContactMargin, MeshContacts::ContactMargin);

struct Create final : btCollisionAlgorithmCreateFunc {
  explicit Create(bool meshFirst) { m_swapped = meshFirst; }
  btCollisionAlgorithm* CreateCollisionAlgorithm(
      btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b) override {
    return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(MeshContacts))) MeshContacts(info, a, b, m_swapped);
  }
};

// Clips a polygon to the inner side of a plane; returns the new number of corners.
int ClipPolygon(const btVector3* from, int count, btVector3* to, const btVector3& outward, const btVector3& onPlane) {
  int cornerCount = 0;
  for (int i = 0; i < count; i++) {
    const btVector3 &a = from[i], &b = from[(i + 1) % count];
    float da = outward.dot(a - onPlane), db = outward.dot(b - onPlane);
    if (da <= 0) to[cornerCount++] = a;
    if ((da < 0 && db > 0) || (da > 0 && db < 0)) to[cornerCount++] = a.lerp(b, da / (da - db));
  }
  return cornerCount;
}

}  // namespace

void MeshContacts::Register(btCollisionDispatcher& dispatcher) {
  static Create bodyFirst(false), meshFirst(true);
  for (int shape : {CONVEX_HULL_SHAPE_PROXYTYPE, BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE, COMPOUND_SHAPE_PROXYTYPE}) {
    dispatcher.registerCollisionCreateFunc(shape, TRIANGLE_MESH_SHAPE_PROXYTYPE, &bodyFirst);
    dispatcher.registerCollisionCreateFunc(TRIANGLE_MESH_SHAPE_PROXYTYPE, shape, &meshFirst);
  }
}

MeshContacts::MeshContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
    const btCollisionObjectWrapper* b, bool meshFirst)
    : btActivatingCollisionAlgorithm(info, a, b),
      objectA(a->getCollisionObject()),
      objectB(b->getCollisionObject()),
      meshFirst(meshFirst) {}

MeshContacts::~MeshContacts() {
  for (auto* manifold : manifolds)
    if (manifold) m_dispatcher->releaseManifold(manifold);
}

void MeshContacts::getAllContactManifolds(btManifoldArray& list) {
  for (auto* manifold : manifolds)
    if (manifold) list.push_back(manifold);
}

// Triangles near the body, which are gathered once for all of its parts.
static std::vector<MeshContacts::Triangle> nearbyTriangles;

void MeshContacts::processCollision(
    const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info, btManifoldResult* result) {
  struct Gather final : btTriangleCallback {
    void processTriangle(btVector3* corners, int, int) override {
      Triangle& t = nearbyTriangles.emplace_back(Triangle{{corners[0], corners[1], corners[2]}, corners[0], corners[0]});
      for (int i : {1, 2}) {
        t.low.setMin(corners[i]);
        t.high.setMax(corners[i]);
      }
    }
  } gather;
  const auto *solid = meshFirst ? b : a, *mesh = meshFirst ? a : b;
  const btCollisionShape& shape = *solid->getCollisionShape();
  meshIndex = mesh->m_index;
  meshToWorld = mesh->getWorldTransform();
  body = btRigidBody::upcast(solid->getCollisionObject());
  stepTime = info.m_timeStep;
  out = result;

  for (auto* manifold : manifolds)
    if (manifold) manifold->clearManifold();
  nearbyTriangles.clear();
  btVector3 low, high;
  shape.getAabb(meshToWorld.inverseTimes(solid->getWorldTransform()), low, high);
  static_cast<const btConcaveShape*>(mesh->getCollisionShape())
      ->processAllTriangles(&gather, low - marginVector, high + marginVector);
  if (nearbyTriangles.empty()) return;
  if (shape.isCompound()) {
    const auto& compound = static_cast<const btCompoundShape&>(shape);
    for (int i = 0; i < compound.getNumChildShapes(); ++i)
      CollidePart(*compound.getChildShape(i), i, solid->getWorldTransform() * compound.getChildTransform(i));
  } else CollidePart(shape, solid->m_index, solid->getWorldTransform());
  result->setPersistentManifold(nullptr);
}

void MeshContacts::CollidePart(const btCollisionShape& part, int child, const btTransform& transform) {
  const bool isSphere = part.getShapeType() == SPHERE_SHAPE_PROXYTYPE;
  hull = isSphere ? nullptr : static_cast<const btPolyhedralConvexShape&>(part).getConvexPolyhedron();
  radius = isSphere ? static_cast<const btSphereShape&>(part).getRadius() : 0;
  partToWorld = transform;
  meshToPart = partToWorld.inverseTimes(meshToWorld);
  btVector3 low, high;
  part.getAabb(meshToPart.inverse(), low, high);
  low -= marginVector;
  high += marginVector;

  ContactGroup newGroups[GroupCount];
  groups = newGroups;
  for (const Triangle& t : nearbyTriangles) {
    if (!TestAabbAgainstAabb2(t.low, t.high, low, high)) continue;
    const btVector3 corners[3] = {meshToPart * t.corners[0], meshToPart * t.corners[1], meshToPart * t.corners[2]};
    btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    if (normal.length2() < 1e-12f) continue;
    normal.normalize();
    if (hull) CollideHull(corners, normal);
    else CollideSphere(corners, normal);
  }
  groups = nullptr;
  const size_t firstManifold = size_t(std::max(child, 0)) * GroupCount;
  for (int i = 0; i < GroupCount; i++) {
    if (!newGroups[i].count) continue;
    if (manifolds.size() < firstManifold + GroupCount) manifolds.resize(firstManifold + GroupCount);
    Report(newGroups[i], child, manifolds[firstManifold + i]);
  }
}

// A sphere only has contacts with faces, at its lowest point: neighbouring triangles cover the edges.
void MeshContacts::CollideSphere(const btVector3 (&corners)[3], const btVector3& normal) {
  float height = -normal.dot(corners[0]) - radius;
  // The sphere comes from behind if its centre is clearly below the triangle.
  if (height > ContactMargin || height < -1.5f * radius) return;
  btVector3 lowest = normal * -radius;
  for (int e = 0; e < 3; e++) {
    btVector3 outward = (corners[(e + 1) % 3] - corners[e]).cross(normal);
    if (outward.dot(lowest - corners[e]) > StepHeight * outward.length()) return;
  }
  Points points;
  points.position[0] = lowest;
  points.height[0] = height;
  points.count = 1;
  Add(points, normal);
}

void MeshContacts::CollideHull(const btVector3 (&corners)[3], const btVector3& normal) {
  float heights[64], lowest = BT_LARGE_FLOAT, centerHeight = normal.dot(hull->m_localCenter - corners[0]);
  for (int i = 0; i < hull->m_vertices.size(); i++) {
    heights[i] = normal.dot(hull->m_vertices[i] - corners[0]);
    lowest = std::min(lowest, heights[i]);
  }
  // The hull comes from behind if its centre is clearly below the triangle.
  bool fromBehind = centerHeight < (lowest - centerHeight) / 2;
  if (lowest > ContactMargin || fromBehind) return;

  Points points;
  for (int f = 0; f < hull->m_faces.size(); f++) {
    if (FaceNormal(f).dot(normal) > -0.5f) continue;  // only faces that point at the triangle
    const auto& indices = hull->m_faces[f].m_indices;
    btVector3 polygon[2][16];
    int count = std::min(12, indices.size()), buffer = 0;  // clipping adds up to three corners
    float low = BT_LARGE_FLOAT;
    for (int i = 0; i < count; i++) {
      polygon[0][i] = hull->m_vertices[indices[i]];
      low = std::min(low, heights[indices[i]]);
    }
    if (low > ContactMargin) continue;
    for (int e = 0; e < 3 && count; e++) {
      const btVector3 outward = (corners[(e + 1) % 3] - corners[e]).cross(normal);
      count = ClipPolygon(polygon[buffer], count, polygon[buffer ^ 1], outward, corners[e]);
      buffer ^= 1;
    }
    for (int i = 0; i < count && points.count < 48; i++) {
      float height = normal.dot(polygon[buffer][i] - corners[0]);
      if (height >= ContactMargin) continue;
      points.deepest = std::max(points.deepest, -height);
      points.position[points.count] = polygon[buffer][i];
      points.height[points.count] = height;
      ++points.count;
    }
  }
  if (points.count && !CameThroughAnotherSide(corners, normal, points)) Add(points, normal);
}

// True if the triangle has entered the hull through another side, more recently than the hull came through the triangle's face, or
// not deeper than a low step. Such a triangle is the next piece of a road or a low step, and contacts with its neighbours suffice.
bool MeshContacts::CameThroughAnotherSide(const btVector3 (&corners)[3], const btVector3& normal, const Points& points) const {
  btVector3 velocity(0, 0, 0);
  if (body)
    velocity = body->getVelocityInLocalPoint(partToWorld * points.position[0] - body->getWorldTransform().getOrigin()) *
        partToWorld.getBasis();
  auto stepsSinceEntry = [&](float depth, float speed) { return depth / (StepHeight + std::max(0.f, speed) * stepTime); };
  float throughFace = stepsSinceEntry(points.deepest + ContactMargin, -velocity.dot(normal));
  for (int f = 0; f < hull->m_faces.size(); f++) {
    btVector3 outward = FaceNormal(f);
    if (outward.dot(normal) <= -0.5f) continue;
    float depth =
        -std::min({outward.dot(corners[0]), outward.dot(corners[1]), outward.dot(corners[2])}) - hull->m_faces[f].m_plane[3];
    if (depth < StepHeight || stepsSinceEntry(depth, velocity.dot(outward)) < throughFace) return true;
  }
  return false;
}

void MeshContacts::Add(const Points& points, const btVector3& normal) {
  int i = 0;
  // 0.8: cosine of the greatest angle between the normals of a group
  while (i < GroupCount - 1 && groups[i].count && groups[i].points[0].normal.dot(normal) < 0.8f) i++;
  for (int k = 0; k < points.count; k++) groups[i].Add({points.position[k], normal, points.height[k]});
}

// Keeps the deepest point and the three that span the largest area with it. The manifold would keep any four,
// on which a body could tip over.
void MeshContacts::ContactGroup::Reduce() {
  if (count <= 4) return;
  const Point& deepest = *std::min_element(points, points + count, [](auto& a, auto& b) { return a.height < b.height; });
  const Point& furthest = *std::max_element(points, points + count,
      [&](auto& a, auto& b) { return a.position.distance2(deepest.position) < b.position.distance2(deepest.position); });
  const btVector3 across = deepest.normal.cross(furthest.position - deepest.position);
  auto [left, right] = std::minmax_element(
      points, points + count, [&](auto& a, auto& b) { return across.dot(a.position) < across.dot(b.position); });
  const Point kept[] = {deepest, furthest, *left, *right};
  std::copy(kept, kept + 4, points);
  count = 4;
}

void MeshContacts::Report(ContactGroup& group, int child, btPersistentManifold*& manifold) {
  group.Reduce();
  if (!manifold) manifold = m_dispatcher->getNewManifold(objectA, objectB);
  out->setPersistentManifold(manifold);
  // The result may have the two bodies in the opposite order.
  bool meshIsA = out->getBody0Internal() == (meshFirst ? objectA : objectB);
  out->setShapeIdentifiersA(-1, meshIsA ? meshIndex : child);
  out->setShapeIdentifiersB(-1, meshIsA ? child : meshIndex);
  for (int i = 0; i < group.count; i++) {
    const ContactGroup::Point& point = group.points[i];
    btVector3 worldNormal = partToWorld.getBasis() * point.normal;
    if (meshFirst) out->addContactPoint(-worldNormal, partToWorld * point.position, point.height);
    else out->addContactPoint(worldNormal, partToWorld * (point.position - point.normal * point.height), point.height);
  }
}

btVector3 MeshContacts::FaceNormal(int face) const {
  const float* plane = hull->m_faces[face].m_plane;
  return {plane[0], plane[1], plane[2]};
}

}  // namespace engine::physics
