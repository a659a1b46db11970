#include "content/tracks/RoadsideRoom.h"
#include <map>

namespace content {

// The places fit the cross-sections in Areas.cpp.
const RoadsideRoom& RoadsideRoomOf(Area area) {
  using Rows = std::vector<RoadsideRoom::Row>;
  static const Rows quay{{14.2f, .4f}, {15.4f, 1.1f}};
  static const Rows pavement{{13.8f, .6f}};
  static const Rows yard{{13.6f, .4f}, {14.8f, 1.1f}};
  static const Rows gravel{{14.4f, .8f}, {15.6f, 1.5f}};
  static const std::map<Area, RoadsideRoom> rooms{
      {Area::River,
          {.poleDistance = 9.8f,
              .carDistance = 10.6f,
              // On the slopes of the banks; the right one is further from the road
              .left = {{16.7f, 1.2f}, {18.6f, 2.5f}, {20.5f, 3.9f}},
              .right = {{21.7f, 1.2f}, {23.6f, 2.5f}, {25.5f, 3.9f}}}},
      {Area::Docks, {.poleDistance = 9.8f, .carDistance = 10.7f, .left = quay, .right = quay}},
      {Area::Downtown, {.poleDistance = 9.2f, .groundHeight = .18f, .carDistance = 11, .left = pavement, .right = pavement}},
      {Area::Freeway, {.poleDistance = 10.5f, .right = {{11.6f, .3f}, {12.8f, 1}}}},  // a second road is on the left
      {Area::Industry, {.poleDistance = 12.7f, .carDistance = 10.2f, .left = yard, .right = yard}},
      {Area::Quarry, {.poleDistance = 11.4f, .groundHeight = .4f, .left = gravel, .right = gravel}},
      {Area::RaisedFreeway, {.poleDistance = 9.75f, .groundHeight = .75f}},
      {Area::Mountain, {.poleDistance = 10.2f, .groundHeight = .1f}},
      {Area::Ice, {.poleDistance = 11, .groundHeight = .5f}},
  };
  static const RoadsideRoom none;
  const auto room = rooms.find(area);
  return room == rooms.end() ? none : room->second;
}

}  // namespace content
