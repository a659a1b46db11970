#include "content/tracks/Dangers.h"
#include "content/tracks/PieceNodes.h"
#include "content/tracks/Scheme.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TrackResources.h"

using KovraEngine::TrackPiece;

namespace content {

// A race names its stories by letters; each has things of its own along the road.
void AddResources(TrackPiece& piece, const Piece& geometry, uint32_t variant) {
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

}  // namespace content
