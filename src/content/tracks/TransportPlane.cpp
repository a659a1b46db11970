// The plane that waits for players who get through the avalanches: engines running, its hold open towards the road's end. Lengths
// are in m: x to the right, y up from the ground, z forward. The origin is below the wings.
#include "content/cars/ModelPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "core/motion/Rotate.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

static constexpr uint32_t drab = 0x5F6A58, belly = 0x8A9288, soot = 0x24282E, glass = 0x101C28;
static constexpr Brush redLight{0xFF2818, Surface::Glow}, greenLight{0x28FF50, Surface::Glow};

// ---- the hull

static void AddFuselage(MeshBuilder& builder) {
  builder.Hull({
      {.z = 14.4f, .y = 2.6f, .width = .1f, .height = .1f, .color = soot},  // the nose
      {.z = 14, .y = 2.6f, .width = 1.4f, .height = 1.3f, .color = soot},
      {.z = 12.8f, .y = 2.9f, .width = 3, .height = 2.8f, .color = drab},
      {.z = 10.6f, .y = 3.3f, .width = 4.4f, .height = 4.3f, .color = drab},
      {.z = -5.5f, .y = 3.3f, .width = 4.5f, .height = 4.4f, .color = drab},
      {.z = -5.6f, .y = 3.3f, .width = 4.1f, .height = 4, .color = soot},  // a dark wall, on which AddHold puts the lit hold
      {.z = -5.2f, .y = 3.3f, .width = .1f, .height = .1f, .color = soot},
  });
}

static void AddTailAboveHold(MeshBuilder& builder) {
  builder.Hull({
      {.z = -2, .y = 4.9f, .width = 3.6f, .height = 1, .color = drab},
      {.z = -5.6f, .y = 4.9f, .width = 4.2f, .height = 1.4f, .color = drab},
      {.z = -10, .y = 5.2f, .width = 2.6f, .height = 1.3f, .color = drab},
      {.z = -15, .y = 5.6f, .width = .9f, .height = .8f, .color = drab},
      {.z = -15.4f, .y = 5.6f, .width = .1f, .height = .1f, .color = drab},
  });
}

static void AddWindscreen(MeshBuilder& builder) {
  builder.Hull({
      {.z = 13, .y = 3.9f, .width = .1f, .height = .1f, .color = glass, .roundness = .8f},
      {.z = 12.4f, .y = 4.1f, .width = 2.4f, .height = .7f, .color = glass, .roundness = .8f},
      {.z = 11.2f, .y = 4.6f, .width = 3, .height = 1, .color = glass, .roundness = .8f},
      {.z = 10.4f, .y = 4.8f, .width = .1f, .height = .1f, .color = glass, .roundness = .8f},
  });
}

// ---- wings, tail and engines

static constexpr float engineHeight = 5.2f, engineFront = 6.4f;
static constexpr float engineDistances[] = {5.4f, 10.6f};  // from the plane's middle

namespace {
struct WingEnd {
  Vector3 position;
  float depth;  // from the leading to the trailing edge
};
}  // namespace

// Adds a flat wing, from the hull outwards.
static void AddWing(MeshBuilder& builder, const WingEnd& root, const WingEnd& tip, float thickness) {
  const Brush paint = Brush::Lacquer(drab, {.roughness = .45f, .height = 2.2f});
  const Vector3 toTop = Normalized(Cross(tip.position - root.position, Vector3Forward)) * (thickness / 2);
  const Vector3 rootFront = root.position + Vector3Forward * (root.depth / 2);
  const Vector3 rootBack = root.position - Vector3Forward * (root.depth / 2);
  const Vector3 tipFront = tip.position + Vector3Forward * (tip.depth / 2);
  const Vector3 tipBack = tip.position - Vector3Forward * (tip.depth / 2);
  builder.Sheet(rootFront + toTop, tipFront + toTop, tipBack + toTop, rootBack + toTop, paint);    // top
  builder.Sheet(rootFront - toTop, tipFront - toTop, tipBack - toTop, rootBack - toTop, paint);    // underside
  builder.Sheet(rootFront + toTop, rootFront - toTop, tipFront - toTop, tipFront + toTop, paint);  // leading edge
  builder.Sheet(rootBack + toTop, tipBack + toTop, tipBack - toTop, rootBack - toTop, paint);      // trailing edge
  builder.Sheet(tipFront + toTop, tipFront - toTop, tipBack - toTop, tipBack + toTop, paint);      // tip
}

static void AddEngine(MeshBuilder& builder, float x) {
  const Brush cowling = Brush::Lacquer(drab, {.roughness = .4f});
  const Vector3 front(x, engineHeight, engineFront - .3f);
  builder.Pipe(front, {x, engineHeight + .1f, .6f}, .62f, 14, cowling, Ends::Closed);
  builder.Pipe(front, {x, engineHeight, engineFront + .1f}, .3f, 10, {soot}, Ends::Closed);  // the propeller's shaft
}

static void AddWingsAndTail(MeshBuilder& builder) {
  for (float side : {-1.f, 1.f}) {
    const WingEnd wingRoot{.position = {side * 1.6f, 5.6f, 2}, .depth = 4.6f};
    const WingEnd wingTip{.position = {side * 17, 6.2f, 1.4f}, .depth = 2.2f};
    AddWing(builder, wingRoot, wingTip, /*thickness=*/.55f);

    const WingEnd tailplaneRoot{.position = {side * .3f, 5.9f, -13.4f}, .depth = 2.8f};
    const WingEnd tailplaneTip{.position = {side * 6.2f, 6, -14}, .depth = 1.6f};
    AddWing(builder, tailplaneRoot, tailplaneTip, /*thickness=*/.3f);

    for (float x : engineDistances) AddEngine(builder, side * x);
    builder.Box({side * 17, 6.1f, 1.4f}, Vector3(.3f), side < 0 ? redLight : greenLight);
  }

  const WingEnd finRoot{.position = {0, 5.7f, -12.6f}, .depth = 4.6f};
  const WingEnd finTip{.position = {0, 11.6f, -14.6f}, .depth = 2.2f};
  AddWing(builder, finRoot, finTip, /*thickness=*/.4f);
  builder.Box(finTip.position, Vector3(.35f), redLight);
}

static void AddPropeller(SceneObject& plane, Vector3 position) {
  constexpr float hubRadius = .2f, tipStart = 1.9f, radius = 2.2f;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (int blade = 0; blade < 4; ++blade) {
    const float angle = float(blade) * Pi / 2;
    const Vector3 direction(std::cos(angle), std::sin(angle), 0);
    builder.Beam(direction * hubRadius, direction * tipStart, .2f, {soot});
    builder.Beam(direction * tipStart, direction * radius, .2f, {0xF2B705});  // yellow tip
  }
  const Ref<SceneObject> propeller = AddPiece(plane, "propeller", std::move(mesh))->object;
  propeller->Transform()->SetLocalPosition(position);
  const Ref<Rotate> rotation = propeller->Add<Rotate>();
  rotation->axis = Vector3Forward;
  rotation->speed = 1300;  // degrees/s
}

// ---- wheels and hold

static void AddWheels(MeshBuilder& builder) {
  for (float side : {-1.f, 1.f}) {
    builder.Box({side * 2.3f, .7f, .6f}, {1, 1.6f, 6}, Brush::Lacquer(belly, {.roughness = .4f}));  // doors of the wheel wells
    for (float z : {-1.f, 2.f}) builder.Pipe({side * 2.1f, .6f, z}, {side * 2.7f, .6f, z}, .62f, 14, {soot}, Ends::Closed);
  }
  constexpr float noseWheelZ = 10.4f;
  builder.Pipe({-.3f, .45f, noseWheelZ}, {.3f, .45f, noseWheelZ}, .45f, 12, {soot}, Ends::Closed);
  builder.Beam({0, .5f, noseWheelZ}, {0, 1.6f, noseWheelZ}, .2f, {soot});
}

// Adds the lit hold, with two crates in it and a ramp down to the ice. The hold is only a few centimetres deep, since players don't
// get close to it.
static void AddHold(MeshBuilder& builder) {
  constexpr float floorHeight = 1.3f, halfWidth = 1.5f;
  constexpr float hingeZ = -5.6f, rampEndZ = -10.4f;
  const Brush ramp{0x6A7066}, light{0xFFD090, Surface::Glow}, lamp{0xFFF0C8, Surface::Glow}, crate{0x5A4632};
  builder.Quad({-halfWidth, floorHeight, hingeZ}, {halfWidth, floorHeight, hingeZ}, {halfWidth, .12f, rampEndZ},
      {-halfWidth, .12f, rampEndZ}, ramp);
  for (float x : {-halfWidth, halfWidth}) {
    builder.Beam({x, floorHeight, hingeZ}, {x, .1f, rampEndZ}, .16f, {soot});  // edge of the ramp
    builder.Box({x, 4.1f, -5.75f}, {.5f, .2f, .1f}, lamp);                     // over the opening
  }
  builder.Box({0, floorHeight, -5.65f}, {3.1f, 2.7f, .06f}, light);  // back wall of the hold
  for (float x : {-.8f, .8f}) builder.Box({x, floorHeight, -5.7f}, {1.1f, 1.2f, .1f}, crate);
}

// ---- the whole plane

static Owned<Mesh> MakeAirframe() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  AddFuselage(builder);
  AddTailAboveHold(builder);
  AddWindscreen(builder);
  AddWingsAndTail(builder);
  AddWheels(builder);
  AddHold(builder);
  return mesh;
}

static Owned<SceneObject> MakePlane(const std::string&) {
  Owned<SceneObject> plane = SceneObject::CreateTemplate("plane");
  AddPiece(*plane, "airframe", MakeAirframe())->castsShadow = true;
  for (float side : {-1.f, 1.f})
    for (float x : engineDistances) AddPropeller(*plane, {side * x, engineHeight, engineFront});
  return plane;
}
static const ResourceMaker plane("Track/Plane", &MakePlane);

}  // namespace content
