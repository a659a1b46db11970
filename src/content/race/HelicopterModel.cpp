/*
 * Builds a helicopter from meshes made in code. The fixed parts are written into a single hull
 * mesh by functions that share one MeshBuilder and one coordinate system, so parts that touch must
 * be moved together. The two rotors are objects of their own, because they have to turn
 * independently of the hull. AddHelicopter puts all of it below `shape` and returns the transforms
 * that callers need, while AddMainRotor also serves on its own for a wreck.
 */
#include "content/race/HelicopterModel.h"
#include "content/cars/ModelPieces.h"
#include "content/tracks/MeshBuilder.h"

namespace content {

// These colours are the same on every helicopter; only the paint is passed in.
static constexpr uint32_t soot = 0x1C2026, glass = 0x0E1A26, amber = 0xFFB000;

// ---- the hull. Its origin is below the main rotor.

static void AddFuselage(MeshBuilder& builder, uint32_t paint) {
  // The sections go from the nose to the tail, with falling z. Each y is the middle of its
  // section: at z = .5 the hull reaches from -.9 to 1.6. The tiny sections at both ends close it
  // almost to a point.
  builder.Hull({
      {.z = 5.6f, .y = -.2f, .width = .1f, .height = .1f, .color = paint},  // nose
      {.z = 5.3f, .y = -.2f, .width = .9f, .height = .8f, .color = paint},
      {.z = 4.3f, .y = 0, .width = 1.5f, .height = 1.5f, .color = paint},
      {.z = 2.6f, .y = .25f, .width = 1.9f, .height = 2.2f, .color = paint},
      {.z = .5f, .y = .35f, .width = 2.1f, .height = 2.5f, .color = paint},
      {.z = -1.6f, .y = .45f, .width = 2, .height = 2.2f, .color = paint},
      {.z = -3, .y = .75f, .width = 1.2f, .height = 1.3f, .color = paint},  // begin of the tail boom
      {.z = -6, .y = 1, .width = .65f, .height = .75f, .color = paint},
      {.z = -9.2f, .y = 1.15f, .width = .35f, .height = .45f, .color = amber},
      {.z = -9.3f, .y = 1.15f, .width = .05f, .height = .05f, .color = soot},
  });
}

static void AddCockpitWindows(MeshBuilder& builder) {
  constexpr float roundness = .8f;
  // The glass is a closed hull that is sunk into the fuselage, so no opening has to be cut. At z =
  // 3 it reaches from y = .6 to 1.7, while the roof is at about 1.2, so only the upper part shows.
  builder.Hull({
      {.z = 4.6f, .y = .55f, .width = .1f, .height = .1f, .color = glass, .roundness = roundness},
      {.z = 4.1f, .y = .75f, .width = 1, .height = .8f, .color = glass, .roundness = roundness},
      {.z = 3, .y = 1.15f, .width = 1.35f, .height = 1.1f, .color = glass, .roundness = roundness},
      {.z = 1.7f, .y = 1.3f, .width = 1.3f, .height = 1, .color = glass, .roundness = roundness},
      {.z = 1.2f, .y = 1.3f, .width = .1f, .height = .1f, .color = glass, .roundness = roundness},
  });
}

// Adds the engine, which is on the roof.
static void AddEngine(MeshBuilder& builder) {
  // The underside lies lower than the roof, which avoids a gap: at z = -1.6 the engine begins at y
  // = 1.325 and the fuselage ends at 1.55.
  builder.Hull({
      {.z = 1.4f, .y = 1.7f, .width = .1f, .height = .1f, .color = soot},
      {.z = 1.1f, .y = 1.75f, .width = 1.4f, .height = .8f, .color = soot},
      {.z = -1.6f, .y = 1.75f, .width = 1.5f, .height = .85f, .color = soot},
      {.z = -2.6f, .y = 1.5f, .width = .5f, .height = .4f, .color = soot},
  });
}

static void AddTailFins(MeshBuilder& builder, const Brush& paint) {
  // `height` lies within the tail boom, so the fin and the tail plane grow out of it. The plane is
  // one beam that passes through the boom and thus serves both sides.
  constexpr float height = 1.1f, finTop = 2.9f;
  constexpr float planeZ = -7.8f, planeHalfWidth = 1.5f;
  builder.Beam({0, height, -8.4f}, {0, finTop, -9.5f}, /*thickness=*/.2f, paint);
  builder.Beam({-planeHalfWidth, height, planeZ}, {planeHalfWidth, height, planeZ}, /*thickness=*/.16f, paint);
}

// Adds the wing on one side, with two pods below it. The pods' openings glow. side: 1 right, -1 left
static void AddWing(MeshBuilder& builder, float side, const Brush& paint) {
  // PodMuzzle in the header repeats this height and lies .2 ahead of podFront. Whoever moves the
  // pods must adapt it too, or missiles will start beside them.
  constexpr float podY = -.55f, podFront = 1.2f, podBack = -.9f;
  const Brush podPaint = Brush::Lacquer(soot, {.roughness = .3f}), glow{amber, Surface::Glow};
  // The wing starts inside the fuselage, which is about 1.05 wide on each side here, and reaches
  // just beyond the outer pod.
  builder.Beam({side * .9f, 0, .2f}, {side * 2.7f, -.25f, -.1f}, /*thickness=*/.26f, paint);
  for (float podX : {innerPodX, outerPodX}) {
    const float x = side * podX;
    builder.Pipe({x, podY, podFront}, {x, podY, podBack}, /*radius=*/.28f, /*sides=*/10, podPaint, Ends::Closed);
    // The glowing disc stands .04 ahead of the pod, since it would be hidden inside the closed
    // pipe otherwise. Its smaller radius leaves a dark rim of .08.
    builder.Pipe({x, podY, podFront + .04f}, {x, podY, podFront}, /*radius=*/.2f, /*sides=*/10, glow, Ends::Closed);
  }
}

// Adds the skid on one side, and the two struts that carry it. side: 1 right, -1 left
static void AddSkid(MeshBuilder& builder, float side, const Brush& steel) {
  constexpr float y = -1.55f, front = 2.4f, back = -1.8f;
  const float x = side * 1.1f;
  builder.Beam({x, y, front}, {x, y, back}, /*thickness=*/.12f, steel);
  // The struts start inside the hull and lean outwards to the skid. Both z values must stay
  // between `back` and `front`, or a strut would end in the air.
  for (float z : {1.6f, -1.1f}) builder.Beam({side * .7f, -.6f, z}, {x, y, z}, /*thickness=*/.1f, steel);
}

static Owned<Mesh> MakeHelicopterHull(uint32_t color) {
  // The paint is needed in two forms: the fuselage takes the plain colour for its sections, the
  // beams take a brush.
  const Brush steel = Brush::Lacquer(soot, {.roughness = .2f}), paint = Brush::Lacquer(color, {.roughness = .4f});
  // The mast starts inside the engine and ends .05 below the main rotor, whose height is set in
  // AddMainRotor.
  const Vector3 mastFoot(0, 1.9f, 0), mastTop(0, 2.9f, 0);
  const Vector3 gunBack(0, -1, 4.5f), muzzle(0, -1, 5.9f);
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  AddFuselage(builder, color);
  AddCockpitWindows(builder);
  AddEngine(builder);
  builder.Beam(mastFoot, mastTop, /*thickness=*/.22f, steel);
  AddTailFins(builder, paint);
  for (float side : {-1.f, 1.f}) {
    AddWing(builder, side, paint);
    AddSkid(builder, side, steel);
  }
  builder.Pipe(gunBack, muzzle, /*radius=*/.09f, /*sides=*/8, steel, Ends::Closed);
  return mesh;
}

// ---- the rotors

namespace {
enum class RotorPlane { Horizontal, Vertical };  // vertical: the tail rotor, which turns about the x axis
struct Rotor {
  Vector3 position;
  float bladeLength;  // m
  RotorPlane plane;
};
}  // namespace

// Makes four blades with painted tips, around the origin.
static Owned<Mesh> MakeRotor(float bladeLength, RotorPlane plane) {
  constexpr int blades = 4;
  const bool isVertical = plane == RotorPlane::Vertical;
  // The width grows with the length: blades of 7.4 m are about .52 m wide, those of 1.3 m about
  // .09 m.
  const float halfWidth = bladeLength * .035f;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (int i = 0; i < blades; ++i) {
    const float angle = float(i) / float(blades) * 2 * Pi;
    const Vector3 direction =
        isVertical ? Vector3(0, std::cos(angle), std::sin(angle)) : Vector3(std::cos(angle), 0, std::sin(angle));
    // The direction and the axis are perpendicular unit vectors, so their cross product has length
    // 1 and lies in the rotor's plane. The blades are therefore flat in that plane, and `toEdge`
    // is exactly halfWidth long.
    const Vector3 toEdge = Cross(direction, isVertical ? Vector3Right : Vector3Up) * halfWidth;
    const Vector3 tip = direction * bladeLength;
    // The last tenth of a blade is painted, for the main rotor from 6.66 m to 7.4 m.
    const Vector3 tipStart = tip * .9f;
    // Negating `across` reverses the order of the corners, so the second pass makes the same quads
    // face the other way. With one pass, the blades would be missing from one side.
    for (const Vector3& across : {toEdge, -toEdge}) {  // both faces
      builder.Quad(across, tipStart + across, tipStart - across, -across, {soot, Surface::Plain});
      builder.Quad(tipStart + across, tip + across, tip - across, tipStart - across, {amber, Surface::Plain});
    }
  }
  return mesh;
}

static Ref<Transform> AddRotor(SceneObject& parent, const char* name, const Rotor& rotor) {
  const Ref<SceneObject> object = AddPiece(parent, name, MakeRotor(rotor.bladeLength, rotor.plane))->object;
  // The position belongs to the object and not to the mesh, whose hub stays at the origin. Turning
  // the object thus spins the blades in place instead of swinging them around the helicopter.
  object->Transform()->SetLocalPosition(rotor.position);
  return object->Transform();
}

Ref<Transform> AddMainRotor(SceneObject& parent) {
  return AddRotor(parent, "rotor", {.position = {0, 2.95f, 0}, .bladeLength = 7.4f, .plane = RotorPlane::Horizontal});
}

// The animations in assets/animators find the parts by their names.
Helicopter AddHelicopter(SceneObject& parent, HelicopterPaint paint) {
  const Ref<SceneObject> shape = SceneObject::Create("shape", &parent);
  // The values of HelicopterPaint are the colours themselves, so a new paint needs no table here.
  AddPiece(*shape, "hull", MakeHelicopterHull(uint32_t(paint)));
  const Ref<Transform> mainRotor = AddMainRotor(*shape);
  // The tail rotor is near the top of the fin but .35 to the right, so that its blades pass beside
  // the fin and the boom.
  const Ref<Transform> tailRotor =
      AddRotor(*shape, "tail rotor", {.position = {.35f, 2.6f, -9.4f}, .bladeLength = 1.3f, .plane = RotorPlane::Vertical});
  return {shape, mainRotor, tailRotor};
}

}  // namespace content
