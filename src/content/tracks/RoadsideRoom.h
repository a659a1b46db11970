#pragma once
#include <optional>
#include <vector>
#include "content/tracks/Piece.h"

namespace content {

// Places beside the roads of an area, for crowds, flags and parked cars. Distances are in m from the road's middle, heights in m
// above the road.
struct RoadsideRoom {
  float poleDistance = 0;            // where flags, masts and huts stand; 0: there is no room
  float groundHeight = 0;            // height of the ground there
  std::optional<float> carDistance;  // where a car can stand on the verge

  struct Row {
    float distance, height;
  };
  std::vector<Row> left, right;  // rows of spectators

  bool HasRoom() const { return poleDistance > 0; }  // false below ground
  bool HasCrowd() const { return !right.empty(); }   // areas with spectators always have some on the right
};

const RoadsideRoom& RoadsideRoomOf(Area area);

}  // namespace content
