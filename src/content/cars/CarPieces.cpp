// From sheets of triangles to meshes with the colours of their finish, and to whole cars on their wheels.
#include <glm/gtc/matrix_transform.hpp>
#include "content/cars/Sheet.h"

namespace content {

struct Look {
  Vector3 colour;
  float coat, metal;
}; // linear; white where a material tints it
static const Look looks[] = {{Vector3(1), 1, 0.45f},           {{.022f, .023f, .026f}, .3f, 0}, {{.003f, .003f, .004f}, 0, 0},
                             {{.006f, .008f, .011f}, 1.3f, 0}, {{.72f, .73f, .76f}, .5f, 1},    {{.012f, .012f, .014f}, .35f, 0},
                             {{.004f, .004f, .005f}, 0, 0},    {{.05f, .052f, .06f}, 1, .4f},   {{.3f, .32f, .36f}, 1, .6f},
                             {{1, .95f, .86f}, 0, 0},          {{.55f, .006f, .006f}, 1, 0},    {{.85f, .25f, .02f}, 1, 0},
                             {{.6f, .62f, .62f}, .3f, 0},      {{.008f, .008f, .009f}, 0, 0},   {{.018f, .018f, .02f}, .1f, 0},
                             {{.62f, .6f, .55f}, .1f, 0},      {Vector3(1), .4f, .6f},          {{.05f, .05f, .055f}, .4f, .4f},
                             {{.22f, .22f, .23f}, 0, .7f},     {{.6f, .03f, .02f}, .6f, 0}};
static_assert(std::size(looks) == size_t(Finish::Count));

Colour Shown(Vector3 linear) {
  auto part = [](float c) { return std::pow(Clamp01(c), 1 / 2.2f); };
  return {part(linear.r), part(linear.g), part(linear.b)};
}

std::vector<CarPiece> Pieces(const Sheet& sheet, std::string (*name)(CarPart, Finish)) {
  std::map<std::pair<CarPart, Finish>, Owned<Mesh>> sorted;
  for (const Triangle& t : sheet.triangles) {
    Owned<Mesh>& mesh = sorted[{t.part, t.finish}];
    if (!mesh) mesh.reset(new Mesh);
    const Look& look = looks[int(t.finish)];
    for (Vertex v : t.corners) {
      v.colour = Shown(look.colour).Packed(), v.detail = {look.coat, look.metal, 0, 0}, v.surface = float(Surface::Car);
      mesh->triangles.push_back(uint32_t(mesh->vertices.size()));
      mesh->vertices.push_back(v);
    }
  }
  std::vector<CarPiece> pieces;
  for (auto& [key, mesh] : sorted) {
    mesh->name = name(key.first, key.second);
    mesh->Weld();
    pieces.push_back({mesh->name, key.first, key.second, std::move(mesh)});
  }
  return pieces;
}

static void Add(Mesh& whole, const std::vector<CarPiece>& pieces, const Car& car, const Matrix4& place, bool lampsLit) {
  const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
  for (const CarPiece& piece : pieces) {
    const bool lamp = piece.finish == Finish::LampFront || piece.finish == Finish::LampRear;
    const uint32_t first = uint32_t(whole.vertices.size());
    for (Vertex v : piece.mesh->vertices) {
      v.position = Vector3(place * Vector4(v.position, 1)), v.normal = Normalized(turn * v.normal);
      if (piece.finish == Finish::Paint) v.colour = car.paint.Packed();
      if (piece.finish == Finish::Rim) v.colour = car.rimPaint.Packed();
      if (lamp && lampsLit) v.surface = float(Surface::Glow);
      whole.vertices.push_back(v);
    }
    for (uint32_t corner : piece.mesh->triangles) whole.triangles.push_back(first + corner);
  }
}

Owned<Mesh> MakeWholeCar(const Car& car, float steer, bool lampsLit) {
  Owned<Mesh> whole(new Mesh);
  Add(*whole, car.pieces, car, Matrix4(1), lampsLit);
  const std::vector<CarPiece> rim = MakeRim(car.rimFamily), tyre = MakeTyre(car.rimFamily, car.whiteWalls);
  for (size_t i = 0; i < car.wheels.size(); ++i) {
    const Wheel& w = car.wheels[i];
    Matrix4 place = glm::translate(Matrix4(1), w.centre);
    if (i < 2) place = glm::rotate(place, steer * Deg2Rad, Vector3Up);
    place = glm::rotate(place, w.centre.x > 0 ? -Pi / 2 : Pi / 2, Vector3Forward);
    place = glm::scale(place, Vector3(w.radius * 2, w.width / 0.4f, w.radius * 2));
    Add(*whole, rim, car, place, lampsLit);
    Add(*whole, tyre, car, place, lampsLit);
  }
  whole->Changed();
  whole->shadow = whole->Coarser(0.12f);
  return whole;
}

} // namespace content
