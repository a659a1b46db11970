#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"  // in Bullet's btBoxShape::getPlane
#include "engine/physics/Shapes.h"
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <LinearMath/btConvexHullComputer.h>
#include "engine/core/Log.h"
#include "engine/physics/MeshContacts.h"
#include "engine/physics/Solver.h"

namespace engine::physics {

static constexpr float MinThickness = .01f;  // m; flat shapes get this thickness
static constexpr float ContactMargin = MeshContacts::ContactMargin;

namespace {

// A shape with a slightly larger bounding box: otherwise a body at rest on another one would occasionally lose the contact.
template <class Shape> struct Reaching final : Shape {
  using Shape::Shape;
  void getAabb(const btTransform& at, btVector3& low, btVector3& high) const override {
    Shape::getAabb(at, low, high);
    low -= btVector3(ContactMargin, ContactMargin, ContactMargin);
    high += btVector3(ContactMargin, ContactMargin, ContactMargin);
  }
};

}  // namespace

// Faces and vertices of a box, which contacts with meshes need. Bullet computes them slowly, so those of one cube are scaled.
static btConvexPolyhedron SidesOf(const btVector3& half) {
  static const auto cube = std::make_shared<Reaching<btBoxShape>>(btVector3(1, 1, 1));
  if (!cube->getConvexPolyhedron()) cube->initializePolyhedralFeatures();
  btConvexPolyhedron sides = *cube->getConvexPolyhedron();
  for (int i = 0; i < sides.m_vertices.size(); ++i) sides.m_vertices[i] *= half;
  for (int i = 0; i < sides.m_faces.size(); ++i) {
    btScalar* plane = sides.m_faces[i].m_plane;
    plane[3] *= btVector3(plane[0], plane[1], plane[2]).absolute().dot(half);
  }
  sides.m_radius = half[half.minAxis()];
  sides.m_extents = half;
  sides.mE = half * 2;
  return sides;
}

std::shared_ptr<btCollisionShape> BoxShape(Vector3 size) {
  const auto box = std::make_shared<Reaching<btBoxShape>>(ToBt(glm::max(size, Vector3(MinThickness)) / 2.f));
  btConvexPolyhedron sides = SidesOf(box->getHalfExtentsWithMargin());
  box->setPolyhedralFeatures(sides);
  return box;
}
std::shared_ptr<btCollisionShape> BallShape(float radius) {
  return std::make_shared<Reaching<btSphereShape>>(std::max(radius, MinThickness / 2));
}

// ---- meshes

static BoxTree TreeOf(const MeshShape& mesh, int triangles) {
  std::vector<BoxTree::Box> boxes;
  boxes.reserve(size_t(triangles));
  for (int i = 0; i < triangles; ++i) {
    const auto corners = mesh.Corners(i);
    const Float4 a = ToFloat4(corners[0]), b = ToFloat4(corners[1]), c = ToFloat4(corners[2]);
    boxes.push_back({Min(a, Min(b, c)), Max(a, Max(b, c))});
  }
  return BoxTree(boxes);
}

MeshShape::MeshShape(btTriangleIndexVertexArray& triangles)
    : btBvhTriangleMeshShape(&triangles, true, false),
      part(triangles.getIndexedMeshArray()[0]),
      tree(TreeOf(*this, part.m_numTriangles)) {}

std::array<btVector3, 3> MeshShape::Corners(int triangle) const {
  const int* corners = reinterpret_cast<const int*>(part.m_triangleIndexBase + triangle * part.m_triangleIndexStride);
  const auto at = [&](int i) { return *reinterpret_cast<const btVector3*>(part.m_vertexBase + corners[i] * part.m_vertexStride); };
  return {at(0), at(1), at(2)};
}

void MeshShape::processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const {
  const btVector3 middle = (low + high) / 2;
  tree.NearestFirst(middle, middle, (high - low) / 2, 1, [&](int triangle) {
    auto corners = Corners(triangle);
    callback->processTriangle(corners.data(), 0, triangle);
  });
}

namespace {

// A scaled mesh in the format of the library. If the scale mirrors it, the triangles are reversed, so
// that their front stays the same.
struct ScaledMesh {
  std::vector<btVector3> corners;
  std::vector<int> triangles;
  std::unique_ptr<btTriangleIndexVertexArray> view;
  std::unique_ptr<MeshShape> shape;

  ScaledMesh(const Mesh& mesh, Vector3 scale);
  btVector3 Across(size_t triangle) const {  // its normal, with a length of twice its area
    const int* t = &triangles[3 * triangle];
    return (corners[t[1]] - corners[t[0]]).cross(corners[t[2]] - corners[t[0]]);
  }
  bool IsSound(const Mesh& mesh) const;
};

ScaledMesh::ScaledMesh(const Mesh& mesh, Vector3 scale) : triangles(mesh.triangles.begin(), mesh.triangles.end()) {
  for (const Vertex& v : mesh.vertices) corners.push_back(ToBt(v.position * scale));
  triangles.resize(triangles.size() / 3 * 3);
  if (scale.x * scale.y * scale.z < 0)
    for (size_t t = 0; t < triangles.size(); t += 3) std::swap(triangles[t + 1], triangles[t + 2]);
}

bool ScaledMesh::IsSound(const Mesh& mesh) const {
  const std::string name = "mesh \"" + mesh.name + "\"";
  const int count = int(corners.size());
  for (int corner : triangles)
    if (corner < 0 || corner >= count) {
      LogError("no collider: " + name + " has triangles without corners", &mesh);
      return false;
    }
  for (const btVector3& c : corners)
    if (!IsFinite(FromBt(c))) {
      LogError("no collider: " + name + " has corners that are not numbers", &mesh);
      return false;
    }
  for (size_t t = 0; t < triangles.size() / 3; ++t)
    if (Across(t).length2() > 1e-12f) return true;
  LogError("no collider: " + name + " has no triangles", &mesh);
  return false;
}

}  // namespace

std::shared_ptr<btCollisionShape> TriangleMeshShape(const Mesh& mesh, Vector3 scale) {
  struct Known {
    Identity mesh;
    uint32_t version;
    Vector3 scale;
    std::weak_ptr<btCollisionShape> made;
  };
  static std::unordered_map<uint32_t, std::vector<Known>> known;  // by the mesh's slot
  auto& alike = known[mesh.Id().slot];
  std::erase_if(alike, [](const Known& k) { return k.made.expired(); });
  for (const Known& k : alike)
    if (k.mesh == mesh.Id() && k.version == mesh.version && k.scale == scale) return k.made.lock();

  auto made = std::make_shared<ScaledMesh>(mesh, scale);
  if (!made->IsSound(mesh)) return nullptr;
  made->view = std::make_unique<btTriangleIndexVertexArray>(int(made->triangles.size() / 3), made->triangles.data(),
      int(3 * sizeof(int)), int(made->corners.size()), &made->corners[0][0], int(sizeof(btVector3)));
  made->shape = std::make_unique<Reaching<MeshShape>>(*made->view);
  const std::shared_ptr<btCollisionShape> shape(made, made->shape.get());  // keeps all of `made` alive
  alike.push_back({mesh.Id(), mesh.version, scale, shape});
  return shape;
}

// The vertices of a convex hull, reduced to the outermost ones in 64 directions.
static std::vector<btVector3> HullCorners(const std::vector<btVector3>& points) {
  btConvexHullComputer hull;
  hull.compute(&points[0][0], sizeof(btVector3), int(points.size()), 0, 0);
  std::vector<btVector3> corners(&hull.vertices[0], &hull.vertices[0] + hull.vertices.size());
  constexpr int maxCorners = 64;
  if (corners.size() <= maxCorners) return corners;
  std::vector<bool> kept(corners.size());
  for (int i = 0; i < maxCorners; ++i) {
    const float y = 1 - (2 * i + 1) / float(maxCorners), ring = std::sqrt(1 - y * y), turn = 2.39996323f * i;
    const btVector3 way(ring * std::cos(turn), y, ring * std::sin(turn));
    kept[std::max_element(corners.begin(), corners.end(), [&](auto& a, auto& b) { return a.dot(way) < b.dot(way); }) -
        corners.begin()] = true;
  }
  size_t count = 0;
  for (size_t i = 0; i < corners.size(); ++i)
    if (kept[i]) corners[count++] = corners[i];
  corners.resize(count);
  return corners;
}

static std::shared_ptr<btConvexHullShape> Hull(const std::vector<btVector3>& corners) {
  auto hull = std::make_shared<Reaching<btConvexHullShape>>(&corners[0][0], int(corners.size()), int(sizeof(btVector3)));
  hull->setMargin(0);
  hull->initializePolyhedralFeatures();
  return hull;
}

std::shared_ptr<btCollisionShape> HullShape(const Mesh& mesh, Vector3 scale) {
  const ScaledMesh scaled(mesh, scale);
  if (!scaled.IsSound(mesh)) return nullptr;
  std::vector<btVector3> points;  // only those that triangles use
  for (int corner : scaled.triangles) points.push_back(scaled.corners[corner]);

  btVector3 across(0, 0, 0);  // normal of the largest triangle
  for (size_t t = 0; t < scaled.triangles.size() / 3; ++t)
    if (scaled.Across(t).length2() > across.length2()) across = scaled.Across(t);
  across.normalize();
  float low = BT_LARGE_FLOAT, high = -BT_LARGE_FLOAT;
  for (const btVector3& p : points) {
    low = std::min(low, p.dot(across));
    high = std::max(high, p.dot(across));
  }
  if (high - low < MinThickness)
    for (size_t i = 0, count = points.size(); i < count; ++i) points.push_back(points[i] - across * MinThickness);
  return Hull(HullCorners(points));
}

// ---- mass distribution

void MassDistribution::Add(const btConvexShape& shape, const btTransform& at) {
  const auto add = [&](float part, const btVector3& middle, const btMatrix3x3& around) {
    volume += part;
    moment += middle * part;
    spread += around;
  };
  const auto squared = [](const btVector3& v, float by) {
    return btMatrix3x3(v.x() * v.x(), v.x() * v.y(), v.x() * v.z(), v.y() * v.x(), v.y() * v.y(), v.y() * v.z(), v.z() * v.x(),
               v.z() * v.y(), v.z() * v.z()) *
        by;
  };
  if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) {
    const float radius = static_cast<const btSphereShape&>(shape).getRadius(), ball = 4 / 3.f * Pi * radius * radius * radius;
    const float each = ball * radius * radius / 5;
    return add(ball, at.getOrigin(), squared(at.getOrigin(), ball) + btMatrix3x3(each, 0, 0, 0, each, 0, 0, 0, each));
  }
  const btConvexPolyhedron& hull = *static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron();
  const btVector3 inside = at * hull.m_localCenter;  // forms a tetrahedron with each triangle of a face
  for (int f = 0; f < hull.m_faces.size(); ++f) {
    const auto& corners = hull.m_faces[f].m_indices;
    for (int i = 2; i < corners.size(); ++i) {
      const btVector3 a = at * hull.m_vertices[corners[0]], b = at * hull.m_vertices[corners[i - 1]],
                      c = at * hull.m_vertices[corners[i]];
      const float part = std::abs((a - inside).dot((b - inside).cross(c - inside))) / 6;
      const btVector3 middle = (inside + a + b + c) / 4;
      add(part, middle,
          squared(inside, part / 20) + squared(a, part / 20) + squared(b, part / 20) + squared(c, part / 20) +
              squared(middle, part * .8f));
    }
  }
}

btVector3 MassDistribution::Inertia() const {
  if (volume <= 0) return {1, 1, 1};  // a body without colliders
  const btVector3 center = Center();
  const auto along = [&](int i) { return std::max(0.f, spread[i][i] / volume - center[i] * center[i]); };
  const btVector3 inertia(along(1) + along(2), along(0) + along(2), along(0) + along(1));
  return {std::max(inertia.x(), 1e-6f), std::max(inertia.y(), 1e-6f), std::max(inertia.z(), 1e-6f)};
}

std::unique_ptr<btConvexShape> Core(const btConvexShape& shape, float inset) {
  btVector3 low, high;
  shape.getAabb(btTransform::getIdentity(), low, high);
  const btVector3 half = (high - low) / 2 - btVector3(ContactMargin, ContactMargin, ContactMargin), middle = (high + low) / 2;
  if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE)
    return std::make_unique<btSphereShape>(std::max(half.x() - inset, half.x() / 3));
  const float rounding = std::min(.04f, half[half.minAxis()] / 4);  // casts of sharp shapes occasionally miss
  btVector3 share;
  for (int i = 0; i < 3; ++i) share[i] = std::max(half[i] - inset, half[i] / 3) / half[i] - rounding / half[i];
  auto core = std::make_unique<btConvexHullShape>();
  const btConvexPolyhedron& hull = *static_cast<const btPolyhedralConvexShape&>(shape).getConvexPolyhedron();
  for (int i = 0; i < hull.m_vertices.size(); ++i) core->addPoint(middle + (hull.m_vertices[i] - middle) * share, false);
  core->setMargin(rounding);
  core->recalcLocalAabb();
  return core;
}

}  // namespace engine::physics
