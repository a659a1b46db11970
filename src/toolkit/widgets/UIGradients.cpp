/*
 * Recolours the vertices of a graphic's mesh by their position along one axis. The two subclasses
 * differ only in that axis and in the names under which templates set the colours.
 */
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

void UIGradient::Modify(ElementMesh& mesh, Box, const DrawContext& context) {
  // minmax below must not get an empty range.
  if (mesh.vertices.empty()) return;
  const auto positionOf = [this](const ElementVertex& vertex) { return vertex.relativePosition[axis]; };
  const auto [first, last] = std::ranges::minmax(mesh.vertices, {}, positionOf);
  const float start = positionOf(first);
  const float end = positionOf(last);
  for (ElementVertex& vertex : mesh.vertices) {
    // With a start of 20 and an end of 120, a vertex at 70 gets .5, an even mix of both colours.
    const float progress = InverseLerp(start, end, positionOf(vertex));  // 0 to 1
    vertex.color = from.Mix(to, progress).TimesAlpha(context.alpha).Packed();
  }
}
