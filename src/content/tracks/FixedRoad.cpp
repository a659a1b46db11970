#include "content/tracks/FixedRoad.h"
#include <map>
#include <set>
#include "content/tracks/PieceTemplates.h"

namespace content {

enum class Ramps { Some, Only, BetweenSweeps };

static constexpr int all = 99;

// A row of the table below: how the roads of some levels are laid out.
struct RoadKind {
  const char* words;  // a level uses the first row with a word that its name contains
  int pieces = 13;    // minimum number, and at least three in each area; a slow car takes 10 s for three
  // Some: now and then. Only: one after the other, for the longest time in the air. BetweenSweeps: with long bends between them, in
  // which cars compete; on a straight road, the car with most boost would win.
  Ramps ramps = Ramps::Some;
  // Number of ramps that are as wide as the road, for players who don't know ramps yet. Later ones are narrow, left and right in
  // turn. 0: all are narrow and in the middle, for rivals who repeat recorded driving.
  int wideRamps = all;
  int sBendSpacing =
      0;  // pieces from one S bend to the next, or a player who never steers would win; 0: S bends only come by chance
  int sprintPieces = 0;  // straight pieces at the end, so that no barrier decides a race; more where the player looks up meanwhile
  bool hasGreatRamp = false;  // one ramp is a great ramp; not where lessons, narrow ramps or a helicopter keep the player busy
  bool isGentle = false;      // for new players: hardly any S bends, and long bends of one rhythm
  size_t flatPieces = 0;      // pieces at the start without ramps and obstacles, since players can't learn to steer in the air
  int openPieces = 2;  // pieces without short bends after a long one, as room for a boost and a pass. 0: rocks come down there
  std::set<Shape> excludedShapes = {};
};

static const RoadKind& KindOf(const LevelName& level) {
  using enum Ramps;
  using enum Shape;
  static const RoadKind kinds[] = {
      {.words = "AirTimeFrenzy", .pieces = 25, .ramps = Only, .wideRamps = 4, .sBendSpacing = 8},
      // With 20 pieces, a player who never steers would finish in time.
      {.words = "AirTimeAction", .pieces = 22, .ramps = Only, .wideRamps = 4, .sBendSpacing = 8},
      {.words = "airStrike", .pieces = 20, .ramps = Only, .wideRamps = 4, .sBendSpacing = 8},
      {.words = "airJordans", .pieces = 28, .ramps = Only, .wideRamps = 2, .sBendSpacing = 4},
      {.words = "Leapfrog", .pieces = 20, .ramps = Only, .wideRamps = 0, .sBendSpacing = 8},
      {.words = "bunkerDrop", .pieces = 28, .ramps = Only, .sBendSpacing = 8, .hasGreatRamp = true},
      {.words = "ChopperShowdown", .pieces = 20, .ramps = Only, .sBendSpacing = 20},
      {.words = "ChopperAssult", .pieces = 17, .ramps = Only, .sBendSpacing = 20},
      {.words = "ChopperFinale", .pieces = 20, .ramps = Only, .sBendSpacing = 8, .sprintPieces = 4},
      {.words = "tutorialChopperAction", .pieces = 20, .ramps = Only, .isGentle = true, .flatPieces = 4},
      {.words = "tutorialChopperTakedown", .pieces = 20, .ramps = Only, .isGentle = true},
      {.words = "air Air jump Jump Leap Drop", .pieces = 20, .ramps = BetweenSweeps, .sprintPieces = 2, .hasGreatRamp = true},
      {.words = "versus Versus", .pieces = 20, .sprintPieces = 2, .hasGreatRamp = true},
      {.words = "easyPeasy downtownHysteria", .sprintPieces = 2, .hasGreatRamp = true, .isGentle = true},
      {.words = "avalanche", .sprintPieces = 2, .hasGreatRamp = true, .openPieces = 0, .excludedShapes = {Fork, Tunnel, Jump}},
      {.words = "", .sprintPieces = 2, .hasGreatRamp = true},
  };
  // For levels in which a car has to arrive almost undamaged. It may not leave the ground either, since it would land beside the
  // road.
  static const RoadKind forCare{
      .words = "", .sprintPieces = 2, .excludedShapes = {S, Chicane, Narrow, Tunnel, Sweep, Jump, Crest, Dip}};
  return level.isForCare ? forCare : *std::ranges::find_if(kinds, [&](const RoadKind& kind) { return level.Has(kind.words); });
}

// Changes the seed of levels whose own seed gives a road that hardly anybody wins, or docks without a great ramp.
static uint32_t AdjustedSeed(const LevelName& level, uint32_t seed) {
  if (level.Has("containerRun")) return seed + 3;
  if (level.Has("superSpeed") && level.seconds > 0) return seed + 4;
  if (level.Has("tunnelThunder AirTimeFrenzy bunkerDrop mountainToMountain")) return seed + 2;
  return level.Has("fallingContainersTrap") ? seed + 1 : seed;
}

// Time in s that a practised driver takes for a piece, in a civic or a gtx.
static float TimeFor(Shape shape) {
  using enum Shape;
  static const std::map<Shape, float> times{{Straight, 2.3f}, {BendLeft, 3.55f}, {BendRight, 3.55f}, {S, 5.5f}, {Crest, 2.3f},
      {Dip, 2.65f}, {Jump, 2.6f}, {Fork, 3.8f}, {Chicane, 2.55f}, {Narrow, 2.05f}, {Tunnel, 2.7f}, {Leap, 6}, {Sweep, 10.5f}};
  return times.at(shape);
}
static constexpr int sweepLength = 3, leapLength = 2;  // duration, in usual pieces
static int DurationInPieces(Shape shape) {
  if (shape == Shape::Sweep) return sweepLength;
  return shape == Shape::Leap ? leapLength : 1;
}

// How much of a road is laid out, measured in pieces or in seconds of driving.
class Progress {
 public:
  Progress(int pieces, int seconds) : pieces(pieces), seconds(float(seconds)) {}
  void Add(float time, int pieceCount = 1) {
    piecesLaid += pieceCount;
    timeSpent += time;
  }
  float TimeSpent() const { return timeSpent; }
  int CurrentSection(int sections) const {
    return std::min(seconds > 0 ? int(timeSpent / seconds * float(sections)) : piecesLaid * sections / pieces, sections - 1);
  }
  bool IsBeyondHalf() const { return seconds > 0 ? timeSpent * 2 > seconds : piecesLaid * 2 > pieces; }
  bool IsDone(int straights = 0) const {  // straights: pieces to reserve for the end
    return seconds > 0 ? timeSpent + TimeFor(Shape::Straight) * float(straights + 1) > seconds : piecesLaid >= pieces - straights;
  }

 private:
  const int pieces;
  const float seconds;  // 0: the pieces are counted
  int piecesLaid = 0;
  float timeSpent = 0;  // s
};

// Lays out a road piece by piece, each to suit the previous piece and the kind of level.
class RoadMaker {
  using enum Shape;

 public:
  RoadMaker(const LevelName& level, uint32_t seed)
      : level(level),
        kind(KindOf(level)),
        dice(int32_t(AdjustedSeed(level, seed))),
        progress(std::max(kind.pieces, int(level.areas.size()) * 3), level.seconds) {}

  // Returns the names of the pieces. Call this only once.
  std::vector<std::string> LayOut() {
    constexpr float startTime = 4.3f;  // s
    pieces = {StartPieceOf(level.areas.front(), level.HasReveal())};
    progress.Add(startTime);
    while (!progress.IsDone()) {
      const int nextArea = progress.CurrentSection(int(level.areas.size()));
      if (nextArea != areaIndex) CrossTo(nextArea);
      else AddPiece();
    }
    return std::move(pieces);
  }

 private:
  const LevelName& level;
  const RoadKind& kind;
  Dice dice;
  Progress progress;
  std::vector<std::string> pieces;  // so far
  int areaIndex = 0;                // among the level's areas
  Shape lastShape = Straight;
  int rampCount = 0;
  static constexpr int maxDull = 2;  // pieces in a row; the start counts as so many
  int dullInARow = maxDull;
  int piecesSinceSweep = -1;           // the first sweep comes once cars are fast
  int lastSweep = -1;                  // variant of the last sweep, which only gentle roads repeat at once
  bool isLeapDue = kind.hasGreatRamp;  // comes as soon as cars have boost for it and the camera can film it
  // A sweep leads to the final sprint, so that the best drifter comes out ahead.
  bool isLastBendDue = kind.ramps != Ramps::Only && !kind.excludedShapes.contains(Sweep);

  Area CurrentArea() const { return level.areas[size_t(areaIndex)]; }

  void CrossTo(int next) {
    constexpr float transitionTime = 2.8f;  // s
    pieces.push_back(TransitionName(CurrentArea(), level.areas[size_t(next)]));
    areaIndex = next;
    lastShape = Straight;
    progress.Add(transitionTime);
  }

  void AddPiece() {
    Shape shape = NextShape();
    // Prevents ten seconds of driving without anything to do. New players get a bend, since they can't drive an S yet.
    if (IsDull(shape) && dullInARow == maxDull && !progress.IsDone(kind.sprintPieces) && !kind.excludedShapes.contains(S))
      shape = kind.isGentle ? BendRight : S;
    if (shape == Jump && CanLeap()) shape = Leap;
    dullInARow = IsDull(shape) ? dullInARow + 1 : 0;
    const int length = DurationInPieces(shape);
    piecesSinceSweep = shape == Sweep ? 0 : piecesSinceSweep + length;
    isLeapDue &= shape != Leap;
    lastShape = shape;
    int variant = NextVariant(shape);
    if (PieceName(CurrentArea(), shape, variant) == pieces.back())
      variant = (variant + (shape == Sweep ? variants : 1)) % VariantsOf(shape);  // a sweep turns the other way instead
    pieces.push_back(PieceName(CurrentArea(), shape, variant));
    progress.Add(TimeFor(shape), length);
  }

  // Returns the number of a variant, see VariantsOf.
  int NextVariant(Shape shape) {
    if (shape == Sweep) return NextSweep();
    const int choice = dice.Pick(variants);
    if (shape != Jump) return choice;
    ++rampCount;
    if (rampCount <= kind.wideRamps) return choice;
    const NarrowRamp inTurn = rampCount % 2 == 0 ? NarrowRamp::Left : NarrowRamp::Right;
    return variants + int(kind.wideRamps == 0 ? NarrowRamp::Middle : inTurn);
  }
  int NextSweep() {
    const int toOtherSide = dice.Chance(.5f) ? variants : 0;
    if (kind.isGentle) {
      lastSweep = 0;
    } else {
      const int choice = dice.Pick(variants);
      lastSweep = choice == lastSweep ? (choice + 1) % variants : choice;
    }
    return lastSweep + toOtherSide;
  }

  // True if only the final straight pieces are left, and the last bend before them if it is still due.
  bool IsAtItsEnd(int reserve = 0) const {
    return progress.IsDone(kind.sprintPieces + (isLastBendDue ? sweepLength : 0) + reserve);
  }

  bool IsDull(Shape shape) const {
    const bool bendsALittle = shape == BendLeft || shape == BendRight || shape == Fork;
    return shape == Straight || shape == Crest || shape == Dip || shape == Narrow || shape == Tunnel ||
        (bendsALittle && !kind.isGentle && pieces.size() > 1);
  }

  bool CanLeap() const {
    constexpr float minTime = 17;  // s
    return isLeapDue && progress.TimeSpent() > minTime && CanBeIn(CurrentArea(), Leap) && CanFollow(lastShape, Leap) &&
        !IsAtItsEnd(leapLength);
  }

  Shape NextShape() {
    constexpr float leapChance = .3f;  // chance of each piece
    if (isLastBendDue && IsAtItsEnd()) {
      isLastBendDue = !CanFollow(lastShape, Sweep);
      return isLastBendDue ? Straight : Sweep;
    }
    if (progress.IsDone(kind.sprintPieces)) return Straight;
    return CanLeap() && dice.Chance(leapChance) ? Jump : AnyShape(ExcludedShapes());
  }

  // Returns the shapes that must not come next.
  std::set<Shape> ExcludedShapes() const {
    std::set<Shape> excluded = kind.excludedShapes;
    const bool isNearEnd = IsAtItsEnd(sweepLength - 1);
    if (pieces.size() <= kind.flatPieces) excluded.insert({Jump, Crest, Dip, S, Sweep, Fork, Chicane, Narrow, Tunnel});
    if (progress.IsBeyondHalf()) excluded.insert(Chicane);  // an accident here would be too late to make up for
    if (isNearEnd) excluded.insert(Sweep);                  // too long
    // The road doesn't lead straight to the last bend.
    if (isNearEnd && isLastBendDue) excluded.insert({Straight, Jump, Narrow, Tunnel, Crest, Dip});
    else if (IsOpenRoadDue()) excluded.insert({BendLeft, BendRight, S, Fork, Chicane});
    return excluded;
  }

  // Returns a shape that differs from the last one, except for sweeps. Races about ramps get open road between the ramps.
  Shape AnyShape(const std::set<Shape>& excluded) {
    constexpr int untilSweep = 2;  // pieces: a ramp, and the road on which cars land
    constexpr size_t firstS = 4;   // number of the first S bend among the pieces
    const bool canSweep = CanFollow(lastShape, Sweep) && !excluded.contains(Sweep), isRampRace = kind.ramps != Ramps::Some;
    if (kind.ramps == Ramps::BetweenSweeps && canSweep && piecesSinceSweep >= untilSweep) return Sweep;
    if (isRampRace && !IsRamp(lastShape) && !excluded.contains(Jump)) return Jump;
    if (kind.sBendSpacing > 0 && pieces.size() >= firstS && (pieces.size() - firstS) % size_t(kind.sBendSpacing) == 0) return S;
    const bool isFirstSweepDue = !HasSwept() && !kind.isGentle && piecesSinceSweep > 0 && progress.CurrentSection(4) > 0;
    if (canSweep && (IsTimeToSweep() || isFirstSweepDue)) return Sweep;
    while (true) {
      const Shape shape = Shape(dice.Pick(int(Leap)));  // all shapes before Leap
      const bool isExtraRamp = shape == Jump && (isRampRace || IsRamp(lastShape));
      if (shape == lastShape || isExtraRamp || excluded.contains(shape)) continue;
      return CanFollow(lastShape, shape) ? shape : Straight;
    }
  }

  bool HasSwept() const { return lastSweep >= 0; }
  bool IsOpenRoadDue() const { return HasSwept() && piecesSinceSweep < kind.openPieces; }

  // Sometimes returns true right after a sweep, so that drifts continue from one sweep into the next.
  bool IsTimeToSweep() {
    constexpr float chance = .25f;  // for each piece since the last sweep
    return (piecesSinceSweep <= 0 || !IsOpenRoadDue()) && dice.Chance(chance * float(piecesSinceSweep == 0 ? 1 : piecesSinceSweep));
  }
};

std::vector<std::string> LayOutRoad(const LevelName& level, uint32_t seed) { return RoadMaker(level, seed).LayOut(); }

}  // namespace content
