// Makes levels from their names. For example, the road of "track_LA_RVR_DTN_midtownRiverRush" runs from the river to downtown, and
// the title "midtownRiverRush" selects what else is there; see LevelName.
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

// Continues a road to a plane on the frozen shore.
static void AddWayToPlane(std::vector<std::string>& pieces, Area from) {
  pieces.push_back(TransitionName(from, Area::Ice));
  pieces.push_back(PieceName(Area::Ice, Shape::Straight, /*variant=*/1));
  pieces.push_back(AirstripOf(Area::Ice));
}

static void LayOutFixed(TrackManager& track, const LevelName& name) {
  const Area lastArea = name.areas.back();
  const bool leadsToPlane = name.Has("NoseDive");
  track.useFixedTrackSet = true;
  track.fixedTrackPieceIDSequence = LayOutRoad(name);
  if (leadsToPlane) AddWayToPlane(track.fixedTrackPieceIDSequence, lastArea);
  track.fixedTrackPostrollID = PostrollOf(leadsToPlane ? Area::Ice : lastArea);
}

// Sets the pieces from which an endless road is built during the race.
static void PrepareEndless(TrackManager& track, const LevelName& name) {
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
  void (*addFilm)(SceneObject& level) = nullptr;  // shows the gunship's arrival; null: it is there from the beginning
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

static void AddByTitle(SceneObject& level, const LevelName& name) {
  const GunshipLevel* const gunship = std::ranges::find_if(gunships, [&](const GunshipLevel& each) { return name.Has(each.word); });
  const bool isHunted = gunship != std::end(gunships);
  if (isHunted) AddGunship(level, gunship->missiles);
  for (const auto& [word, add] : additions)
    if (name.Has(word)) add(level);
  AddLessons(level, name.title);
  if (isHunted && gunship->addFilm) gunship->addFilm(level);  // last, since films refer to the gunship and to the lessons
}

// ---- the level

static Owned<SceneObject> MakeLevel(const std::string& path) {
  const LevelName name = ReadLevelName(path);
  Owned<SceneObject> root = SceneObject::CreateTemplate(name.id);
  const Ref<LevelController> level = root->Add<LevelController>();
  const Ref<TrackManager> track = SceneObject::Create("Track", root.get())->Add<TrackManager>();
  level->trackManager = track;
  level->SunLight = SceneObject::Create("Sun", root.get())->Add<Light>();
  level->colorGradeEnvironment =
      IsInSiberia(name.areas.front()) ? COLORGRADE_ENVIRONMENT::cgScheme_siberia : COLORGRADE_ENVIRONMENT::cgScheme_LA;
  root->Add<Surroundings>();

  if (name.IsEndless()) {
    PrepareEndless(*track, name);
  } else {
    LayOutFixed(*track, name);
    AddSalutes(*root);
    AddArrival(*root);
    root->Add<RunOut>();
  }

  if (name.HasReveal()) {
    const bool isFromFront = TextHash(name.id) % 2 != 0;  // always the same for a level
    root->Add<OpponentRevealOverride>()->m_IntroType = isFromFront ? IntroType::Front : IntroType::Wide;
  }
  AddByTitle(*root, name);
  return root;
}

static const ResourceMaker levels("Tracks/*", &MakeLevel);

}  // namespace content
