#include "engine/physics/TriangleContacts.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <algorithm>
#include "engine/physics/PaddedShape.h"
#include "engine/physics/Shapes.h"

namespace engine::physics {

static constexpr float stepHeight = .05f;  // m; bodies pass over lower steps

// ---- groups

void ContactGroup::Add(const Point& point) {
  if (count == maxPoints) Reduce();
  points[count] = point;
  ++count;
}

void ContactGroup::Reduce() {
  if (count <= 4) return;
  const Point& deepest = *std::min_element(points, points + count, [](auto& a, auto& b) { return a.height < b.height; });
  const Point& furthest = *std::max_element(points, points + count,
      [&](auto& a, auto& b) { return a.position.distance2(deepest.position) < b.position.distance2(deepest.position); });
  const btVector3 across = deepest.normal.cross(furthest.position - deepest.position);
  const auto [left, right] = std::minmax_element(
      points, points + count, [&](auto& a, auto& b) { return across.dot(a.position) < across.dot(b.position); });
  const Point kept[] = {deepest, furthest, *left, *right};
  std::copy(kept, kept + 4, points);
  count = 4;
}

// Returns the first group that is empty or has this direction. The last group takes all other directions.
ContactGroup& TriangleContacts::GroupFor(const btVector3& normal) {
  constexpr float minCosine = .8f;  // between the normals of a group
  for (int i = 0; i < groupCount - 1; ++i) {
    const bool isEmpty = groups[i].count == 0;
    if (isEmpty || groups[i].points[0].normal.dot(normal) >= minCosine) return groups[i];
  }
  return groups[groupCount - 1];
}

namespace {

struct Triangle {
  btVector3 corners[3];
  btVector3 normal;

  float HeightOf(const btVector3& point) const { return normal.dot(point - corners[0]); }
  // Returns a vector that points away from the triangle, along its plane. Its length isn't 1.
  btVector3 OutwardFrom(int edge) const { return (corners[(edge + 1) % 3] - corners[edge]).cross(normal); }
};

// The contact points of a shape with a single triangle.
struct TrianglePoints {
  static constexpr int maxPoints = 48;  // further points are ignored
  ContactGroup::Point points[maxPoints];
  int count = 0;
  float depth = -ContactMargin;  // m, of the deepest point; negative if all points are above the triangle

  void Add(const ContactGroup::Point& point) {
    if (count == maxPoints) return;
    points[count] = point;
    ++count;
    depth = std::max(depth, -point.height);
  }
};

struct Polygon {
  static constexpr int maxFaceCorners = 12;  // further corners of a face are ignored
  btVector3 corners[maxFaceCorners + 4];     // clipping a face adds up to three corners
  int count = 0;

  void Add(const btVector3& corner) {
    corners[count] = corner;
    ++count;
  }
};

}  // namespace

// ---- spheres

// Returns the lowest point of a sphere, if it touches the triangle. Edges need no contacts, since neighbouring triangles cover
// them.
static TrianglePoints CollideSphere(float radius, const Triangle& triangle) {
  TrianglePoints points;
  const btVector3 center(0, 0, 0);  // the origin of the shape's space
  const btVector3 lowest = triangle.normal * -radius;
  const float height = triangle.HeightOf(center) - radius;  // of the lowest point
  const float minHeight = -1.5f * radius;  // the centre is half a radius below the triangle: the sphere comes from behind
  if (height > ContactMargin || height < minHeight) return points;

  for (int edge = 0; edge < 3; ++edge) {
    const btVector3 outward = triangle.OutwardFrom(edge);
    const bool isBesideTriangle = outward.dot(lowest - triangle.corners[edge]) > stepHeight * outward.length();
    if (isBesideTriangle) return points;
  }
  points.Add({.position = lowest, .normal = triangle.normal, .height = height});
  return points;
}

// ---- hulls and boxes

static btVector3 NormalOf(const btFace& side) { return {side.m_plane[0], side.m_plane[1], side.m_plane[2]}; }

// Returns true if the normals of two surfaces are opposite, or differ from that by up to 60°.
static bool FaceEachOther(const btFace& side, const Triangle& triangle) { return NormalOf(side).dot(triangle.normal) <= -.5f; }

// Removes the part of a polygon that is outside of a plane.
static Polygon Clip(const Polygon& polygon, const btVector3& outward, const btVector3& onPlane) {
  Polygon clipped;
  for (int i = 0; i < polygon.count; ++i) {
    const btVector3& a = polygon.corners[i];
    const btVector3& b = polygon.corners[(i + 1) % polygon.count];
    const float heightA = outward.dot(a - onPlane);
    const float heightB = outward.dot(b - onPlane);
    if (heightA <= 0) clipped.Add(a);
    const bool isCrossing = (heightA < 0 && heightB > 0) || (heightA > 0 && heightB < 0);
    if (isCrossing) clipped.Add(a.lerp(b, heightA / (heightA - heightB)));
  }
  return clipped;
}

// Cuts a side of the hull to the triangle's outline, as seen along the triangle's normal. Returns an empty polygon if the side is
// too high for contacts. heights: of the hull's vertices above the triangle
static Polygon ClipSide(const btConvexPolyhedron& hull, const btFace& side, const Triangle& triangle, const float* heights) {
  Polygon polygon;
  float lowest = BT_LARGE_FLOAT;
  const int cornerCount = std::min(Polygon::maxFaceCorners, side.m_indices.size());
  for (int i = 0; i < cornerCount; ++i) {
    const int vertex = side.m_indices[i];
    polygon.Add(hull.m_vertices[vertex]);
    lowest = std::min(lowest, heights[vertex]);
  }
  if (lowest > ContactMargin) return {};
  for (int edge = 0; edge < 3 && polygon.count > 0; ++edge)
    polygon = Clip(polygon, triangle.OutwardFrom(edge), triangle.corners[edge]);
  return polygon;
}

static TrianglePoints CollideHull(const btConvexPolyhedron& hull, const Triangle& triangle) {
  TrianglePoints points;
  float heights[MaxHullVertices];  // of the hull's vertices above the triangle
  const int vertexCount = hull.m_vertices.size();
  for (int i = 0; i < vertexCount; ++i) heights[i] = triangle.HeightOf(hull.m_vertices[i]);
  const float lowest = *std::min_element(heights, heights + vertexCount);
  // As with spheres, the hull comes from behind if its centre is clearly below the triangle.
  const float centerHeight = triangle.HeightOf(hull.m_localCenter);
  const float halfHeight = centerHeight - lowest;
  const bool isFromBehind = centerHeight < -halfHeight / 2;
  if (lowest > ContactMargin || isFromBehind) return points;

  for (int i = 0; i < hull.m_faces.size(); ++i) {
    const btFace& side = hull.m_faces[i];
    if (!FaceEachOther(side, triangle)) continue;
    const Polygon polygon = ClipSide(hull, side, triangle, heights);
    for (int k = 0; k < polygon.count; ++k) {
      const btVector3& corner = polygon.corners[k];
      const float height = triangle.HeightOf(corner);
      if (height < ContactMargin) points.Add({.position = corner, .normal = triangle.normal, .height = height});
    }
  }
  return points;
}

// Returns true if the hull has reached the triangle over its edge instead of from its front, or if the triangle belongs to a low
// ledge. Contacts with the neighbouring triangles suffice then. Example: a car drives on one piece of road, and its front has just
// reached the next piece. velocity: of the hull at the triangle, in m/s
static bool CameThroughAnotherSide(
    const btConvexPolyhedron& hull, const Triangle& triangle, float depth, const btVector3& velocity, float stepTime) {
  // Estimates how many physics steps ago two surfaces met, from their overlap and speed. stepHeight is added to the distance per
  // physics step, so that the estimate is also useful for a body at rest.
  const auto stepsSinceEntry = [&](float overlap, float speed) { return overlap / (stepHeight + std::max(0.f, speed) * stepTime); };

  const float throughFront = stepsSinceEntry(depth + ContactMargin, -velocity.dot(triangle.normal));
  for (int i = 0; i < hull.m_faces.size(); ++i) {
    const btFace& side = hull.m_faces[i];
    if (FaceEachOther(side, triangle)) continue;
    const btVector3 outward = NormalOf(side);
    const auto& [a, b, c] = triangle.corners;
    const float deepestCorner = std::min({outward.dot(a), outward.dot(b), outward.dot(c)});
    const float sideDepth = -deepestCorner - side.m_plane[3];  // of the triangle below the side's plane
    const bool isLowLedge = sideDepth < stepHeight;
    const bool cameMoreRecently = stepsSinceEntry(sideDepth, velocity.dot(outward)) < throughFront;
    if (isLowLedge || cameMoreRecently) return true;
  }
  return false;
}

// ---- all shapes

TriangleContacts::TriangleContacts(
    const btCollisionShape& shape, const btTransform& toWorld, const btRigidBody* body, float stepTime)
    : toWorld(toWorld), body(body), stepTime(stepTime) {
  const bool isSphere = shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE;
  if (isSphere) radius = static_cast<const btSphereShape&>(shape).getRadius();
  else hull = static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron();
}

btVector3 TriangleContacts::VelocityAt(const btVector3& point) const {
  if (!body) return {0, 0, 0};
  const btVector3 offset = toWorld * point - body->getWorldTransform().getOrigin();
  return body->getVelocityInLocalPoint(offset) * toWorld.getBasis();
}

void TriangleContacts::AddTriangle(const btVector3& a, const btVector3& b, const btVector3& c) {
  constexpr float minAreaNormal = 1e-6f;  // m²; shorter normals are rounding errors
  const btVector3 areaNormal = (b - a).cross(c - a);
  if (areaNormal.length2() < minAreaNormal * minAreaNormal) return;
  const Triangle triangle{.corners = {a, b, c}, .normal = areaNormal.normalized()};

  const TrianglePoints found = hull ? CollideHull(*hull, triangle) : CollideSphere(radius, triangle);
  if (found.count == 0) return;
  if (hull && CameThroughAnotherSide(*hull, triangle, found.depth, VelocityAt(found.points[0].position), stepTime)) return;
  ContactGroup& group = GroupFor(triangle.normal);
  for (int i = 0; i < found.count; ++i) group.Add(found.points[i]);
}

}  // namespace engine::physics
