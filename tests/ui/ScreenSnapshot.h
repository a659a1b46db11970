#pragma once
#include "engine/render/Texture.h"
#include "tests/VisibleGraphics.h"
#include "tests/World.h"

// A snapshot of everything visible, to check that a screen looks the same whichever way it was reached. Moving parts are ignored,
// such as nodding arrows.
struct ScreenSnapshot {
  struct Part {
    engine::Vector2 middle;  // pixels
    std::string look;        // sprite and colour
    bool operator==(const Part&) const = default;
  };
  std::map<std::string, std::vector<Part>> parts;  // by object path and text; empty for moving parts

  // Lists the parts that only one of the two snapshots has; "" if they are equal.
  std::string Unlike(const ScreenSnapshot& other) const { return Missing(other) + other.Missing(*this); }

 private:
  std::string Missing(const ScreenSnapshot& in) const {
    constexpr float tolerance = 9;  // pixels
    std::string all;
    for (auto& [what, places] : parts)
      for (const Part& part : places) {
        const auto there = in.parts.find(what);
        if (there != in.parts.end() && there->second.empty()) continue;
        const auto isIt = [&](const Part& one) {
          return one.look == part.look && engine::Distance(one.middle, part.middle) < tolerance;
        };
        if (there == in.parts.end() || std::ranges::none_of(there->second, isIt))
          all += what + " at " + std::to_string(int(part.middle.x)) + ", " + std::to_string(int(part.middle.y)) + " " + part.look +
              "\n";
      }
    return all;
  }
};

inline void AddTo(ScreenSnapshot& all, engine::Graphic& part, const engine::Box& shown) {
  using namespace engine;
  const auto* label = dynamic_cast<TextLabel*>(&part);
  std::string says = label ? label->Text() : "";
  std::erase_if(says, [](char c) { return c >= '0' && c <= '9'; });            // digits may be counting
  if (part.object->name.ends_with("Glow") || (label && says.empty())) return;  // sheens appear irregularly
  const auto* image = dynamic_cast<Image*>(&part);
  const Ref<Texture> texture = part.OwnTexture();
  const Colour colour = part.Color();
  std::string look = image ? image->Sprite() : texture ? texture->name : "";
  for (const float light : {colour.r, colour.g, colour.b, colour.a}) look += " " + std::to_string(int(std::lround(light * 100)));
  all.parts[part.object->Path() + " " + says].push_back({shown.Center(), look});
}

// Takes a snapshot of the whole window, or of one object with its children.
inline ScreenSnapshot Look(engine::Ref<engine::SceneObject> at = nullptr) {
  ScreenSnapshot first, then;
  for (ScreenSnapshot* now : {&first, &then}) {
    world::Play(.3);
    const auto add = [&](engine::Graphic& part, const engine::Box& shown) { AddTo(*now, part, shown); };
    if (at) ForEachVisible(engine::RectOf(*at), {{0, 0}, {float(engine::Screen::Width()), float(engine::Screen::Height())}}, add);
    else ForEachVisible(add);
  }
  for (auto& [what, places] : first.parts)
    if (then.parts[what] != places) then.parts[what].clear();
  for (auto& [what, places] : then.parts)
    if (!first.parts.contains(what)) places.clear();
  return then;
}
