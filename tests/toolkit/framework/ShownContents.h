#pragma once
#include <string>
#include <vector>
#include "engine/interface/Graphics.h"
#include "tests/VisibleGraphics.h"

// What an object and its descendants show.

// Describes all texts and pictures that a player can see, from bottom to top: "YOU yellow | coin/gold | 500".
inline std::string Shown(engine::Ref<engine::SceneObject> object) {
  std::string description;
  ForEachVisible(engine::RectOf(*object), [&](engine::Graphic& graphic, const engine::Box&) {
    const auto* label = dynamic_cast<engine::TextLabel*>(&graphic);
    const std::string content = label ? label->Text() : PictureName(graphic);
    if (content.empty() || content.starts_with("shape/")) return;
    description += (description.empty() ? "" : " | ") + content + ColorSuffix(graphic.GetColor() * graphic.Multiplier());
  });
  return description;
}

// Returns the texts of all active labels, even if they are covered, transparent or beyond the edge of the screen.
inline std::vector<std::string> Texts(engine::Ref<engine::SceneObject> object) {
  std::vector<std::string> texts;
  for (auto& label : object->All<engine::TextLabel>(engine::Scope::Descendants)) texts.push_back(label->Text());
  return texts;
}

// Returns the text of the descendant with this name.
inline std::string TextOf(engine::Ref<engine::SceneObject> object, const std::string& label) {
  return object->FindDescendant(label)->Get<engine::TextLabel>()->Text();
}

// Returns the picture of the player whom a row of a list shows; null if it has none.
inline engine::Ref<engine::Texture> AvatarIn(engine::Ref<engine::SceneObject> row) {
  for (auto& image : row->All<engine::RawImage>(engine::Scope::Descendants))
    if (image->object->name.ends_with("Avatar") || image->object->name == "AvatarImage") return image->GetTexture();
  return nullptr;
}
