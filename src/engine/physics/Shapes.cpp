#include "engine/physics/Shapes.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <LinearMath/btConvexHullComputer.h>
#include "engine/physics/Conversions.h"
#include "engine/physics/PaddedShape.h"
#include "engine/physics/ScaledMesh.h"

namespace engine::physics {

static constexpr float minThickness = .01f;  // m

// ---- boxes and spheres

// Returns the faces and vertices of a box, which contacts with meshes need. Bullet takes long to compute them, so this function
// scales those of a cube. It leaves out the members that no search for contacts reads.
static btConvexPolyhedron BoxPolyhedron(const btVector3& halfExtents) {
  static const btConvexPolyhedron cube = [] {
    btBoxShape shape({1, 1, 1});
    shape.initializePolyhedralFeatures();
    return *shape.getConvexPolyhedron();
  }();
  btConvexPolyhedron polyhedron = cube;
  for (int i = 0; i < polyhedron.m_vertices.size(); ++i) polyhedron.m_vertices[i] *= halfExtents;
  for (int i = 0; i < polyhedron.m_faces.size(); ++i) {
    btScalar* plane = polyhedron.m_faces[i].m_plane;  // the face's normal, then its distance from the centre
    plane[3] *= btVector3(plane[0], plane[1], plane[2]).absolute().dot(halfExtents);
  }
  polyhedron.m_radius = halfExtents[halfExtents.minAxis()];  // of the largest sphere inside
  polyhedron.m_extents = halfExtents;
  polyhedron.mE = halfExtents * 2;  // full size
  return polyhedron;
}

std::shared_ptr<btCollisionShape> BoxShape(Vector3 size) {
  const auto box = std::make_shared<Padded<btBoxShape>>(ToBt(glm::max(size, Vector3(minThickness)) / 2.f));
  btConvexPolyhedron polyhedron = BoxPolyhedron(box->getHalfExtentsWithMargin());
  box->setPolyhedralFeatures(polyhedron);
  return box;
}

std::shared_ptr<btCollisionShape> SphereShape(float radius) {
  return std::make_shared<Padded<btSphereShape>>(std::max(radius, minThickness / 2));
}

// ---- hulls

// Returns the vertices that belong to triangles. If the mesh is flat, adds a second layer of vertices behind it, since a hull needs
// a volume.
static std::vector<btVector3> HullPoints(const ScaledMesh& mesh) {
  std::vector<btVector3> points;
  for (int index : mesh.triangles) points.push_back(mesh.vertices[size_t(index)]);

  btVector3 normal(0, 0, 0);  // of the largest triangle
  for (int i = 0; i < mesh.TriangleCount(); ++i)
    if (mesh.AreaNormal(i).length2() > normal.length2()) normal = mesh.AreaNormal(i);
  normal.normalize();

  float low = BT_LARGE_FLOAT;
  float high = -BT_LARGE_FLOAT;
  for (const btVector3& point : points) {
    low = std::min(low, point.dot(normal));
    high = std::max(high, point.dot(normal));
  }
  const bool isFlat = high - low < minThickness;
  if (isFlat)
    for (size_t i = 0, count = points.size(); i < count; ++i) points.push_back(points[i] - normal * minThickness);
  return points;
}

// Returns one of `count` directions that are evenly distributed along a spiral around the y axis.
static btVector3 SpiralDirection(int i, int count) {
  constexpr float goldenAngle = 2.39996323f;  // radians; keeps the directions of neighbouring turns apart
  const float y = 1 - (2 * i + 1) / float(count);
  const float ringRadius = std::sqrt(1 - y * y);
  const float angle = goldenAngle * i;
  return {ringRadius * std::cos(angle), y, ringRadius * std::sin(angle)};
}

// Keeps only the outermost vertices in MaxHullVertices directions.
static void ReduceHull(std::vector<btVector3>& vertices) {
  std::vector<bool> isOutermost(vertices.size());
  for (int i = 0; i < MaxHullVertices; ++i) {
    const btVector3 direction = SpiralDirection(i, MaxHullVertices);
    const auto outermost =
        std::max_element(vertices.begin(), vertices.end(), [&](auto& a, auto& b) { return a.dot(direction) < b.dot(direction); });
    isOutermost[outermost - vertices.begin()] = true;
  }
  size_t count = 0;
  for (size_t i = 0; i < vertices.size(); ++i)
    if (isOutermost[i]) vertices[count++] = vertices[i];
  vertices.resize(count);
}

std::shared_ptr<btCollisionShape> HullShape(const Mesh& mesh, Vector3 scale) {
  const std::optional<ScaledMesh> scaledMesh = ScaledMesh::Make(mesh, scale);
  if (!scaledMesh) return nullptr;
  const std::vector<btVector3> points = HullPoints(*scaledMesh);

  btConvexHullComputer computer;
  computer.compute(points[0].m_floats, sizeof(btVector3), int(points.size()), /*shrink=*/0, /*shrinkClamp=*/0);
  std::vector<btVector3> vertices(&computer.vertices[0], &computer.vertices[0] + computer.vertices.size());
  if (vertices.size() > MaxHullVertices) ReduceHull(vertices);

  const auto hull = std::make_shared<Padded<btConvexHullShape>>(vertices[0].m_floats, int(vertices.size()), int(sizeof(btVector3)));
  hull->setMargin(0);
  hull->initializePolyhedralFeatures();
  return hull;
}

// ---- sweeps

std::unique_ptr<btConvexShape> Shrink(const btConvexShape& shape, float inset) {
  btVector3 low, high;
  shape.getAabb(btTransform::getIdentity(), low, high);
  const btVector3 center = (high + low) / 2;
  const btVector3 half = (high - low) / 2 - ContactMargins();  // without the margin of Padded
  const auto shrunk = [inset](float size) { return std::max(size - inset, size / 3); };
  if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) return std::make_unique<btSphereShape>(shrunk(half.x()));

  // Casts of shapes with sharp edges occasionally miss. So the vertices are moved inwards, and Bullet adds a margin around
  // them, which rounds the edges.
  constexpr float maxRounding = .04f;  // m
  const float rounding = std::min(maxRounding, half[half.minAxis()] / 4);
  btVector3 scale;  // moves the vertices inwards by the inset and by the margin
  for (int i = 0; i < 3; ++i) scale[i] = shrunk(half[i]) / half[i] - rounding / half[i];

  auto core = std::make_unique<btConvexHullShape>();
  const btConvexPolyhedron& hull = *static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron();
  for (int i = 0; i < hull.m_vertices.size(); ++i)
    core->addPoint(center + (hull.m_vertices[i] - center) * scale, /*recalculateLocalAabb=*/false);
  core->setMargin(rounding);
  core->recalcLocalAabb();
  return core;
}

}  // namespace engine::physics
