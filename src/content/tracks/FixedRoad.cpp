#include "content/tracks/FixedRoad.h"
#include <map>
#include <optional>
#include <set>
#include "content/tracks/PieceNames.h"
#include "content/tracks/RoadKind.h"

namespace content {

// Some levels have another seed, since their own gives a road that is too hard to win on, or docks without a large ramp.
static uint32_t AdjustedSeed(const LevelName& level, uint32_t seed) {
  struct Adjustment {
    const char* words;       // for levels whose title contains one of these; see LevelName::Has
    uint32_t shift;          // added to the seed; found by trying
    bool onlyTimed = false;  // only for races against the clock
  };
  static constexpr Adjustment adjustments[] = {
      {"containerRun", 3},
      {"superSpeed", 4, /*onlyTimed=*/true},
      {"tunnelThunder AirTimeFrenzy bunkerDrop mountainToMountain", 2},
      {"fallingContainersTrap", 1},
  };
  for (const auto& [words, shift, onlyTimed] : adjustments)
    if (level.Has(words) && (level.seconds > 0 || !onlyTimed)) return seed + shift;
  return seed;
}

// ---- lengths

// Returns the time in s that a practised driver takes for a piece in an average car.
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

// Measures how much of a road is laid out: in seconds of driving if the road has a time limit, otherwise in pieces.
class Progress {
 public:
  Progress(int pieces, int seconds) : isTimed(seconds > 0), total(float(isTimed ? seconds : pieces)) {}
  void Add(float seconds, int pieces = 1) {
    drivingTime += seconds;
    done += Measure(seconds, pieces);
  }
  float DrivingTime() const { return drivingTime; }  // s
  // Divides the road into equal sections, and returns the index of the current one.
  int CurrentSection(int sections) const { return std::min(int(done * float(sections) / total), sections - 1); }
  bool IsBeyondHalf() const { return done * 2 > total; }
  // Returns true if there is no room for another straight piece besides those that are reserved for the end.
  bool IsDone(int reserved = 0) const { return done + Measure(TimeFor(Shape::Straight), 1) * float(reserved + 1) > total; }

 private:
  float Measure(float seconds, int pieces) const { return isTimed ? seconds : float(pieces); }
  const bool isTimed;
  const float total;      // s or pieces
  float done = 0;         // progress so far, in the same unit as the total
  float drivingTime = 0;  // s
};

// ---- the road

// Lays out a road piece by piece, each to suit the previous piece and the kind of level: first the start and open road with bends,
// ramps and sweeps, then the ending, which is a last sweep and a sprint on straight pieces. Some kinds of road have no last sweep,
// or no sprint.
class RoadMaker {
  using enum Shape;

 public:
  RoadMaker(const LevelName& level, uint32_t seed)
      : level(level),
        kind(KindOf(level)),
        dice(int32_t(AdjustedSeed(level, seed))),
        progress(std::max(kind.pieces, int(level.areas.size()) * minPiecesInArea), level.seconds) {}
  std::vector<std::string> LayOut();  // returns the names of the pieces; call it only once

 private:
  Area CurrentArea() const { return level.areas[size_t(areaIndex)]; }
  void CrossTo(int next);  // continues the road in another of the level's areas
  void AddPiece();
  void NotePiece(Shape shape);

  // The shape of the next piece
  Shape ChooseShape();
  Shape DrawShape(const std::set<Shape>& excluded);
  std::set<Shape> ExcludedShapes() const;
  bool IsEndingDue(int reserved = 0) const;
  bool IsDull(Shape shape) const;
  Shape ReplacementFor(Shape dull) const;
  bool IsRampRace() const { return kind.ramps != RoadKind::Ramps::Some; }
  bool CanLeap() const;
  bool IsSBendDue() const;
  bool IsSweepDueBetweenRamps() const;
  bool IsFirstSweepDue() const;
  bool IsOpenRoadDue() const;
  bool DrawSweep();

  // The letter of that shape's variant in the piece's name: 0 for "A", which is variant 1.
  int DrawLetter(Shape shape);
  int DrawUsualLetter(Shape shape);
  int DrawSweepLetter();

  static constexpr int minPiecesInArea = 3;
  const LevelName& level;
  const RoadKind& kind;
  Dice dice;
  Progress progress;
  std::vector<std::string> pieces;  // names of those so far
  int areaIndex = 0;                // index of the current area among the level's areas
  Shape lastShape = Straight;
  int rampCount = 0;

  bool isFirstPiece = true;          // whether the next piece is the first one after the start
  static constexpr int maxDull = 2;  // dull pieces in a row
  int dullInARow = 0;

  std::optional<int> lastSweep;  // variant of the last sweep, ignoring its side; none before the first sweep
  int piecesSinceSweep = 0;      // before the first sweep: since the first piece after the start

  bool isLeapDue = kind.hasLargeRamp;  // the large ramp comes as soon as cars have boost for it and the camera can film it
  // A sweep leads to the final sprint, so that the best drifter comes out ahead.
  bool isLastSweepDue = kind.ramps != RoadKind::Ramps::Only && !kind.excludedShapes.contains(Sweep);
};

std::vector<std::string> RoadMaker::LayOut() {
  constexpr float startTime = 4.3f;  // s
  pieces = {StartPieceOf(level.areas.front(), level.HasReveal() ? StartGrid::Rows : StartGrid::Staggered)};
  progress.Add(startTime);
  while (!progress.IsDone()) {
    const int nextArea = progress.CurrentSection(int(level.areas.size()));
    if (nextArea != areaIndex) CrossTo(nextArea);
    else AddPiece();
  }
  return std::move(pieces);
}

void RoadMaker::CrossTo(int next) {
  constexpr float transitionTime = 2.8f;  // s
  pieces.push_back(TransitionName(CurrentArea(), level.areas[size_t(next)]));
  areaIndex = next;
  lastShape = Straight;
  progress.Add(transitionTime);
}

void RoadMaker::AddPiece() {
  Shape shape = ChooseShape();
  const bool wasDullLongEnough = isFirstPiece || dullInARow == maxDull;  // the start counts as dull
  if (IsDull(shape) && wasDullLongEnough) shape = ReplacementFor(shape);
  if (shape == Jump && CanLeap()) shape = Leap;  // the large ramp replaces a small one
  NotePiece(shape);
  pieces.push_back(PieceName(CurrentArea(), shape, DrawLetter(shape) + 1));
  progress.Add(TimeFor(shape), LengthInPieces(shape));
}

void RoadMaker::NotePiece(Shape shape) {
  if (shape == Sweep && IsEndingDue()) isLastSweepDue = false;
  if (shape == Leap) isLeapDue = false;
  dullInARow = IsDull(shape) ? dullInARow + 1 : 0;
  if (shape == Sweep || isFirstPiece) piecesSinceSweep = 0;
  else piecesSinceSweep += LengthInPieces(shape);
  lastShape = shape;
  isFirstPiece = false;
}

// ---- the shape of the next piece

// Selects the next piece's shape: applies the rules in order of precedence, and draws a shape if none of them decides. The road
// ends like this, with lengths in pieces: … | last sweep (sweepLength) | sprint (kind.sprintPieces) | finish
Shape RoadMaker::ChooseShape() {
  constexpr float leapChance = .3f;  // probability that a piece gets a large ramp, once one is possible
  if (isLastSweepDue && IsEndingDue()) return CanFollow(lastShape, Sweep) ? Sweep : Straight;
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
  const bool isNearEnd = IsEndingDue(sweepLength - 1);
  if (int(pieces.size()) <= kind.flatPieces) excluded.insert({Jump, Crest, Dip, S, Sweep, Fork, Chicane, Narrow, Tunnel});
  if (progress.IsBeyondHalf()) excluded.insert(Chicane);  // players couldn't make up for an accident so late in the race
  if (isNearEnd) excluded.insert(Sweep);                  // too long
  // Shortly before the last sweep, all shapes without a bend are excluded.
  if (isNearEnd && isLastSweepDue) excluded.insert({Straight, Jump, Narrow, Tunnel, Crest, Dip});
  else if (IsOpenRoadDue()) excluded.insert({BendLeft, BendRight, S, Fork, Chicane});
  return excluded;
}

// Returns true if there is only room left for the ending: for the sprint, and for the last sweep if it is still due. reserved:
// number of pieces for which there should be room before that
bool RoadMaker::IsEndingDue(int reserved) const {
  return progress.IsDone(kind.sprintPieces + (isLastSweepDue ? sweepLength : 0) + reserved);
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
  if (progress.IsDone(kind.sprintPieces) || kind.excludedShapes.contains(S)) return dull;
  return kind.isGentle ? BendRight : S;
}

// ---- ramps and S bends

bool RoadMaker::CanLeap() const {
  constexpr float minTime = 17;  // s
  return isLeapDue && progress.DrivingTime() > minTime && CanBeIn(CurrentArea(), Leap) && CanFollow(lastShape, Leap) &&
      !IsEndingDue(leapLength);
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

// ---- variants

// Draws a variant that differs from the last piece.
int RoadMaker::DrawLetter(Shape shape) {
  const int letter = shape == Sweep ? DrawSweepLetter() : DrawUsualLetter(shape);
  if (PieceName(CurrentArea(), shape, letter + 1) != pieces.back()) return letter;
  const int step = shape == Sweep ? usualVariants : 1;  // the same sweep to the other side, or the next variant
  return (letter + step) % VariantsOf(shape);
}

int RoadMaker::DrawUsualLetter(Shape shape) {
  const int choice = dice.Pick(usualVariants);
  if (shape != Jump) return choice;
  ++rampCount;
  if (rampCount <= kind.wideRamps) return choice;
  const NarrowRamp nextSide = rampCount % 2 == 0 ? NarrowRamp::Left : NarrowRamp::Right;
  return usualVariants + int(kind.isNarrowRampInMiddle ? NarrowRamp::Middle : nextSide);
}

int RoadMaker::DrawSweepLetter() {
  const int sideOffset = dice.Chance(.5f) ? usualVariants : 0;  // sweeps of the second half of the variants begin to the other side
  if (kind.isGentle) {
    lastSweep = 0;
  } else {
    const int choice = dice.Pick(usualVariants);
    lastSweep = choice == lastSweep ? (choice + 1) % usualVariants : choice;
  }
  return *lastSweep + sideOffset;
}

std::vector<std::string> LayOutRoad(const LevelName& level, uint32_t seed) { return RoadMaker(level, seed).LayOut(); }

}  // namespace content
