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
  if (mesh.vertices.empty()) return;
  auto positionOf = [this](const ElementVertex& vertex) { return vertex.relativePosition[axis]; };
  const auto [lowest, highest] = std::ranges::minmax(mesh.vertices, {}, positionOf);
  for (ElementVertex& vertex : mesh.vertices) {
    const float progress = InverseLerp(positionOf(lowest), positionOf(highest), positionOf(vertex));  // 0 to 1
    vertex.color = from.Mix(to, progress).Alpha(context.alpha).Packed();
  }
}
