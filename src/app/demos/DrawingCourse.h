#pragma once
#include <vector>
#include "content/tracks/Piece.h"

// The road of a RaceScene: a sequence of track pieces, with one driving line through them. It begins at the world's origin and
// leads towards +z.
class DrawingCourse {
 public:
  // Creates the pieces, and the objects that draw them.
  DrawingCourse(content::Area area, const std::vector<content::Shape>& shapes);

  // Returns the position and direction of the driving line at a distance along z. The other fields are those of the last node
  // before.
  content::TrackNode NodeAt(float z) const;
  // Returns the light that the street lamps throw on a car at this position of the road.
  engine::Vector3 LampsAt(engine::Vector3 position) const;

 private:
  std::vector<content::Piece> pieces;
  std::vector<engine::Vector3> origins;  // where each piece begins
  std::vector<content::TrackNode> nodes;
};
