#pragma once
#include <imgui/imgui.h>
#include <climits>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"

namespace engine {
class Texture;
}

// Begins a developers' window that adapts to the size of its contents. corner: its initial position, from 0 to 1 from the top left
void BeginToolWindow(const char* title, ImVec2 corner = ImVec2(0, 0));

// Draws a picture behind all windows.
void DrawPicture(engine::Texture& picture, ImVec2 topLeft, ImVec2 bottomRight);

// Input fields for developers' windows. They return true if the value was changed.

bool TextField(const char* label, std::string& text, const char* hint = "");
bool IntField(const char* label, int& value, int minimum = INT_MIN);
bool FloatField(const char* label, float& value, float minimum = 0);
bool NameField(const char* label, std::string& value, const std::vector<std::string>& names);  // value is one of the names

template <class Sheet> std::vector<std::string> IdsOf(Sheet&& sheet) {  // ids of all rows
  std::vector<std::string> ids;
  for (const auto row : sheet) ids.push_back(row->id);
  return ids;
}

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
