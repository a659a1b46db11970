#include "engine/core/Mesh.h"
#include "tests/World.h"
using namespace engine;

constexpr uint32_t red = 0xFF0000FF, blue = 0xFFFF0000;  // 0xAABBGGRR

// Adds a rectangle that faces -z. vertex: the properties that its corners share
static void AddRectangle(Mesh& mesh, Vector2 low, Vector2 high, Vertex vertex) {
  const uint32_t first = uint32_t(mesh.vertices.size());
  vertex.normal = {0, 0, -1};
  for (Vector2 corner : {low, {low.x, high.y}, high, {high.x, low.y}}) {
    vertex.position = {corner, vertex.position.z};
    mesh.vertices.push_back(vertex);
  }
  for (uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(first + corner);
}

// A sheet of 20 x 20 squares, 1 m wide, with a red left half and a blue right half.
static Owned<Mesh> Sheet() {
  Owned<Mesh> sheet(new Mesh);
  for (int y = 0; y < 20; ++y)
    for (int x = 0; x < 20; ++x)
      AddRectangle(*sheet, Vector2(x, y) / 20.f, Vector2(x + 1, y + 1) / 20.f, {.color = x < 10 ? red : blue});
  sheet->Changed();
  return sheet;
}

static float AreaOf(const Mesh& mesh, uint32_t color) {
  float area = 0;
  for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
    const Vertex &a = mesh.vertices[mesh.triangles[i]], &b = mesh.vertices[mesh.triangles[i + 1]],
                 &c = mesh.vertices[mesh.triangles[i + 2]];
    if (a.color == color) area += Magnitude(Cross(b.position - a.position, c.position - a.position)) / 2;
  }
  return area;
}

TEST(Mesh, FarCopiesHaveFewerFacesAndTheSameLook) {
  Owned<Mesh> sheet = Sheet();
  sheet->AddLods({.1f, .25f});
  const Mesh &near = *sheet->nextLod, &far = *near.nextLod;
  EXPECT_LT(near.triangles.size(), sheet->triangles.size() / 2);
  EXPECT_LT(far.triangles.size(), near.triangles.size() / 3);
  EXPECT_FALSE(far.nextLod);
  for (const Mesh* copy : {&near, &far}) {
    EXPECT_LT(Magnitude(copy->bounds.extents - sheet->bounds.extents), copy->gridSize);
    const float tolerance = copy->gridSize * 1.5f;  // m²; a coarse edge may be off by one and a half cells
    for (uint32_t color : {red, blue}) EXPECT_NEAR(AreaOf(*copy, color), .5f, tolerance);
  }
}

// For example, the strip of lamps at a car's rear must not disappear, although it is thinner than a cell of the grid.
TEST(Mesh, GlowingPartsStayVisibleFromAfar) {
  constexpr uint32_t lampColor = 0xFF2020FF;
  Owned<Mesh> sheet = Sheet();
  AddRectangle(*sheet, {0, .52f}, {1, .59f}, {.position = {0, 0, -.01f}, .color = lampColor, .surface = float(Surface::Glow)});
  sheet->Changed();
  sheet->AddLods({.2f});
  EXPECT_NEAR(AreaOf(*sheet->nextLod, lampColor), .07f, .03f) << "the strip is 1 m by .07 m";
}
