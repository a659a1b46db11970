#pragma once
#include <imgui/imgui.h>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"

namespace engine {
class Texture;
}

// Begins a developers' window that adapts to the size of its contents. place: where it stands at first, from {0, 0} for the upper
// left corner of the screen to {1, 1} for the lower right one
void BeginToolWindow(const char* title, ImVec2 place = ImVec2(0, 0));

// Draws a picture behind all windows.
void DrawPicture(engine::Texture& picture, ImVec2 topLeft, ImVec2 bottomRight);

// ---- input fields for developers' windows. They return true if the value was changed.

bool TextField(const char* label, std::string& text, const char* hint = "");
bool IntField(const char* label, int& value, int minimum = 0);
bool FloatField(const char* label, float& value, float minimum = 0);
bool NameField(const char* label, std::string& value, const std::vector<std::string>& names);  // value is one of the names

template <class E> bool EnumField(const char* label, E& value) {
  bool changed = false;
  if (!ImGui::BeginCombo(label, std::string(engine::EnumNames<E>::Of(value)).c_str())) return false;
  for (const engine::EnumName& name : engine::EnumNames<E>::All())
    if (ImGui::Selectable(std::string(name.name).c_str(), name.value == int(value))) {
      value = E(name.value);
      changed = true;
    }
  ImGui::EndCombo();
  return changed;
}

// Returns the ids of all rows of a data sheet, as names for a NameField.
template <class Sheet> std::vector<std::string> IdsOf(Sheet&& sheet) {
  std::vector<std::string> ids;
  for (const auto row : sheet) ids.push_back(row->id);
  return ids;
}
