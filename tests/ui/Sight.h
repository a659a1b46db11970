#pragma once
#include "engine/interface/Canvas.h"
#include "engine/render/Texture.h"
#include "engine/window/Screen.h"
#include "tests/World.h"

// What is seen, to be compared: a screen looks the same whichever way one came to it. What moves isn't compared: arrows nod.
struct Sight {
  struct Part {
    engine::Vector2 middle;  // pixels
    std::string look;        // its picture and colour
    bool operator==(const Part&) const = default;
  };
  std::map<std::string, std::vector<Part>> parts;  // by where they belong and what they say; none of those that move

  // What is in this one and not so in the other, and the other way round; "" when they are alike.
  std::string Unlike(const Sight& other) const { return Missing(other) + other.Missing(*this); }

 private:
  std::string Missing(const Sight& in) const {
    constexpr float hair = 9;  // pixels
    std::string all;
    for (auto& [what, places] : parts)
      for (const Part& part : places) {
        const auto there = in.parts.find(what);
        if (there != in.parts.end() && there->second.empty()) continue;
        const auto isIt = [&](const Part& one) {
          return one.look == part.look && engine::Distance(one.middle, part.middle) < hair;
        };
        if (there == in.parts.end() || std::ranges::none_of(there->second, isIt))
          all += what + " at " + std::to_string(int(part.middle.x)) + ", " + std::to_string(int(part.middle.y)) + " " + part.look +
              "\n";
      }
    return all;
  }
};

inline void AddTo(Sight& all, engine::RectTransform& rect, const std::string& path, engine::Box clip) {
  using namespace engine;
  const auto& parts = rect.parts;
  if ((parts.canvas && !parts.canvas->IsEnabled()) || (parts.group && parts.group->IsEnabled() && parts.group->Alpha() < .1f))
    return;
  const Affine to = rect.ToScreen();
  const Box box = Box{to(rect.Rect().min), to(rect.Rect().min)}.Around({to(rect.Rect().max), to(rect.Rect().max)});
  const Vector2 shown = box.Common(clip).Size();
  const bool isInside = shown.x > 8 && shown.y > 8;
  if (parts.graphic && parts.graphic->IsEnabled() && parts.graphic->Alpha() > .1f && isInside) {
    const auto* label = dynamic_cast<TextLabel*>(parts.graphic);
    std::string says = label ? label->Text() : "";
    std::erase_if(says, [](char c) { return c >= '0' && c <= '9'; });  // they may run
    const bool isSheen = rect.object->name.ends_with("Glow");          // which passes now and then
    const auto* image = dynamic_cast<Image*>(parts.graphic);
    const Ref<Texture> texture = parts.graphic->OwnTexture();
    const Colour colour = parts.graphic->Color();
    std::string look = image ? image->Sprite() : texture ? texture->name : "";
    for (const float light : {colour.r, colour.g, colour.b, colour.a}) look += " " + std::to_string(int(std::lround(light * 100)));
    if (!isSheen && (!label || !says.empty())) all.parts[path + " " + says].push_back({box.Center(), look});
  }
  if (parts.mask && parts.mask->IsEnabled()) {
    if (!isInside) return;
    clip = box.Common(clip);
  }
  for (auto& child : rect.object->Children())
    if (auto* next = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr)
      AddTo(all, *next, path + "/" + child->name, clip);
}

// At all of the window, or at what belongs to something.
inline Sight Look(engine::Ref<engine::SceneObject> at = nullptr) {
  Sight first, then;
  for (Sight* now : {&first, &then}) {
    world::Play(.3);
    for (engine::Canvas* canvas : engine::Canvas::Layers())
      if (canvas->IsRoot() && !at) AddTo(*now, canvas->rect, "", {{0, 0}, canvas->Pixels()});
    if (at) AddTo(*now, engine::RectOf(*at), "", {{0, 0}, {float(engine::Screen::Width()), float(engine::Screen::Height())}});
  }
  for (auto& [what, places] : first.parts)
    if (then.parts[what] != places) then.parts[what].clear();
  for (auto& [what, places] : then.parts)
    if (!first.parts.contains(what)) places.clear();
  return then;
}
