// Makes levels from their names: "track_LA_RVR_DTN_midtownRiverRush" runs from the river into the city; the rest is the seed.
#include <sstream>
#include "content/PathParts.h"
#include "content/race/Helicopters.h"
#include "content/race/OpeningScenes.h"
#include "content/tracks/Destinations.h"
#include "content/tracks/FixedRoad.h"
#include "content/tracks/Lessons.h"
#include "content/tracks/PieceTemplates.h"
#include "content/tracks/Salutes.h"
#include "content/tracks/Surroundings.h"
#include "core/TextHash.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/race/session/intros/OpponentRevealSelector.h"
#include "game/race/track/RunOut.h"
#include "game/race/track/TrackManager.h"

using KovraEngine::TrackManager, KovraEngine::Cinematics::OpponentReveal::IntroType,
    KovraEngine::Cinematics::OpponentReveal::OpponentRevealOverride;

namespace content {

static LevelName ReadLevel(const std::string& path) {
  const auto [name, options] = SplitAt(BaseName(path), '@');
  LevelName level{.id = name};
  if (!options.empty()) level.seconds = std::stoi(options);
  level.isForCare = options.ends_with("care");
  std::stringstream text(name);
  std::string word;
  std::getline(text, word, '_');
  if (word != "track" || !std::getline(text, level.region, '_')) throw std::invalid_argument("unknown level: " + name);
  while (std::getline(text, word, '_')) {
    if (const AreaInfo* area = AreaOf(level.region, word)) level.areas.push_back(area->area);
    else if (word == "ALL" || word == "MULTI") {
      for (const AreaInfo& each : Areas())
        if (each.region == level.region) level.areas.push_back(each.area);
    } else level.title += word;
  }
  if (level.areas.empty()) throw std::invalid_argument("unknown level: " + name);
  if (level.title.starts_with("quarry"))
    level.areas = {Area::Quarry};  // the codes in these names say industry, everything else says quarry
  return level;
}

static void LayOutFixed(TrackManager& track, const LevelName& level, uint32_t seed) {
  track.useFixedTrackSet = true;
  track.fixedTrackPieceIDSequence = LayOutRoad(level, seed);
  Area end = level.areas.back();
  if (level.Has("NoseDive")) {  // off the mountain, to a plane on the frozen shore
    for (const std::string& id : {TransitionName(end, Area::Ice), PieceName(Area::Ice, Shape::Straight, 0), AirstripOf(Area::Ice)})
      track.fixedTrackPieceIDSequence.push_back(id);
    end = Area::Ice;
  }
  track.fixedTrackPostrollID = PostrollOf(end);
}

static void LayOutEndless(TrackManager& track, const LevelName& level) {
  track.numInitialPiecesForTDEndless = 2;  // hunts give the player control on a straight, with a target in sight
  if (level.Has("tutorial Tutorial")) track.avoidedPieces = std::string("_") + NameOf(Shape::Sweep) + "_";
  for (Area area : level.areas) {
    track.StartingPieceIDList.push_back(StartPieceOf(area));
    track.availableBiomes.push_back(InfoOf(area).biome);
    for (Area next : level.areas)
      if (next != area) track.TransitionRefs.push_back({InfoOf(area).biome, InfoOf(next).biome, TransitionName(area, next)});
  }
}

// A level in which a gunship hunts the player.
struct GunshipLevel {
  const char* word;                      // part of the level's name
  float damage, radius;                  // of its missiles: damage in percent, 0 for harmless ones; radius in m
  void (*film)(SceneObject&) = nullptr;  // shows the gunship's arrival
};
static constexpr GunshipLevel gunships[] = {
    {"tutorialChopperAction", 0, 3, &AddOpeningScene},
    {"tutorialChopperTakedown", 30, 3, &AddGunshipEntrance},
    {"ChopperShowdown", 100, 1.3f, &AddGunshipEntrance},
    {"ChopperAssult", 45, 2.5f, &AddGunshipEntrance},
    {"ChopperFinale", 68, 3, &AddGunshipEntrance},
    {"airStrike", 75, 3.5f},
    {"gunship", 26, 4.5f},
};

static Owned<SceneObject> MakeLevel(const std::string& path) {
  const LevelName name = ReadLevel(path);
  Owned<SceneObject> root = SceneObject::CreateTemplate(name.id);
  Ref<LevelController> level = root->Add<LevelController>();
  Ref<TrackManager> track = SceneObject::Create("Track", root.get())->Add<TrackManager>();
  level->trackManager = track;
  level->SunLight = SceneObject::Create("Sun", root.get())->Add<Light>();
  level->colorGradeEnvironment =
      name.region == "SI" ? COLORGRADE_ENVIRONMENT::cgScheme_siberia : COLORGRADE_ENVIRONMENT::cgScheme_LA;
  root->Add<Surroundings>();
  if (name.Has("Endless prefabTester bossTakedown takedownOnly") && !name.Has("Fixed")) LayOutEndless(*track, name);
  else {
    LayOutFixed(*track, name, TextHash(root->name));
    AddSalutes(*root);
    AddArrival(*root);
    root->Add<RunOut>();
  }
  if (name.title == "ridgeClimb") AddRunaway(*root);
  if (name.Has("airJordans")) AddPursuitHelicopter(*root);
  const GunshipLevel* const gunship = std::ranges::find_if(gunships, [&](const GunshipLevel& one) { return name.Has(one.word); });
  const bool isHunted = gunship != std::end(gunships);
  if (isHunted) AddGunship(*root, {.damage = gunship->damage, .radius = gunship->radius});
  if (name.Has("ChopperFinale")) AddGunshipFinale(*root);
  AddLessons(*root, name.title);
  if (name.HasReveal())
    root->Add<OpponentRevealOverride>()->m_IntroType = TextHash(root->name) % 2 ? IntroType::Front : IntroType::Wide;
  if (isHunted && gunship->film) gunship->film(*root);
  return root;
}

static const ResourceMaker levels("Tracks/*", &MakeLevel);

}  // namespace content
