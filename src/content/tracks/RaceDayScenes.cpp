// The scenes of a race day. Each is a resource of its own, which is made when the player gets near.
#include "content/cars/Models.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/RoadsideRoom.h"
#include "content/tracks/props/CommonProps.h"
#include "engine/animation/Animator.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/Hovering.h"

namespace content {

namespace {
// One scene on one piece.
class Scene : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeCrowd(float from, float until);  // m along the piece
  Owned<SceneObject> MakeFlags();
  Owned<SceneObject> MakeArch();
  Owned<SceneObject> MakeBalloons();
  Owned<SceneObject> MakeCheckpoint();

 private:
  void SetOrigin(float z, float d, float h = 0, float turn = 0) {
    builder.SetOrigin(piece.PositionAt(z, d, h), piece.Yaw(z) + turn);
  }
  struct Group {                         // spectators who stand close together, so that those out of view or far away cost little
    static constexpr float length = 22;  // m along the piece
    Owned<Mesh> still{new Mesh}, jumping{new Mesh};
  };
  void AddPerson(MeshBuilder& personBuilder);
  void AddRows(const std::vector<RoadsideRoom::Row>& rows, float side, float from, float until, std::vector<Group>& groups);
  void AddFence(float d, float h, float from, float until);
  void AddBalloon(Vector3 base, float radius, uint32_t color, uint32_t otherColor);
  Owned<SceneObject> Finish() {
    AddPiece(*root, "shape", std::move(mesh))->castsShadow = true;
    return std::move(root);
  }

  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  Owned<Mesh> mesh{new Mesh};
  MeshBuilder builder{*mesh};
};
}  // namespace

static const uint32_t brightColors[] = {0xF2B705, 0xE8442C, 0x2B8CE6, 0xF4F1EA, 0x28B070, 0xE0508C, 0x8A5AD0, 0xF27A1C};

// ---- people

void Scene::AddPerson(MeshBuilder& personBuilder) {
  constexpr uint32_t cloths[] = {0x2E3644, 0x5A5048, 0x4A6A96, 0xC8B898}, hairs[] = {0x2A211C, 0x5A3A22, 0xC89A54, 0x8E8A86};
  const Brush shirt{brightColors[dice.Pick(8)]}, trousers{cloths[dice.Pick(4)]};
  const Brush skin{dice.Chance(.5f) ? 0xC98F6Au : 0x7A5036u};
  const Brush hair{dice.Chance(.25f) ? brightColors[dice.Pick(8)] : hairs[dice.Pick(4)]};  // or a cap
  const bool isCheering = dice.Chance(.45f);
  const float hip = dice.Between(.7f, .92f);  // m
  for (float side : {-1.f, 1.f}) {
    personBuilder.Column({side * .1f, 0, 0}, .07f, .1f, hip + .04f, 5, trousers, Ends::Open);
    const Vector3 shoulder(side * .2f, hip + .54f, 0);
    const Vector3 hand =
        isCheering && dice.Chance(.8f) ? Vector3(side * dice.Between(.2f, .5f), hip + 1.1f, .05f) : Vector3(side * .27f, hip, .06f);
    personBuilder.Beam(shoulder, Lerp(shoulder, hand, .4f), .13f, shirt);
    personBuilder.Beam(Lerp(shoulder, hand, .4f), hand, .09f, skin);
  }
  personBuilder.Column({0, hip, 0}, .16f, .22f, .5f, 6, shirt, Ends::Open);
  personBuilder.Column({0, hip + .5f, 0}, .22f, .07f, .12f, 6, shirt, Ends::Open);
  personBuilder.Column({0, hip + .6f, 0}, .08f, .125f, .16f, 6, skin, Ends::Open);
  personBuilder.Column({0, hip + .76f, 0}, .135f, .08f, .13f, 6, hair);
}

void Scene::AddRows(const std::vector<RoadsideRoom::Row>& rows, float side, float from, float until, std::vector<Group>& groups) {
  constexpr float spacing = 1.25f;  // m
  for (const RoadsideRoom::Row& row : rows) {
    builder.SetOrigin(Vector3(0));
    // a plank
    for (float z = from - 2; z < until; z += 4)
      builder.Beam(piece.PositionAt(z, side * row.distance, row.height - .06f),
          piece.PositionAt(z + 4, side * row.distance, row.height - .06f), .12f, {0x8A6A48});
    for (float z = from; z < until; z += spacing * dice.Between(.8f, 1.5f)) {
      const Group& group = groups[size_t((z - from) / Group::length)];
      MeshBuilder personBuilder(dice.Chance(.4f) ? *group.jumping : *group.still);
      personBuilder.SetOrigin(
          piece.PositionAt(z, side * row.distance, row.height), piece.Yaw(z) - side * Pi / 2 + dice.Between(-.3f, .3f));
      AddPerson(personBuilder);
    }
  }
  if (!rows.empty()) AddFence(side * (rows.front().distance - 1), std::max(rows.front().height - .7f, 0.f), from - 2, until + 2);
}

void Scene::AddFence(float d, float h, float from, float until) {
  constexpr float panel = 2.5f;  // m
  const Brush steel{0x9AA2AC};
  for (float z = from; z < until; z += panel) {
    const uint32_t color = brightColors[int(z / panel / 6) % 3];
    builder.SetOrigin(Vector3(0));
    const Vector3 a = piece.PositionAt(z, d, h), b = piece.PositionAt(z + panel - .1f, d, h), up(0, 1, 0);
    for (const Vector3& post : {a, b}) builder.Beam(post, post + up * 1.1f, .07f, steel);
    for (const auto& [from, other] : {std::pair(a, b), {b, a}})  // a cloth with a colour, from both sides
      builder.Quad(from + up * .15f, from + up, other + up, other + up * .15f, {color});
  }
}

Owned<SceneObject> Scene::MakeCrowd(float from, float until) {
  std::vector<Group> groups(size_t((until - from) / Group::length) + 1);
  AddRows(room.left, -1, from, until, groups);
  AddRows(room.right, 1, from, until, groups);
  const Ref<SceneObject> jumping = SceneObject::Create("jumping", root.get());
  jumping->Add<Animator>()->SetController("crowd");
  for (Group& group : groups) {
    if (const Ref<MeshRenderer> still = AddPiece(*root, "people", std::move(group.still))) still->castsShadow = true;
    AddPiece(*jumping, "people", std::move(group.jumping));
  }
  return Finish();
}

// ---- flags, arches and balloons

Owned<SceneObject> Scene::MakeFlags() {
  const bool slalom = IsInSiberia(piece.area);
  const uint32_t colors[] = {slalom ? 0xD8342Cu : brightColors[dice.Pick(8)], slalom ? 0xF2B705u : brightColors[dice.Pick(8)]};
  constexpr Vector2 feather[] = {{.55f, 1.3f}, {.72f, 1.8f}, {.74f, 3}, {.66f, 3.8f}, {.46f, 4.4f}, {0, 4.8f}};  // m: wide, high
  int number = 0;
  for (float z = 30; z < piece.length - 30; z += 11) {
    for (float side : {-1.f, 1.f}) {
      const Brush cloth{Shade(colors[number % 2], .8f), Surface::Leaves, .8f}, band{0xE8E4DC, Surface::Leaves, .8f}, pole{0xE8ECF0};
      SetOrigin(z, side * room.edge, room.edgeHeight - .2f);
      const size_t firstVertex = mesh->vertices.size();
      builder.Column({0, 0, 0}, .05f, .03f, 4.8f, 5, pole);
      for (size_t i = 0; i + 1 < std::size(feather); ++i) {
        const Vector2 low = feather[i], high = feather[i + 1];
        const Vector3 a(0, low.y, 0), b(0, high.y, 0), c(side * high.x, high.y, 0), d(side * low.x, low.y, 0);
        builder.Quad(a, b, c, d, i == 2 ? band : cloth);
        builder.Quad(d, c, b, a, i == 2 ? band : cloth);
      }
      FadeNearCamera(builder, firstVertex);
    }
    ++number;
  }
  return Finish();
}

Owned<SceneObject> Scene::MakeArch() {
  constexpr float height = 7.4f;  // m
  const AreaStyle& style = StyleOf(piece.area);
  const auto mastDistance = [&](float side) {  // out of reach of cars, since the masts aren't solid
    return std::max(std::max(room.edge, 9.8f), style.closed ? 0 : style.WallDistance(side)) + .4f;
  };
  const float left = -mastDistance(-1), right = mastDistance(1);
  const uint32_t color = brightColors[dice.Pick(8)];
  const Brush steel{0x30363F}, banner{color}, white{0xF4F4F0}, black{0x14171C}, light{0xFFF2C8, Surface::Glow};
  SetOrigin(104, 0, 0);  // on a start, just ahead of the first row
  for (float x : {left, right}) {
    for (float dx : {-.3f, .3f})
      for (float dz : {-.3f, .3f}) builder.Beam({x + dx, -1, dz}, {x + dx, height + 1.6f, dz}, .11f, steel);
    for (float h = 0; h < height; h += 1.2f) builder.Beam({x - .3f, h, -.3f}, {x + .3f, h + 1.2f, -.3f}, .07f, steel);
  }
  builder.Box({(left + right) / 2, height, 0}, {right - left, 1.5f, .3f}, banner);
  constexpr float cell = .5f;
  for (int row : {0, 1})
    for (int i = 0; float(i) * cell < right - left - cell; ++i)
      builder.Box(
          {left + (float(i) + .5f) * cell, height - .5f + 2 * float(row), 0}, {cell, cell, .34f}, (i + row) % 2 ? white : black);
  for (float x = left + 2; x < right - 1; x += 2.6f) builder.Box({x, height + .45f, -.2f}, {.7f, .5f, .12f}, light);
  return Finish();
}

void Scene::AddBalloon(Vector3 base, float radius, uint32_t color, uint32_t otherColor) {
  struct Ring {
    float height, width;  // as fractions of the balloon's radius
  };
  static constexpr Ring outline[] = {
      {0, .18f}, {.35f, .42f}, {.8f, .78f}, {1.25f, .97f}, {1.7f, 1}, {2.1f, .85f}, {2.4f, .52f}, {2.52f, 0}};
  constexpr int gores = 14;  // strips of cloth
  const auto gorePoint = [&](const Ring& ring, int i) {
    const float angle = 2 * Pi * float(i) / gores;
    return base + Vector3(std::sin(angle) * ring.width, ring.height, std::cos(angle) * ring.width) * radius;
  };
  builder.SetOrigin(Vector3(0));
  for (size_t i = 0; i + 1 < std::size(outline); ++i) {
    const Ring &lower = outline[i], &upper = outline[i + 1];
    for (int gore = 0; gore < gores; ++gore)
      builder.Quad(gorePoint(lower, gore), gorePoint(lower, gore + 1), gorePoint(upper, gore + 1), gorePoint(upper, gore),
          {gore % 2 ? color : otherColor, Surface::Leaves, .6f});
  }
  const Vector3 basket = base - Vector3(0, radius * .55f, 0);
  builder.Box(basket, Vector3(.28f, .2f, .28f) * radius, {0x7C5630});
  for (float x : {-.12f, .12f})
    for (float z : {-.12f, .12f})
      builder.Beam(basket + Vector3(x, .2f, z) * radius, base + Vector3(x, 0, z) * radius, .04f * radius, {0x30343A});
}

Owned<SceneObject> Scene::MakeBalloons() {
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < 2; ++i) {
      const int color = dice.Pick(8);
      const bool isMilitary = IsInSiberia(piece.area);  // weather balloons
      const uint32_t otherColor = isMilitary ? 0xD8342Cu : brightColors[(color + 1 + dice.Pick(6)) % 8];
      const float radius = dice.Between(7, 11);
      const Vector3 base{piece.exit.x / 2 + side * dice.Between(55, 150), dice.Between(38, 90), dice.Between(60, 260)};
      AddBalloon(base, radius, isMilitary ? 0xB8C0C8u : brightColors[color], otherColor);
    }
  Owned<SceneObject> scene = Finish();
  constexpr float rise = 150;  // m; balloons rise from behind the land, so that they don't appear suddenly
  const Ref<SceneObject> shape = scene->Child("shape");
  shape->Transform()->SetLocalPosition({0, -rise, 0});
  const Ref<Hovering> air = shape->Add<Hovering>();
  air->rise = rise;
  air->hoverHeight = 6;
  air->hoverBobSpeed = .45f;
  air->hoverWobble = 0;
  return scene;
}

// ---- the army

Owned<SceneObject> Scene::MakeCheckpoint() {
  const Brush olive{0x5A6248};
  const Brush dark{0x3C4434};
  const Brush glass{0xFFE0A0, Surface::Glow};
  const Brush red{0xD8342C};
  const Brush white{0xF2F4F6};
  const Brush steel{0x4A525C};
  const Brush lamp{0xF4F8FF, Surface::Glow};
  for (float side : {-1.f, 1.f}) {
    SetOrigin(104, side * (room.edge + .6f), room.edgeHeight - .3f);
    builder.Box({0, 0, 0}, {1.9f, 2.5f, 2}, olive);
    builder.Box({0, 2.5f, 0}, {2.3f, .2f, 2.4f}, dark);
    builder.Box({0, 1.2f, 0}, {1.94f, .7f, 1.5f}, glass);
    for (int i = 0; i < 7; ++i) {  // its barrier is up
      const Vector3 base(-side * (1.2f + .16f * float(i)), 1 + .8f * float(i), 1.5f);
      builder.Beam(base, base + Vector3(-side * .16f, .8f, 0), .14f, i % 2 ? white : red);
    }
    builder.Column({side * .5f, 0, -2.4f}, .12f, .1f, 8.2f, 6, steel);
    builder.Box({side * .3f, 8, -2.4f}, {1.5f, .6f, .3f}, steel);
    for (float x : {-.45f, 0.f, .45f}) builder.Box({side * .3f + x, 8.08f, -2.58f}, {.36f, .44f, .08f}, lamp);
    for (int i = 0; i < 5; ++i) builder.Box({0, .42f * float(i % 2), -4.4f - .62f * float(i / 2)}, {1.3f, .42f, .6f}, {0x9A8C6C});
  }
  return Finish();
}

static const ResourceMaker crowds("Track/crowd/*", MakerOf(&Scene::MakeCrowd, /*from=*/52, /*until=*/138)),
    finishCrowds("Track/finishCrowd/*", MakerOf(&Scene::MakeCrowd, /*from=*/4, /*until=*/104)),
    flags("Track/flags/*", MakerOf(&Scene::MakeFlags)), arches("Track/arch/*", MakerOf(&Scene::MakeArch)),
    balloons("Track/balloons/*", MakerOf(&Scene::MakeBalloons)), checkpoints("Track/checkpoint/*", MakerOf(&Scene::MakeCheckpoint));

}  // namespace content
