// Track pieces as templates: their meshes and colliders, and the nodes that guide races.
#include "content/tracks/Destinations.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/PieceModel.h"
#include "content/tracks/PieceNodes.h"
#include "content/tracks/RaceDay.h"
#include "content/tracks/Signs.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/track/EdgeGuide.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/KillZone.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackPreroll.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using Kovra::RoadSurfaceType, KovraEngine::RespawnNode, KovraEngine::TrackPiece, KovraEngine::TrackPreroll;

namespace content {

// Rougher than the friction between cars, so that leaning on walls never helps to win.
static Ref<engine::PhysicMaterial> WallMaterial() {
  static engine::Static<Owned<engine::PhysicMaterial>> material;
  if (!material) {
    material.reset(new engine::PhysicMaterial);
    material->staticFriction = .6f;
    material->dynamicFriction = .6f;
    material->frictionCombine = engine::Combine::Maximum;
  }
  return material.get();
}

// A material whose shader turns wet in the rain.
static Ref<Material> RoadMaterial() {
  static engine::Static<Owned<Material>> paint;
  if (!paint) paint = Material::Create("Kovra/VF_Shadows_Dual_Spec");
  return paint.get();
}

static Ref<SceneObject> AddVisibleMesh(SceneObject& parent, const char* name, int layer, Mesh* mesh) {
  Ref<SceneObject> part = SceneObject::Create(name, &parent);
  part->layer = layer;
  Ref<MeshRenderer> renderer = part->Add<MeshRenderer>();
  renderer->mesh = mesh;
  renderer->castsShadow = layer != Layers::EngineGround;
  return part;
}

static Ref<SceneObject> AddCollider(SceneObject& parent, const char* name, int layer, Mesh* mesh) {
  Ref<SceneObject> part = SceneObject::Create(name, &parent);
  part->layer = layer;
  part->Add<MeshCollider>()->SetMesh(mesh);
  return part;
}

Ref<engine::BoxCollider> AddBox(SceneObject& parent, const char* name, int layer, const SolidBox& box) {
  Ref<SceneObject> part = SceneObject::Create(name, &parent);
  part->layer = layer;
  part->Transform()->SetLocalPosition(box.centre);
  part->Transform()->SetLocalEulerAngles({0, box.yaw * Rad2Deg, 0});
  Ref<engine::BoxCollider> collider = part->Add<engine::BoxCollider>();
  collider->SetSize(box.size);
  return collider;
}

// Adds triggers that lead cars past the edges of islands and great ramps.
static void AddEdgeGuides(SceneObject& track, const std::vector<SolidBox>& boxes, bool isRail) {
  for (const SolidBox& box : boxes) {
    const Ref<engine::BoxCollider> guide = AddBox(track, "nose", Layers::EngineTrigger, box);
    guide->SetCenter({0, 0, -box.size.z / 2});  // ahead of the edge, as cars come
    guide->SetTrigger(true);
    guide->object->Add<KovraEngine::EdgeGuide>()->isRail = isRail;
  }
}

static void AddGround(SceneObject& track, RoadSurfaceType surface, Area area, Mesh* mesh) {
  using enum KovraEngine::GroundSurfaceSamplerType;
  const Ref<SceneObject> ground = AddCollider(track, "ground", Layers::EngineGround, mesh);
  ground->Get<engine::MeshCollider>()->SetMaterial(GroundMaterial(surface));
  auto samplerType = NORMAL;
  if (surface == RoadSurfaceType::Water) samplerType = WATER;
  else if (area == Area::Ice) samplerType = SNOW;
  if (samplerType == NORMAL) return;
  const Ref<KovraEngine::GroundSurfaceSampler> sampler = ground->Add<KovraEngine::GroundSurfaceSampler>();
  sampler->SurfaceType = samplerType;
  sampler->IsNotInSyncWithMeshRenderer = true;
}

// Adds the piece's meshes and colliders.
static void AddRoad(SceneObject& root, const PieceModel& model) {
  ShowSigns();
  const Piece& piece = model.piece;
  SceneObject& track = *SceneObject::Create("track", &root);
  AddVisibleMesh(track, "road", Layers::EngineGround, piece.road.get())->Get<MeshRenderer>()->SetSharedMaterial(RoadMaterial());
  AddVisibleMesh(track, "land", Layers::Default, piece.land.get());
  AddVisibleMesh(track, "scenery", Layers::Default, piece.scenery.get());
  AddCollider(track, "walls", Layers::EngineWall, piece.walls.get())->Get<engine::MeshCollider>()->SetMaterial(WallMaterial());
  if (!piece.aboveWalls->triangles.empty())
    AddCollider(track, "above the walls", Layers::EngineInvisibleWall, piece.aboveWalls.get());
  if (!piece.outside->triangles.empty())
    AddCollider(track, "outside", Layers::IgnoreRaycasts, piece.outside.get())->Add<KovraEngine::LandBeyond>();
  if (!piece.roof->triangles.empty()) AddCollider(track, "roof", Layers::Default, piece.roof.get());
  track.Add<SceneryOutline>()->mesh = piece.occluder.get();
  if (!piece.shadowCaster->shadow->triangles.empty()) AddVisibleMesh(track, "shade", Layers::Default, piece.shadowCaster.get());
  for (const SolidBox& box : piece.boxes) AddBox(track, "prop", Layers::EngineWall, box);
  for (const SolidBox& box : piece.sightBlockers) AddBox(track, "screen", Layers::EngineAIWall, box);
  AddEdgeGuides(track, piece.noses, /*isRail=*/false);
  AddEdgeGuides(track, piece.rails, /*isRail=*/true);
  for (const auto& [surface, mesh] : model.ground) AddGround(track, surface, piece.area, mesh.get());
}

// Lists the pieces that may follow this one on endless roads, by story: wide for a hunt, open for a helicopter, or full of ramps.
static void ListFollowers(TrackPiece& piece, Area area, Shape before) {
  using enum Shape;
  const auto add = [&](TrackPiece::Ids& to, std::initializer_list<Shape> without) {
    for (int shape = 0; shape < int(Leap); ++shape)
      for (int i = 0; i < variants && CanFollow(before, Shape(shape)); ++i)
        if (std::ranges::find(without, Shape(shape)) == without.end()) to.push_back(PieceName(area, Shape(shape), i));
  };
  const auto addSweeps = [&](TrackPiece::Ids& to) {
    constexpr int sweepRepeats = 2;  // how often each is listed: long bends stay a minority, since hunts are hard in them
    for (int i = 0; i < VariantsOf(Sweep) * sweepRepeats && CanFollow(before, Sweep); ++i)
      to.push_back(PieceName(area, Sweep, i % VariantsOf(Sweep)));
  };
  add(piece.FollowonPieceIDs, {});
  addSweeps(piece.FollowonPieceIDs);
  add(piece.FollowonPieceIDs_storyB, {Narrow, Chicane, Tunnel});
  addSweeps(piece.FollowonPieceIDs_storyB);
  add(piece.FollowonPieceIDs_storyC, {Narrow, Chicane, Tunnel, Fork, S});
  add(piece.FollowonPieceIDs_storyD, {Tunnel});
  addSweeps(piece.FollowonPieceIDs_storyD);
  add(piece.FollowonPieceIDs_storyJ, {Narrow, Chicane, Tunnel, Straight, Fork, S});
}

// Sends players back to the race who turn round at its start and drive away from it.
static void AddEndOfPreroll(SceneObject& root, const Piece& geometry) {
  const Ref<engine::BoxCollider> gate = AddGate(root, "end of the road", geometry.PositionAt(12, 0), /*length=*/5);
  const Ref<GenericEventNode> end = gate->object->Add<GenericEventNode>();
  end->nodeType = NODE_TYPE::playerRespawn;
  end->TriggerOnAnyCar = false;
}

// Adds what only pieces with this role have.
static void AddThingsOfRole(SceneObject& root, const PieceRecipe& recipe, const Piece& geometry, const LaneNodes& lanes) {
  using enum PieceRecipe::Role;
  switch (recipe.role) {
    case Start:
    case StartRow: AddStartScenes(root, geometry); break;
    case Postroll: AddRunOut(root, geometry); break;
    case Airstrip: AddAirstrip(root, geometry); break;
    case Road:
      AddRaceDay(root, geometry);
      if (recipe.shape != Shape::Leap) {  // a great ramp needs nothing else
        AddResources(*root.Get<TrackPiece>(), geometry, recipe.variant);
        AddStandingTraffic(root, geometry, lanes);
      }
      if (recipe.variant == 1) AddBirds(root, geometry);
      break;
    case Transition:
    case Preroll: break;
  }
}

static Owned<SceneObject> MakePieceTemplate(const std::string& path) {
  using enum PieceRecipe::Role;
  const std::string name = BaseName(path);
  const PieceRecipe recipe = ReadPieceName(name);
  const Ref<PieceModel> model = LoadModel(name);
  const Piece& geometry = model->piece;
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  AddRoad(*root, *model);
  const Ref<SceneObject> entrance = SceneObject::Create("entrance", root.get()), exit = SceneObject::Create("exit", root.get());
  exit->Transform()->SetLocalPosition(geometry.exit);
  if (recipe.role == Preroll) {
    root->Add<TrackPreroll>()->snapAnchor = exit->Transform();
    AddEndOfPreroll(*root, geometry);
    return root;
  }

  const Ref<TrackPiece> piece = root->Add<TrackPiece>();
  piece->Entrance = entrance->Transform();
  piece->Exit = exit->Transform();
  piece->coreBiome = InfoOf(recipe.area).biome;
  if (recipe.role == Transition) piece->outroBiome = InfoOf(recipe.next).biome;
  if (IsInSiberia(recipe.area)) piece->prerollPieceIDOverride = PrerollOf(recipe.area);
  ListFollowers(*piece, recipe.next, recipe.shape);
  piece->wetSurfaceLookups = {root->Child("track/road")->Get<Renderer>()};

  AddDrivingLine(*root, geometry, recipe.next);
  piece->parTimeSecondsBadCar = TimeOfSlowCar(geometry);
  AddLowRoofs(*root, geometry);
  piece->respawnNodes = SceneObject::Create("respawn", root.get())->Transform();
  AddNodes<RespawnNode>(*piece->respawnNodes->object, "respawn", geometry.respawnNodes);
  const LaneNodes lanes = AddTraffic(*root, geometry);
  piece->DailyEndlessTrafficDensityP = TrafficDensity(geometry.shape);

  if (recipe.IsStart()) {
    AddStartingGrid(*root, geometry, recipe.role == StartRow ? StartGrid::Rows : StartGrid::Staggered);
    AddOpeningFilms(*root, geometry);
  }
  AddTunnels(*root, geometry, recipe.next);
  AddKillZone(*root, geometry);
  AddThingsOfRole(*root, recipe, geometry, lanes);
  return root;
}

static const ResourceMaker pieces("Development/Trackpieces/*", &MakePieceTemplate,
    ResourceMaker::From<PieceModel>([](const std::string& path) { return ModelPath(BaseName(path)); }));

}  // namespace content
