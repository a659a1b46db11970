#include "engine/physics/MeshContacts.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <algorithm>
#include <cmath>

namespace engine::physics {

struct MeshContacts::Triangle {
  btVector3 corners[3], low, high;
};

struct MeshContacts::Points {
  btVector3 at[48];
  float height[48];  // above the triangle; negative: depth below it
  int count = 0;
  float deepest = -ContactMargin;
};

struct MeshContacts::Side {
  struct Point {
    btVector3 at, up;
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

const btVector3 around(MeshContacts::ContactMargin, MeshContacts::ContactMargin, MeshContacts::ContactMargin);

struct Create final : btCollisionAlgorithmCreateFunc {
  explicit Create(bool meshFirst) { m_swapped = meshFirst; }
  btCollisionAlgorithm* CreateCollisionAlgorithm(
      btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b) override {
    return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(MeshContacts))) MeshContacts(info, a, b, m_swapped);
  }
};

// Clips a polygon to the inner side of a plane; returns the new number of corners.
int Clip(const btVector3* from, int count, btVector3* to, const btVector3& outward, const btVector3& onPlane) {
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
      first(a->getCollisionObject()),
      second(b->getCollisionObject()),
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
static std::vector<MeshContacts::Triangle> nearBody;

void MeshContacts::processCollision(
    const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info, btManifoldResult* result) {
  struct Gather final : btTriangleCallback {
    void processTriangle(btVector3* corners, int, int) override {
      Triangle& t = nearBody.emplace_back(Triangle{{corners[0], corners[1], corners[2]}, corners[0], corners[0]});
      for (int i : {1, 2}) {
        t.low.setMin(corners[i]);
        t.high.setMax(corners[i]);
      }
    }
  } gather;
  const auto *solid = meshFirst ? b : a, *mesh = meshFirst ? a : b;
  const btCollisionShape& shape = *solid->getCollisionShape();
  meshChild = mesh->m_index;
  onMesh = mesh->getWorldTransform();
  body = btRigidBody::upcast(solid->getCollisionObject());
  stepTime = info.m_timeStep;
  out = result;

  for (auto* manifold : manifolds)
    if (manifold) manifold->clearManifold();
  nearBody.clear();
  btVector3 low, high;
  shape.getAabb(onMesh.inverseTimes(solid->getWorldTransform()), low, high);
  static_cast<const btConcaveShape*>(mesh->getCollisionShape())->processAllTriangles(&gather, low - around, high + around);
  if (nearBody.empty()) return;
  if (shape.isCompound()) {
    const auto& whole = static_cast<const btCompoundShape&>(shape);
    for (int i = 0; i < whole.getNumChildShapes(); ++i)
      Touch(*whole.getChildShape(i), i, solid->getWorldTransform() * whole.getChildTransform(i));
  } else Touch(shape, solid->m_index, solid->getWorldTransform());
  result->setPersistentManifold(nullptr);
}

void MeshContacts::Touch(const btCollisionShape& part, int child, const btTransform& at) {
  const bool ball = part.getShapeType() == SPHERE_SHAPE_PROXYTYPE;
  hull = ball ? nullptr : static_cast<const btPolyhedralConvexShape&>(part).getConvexPolyhedron();
  radius = ball ? static_cast<const btSphereShape&>(part).getRadius() : 0;
  toWorld = at;
  toBody = toWorld.inverseTimes(onMesh);
  btVector3 low, high;
  part.getAabb(toBody.inverse(), low, high);
  low -= around;
  high += around;

  Side found[Sides];
  sides = found;
  for (const Triangle& t : nearBody) {
    if (!TestAabbAgainstAabb2(t.low, t.high, low, high)) continue;
    const btVector3 corners[3] = {toBody * t.corners[0], toBody * t.corners[1], toBody * t.corners[2]};
    btVector3 up = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    if (up.length2() < 1e-12f) continue;
    up.normalize();
    if (hull) TouchHull(corners, up);
    else TouchBall(corners, up);
  }
  sides = nullptr;
  const size_t first = size_t(std::max(child, 0)) * Sides;
  for (int i = 0; i < Sides; i++) {
    if (!found[i].count) continue;
    if (manifolds.size() < first + Sides) manifolds.resize(first + Sides);
    Report(found[i], child, manifolds[first + i]);
  }
}

// A sphere only has contacts with faces, at its lowest point: neighbouring triangles cover the edges.
void MeshContacts::TouchBall(const btVector3 (&corners)[3], const btVector3& up) {
  float height = -up.dot(corners[0]) - radius;
  if (height > ContactMargin || height < -1.5f * radius) return;
  btVector3 lowest = up * -radius;
  for (int e = 0; e < 3; e++) {
    btVector3 outward = (corners[(e + 1) % 3] - corners[e]).cross(up);
    if (outward.dot(lowest - corners[e]) > LowStep * outward.length()) return;
  }
  Points points;
  points.at[0] = lowest;
  points.height[0] = height;
  points.count = 1;
  Add(points, up);
}

void MeshContacts::TouchHull(const btVector3 (&corners)[3], const btVector3& up) {
  float heights[64], lowest = BT_LARGE_FLOAT, centre = up.dot(hull->m_localCenter - corners[0]);
  for (int i = 0; i < hull->m_vertices.size(); i++)
    lowest = std::min(lowest, heights[i] = up.dot(hull->m_vertices[i] - corners[0]));
  bool fromBehind = centre < (lowest - centre) / 2;
  if (lowest > ContactMargin || fromBehind) return;

  Points points;
  for (int f = 0; f < hull->m_faces.size(); f++) {
    if (Outward(f).dot(up) > -0.5f) continue;  // only faces that point at the triangle
    const auto& indices = hull->m_faces[f].m_indices;
    btVector3 polygon[2][16];
    int count = std::min(12, indices.size()), side = 0;
    float low = BT_LARGE_FLOAT;
    for (int i = 0; i < count; i++) {
      polygon[0][i] = hull->m_vertices[indices[i]];
      low = std::min(low, heights[indices[i]]);
    }
    if (low > ContactMargin) continue;
    for (int e = 0; e < 3 && count; e++, side ^= 1)
      count = Clip(polygon[side], count, polygon[side ^ 1], (corners[(e + 1) % 3] - corners[e]).cross(up), corners[e]);
    for (int i = 0; i < count && points.count < 48; i++) {
      float height = up.dot(polygon[side][i] - corners[0]);
      if (height >= ContactMargin) continue;
      points.deepest = std::max(points.deepest, -height);
      points.at[points.count] = polygon[side][i];
      points.height[points.count++] = height;
    }
  }
  if (points.count && !CameThroughAnotherSide(corners, up, points)) Add(points, up);
}

// True if the triangle has entered the hull through another side, more recently than the hull came through the triangle's face, or
// not deeper than a low step. Such a triangle is the next piece of a road or a low step, and contacts with its neighbours suffice.
bool MeshContacts::CameThroughAnotherSide(const btVector3 (&corners)[3], const btVector3& up, const Points& points) const {
  btVector3 velocity(0, 0, 0);
  if (body)
    velocity = body->getVelocityInLocalPoint(toWorld * points.at[0] - body->getWorldTransform().getOrigin()) * toWorld.getBasis();
  auto steps = [&](float depth, float speed) { return depth / (LowStep + std::max(0.f, speed) * stepTime); };
  float throughFace = steps(points.deepest + ContactMargin, -velocity.dot(up));
  for (int f = 0; f < hull->m_faces.size(); f++) {
    btVector3 outward = Outward(f);
    if (outward.dot(up) <= -0.5f) continue;
    float depth =
        -std::min({outward.dot(corners[0]), outward.dot(corners[1]), outward.dot(corners[2])}) - hull->m_faces[f].m_plane[3];
    if (depth < LowStep || steps(depth, velocity.dot(outward)) < throughFace) return true;
  }
  return false;
}

void MeshContacts::Add(const Points& points, const btVector3& up) {
  int i = 0;
  while (i < Sides - 1 && sides[i].count && sides[i].points[0].up.dot(up) < 0.8f) i++;
  for (int k = 0; k < points.count; k++) sides[i].Add({points.at[k], up, points.height[k]});
}

// Keeps the deepest point and the three that span the largest area with it. The manifold would keep any four,
// on which a body could tip over.
void MeshContacts::Side::Reduce() {
  if (count <= 4) return;
  const Point& deepest = *std::min_element(points, points + count, [](auto& a, auto& b) { return a.height < b.height; });
  const Point& furthest = *std::max_element(
      points, points + count, [&](auto& a, auto& b) { return a.at.distance2(deepest.at) < b.at.distance2(deepest.at); });
  const btVector3 across = deepest.up.cross(furthest.at - deepest.at);
  auto [left, right] =
      std::minmax_element(points, points + count, [&](auto& a, auto& b) { return across.dot(a.at) < across.dot(b.at); });
  const Point kept[] = {deepest, furthest, *left, *right};
  std::copy(kept, kept + 4, points);
  count = 4;
}

void MeshContacts::Report(Side& side, int child, btPersistentManifold*& manifold) {
  side.Reduce();
  if (!manifold) manifold = m_dispatcher->getNewManifold(first, second);
  out->setPersistentManifold(manifold);
  // The result may have the two bodies in the opposite order.
  bool meshIsA = out->getBody0Internal() == (meshFirst ? first : second);
  out->setShapeIdentifiersA(-1, meshIsA ? meshChild : child);
  out->setShapeIdentifiersB(-1, meshIsA ? child : meshChild);
  for (int i = 0; i < side.count; i++) {
    const Side::Point& point = side.points[i];
    btVector3 normal = toWorld.getBasis() * point.up;
    if (meshFirst) out->addContactPoint(-normal, toWorld * point.at, point.height);
    else out->addContactPoint(normal, toWorld * (point.at - point.up * point.height), point.height);
  }
}

btVector3 MeshContacts::Outward(int face) const {
  const float* plane = hull->m_faces[face].m_plane;
  return {plane[0], plane[1], plane[2]};
}

}  // namespace engine::physics
