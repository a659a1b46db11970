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
template <class Shape> struct Padded final : Shape {
  using Shape::Shape;
  void getAabb(const btTransform& transform, btVector3& low, btVector3& high) const override {
    Shape::getAabb(transform, low, high);
    low -= btVector3(ContactMargin, ContactMargin, ContactMargin);
    high += btVector3(ContactMargin, ContactMargin, ContactMargin);
  }
};

}  // namespace

// Returns the faces and vertices of a box, which contacts with meshes need. The library takes long to compute them. So they are
// computed only once, for a cube, and this function scales a copy.
static btConvexPolyhedron BoxPolyhedron(const btVector3& halfExtents) {
  static const auto cube = std::make_shared<Padded<btBoxShape>>(btVector3(1, 1, 1));
  if (!cube->getConvexPolyhedron()) cube->initializePolyhedralFeatures();
  btConvexPolyhedron polyhedron = *cube->getConvexPolyhedron();
  // Scales only the members that the search for contacts reads.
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
  const auto box = std::make_shared<Padded<btBoxShape>>(ToBt(glm::max(size, Vector3(MinThickness)) / 2.f));
  btConvexPolyhedron polyhedron = BoxPolyhedron(box->getHalfExtentsWithMargin());
  box->setPolyhedralFeatures(polyhedron);
  return box;
}
std::shared_ptr<btCollisionShape> SphereShape(float radius) {
  return std::make_shared<Padded<btSphereShape>>(std::max(radius, MinThickness / 2));
}

// ---- meshes

static BoxTree BuildTree(const MeshShape& mesh, int triangles) {
  std::vector<BoxTree::Box> boxes;
  boxes.reserve(size_t(triangles));
  for (int i = 0; i < triangles; ++i) {
    const auto corners = mesh.Corners(i);
    const Float4 a = ToFloat4(corners[0]), b = ToFloat4(corners[1]), c = ToFloat4(corners[2]);
    boxes.push_back({Min(a, Min(b, c)), Max(a, Max(b, c))});
  }
  return BoxTree(boxes);
}

// `part` comes before `tree`, since BuildTree reads the triangles through it.
MeshShape::MeshShape(btTriangleIndexVertexArray& triangles)
    : btBvhTriangleMeshShape(&triangles, /*useQuantizedAabbCompression=*/true, /*buildBvh=*/false),
      part(triangles.getIndexedMeshArray()[0]),
      tree(BuildTree(*this, part.m_numTriangles)) {}

std::array<btVector3, 3> MeshShape::Corners(int triangle) const {
  const int* corners = reinterpret_cast<const int*>(part.m_triangleIndexBase + triangle * part.m_triangleIndexStride);
  const auto vertex = [&](int i) {
    return *reinterpret_cast<const btVector3*>(part.m_vertexBase + corners[i] * part.m_vertexStride);
  };
  return {vertex(0), vertex(1), vertex(2)};
}

// Searches along a path without length, whose margin is half the box: this finds all triangles in the box.
void MeshShape::processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const {
  const btVector3 middle = (low + high) / 2;
  tree.VisitNearestFirst(middle, middle, (high - low) / 2, /*nearest=*/1, [&](int triangle) {
    auto corners = Corners(triangle);
    callback->processTriangle(corners.data(), 0, triangle);
    return 1.f;  // continues with all other triangles
  });
}

namespace {

// A scaled mesh in the format of the library. If the scale mirrors it, the triangles are reversed, so that their front stays the
// same.
struct ScaledMesh {
  std::vector<btVector3> vertices;
  std::vector<int> triangles;

  ScaledMesh(const Mesh& mesh, Vector3 scale);
  btCollisionShape* MakeShape();                 // returns a shape that uses these lists, and lives as long as this object
  btVector3 AreaNormal(size_t triangle) const {  // its normal, with a length of twice its area
    const int* t = &triangles[3 * triangle];
    return (vertices[t[1]] - vertices[t[0]]).cross(vertices[t[2]] - vertices[t[0]]);
  }
  bool IsValid(const Mesh& mesh) const;  // logs faults under the name of the mesh

 private:
  std::unique_ptr<btTriangleIndexVertexArray> view;
  std::unique_ptr<MeshShape> shape;
};

ScaledMesh::ScaledMesh(const Mesh& mesh, Vector3 scale) : triangles(mesh.triangles.begin(), mesh.triangles.end()) {
  for (const Vertex& v : mesh.vertices) vertices.push_back(ToBt(v.position * scale));
  triangles.resize(triangles.size() / 3 * 3);
  if (scale.x * scale.y * scale.z < 0)
    for (size_t t = 0; t < triangles.size(); t += 3) std::swap(triangles[t + 1], triangles[t + 2]);
}

btCollisionShape* ScaledMesh::MakeShape() {
  view = std::make_unique<btTriangleIndexVertexArray>(int(triangles.size() / 3), triangles.data(), int(3 * sizeof(int)),
      int(vertices.size()), &vertices[0][0], int(sizeof(btVector3)));
  shape = std::make_unique<Padded<MeshShape>>(*view);
  return shape.get();
}

bool ScaledMesh::IsValid(const Mesh& mesh) const {
  const std::string name = "mesh \"" + mesh.name + "\"";
  const int count = int(vertices.size());
  for (int index : triangles)
    if (index < 0 || index >= count) {
      LogError("no collider: " + name + " has triangles with invalid vertex indices", &mesh);
      return false;
    }
  for (const btVector3& c : vertices)
    if (!IsFinite(FromBt(c))) {
      LogError("no collider: " + name + " has vertex positions that are not numbers", &mesh);
      return false;
    }
  constexpr float minAreaNormal = 1e-6f;  // m²; shorter ones are rounding errors
  for (size_t t = 0; t < triangles.size() / 3; ++t)
    if (AreaNormal(t).length2() > minAreaNormal * minAreaNormal) return true;
  LogError("no collider: " + name + " has no triangles with an area", &mesh);
  return false;
}

}  // namespace

std::shared_ptr<btCollisionShape> TriangleMeshShape(const Mesh& mesh, Vector3 scale) {
  struct CachedShape {
    Identity mesh;
    uint32_t version;
    Vector3 scale;
    std::weak_ptr<btCollisionShape> shape;
  };
  static std::unordered_map<uint32_t, std::vector<CachedShape>> cache;  // collision shapes by the slot of their mesh
  auto& cachedShapes = cache[mesh.Id().slot];
  std::erase_if(cachedShapes, [](const CachedShape& entry) { return entry.shape.expired(); });  // the few empty lists may stay
  for (const CachedShape& entry : cachedShapes)
    if (entry.mesh == mesh.Id() && entry.version == mesh.version && entry.scale == scale) return entry.shape.lock();

  auto scaledMesh = std::make_shared<ScaledMesh>(mesh, scale);
  if (!scaledMesh->IsValid(mesh)) return nullptr;
  const std::shared_ptr<btCollisionShape> shape(scaledMesh, scaledMesh->MakeShape());  // keeps all of `scaledMesh` alive
  cachedShapes.push_back({mesh.Id(), mesh.version, scale, shape});
  return shape;
}

// Returns one of `count` directions that are evenly distributed along a spiral around the y axis.
static btVector3 SpiralDirection(int i, int count) {
  constexpr float goldenAngle = 2.39996323f;  // radians; keeps the directions of neighbouring turns apart
  const float y = 1 - (2 * i + 1) / float(count);
  const float ringRadius = std::sqrt(1 - y * y);
  const float angle = goldenAngle * i;
  return {ringRadius * std::cos(angle), y, ringRadius * std::sin(angle)};
}

// Returns the vertices of a convex hull. If there are more than 64, only the outermost ones in 64 directions are kept.
static std::vector<btVector3> HullVertices(const std::vector<btVector3>& points) {
  btConvexHullComputer hull;
  hull.compute(&points[0][0], sizeof(btVector3), int(points.size()), /*shrink=*/0, /*shrinkClamp=*/0);
  std::vector<btVector3> vertices(&hull.vertices[0], &hull.vertices[0] + hull.vertices.size());
  constexpr int maxVertices = 64;
  if (vertices.size() <= maxVertices) return vertices;

  std::vector<bool> kept(vertices.size());
  for (int i = 0; i < maxVertices; ++i) {
    const btVector3 direction = SpiralDirection(i, maxVertices);
    const auto outermost =
        std::max_element(vertices.begin(), vertices.end(), [&](auto& a, auto& b) { return a.dot(direction) < b.dot(direction); });
    kept[outermost - vertices.begin()] = true;
  }

  size_t count = 0;
  for (size_t i = 0; i < vertices.size(); ++i)
    if (kept[i]) vertices[count++] = vertices[i];
  vertices.resize(count);
  return vertices;
}

static std::shared_ptr<btConvexHullShape> Hull(const std::vector<btVector3>& vertices) {
  auto hull = std::make_shared<Padded<btConvexHullShape>>(&vertices[0][0], int(vertices.size()), int(sizeof(btVector3)));
  hull->setMargin(0);
  hull->initializePolyhedralFeatures();
  return hull;
}

// Adds a second layer of points behind a flat surface, since a hull needs a volume.
static void ThickenIfFlat(std::vector<btVector3>& points, const btVector3& normal) {
  float low = BT_LARGE_FLOAT, high = -BT_LARGE_FLOAT;
  for (const btVector3& p : points) {
    low = std::min(low, p.dot(normal));
    high = std::max(high, p.dot(normal));
  }
  if (high - low >= MinThickness) return;
  for (size_t i = 0, count = points.size(); i < count; ++i) points.push_back(points[i] - normal * MinThickness);
}

std::shared_ptr<btCollisionShape> HullShape(const Mesh& mesh, Vector3 scale) {
  const ScaledMesh scaled(mesh, scale);
  if (!scaled.IsValid(mesh)) return nullptr;
  std::vector<btVector3> points;  // vertices that belong to triangles
  for (int index : scaled.triangles) points.push_back(scaled.vertices[index]);

  btVector3 areaNormal(0, 0, 0);  // normal of the largest triangle
  for (size_t t = 0; t < scaled.triangles.size() / 3; ++t)
    if (scaled.AreaNormal(t).length2() > areaNormal.length2()) areaNormal = scaled.AreaNormal(t);
  ThickenIfFlat(points, areaNormal.normalized());
  return Hull(HullVertices(points));
}

// ---- sweeps

std::unique_ptr<btConvexShape> Shrink(const btConvexShape& shape, float inset) {
  btVector3 low, high;
  shape.getAabb(btTransform::getIdentity(), low, high);
  const btVector3 half = (high - low) / 2 - btVector3(ContactMargin, ContactMargin, ContactMargin);  // without the margin of Padded
  const btVector3 center = (high + low) / 2;
  const auto shrunk = [inset](float size) { return std::max(size - inset, size / 3); };  // thin shapes keep a third
  if (shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE) return std::make_unique<btSphereShape>(shrunk(half.x()));

  // Casts of shapes with sharp edges occasionally miss. So the vertices are moved inwards, and the library adds a margin around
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
