// Levels from their names: "track_LA_RVR_DTN_midtownRiverRush" runs from the river into the city; the rest is the seed.
#include <sstream>
#include "content/race/RaceTemplates.h"
#include "content/tracks/Destinations.h"
#include "content/tracks/Lessons.h"
#include "content/tracks/Pieces.h"
#include "content/tracks/Salutes.h"
#include "content/tracks/Surroundings.h"
#include "core/TextHash.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/race/session/intros/OpponentRevealRaceIntro.h"
#include "game/race/track/RunOut.h"
#include "game/race/track/TrackManager.h"

using KovraEngine::TrackManager, KovraEngine::Cinematics::OpponentReveal::IntroType,
    KovraEngine::Cinematics::OpponentReveal::OpponentRevealOverride;

namespace content {

struct LevelName {
  std::string id, region;
  std::vector<Area> areas;
  std::string title;
  int seconds = 0;         // "@90" at its end: that the road shall take; 0: it is as long as usual
  bool isForCare = false;  // "@90care": a car is to be delivered there with hardly a scratch
};

static LevelName ReadLevel(const std::string& path) {
  const std::string whole = NameIn(path), name = whole.substr(0, whole.find('@'));
  LevelName level{.id = name};
  if (name != whole) level.seconds = std::stoi(whole.substr(name.size() + 1));
  level.isForCare = whole.ends_with("care");
  std::stringstream text(name);
  std::string word;
  std::getline(text, word, '_');
  if (word != "track" || !std::getline(text, level.region, '_')) throw std::invalid_argument("no level is called " + name);
  while (std::getline(text, word, '_')) {
    if (const AreaInfo* area = AreaOf(level.region, word)) level.areas.push_back(area->area);
    else if (word == "ALL" || word == "MULTI") {
      for (const AreaInfo& each : Areas())
        if (each.region == level.region) level.areas.push_back(each.area);
    } else level.title += word;
  }
  if (level.areas.empty()) throw std::invalid_argument("no level is called " + name);
  if (level.title.starts_with("quarry"))
    level.areas = {Area::Quarry};  // their names count them among the industry, all else says quarry
  return level;
}

static bool Has(const std::string& title, std::initializer_list<const char*> words) {
  return std::ranges::any_of(words, [&](const char* word) { return title.find(word) != title.npos; });
}

// Races between drivers who are shown before it, side by side.
static bool HasReveal(const std::string& title) {
  return Has(title, {"rapidRampage", "docksIntoCity", "containerRun", "freeRace", "dockDrivethrough"});
}

// Some three of ten pieces, now and then two in a row: then drifts go on from one to the next.
static bool IsTimeToSweep(Dice& dice, int piecesSince) {
  constexpr float linked = .25f, more = .25f;
  return dice.Chance(piecesSince == 0 ? linked : more * float(piecesSince));
}

// Never two alike in a row but sweeps, open road for whoever flies, ramps where the race is about that, and nothing of what it
// shall spare.
static Shape NextShape(Dice& dice, Shape last, int sinceSweep, bool flies, const std::vector<Shape>& without) {
  if (flies && last != Shape::Jump) return Shape::Jump;
  if (CanFollow(last, Shape::Sweep) && std::ranges::find(without, Shape::Sweep) == without.end() && IsTimeToSweep(dice, sinceSweep))
    return Shape::Sweep;
  for (;;) {
    const Shape shape = Shape(dice.Pick(int(Shape::Leap)));  // all but that one
    if (shape == last || (flies && shape == Shape::Jump) || std::ranges::find(without, shape) != without.end()) continue;
    return CanFollow(last, shape) ? shape : Shape::Straight;
  }
}

// s that somebody practised takes for a piece, in a good car
static float TimeFor(Area area, Shape shape) {
  const float narrow = area == Area::Docks || area == Area::Downtown || area == Area::Industry ? 1.05f
      : area == Area::Freeway || area == Area::RaisedFreeway                                   ? .96f
                                                                                               : 1;
  switch (shape) {
    case Shape::Fork: return 4.3f * narrow;
    case Shape::S: return 5.3f * narrow;
    case Shape::BendLeft:
    case Shape::BendRight: return 3.2f * narrow;
    case Shape::Tunnel:
    case Shape::Chicane: return 3.1f * narrow;
    case Shape::Jump: return 2.85f * narrow;
    case Shape::Leap: return 6;
    case Shape::Sweep: return 10 * narrow;
    case Shape::Crest:
    case Shape::Dip: return 2.65f * narrow;
    case Shape::Narrow: return 2.25f * narrow;
    default: return 2.5f * narrow;
  }
}

// How much of a road is laid out: so many pieces, or so many seconds of driving.
class Share {
 public:
  Share(int pieces, int seconds) : pieces(pieces), seconds(float(seconds)) {}
  void Add(float time, int asLongAs = 1) { laid += asLongAs, spent += time; }
  float Spent() const { return spent; }
  int Part(int parts) const {
    return std::min(seconds > 0 ? int(spent / seconds * float(parts)) : laid * parts / pieces, parts - 1);
  }
  bool IsBeyondHalf() const { return seconds > 0 ? spent * 2 > seconds : laid * 2 > pieces; }
  bool IsDone(int straights = 0) const {  // but for so many straight pieces
    constexpr float straight = 2.5f;
    return seconds > 0 ? spent + straight * float(straights + 1) > seconds : laid >= pieces - straights;
  }

 private:
  const int pieces;
  const float seconds;  // 0: the pieces are counted
  int laid = 0;
  float spent = 0;  // s
};

static void LayOutFixed(TrackManager& track, const LevelName& level, uint32_t seed) {
  constexpr int usual = 13, longRace = 20;  // pieces of about 220 m: a slow car makes three in 10 s
  constexpr int sweepLength = 3;            // of those that it takes as long as
  const bool flies = Has(level.title, {"air", "Air", "jump", "Jump", "Leap", "Drop", "Chopper"});
  // where the time in the air is what counts; the first ones are wide all the same, for whoever has yet to learn what they are for,
  // but not where rivals drive as they were recorded, beside narrow ones
  const bool hasNarrowRamps = Has(level.title, {"AirTime", "airJordans", "airStrike", "Leapfrog"});
  const int wideRamps = Has(level.title, {"Leapfrog"}) ? 0 : 2;
  // One ramp of a road is a great one, as soon as there is boost to come with and the camera has an eye for leaps; but none
  // where lessons or a helicopter keep one busy
  constexpr float untilReady = 17;  // s
  bool hasGreatRamp = !level.isForCare && !hasNarrowRamps && !Has(level.title, {"tutorial", "Tutorial", "Chopper"});
  const int areas = int(level.areas.size());
  // straight pieces at its end: for whoever looks up meanwhile, else for a last sprint, so that no barrier decides a race; in the
  // docks, where the field stays together, there is more of it for whoever comes from behind
  const bool isClose = std::ranges::find(level.areas, Area::Docks) != level.areas.end();
  const int calm = Has(level.title, {"Finale", "mountAlameda"}) ? 4 : flies ? 0 : isClose ? 3 : 2;
  // of each place enough to be there
  const int count = std::max(flies || Has(level.title, {"versus", "Versus"}) ? longRace : usual, areas * 3);
  // on the first roads of these dice hardly anybody won
  if (Has(level.title, {"containerRun"})) seed += 3;
  if (Has(level.title, {"tunnelThunder"})) seed += 2;
  if (Has(level.title, {"fallingContainersTrap"})) ++seed;  // so that the docks have a great ramp, too
  Dice dice{int32_t(seed)};
  track.useFixedTrackSet = true;
  track.fixedTrackPieceIDSequence = {StartPieceOf(level.areas.front(), HasReveal(level.title))};
  const bool isGentle = Has(level.title, {"easyPeasy", "downtownHysteria", "tutorial", "Tutorial"});  // for new players
  Shape last = Shape::Straight;
  int sinceSweep = 3;
  constexpr float untilThere = 4.3f, passing = 2.8f;  // s, for the first piece and for one between two places
  Share road(count, level.seconds);
  road.Add(untilThere);
  for (int area = 0, ramps = 0; !road.IsDone();) {
    if (const int now = road.Part(areas); now != area) {
      track.fixedTrackPieceIDSequence.push_back(TransitionName(level.areas[size_t(area)], level.areas[size_t(now)]));
      area = now;
      last = Shape::Straight;
      road.Add(passing);
    } else {
      std::vector<Shape> without;
      if (level.isForCare) without = {Shape::S, Shape::Chicane, Shape::Narrow, Shape::Tunnel, Shape::Sweep};
      else if (road.IsBeyondHalf()) without = {Shape::S, Shape::Chicane};  // an accident here couldn't be made up for any more
      if (Has(level.title, {"avalanche"}))                                 // no rocks come down there
        without.insert(without.end(), {Shape::Fork, Shape::Tunnel, Shape::Jump});
      if (road.IsDone(calm + sweepLength - 1)) without.push_back(Shape::Sweep);  // it would reach to the finish
      last = road.IsDone(calm) ? Shape::Straight : NextShape(dice, last, sinceSweep, flies, without);
      sinceSweep = last == Shape::Sweep ? 0 : sinceSweep + 1;
      const Area here = level.areas[size_t(area)];
      if (last == Shape::Jump && hasGreatRamp && road.Spent() > untilReady && CanBeIn(here, Shape::Leap)) {
        track.fixedTrackPieceIDSequence.push_back(PieceName(here, Shape::Leap, dice.Pick(variants)));
        road.Add(TimeFor(here, Shape::Leap), 2);
        hasGreatRamp = false;
        continue;
      }
      const bool isNarrow = hasNarrowRamps && last == Shape::Jump && ++ramps > wideRamps;
      const bool toOtherSide = last == Shape::Sweep && dice.Chance(.5f);
      const int variant = (last == Shape::Sweep && isGentle ? 0 : dice.Pick(variants)) + (isNarrow || toOtherSide ? variants : 0);
      const std::string piece = PieceName(here, last, variant);
      const bool isRepeated = piece == track.fixedTrackPieceIDSequence.back();
      const int other = last == Shape::Sweep ? (variant + variants) % VariantsOf(last) : (variant + 1) % variants;
      track.fixedTrackPieceIDSequence.push_back(isRepeated ? PieceName(here, last, other) : piece);
      road.Add(TimeFor(here, last), last == Shape::Sweep ? sweepLength : 1);
    }
  }
  Area end = level.areas.back();
  if (Has(level.title, {"NoseDive"})) {  // off the mountain, to a plane on the frozen shore
    for (const std::string& id : {TransitionName(end, Area::Ice), PieceName(Area::Ice, Shape::Straight, 0), AirstripOf(Area::Ice)})
      track.fixedTrackPieceIDSequence.push_back(id);
    end = Area::Ice;
  }
  track.fixedTrackPostrollID = PostrollOf(end);
}

static void LayOutEndless(TrackManager& track, const LevelName& level) {
  if (Has(level.title, {"tutorial", "Tutorial"})) track.avoidedPieces = std::string("_") + NameOf(Shape::Sweep) + "_";
  for (Area area : level.areas) {
    track.StartingPieceIDList.push_back(StartPieceOf(area));
    track.availableBiomes.push_back(InfoOf(area).biome);
    for (Area next : level.areas)
      if (next != area) track.TransitionRefs.push_back({InfoOf(area).biome, InfoOf(next).biome, TransitionName(area, next)});
  }
}

static float GunshipDamage(const LevelName& name) {
  for (const auto& [word, damage] :
      {std::pair("Action", 0.f), {"tutorial", 30}, {"ChopperShowdown", 40}, {"ChopperAssult", 34}, {"ChopperFinale", 85}})
    if (Has(name.title, {word})) return damage;
  return 75;
}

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
  if (Has(name.title, {"Endless", "prefabTester", "bossTakedown", "takedownOnly"}) && !Has(name.title, {"Fixed"}))
    LayOutEndless(*track, name);
  else {
    LayOutFixed(*track, name, TextHash(root->name));
    AddSalutes(*root);
    AddArrival(*root);
    root->Add<RunOut>();
  }
  if (name.title == "ridgeClimb") AddRunaway(*root);
  if (Has(name.title, {"airJordans"})) AddPursuitHelicopter(*root);
  else if (Has(name.title, {"Chopper", "airStrike", "gunship"})) AddGunship(*root, GunshipDamage(name));
  if (Has(name.title, {"ChopperFinale"})) AddGunshipFinale(*root);
  AddLessons(*root, name.title);
  if (HasReveal(name.title))
    root->Add<OpponentRevealOverride>()->m_IntroType = TextHash(root->name) % 2 ? IntroType::Front : IntroType::Wide;
  if (name.title == "tutorialChopperAction") AddOpeningScene(*root);
  if (Has(name.title, {"ChopperShowdown", "ChopperAssult", "ChopperFinale", "ChopperTakedown"})) AddGunshipEntrance(*root);
  return root;
}

static const ResourceMaker levels("Tracks/*", &MakeLevel);

}  // namespace content
