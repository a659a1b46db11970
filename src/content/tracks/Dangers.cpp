// Selects the dangers of a road, and creates the smaller dangers: missiles, camps, and places at which a helicopter fires. The
// larger dangers have files of their own, Turrets.cpp and RollingRocks.cpp.
#include "content/tracks/Dangers.h"
#include "content/cars/ModelPieces.h"
#include "content/tracks/Dressing.h"
#include "core/TextHash.h"
#include "engine/physics/Collider.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/BlackhawkMissileEventTrigger.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TriggerMissile.h"
#include "game/race/track/Triggers.h"

using KovraEngine::BlackHawkMissile, KovraEngine::BlackhawkMissileEventTrigger, KovraEngine::CombinableObject,
    KovraEngine::Gameplay::FormationAttackTargetMarker;

namespace content {

// A hash of its name assigns each piece of open road to one of three kinds. A race with a single danger (story F, M or O) has it on
// most pieces; a race with several (Q, Z and P) has one kind of piece for each.
std::vector<Danger> DangersOn(const Piece& piece, const std::string& pieceName) {
  struct Occurrence {
    std::string_view danger;
    NODE_ID story;
    std::array<bool, 3> isOnKind;  // whether the danger occurs on each of the three kinds of pieces
  };
  static constexpr Occurrence occurrences[] = {
      // kind 0 (also all sweeps), kind 1, kind 2
      {"turrets", NODE_ID::F, {true, true, false}},
      {"turrets", NODE_ID::Q, {true, false, false}},
      {"missiles", NODE_ID::M, {true, true, true}},
      {"missiles", NODE_ID::Z, {false, true, false}},
      {"rocks", NODE_ID::O, {true, true, false}},
      {"rocks", NODE_ID::P, {false, false, true}},
      {"camp", NODE_ID::N, {true, true, true}},
  };
  std::vector<Danger> dangers;

  // The only danger in Los Angeles is a helicopter that pursues the player. It can fire on half of the pieces.
  const bool hasPursuit = !IsInSiberia(piece.area) && piece.shape != Shape::Tunnel && TextHash(pieceName) % 2 != 0;
  if (hasPursuit) dangers.push_back({"pursuit", NODE_ID::J});

  const bool isOpenSiberia = piece.area == Area::Mountain || piece.area == Area::Ice;
  const bool isOpenRoad = piece.shape != Shape::Tunnel && piece.shape != Shape::Jump && piece.shape != Shape::Fork;
  if (!isOpenRoad || (!isOpenSiberia && piece.area != Area::Bunker)) return dangers;

  const bool isSweep = piece.shape == Shape::Sweep;
  const size_t pieceKind = isSweep ? 0 : TextHash(pieceName) % 3;  // there are too few long bends for three kinds
  const auto canHave = [&](std::string_view danger) {
    if (danger == "rocks") return piece.area == Area::Mountain;  // rocks need a slope beside the road; the ice has the sea there
    // Underground there are only turrets, and none in long bends, where their targets would be visible too late.
    return isOpenSiberia || (danger == "turrets" && !isSweep);
  };
  for (const auto& [danger, story, isOnKind] : occurrences)
    if (canHave(danger) && isOnKind[pieceKind]) dangers.push_back({std::string(danger), story});
  return dangers;
}

namespace {
class Dangers : Dressing {
 public:
  using Dressing::Dressing;
  Owned<SceneObject> MakeMissiles();
  Owned<SceneObject> MakeCamp();
  Owned<SceneObject> MakePursuit();
};
}  // namespace

// ---- missiles

// Creates missiles that come from behind, and hit places further along one side of the road.
Owned<SceneObject> Dangers::MakeMissiles() {
  static constexpr float impacts[] = {110, 133, 156, 179};  // z
  constexpr float middle = (impacts[0] + impacts[3]) / 2;
  const Ref<TriggerRelay> relay = SceneObject::Create("missiles", root.get())->Add<TriggerRelay>();
  const float side = PickOuterSide(middle);
  for (const float z : impacts) {
    Ref<SceneObject> shot = SceneObject::Create("shot", relay->object), place = SceneObject::Create("target", shot);
    place->Transform()->SetLocalPosition(piece.PositionAt(z, side * dice.Between(8, 12)));
    Ref<TriggerMissile> missile = shot->Add<TriggerMissile>();
    missile->m_Destination = place->Transform();
    missile->m_MissileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
    missile->m_MarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
    missile->m_TravelDuration = 0;  // 0: the missile hits when the player gets there
    missile->m_Damage = 130;        // percent; a car takes half of it when it touches the explosion, and the rest if it stays there
    missile->m_DamageRadius = 3;
    relay->m_Triggerables.push_back(missile);
  }
  AddEvent(/*z=*/6)->triggerableTarget = relay;
  return std::move(root);
}

// ---- a camp

static Owned<SceneObject> MakeWatchtower(const std::string&) {
  const Brush wood{0x6E5640}, roof{0x4A5540}, steel{0x3E464E};
  Owned<SceneObject> tower = SceneObject::CreateTemplate("Watchtower");
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  // Four legs with braces between them.
  for (float x : {-1.1f, 1.1f})
    for (float z : {-1.1f, 1.1f})
      builder.Beam({x * 1.3f, /*y=*/-4, z * 1.3f}, {x, 8.2f, z}, .2f, wood);  // reaches into the ground, which may slope
  for (float side : {-1.2f, 1.2f}) {
    builder.Beam({-1.2f, 1, side}, {1.2f, 5.2f, side}, .13f, wood);
    builder.Beam({side, 1, 1.2f}, {side, 5.2f, -1.2f}, .13f, wood);
  }
  // A platform with a parapet, below a roof.
  builder.Box({0, 5.4f, 0}, {3, .25f, 3}, wood);
  for (float side : {-1.45f, 1.45f}) {
    builder.Box({side, 5.6f, 0}, {.1f, 1, 3}, wood);
    builder.Box({0, 5.6f, side}, {3, 1, .1f}, wood);
  }
  builder.Box({0, 8.1f, 0}, {3.4f, .3f, 3.4f}, roof);
  // A searchlight.
  builder.Pipe({0, 6.9f, -1.3f}, {0, 6.8f, -1.8f}, .4f, 10, steel, Ends::Closed);
  builder.Pipe({0, 6.79f, -1.81f}, {0, 6.78f, -1.86f}, .34f, 10, {0xFFF4D0, Surface::Glow}, Ends::Closed);
  AddPiece(*tower, "shape", std::move(mesh))->castsShadow = true;
  tower->Add<CombinableObject>();
  return tower;
}
static const ResourceMaker watchtower("Track/Watchtower", &MakeWatchtower);

// Creates the camp of the road's guards: watchtowers, crates and barrels.
Owned<SceneObject> Dangers::MakeCamp() {
  for (float z : {50.f, 105.f, 160.f}) {
    const float side = dice.Side();
    Put("Track/Watchtower", {.z = z, .d = side * 12.6f});
    Pile("crate", z + 5, side, {.width = 3, .height = 2});
    Pile("redBarrel", z + 9, side, {.width = 3, .height = 2});
    Pile("crate", z + 14, -side, {.width = 2, .height = 2});
  }
  root->Add<MeshCombineParent>();
  MergeMarkedMeshes();
  return std::move(root);
}

// ---- a helicopter that pursues the player

// Creates a place at which the helicopter fires, in levels that have one.
Owned<SceneObject> Dangers::MakePursuit() {
  constexpr float triggerZ = 30, targetZ = 125;
  const Ref<SceneObject> gate = AddGate("pursuit", triggerZ, /*length=*/6)->object;
  const Ref<SceneObject> target = SceneObject::Create("target", root.get());
  target->Transform()->SetLocalPosition(piece.PositionAt(targetZ, dice.Between(-4, 4)));
  gate->Add<BlackhawkMissileEventTrigger>()->targetTransform = target->Transform();
  return std::move(root);
}

static const ResourceMaker missiles("Track/missiles/*", MakerOf(&Dangers::MakeMissiles)),
    camp("Track/camp/*", MakerOf(&Dangers::MakeCamp)), pursuit("Track/pursuit/*", MakerOf(&Dangers::MakePursuit));

}  // namespace content
