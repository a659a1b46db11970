// --crowded finds texts that don't fit in a language or screen format, on all screens that the other options open:
//   ./play --headless --screen Home --size 1024x768 --tap "…" --crowded
// engine/interface/CrowdedTexts.h finds texts that don't fit or overlap. This file adds those that had to shrink too much.
#include "tools/CrowdedTexts.h"
#include <set>
#include "engine/core/Core.h"
#include "engine/core/Option.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/CrowdedTexts.h"
#include "engine/interface/Graphics.h"

using namespace engine;

static constexpr int checkInterval = 30;     // number of frames between two checks
static constexpr float minFontSize = 23.5f;  // minimum font size in units, which makes letters 1 mm high on a phone
static bool isEnabled = false;
static const Option crowded("crowded", "", "reports texts that don't fit, overlap others or had to shrink too much",
    [](const std::string&) { isEnabled = true; });

static std::vector<std::string> FindFaults(SceneObject& root) {
  std::vector<std::string> faults = FindCrowdedTexts(root);
  for (auto& label : root.All<TextLabel>(Scope::Descendants)) {
    if (label->Text().empty()) continue;
    const float size = label->Layout().fontSize;
    if (size < minFontSize)
      faults.push_back(label->object->Path() + ": \"" + label->Text() + "\" shrinks to " + std::to_string(std::lround(size)));
  }
  return faults;
}

void LogCrowdedTexts(int frame) {
  if (!isEnabled || frame % checkInterval) return;
  static std::set<std::string> previous, reported;
  std::set<std::string> current;
  for (auto& root : SceneObject::Roots())
    if (root->IsSwitchedOn())
      for (std::string& fault : FindFaults(*root)) current.insert(std::move(fault));
  // Only faults that persist until the next check are reported, since elements may still be moving in.
  for (const std::string& fault : current)
    if (previous.contains(fault) && reported.insert(fault).second) LogWarning(fault);
  previous = std::move(current);
}
