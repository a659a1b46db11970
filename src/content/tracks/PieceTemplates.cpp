// Track pieces as templates: the road, the nodes that guide drivers, and the scenes beside the road.
#include "content/tracks/Airstrip.h"
#include "content/tracks/Dressing.h"
#include "content/tracks/OpeningFilms.h"
#include "content/tracks/PieceTemplateParts.h"
#include "content/tracks/RaceDay.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackPreroll.h"

using KovraEngine::RespawnNode, KovraEngine::TrackPiece, KovraEngine::TrackPreroll;

namespace content {

// Completes the template of a piece behind the start.
static void FinishPreroll(SceneObject& root, const Piece& piece, Ref<Transform> exit) {
  root.Add<TrackPreroll>()->snapAnchor = exit;
  // A trigger for players who turn round at the start and drive away from the race: it puts them back on the road.
  constexpr float endOfRoad = 12;  // z; these players drive towards 0, where the road ends
  const Ref<engine::BoxCollider> gate = AddTriggerAcross(root, "end of the road", piece.PositionAt(endOfRoad, 0), /*length=*/5);
  const Ref<GenericEventNode> node = gate->object->Add<GenericEventNode>();
  node->nodeType = NODE_TYPE::playerRespawn;
  node->TriggerOnAnyCar = false;
}

// Sets which pieces and surroundings come before and after this piece.
static void SetNeighbors(TrackPiece& trackPiece, const PieceRecipe& recipe) {
  trackPiece.coreBiome = InfoOf(recipe.area).biome;
  if (recipe.role == PieceRecipe::Role::Transition) trackPiece.outroBiome = InfoOf(recipe.nextArea).biome;
  if (IsInSiberia(recipe.area)) trackPiece.prerollPieceIDOverride = PrerollOf(recipe.area);
  ListFollowers(trackPiece, recipe.nextArea, recipe.shape);
}

// Adds what guides drivers and the camera along the road.
static void AddGuidance(TrackPiece& trackPiece, const Piece& piece, Area nextArea) {
  SceneObject& root = *trackPiece.object;
  AddDrivingLine(root, piece, nextArea);
  trackPiece.parTimeSecondsBadCar = TimeOfSlowCar(piece);
  AddLowRoofs(root, piece);
  trackPiece.respawnNodes = SceneObject::Create("respawn", &root)->Transform();
  AddNodes<RespawnNode>(*trackPiece.respawnNodes->object, "respawn", piece.respawnNodes);
}

// Adds what only pieces with this role have, such as the start or the finish.
static void AddThingsOfRole(TrackPiece& trackPiece, const PieceRecipe& recipe, const Piece& piece, const LaneNodes& lanes) {
  using enum PieceRecipe::Role;
  SceneObject& root = *trackPiece.object;
  switch (recipe.role) {
    case Start:
    case StartRow: AddStartScenes(root, piece); break;
    case Postroll: AddRunOut(root, piece); break;
    case Airstrip: AddAirstrip(root, piece); break;
    case Road:
      AddRaceDay(root, piece);
      if (recipe.shape != Shape::Leap) {  // a large ramp has no turrets, loose things or standing cars
        AddResources(trackPiece, piece, recipe.variant);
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
  const Ref<Transform> entrance = SceneObject::Create("entrance", root.get())->Transform();
  const Ref<Transform> exit = SceneObject::Create("exit", root.get())->Transform();
  exit->SetLocalPosition(piece.exit);
  if (recipe.role == Preroll) {
    FinishPreroll(*root, piece, exit);
    return root;
  }

  const Ref<TrackPiece> trackPiece = root->Add<TrackPiece>();
  trackPiece->Entrance = entrance;
  trackPiece->Exit = exit;
  trackPiece->wetSurfaceLookups = {road};
  SetNeighbors(*trackPiece, recipe);
  AddGuidance(*trackPiece, piece, recipe.nextArea);
  trackPiece->DailyEndlessTrafficDensityP = TrafficDensity(piece.shape);
  const LaneNodes lanes = AddTraffic(*root, piece);

  if (recipe.IsStart()) {
    AddStartingGrid(*root, piece, recipe.role == StartRow ? StartGrid::Rows : StartGrid::Staggered);
    AddOpeningFilms(*root, piece);
  }
  AddTunnels(*root, piece, recipe.nextArea);
  AddKillZone(*root, piece);
  AddThingsOfRole(*trackPiece, recipe, piece, lanes);
  return root;
}

static const ResourceMaker pieces("Development/Trackpieces/*", &MakePieceTemplate,
    ResourceMaker::From<PieceModel>([](const std::string& path) { return ModelPath(BaseName(path)); }));

}  // namespace content
