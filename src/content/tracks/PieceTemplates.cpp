// Track pieces as templates: their meshes and colliders, and the nodes that guide races.
#include "content/tracks/PieceTemplates.h"
#include "content/tracks/Dangers.h"
#include "content/tracks/Destinations.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/PieceNodes.h"
#include "content/tracks/RaceDay.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Signs.h"
#include "core/Layers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/track/EdgeGuide.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/KillZone.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackPreroll.h"
#include "game/race/track/TrackResources.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using Kovra::RoadSurfaceType, KovraEngine::RespawnNode, KovraEngine::TrackPiece, KovraEngine::TrackPreroll;

namespace content {

// ---- names

const std::vector<AreaInfo>& Areas() {
  static constexpr AreaInfo all[]{{Area::River, "LA", "RVR", BIOME::LA_River}, {Area::Docks, "LA", "DKS", BIOME::LA_docks},
      {Area::Downtown, "LA", "DTN", BIOME::LA_downtown}, {Area::Freeway, "LA", "FWY", BIOME::LA_freeway},
      {Area::Industry, "LA", "IND", BIOME::LA_Industrial}, {Area::Quarry, "LA", "QRY", BIOME::LA_Quarry},
      {Area::RaisedFreeway, "LA", "RFW", BIOME::LA_raised_freeway}, {Area::Tunnel, "LA", "TUN", BIOME::LA_tunnel},
      {Area::Mountain, "SI", "MTN", BIOME::Siberia_Snow}, {Area::Bunker, "SI", "BNK", BIOME::Siberia_Bunker},
      {Area::Cave, "SI", "CAV", BIOME::Siberia_holder1}, {Area::Ice, "SI", "ICE", BIOME::Siberia_holder2}};
  static_assert(std::size(all) == size_t(Area::Count));
  static const std::vector<AreaInfo> areas(std::begin(all), std::end(all));
  return areas;
}
const AreaInfo& InfoOf(Area area) { return *std::ranges::find(Areas(), area, &AreaInfo::area); }
const char* CodeOf(Area area) { return InfoOf(area).code; }
const AreaInfo* AreaOf(std::string_view region, std::string_view code) {
  for (const AreaInfo& info : Areas())
    if (region == info.region && code == info.code) return &info;
  // Some names from Siberia contain these codes instead of the usual ones.
  static constexpr std::pair<std::string_view, Area> siberianCodes[] = {
      {"DNH", Area::Mountain}, {"BAS", Area::Bunker}, {"TUN", Area::Ice}};
  if (region != "SI") return nullptr;
  for (const auto& [siberianCode, area] : siberianCodes)
    if (code == siberianCode) return &InfoOf(area);
  return nullptr;
}
Area AreaOf(BIOME biome) {
  auto found = std::ranges::find(Areas(), biome, &AreaInfo::biome);
  return found == Areas().end() ? Area::River : found->area;
}

static std::string Prefix(Area area) { return std::string("trackPiece_") + InfoOf(area).region + "_" + InfoOf(area).code + "_"; }
std::string StartPieceOf(Area area, bool isRow) { return Prefix(area) + (isRow ? "startRow" : "start"); }
std::string PrerollOf(Area area) { return Prefix(area) + "xPreroll"; }
std::string PostrollOf(Area area) { return Prefix(area) + "xPostroll"; }
std::string AirstripOf(Area area) { return Prefix(area) + "airstrip"; }
std::string PieceName(Area area, Shape shape, int variant) { return Prefix(area) + NameOf(shape) + "_" + char('A' + variant); }
std::string TransitionName(Area from, Area to) {
  return std::string("trackPiece_transition_") + InfoOf(from).region + "_" + InfoOf(from).code + "_" + InfoOf(to).code;
}

struct Recipe {
  Area area, next;  // the same, except for transitions
  Shape shape = Shape::Straight;
  uint32_t seed = 0;
  bool isStart = false, isRow = false, isPreroll = false, isPostroll = false, isAirstrip = false;
};

static Recipe ReadPiece(const std::string& path) {
  const std::string name = BaseName(path);
  std::vector<std::string> words = Norv::Extensions::Split(name, '_');
  const bool isTransition = words.size() == 5 && words[1] == "transition";
  if (isTransition) words.erase(words.begin() + 1);
  const AreaInfo* area = words.size() >= 4 ? AreaOf(words[1], words[2]) : nullptr;
  const AreaInfo* next = isTransition ? AreaOf(words[1], words[3]) : area;
  if (!area || !next) throw std::invalid_argument("unknown track piece: " + name);
  Recipe recipe{area->area, next->area};
  if (isTransition) return recipe;
  recipe.isPreroll = words.back() == "xPreroll";
  recipe.isPostroll = words.back() == "xPostroll";
  recipe.isRow = words[3] == "startRow";
  recipe.isStart = words[3] == "start" || words[3] == "tutorialStraight" || recipe.isRow;
  recipe.isAirstrip = words[3] == "airstrip";
  if (recipe.isPreroll || recipe.isPostroll || recipe.isStart || recipe.isAirstrip) return recipe;
  for (int shape = 0; shape < int(Shape::Count); ++shape)
    if (CanBeIn(recipe.area, Shape(shape)) && words.size() == 5 && words[4].size() == 1 && words[3] == NameOf(Shape(shape))) {
      recipe.shape = Shape(shape);
      recipe.seed = uint32_t(words[4][0] - 'A') + 1;
      return recipe;
    }
  throw std::invalid_argument("unknown track piece: " + name);
}

// ---- meshes, made on any thread

struct PieceModel : engine::Object {
  Piece piece;
  std::map<RoadSurfaceType, Owned<Mesh>> ground;  // the road's colliders
};

static RoadSurfaceType SurfaceTypeOf(Surface surface, Area area) {
  switch (surface) {
    case Surface::Water: return RoadSurfaceType::Water;
    case Surface::Snow: return RoadSurfaceType::Ice;
    case Surface::Track: return area == Area::Ice ? RoadSurfaceType::Ice : RoadSurfaceType::Dirt;
    case Surface::Ground:
    case Surface::Strata: return RoadSurfaceType::Dirt;
    default: return RoadSurfaceType::Asphalt;
  }
}

// Makes a collider for each kind of ground, from the triangles that look like it.
static void SplitGroundByType(PieceModel& model) {
  const Mesh& road = *model.piece.road;
  std::map<RoadSurfaceType, std::map<uint32_t, uint32_t>> vertexIndices;  // indices of the road's vertices in each collider
  for (size_t i = 0; i + 2 < road.triangles.size(); i += 3) {
    const RoadSurfaceType surfaceType = SurfaceTypeOf(Surface(int(road.vertices[road.triangles[i]].surface)), model.piece.area);
    Owned<Mesh>& ground = model.ground[surfaceType];
    if (!ground) {
      ground.reset(new Mesh);
      ground->name = "ground";
    }
    for (size_t k = i; k < i + 3; ++k) {
      const auto [entry, isNew] = vertexIndices[surfaceType].try_emplace(road.triangles[k], uint32_t(ground->vertices.size()));
      if (isNew) ground->vertices.push_back(road.vertices[road.triangles[k]]);
      ground->triangles.push_back(entry->second);
    }
  }
  for (auto& [surfaceType, ground] : model.ground) ground->Changed();
}

static const ResourceMaker models(
    "Track/Model/*",
    [](const std::string& path) {
      const Recipe recipe = ReadPiece(path);
      Owned<PieceModel> model(new PieceModel);
      model->piece = recipe.next != recipe.area ? MakeTransition(recipe.area, recipe.next, 1)
                                                : MakePiece(recipe.area, recipe.shape, recipe.seed);
      SplitGroundByType(*model);
      for (Mesh* mesh : {model->piece.road.get(), model->piece.land.get(), model->piece.scenery.get()})
        for (; mesh; mesh = mesh->nextLod.get()) KeepOnGpuOnly(*mesh);
      return model;
    },
    ResourceSource::OnAnyThread);

const Piece& ModelOf(const std::string& piece) { return engine::Resources::Load<PieceModel>("Track/Model/" + piece)->piece; }

static void FindGroundBelow(const Mesh& mesh, Vector3 position, std::optional<GroundPoint>& highest) {
  const auto side = [&](Vector3 a, Vector3 b) { return (b.x - a.x) * (position.z - a.z) - (b.z - a.z) * (position.x - a.x); };
  for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const Vector3 a = mesh.vertices[mesh.triangles[i]].position;
    const Vector3 b = mesh.vertices[mesh.triangles[i + 1]].position;
    const Vector3 c = mesh.vertices[mesh.triangles[i + 2]].position;
    const float ab = side(a, b), bc = side(b, c), ca = side(c, a), total = ab + bc + ca;
    if (total == 0 || ab * total < 0 || bc * total < 0 || ca * total < 0) continue;
    const Vector3 hit = (a * bc + b * ca + c * ab) / total, normal = Normalized(Cross(b - a, c - a));
    if (!highest || hit.y > highest->position.y) highest = GroundPoint{hit, normal.y < 0 ? -normal : normal};
  }
}
std::optional<GroundPoint> GroundBelow(const std::string& piece, Vector3 position) {
  const Ref<PieceModel> model = engine::Resources::Load<PieceModel>("Track/Model/" + piece);
  std::optional<GroundPoint> highest;
  for (const auto& [surfaceType, ground] : model->ground) FindGroundBelow(*ground, position, highest);
  FindGroundBelow(*model->piece.outside, position, highest);
  return highest;
}

// ---- templates

Ref<engine::PhysicMaterial> GroundMaterial(RoadSurfaceType surface) {
  static engine::Static<std::map<RoadSurfaceType, Owned<engine::PhysicMaterial>>> materials;
  Owned<engine::PhysicMaterial>& material = materials[surface];
  if (!material) {
    material.reset(new engine::PhysicMaterial);
    material->name = engine::EnumNames<RoadSurfaceType>::Of(surface);
  }
  return material.get();
}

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

static Ref<engine::BoxCollider> AddBox(SceneObject& parent, const char* name, int layer, const SolidBox& box) {
  Ref<SceneObject> part = SceneObject::Create(name, &parent);
  part->layer = layer;
  part->Transform()->SetLocalPosition(box.centre);
  part->Transform()->SetLocalEulerAngles({0, box.yaw * Rad2Deg, 0});
  Ref<engine::BoxCollider> collider = part->Add<engine::BoxCollider>();
  collider->SetSize(box.size);
  return collider;
}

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
  for (const auto* boxes : {&piece.noses, &piece.rails})
    for (const SolidBox& box : *boxes) {
      const Ref<engine::BoxCollider> guide = AddBox(track, "nose", Layers::EngineTrigger, box);
      guide->SetCenter({0, 0, -box.size.z / 2});  // ahead of the edge, as cars come
      guide->SetTrigger(true);
      guide->object->Add<KovraEngine::EdgeGuide>()->isRail = boxes == &piece.rails;
    }
  for (const auto& [surfaceType, mesh] : model.ground) {
    Ref<SceneObject> ground = AddCollider(track, "ground", Layers::EngineGround, mesh.get());
    ground->Get<engine::MeshCollider>()->SetMaterial(GroundMaterial(surfaceType));
    using enum KovraEngine::GroundSurfaceSamplerType;
    auto samplerType = NORMAL;
    if (surfaceType == Kovra::RoadSurfaceType::Water) samplerType = WATER;
    else if (piece.area == Area::Ice) samplerType = SNOW;
    if (samplerType == NORMAL) continue;
    const Ref<KovraEngine::GroundSurfaceSampler> sampler = ground->Add<KovraEngine::GroundSurfaceSampler>();
    sampler->SurfaceType = samplerType;
    sampler->IsNotInSyncWithMeshRenderer = true;
  }
}

// Returns starting places in rows of four, from the middle outwards.
static std::vector<TrackNode> StartRows(const Piece& piece) {
  constexpr float laneWidth = 3.5f;  // m
  std::vector<TrackNode> grid;
  for (float z : {90.f, 75.f, 60.f})
    for (float column : {-.5f, .5f, -1.5f, 1.5f}) {
      grid.push_back(piece.startGrid.front());
      grid.back().position = piece.PositionAt(z, column * laneWidth);
    }
  return grid;
}

// Adds the starting places, and those for targets of takedowns. Targets start ahead of their hunters, beyond the distance at which
// they flee, one behind the other, with the first one nearest.
static void AddStartingGrid(SceneObject& root, const std::vector<TrackNode>& starts) {
  constexpr float lead = 85, spacing = 6;  // m
  std::vector<TrackNode> targets = starts;
  for (size_t i = 0; i < targets.size(); ++i) {
    const TrackNode& lane = starts[i % 2];
    const float offset = Dot(starts.front().position - lane.position, lane.forward);
    targets[i].position = lane.position + lane.forward * (offset + lead + spacing * float(i));
  }
  for (const auto& [type, grid] : {std::pair(NODE_TYPE::spawnPoint, &starts), {NODE_TYPE::takedownSpawnPoint, &targets}})
    for (auto& node : AddNodes<GenericEventNode>(*SceneObject::Create("grid", &root), "start", *grid)) node->nodeType = type;
}

// Makes the helicopter that hunts the player fly above a place. radius: m around it
static void AddFlyHigher(SceneObject& parent, Vector3 position, float radius) {
  Ref<SceneObject> node = SceneObject::Create("fly higher", &parent);
  node->Transform()->SetLocalPosition(position);
  node->Transform()->SetLocalScale(Vector3(radius));
  node->Add<KovraEngine::BlackHawkHeightControlNode>();
}

// Protects a covered road from missiles, and makes the helicopter fly over its roof.
static void AddShelter(SceneObject& root, const Piece& piece, const SolidBox& tunnel) {
  Ref<SceneObject> shelter = SceneObject::Create("shelter", &root);
  shelter->Transform()->SetLocalPosition(tunnel.centre);
  shelter->Add<KovraEngine::Gameplay::FormationAttackExclusionVolume>()->m_Bounds =
      Bounds::Between(tunnel.size * -.5f - Vector3(0, 6, 0), tunnel.size * .5f);
  constexpr float step = 40, radius = 35, roof = 8;  // m
  if (piece.shape != Shape::Sweep)
    for (float z = -tunnel.size.z / 2; z <= tunnel.size.z / 2; z += step)
      AddFlyHigher(*shelter, {0, roof - tunnel.centre.y, z}, radius);
  else
    for (float z = 0; z <= piece.length; z += step) AddFlyHigher(*shelter, piece.PositionAt(z, 0, roof) - tunnel.centre, radius);
}

static void AddTunnels(SceneObject& root, const Piece& piece, Area next) {
  for (const Piece::Bridge& bridge : piece.bridges) AddFlyHigher(root, piece.PositionAt(bridge.z, 0, bridge.top), /*radius=*/45);
  if (piece.area != Area::Bunker)
    for (const SolidBox& tunnel : piece.tunnels) AddShelter(root, piece, tunnel);  // bunkers have turrets of their own
  for (const SolidBox& tunnel : piece.tunnels)
    for (bool isEntrance : {true, false}) {
      if (!isEntrance && !HasSky(next)) continue;  // the tunnel continues in the next piece
      SolidBox gate = tunnel;
      gate.size.z = 6;
      gate.centre.z += (tunnel.size.z / 2 - 3) * (isEntrance ? -1.f : 1.f);
      Ref<engine::BoxCollider> box = AddBox(root, isEntrance ? "tunnel entrance" : "tunnel exit", Layers::EngineTrigger, gate);
      box->SetTrigger(true);
      Ref<GenericEventNode> node = box->object->Add<GenericEventNode>();
      node->nodeType = isEntrance ? NODE_TYPE::tunnelEntrance : NODE_TYPE::tunnelExit;
      node->TriggerOnAnyCar = false;
    }
}

// An area below the road, for cars that have fallen too far to come back by themselves.
static void AddKillZone(SceneObject& root, const Piece& piece) {
  constexpr float gap = 7, width = 500, height = 12;  // m
  float lowest = 0;
  for (const TrackNode& node : piece.drivingLine) lowest = std::min(lowest, node.position.y);
  const SolidBox box{{piece.exit.x / 2, lowest - gap - height / 2, piece.exit.z / 2}, {width, height, piece.exit.z}};
  AddBox(root, "kill zone", Layers::EngineTrigger, box)->object->Add<KovraEngine::KillZone>();
}

// Lists the resources that only some races or devices load.
static void AddResources(TrackPiece& piece, const Piece& geometry, uint32_t variant) {
  const auto pathOf = [&](const std::string& kind) { return "Track/" + kind + "/" + piece.object->name; };
  const Ref<KovraEngine::TrackResources> resources =
      SceneObject::Create("resources", piece.object)->Add<KovraEngine::TrackResources>();
  resources->lowQuality = {{pathOf("LooseThings1")}};
  resources->mediumQuality = {{pathOf("LooseThings2")}};
  resources->highQuality = {{pathOf("LooseThings3")}};
  resources->difficulty = {{pathOf("LooseThings4")}, {pathOf("LooseThings5")}};

  const Area area = geometry.area;
  const Shape shape = geometry.shape;
  const bool isRamp = shape == Shape::Jump, isHump = shape == Shape::Crest || shape == Shape::Dip;
  const bool isOpen = !isRamp && shape != Shape::Tunnel && HasSky(area);
  const auto inAllRaces = [&](const char* kind, bool isHere) {
    if (isHere) resources->custom.push_back({pathOf(kind)});
  };
  inAllRaces("PickUps", isRamp || isHump || shape == Shape::Fork);
  inAllRaces("BurstingTank", area == Area::Industry && shape != Shape::Tunnel && variant == 2);
  inAllRaces("GasBurst", area == Area::Industry && isOpen && variant == 1);
  inAllRaces("DroppedLoad", area == Area::Docks && (shape == Shape::Straight || shape == Shape::Crest) && variant == 2);
  inAllRaces("RampFires", isRamp);
  inAllRaces("FallingBridge", (area == Area::Quarry || area == Area::Mountain) && shape == Shape::Straight && variant == 2);

  const auto inStory = [&](NODE_ID story, const std::string& kind, bool isHere = true) {
    if (isHere) resources->stories.push_back({{pathOf(kind)}, story});
  };
  inStory(NODE_ID::L, "waypoint", isHump);  // on the way to the army
  inStory(NODE_ID::C, "PickUpsInTheAir", isRamp);
  inStory(NODE_ID::H, "Flypast", area == Area::Mountain && isOpen && variant == 2);
  inStory(NODE_ID::I, "Inferno", area != Area::Mountain && isOpen && variant != 3);
  for (const Danger& danger : DangersOn(geometry, piece.object->name)) {
    inStory(danger.story, danger.kind);
    if (danger.story == NODE_ID::Q && shape != Shape::Sweep)  // distance runs get some turrets, too
      resources->difficulty.insert(resources->difficulty.begin(), {pathOf(danger.kind)});
  }
  piece.resourceObjects = resources;
}

bool CanFollow(Shape before, Shape shape) {
  using enum Shape;
  if (IsRamp(before) && (shape == BendLeft || shape == BendRight || shape == Sweep)) return false;
  return (!IsRamp(before) && before != Crest) || (shape != Chicane && shape != Tunnel);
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

static Owned<SceneObject> MakePieceTemplate(const std::string& path) {
  const Recipe recipe = ReadPiece(path);
  const std::string name = BaseName(path);
  const Ref<PieceModel> model = engine::Resources::Load<PieceModel>("Track/Model/" + name);
  const Piece& geometry = model->piece;
  Owned<SceneObject> root = SceneObject::CreateTemplate(name);
  AddRoad(*root, *model);
  Ref<SceneObject> entrance = SceneObject::Create("entrance", root.get()), exit = SceneObject::Create("exit", root.get());
  exit->Transform()->SetLocalPosition(geometry.exit);
  if (recipe.isPreroll) {
    root->Add<TrackPreroll>()->snapAnchor = exit->Transform();
    const Ref<GenericEventNode> end =
        AddGate(*root, "end of the road", geometry.PositionAt(12, 0), /*length=*/5)->object->Add<GenericEventNode>();
    end->nodeType = NODE_TYPE::playerRespawn;
    end->TriggerOnAnyCar = false;
    return root;
  }

  Ref<TrackPiece> piece = root->Add<TrackPiece>();
  piece->Entrance = entrance->Transform();
  piece->Exit = exit->Transform();
  piece->coreBiome = InfoOf(recipe.area).biome;
  if (recipe.next != recipe.area) piece->outroBiome = InfoOf(recipe.next).biome;
  if (InfoOf(recipe.area).region == std::string("SI")) piece->prerollPieceIDOverride = PrerollOf(recipe.area);
  ListFollowers(*piece, recipe.next, recipe.shape);
  piece->wetSurfaceLookups = {root->Child("track/road")->Get<Renderer>()};
  AddDrivingLine(*root, geometry, recipe.next);
  piece->parTimeSecondsBadCar = TimeOfSlowCar(geometry);
  AddLowRoofs(*root, geometry);
  piece->respawnNodes = SceneObject::Create("respawn", root.get())->Transform();
  AddNodes<RespawnNode>(*piece->respawnNodes->object, "respawn", geometry.respawnNodes);
  const LaneNodes lanes = AddTraffic(*root, geometry);
  piece->DailyEndlessTrafficDensityP = TrafficDensity(geometry.shape);
  if (recipe.isStart) {
    AddStartingGrid(*root, recipe.isRow ? StartRows(geometry) : geometry.startGrid);
    AddOpeningFilms(*root, geometry);
  }
  AddTunnels(*root, geometry, recipe.next);
  AddKillZone(*root, geometry);
  if (recipe.isPostroll) AddRunOut(*root, geometry);
  else if (recipe.isAirstrip) AddAirstrip(*root, geometry);
  else if (recipe.next == recipe.area) AddRaceDay(*root, geometry, recipe.isStart);
  if (!recipe.isStart && !recipe.isPostroll && !recipe.isAirstrip && recipe.next == recipe.area) {
    if (recipe.shape != Shape::Leap) {  // a great ramp needs nothing else
      AddResources(*piece, geometry, recipe.seed);
      AddStandingTraffic(*root, geometry, lanes);
    }
    if (recipe.seed == 1) AddBirds(*root, geometry);
  }
  return root;
}

static const ResourceMaker pieces("Development/Trackpieces/*", &MakePieceTemplate,
    ResourceMaker::From<PieceModel>([](const std::string& path) { return "Track/Model/" + BaseName(path); }));

}  // namespace content
