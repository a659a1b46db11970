#include "content/tracks/RoadsideRoom.h"

namespace content {

const RoadsideRoom& RoadsideRoomOf(Area area) {
  // Rows of spectators: {distance, height of the plank on which they stand}
  using Rows = std::vector<RoadsideRoom::Row>;
  static const Rows leftBank{{16.7f, 1.2f}, {18.6f, 2.5f}, {20.5f, 3.9f}}, rightBank{{21.7f, 1.2f}, {23.6f, 2.5f}, {25.5f, 3.9f}};
  static const Rows quay{{14.2f, .4f}, {15.4f, 1.1f}};
  static const Rows pavement{{13.8f, .6f}};
  static const Rows behindWall{{13.6f, .4f}, {14.8f, 1.1f}};
  static const Rows gravel{{14.4f, .8f}, {15.6f, 1.5f}};

  static const RoadsideRoom river{.edge = 9.8f, .verge = 10.6f, .left = leftBank, .right = rightBank};
  static const RoadsideRoom docks{.edge = 9.8f, .verge = 10.7f, .left = quay, .right = quay};
  static const RoadsideRoom downtown{.edge = 9.2f, .edgeHeight = .18f, .verge = 11, .left = pavement, .right = pavement};
  static const RoadsideRoom freeway{.edge = 10.5f, .right = {{11.6f, .3f}, {12.8f, 1}}};
  static const RoadsideRoom industry{.edge = 12.7f, .verge = 10.2f, .left = behindWall, .right = behindWall};
  static const RoadsideRoom quarry{.edge = 11.4f, .edgeHeight = .4f, .left = gravel, .right = gravel};
  static const RoadsideRoom raisedFreeway{.edge = 9.75f, .edgeHeight = .75f};
  static const RoadsideRoom mountain{.edge = 10.2f, .edgeHeight = .1f};
  static const RoadsideRoom ice{.edge = 11, .edgeHeight = .5f};
  static const RoadsideRoom none;
  switch (area) {
    case Area::River: return river;
    case Area::Docks: return docks;
    case Area::Downtown: return downtown;
    case Area::Freeway: return freeway;
    case Area::Industry: return industry;
    case Area::Quarry: return quarry;
    case Area::RaisedFreeway: return raisedFreeway;
    case Area::Mountain: return mountain;
    case Area::Ice: return ice;
    default: return none;
  }
}

}  // namespace content
