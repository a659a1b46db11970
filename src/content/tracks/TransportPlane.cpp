// The plane that waits for players who get through the avalanches: engines running, its hold open towards the road's end.
#include "content/cars/Models.h"
#include "content/tracks/Destinations.h"
#include "core/motion/Spinners.h"
#include "engine/storage/Resources.h"
#include "game/race/track/FilledWhenNear.h"

namespace content {

static constexpr uint32_t drab = 0x5F6A58, belly = 0x8A9288, soot = 0x24282E, glass = 0x101C28;
static constexpr float floorHeight = 1.3f, engineHeight = 5.2f, engineFront = 6.4f;  // m
static constexpr float engineDistances[] = {5.4f, 10.6f};                            // m from the plane's middle

namespace {
struct WingEnd {
  Vector3 position;
  float depth;  // m, from its front to its back
};
}  // namespace

// Adds a flat wing, from the hull outwards.
static void AddWing(MeshBuilder& builder, const WingEnd& hullEnd, const WingEnd& tipEnd, float thickness) {
  const auto& [root, rootDepth] = hullEnd;
  const auto& [tip, tipDepth] = tipEnd;
  const Brush paint{drab, Surface::Car, .45f, 2.2f};
  const Vector3 up = Normalized(Cross(tip - root, Vector3Forward)) * (thickness / 2), forward = Vector3Forward;
  const Vector3 a = root + forward * (rootDepth / 2);
  const Vector3 b = tip + forward * (tipDepth / 2);
  const Vector3 c = tip - forward * (tipDepth / 2);
  const Vector3 d = root - forward * (rootDepth / 2);
  for (float side : {1.f, -1.f}) {  // both faces, seen from either side
    const Vector3 h = up * side;
    builder.Quad(a + h, b + h, c + h, d + h, paint);
    builder.Quad(d + h, c + h, b + h, a + h, paint);
    builder.Quad(a + h, a - h, b - h, b + h, paint);
    builder.Quad(d + h, c + h, c - h, d - h, paint);
  }
  builder.Quad(b + up, b - up, c - up, c + up, paint);
  builder.Quad(c + up, c - up, b - up, b + up, paint);
}

static void AddEngine(MeshBuilder& builder, float x) {
  const Brush cowling{drab, Surface::Car, .4f, 2};
  const Vector3 front(x, engineHeight, engineFront - .3f);
  builder.Pipe(front, {x, engineHeight + .1f, .6f}, .62f, 14, cowling, Ends::Closed);
  builder.Pipe(front, {x, engineHeight, engineFront + .1f}, .3f, 10, {soot}, Ends::Closed);  // the propeller's shaft
}

static Owned<Mesh> MakeAirframe() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  // Cross-sections, each with its z, the height of its middle, width, height and colour; see HullSection.
  builder.Hull(
      {{14.4f, 2.6f, .1f, .1f, soot}, {14, 2.6f, 1.4f, 1.3f, soot}, {12.8f, 2.9f, 3, 2.8f, drab}, {10.6f, 3.3f, 4.4f, 4.3f, drab},
          {-5.5f, 3.3f, 4.5f, 4.4f, drab}, {-5.6f, 3.3f, 4.1f, 4, soot}, {-5.2f, 3.3f, .1f, .1f, soot}});  // its hold is open there
  builder.Hull({{-2, 4.9f, 3.6f, 1, drab}, {-5.6f, 4.9f, 4.2f, 1.4f, drab}, {-10, 5.2f, 2.6f, 1.3f, drab},
      {-15, 5.6f, .9f, .8f, drab}, {-15.4f, 5.6f, .1f, .1f, drab}});
  builder.Hull({{13, 3.9f, .1f, .1f, glass, .8f}, {12.4f, 4.1f, 2.4f, .7f, glass, .8f}, {11.2f, 4.6f, 3, 1, glass, .8f},
      {10.4f, 4.8f, .1f, .1f, glass, .8f}});
  for (float side : {-1.f, 1.f}) {
    AddWing(builder, {{side * 1.6f, 5.6f, 2}, 4.6f}, {{side * 17, 6.2f, 1.4f}, 2.2f}, .55f);
    AddWing(builder, {{side * .3f, 5.9f, -13.4f}, 2.8f}, {{side * 6.2f, 6, -14}, 1.6f}, .3f);
    for (float x : engineDistances) AddEngine(builder, side * x);
    builder.Box({side * 2.3f, .7f, .6f}, {1, 1.6f, 6}, {belly, Surface::Car, .4f, 2});  // wheels under their doors
    for (float z : {-1.f, 2.f}) builder.Pipe({side * 2.1f, .6f, z}, {side * 2.7f, .6f, z}, .62f, 14, {soot}, Ends::Closed);
    builder.Box({side * 17, 6.1f, 1.4f}, Vector3(.3f), {side < 0 ? 0xFF2818u : 0x28FF50u, Surface::Glow});
    builder.Box({side * 1.5f, 4.1f, -5.75f}, {.5f, .2f, .1f}, {0xFFF0C8, Surface::Glow});
    builder.Beam({side * 1.5f, floorHeight, -5.6f}, {side * 1.5f, .1f, -10.4f}, .16f, {soot});
  }
  AddWing(builder, {{0, 5.7f, -12.6f}, 4.6f}, {{0, 11.6f, -14.6f}, 2.2f}, .4f);
  builder.Box({0, 11.6f, -14.6f}, Vector3(.35f), {0xFF2818, Surface::Glow});
  builder.Pipe({-.3f, .45f, 10.4f}, {.3f, .45f, 10.4f}, .45f, 12, {soot}, Ends::Closed);
  builder.Beam({0, .5f, 10.4f}, {0, 1.6f, 10.4f}, .2f, {soot});
  const Brush ramp{0x6A7066}, light{0xFFD090, Surface::Glow};
  builder.Quad({-1.5f, floorHeight, -5.6f}, {1.5f, floorHeight, -5.6f}, {1.5f, .12f, -10.4f}, {-1.5f, .12f, -10.4f}, ramp);
  builder.Box({0, floorHeight, -5.65f}, {3.1f, 2.7f, .06f}, light);  // visible inside the hold
  for (float x : {-.8f, .8f}) builder.Box({x, floorHeight, -5.7f}, {1.1f, 1.2f, .1f}, {0x5A4632});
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
  rotation->speed = 1300;
}

static Owned<SceneObject> MakePlane(const std::string&) {
  Owned<SceneObject> plane = SceneObject::CreateTemplate("plane");
  AddPiece(*plane, "airframe", MakeAirframe())->castsShadow = true;
  for (float side : {-1.f, 1.f})
    for (float x : engineDistances) AddPropeller(*plane, {side * x, engineHeight, engineFront});
  return plane;
}
static const ResourceMaker plane("Track/Plane", &MakePlane);

void AddAirstrip(SceneObject& root, const Piece& piece) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder lights(*mesh);
  for (float z = 6; z < piece.length; z += 12)
    for (float side : {-1.f, 1.f}) {
      lights.SetOrigin(piece.PositionAt(z, side * 9));
      lights.Box(Vector3(0), {.24f, .5f, .24f}, {0xFFB040, Surface::Glow});
    }
  AddPiece(root, "runway lights", std::move(mesh));
  const Ref<FilledWhenNear> things = SceneObject::Create("extraction", &root)->Add<FilledWhenNear>();
  const auto add = [&](const char* path, float z, float d, float turn) {
    things->things.push_back({path, piece.PositionAt(z, d), piece.Yaw(z) * Rad2Deg + turn});
  };
  add("Track/Plane", 132, -29, -38);
  add("Track/ArmyLorry", 168, -15, 60);
  add("Track/Beacon", 196, 0, 0);
}

}  // namespace content
