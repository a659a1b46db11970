#include "engine/physics/MeshContacts.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <algorithm>
#include <cmath>

namespace engine::physics {

// Contact points whose triangles push in a similar direction. Positions are in the space of the BodyPart that has this group.
struct ContactGroup {
  static constexpr int maxPoints = 64;  // further points replace the least important points
  struct Point {
    btVector3 position;
    btVector3 normal;
    float height;  // above the triangle; negative: depth below it
  };
  Point points[maxPoints];
  int count = 0;

  void Add(const Point& point) {
    if (count == maxPoints) Reduce();
    points[count++] = point;
  }
  void Reduce();
};

namespace {

// The library keeps four points per manifold. So each direction gets a manifold of its own: otherwise, a wall's points would
// replace those of the ground.
constexpr int groupCount = 4;
constexpr int maxVertices = 64;  // greatest number of corners of a collision shape
// Two surfaces face each other if the cosine between their normals is below this value: they may be up to 60° from being parallel.
constexpr float facingCosine = -0.5f;

const btVector3 marginVector(MeshContacts::ContactMargin, MeshContacts::ContactMargin, MeshContacts::ContactMargin);

// A triangle of the mesh near the body, in the mesh's own space.
struct NearbyTriangle {
  btVector3 corners[3];
  btVector3 low;
  btVector3 high;
};

// A triangle in the space of the part that it is tested against.
struct Triangle {
  btVector3 corners[3];
  btVector3 normal;

  float HeightOf(const btVector3& point) const { return normal.dot(point - corners[0]); }
  // Returns a vector that points away from the triangle, along its plane. Its length isn't 1.
  btVector3 OutwardFrom(int edge) const { return (corners[(edge + 1) % 3] - corners[edge]).cross(normal); }
};

// The contact points of a part with a single triangle.
struct TrianglePoints {
  static constexpr int maxPoints = 48;
  btVector3 position[maxPoints];
  float height[maxPoints];
  int count = 0;
  float deepest = -MeshContacts::ContactMargin;  // greatest depth below the triangle, in m; negative if all points are above it

  void Add(const btVector3& point, float pointHeight) {
    deepest = std::max(deepest, -pointHeight);
    position[count] = point;
    height[count] = pointHeight;
    ++count;
  }
};

// The body's shape, or one child of a compound.
struct BodyPart {
  btTransform toWorld;
  const btConvexPolyhedron* hull;  // null for a sphere
  float radius;                    // radius of a sphere; 0 for other shapes
  const btRigidBody* body;         // null for a static collider
  float stepTime;                  // s
  ContactGroup groups[groupCount];

  BodyPart(const btCollisionShape& shape, const btTransform& toWorld, const btRigidBody* body, float stepTime)
      : toWorld(toWorld), body(body), stepTime(stepTime) {
    const bool isSphere = shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE;
    hull = isSphere ? nullptr : static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron();
    radius = isSphere ? static_cast<const btSphereShape&>(shape).getRadius() : 0;
  }
  void AddToGroup(const TrianglePoints& points, const btVector3& normal);

 private:
  ContactGroup& GroupFor(const btVector3& normal);
};

struct Polygon {
  static constexpr int maxFaceCorners = 12;  // further corners of a face are ignored
  btVector3 corners[maxFaceCorners + 4];     // clipping a face adds up to three corners
  int count = 0;
};

}  // namespace

void MeshContacts::Register(btCollisionDispatcher& dispatcher) {
  static AlgorithmFactory<MeshContacts> bodyFirst(false), meshFirst(true);
  for (int shape : {CONVEX_HULL_SHAPE_PROXYTYPE, BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE, COMPOUND_SHAPE_PROXYTYPE}) {
    dispatcher.registerCollisionCreateFunc(shape, TRIANGLE_MESH_SHAPE_PROXYTYPE, &bodyFirst);
    dispatcher.registerCollisionCreateFunc(TRIANGLE_MESH_SHAPE_PROXYTYPE, shape, &meshFirst);
  }
}

MeshContacts::MeshContacts(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper* a,
    const btCollisionObjectWrapper* b, bool meshFirst)
    : ContactAlgorithm(info, a, b), objectA(a->getCollisionObject()), objectB(b->getCollisionObject()), meshFirst(meshFirst) {}

MeshContacts::~MeshContacts() {
  for (btPersistentManifold* manifold : manifolds)
    if (manifold) m_dispatcher->releaseManifold(manifold);
}

void MeshContacts::getAllContactManifolds(btManifoldArray& list) {
  for (btPersistentManifold* manifold : manifolds)
    if (manifold) list.push_back(manifold);
}

// ---- one triangle

// Removes the part of a polygon that is outside of a plane.
static Polygon Clip(const Polygon& from, const btVector3& outward, const btVector3& onPlane) {
  Polygon clipped;
  for (int i = 0; i < from.count; ++i) {
    const btVector3 &a = from.corners[i], &b = from.corners[(i + 1) % from.count];
    const float heightA = outward.dot(a - onPlane);
    const float heightB = outward.dot(b - onPlane);
    if (heightA <= 0) clipped.corners[clipped.count++] = a;
    const bool isCrossing = (heightA < 0 && heightB > 0) || (heightA > 0 && heightB < 0);
    if (isCrossing) clipped.corners[clipped.count++] = a.lerp(b, heightA / (heightA - heightB));
  }
  return clipped;
}

// Finds the contact of a sphere's lowest point with a face. Edges need no contacts, since neighbouring triangles cover them.
static void CollideSphere(BodyPart& part, const Triangle& face) {
  const float centerHeight = face.HeightOf({0, 0, 0});  // the sphere's centre is the origin of the part's space
  const float height = centerHeight - part.radius;      // height of its lowest point above the triangle
  const float minHeight = -1.5f * part.radius;  // the centre is half a radius below the triangle: the sphere comes from behind
  if (height > MeshContacts::ContactMargin || height < minHeight) return;
  const btVector3 lowest = face.normal * -part.radius;
  for (int edge = 0; edge < 3; ++edge) {
    const btVector3 outward = face.OutwardFrom(edge);
    if (outward.dot(lowest - face.corners[edge]) > MeshContacts::StepHeight * outward.length()) return;
  }
  TrianglePoints points;
  points.Add(lowest, height);
  part.AddToGroup(points, face.normal);
}

static btVector3 NormalOf(const btFace& side) { return {side.m_plane[0], side.m_plane[1], side.m_plane[2]}; }

// Returns true if the hull has reached the triangle over its edge instead of from its front, or if the triangle belongs to a low
// ledge. Contacts with the neighbouring triangles suffice then. Example: a car drives on one piece of road, and its front has just
// reached the next piece.
static bool CameThroughAnotherSide(const BodyPart& part, const Triangle& face, const TrianglePoints& points) {
  btVector3 velocity(0, 0, 0);  // velocity of the body at the triangle, in the part's own coordinates
  if (part.body) {
    const btVector3 offset = part.toWorld * points.position[0] - part.body->getWorldTransform().getOrigin();
    velocity = part.body->getVelocityInLocalPoint(offset) * part.toWorld.getBasis();
  }

  // Estimates how many physics steps ago two surfaces met, from their overlap and speed. StepHeight is added to the distance per
  // physics step, so that the estimate is also useful for a body at rest.
  const auto stepsSinceEntry = [&](float depth, float speed) {
    return depth / (MeshContacts::StepHeight + std::max(0.f, speed) * part.stepTime);
  };

  const float throughFace = stepsSinceEntry(points.deepest + MeshContacts::ContactMargin, -velocity.dot(face.normal));
  for (int i = 0; i < part.hull->m_faces.size(); ++i) {
    const btFace& side = part.hull->m_faces[i];
    const btVector3 outward = NormalOf(side);
    if (outward.dot(face.normal) <= facingCosine) continue;
    const auto& [a, b, c] = face.corners;
    const float deepestCorner = std::min({outward.dot(a), outward.dot(b), outward.dot(c)});
    const float depth = -deepestCorner - side.m_plane[3];  // below the side's plane
    const bool isLowLedge = depth < MeshContacts::StepHeight;
    const bool cameMoreRecently = stepsSinceEntry(depth, velocity.dot(outward)) < throughFace;
    if (isLowLedge || cameMoreRecently) return true;
  }
  return false;
}

// Cuts a side of the hull to the triangle's outline, as seen along the triangle's normal. heights: of the hull's vertices above the
// triangle
static Polygon ClipSide(const btConvexPolyhedron& hull, const btFace& side, const Triangle& face, const float* heights) {
  Polygon polygon;
  float lowest = BT_LARGE_FLOAT;
  for (; polygon.count < std::min(Polygon::maxFaceCorners, side.m_indices.size()); ++polygon.count) {
    const int vertex = side.m_indices[polygon.count];
    polygon.corners[polygon.count] = hull.m_vertices[vertex];
    lowest = std::min(lowest, heights[vertex]);
  }
  if (lowest > MeshContacts::ContactMargin) return {};
  for (int edge = 0; edge < 3 && polygon.count; ++edge) polygon = Clip(polygon, face.OutwardFrom(edge), face.corners[edge]);
  return polygon;
}

static void CollideHull(BodyPart& part, const Triangle& face) {
  const btConvexPolyhedron& hull = *part.hull;
  float heights[maxVertices];
  float lowest = BT_LARGE_FLOAT;
  for (int i = 0; i < hull.m_vertices.size(); ++i) {
    heights[i] = face.HeightOf(hull.m_vertices[i]);
    lowest = std::min(lowest, heights[i]);
  }
  // As with spheres, the hull comes from behind if its centre is clearly below the triangle.
  const float centerHeight = face.HeightOf(hull.m_localCenter);
  const float halfHeight = centerHeight - lowest;
  const bool isFromBehind = centerHeight < -halfHeight / 2;
  if (lowest > MeshContacts::ContactMargin || isFromBehind) return;

  TrianglePoints points;
  for (int i = 0; i < hull.m_faces.size(); ++i) {
    const btFace& side = hull.m_faces[i];
    if (NormalOf(side).dot(face.normal) > facingCosine) continue;
    const Polygon polygon = ClipSide(hull, side, face, heights);
    for (int k = 0; k < polygon.count && points.count < TrianglePoints::maxPoints; ++k) {
      const float height = face.HeightOf(polygon.corners[k]);
      if (height < MeshContacts::ContactMargin) points.Add(polygon.corners[k], height);
    }
  }
  if (points.count && !CameThroughAnotherSide(part, face, points)) part.AddToGroup(points, face.normal);
}

// ---- all triangles

// Returns the first group that is empty or has this direction. The last group takes all other directions.
ContactGroup& BodyPart::GroupFor(const btVector3& normal) {
  constexpr float minCosine = 0.8f;  // cosine of the largest angle between the normals of a group
  for (int i = 0; i < groupCount - 1; ++i) {
    const bool isEmpty = groups[i].count == 0;
    if (isEmpty || groups[i].points[0].normal.dot(normal) >= minCosine) return groups[i];
  }
  return groups[groupCount - 1];
}

void BodyPart::AddToGroup(const TrianglePoints& points, const btVector3& normal) {
  ContactGroup& group = GroupFor(normal);
  for (int i = 0; i < points.count; ++i) group.Add({points.position[i], normal, points.height[i]});
}

// Keeps the deepest point and the three that span the largest area with it. The manifold would keep any four, on which a body could
// tip over.
void ContactGroup::Reduce() {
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

// Replaces the list by the triangles within a box in the mesh's own space.
static void FindTriangles(
    const btConcaveShape& mesh, const btVector3& low, const btVector3& high, std::vector<NearbyTriangle>& triangles) {
  struct Gatherer final : btTriangleCallback {
    std::vector<NearbyTriangle>& triangles;
    explicit Gatherer(std::vector<NearbyTriangle>& triangles) : triangles(triangles) {}
    void processTriangle(btVector3* corners, int, int) override {
      NearbyTriangle& t = triangles.emplace_back(NearbyTriangle{{corners[0], corners[1], corners[2]}, corners[0], corners[0]});
      for (int i : {1, 2}) {
        t.low.setMin(corners[i]);
        t.high.setMax(corners[i]);
      }
    }
  } gatherer(triangles);
  triangles.clear();
  mesh.processAllTriangles(&gatherer, low - marginVector, high + marginVector);
}

static void CollidePart(
    BodyPart& part, const btCollisionShape& shape, const btTransform& meshToWorld, const std::vector<NearbyTriangle>& triangles) {
  constexpr float minNormalSquare = 1e-12f;  // m⁴; smaller triangles have no useful normal
  const btTransform meshToPart = part.toWorld.inverseTimes(meshToWorld);
  btVector3 low, high;
  shape.getAabb(meshToPart.inverse(), low, high);
  low -= marginVector;
  high += marginVector;
  for (const NearbyTriangle& t : triangles) {
    if (!TestAabbAgainstAabb2(t.low, t.high, low, high)) continue;
    Triangle face{{meshToPart * t.corners[0], meshToPart * t.corners[1], meshToPart * t.corners[2]}, {}};
    face.normal = (face.corners[1] - face.corners[0]).cross(face.corners[2] - face.corners[0]);
    if (face.normal.length2() < minNormalSquare) continue;
    face.normal.normalize();
    if (part.hull) CollideHull(part, face);
    else CollideSphere(part, face);
  }
}

void MeshContacts::processCollision(
    const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo& info, btManifoldResult* result) {
  const btCollisionObjectWrapper *solid = meshFirst ? b : a, *mesh = meshFirst ? a : b;
  const btCollisionShape& shape = *solid->getCollisionShape();
  const btTransform &toWorld = solid->getWorldTransform(), &meshToWorld = mesh->getWorldTransform();
  for (btPersistentManifold* manifold : manifolds)
    if (manifold) manifold->clearManifold();

  static std::vector<NearbyTriangle> triangles;  // keeps its memory; all bodies are in one thread
  btVector3 low, high;
  shape.getAabb(meshToWorld.inverseTimes(toWorld), low, high);
  FindTriangles(*static_cast<const btConcaveShape*>(mesh->getCollisionShape()), low, high, triangles);
  if (triangles.empty()) return;

  // child: index within a compound; usually -1 for other shapes
  const auto collide = [&](const btCollisionShape& partShape, int child, const btTransform& partToWorld) {
    BodyPart part(partShape, partToWorld, btRigidBody::upcast(solid->getCollisionObject()), info.m_timeStep);
    CollidePart(part, partShape, meshToWorld, triangles);
    const size_t firstManifold = size_t(std::max(child, 0)) * groupCount;  // each child has this many manifolds in a row
    for (int i = 0; i < groupCount; ++i) {
      if (!part.groups[i].count) continue;
      if (manifolds.size() < firstManifold + groupCount) manifolds.resize(firstManifold + groupCount);
      Report(part.groups[i], partToWorld, {.body = child, .mesh = mesh->m_index}, manifolds[firstManifold + i], *result);
    }
  };
  if (shape.isCompound()) {
    const auto& compound = static_cast<const btCompoundShape&>(shape);
    for (int i = 0; i < compound.getNumChildShapes(); ++i)
      collide(*compound.getChildShape(i), i, toWorld * compound.getChildTransform(i));
  } else collide(shape, solid->m_index, toWorld);
  result->setPersistentManifold(nullptr);
}

void MeshContacts::Report(ContactGroup& group, const btTransform& partToWorld, Children children, btPersistentManifold*& manifold,
    btManifoldResult& result) {
  group.Reduce();
  if (!manifold) manifold = m_dispatcher->getNewManifold(objectA, objectB);
  result.setPersistentManifold(manifold);
  // The result may have the two bodies in the opposite order.
  const bool meshIsA = result.getBody0Internal() == (meshFirst ? objectA : objectB);
  result.setShapeIdentifiersA(-1, meshIsA ? children.mesh : children.body);
  result.setShapeIdentifiersB(-1, meshIsA ? children.body : children.mesh);
  for (int i = 0; i < group.count; ++i) {
    const ContactGroup::Point& point = group.points[i];
    // Bullet expects the normal to point from the second object to the first, and the contact point to lie on the second object.
    const btVector3 worldNormal = partToWorld.getBasis() * point.normal;
    if (meshFirst) result.addContactPoint(-worldNormal, partToWorld * point.position, point.height);
    else result.addContactPoint(worldNormal, partToWorld * (point.position - point.normal * point.height), point.height);
  }
}

}  // namespace engine::physics
