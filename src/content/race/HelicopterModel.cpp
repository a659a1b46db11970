#include "content/cars/ModelPieces.h"
#include "content/race/Helicopters.h"
#include "content/tracks/MeshBuilder.h"

namespace content {

static constexpr uint32_t soot = 0x1C2026, glass = 0x0E1A26, amber = 0xFFB000;

// ---- the hull. Its origin is below the main rotor; z points ahead.

// Adds the fuselage, the cockpit's windows, and the engine on the roof. Each is a list of cross-sections from front to back, with
// z, the height of the middle, width, height and colour; see HullSection.
static void AddCabin(MeshBuilder& builder, uint32_t body) {
  const std::initializer_list<HullSection> fuselage = {{5.6f, -.2f, .1f, .1f, body}, {5.3f, -.2f, .9f, .8f, body},
      {4.3f, 0, 1.5f, 1.5f, body}, {2.6f, .25f, 1.9f, 2.2f, body}, {.5f, .35f, 2.1f, 2.5f, body}, {-1.6f, .45f, 2, 2.2f, body},
      {-3, .75f, 1.2f, 1.3f, body}, {-6, 1, .65f, .75f, body}, {-9.2f, 1.15f, .35f, .45f, amber}, {-9.3f, 1.15f, .05f, .05f, soot}};
  const std::initializer_list<HullSection> windows = {{4.6f, .55f, .1f, .1f, glass, .8f}, {4.1f, .75f, 1, .8f, glass, .8f},
      {3, 1.15f, 1.35f, 1.1f, glass, .8f}, {1.7f, 1.3f, 1.3f, 1, glass, .8f}, {1.2f, 1.3f, .1f, .1f, glass, .8f}};
  const std::initializer_list<HullSection> engine = {{1.4f, 1.7f, .1f, .1f, soot}, {1.1f, 1.75f, 1.4f, .8f, soot},
      {-1.6f, 1.75f, 1.5f, .85f, soot}, {-2.6f, 1.5f, .5f, .4f, soot}};
  for (const auto& sections : {fuselage, windows, engine}) builder.Hull(sections);
}

static void AddTail(MeshBuilder& builder, const Brush& paint) {
  constexpr float height = 1.1f, finTop = 2.9f;
  constexpr float planeZ = -7.8f, planeHalfWidth = 1.5f;
  builder.Beam({0, height, -8.4f}, {0, finTop, -9.5f}, /*thickness=*/.2f, paint);
  builder.Beam({-planeHalfWidth, height, planeZ}, {planeHalfWidth, height, planeZ}, /*thickness=*/.16f, paint);
}

// Adds the wing on one side, with two pods below it, whose openings glow.
static void AddWing(MeshBuilder& builder, float side, const Brush& paint) {
  constexpr float podY = -.55f, podFront = 1.2f, podBack = -.9f;
  const Brush podPaint = Brush::Lacquer(soot, {.roughness = .3f}), glow{amber, Surface::Glow};
  builder.Beam({side * .9f, 0, .2f}, {side * 2.7f, -.25f, -.1f}, /*thickness=*/.26f, paint);
  for (float distance : {1.75f, 2.6f}) {
    const float x = side * distance;
    builder.Pipe({x, podY, podFront}, {x, podY, podBack}, /*radius=*/.28f, 10, podPaint, Ends::Closed);
    builder.Pipe({x, podY, podFront + .04f}, {x, podY, podFront}, /*radius=*/.2f, 10, glow, Ends::Closed);
  }
}

// Adds the skid on one side, and the two struts that carry it.
static void AddSkid(MeshBuilder& builder, float side, const Brush& steel) {
  constexpr float y = -1.55f, front = 2.4f, back = -1.8f;
  const float x = side * 1.1f;
  builder.Beam({x, y, front}, {x, y, back}, /*thickness=*/.12f, steel);
  for (float z : {1.6f, -1.1f}) builder.Beam({side * .7f, -.6f, z}, {x, y, z}, /*thickness=*/.1f, steel);
}

static Owned<Mesh> MakeHelicopterHull(uint32_t body) {
  const Brush steel = Brush::Lacquer(soot, {.roughness = .2f}), paint = Brush::Lacquer(body, {.roughness = .4f});
  const Vector3 mastFoot(0, 1.9f, 0), mastTop(0, 2.9f, 0);
  const Vector3 gunBack(0, -1, 4.5f), muzzle(0, -1, 5.9f);
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  AddCabin(builder, body);
  builder.Beam(mastFoot, mastTop, /*thickness=*/.22f, steel);
  AddTail(builder, paint);
  for (float side : {-1.f, 1.f}) {
    AddWing(builder, side, paint);
    AddSkid(builder, side, steel);
  }
  builder.Pipe(gunBack, muzzle, /*radius=*/.09f, 8, steel, Ends::Closed);
  return mesh;
}

// ---- the rotors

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
