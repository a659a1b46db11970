/*
 * Draws the way back to the setup page and the header for the pages of the tester's window, and
 * hands them its profile.
 */
#include "tools/tester/EngineTestPanel.h"
#include <imgui/imgui.h>
#include "tools/tester/EngineTestUI.h"

namespace KovraEngine {

EngineTestProfile& EngineTestPanel::Profile() const { return *ui.Profile(); }

void EngineTestPanel::DrawBackButton() const {
  if (ImGui::Button("< Back")) ui.ShowSetup();
  ImGui::SameLine();
}

void EngineTestPanel::DrawHeader(const std::string& title) const {
  ImGui::TextUnformatted(title.c_str());
  ImGui::Separator();
}

}  // namespace KovraEngine
