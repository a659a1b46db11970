#include "engine/interface/CrowdedTexts.h"
#include "engine/interface/Graphics.h"

namespace engine {

static std::vector<Ref<TextLabel>> VisibleTexts(SceneObject& root) {
  std::vector<Ref<TextLabel>> labels = root.All<TextLabel>(Scope::Descendants);
  std::erase_if(labels, [](auto& label) {
    const float opacity = label->Alpha() * InheritedAlpha(label->object);
    return label->Text().empty() || opacity <= 0;
  });
  return labels;
}

// Returns the part of the screen, in pixels, that the characters of a text cover.
static Box InkOnScreen(TextLabel& label) {
  const Box bounds = label.rect.Rect();
  const Vector2 topLeft(bounds.min.x, bounds.max.y);
  const Box& ink = label.Layout().ink;  // relative to the top left
  return label.rect.ToScreen().BoundsOf({topLeft + ink.min, topLeft + ink.max});
}

static bool Overlap(const Box& a, const Box& b) {
  constexpr float tolerance = 1;  // pixels
  const Vector2 overlap = a.Intersection(b).Size();
  return overlap.x > tolerance && overlap.y > tolerance;
}

std::vector<std::string> FindCrowdedTexts(SceneObject& root) {
  std::vector<std::string> faults;
  const std::vector<Ref<TextLabel>> labels = VisibleTexts(root);
  std::vector<Box> inks;
  for (auto& label : labels) {
    inks.push_back(InkOnScreen(*label));
    if (!label->Layout().fits) faults.push_back(label->object->Path() + ": \"" + label->Text() + "\" is too long");
  }

  for (size_t a = 0; a < labels.size(); ++a)
    for (size_t b = a + 1; b < labels.size(); ++b) {
      const SceneObject& first = *labels[a]->object;
      const SceneObject& second = *labels[b]->object;
      if (first.Parent() == second.Parent() && Overlap(inks[a], inks[b]))
        faults.push_back(first.Path() + " overlaps " + second.name);
    }
  return faults;
}

}  // namespace engine
