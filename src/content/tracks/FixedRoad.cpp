#include "content/tracks/FixedRoad.h"
#include "content/tracks/Pieces.h"

namespace content {

// s that somebody practised takes for a piece, in a civic or a gtx
static float TimeFor(Shape shape) {
  switch (shape) {
    case Shape::Fork: return 3.8f;
    case Shape::S: return 5.5f;
    case Shape::BendLeft:
    case Shape::BendRight: return 3.55f;
    case Shape::Tunnel: return 2.7f;
    case Shape::Chicane: return 2.55f;
    case Shape::Jump: return 2.6f;
    case Shape::Leap: return 6;
    case Shape::Sweep: return 10.5f;
    case Shape::Dip: return 2.65f;
    case Shape::Narrow: return 2.05f;
    default: return 2.3f;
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
    return seconds > 0 ? spent + TimeFor(Shape::Straight) * float(straights + 1) > seconds : laid >= pieces - straights;
  }

 private:
  const int pieces;
  const float seconds;  // 0: the pieces are counted
  int laid = 0;
  float spent = 0;  // s
};

// What a road with an end is about: any shapes; ramp after ramp, for who is to be in the air as long as can be, and now and then an S;
// or ramps, too, but with sweeps between them, where cars race each other and a straight road would be won by whoever boosts.
enum class Ramps { Some, Only, BetweenSweeps };

static Ramps RampsOf(const LevelName& level) {
  if (!level.Has({"air", "Air", "jump", "Jump", "Leap", "Drop", "Chopper"})) return Ramps::Some;
  const bool onlyFlies = level.Has({"AirTime", "airJordans", "airStrike", "Leapfrog", "bunkerDrop", "Chopper"});
  return onlyFlies ? Ramps::Only : Ramps::BetweenSweeps;
}

static constexpr int sweepLength = 3, leapLength = 2;  // usual pieces that they take as long as

// Of each place enough to be there
static int PiecesOf(const LevelName& level) {
  constexpr int usual = 13, longRace = 20, longFlight = 25, longestFlight = 28;  // of about 220 m: a slow car makes three in 10 s
  if (level.Has({"AirTimeFrenzy"})) return longFlight;
  if (level.Has({"airJordans", "bunkerDrop"})) return longestFlight;
  if (level.Has({"AirTimeAction"})) return longRace + 2;  // or who lets go of everything would be there in time
  const bool isLong = RampsOf(level) != Ramps::Some || level.Has({"versus", "Versus"});
  return std::max(isLong ? longRace : usual, int(level.areas.size()) * 3);
}

static uint32_t Reseeded(const LevelName& level, uint32_t seed) {
  if (level.Has({"containerRun"})) return seed + 3;  // on the first roads of these dice hardly anybody won
  if (level.Has({"superSpeed"}) && level.seconds > 0) return seed + 4;
  if (level.Has({"tunnelThunder", "AirTimeFrenzy", "bunkerDrop", "mountainToMountain"})) return seed + 2;
  if (level.Has({"fallingContainersTrap"})) return seed + 1;  // so that the docks have a great ramp, too
  return seed;
}

// Adds piece after piece, each as suits the last one and what the race is about.
class RoadMaker {
 public:
  RoadMaker(const LevelName& level, uint32_t seed)
      : pieces{StartPieceOf(level.areas.front(), level.HasReveal())},
        level(level),
        dice(int32_t(Reseeded(level, seed))),
        road(PiecesOf(level), level.seconds) {
    constexpr float untilThere = 4.3f;  // s
    road.Add(untilThere);
    while (!road.IsDone())
      if (const int now = road.Part(int(level.areas.size())); now != area) CrossTo(now);
      else AddPiece();
  }
  std::vector<std::string> pieces;

 private:
  Area Here() const { return level.areas[size_t(area)]; }

  void CrossTo(int next) {
    constexpr float passing = 2.8f;  // s
    pieces.push_back(TransitionName(Here(), level.areas[size_t(next)]));
    area = next;
    last = Shape::Straight;
    road.Add(passing);
  }

  void AddPiece() {
    const bool canLeap = CanLeap();
    last = NextShape(canLeap);
    // Else one would drive for ten seconds and do next to nothing; new players have yet to learn what an S asks for
    if (IsDull(last) && dull == mostDull && !road.IsDone(calm) && !level.isForCare) last = isGentle ? Shape::BendRight : Shape::S;
    dull = IsDull(last) ? dull + 1 : 0;
    sinceSweep = last == Shape::Sweep ? 0 : sinceSweep + 1;
    sweeps += last == Shape::Sweep;
    if (last == Shape::Jump && canLeap) {
      pieces.push_back(PieceName(Here(), Shape::Leap, dice.Pick(variants)));
      road.Add(TimeFor(Shape::Leap), leapLength);
      sinceSweep += leapLength - 1;
      isLeapDue = false;
      return;
    }
    const bool isNarrow = hasNarrowRamps && last == Shape::Jump && ++rampsSoFar > wideRamps;
    const bool toOtherSide = last == Shape::Sweep && dice.Chance(.5f);
    int kind = last == Shape::Sweep && isGentle ? 0 : dice.Pick(variants);
    if (last == Shape::Sweep && !isGentle) lastSweep = kind = kind == lastSweep ? (kind + 1) % variants : kind;
    if (isNarrow) kind = level.Has({"Leapfrog"}) ? 2 : rampsSoFar % 2;  // in the middle for rivals, else left and right by turns
    const int variant = kind + (isNarrow || toOtherSide ? variants : 0);
    const std::string piece = PieceName(Here(), last, variant);
    const int other = last == Shape::Sweep ? (variant + variants) % VariantsOf(last) : (variant + 1) % variants;
    pieces.push_back(piece == pieces.back() ? PieceName(Here(), last, other) : piece);
    road.Add(TimeFor(last), last == Shape::Sweep ? sweepLength : 1);
  }

  // Straight pieces at its end, and the last bend before them, if that is still to come
  bool IsAtItsEnd(int before = 0) const { return road.IsDone(calm + (isLastBendDue ? sweepLength : 0) + before); }

  bool IsDull(Shape shape) const {
    const bool bendsALittle = shape == Shape::BendLeft || shape == Shape::BendRight || shape == Shape::Fork;
    return shape == Shape::Straight || shape == Shape::Crest || shape == Shape::Dip || shape == Shape::Narrow ||
        shape == Shape::Tunnel || (bendsALittle && !isGentle && pieces.size() > 1);
  }

  bool CanLeap() const {
    constexpr float untilReady = 17;  // s
    return isLeapDue && road.Spent() > untilReady && CanBeIn(Here(), Shape::Leap) && CanFollow(last, Shape::Leap) &&
        !IsAtItsEnd(leapLength);
  }

  Shape NextShape(bool canLeap) {
    constexpr float leapsSoon = .3f;  // chance of each piece
    if (isLastBendDue && IsAtItsEnd()) {
      isLastBendDue = !CanFollow(last, Shape::Sweep);
      return isLastBendDue ? Shape::Straight : Shape::Sweep;
    }
    if (road.IsDone(calm)) return Shape::Straight;
    return canLeap && dice.Chance(leapsSoon) ? Shape::Jump : AnyShape(Spared());
  }

  std::vector<Shape> Spared() const {
    std::vector<Shape> without;
    if (level.isForCare)  // nor may the car leave the ground: it would land beside the road
      without = {Shape::S, Shape::Chicane, Shape::Narrow, Shape::Tunnel, Shape::Sweep, Shape::Jump, Shape::Crest, Shape::Dip};
    else if (road.IsBeyondHalf()) without = {Shape::Chicane};  // an accident here couldn't be made up for any more
    if (level.Has({"tutorialChopperAction"}) && pieces.size() <= flatForLessons)
      return {
          Shape::Jump, Shape::Crest, Shape::Dip, Shape::S, Shape::Sweep, Shape::Fork, Shape::Chicane, Shape::Narrow, Shape::Tunnel};
    if (level.Has({"avalanche"}))  // no rocks come down there
      without.insert(without.end(), {Shape::Fork, Shape::Tunnel, Shape::Jump});
    if (IsAtItsEnd(sweepLength - 1)) without.push_back(Shape::Sweep);  // it would reach too far
    if (isLastBendDue && IsAtItsEnd(sweepLength - 1))                  // but the road doesn't go straight on to the last one
      without.insert(without.end(), {Shape::Straight, Shape::Jump, Shape::Narrow, Shape::Tunnel, Shape::Crest, Shape::Dip});
    else if (IsOpenRoadDue())
      without.insert(without.end(), {Shape::BendLeft, Shape::BendRight, Shape::S, Shape::Fork, Shape::Chicane});
    return without;
  }

  // Never two alike in a row but sweeps, and open road between ramps, where the race is about those.
  Shape AnyShape(const std::vector<Shape>& without) {
    constexpr int untilSweep = 2;  // pieces: a ramp, and the road on which one lands
    const auto isSpared = [&](Shape shape) { return std::ranges::find(without, shape) != without.end(); };
    const bool canSweep = CanFollow(last, Shape::Sweep) && !isSpared(Shape::Sweep), flies = ramps != Ramps::Some;
    if (ramps == Ramps::BetweenSweeps && canSweep && sinceSweep >= untilSweep) return Shape::Sweep;
    if (flies && last != Shape::Jump && !isSpared(Shape::Jump)) return Shape::Jump;
    if (ramps == Ramps::Only && !isGentle && pieces.size() % untilNextS == firstS % untilNextS) return Shape::S;
    if (canSweep && (IsTimeToSweep() || (sweeps == 0 && !isGentle && sinceSweep > 0 && road.Part(4) > 0))) return Shape::Sweep;
    for (;;) {
      const Shape shape = Shape(dice.Pick(int(Shape::Leap)));  // all but that one
      if (shape == last || (flies && shape == Shape::Jump) || isSpared(shape)) continue;
      return CanFollow(last, shape) ? shape : Shape::Straight;
    }
  }

  // Winding parts and fast ones take turns: behind long bends there is room for a boost and a pass. Not where rocks come down: they do
  // so on open road, and need breaks.
  bool IsOpenRoadDue() const { return sweeps > 0 && sinceSweep < openRoad && !level.Has({"avalanche"}); }

  // Now and then two in a row: then drifts go on from one to the next.
  bool IsTimeToSweep() {
    constexpr float linked = .25f, more = .25f;
    if (sinceSweep > 0 && IsOpenRoadDue()) return false;
    return dice.Chance(sinceSweep == 0 ? linked : more * float(sinceSweep));
  }

  const LevelName& level;
  Dice dice;
  Share road;
  const Ramps ramps = RampsOf(level);
  // Where the time in the air is what counts; the first ones are wide all the same, for whoever has yet to learn what they are for,
  // but not where rivals drive as they were recorded, beside narrow ones
  const bool hasNarrowRamps = level.Has({"AirTime", "airJordans", "airStrike", "Leapfrog"});
  const int wideRamps = level.Has({"Leapfrog"}) ? 0 : level.Has({"airJordans"}) ? 2 : 4;
  // Pieces from one S to the next between ramps: fewer where a gunship is enough to look out for, more where nobody shoots, or who lets
  // go of everything would win
  static constexpr size_t firstS = 4;
  const size_t untilNextS = level.Has({"airJordans"}) ? 4 : level.Has({"ChopperAssult", "ChopperShowdown"}) ? 20 : 8;
  // Straight pieces at its end: for whoever looks up meanwhile, else for a last sprint, so that no barrier decides a race
  const int calm = level.Has({"Finale"}) ? 4 : ramps == Ramps::Only ? 0 : 2;
  const bool isGentle = level.Has({"easyPeasy", "downtownHysteria", "tutorial", "Tutorial"});  // for new players
  static constexpr size_t flatForLessons = 4;  // pieces: nobody learns to steer in the air
  static constexpr int mostDull = 2;           // pieces in a row; the start counts as so many
  static constexpr int openRoad = 2;           // pieces
  int area = 0, rampsSoFar = 0, sweeps = 0, dull = mostDull;
  int sinceSweep = -1;  // the first one comes once cars are fast
  int lastSweep = -1;   // its kind: no rhythm comes twice in a row
  Shape last = Shape::Straight;
  // One ramp of a road is a great one, as soon as there is boost to come with and the camera has an eye for leaps; but none
  // where lessons or a helicopter keep one busy
  bool isLeapDue = !level.isForCare && !hasNarrowRamps && !level.Has({"tutorial", "Tutorial", "Chopper"});
  // A sweep leads to the sprint: who drifts best through it comes out in front
  bool isLastBendDue = !level.isForCare && ramps != Ramps::Only && !level.Has({"Finale", "tutorial", "Tutorial"});
};

std::vector<std::string> LayOutRoad(const LevelName& level, uint32_t seed) { return RoadMaker(level, seed).pieces; }

}  // namespace content
