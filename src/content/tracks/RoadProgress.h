#pragma once
#include "content/tracks/Shape.h"

namespace content {

// Two shapes are longer than the others, and count as several pieces.
inline constexpr int sweepLength = 3;
inline constexpr int leapLength = 2;
int LengthInPieces(Shape shape);

// Measures how much of a road is laid out: in seconds of driving if the road has a time limit, otherwise in pieces.
class RoadProgress {
 public:
  RoadProgress(int pieces, int seconds);  // length of the whole road; seconds: 0 without a time limit
  void Add(Shape shape);
  void AddOther(float seconds);  // adds a start or a transition between areas

  bool HasRoomFor(int pieces) const;  // returns true if this many more straight pieces fit on the road
  // Divides the road into equal sections, and returns the index of the one that is being laid out.
  int CurrentSection(int sections) const;
  bool IsBeyondHalf() const { return done * 2 > total; }
  float DrivingTime() const { return drivingTime; }  // s since the start

 private:
  void Add(float seconds, int pieces);
  float InUnit(float seconds, int pieces) const { return isTimed ? seconds : float(pieces); }
  const bool isTimed;
  const float total;      // s or pieces
  float done = 0;         // length so far, in the unit of `total`
  float drivingTime = 0;  // s
};

}  // namespace content
