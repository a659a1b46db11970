#pragma once
#include <vector>
#include "content/tracks/Piece.h"

// The road of a RaceScene: a sequence of track pieces, with one driving line through them. It begins at the world's origin and
// leads towards +z.
class DrawingCourse {
 public:
  // Creates the pieces, and the objects that draw them.
  DrawingCourse(content::Area area, const std::vector<content::Shape>& shapes);

  struct Point {
    engine::Vector3 position;
    engine::Vector3 forward;  // direction of the road, of length 1
  };
  Point PointAt(float z) const;  // on the driving line
  // Returns the light that the street lamps throw on a car at this position of the road.
  engine::Vector3 LampsAt(engine::Vector3 position) const;

 private:
  void Draw(const content::Piece& piece, engine::Vector3 origin);
  std::vector<content::Piece> pieces;
  std::vector<engine::Vector3> origins;  // where each piece begins
  std::vector<Point> nodes;              // of the driving line; PointAt joins them by a smooth curve
};
