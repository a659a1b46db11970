#pragma once
#include <string>
#include <vector>
#include "engine/interface/TextLabel.h"

// What a player sees on the current screen. Positions are in pixels; y points up.

// An element that a player can press or drag, or a gesture that a race accepts anywhere.
struct Pressable {
  std::string name;         // the object's path and its visible text, such as: UI/Canvas/Home/RaceButton "Race"
  engine::Vector2 point;    // where to touch it
  float appeal;             // how much a new player wants to press it at first sight; 1 is plain
  engine::Vector2 drag{0};  // how far to move the finger; 0 for a press
};

std::string NameWithoutText(const std::string& name);  // returns the name of an element without its text

enum class Lists { Ignore, Scroll };  // Scroll: lists with hidden rows can be dragged
std::vector<Pressable> FindPressables(Lists lists);

// Returns the texts of those labels that are on the screen: " | Race | Settings".
std::string VisibleTexts(const std::vector<engine::Ref<engine::TextLabel>>& labels);
