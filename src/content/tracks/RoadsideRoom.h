#pragma once
#include <optional>
#include <vector>
#include "content/tracks/Piece.h"

namespace content {

// The room beside the roads of an area, for crowds, flags and parked cars. Distances are in m from the road's middle, heights in m
// above the road.
struct RoadsideRoom {
  struct Row {
    float distance, height;
  };
  float edge = 0, edgeHeight = 0;  // distance and height of the line on which poles stand; 0: no room
  std::optional<float> verge;      // where a car can stand beside the road
  std::vector<Row> left, right;    // rows for spectators

  bool HasRoom() const { return edge > 0; }         // false below ground
  bool HasCrowd() const { return !right.empty(); }  // areas with spectators always have some on the right
};

const RoadsideRoom& RoadsideRoomOf(Area area);

}  // namespace content
