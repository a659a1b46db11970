#include "content/tracks/FixedRoad.h"
#include <map>
#include <optional>
#include <set>
#include "content/tracks/PieceTemplates.h"
#include "content/tracks/RoadKind.h"

namespace content {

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

// Two shapes are longer than the others, and count as several pieces.
static constexpr int sweepLength = 3, leapLength = 2;
static int LengthInPieces(Shape shape) {
  if (shape == Shape::Sweep) return sweepLength;
  return shape == Shape::Leap ? leapLength : 1;
}

// How much of a road is laid out. A road with a time limit is measured in seconds of driving, any other in pieces.
class Progress {
 public:
  Progress(int pieces, int seconds) : isTimed(seconds > 0), total(float(isTimed ? seconds : pieces)) {}
  void Add(float seconds, int pieces = 1) {
    drivingTime += seconds;
    done += Measure(seconds, pieces);
  }
  float DrivingTime() const { return drivingTime; }  // s
  int CurrentSection(int sections) const { return std::min(int(done * float(sections) / total), sections - 1); }
  bool IsBeyondHalf() const { return done * 2 > total; }
  // Returns true if there is no room for another straight piece besides those that are reserved for the end.
  bool IsDone(int reserved = 0) const { return done + Measure(TimeFor(Shape::Straight), 1) * float(reserved + 1) > total; }

 private:
  float Measure(float seconds, int pieces) const { return isTimed ? seconds : float(pieces); }
  const bool isTimed;
  const float total;      // s or pieces
  float done = 0;         // in the same unit
  float drivingTime = 0;  // s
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
  std::vector<std::string> pieces;  // names of those so far
  int areaIndex = 0;                // among the level's areas
  Shape lastShape = Straight;
  int rampCount = 0;
  static constexpr int maxDull = 2;  // pieces in a row; the start counts as so many
  int dullInARow = maxDull;
  std::optional<int> lastSweep;         // variant of the last sweep, which only gentle roads repeat at once
  std::optional<int> piecesSinceSweep;  // before the first sweep: since the first piece after the start
  bool isLeapDue = kind.hasGreatRamp;   // comes as soon as cars have boost for it and the camera can film it
  // A sweep leads to the final sprint, so that the best drifter comes out ahead.
  bool isLastBendDue = kind.ramps != RoadKind::Ramps::Only && !kind.excludedShapes.contains(Sweep);

  Area CurrentArea() const { return level.areas[size_t(areaIndex)]; }

  void CrossTo(int next) {
    constexpr float transitionTime = 2.8f;  // s
    pieces.push_back(TransitionName(CurrentArea(), level.areas[size_t(next)]));
    areaIndex = next;
    lastShape = Straight;
    progress.Add(transitionTime);
  }

  void AddPiece() {
    Shape shape = ChooseShape();
    if (IsDull(shape) && dullInARow == maxDull) shape = ReplacementFor(shape);
    if (shape == Jump && CanLeap()) shape = Leap;

    if (shape == Sweep && IsAtItsEnd()) isLastBendDue = false;
    if (shape == Leap) isLeapDue = false;
    dullInARow = IsDull(shape) ? dullInARow + 1 : 0;
    const int length = LengthInPieces(shape);
    piecesSinceSweep = shape == Sweep || !piecesSinceSweep ? 0 : *piecesSinceSweep + length;
    lastShape = shape;

    pieces.push_back(PieceName(CurrentArea(), shape, DrawVariant(shape)));
    progress.Add(TimeFor(shape), length);
  }

  // ---- the shape of the next piece

  // Applies the rules in order of precedence; if none of them decides, draws a shape.
  Shape ChooseShape() {
    constexpr float leapChance = .3f;  // for each piece, once a great ramp is possible
    if (isLastBendDue && IsAtItsEnd()) return CanFollow(lastShape, Sweep) ? Sweep : Straight;
    if (progress.IsDone(kind.sprintPieces)) return Straight;
    if (CanLeap() && dice.Chance(leapChance)) return Leap;

    const std::set<Shape> excluded = ExcludedShapes();
    const bool canSweep = CanFollow(lastShape, Sweep) && !excluded.contains(Sweep);
    if (canSweep && IsSweepDueBetweenRamps()) return Sweep;
    if (IsRampRace() && !IsRamp(lastShape) && !excluded.contains(Jump)) return Jump;
    if (IsSBendDue()) return S;
    if (canSweep && (DrawSweep() || IsFirstSweepDue())) return Sweep;
    return DrawShape(excluded);
  }

  // Draws a shape that differs from the last one. Races about ramps get no further ones here, but open road between the ramps.
  Shape DrawShape(const std::set<Shape>& excluded) {
    while (true) {
      const Shape shape = Shape(dice.Pick(int(Leap)));  // all shapes before Leap
      const bool isExtraRamp = shape == Jump && (IsRampRace() || IsRamp(lastShape));
      if (shape == lastShape || isExtraRamp || excluded.contains(shape)) continue;
      return CanFollow(lastShape, shape) ? shape : Straight;
    }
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

  // Returns true if only the final straight pieces are left, and the last bend before them if it is still due. reserved: further
  // pieces to keep free
  bool IsAtItsEnd(int reserved = 0) const {
    return progress.IsDone(kind.sprintPieces + (isLastBendDue ? sweepLength : 0) + reserved);
  }

  // ---- dull pieces: several in a row would be ten seconds of driving without anything to do

  bool IsDull(Shape shape) const {
    switch (shape) {
      case Straight:
      case Crest:
      case Dip:
      case Narrow:
      case Tunnel: return true;
      case BendLeft:
      case BendRight:
      case Fork: {  // slight bends are enough for new players, and for slow cars
        const bool isRightAfterStart = pieces.size() == 1;
        return !kind.isGentle && !isRightAfterStart;
      }
      default: return false;
    }
  }

  // Returns a shape that takes some steering, if one is possible here. New players get a bend, since they can't drive an S yet.
  Shape ReplacementFor(Shape dull) const {
    if (progress.IsDone(kind.sprintPieces) || kind.excludedShapes.contains(S)) return dull;
    return kind.isGentle ? BendRight : S;
  }

  // ---- ramps and S bends

  bool IsRampRace() const { return kind.ramps != RoadKind::Ramps::Some; }

  bool CanLeap() const {
    constexpr float minTime = 17;  // s
    return isLeapDue && progress.DrivingTime() > minTime && CanBeIn(CurrentArea(), Leap) && CanFollow(lastShape, Leap) &&
        !IsAtItsEnd(leapLength);
  }

  bool IsSBendDue() const {
    constexpr size_t first = 4;  // number of the first S bend among the pieces
    return kind.sBendSpacing > 0 && pieces.size() >= first && (pieces.size() - first) % size_t(kind.sBendSpacing) == 0;
  }

  // ---- sweeps

  // Returns true if a ramp has followed the last sweep, and the road on which cars land.
  bool IsSweepDueBetweenRamps() const { return kind.ramps == RoadKind::Ramps::BetweenSweeps && piecesSinceSweep >= 2; }

  // Returns true once a quarter of the road has passed without a sweep.
  bool IsFirstSweepDue() const { return !lastSweep && !kind.isGentle && piecesSinceSweep > 0 && progress.CurrentSection(4) > 0; }

  bool IsOpenRoadDue() const { return lastSweep && piecesSinceSweep < kind.openPieces; }

  // Draws whether a sweep comes next, which gets more likely with each piece since the last one. It may also follow at once, so that
  // drifts continue from one sweep into the next.
  bool DrawSweep() {
    constexpr float chancePerPiece = .25f;
    const bool isRightAfterSweep = piecesSinceSweep == 0;
    if (IsOpenRoadDue() && !isRightAfterSweep) return false;
    const int wait = piecesSinceSweep ? std::max(*piecesSinceSweep, 1) : 0;  // 0: cars are still too slow to drift
    return dice.Chance(chancePerPiece * float(wait));
  }

  // ---- variants; for their numbers see VariantsOf

  // Draws a variant that differs from the last piece.
  int DrawVariant(Shape shape) {
    const int variant = shape == Sweep ? DrawSweepVariant() : DrawUsualVariant(shape);
    if (PieceName(CurrentArea(), shape, variant) != pieces.back()) return variant;
    const int next = shape == Sweep ? variants : 1;  // the same sweep to the other side, or the next variant
    return (variant + next) % VariantsOf(shape);
  }

  int DrawUsualVariant(Shape shape) {
    const int choice = dice.Pick(variants);
    if (shape != Jump) return choice;
    ++rampCount;
    if (rampCount <= kind.wideRamps) return choice;
    const NarrowRamp inTurn = rampCount % 2 == 0 ? NarrowRamp::Left : NarrowRamp::Right;
    return variants + int(kind.wideRamps == 0 ? NarrowRamp::Middle : inTurn);
  }

  int DrawSweepVariant() {
    const int toOtherSide = dice.Chance(.5f) ? variants : 0;
    if (kind.isGentle) {
      lastSweep = 0;
    } else {
      const int choice = dice.Pick(variants);
      lastSweep = choice == lastSweep ? (choice + 1) % variants : choice;
    }
    return *lastSweep + toOtherSide;
  }
};

std::vector<std::string> LayOutRoad(const LevelName& level, uint32_t seed) { return RoadMaker(level, seed).LayOut(); }

}  // namespace content
