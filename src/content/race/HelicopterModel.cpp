#include "content/cars/ModelPieces.h"
#include "content/race/Helicopters.h"
#include "content/tracks/MeshBuilder.h"

namespace content {

static constexpr uint32_t soot = 0x1C2026, glass = 0x0E1A26, amber = 0xFFB000;

static Owned<Mesh> MakeHelicopterHull(uint32_t body) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  // Hulls are lists of cross-sections from front to back, each with its z, the height of its middle, width, height and colour; see
  // HullSection.
  // the fuselage
  builder.Hull({{5.6f, -.2f, .1f, .1f, body}, {5.3f, -.2f, .9f, .8f, body}, {4.3f, 0, 1.5f, 1.5f, body},
      {2.6f, .25f, 1.9f, 2.2f, body}, {.5f, .35f, 2.1f, 2.5f, body}, {-1.6f, .45f, 2, 2.2f, body}, {-3, .75f, 1.2f, 1.3f, body},
      {-6, 1, .65f, .75f, body}, {-9.2f, 1.15f, .35f, .45f, amber}, {-9.3f, 1.15f, .05f, .05f, soot}});
  // the windows of the cockpit
  builder.Hull({{4.6f, .55f, .1f, .1f, glass, .8f}, {4.1f, .75f, 1, .8f, glass, .8f}, {3, 1.15f, 1.35f, 1.1f, glass, .8f},
      {1.7f, 1.3f, 1.3f, 1, glass, .8f}, {1.2f, 1.3f, .1f, .1f, glass, .8f}});
  // the engine on the roof
  builder.Hull({{1.4f, 1.7f, .1f, .1f, soot}, {1.1f, 1.75f, 1.4f, .8f, soot}, {-1.6f, 1.75f, 1.5f, .85f, soot},
      {-2.6f, 1.5f, .5f, .4f, soot}});
  const Brush steel = Brush::Lacquer(soot, {.roughness = .2f}), paint = Brush::Lacquer(body, {.roughness = .4f});
  builder.Beam({0, 1.9f, 0}, {0, 2.9f, 0}, .22f, steel);
  builder.Beam({0, 1.1f, -8.4f}, {0, 2.9f, -9.5f}, .2f, paint);          // fin
  builder.Beam({-1.5f, 1.1f, -7.8f}, {1.5f, 1.1f, -7.8f}, .16f, paint);  // tailplane
  for (float side : {-1.f, 1.f}) {
    builder.Beam({side * .9f, 0, .2f}, {side * 2.7f, -.25f, -.1f}, .26f, paint);  // wings
    for (float podX : {1.75f, 2.6f}) {                                            // pods with glowing openings
      builder.Pipe(
          {side * podX, -.55f, 1.2f}, {side * podX, -.55f, -.9f}, .28f, 10, Brush::Lacquer(soot, {.roughness = .3f}), Ends::Closed);
      builder.Pipe({side * podX, -.55f, 1.24f}, {side * podX, -.55f, 1.2f}, .2f, 10, {amber, Surface::Glow}, Ends::Closed);
    }
    builder.Beam({side * 1.1f, -1.55f, 2.4f}, {side * 1.1f, -1.55f, -1.8f}, .12f, steel);  // skids
    for (float z : {1.6f, -1.1f}) builder.Beam({side * .7f, -.6f, z}, {side * 1.1f, -1.55f, z}, .1f, steel);
  }
  builder.Pipe({0, -1, 4.5f}, {0, -1, 5.9f}, .09f, 8, steel, Ends::Closed);  // gun
  return mesh;
}

namespace {
struct Rotor {
  Vector3 position;
  float length;             // m, of a blade
  bool isVertical = false;  // true for the tail rotor
};
}  // namespace

static Ref<engine::Transform> AddRotor(SceneObject& parent, const char* name, const Rotor& settings) {
  constexpr int blades = 4;
  const auto& [position, length, isVertical] = settings;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (int i = 0; i < blades; ++i) {
    const float angle = float(i) / float(blades) * 2 * Pi;
    const Vector3 direction =
        isVertical ? Vector3(0, std::cos(angle), std::sin(angle)) : Vector3(std::cos(angle), 0, std::sin(angle));
    constexpr float halfWidthShare = .035f;  // half the width of a blade, relative to its length
    const Vector3 halfWidth = Cross(direction, isVertical ? Vector3Right : Vector3Up) * (length * halfWidthShare);
    const Vector3 tip = direction * length, tipStart = tip * .9f;  // the tips are painted
    for (const Vector3& across : {halfWidth, -halfWidth}) {        // both faces
      builder.Quad(across, tipStart + across, tipStart - across, -across, {soot, Surface::Plain});
      builder.Quad(tipStart + across, tip + across, tip - across, tipStart - across, {amber, Surface::Plain});
    }
  }
  Ref<SceneObject> rotor = AddPiece(parent, name, std::move(mesh))->object;
  rotor->Transform()->SetLocalPosition(position);
  return rotor->Transform();
}

Ref<engine::Transform> AddMainRotor(SceneObject& parent) {
  return AddRotor(parent, "rotor", {.position = {0, 2.95f, 0}, .length = 7.4f});
}

// The animations in assets/animators find the parts by their names.
Helicopter AddHelicopter(SceneObject& parent, uint32_t paint) {
  const Ref<SceneObject> shape = SceneObject::Create("shape", &parent);
  AddPiece(*shape, "hull", MakeHelicopterHull(paint));
  const Ref<engine::Transform> mainRotor = AddMainRotor(*shape);
  const Ref<engine::Transform> tailRotor =
      AddRotor(*shape, "tail rotor", {.position = {.35f, 2.6f, -9.4f}, .length = 1.3f, .isVertical = true});
  return {shape, mainRotor, tailRotor};
}

}  // namespace content
