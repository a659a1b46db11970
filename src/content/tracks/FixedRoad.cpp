#include "content/tracks/FixedRoad.h"
#include <optional>
#include <set>
#include "content/tracks/PieceNames.h"
#include "content/tracks/RoadKind.h"
#include "content/tracks/RoadProgress.h"
#include "core/TextHash.h"

namespace content {

// Returns the seed of a level's road: a hash of its name. Some levels have another seed, since their own gives a road that is too
// hard to win on, or docks without a large ramp.
static uint32_t SeedOf(const LevelName& level) {
  struct Adjustment {
    const char* words;            // for levels whose title contains one of these; see LevelName::Has
    uint32_t shift;               // added to the seed; found by trying
    bool isOnlyForTimed = false;  // only for races against the clock
  };
  static constexpr Adjustment adjustments[] = {
      {.words = "containerRun", .shift = 3},
      {.words = "superSpeed", .shift = 4, .isOnlyForTimed = true},
      {.words = "tunnelThunder AirTimeFrenzy bunkerDrop mountainToMountain", .shift = 2},
      {.words = "fallingContainersTrap", .shift = 1},
  };
  const uint32_t seed = TextHash(level.id);
  for (const Adjustment& adjustment : adjustments) {
    const bool suitsTime = level.seconds > 0 || !adjustment.isOnlyForTimed;
    if (suitsTime && level.Has(adjustment.words)) return seed + adjustment.shift;
  }
  return seed;
}

// Lays out a road piece by piece, each to suit the previous piece and the kind of level: first the start and open road with bends,
// ramps and sweeps, then the ending, which is a last sweep and a sprint on straight pieces. Some kinds of road have no last sweep,
// or no sprint.
class RoadMaker {
  using enum Shape;

 public:
  explicit RoadMaker(const LevelName& level);
  std::vector<std::string> LayOut();  // returns the names of the pieces; call it only once

 private:
  Area CurrentArea() const { return level.areas[size_t(areaIndex)]; }
  void CrossTo(int nextArea);  // continues the road in another of the level's areas
  void AddPiece();
  void UpdateRules(Shape added);  // updates all fields by which the next shape is chosen

  // ---- the shape of the next piece
  Shape ChooseShape();
  Shape DrawShape(const std::set<Shape>& excluded);
  std::set<Shape> ExcludedShapes() const;
  bool HasRoomBeforeEnding(int pieceCount) const;
  bool HasRoomBeforeSprint() const { return progress.HasRoomFor(kind.sprintPieces + 1); }

  // ---- dull pieces
  bool IsDull(Shape shape) const;
  Shape ReplacementFor(Shape dull) const;

  // ---- ramps and S bends
  bool IsRampRace() const { return kind.ramps != RoadKind::Ramps::Some; }
  bool CanLeap() const;
  bool IsSBendDue() const;

  // ---- sweeps
  bool IsSweepDueBetweenRamps() const;
  bool IsFirstSweepDue() const;
  bool IsOpenRoadDue() const;
  bool DrawSweep();

  // ---- the variant of the next piece, from 1 on
  int DrawVariant(Shape shape);
  int DrawUsualVariant(Shape shape);
  int DrawSweepVariant();

  const LevelName& level;
  const RoadKind& kind;
  Dice dice;
  RoadProgress progress;
  std::vector<std::string> pieces;  // names of those so far
  int areaIndex = 0;                // index of the current area among the level's areas
  Shape lastShape = Straight;
  bool isFirstPiece = true;  // whether the next piece is the first one after the start

  static constexpr int maxDull = 2;  // dull pieces in a row
  int dullInARow = maxDull;          // begins at the maximum, so that the first piece isn't dull

  int rampCount = 0;
  bool isLeapDue = kind.hasLargeRamp;  // the large ramp comes as soon as cars have boost for it and the camera can film it

  std::optional<int> lastSweep;  // variant of the last sweep, ignoring its side; none before the first sweep
  int piecesSinceSweep = 0;      // before the first sweep: since the first piece after the start
  // A sweep leads to the final sprint, so that the best drifter comes out ahead.
  bool isLastSweepDue = kind.ramps != RoadKind::Ramps::Only && !kind.excludedShapes.contains(Sweep);
};

// Returns the length of a road without a time limit.
static int PieceCount(const LevelName& level, const RoadKind& kind) {
  constexpr int minPiecesInArea = 3;
  return std::max(kind.pieces, int(level.areas.size()) * minPiecesInArea);
}

RoadMaker::RoadMaker(const LevelName& level)
    : level(level), kind(KindOf(level)), dice(int32_t(SeedOf(level))), progress(PieceCount(level, kind), level.seconds) {}

std::vector<std::string> RoadMaker::LayOut() {
  constexpr float startTime = 4.3f;  // s
  pieces = {StartPieceOf(level.areas.front(), level.HasReveal() ? StartGrid::Rows : StartGrid::Staggered)};
  progress.AddOther(startTime);
  while (progress.HasRoomFor(1)) {
    const int nextArea = progress.CurrentSection(int(level.areas.size()));
    if (nextArea != areaIndex) CrossTo(nextArea);
    else AddPiece();
  }
  return std::move(pieces);
}

void RoadMaker::CrossTo(int nextArea) {
  constexpr float transitionTime = 2.8f;  // s
  pieces.push_back(TransitionName(CurrentArea(), level.areas[size_t(nextArea)]));
  areaIndex = nextArea;
  lastShape = Straight;
  progress.AddOther(transitionTime);
}

void RoadMaker::AddPiece() {
  Shape shape = ChooseShape();
  if (IsDull(shape) && dullInARow >= maxDull) shape = ReplacementFor(shape);
  if (shape == Jump && CanLeap()) shape = Leap;  // the large ramp replaces a small one
  UpdateRules(shape);
  pieces.push_back(PieceName(CurrentArea(), shape, DrawVariant(shape)));
  progress.Add(shape);
}

void RoadMaker::UpdateRules(Shape added) {
  if (added == Sweep && !HasRoomBeforeEnding(1)) isLastSweepDue = false;
  if (added == Leap) isLeapDue = false;
  dullInARow = IsDull(added) ? dullInARow + 1 : 0;
  if (added == Sweep || isFirstPiece) piecesSinceSweep = 0;
  else piecesSinceSweep += LengthInPieces(added);
  lastShape = added;
  isFirstPiece = false;
}

// ---- the shape of the next piece

// Applies the rules in order of precedence, and draws a shape if none of them decides.
Shape RoadMaker::ChooseShape() {
  constexpr float leapChance = .3f;  // probability that a piece gets a large ramp, once one is possible
  if (isLastSweepDue && !HasRoomBeforeEnding(1)) return CanFollow(lastShape, Sweep) ? Sweep : Straight;
  if (!HasRoomBeforeSprint()) return Straight;
  if (CanLeap() && dice.Chance(leapChance)) return Leap;

  const std::set<Shape> excluded = ExcludedShapes();
  const bool canSweep = CanFollow(lastShape, Sweep) && !excluded.contains(Sweep);
  if (canSweep && IsSweepDueBetweenRamps()) return Sweep;
  if (IsRampRace() && !IsRamp(lastShape) && !excluded.contains(Jump)) return Jump;
  if (IsSBendDue()) return S;
  if (canSweep && (DrawSweep() || IsFirstSweepDue())) return Sweep;
  return DrawShape(excluded);
}

// Draws a shape that differs from the last shape. In races about ramps, it draws no further ramps, so that the road between the
// ramps stays open. The loop ends, since every kind of road allows straight pieces or both bends, of which only one can be the last
// shape.
Shape RoadMaker::DrawShape(const std::set<Shape>& excluded) {
  while (true) {
    const Shape shape = Shape(dice.Pick(int(Leap)));  // all shapes before Leap
    const bool isExtraRamp = shape == Jump && (IsRampRace() || IsRamp(lastShape));
    if (shape == lastShape || isExtraRamp || excluded.contains(shape)) continue;
    return CanFollow(lastShape, shape) ? shape : Straight;
  }
}

// Returns the shapes that must not come next.
std::set<Shape> RoadMaker::ExcludedShapes() const {
  std::set<Shape> excluded = kind.excludedShapes;
  const bool hasRoomForSweep = HasRoomBeforeEnding(sweepLength);
  if (int(pieces.size()) <= kind.flatPieces) excluded.insert({Jump, Crest, Dip, S, Sweep, Fork, Chicane, Narrow, Tunnel});
  if (progress.IsBeyondHalf()) excluded.insert(Chicane);  // players couldn't make up for an accident so late in the race
  if (!hasRoomForSweep) excluded.insert(Sweep);

  // Shortly before the last sweep, all shapes without a bend are excluded.
  if (!hasRoomForSweep && isLastSweepDue) excluded.insert({Straight, Jump, Narrow, Tunnel, Crest, Dip});
  else if (IsOpenRoadDue()) excluded.insert({BendLeft, BendRight, S, Fork, Chicane});
  return excluded;
}

// Returns true if this many pieces fit on the road before its ending: before the last sweep, if it is still due, and the sprint.
bool RoadMaker::HasRoomBeforeEnding(int pieceCount) const {
  const int endingLength = kind.sprintPieces + (isLastSweepDue ? sweepLength : 0);
  return progress.HasRoomFor(pieceCount + endingLength);
}

// ---- dull pieces: several in a row would be ten seconds of driving without anything to do

bool RoadMaker::IsDull(Shape shape) const {
  switch (shape) {
    case Straight:
    case Crest:
    case Dip:
    case Narrow:
    case Tunnel: return true;
    case BendLeft:
    case BendRight:
    case Fork: return !kind.isGentle && !isFirstPiece;  // slight bends are enough for new players, and for slow cars
    default: return false;
  }
}

// Returns a replacement for a dull piece: a shape that takes some steering, or the dull one if no other is possible here. New
// players get a simple bend, since they can't drive an S bend yet.
Shape RoadMaker::ReplacementFor(Shape dull) const {
  if (!HasRoomBeforeSprint() || kind.excludedShapes.contains(S)) return dull;
  return kind.isGentle ? BendRight : S;
}

// ---- ramps and S bends

bool RoadMaker::CanLeap() const {
  constexpr float minTime = 17;                 // s of driving, after which cars have enough boost
  constexpr int neededLength = leapLength + 1;  // number of pieces, including one to land on
  const bool suitsRoad = CanBeIn(CurrentArea(), Leap) && CanFollow(lastShape, Leap);
  return isLeapDue && suitsRoad && progress.DrivingTime() > minTime && HasRoomBeforeEnding(neededLength);
}

bool RoadMaker::IsSBendDue() const {
  constexpr size_t first = 4;  // index of the first S bend among the pieces; the start has the index 0
  return kind.sBendSpacing > 0 && pieces.size() >= first && (pieces.size() - first) % size_t(kind.sBendSpacing) == 0;
}

// ---- sweeps

// For roads with ramps between sweeps: returns true if the last sweep was followed by a ramp, and by the piece on which cars land.
bool RoadMaker::IsSweepDueBetweenRamps() const { return kind.ramps == RoadKind::Ramps::BetweenSweeps && piecesSinceSweep >= 2; }

// Returns true once a quarter of the road has passed without a sweep.
bool RoadMaker::IsFirstSweepDue() const {
  return !lastSweep && !kind.isGentle && piecesSinceSweep > 0 && progress.CurrentSection(4) > 0;
}

bool RoadMaker::IsOpenRoadDue() const { return lastSweep && piecesSinceSweep < kind.openPieces; }

// Draws whether a sweep comes next, which gets more likely with each piece since the last one. It may also follow at once, so that
// drifts continue from one sweep into the next.
bool RoadMaker::DrawSweep() {
  constexpr float chancePerPiece = .25f;
  const bool isRightAfterSweep = piecesSinceSweep == 0;
  if (IsOpenRoadDue() && !isRightAfterSweep) return false;
  const int wait = isFirstPiece ? 0 : std::max(piecesSinceSweep, 1);  // cars are too slow to drift on the first piece
  return dice.Chance(chancePerPiece * float(wait));
}

// ---- the variant of the next piece

// Picks a random variant. If this would repeat the last piece, picks a different variant.
int RoadMaker::DrawVariant(Shape shape) {
  const int variant = shape == Sweep ? DrawSweepVariant() : DrawUsualVariant(shape);
  if (PieceName(CurrentArea(), shape, variant) != pieces.back()) return variant;
  const int step = shape == Sweep ? usualVariants : 1;  // the same sweep to the other side, or the next variant
  return 1 + (variant - 1 + step) % VariantsOf(shape);
}

int RoadMaker::DrawUsualVariant(Shape shape) {
  const int variant = 1 + dice.Pick(usualVariants);
  if (shape != Jump) return variant;
  ++rampCount;
  if (rampCount <= kind.wideRamps) return variant;
  const NarrowRamp nextSide = rampCount % 2 == 0 ? NarrowRamp::Left : NarrowRamp::Right;
  return VariantWith(kind.isNarrowRampInMiddle ? NarrowRamp::Middle : nextSide);
}

int RoadMaker::DrawSweepVariant() {
  const bool isMirrored = dice.Chance(.5f);
  if (kind.isGentle) {
    lastSweep = 1;
  } else {
    const int variant = 1 + dice.Pick(usualVariants);
    lastSweep = variant == lastSweep ? 1 + variant % usualVariants : variant;
  }
  return *lastSweep + (isMirrored ? usualVariants : 0);
}

std::vector<std::string> LayOutRoad(const LevelName& level) { return RoadMaker(level).LayOut(); }

}  // namespace content
