// The spectators of a race day, in rows beside the road.
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/RaceDay.h"
#include "content/tracks/RoadsideRoom.h"
#include "engine/animation/Animator.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

namespace {
// Parameters: from and to are the z between which the crowd stands; side is -1 on the left, 1 on the right.
class Crowd : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make(float from, float to);

 private:
  using Row = RoadsideRoom::Row;

  // The spectators on a part of the road. They share two meshes, so that parts out of view aren't drawn.
  struct Group {
    static constexpr float length = 22;  // m along the road
    Owned<Mesh> still{new Mesh};
    Owned<Mesh> jumping{new Mesh};
  };
  void AddRows(const std::vector<Row>& rows, float side, float from, float to, std::vector<Group>& groups);
  void AddSpectators(const Row& row, float side, float from, float to, std::vector<Group>& groups);
  void AddPerson(MeshBuilder& builder);
  void AddArm(MeshBuilder& builder, float side, float hip, bool isRaised, const Brush& sleeve, const Brush& skin);
  void AddPlanks(const Row& row, float side, float from, float to);
  void AddFence(float d, float h, float from, float to);

  const RoadsideRoom& room = RoadsideRoomOf(piece.area);
  Owned<Mesh> structures{new Mesh};  // planks and fences
};
}  // namespace

// ---- a person, at the builder's origin. Measures are in m: x to the person's right, y up, z forward.

void Crowd::AddArm(MeshBuilder& builder, float side, float hip, bool isRaised, const Brush& sleeve, const Brush& skin) {
  const Vector3 shoulder(side * .2f, hip + .54f, 0);
  Vector3 hand(side * .27f, hip, .06f);
  if (isRaised) hand = {side * dice.Between(.2f, .5f), hip + 1.1f, .05f};
  const Vector3 elbow = Lerp(shoulder, hand, .4f);
  builder.Beam(shoulder, elbow, .13f, sleeve);
  builder.Beam(elbow, hand, .09f, skin);
}

void Crowd::AddPerson(MeshBuilder& builder) {
  constexpr uint32_t trouserColors[] = {0x2E3644, 0x5A5048, 0x4A6A96, 0xC8B898};
  constexpr uint32_t hairColors[] = {0x2A211C, 0x5A3A22, 0xC89A54, 0x8E8A86};
  const Brush shirt{dice.OneOf(brightColors)}, trousers{dice.OneOf(trouserColors)};
  const Brush skin{dice.Chance(.5f) ? 0xC98F6Au : 0x7A5036u};
  const bool hasCap = dice.Chance(.25f);
  const Brush hair{hasCap ? dice.OneOf(brightColors) : dice.OneOf(hairColors)};
  const bool isCheering = dice.Chance(.45f);
  const float hip = dice.Between(.7f, .92f);  // its height
  for (float side : {-1.f, 1.f}) {
    builder.Column({side * .1f, 0, 0}, .07f, .1f, hip + .04f, 5, trousers, Ends::Open);  // a leg
    const bool isArmRaised = isCheering && dice.Chance(.8f);
    AddArm(builder, side, hip, isArmRaised, shirt, skin);
  }
  builder.Column({0, hip, 0}, .16f, .22f, .5f, 6, shirt, Ends::Open);         // the body
  builder.Column({0, hip + .5f, 0}, .22f, .07f, .12f, 6, shirt, Ends::Open);  // the shoulders
  builder.Column({0, hip + .6f, 0}, .08f, .125f, .16f, 6, skin, Ends::Open);  // the face
  builder.Column({0, hip + .76f, 0}, .135f, .08f, .13f, 6, hair);
}

// ---- rows

void Crowd::AddSpectators(const Row& row, float side, float from, float to, std::vector<Group>& groups) {
  constexpr float spacing = 1.25f;  // m between two spectators, roughly
  for (float z = from; z < to; z += spacing * dice.Between(.8f, 1.5f)) {
    const Group& group = groups[size_t((z - from) / Group::length)];
    MeshBuilder builder(dice.Chance(.4f) ? *group.jumping : *group.still);
    const float towardsRoad = piece.Yaw(z) - side * Pi / 2;
    builder.SetOrigin(piece.PositionAt(z, side * row.distance, row.height), towardsRoad + dice.Between(-.3f, .3f));
    AddPerson(builder);
  }
}

// Adds the planks on which a row stands. The last one may reach beyond `to`.
void Crowd::AddPlanks(const Row& row, float side, float from, float to) {
  constexpr float length = 4, thickness = .12f;  // m
  MeshBuilder builder(*structures);
  const auto pointAt = [&](float z) { return piece.PositionAt(z, side * row.distance, row.height - thickness / 2); };
  for (float z = from; z < to; z += length) builder.Beam(pointAt(z), pointAt(z + length), thickness, {0x8A6A48});
}

// Adds a fence with coloured cloth. d, h: its place, in m to the right of the road's middle, and above the road
void Crowd::AddFence(float d, float h, float from, float to) {
  constexpr float panelLength = 2.5f, gap = .1f;  // m
  constexpr int panelsPerColor = 6;
  constexpr Vector3 bottom(0, .15f, 0), top(0, 1, 0), postTop(0, 1.1f, 0);
  const Brush steel{0x9AA2AC};
  MeshBuilder builder(*structures);
  for (float z = from; z < to; z += panelLength) {
    const Brush cloth{brightColors[int(z / panelLength / panelsPerColor) % 3]};  // the first three colours in turn
    const Vector3 start = piece.PositionAt(z, d, h), end = piece.PositionAt(z + panelLength - gap, d, h);
    for (const Vector3& post : {start, end}) builder.Beam(post, post + postTop, .07f, steel);
    builder.Sheet(start + bottom, start + top, end + top, end + bottom, cloth);
  }
}

// Adds all rows on one side, with a fence in front of them.
void Crowd::AddRows(const std::vector<Row>& rows, float side, float from, float to, std::vector<Group>& groups) {
  constexpr float margin = 2;  // m by which planks and fence are longer than the crowd at each end
  if (rows.empty()) return;
  for (const Row& row : rows) {
    AddPlanks(row, side, from - margin, to);
    AddSpectators(row, side, from, to, groups);
  }
  const Row& front = rows.front();
  AddFence(side * (front.distance - 1), std::max(front.height - .7f, 0.f), from - margin, to + margin);
}

Owned<SceneObject> Crowd::Make(float from, float to) {
  std::vector<Group> groups(size_t((to - from) / Group::length) + 1);
  AddRows(room.left, -1, from, to, groups);
  AddRows(room.right, 1, from, to, groups);

  const Ref<SceneObject> jumping = SceneObject::Create("jumping", root.get());
  jumping->Add<Animator>()->SetController("crowd");
  for (Group& group : groups) {
    if (const Ref<MeshRenderer> still = AddPiece(*root, "people", std::move(group.still))) still->castsShadow = true;
    AddPiece(*jumping, "people", std::move(group.jumping));
  }
  AddPiece(*root, "shape", std::move(structures))->castsShadow = true;
  return std::move(root);
}

static const ResourceMaker crowds("Track/crowd/*", MakerOf(&Crowd::Make, /*from=*/52, /*to=*/138));
static const ResourceMaker finishCrowds("Track/finishCrowd/*", MakerOf(&Crowd::Make, /*from=*/4, /*to=*/104));

}  // namespace content
