#include "content/tracks/Dangers.h"
#include "content/tracks/PieceNodes.h"
#include "content/tracks/Scheme.h"
#include "content/tracks/Stories.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackResources.h"

using KovraEngine::TrackPiece;

namespace content {

// Lists what stands along the piece in some or all races, by the paths of the templates.
void AddResources(TrackPiece& trackPiece, const Piece& piece, uint32_t variant) {
  const auto pathOf = [&](const std::string& kind) { return "Track/" + kind + "/" + trackPiece.object->name; };
  const Ref<KovraEngine::TrackResources> resources =
      SceneObject::Create("resources", trackPiece.object)->Add<KovraEngine::TrackResources>();

  // Loose objects beside the road, in groups: faster machines and harder races show more of them.
  resources->lowQuality = {{pathOf("LooseThings1")}};
  resources->mediumQuality = {{pathOf("LooseThings2")}};
  resources->highQuality = {{pathOf("LooseThings3")}};
  // In runs for distance, the first difficulty adds the turrets of story Q, where the piece has any. On these pieces, further loose
  // things come one difficulty later. Long bends have no such turrets.
  const std::vector<Danger> dangers = DangersOn(piece, trackPiece.object->name);
  const auto turrets = std::ranges::find(dangers, NODE_ID::Q, &Danger::story);
  if (turrets != dangers.end() && piece.shape != Shape::Sweep) resources->difficulty.push_back({pathOf(turrets->kind)});
  for (const char* group : {"LooseThings4", "LooseThings5"}) resources->difficulty.push_back({pathOf(group)});

  const Area area = piece.area;
  const Shape shape = piece.shape;
  const bool isJump = shape == Shape::Jump, isHump = shape == Shape::Crest || shape == Shape::Dip;
  const bool isOpen = !isJump && shape != Shape::Tunnel && HasSky(area);

  // Adds objects that appear in all races. Most are on one variant of a piece only, so that they stay special.
  const auto inAllRaces = [&](const char* kind, bool isHere) {
    if (isHere) resources->custom.push_back({pathOf(kind)});
  };
  inAllRaces("PickUps", isJump || isHump || shape == Shape::Fork);
  if (area == Area::Industry) {
    inAllRaces("BurstingTank", shape != Shape::Tunnel && variant == 2);
    inAllRaces("GasBurst", isOpen && variant == 1);
  }
  if (shape == Shape::Straight && variant == 2) {
    inAllRaces("DroppedLoad", area == Area::Docks);
    inAllRaces("FallingBridge", area == Area::Quarry || area == Area::Mountain);
  }
  inAllRaces("RampFires", isJump);

  // Adds objects that only appear in races with a certain story.
  const auto inStory = [&](NODE_ID story, const std::string& kind, bool isHere = true) {
    if (isHere) resources->stories.push_back({{pathOf(kind)}, story});
  };
  inStory(Story::convoy, "waypoint", isHump);  // rings to drive through
  inStory(Story::flights, "PickUpsInTheAir", isJump);
  inStory(Story::flypast, "Flypast", area == Area::Mountain && isOpen && variant == 2);
  inStory(Story::inferno, "Inferno", area != Area::Mountain && isOpen && variant != 3);
  for (const Danger& danger : dangers) inStory(danger.story, danger.kind);
  trackPiece.resourceObjects = resources;
}

}  // namespace content
