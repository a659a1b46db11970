#pragma once
#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <vector>
#include "tests/VisibleGraphics.h"
#include "tests/World.h"

// A snapshot of everything visible, to check that a screen looks the same whichever way it was reached. Leaves out what changes by
// itself: digits, sheens (objects whose names end with "Glow"), and moving parts such as nodding arrows.
struct ScreenSnapshot {
  struct Part {
    engine::Vector2 center;  // pixels
    std::string appearance;  // sprite and colour
    bool operator==(const Part&) const = default;
  };
  std::map<std::string, std::vector<Part>> parts;  // visible parts; the key is the object's path, and its text without digits
  std::set<std::string> moving;                    // keys of parts that move

  void Add(engine::Graphic& graphic, const engine::Box& visibleBox) {
    using namespace engine;
    const auto* label = dynamic_cast<TextLabel*>(&graphic);
    std::string content = label ? label->Text() : "";
    std::erase_if(content, [](char c) { return c >= '0' && c <= '9'; });  // digits may be counting
    if (label && content.empty()) return;                                 // a label that only counts
    if (graphic.object->name.ends_with("Glow")) return;                   // sheens appear irregularly
    const Color color = graphic.GetColor();
    std::string appearance = PictureName(graphic);
    for (const float channel : {color.r, color.g, color.b, color.a})
      appearance += " " + std::to_string(int(std::lround(channel * 100)));
    parts[graphic.object->Path() + " " + content].push_back({visibleBox.Center(), appearance});
  }

  // Lists the parts that only one of the two snapshots has; "" if they are equal.
  std::string DifferencesFrom(const ScreenSnapshot& other) const { return MissingIn(other) + other.MissingIn(*this); }

 private:
  std::string MissingIn(const ScreenSnapshot& other) const {  // lists the parts that the other snapshot lacks
    constexpr float tolerance = 9;                            // pixels
    std::string differences;
    for (auto& [name, instances] : parts) {
      if (moving.contains(name) || other.moving.contains(name)) continue;
      const auto found = other.parts.find(name);
      for (const Part& part : instances) {
        const auto matches = [&](const Part& candidate) {
          return candidate.appearance == part.appearance && engine::Distance(candidate.center, part.center) < tolerance;
        };
        if (found == other.parts.end() || std::ranges::none_of(found->second, matches))
          differences += name + " at " + std::to_string(int(part.center.x)) + ", " + std::to_string(int(part.center.y)) + " " +
              part.appearance + "\n";
      }
    }
    return differences;
  }
};

// Takes a snapshot of the whole window, or of one object with its children. To find moving parts, takes two with a pause in
// between, and returns the second one.
inline ScreenSnapshot TakeSnapshot(engine::Ref<engine::SceneObject> root = nullptr) {
  ScreenSnapshot first, second;
  for (ScreenSnapshot* snapshot : {&first, &second}) {
    world::Play(.3);
    const auto add = [&](engine::Graphic& graphic, const engine::Box& visibleBox) { snapshot->Add(graphic, visibleBox); };
    if (root) ForEachVisible(engine::RectOf(*root), add);
    else ForEachVisible(add);
  }
  for (auto& [name, instances] : first.parts)
    if (!second.parts.contains(name) || second.parts[name] != instances) second.moving.insert(name);
  for (auto& [name, instances] : second.parts)
    if (!first.parts.contains(name)) second.moving.insert(name);
  return second;
}
