// Turns triangles into meshes in the colours of their finish, and joins these to whole cars with wheels.
#include <glm/gtc/matrix_transform.hpp>
#include "content/cars/DecalPlaces.h"
#include "engine/render/DrawnMesh.h"

namespace content {

struct Look {
  Vector3 colour;  // linear; white where a material tints it
  float roughness, metal, coat;
};
static const Look looks[] = {
    {Vector3(1), .30f, .70f, 1},              // paint
    {{.003f, .003f, .004f}, .9f, 0, 0},       // seam
    {{.022f, .023f, .026f}, .6f, 0, .35f},    // plastic
    {{.003f, .003f, .004f}, .9f, 0, 0},       // gap
    {{.006f, .008f, .011f}, 0, 0, 1.3f},      // glass
    {{.004f, .004f, .005f}, .9f, 0, .04f},    // frit
    {{.72f, .73f, .76f}, .1f, 1, .4f},        // chrome
    {{.012f, .012f, .014f}, .4f, .1f, .35f},  // carbon
    {{.004f, .004f, .005f}, .8f, 0, .05f},    // grille
    {{.05f, .052f, .06f}, .2f, .6f, 1},       // lamp housing
    {{.30f, .32f, .36f}, .08f, .75f, 1},      // lamp lens
    {{1, .95f, .86f}, .1f, .2f, 1},           // front lamp
    {{.70f, .018f, .012f}, .1f, 0, 1},        // rear lamp
    {{.12f, .003f, .003f}, .08f, 0, .5f},     // red glass
    {{.85f, .25f, .02f}, .1f, 0, 1},          // indicator
    {{.60f, .62f, .62f}, .5f, 0, .3f},        // licence
    {{.008f, .008f, .009f}, .9f, 0, 0},       // underbody
    {{.044f, .044f, .050f}, .75f, 0, .12f},   // tyre
    {{.62f, .60f, .55f}, .75f, 0, .12f},      // white wall
    {{.74f, .72f, .66f}, .30f, .30f, 1},      // enamel
    {{.012f, .012f, .014f}, .4f, .1f, .35f},  // black
    {Vector3(1), .22f, .80f, .4f},            // rim
    {Vector3(1), .22f, .80f, .4f},            // rim edge
    {{.05f, .05f, .055f}, .4f, .5f, .4f},     // dark rim
    {{.07f, .07f, .075f}, .5f, .7f, 0},       // brake disc
    {{.60f, .03f, .02f}, .4f, 0, .6f},        // caliper
};
static_assert(std::size(looks) == size_t(Finish::Count));

Colour LinearToSrgb(Vector3 linear) {
  auto part = [](float c) { return std::pow(Clamp01(c), 1 / 2.2f); };
  return {part(linear.r), part(linear.g), part(linear.b)};
}

// Texture position for cracks in the glass: x runs along the car, y from the left sill over the roof to the right one.
static Vector2 PatternPlace(Vector3 at, Vector3 normal) {
  const float across = std::abs(normal.x) > 0.7f ? 1.95f - at.y : std::abs(at.x);  // metres from the middle
  return {at.z / 4.6f + 0.5f, 0.5f + std::copysign(across, at.x) / 4};
}

std::vector<CarPiece> Pieces(const SheetMetal& sheet) {
  std::map<std::pair<CarPart, Finish>, Owned<Mesh>> sorted;
  const DecalPlaces decals(sheet.triangles);
  for (const Triangle& t : sheet.triangles) {
    Owned<Mesh>& mesh = sorted[{t.part, t.finish}];
    if (!mesh) mesh.reset(new Mesh);
    const Look& look = looks[int(t.finish)];
    // The floor shows in jumps and in the garage's reflections: it is lighter and gets no ground shading.
    const bool isFloor = t.layer == floorLayer && t.finish != Finish::Underbody && t.corners[0].normal.y < -.5f;
    for (Vertex v : t.corners) {
      v.colour = LinearToSrgb(look.colour + (isFloor ? .09f : 0)).Packed();
      v.detail = {look.coat, look.metal, look.roughness, isFloor ? 1 : v.position.y};
      v.surface = float(Surface::Car);
      const bool isPainted = IsLacquer(t.finish) || t.finish == Finish::Seam;
      v.uv = isPainted ? decals.Of(t, v.position) : PatternPlace(v.position, v.normal);
      mesh->triangles.push_back(uint32_t(mesh->vertices.size()));
      mesh->vertices.push_back(v);
    }
  }
  std::vector<CarPiece> pieces;
  for (auto& [key, mesh] : sorted) {
    mesh->Weld();
    pieces.push_back({key.first, key.second, std::move(mesh)});
  }
  return pieces;
}

void AppendPiece(Mesh& whole, const CarPiece& piece, const Matrix4& place, Colour tint, bool lampsLit, float height) {
  const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
  const bool lamp = piece.finish == Finish::LampFront || piece.finish == Finish::LampRear;
  const uint32_t first = uint32_t(whole.vertices.size());
  for (Vertex v : piece.mesh->vertices) {
    v.position = Vector3(place * Vector4(v.position, 1));
    v.normal = Normalized(turn * v.normal);
    if (height >= 0) v.detail.w = height;
    if (piece.finish == Finish::Paint || piece.IsOfRim()) v.colour = tint.Packed();
    if (lamp && lampsLit) v.surface = float(Surface::Glow);
    whole.vertices.push_back(v);
  }
  for (uint32_t corner : piece.mesh->triangles) whole.triangles.push_back(first + corner);
}

static void Add(
    Mesh& whole, const std::vector<CarPiece>& pieces, const Car& car, const Matrix4& place, bool lampsLit, float height = -1) {
  for (const CarPiece& piece : pieces)
    AppendPiece(whole, piece, place, piece.IsOfRim() ? car.rimPaint : car.paint, lampsLit, height);
}

static void AddWheel(Mesh& whole, const Car& car, const Wheel& w, Matrix4 place) {
  place = glm::rotate(place, w.centre.x > 0 ? -Pi / 2 : Pi / 2, Vector3Forward);
  place = glm::scale(place, Vector3(w.radius * 2, w.width / 0.4f, w.radius * 2));
  Add(whole, MakeRim(car.rimFamily), car, place, false, w.radius);
  Add(whole, MakeTyre(car.whiteWalls), car, place, false, w.radius);
}
Owned<Mesh> MakeWheel(const Car& car, size_t index) {
  Owned<Mesh> wheel(new Mesh);
  AddWheel(*wheel, car, car.wheels.at(index), Matrix4(1));
  return wheel;
}

Owned<Mesh> MakeWholeCar(const Car& car, float steer, bool lampsLit) {
  Owned<Mesh> whole(new Mesh);
  Add(*whole, car.pieces, car, Matrix4(1), lampsLit);
  Add(*whole, car.tracks, car, Matrix4(1), lampsLit);
  for (size_t i = 0; i < car.wheels.size(); ++i) {
    Matrix4 place = glm::translate(Matrix4(1), car.wheels[i].centre);
    if (i < 2) place = glm::rotate(place, steer * Deg2Rad, Vector3Up);
    AddWheel(*whole, car, car.wheels[i], place);
  }
  whole->Changed();
  CastShadowOf(*whole, *whole);
  AddLods(*whole);
  return whole;
}

}  // namespace content
