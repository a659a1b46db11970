#include "engine/interface/CrowdedTexts.h"
#include "engine/interface/Graphics.h"

namespace engine {

namespace {
struct VisibleText {
  TextLabel* label;
  Box ink;  // pixels
  bool Overlaps(const VisibleText& other) const {
    constexpr float tolerance = 1;  // pixels
    const Vector2 overlap = ink.Intersection(other.ink).Size();
    return overlap.x > tolerance && overlap.y > tolerance;
  }
};
}  // namespace

// The upright rectangle around a part of an element, which may be rotated or mirrored.
static Box BoundsOnScreen(const RectTransform& rect, const Box& part) {
  const Affine toScreen = rect.ToScreen();
  const Vector2 firstCorner = toScreen(part.min);
  Box bounds{firstCorner, firstCorner};
  for (const Vector2& corner : {Vector2(part.max.x, part.min.y), part.max, Vector2(part.min.x, part.max.y)})
    bounds = bounds.Union({toScreen(corner), toScreen(corner)});
  return bounds;
}

std::vector<std::string> FindCrowdedTexts(SceneObject& root) {
  std::vector<VisibleText> texts;
  std::vector<std::string> descriptions;
  for (auto& label : root.All<TextLabel>(Scope::Descendants)) {
    if (label->Text().empty() || label->Alpha() * InheritedAlpha(label->object) <= 0) continue;
    const RichText& layout = label->Layout();
    if (!layout.fits) descriptions.push_back(label->object->Path() + ": \"" + label->Text() + "\" is too long");
    const Box bounds = label->rect.Rect();
    const Vector2 topLeft(bounds.min.x, bounds.max.y);
    texts.push_back({label.Get(), BoundsOnScreen(label->rect, {topLeft + layout.ink.min, topLeft + layout.ink.max})});
  }
  for (size_t a = 0; a < texts.size(); ++a)
    for (size_t b = a + 1; b < texts.size(); ++b) {
      const SceneObject& first = *texts[a].label->object;
      const SceneObject& second = *texts[b].label->object;
      if (first.Parent() == second.Parent() && texts[a].Overlaps(texts[b]))
        descriptions.push_back(first.Path() + " overlaps " + second.name);
    }
  return descriptions;
}

}  // namespace engine
