/*
 * Helpers for developers' windows, built on ImGui. The fields write straight into the caller's
 * variable and keep no state of their own. BeginToolWindow leaves the window open, so the caller
 * has to finish it with ImGui::End.
 */
#include "tools/Fields.h"

void BeginToolWindow(const char* title, ImVec2 place) {
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  constexpr float margin = .01f;  // share of the screen that stays free at its edges
  // Maps 0 to .01, .5 to .5 and 1 to .99.
  const auto withMargin = [](float share) { return margin + share * (1 - 2 * margin); };
  const ImVec2 position(size.x * withMargin(place.x), size.y * withMargin(place.y));
  // As the pivot equals the place, a window at {1, 1} is held by its lower right corner and stays
  // on the screen whatever its size.
  ImGui::SetNextWindowPos(position, ImGuiCond_FirstUseEver, /*pivot=*/place);
  ImGui::Begin(title, nullptr, ImGuiWindowFlags_AlwaysAutoResize);
}

void DrawPicture(engine::Texture& picture, ImVec2 topLeft, ImVec2 bottomRight) {
  // Textures begin at the bottom, windows at the top, so the picture is flipped.
  const ImVec2 textureTopLeft(0, 1), textureBottomRight(1, 0);
  ImGui::GetBackgroundDrawList()->AddImage(&picture, topLeft, bottomRight, textureTopLeft, textureBottomRight);
}

bool TextField(const char* label, std::string& text, const char* hint) {
  auto resize = [](ImGuiInputTextCallbackData* data) {  // called by ImGui when the text has outgrown its buffer
    auto& buffer = *static_cast<std::string*>(data->UserData);
    // Resizing may move the characters to other memory, so ImGui needs the new address.
    buffer.resize(size_t(data->BufTextLen));
    data->Buf = buffer.data();
    return 0;
  };
  // The capacity of a std::string doesn't count the terminating zero, hence the + 1.
  return ImGui::InputTextWithHint(label, hint, text.data(), text.capacity() + 1, ImGuiInputTextFlags_CallbackResize, resize, &text);
}

bool IntField(const char* label, int& value, int minimum) {
  const bool changed = ImGui::InputInt(label, &value);
  // The minimum only applies to edits: a lower value that was set elsewhere stays until the user
  // changes it.
  if (changed) value = std::max(value, minimum);
  return changed;
}
bool FloatField(const char* label, float& value, float minimum) {
  const bool changed = ImGui::InputFloat(label, &value, 0, 0, "%.2f");
  if (changed) value = std::max(value, minimum);
  return changed;
}

bool NameField(const char* label, std::string& value, const std::vector<std::string>& names) {
  bool changed = false;
  if (!ImGui::BeginCombo(label, value.c_str())) return false;
  for (const std::string& name : names)
    if (ImGui::Selectable(name.empty() ? "-" : name.c_str(), name == value)) {
      value = name;
      changed = true;
    }
  // ImGui allows this call only if BeginCombo returned true, hence the early return above.
  ImGui::EndCombo();
  return changed;
}
