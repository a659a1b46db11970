// Turns the triangles of a car into pieces: a mesh for each finish of each part, in the colours of that finish.
#include <algorithm>
#include <cmath>
#include <map>
#include "content/LinearColor.h"
#include "content/cars/DecalMapping.h"
#include "content/cars/SheetMetal.h"

namespace content {

struct FinishLook {
  Finish finish;
  Vector3 color;  // linear; white for paint and rims, which get the car's colours later
  float roughness, metal;
  float coat;  // strength of the clear coat, 0 to 1.3
};

static constexpr FinishLook finishLooks[] = {
    // finish, colour, roughness, metal, coat
    {Finish::Paint, Vector3(1), .30f, .70f, 1},
    {Finish::Seam, {.003f, .003f, .004f}, .9f, 0, 0},
    {Finish::Plastic, {.022f, .023f, .026f}, .6f, 0, .35f},
    {Finish::Gap, {.003f, .003f, .004f}, .9f, 0, 0},
    {Finish::Glass, {.006f, .008f, .011f}, 0, 0, 1.3f},
    {Finish::Frit, {.004f, .004f, .005f}, .9f, 0, .04f},
    {Finish::Chrome, {.72f, .73f, .76f}, .1f, 1, .4f},
    {Finish::Carbon, {.012f, .012f, .014f}, .4f, .1f, .35f},
    {Finish::Grille, {.004f, .004f, .005f}, .8f, 0, .05f},
    {Finish::LampHousing, {.05f, .052f, .06f}, .2f, .6f, 1},
    {Finish::LampLens, {.30f, .32f, .36f}, .08f, .75f, 1},
    {Finish::LampFront, {1, .95f, .86f}, .1f, .2f, 1},
    {Finish::LampRear, {.70f, .018f, .012f}, .1f, 0, 1},
    {Finish::LampRed, {.12f, .003f, .003f}, .08f, 0, .5f},
    {Finish::Indicator, {.85f, .25f, .02f}, .1f, 0, 1},
    {Finish::Licence, {.60f, .62f, .62f}, .5f, 0, .3f},
    {Finish::Underbody, {.008f, .008f, .009f}, .9f, 0, 0},
    {Finish::Tyre, {.044f, .044f, .050f}, .75f, 0, .12f},
    {Finish::WhiteWall, {.62f, .60f, .55f}, .75f, 0, .12f},
    {Finish::Enamel, {.74f, .72f, .66f}, .30f, .30f, 1},
    {Finish::Black, {.012f, .012f, .014f}, .4f, .1f, .35f},
    {Finish::Rim, Vector3(1), .22f, .80f, .4f},
    {Finish::RimEdge, Vector3(1), .22f, .80f, .4f},
    {Finish::RimDark, {.05f, .05f, .055f}, .4f, .5f, .4f},
    {Finish::Disc, {.07f, .07f, .075f}, .5f, .7f, 0},
    {Finish::Caliper, {.60f, .03f, .02f}, .4f, 0, .6f},
};
static_assert(std::size(finishLooks) == size_t(Finish::Count));
static_assert(std::ranges::is_sorted(finishLooks, {}, &FinishLook::finish), "the looks are found by their index");

// Returns the texture position for cracks in the glass: x runs along the car, y from the left sill over the roof to the right sill.
// The texture fits a car of usual size.
static Vector2 CrackPosition(Vector3 position, Vector3 normal) {
  constexpr float length = 4.6f;                   // m
  constexpr float girth = 4;                       // m from sill to sill over the roof
  constexpr float halfWidth = .95f, flankTop = 1;  // m
  const bool isOnFlank = std::abs(normal.x) > .7f;
  const float fromMiddle = isOnFlank ? halfWidth + flankTop - position.y : std::abs(position.x);
  return {position.z / length + .5f, .5f + std::copysign(fromMiddle, position.x) / girth};
}

// Returns whether a face is seen from below: in jumps, and in the garage's reflections. The underbody stays dark.
static bool IsLitFloor(const Triangle& triangle) {
  const bool facesDown = triangle.corners[0].normal.y < -.5f;
  return triangle.layer == floorLayer && triangle.finish != Finish::Underbody && facesDown;
}

// Returns a corner with the colour, the material and the texture position of its face.
static Vertex FinishedVertex(const Triangle& triangle, const Vertex& corner, const DecalMapping& decals) {
  constexpr float floorLight = .09f;   // added to the floor's colour, which would be black otherwise
  constexpr float unshadedHeight = 1;  // m above the ground from which on parts aren't darkened
  const FinishLook& look = finishLooks[int(triangle.finish)];
  const bool isFloor = IsLitFloor(triangle);
  Vertex vertex = corner;
  vertex.color = LinearToSrgb(look.color + (isFloor ? floorLight : 0)).Packed();
  vertex.detail = {look.coat, look.metal, look.roughness, isFloor ? unshadedHeight : vertex.position.y};
  vertex.surface = float(Surface::Car);
  vertex.uv =
      IsPainted(triangle.finish) ? decals.PlaceOnSheet(triangle, vertex.position) : CrackPosition(vertex.position, vertex.normal);
  return vertex;
}

std::vector<CarPiece> MakePieces(const SheetMetal& sheet) {
  std::map<std::pair<CarPart, Finish>, Owned<Mesh>> meshes;
  const DecalMapping decals(sheet.triangles);
  for (const Triangle& triangle : sheet.triangles) {
    Owned<Mesh>& mesh = meshes[{triangle.part, triangle.finish}];
    if (!mesh) mesh.reset(new Mesh);
    for (const Vertex& corner : triangle.corners) {
      mesh->triangles.push_back(uint32_t(mesh->vertices.size()));
      mesh->vertices.push_back(FinishedVertex(triangle, corner, decals));
    }
  }
  std::vector<CarPiece> pieces;
  for (auto& [key, mesh] : meshes) {
    mesh->Weld();
    pieces.push_back({key.first, key.second, std::move(mesh)});
  }
  return pieces;
}

}  // namespace content
