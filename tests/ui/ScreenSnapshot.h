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
    std::string appearance;  // sprite, and the channels of its colour in percent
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
    parts[graphic.object->Path() + " " + content].push_back({.center = visibleBox.Center(), .appearance = AppearanceOf(graphic)});
  }

  // Adds the parts that have changed since the earlier snapshot to `moving`.
  void MarkMovingParts(const ScreenSnapshot& earlier) {
    for (auto& [key, instances] : earlier.parts)
      if (!parts.contains(key) || parts[key] != instances) moving.insert(key);
    for (auto& [key, instances] : parts)
      if (!earlier.parts.contains(key)) moving.insert(key);
  }

  // Lists the parts that only one of the two snapshots has; "" if they are equal.
  std::string DifferencesFrom(const ScreenSnapshot& other) const { return MissingIn(other) + other.MissingIn(*this); }

 private:
  static std::string AppearanceOf(engine::Graphic& graphic) {
    const engine::Color color = graphic.GetColor();
    std::string appearance = PictureName(graphic);
    for (const float channel : {color.r, color.g, color.b, color.a})
      appearance += " " + std::to_string(int(std::lround(channel * 100)));
    return appearance;
  }

  // Lists the parts that the other snapshot lacks.
  std::string MissingIn(const ScreenSnapshot& other) const {
    std::string missing;
    for (auto& [key, instances] : parts) {
      if (moving.contains(key) || other.moving.contains(key)) continue;
      for (const Part& part : instances)
        if (!other.Contains(key, part)) missing += key + " at " + PositionOf(part) + " " + part.appearance + "\n";
    }
    return missing;
  }

  bool Contains(const std::string& key, const Part& part) const {
    constexpr float tolerance = 9;  // pixels
    const auto found = parts.find(key);
    return found != parts.end() && std::ranges::any_of(found->second, [&](const Part& candidate) {
      return candidate.appearance == part.appearance && engine::Distance(candidate.center, part.center) < tolerance;
    });
  }

  static std::string PositionOf(const Part& part) {
    return std::to_string(int(part.center.x)) + ", " + std::to_string(int(part.center.y));
  }
};

// Takes a snapshot of the whole window, or of one object with its children. To find moving parts, takes two with a pause in
// between, and returns the second one.
inline ScreenSnapshot TakeSnapshot(engine::Ref<engine::SceneObject> root = nullptr) {
  ScreenSnapshot first, second;
  for (ScreenSnapshot* snapshot : {&first, &second}) {
    world::Play(.3);  // long enough for moving parts to move
    const auto add = [&](engine::Graphic& graphic, const engine::Box& visibleBox) { snapshot->Add(graphic, visibleBox); };
    if (root) ForEachVisible(engine::RectOf(*root), add);
    else ForEachVisible(add);
  }
  second.MarkMovingParts(first);
  return second;
}
