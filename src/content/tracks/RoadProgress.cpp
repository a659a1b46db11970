#include "content/tracks/RoadProgress.h"
#include <algorithm>

namespace content {

// Returns the time in s that a practised driver takes for a piece in an average car.
static float TimeFor(Shape shape) {
  switch (shape) {
    case Shape::Straight: return 2.3f;
    case Shape::BendLeft: return 3.55f;
    case Shape::BendRight: return 3.55f;
    case Shape::S: return 5.5f;
    case Shape::Crest: return 2.3f;
    case Shape::Dip: return 2.65f;
    case Shape::Jump: return 2.6f;
    case Shape::Fork: return 3.8f;
    case Shape::Chicane: return 2.55f;
    case Shape::Narrow: return 2.05f;
    case Shape::Tunnel: return 2.7f;
    case Shape::Leap: return 6;
    case Shape::Sweep: return 10.5f;
    case Shape::Count: break;
  }
  return 0;
}

int LengthInPieces(Shape shape) {
  if (shape == Shape::Sweep) return sweepLength;
  return shape == Shape::Leap ? leapLength : 1;
}

RoadProgress::RoadProgress(int pieces, int seconds) : isTimed(seconds > 0), total(float(isTimed ? seconds : pieces)) {}

void RoadProgress::Add(float seconds, int pieces) {
  drivingTime += seconds;
  done += InUnit(seconds, pieces);
}

void RoadProgress::Add(Shape shape) { Add(TimeFor(shape), LengthInPieces(shape)); }

void RoadProgress::AddOther(float seconds) { Add(seconds, 1); }

bool RoadProgress::HasRoomFor(int pieces) const { return done + InUnit(TimeFor(Shape::Straight), 1) * float(pieces) <= total; }

int RoadProgress::CurrentSection(int sections) const { return std::min(int(done * float(sections) / total), sections - 1); }

}  // namespace content
