#include "content/tracks/Dangers.h"
#include "content/tracks/PieceTemplateParts.h"
#include "content/tracks/Stories.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackResources.h"

using KovraEngine::TrackPiece, KovraEngine::TrackResources;

namespace content {

void AddResources(TrackPiece& trackPiece, const Piece& piece, uint32_t variant) {
  const std::string& pieceName = trackPiece.object->name;
  const auto pathOf = [&](const std::string& kind) { return "Track/" + kind + "/" + pieceName; };
  const Ref<TrackResources> resources = SceneObject::Create("resources", trackPiece.object)->Add<TrackResources>();
  trackPiece.resourceObjects = resources;

  // Loose objects beside the road, in five groups: fast devices and hard races show more of them.
  resources->lowQuality = {{pathOf("LooseThings1")}};
  resources->mediumQuality = {{pathOf("LooseThings2")}};
  resources->highQuality = {{pathOf("LooseThings3")}};

  // Each higher difficulty adds one entry of this list. Turrets come first, on pieces that have some in story Q (see Dangers.h),
  // but not in long bends.
  const std::vector<Danger> dangers = DangersOn(piece, pieceName);
  const auto turrets = std::ranges::find(dangers, NODE_ID::Q, &Danger::story);
  if (turrets != dangers.end() && piece.shape != Shape::Sweep) resources->difficulty.push_back({pathOf(turrets->kind)});
  resources->difficulty.push_back({pathOf("LooseThings4")});
  resources->difficulty.push_back({pathOf("LooseThings5")});

  const Area area = piece.area;
  const Shape shape = piece.shape;
  const bool isJump = shape == Shape::Jump, isHump = shape == Shape::Crest || shape == Shape::Dip;
  const bool isOpen = !isJump && shape != Shape::Tunnel && HasSky(area);

  // Objects that appear in all races. Most are on one variant of a piece only, so that they stay special.
  const auto addToAllRaces = [&](const char* kind) { resources->custom.push_back({pathOf(kind)}); };
  const bool isSecondStraight = shape == Shape::Straight && variant == 2;
  if (isJump || isHump || shape == Shape::Fork) addToAllRaces("PickUps");
  if (area == Area::Industry && shape != Shape::Tunnel && variant == 2) addToAllRaces("BurstingTank");
  if (area == Area::Industry && isOpen && variant == 1) addToAllRaces("GasBurst");
  if (area == Area::Docks && isSecondStraight) addToAllRaces("DroppedLoad");
  if ((area == Area::Quarry || area == Area::Mountain) && isSecondStraight) addToAllRaces("FallingBridge");
  if (isJump) addToAllRaces("RampFires");

  // Objects that only appear in races with a certain story.
  const auto addToStory = [&](NODE_ID story, const std::string& kind) { resources->stories.push_back({{pathOf(kind)}, story}); };
  if (isHump) addToStory(Story::convoy, "waypoint");  // rings to drive through
  if (isJump) addToStory(Story::flights, "PickUpsInTheAir");
  if (area == Area::Mountain && isOpen && variant == 2) addToStory(Story::flypast, "Flypast");
  if (area != Area::Mountain && isOpen && variant != 3) addToStory(Story::inferno, "Inferno");
  for (const Danger& danger : dangers) addToStory(danger.story, danger.kind);
}

}  // namespace content
