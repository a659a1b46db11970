// Track pieces as templates: their meshes and colliders, and the nodes that guide races.
#include "content/tracks/Airstrip.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/OpeningFilms.h"
#include "content/tracks/PieceModel.h"
#include "content/tracks/PieceNodes.h"
#include "content/tracks/RaceDay.h"
#include "content/tracks/Signs.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/track/EdgeGuide.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/KillZone.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackPreroll.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using Kovra::RoadSurfaceType, KovraEngine::RespawnNode, KovraEngine::TrackPiece, KovraEngine::TrackPreroll;

namespace content {

// Returns the material of walls. It has more friction than cars have, so that sliding along a wall is never an advantage.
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

// Returns the material of roads, whose shader makes them look wet in the rain.
static Ref<Material> RoadMaterial() {
  static engine::Static<Owned<Material>> material;
  if (!material) material = Material::Create("Kovra/VF_Shadows_Dual_Spec");  // the shader of roads
  return material.get();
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
  part->Transform()->SetLocalPosition(box.center);
  part->Transform()->SetLocalEulerAngles({0, box.yaw * Rad2Deg, 0});
  Ref<engine::BoxCollider> collider = part->Add<engine::BoxCollider>();
  collider->SetSize(box.size);
  return collider;
}

enum class Edge { Nose, Rail };  // see Piece::noses and rails

// Adds triggers that lead cars past the edges of islands and large ramps.
static void AddEdgeGuides(SceneObject& track, const std::vector<SolidBox>& boxes, Edge edge) {
  for (const SolidBox& box : boxes) {
    const Ref<engine::BoxCollider> guide = AddBox(track, "edge", Layers::EngineTrigger, box);
    guide->SetCenter({0, 0, -box.size.z / 2});  // the trigger lies in front of the edge, where cars approach it
    guide->SetTrigger(true);
    guide->object->Add<KovraEngine::EdgeGuide>()->isRail = edge == Edge::Rail;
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
  sampler->IsNotInSyncWithMeshRenderer = true;  // SurfaceType applies to the whole mesh
}

// Adds the piece's meshes and colliders. Returns the road's renderer.
static Ref<Renderer> AddRoad(SceneObject& root, const PieceModel& model) {
  ShowSigns();  // the scenery's shader needs their texture
  const Piece& piece = model.piece;
  SceneObject& track = *SceneObject::Create("track", &root);
  const Ref<Renderer> road = AddVisibleMesh(track, "road", Layers::EngineGround, piece.road.get())->Get<Renderer>();
  road->SetSharedMaterial(RoadMaterial());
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
  AddEdgeGuides(track, piece.noses, Edge::Nose);
  AddEdgeGuides(track, piece.rails, Edge::Rail);
  for (const auto& [surface, mesh] : model.ground) AddGround(track, surface, piece.area, mesh.get());
  return road;
}

// Lists the pieces that may follow this one on endless roads, by story. None has a large ramp; sweeps are listed separately.
static void ListFollowers(TrackPiece& piece, Area area, Shape shape) {
  using enum Shape;
  const auto add = [&](TrackPiece::Ids& to, std::initializer_list<Shape> without) {
    for (int i = 0; i < int(Leap); ++i) {  // leaves out the last two shapes, Leap and Sweep
      const Shape next = Shape(i);
      const bool isExcluded = std::ranges::find(without, next) != without.end();
      if (isExcluded || !CanFollow(shape, next)) continue;
      for (int letter = 0; letter < usualVariants; ++letter) to.push_back(PieceName(area, next, letter));
    }
  };
  const auto addSweeps = [&](TrackPiece::Ids& to) {
    constexpr int repeats = 2;  // how often each sweep is listed; low, since takedowns are hard in long bends
    if (!CanFollow(shape, Sweep)) return;
    for (int i = 0; i < VariantsOf(Sweep) * repeats; ++i) to.push_back(PieceName(area, Sweep, i % VariantsOf(Sweep)));
  };
  add(piece.FollowonPieceIDs, {});
  addSweeps(piece.FollowonPieceIDs);
  // Story B is for takedown races, which need a wide road.
  add(piece.FollowonPieceIDs_storyB, {Narrow, Chicane, Tunnel});
  addSweeps(piece.FollowonPieceIDs_storyB);
  // Story C is about flights, which need ramps and an open road behind them.
  add(piece.FollowonPieceIDs_storyC, {Narrow, Chicane, Tunnel, Fork, S});
  // Story D has a helicopter, which needs an open sky. Random roads with an end also use this list.
  add(piece.FollowonPieceIDs_storyD, {Tunnel});
  addSweeps(piece.FollowonPieceIDs_storyD);
  // In story J, a helicopter pursues the player, on an open road with many ramps and bends.
  add(piece.FollowonPieceIDs_storyJ, {Narrow, Chicane, Tunnel, Straight, Fork, S});
}

// Adds a trigger for players who turn round at the start and drive away from the race: it puts them back on the road.
static void AddEndOfPreroll(SceneObject& root, const Piece& piece) {
  constexpr float z = 12;  // m; slightly before the end of the road at 0, which these players approach
  const Ref<engine::BoxCollider> gate = AddTriggerAcross(root, "end of the road", piece.PositionAt(z, 0), /*length=*/5);
  const Ref<GenericEventNode> end = gate->object->Add<GenericEventNode>();
  end->nodeType = NODE_TYPE::playerRespawn;
  end->TriggerOnAnyCar = false;
}

// Adds the objects that a piece needs for its role, such as start or finish.
static void AddThingsOfRole(SceneObject& root, const PieceRecipe& recipe, const Piece& piece, const LaneNodes& lanes) {
  using enum PieceRecipe::Role;
  switch (recipe.role) {
    case Start:
    case StartRow: AddStartScenes(root, piece); break;
    case Postroll: AddRunOut(root, piece); break;
    case Airstrip: AddAirstrip(root, piece); break;
    case Road:
      AddRaceDay(root, piece);
      if (recipe.shape != Shape::Leap) {  // a large ramp has no turrets, loose things or standing cars
        AddResources(*root.Get<TrackPiece>(), piece, recipe.variant);
        AddStandingTraffic(root, piece, lanes);
      }
      if (recipe.variant == 1) AddBirds(root, piece);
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
  const Piece& piece = model->piece;
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  const Ref<Renderer> road = AddRoad(*root, *model);
  const Ref<SceneObject> entrance = SceneObject::Create("entrance", root.get()), exit = SceneObject::Create("exit", root.get());
  exit->Transform()->SetLocalPosition(piece.exit);
  if (recipe.role == Preroll) {
    root->Add<TrackPreroll>()->snapAnchor = exit->Transform();
    AddEndOfPreroll(*root, piece);
    return root;
  }

  const Ref<TrackPiece> trackPiece = root->Add<TrackPiece>();
  trackPiece->Entrance = entrance->Transform();
  trackPiece->Exit = exit->Transform();
  trackPiece->coreBiome = InfoOf(recipe.area).biome;
  if (recipe.role == Transition) trackPiece->outroBiome = InfoOf(recipe.next).biome;
  if (IsInSiberia(recipe.area)) trackPiece->prerollPieceIDOverride = PrerollOf(recipe.area);
  ListFollowers(*trackPiece, recipe.next, recipe.shape);
  trackPiece->wetSurfaceLookups = {road};

  AddDrivingLine(*root, piece, recipe.next);
  trackPiece->parTimeSecondsBadCar = TimeOfSlowCar(piece);
  AddLowRoofs(*root, piece);
  trackPiece->respawnNodes = SceneObject::Create("respawn", root.get())->Transform();
  AddNodes<RespawnNode>(*trackPiece->respawnNodes->object, "respawn", piece.respawnNodes);
  const LaneNodes lanes = AddTraffic(*root, piece);
  trackPiece->DailyEndlessTrafficDensityP = TrafficDensity(piece.shape);

  if (recipe.IsStart()) {
    AddStartingGrid(*root, piece, recipe.role == StartRow ? StartGrid::Rows : StartGrid::Staggered);
    AddOpeningFilms(*root, piece);
  }
  AddTunnels(*root, piece, recipe.next);
  AddKillZone(*root, piece);
  AddThingsOfRole(*root, recipe, piece, lanes);
  return root;
}

static const ResourceMaker pieces("Development/Trackpieces/*", &MakePieceTemplate,
    ResourceMaker::From<PieceModel>([](const std::string& path) { return ModelPath(BaseName(path)); }));

}  // namespace content
