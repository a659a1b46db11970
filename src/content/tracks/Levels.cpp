// Makes levels from their names: "track_LA_RVR_DTN_midtownRiverRush" runs from the river into the city; the title selects what else
// is there.
#include "content/race/Helicopters.h"
#include "content/race/OpeningScenes.h"
#include "content/tracks/Destinations.h"
#include "content/tracks/FixedRoad.h"
#include "content/tracks/Lessons.h"
#include "content/tracks/PieceNames.h"
#include "content/tracks/Salutes.h"
#include "content/tracks/Surroundings.h"
#include "core/TextHash.h"
#include "engine/render/Light.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/session/intros/OpponentRevealSelector.h"
#include "game/race/track/RunOut.h"
#include "game/race/track/TrackManager.h"

using KovraEngine::TrackManager, KovraEngine::Cinematics::OpponentReveal::IntroType,
    KovraEngine::Cinematics::OpponentReveal::OpponentRevealOverride;

namespace content {

// ---- the road

static void LayOutFixed(TrackManager& track, const LevelName& name, uint32_t seed) {
  track.useFixedTrackSet = true;
  track.fixedTrackPieceIDSequence = LayOutRoad(name, seed);
  Area end = name.areas.back();
  if (name.Has("NoseDive")) {  // this level continues to a plane on the frozen shore
    const std::string tunnel = TransitionName(end, Area::Ice), straight = PieceName(Area::Ice, Shape::Straight, /*variant=*/1);
    for (const std::string& id : {tunnel, straight, AirstripOf(Area::Ice)}) track.fixedTrackPieceIDSequence.push_back(id);
    end = Area::Ice;
  }
  track.fixedTrackPostrollID = PostrollOf(end);
}

static void LayOutEndless(TrackManager& track, const LevelName& name) {
  // Takedown races begin with two straight pieces, so that the player gets control with a target in sight.
  track.numInitialPiecesForTDEndless = 2;
  const bool isLesson = name.Has("tutorial Tutorial");                                // either spelling
  if (isLesson) track.avoidedPieces = std::string("_") + NameOf(Shape::Sweep) + "_";  // a part of the names of all sweeps
  for (Area area : name.areas) {
    track.StartingPieceIDList.push_back(StartPieceOf(area));
    track.availableBiomes.push_back(InfoOf(area).biome);
    for (Area next : name.areas)
      if (next != area) track.TransitionRefs.push_back({InfoOf(area).biome, InfoOf(next).biome, TransitionName(area, next)});
  }
}

// ---- additions to single levels, by words in their titles

namespace {
struct GunshipLevel {
  std::string_view word;
  GunshipMissiles missiles;
  void (*film)(SceneObject& level) = nullptr;  // shows the gunship's arrival; null: it is there from the beginning
};
struct Addition {
  std::string_view word;
  void (*add)(SceneObject& level);
};
}  // namespace

// Levels in which a gunship hunts the player. The first row with a matching word applies.
static constexpr GunshipLevel gunships[] = {
    {"tutorialChopperAction", {.damage = 0, .radius = 3}, &AddOpeningScene},
    {"tutorialChopperTakedown", {.damage = 30, .radius = 3}, &AddGunshipEntrance},
    {"ChopperShowdown", {.damage = 100, .radius = 1.3f}, &AddGunshipEntrance},
    {"ChopperAssult", {.damage = 45, .radius = 2.5f}, &AddGunshipEntrance},
    {"ChopperFinale", {.damage = 68, .radius = 3}, &AddGunshipEntrance},
    {"airStrike", {.damage = 75, .radius = 3.5f}},
    {"gunship", {.damage = 26, .radius = 4.5f}},
};

// Other additions. All rows with a matching word apply.
static constexpr Addition additions[] = {
    {"ridgeClimb", &AddRunaway},
    {"airJordans", &AddHarmlessHelicopter},
    {"ChopperFinale", &AddGunshipFinale},
};

static Owned<SceneObject> MakeLevel(const std::string& path) {
  const LevelName name = ReadLevelName(path);
  const uint32_t seed = TextHash(name.id);
  Owned<SceneObject> root = SceneObject::CreateTemplate(name.id);
  const Ref<LevelController> level = root->Add<LevelController>();
  const Ref<TrackManager> track = SceneObject::Create("Track", root.get())->Add<TrackManager>();
  level->trackManager = track;
  level->SunLight = SceneObject::Create("Sun", root.get())->Add<Light>();
  level->colorGradeEnvironment =
      name.region == "SI" ? COLORGRADE_ENVIRONMENT::cgScheme_siberia : COLORGRADE_ENVIRONMENT::cgScheme_LA;
  root->Add<Surroundings>();
  if (name.IsEndless()) {
    LayOutEndless(*track, name);
  } else {
    LayOutFixed(*track, name, seed);
    AddSalutes(*root);
    AddArrival(*root);
    root->Add<RunOut>();
  }

  const GunshipLevel* const gunship = std::ranges::find_if(gunships, [&](const GunshipLevel& each) { return name.Has(each.word); });
  const bool isHunted = gunship != std::end(gunships);
  if (isHunted) AddGunship(*root, gunship->missiles);
  for (const auto& [word, add] : additions)
    if (name.Has(word)) add(*root);
  AddLessons(*root, name.title);
  const IntroType intro = seed % 2 ? IntroType::Front : IntroType::Wide;  // always the same for a level
  if (name.HasReveal()) root->Add<OpponentRevealOverride>()->m_IntroType = intro;
  if (isHunted && gunship->film) gunship->film(*root);  // last, since films refer to the gunship and to the lessons
  return root;
}

static const ResourceMaker levels("Tracks/*", &MakeLevel);

}  // namespace content
