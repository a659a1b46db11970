#include "toolkit/widgets/UIGradients.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(UIGradientHorizontal);
REGISTER(UIGradientVertical);

void UIGradientHorizontal::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("leftColor", from);
  d.Field("rightColor", to);
}
void UIGradientVertical::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("bottomColor", from);
  d.Field("topColor", to);
}

void UIGradient::Change(Pieces& pieces, Box, const Place& place) {
  if (pieces.corners.empty()) return;
  auto at = [this](const Corner& corner) { return corner.share[axis]; };
  const auto [lowest, most] = std::ranges::minmax(pieces.corners, {}, at);
  for (Corner& corner : pieces.corners)
    corner.colour = from.Mix(to, InverseLerp(at(lowest), at(most), at(corner))).Alpha(place.alpha).Packed();
}
