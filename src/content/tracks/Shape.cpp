#include "content/tracks/Shape.h"
#include <iterator>
#include "content/tracks/AreaInfo.h"

namespace content {

const char* NameOf(Shape shape) {
  static const char* const names[] = {
      "straight", "bendLeft", "bendRight", "S", "crest", "dip", "jump", "fork", "chicane", "narrow", "tunnel", "leap", "sweep"};
  static_assert(std::size(names) == size_t(Shape::Count));
  return names[int(shape)];
}

bool CanBeIn(Area area, Shape shape) { return shape != Shape::Leap || HasSky(area); }

bool CanFollow(Shape before, Shape next) {
  using enum Shape;
  const bool isBend = next == BendLeft || next == BendRight || next == Sweep;
  if (isBend) return !IsRamp(before);
  const bool isObstacle = next == Chicane || next == Tunnel;
  const bool mayFly = IsRamp(before) || before == Crest;
  return !(isObstacle && mayFly);
}

}  // namespace content
