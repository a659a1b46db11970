// ./play --headless --screen Home --size 1024x768 --tap "…" --crowded: what a language or a shape of the screen leaves no room for.
#include "tools/CrowdedTexts.h"
#include <set>
#include "engine/core/Core.h"
#include "engine/core/Program.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Graphics.h"

using namespace engine;

static constexpr int interval = 30;       // frames between two looks
static constexpr float readable = 23.5f;  // units: letters of 1 mm on a phone
static bool isAsked = false;
static const Option crowded("crowded", "",
    "names the texts that don't fit their place, run into others or had to shrink too far, wherever the player goes",
    [](const std::string&) { isAsked = true; });

static std::vector<std::string> FaultsOf(SceneObject& root) {
  std::vector<std::string> faults = FindCrowdedTexts(root);
  for (auto& label : root.All<TextLabel>(Reach::Below))
    if (const float size = label->Text().empty() ? readable : label->Laid().fontSize; size < readable)
      faults.push_back(label->object->Path() + ": \"" + label->Text() + "\" shrinks to " + std::to_string(std::lround(size)));
  return faults;
}

void TellCrowdedTexts(int frame) {
  if (!isAsked || frame % interval) return;
  static std::set<std::string> last, told;
  std::set<std::string> now;
  for (auto& root : SceneObject::Roots())
    if (root->IsSwitchedOn())
      for (std::string& fault : FaultsOf(*root)) now.insert(std::move(fault));
  // it stays: nothing that only comes in
  for (const std::string& fault : now)
    if (last.contains(fault) && told.insert(fault).second) LogWarning(fault);
  last = std::move(now);
}
