#include "content/tracks/Posts.h"
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "content/tracks/Pieces.h"
#include "core/LooksRandom.h"
#include "core/Timers.h"
#include "engine/render/Material.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace content {

// ---- what they look like

void BuildLampPost(MeshBuilder& to, int side, float height, uint32_t colour, bool lit) {
  const float s = float(side);
  const Brush steel{0x4C525C};
  to.Column(Vector3(0), 0.13f, 0.08f, height, 5, steel, false);
  to.Beam(Vector3(0, height, 0), Vector3(-s * 2.6f, height + 0.5f, 0), 0.12f, steel);
  to.Box(Vector3(-s * 2.8f, height + 0.32f, 0), Vector3(1.3f, 0.14f, 0.42f), {colour, Surface::Glow, lit ? 0.f : 2.f}, steel);
}

// Whoever drives below it on the pavement is still seen: the camera passes below its crown, too.
void BuildTree(MeshBuilder& to, float crown, uint32_t shape) {
  constexpr float trunk = 6.4f;
  to.Column(Vector3(0), 0.16f, 0.12f, trunk + crown * 0.2f, 5, {0x4A3E38}, false);
  const float aside = shape % 2 ? 0.2f : -0.2f;
  const auto leaves = [&](Vector3 at, Vector3 size, uint32_t colour) {  // the sun shines through
    to.Puff(Vector3(0, trunk, 0) + at * crown, size * crown, shape + colour, {colour, Surface::Leaves, 0.15f}, 6, 4);
  };
  leaves({-aside, 0.34f, 0.1f}, {1, 0.7f, 1}, 0x456641);
  leaves({aside * 1.2f, 0.46f, aside}, {0.84f, 0.62f, 0.84f}, 0x517446);
  leaves({-aside * 0.2f, 0.64f, 0}, {0.7f, 0.6f, 0.7f}, 0x5F834B);
}

void BuildBollard(MeshBuilder& to) { to.Column(Vector3(0), 0.14f, 0.12f, 0.9f, 4, {0x2C3038}, false); }
void BuildSnowPole(MeshBuilder& to) { to.Box(Vector3(0), Vector3(0.16f, 2.6f, 0.16f), {0xF2602C}); }

void MarkPost(MeshBuilder& things, size_t since) {
  constexpr float slender = .2f;                      // m from its middle
  constexpr float thinsNear = -1, goesWithPost = -2;  // see surface.vert
  const Vector3 middle = things.ToPiece(Vector3(0));
  std::vector<Vertex>& all = things.Target().vertices;
  for (size_t i = since; i < all.size(); ++i) {
    const Vector3 off = all[i].position - middle;
    all[i].detail = {off.x, off.z, all[i].detail.z, std::hypot(off.x, off.z) < slender ? thinsNear : goesWithPost};
  }
}

// ---- knocked down

namespace {
struct Look {
  const char* name;
  float height;  // m
  void (*build)(MeshBuilder& to);
  float hard;  // how it sounds, and shakes the camera
};
}  // namespace
static const Look& LookOf(Post::Kind kind) {
  static const Look looks[] = {{"lamp", 8, [](MeshBuilder& to) { BuildLampPost(to, 1, 8, 0xFFCF8A, false); }, .5f},
      {"tree", 8, [](MeshBuilder& to) { BuildTree(to, 3.2f, 1); }, .6f}, {"bollard", .9f, &BuildBollard, .25f},
      {"snowPole", 2.6f, &BuildSnowPole, .2f}};
  return looks[size_t(kind)];
}
static constexpr Post::Kind kinds[] = {Post::Kind::Lamp, Post::Kind::Tree, Post::Kind::Bollard, Post::Kind::SnowPole};
static constexpr float turnsAbout = .35f;  // of its height

static const ResourceMaker fallingPosts("Track/FallingPosts/*", [](const std::string& path) {
  const Look& look = LookOf(*std::ranges::find(kinds, NameIn(path), [](Post::Kind kind) { return LookOf(kind).name; }));
  Owned<SceneObject> made = SceneObject::CreateTemplate(look.name);
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moves);
  builder.Stand({0, -look.height * turnsAbout, 0});
  look.build(builder);
  AddPiece(*made, "shape", std::move(mesh));
  if (&look == &LookOf(Post::Kind::Tree))
    MakeEffect("leaves", made.get())->object->Transform()->SetLocalPosition({0, look.height * .6f, 0});
  return made;
});

// The last ones that fell, which surface.vert leaves out.
static void LeaveOut(const std::array<Vector2, 4>& feet) {
  static const PropertyId first = "_FallenPosts", second = "_FallenPostsBefore";
  ShaderGlobals().SetVector(first, Vector4(feet[0], feet[1]));
  ShaderGlobals().SetVector(second, Vector4(feet[2], feet[3]));
}

void FallingPosts::AtDisable() {
  fallen.fill(Vector2(nowhere));
  LeaveOut(fallen);
}

void FallingPosts::EachFrame() {
  Fly(Timers::GameDT());
  const Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  const Ref<KovraEngine::TrackPiece> piece = car ? car->CurrentTrackPiece() : nullptr;
  if (!piece || !car->Handling() || Timers::GameDT() <= 0) return;
  constexpr float halfWidth = 1.05f, halfLength = 2.3f, high = 2, slowest = 8;  // m; m/s
  if (car->Handling()->VelocityMagnitude() < slowest) return;
  const Transform& place = *car->object->Transform();
  for (const Post& post : ModelOf(piece->object->name).posts) {
    const Vector3 foot = post.foot + piece->Entrance->Position(), off = place.InverseTransformPoint(foot);
    if (std::abs(off.x) > halfWidth || std::abs(off.z) > halfLength || off.y < -high || off.y > 1) continue;
    const Vector2 onMap(foot.x, foot.z);
    if (std::ranges::find(fallen, onMap) == fallen.end()) KnockDown(post, foot, *car);
  }
}

void FallingPosts::KnockDown(const Post& post, Vector3 foot, KovraEngine::DriftCar& car) {
  fallen[next++ % fallen.size()] = Vector2(foot.x, foot.z);
  LeaveOut(fallen);
  const Look& look = LookOf(post.kind);
  SceneObject& thing = Throw(look.name, foot + Vector3(0, look.height * turnsAbout, 0), car);
  for (const Ref<ParticleSystem>& leaves : thing.All<ParticleSystem>(Reach::Below)) leaves->Play();
  auto& sounds = Data_Audio::sounds();
  const Row<DAudio> sound =
      post.kind == Post::Kind::Tree ? Row<DAudio>(sounds.CarCollisionVegetation()) : Row<DAudio>(sounds.CarCollisionBarrel());
  sound->Play(&thing);
  sound->SetParameter("force", look.hard, &thing);
  car.SparksHitCollision(look.hard, foot + Vector3Up * .4f);
  if (const Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->HitSmashable(look.hard);
}

// Away from the car, its top first, and soon behind: it would hide the road.
SceneObject& FallingPosts::Throw(const char* name, Vector3 middle, const KovraEngine::DriftCar& car) {
  auto free = std::ranges::find_if(flying, [&](const Flying& each) { return !each.thing->IsActive() && each.thing->name == name; });
  if (free == flying.end()) {
    const Ref<SceneObject> made = Resources::Load<SceneObject>("Track/FallingPosts/" + std::string(name))->Copy(object);
    made->name = name;
    free = flying.insert(flying.end(), {made});
  }
  RandomGenerator& dice = LooksRandom();
  const Transform& place = *car.object->Transform();
  const float side = std::copysign(1.f, place.InverseTransformPoint(middle).x);
  free->thing->SetActive(true);
  free->thing->Transform()->SetPositionAndRotation(middle, place.Rotation());
  free->velocity = car.Handling()->velocity() * dice.Range(.45f, .6f) + place.Right() * (side * dice.Range(7.f, 11.f)) +
      Vector3Up * dice.Range(1.f, 4.f);
  free->axis = Normalized(-place.Right() * dice.Range(.2f, .5f) - place.Forward() * side);
  free->spin = dice.Range(200.f, 330.f);
  free->time = 0;
  return *free->thing;
}

void FallingPosts::Fly(float delta) {
  constexpr float gravity = 14, drag = .5f, longest = 2.5f;  // m/s²; share in a second; s
  for (Flying& each : flying) {
    if (!each.thing->IsActive()) continue;
    if ((each.time += delta) > longest) {
      each.thing->SetActive(false);
      continue;
    }
    each.velocity = each.velocity * (1 - drag * delta) - Vector3Up * (gravity * delta);
    Transform& place = *each.thing->Transform();
    place.SetPositionAndRotation(
        place.Position() + each.velocity * delta, AngleAxis(each.spin * delta, each.axis) * place.Rotation());
  }
}

}  // namespace content
