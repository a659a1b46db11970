// The plane that waits for players who get through the avalanches: engines running, its hold open towards the road's end.
#include "content/cars/ModelPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "core/motion/Rotate.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

static constexpr uint32_t drab = 0x5F6A58, belly = 0x8A9288, soot = 0x24282E, glass = 0x101C28;
static constexpr float floorHeight = 1.3f, engineHeight = 5.2f, engineFront = 6.4f;  // m
static constexpr float engineDistances[] = {5.4f, 10.6f};                            // m from the plane's middle

namespace {
struct WingEnd {
  Vector3 position;
  float depth;  // m along the plane, of the wing at this end
};
}  // namespace

// Adds a flat wing, from the hull outwards.
static void AddWing(MeshBuilder& builder, const WingEnd& root, const WingEnd& tip, float thickness) {
  const Brush paint = Brush::Lacquer(drab, {.roughness = .45f, .height = 2.2f});
  const Vector3 forward = Vector3Forward;
  const Vector3 up = Normalized(Cross(tip.position - root.position, forward)) * (thickness / 2);
  const Vector3 rootFront = root.position + forward * (root.depth / 2), rootBack = root.position - forward * (root.depth / 2);
  const Vector3 tipFront = tip.position + forward * (tip.depth / 2), tipBack = tip.position - forward * (tip.depth / 2);
  builder.Sheet(rootFront + up, tipFront + up, tipBack + up, rootBack + up, paint);    // top
  builder.Sheet(rootFront - up, tipFront - up, tipBack - up, rootBack - up, paint);    // underside
  builder.Sheet(rootFront + up, rootFront - up, tipFront - up, tipFront + up, paint);  // leading edge
  builder.Sheet(rootBack + up, tipBack + up, tipBack - up, rootBack - up, paint);      // trailing edge
  builder.Sheet(tipFront + up, tipFront - up, tipBack - up, tipBack + up, paint);      // tip
}

static void AddEngine(MeshBuilder& builder, float x) {
  const Brush cowling = Brush::Lacquer(drab, {.roughness = .4f});
  const Vector3 front(x, engineHeight, engineFront - .3f);
  builder.Pipe(front, {x, engineHeight + .1f, .6f}, .62f, 14, cowling, Ends::Closed);
  builder.Pipe(front, {x, engineHeight, engineFront + .1f}, .3f, 10, {soot}, Ends::Closed);  // the propeller's shaft
}

static void AddFuselage(MeshBuilder& builder) {
  // Each cross-section has its z, the height of its middle, width, height and colour; see HullSection.
  builder.Hull({// the nose, and the body. It ends in a dark wall, in front of which AddHold puts the lit hold
      {14.4f, 2.6f, .1f, .1f, soot}, {14, 2.6f, 1.4f, 1.3f, soot}, {12.8f, 2.9f, 3, 2.8f, drab}, {10.6f, 3.3f, 4.4f, 4.3f, drab},
      {-5.5f, 3.3f, 4.5f, 4.4f, drab}, {-5.6f, 3.3f, 4.1f, 4, soot}, {-5.2f, 3.3f, .1f, .1f, soot}});
  builder.Hull({// the tail above the hold
      {-2, 4.9f, 3.6f, 1, drab}, {-5.6f, 4.9f, 4.2f, 1.4f, drab}, {-10, 5.2f, 2.6f, 1.3f, drab}, {-15, 5.6f, .9f, .8f, drab},
      {-15.4f, 5.6f, .1f, .1f, drab}});
  builder.Hull({// the windscreen
      {13, 3.9f, .1f, .1f, glass, .8f}, {12.4f, 4.1f, 2.4f, .7f, glass, .8f}, {11.2f, 4.6f, 3, 1, glass, .8f},
      {10.4f, 4.8f, .1f, .1f, glass, .8f}});
}

static void AddWingsAndTail(MeshBuilder& builder) {
  const Brush redLight{0xFF2818, Surface::Glow}, greenLight{0x28FF50, Surface::Glow};
  for (float side : {-1.f, 1.f}) {
    const WingEnd root{.position = {side * 1.6f, 5.6f, 2}, .depth = 4.6f}, tip{.position = {side * 17, 6.2f, 1.4f}, .depth = 2.2f};
    AddWing(builder, root, tip, /*thickness=*/.55f);
    const WingEnd tailRoot{.position = {side * .3f, 5.9f, -13.4f}, .depth = 2.8f};
    const WingEnd tailTip{.position = {side * 6.2f, 6, -14}, .depth = 1.6f};
    AddWing(builder, tailRoot, tailTip, /*thickness=*/.3f);
    for (float x : engineDistances) AddEngine(builder, side * x);
    builder.Box({side * 17, 6.1f, 1.4f}, Vector3(.3f), side < 0 ? redLight : greenLight);
  }
  const WingEnd finRoot{.position = {0, 5.7f, -12.6f}, .depth = 4.6f}, finTip{.position = {0, 11.6f, -14.6f}, .depth = 2.2f};
  AddWing(builder, finRoot, finTip, /*thickness=*/.4f);
  builder.Box({0, 11.6f, -14.6f}, Vector3(.35f), redLight);
}

static void AddWheels(MeshBuilder& builder) {
  for (float side : {-1.f, 1.f}) {
    builder.Box({side * 2.3f, .7f, .6f}, {1, 1.6f, 6}, Brush::Lacquer(belly, {.roughness = .4f}));  // doors of the wheel wells
    for (float z : {-1.f, 2.f}) builder.Pipe({side * 2.1f, .6f, z}, {side * 2.7f, .6f, z}, .62f, 14, {soot}, Ends::Closed);
  }
  builder.Pipe({-.3f, .45f, 10.4f}, {.3f, .45f, 10.4f}, .45f, 12, {soot}, Ends::Closed);  // nose wheel
  builder.Beam({0, .5f, 10.4f}, {0, 1.6f, 10.4f}, .2f, {soot});
}

// Adds the lit hold, with two crates in it and a ramp down to the ice. The hold is only a few centimetres deep, since players don't
// get close to it.
static void AddHold(MeshBuilder& builder) {
  constexpr float hinge = -5.6f, rampEnd = -10.4f, halfWidth = 1.5f;  // m; hinge, rampEnd: z
  const Brush ramp{0x6A7066}, light{0xFFD090, Surface::Glow}, crate{0x5A4632};
  builder.Quad({-halfWidth, floorHeight, hinge}, {halfWidth, floorHeight, hinge}, {halfWidth, .12f, rampEnd},
      {-halfWidth, .12f, rampEnd}, ramp);
  for (float side : {-1.f, 1.f}) {
    builder.Beam({side * halfWidth, floorHeight, hinge}, {side * halfWidth, .1f, rampEnd}, .16f, {soot});
    builder.Box({side * halfWidth, 4.1f, -5.75f}, {.5f, .2f, .1f}, {0xFFF0C8, Surface::Glow});  // lamps over the opening
  }
  builder.Box({0, floorHeight, -5.65f}, {3.1f, 2.7f, .06f}, light);  // back wall of the hold
  for (float x : {-.8f, .8f}) builder.Box({x, floorHeight, -5.7f}, {1.1f, 1.2f, .1f}, crate);
}

static Owned<Mesh> MakeAirframe() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  AddFuselage(builder);
  AddWingsAndTail(builder);
  AddWheels(builder);
  AddHold(builder);
  return mesh;
}

static void AddPropeller(SceneObject& plane, Vector3 position) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  for (int i = 0; i < 4; ++i) {
    const float angle = float(i) * Pi / 2;
    const Vector3 direction(std::cos(angle), std::sin(angle), 0);
    builder.Beam(direction * .2f, direction * 1.9f, .2f, {soot});
    builder.Beam(direction * 1.9f, direction * 2.2f, .2f, {0xF2B705});
  }
  const Ref<SceneObject> propeller = AddPiece(plane, "propeller", std::move(mesh))->object;
  propeller->Transform()->SetLocalPosition(position);
  const Ref<Rotate> rotation = propeller->Add<Rotate>();
  rotation->axis = Vector3Forward;
  rotation->speed = 1300;  // degrees/s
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
