// Groups of loose things at the edges of roads, such as piles of crates. LooseThingModels.cpp makes the things themselves.
#include "content/tracks/Dressing.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

namespace {
// z: m along the road; side: -1 left, 1 right
class LooseThings : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> Make();

 private:
  enum class Layout { Pile, Row, ClosedLane };
  struct Group {
    Layout layout;
    const char* thing = nullptr;  // only for piles and rows
    PileSize size = {};           // only for piles
  };
  struct Choice {
    Group first, second;
  };
  static Choice GroupsIn(Area area);

  void AddGroup(float z, float side);
  void AddRow(const char* thing, float z, float side);
  void AddClosedLane(float z, float side);
  void AddCafe(float z, float side);
};
}  // namespace

// Returns two groups that suit an area.
LooseThings::Choice LooseThings::GroupsIn(Area area) {
  const auto pile = [](const char* thing, int width, int height) { return Group{Layout::Pile, thing, {width, height}}; };
  const auto row = [](const char* thing) { return Group{Layout::Row, thing}; };
  const Group closedLane{Layout::ClosedLane};
  switch (area) {
    case Area::River: return {pile("carton", 4, 3), closedLane};
    case Area::Docks: return {pile("crate", 3, 2), pile("barrel", 4, 1)};
    case Area::Downtown: return {row("barrier"), pile("carton", 3, 3)};
    case Area::Freeway: return {closedLane, pile("drum", 5, 1)};
    case Area::Industry: return {pile("redBarrel", 4, 2), pile("crate", 3, 2)};
    case Area::Quarry: return {row("fence"), pile("redBarrel", 4, 1)};
    case Area::RaisedFreeway:
    case Area::Tunnel: return {closedLane, pile("drum", 4, 1)};
    case Area::Bunker: return {pile("crate", 3, 2), pile("redBarrel", 3, 2)};
    case Area::Cave: return {pile("crate", 3, 1), pile("barrel", 3, 1)};
    default: return {row("fence"), pile("barrel", 3, 1)};  // on the mountain and on the ice
  }
}

void LooseThings::AddGroup(float z, float side) {
  const bool isFirstChoice = dice.Chance(.5f);
  const bool canHaveCafe = piece.area == Area::Downtown && piece.shape != Shape::Fork;
  if (!isFirstChoice && canHaveCafe && dice.Chance(.5f)) return AddCafe(z, side);

  const Choice choice = GroupsIn(piece.area);
  const Group& group = isFirstChoice ? choice.first : choice.second;
  switch (group.layout) {
    case Layout::Pile: return Pile(group.thing, z, side, group.size);
    case Layout::Row: return AddRow(group.thing, z, side);
    case Layout::ClosedLane: return AddClosedLane(z, side);
  }
}

// Adds fences or barriers along the road.
void LooseThings::AddRow(const char* thing, float z, float side) {
  constexpr float spacing = 2.3f, offset = 8.4f;  // m; offset: from the road's middle
  const int count = 4 + dice.Pick(3);
  for (int i = 0; i < count; ++i) PutThing(thing, {.z = z + spacing * float(i), .d = side * offset, .turn = 90});
}

// Closes the outer lane: a line of cones leads cars inwards, and barriers with a lamp stand at its end.
void LooseThings::AddClosedLane(float z, float side) {
  constexpr float spacing = 4;              // m between cones
  constexpr float edge = 8, inwards = .4f;  // m: distance of the first cone from the road's middle, and its decrease per cone
  const int count = 5 + dice.Pick(3);
  const float end = z + spacing * float(count);
  for (int i = 0; i < count; ++i) PutThing("cone", {.z = z + spacing * float(i), .d = side * (edge - inwards * float(i))});
  for (float d : {7.2f, 5.2f}) PutThing("barrier", {.z = end, .d = side * d});
  PutThing("lamp", {.z = end + 2, .d = side * 7.6f});
}

// Adds a billboard, and beyond it two staggered rows of tables.
void LooseThings::AddCafe(float z, float side) {
  constexpr float firstTable = 2.6f, spacing = 2.1f;  // m along the road
  constexpr float nearRow = 8.7f, farRow = 9.7f;      // m from the road's middle
  PutThing("billboard", {.z = z, .d = side * 8.6f});
  for (int i = 0; i < 4; ++i) PutThing("table", {.z = z + firstTable + spacing * float(i), .d = side * (i % 2 ? farRow : nearRow)});
}

Owned<SceneObject> LooseThings::Make() {
  const float z = dice.Between(.1f, .8f) * piece.length;
  AddGroup(z, dice.Side());
  return std::move(root);
}

// A piece has up to five groups, with a number in the path: "Track/LooseThings2/trackPiece_LA_RVR_bendLeft_B" is the second one.
static const ResourceMaker groups("Track/LooseThings*", MakerOf(&LooseThings::Make));

}  // namespace content
