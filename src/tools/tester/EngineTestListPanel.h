#pragma once
#include <imgui/imgui.h>
#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>
#include "tools/Fields.h"
#include "tools/tester/EngineTestPanel.h"
#include "tools/tester/SearchUtil.h"

namespace KovraEngine {

// A page that selects one value of the profile from a list with tabs and a search. A selection takes effect immediately, and the
// page stays open.
template <class T> class EngineTestListPanel : public EngineTestPanel {
 public:
  using EngineTestPanel::EngineTestPanel;

  void OnShow() override {  // opens the tab of the selected element
    if (tabs.empty()) Fill();
    scrollToCurrent = !GetCurrent().empty();
    filteredElements.reset();
    searchText.clear();
    auto containsCurrent = [&](const std::vector<T>& elements) {
      return std::ranges::any_of(elements, [&](const T& element) { return GetElementId(element) == GetCurrent(); });
    };
    const auto found = std::ranges::find_if(tabs, containsCurrent);
    openTab = found == tabs.end() ? 0 : size_t(found - tabs.begin());
    isTabChanged = true;  // the tab bar opens it in the next frame
  }

  void Draw() override {
    DrawHeader(Title(), {.backButton = true});
    const size_t previousTab = openTab;
    if (labels.size() > 1) DrawTabs();
    ImGui::SetNextItemWidth(-1);
    const bool isTextChanged = TextField("##search", searchText, SearchHint());
    if (isTextChanged || openTab != previousTab) filteredElements = GetFilteredElements(searchText, openTab);
    if (openTab < tabs.size()) DrawElements(filteredElements ? *filteredElements : tabs[openTab]);
  }

 protected:
  virtual std::string Title() const = 0;
  virtual void Fill() = 0;                // calls AddElement for each element
  virtual std::string& GetCurrent() = 0;  // the selected value in the profile
  virtual std::string GetElementId(const T& element) const = 0;
  // Override Matches to search other texts than the id, and GetFilteredElements only for a search with rules of its own.
  virtual bool Matches(const T& element, const std::string& text) const {
    return SearchUtil::StringContains(GetElementId(element), text);
  }
  virtual SearchUtil::Results<T> GetFilteredElements(const std::string& text, size_t tab) {
    return SearchUtil::SearchInArrays(
        tabs, text, tab, [this](const T& element, const std::string& query) { return Matches(element, query); });
  }
  virtual const char* SearchHint() const { return "Search; start with * to search all tabs"; }
  virtual const char* NoneText() const { return "None"; }
  virtual float GetElementHeight(const T&) const { return ImGui::GetTextLineHeight(); }
  virtual void DrawElement(const T& element) { ImGui::TextUnformatted(GetElementId(element).c_str()); }

  void AddElement(const std::string& label, T element) {  // creates tabs in the order of their first elements
    const auto found = std::ranges::find(labels, label);
    if (found == labels.end()) {
      labels.push_back(label);
      tabs.push_back({std::move(element)});
    } else tabs[size_t(found - labels.begin())].push_back(std::move(element));
  }

  std::vector<std::string> labels;              // labels of the tabs
  std::map<std::string, std::string> tooltips;  // by label
  std::vector<std::vector<T>> tabs;             // the elements of each tab, in the order of the labels

 private:
  void DrawTabs() {  // also updates openTab
    if (!ImGui::BeginTabBar("tabs", ImGuiTabBarFlags_FittingPolicyScroll)) return;
    for (size_t i = 0; i < labels.size(); ++i) {
      const bool mustOpen = isTabChanged && i == openTab;
      const bool isOpen = ImGui::BeginTabItem(labels[i].c_str(), nullptr, mustOpen ? ImGuiTabItemFlags_SetSelected : 0);
      if (const auto found = tooltips.find(labels[i]); found != tooltips.end() && ImGui::IsItemHovered())
        ImGui::SetTooltip("%s", found->second.c_str());
      if (!isOpen) continue;
      if (!isTabChanged) openTab = i;  // the user may have selected another tab
      ImGui::EndTabItem();
    }
    isTabChanged = false;
    ImGui::EndTabBar();
  }
  // Returns true if the row was clicked. A selectable field fills the whole row, and the contents are drawn on top of it, so that a
  // click anywhere counts.
  template <class F> bool DrawRow(int index, bool selected, float height, F content) {
    ImGui::PushID(index);
    const ImVec2 start = ImGui::GetCursorPos();
    const bool clicked = ImGui::Selectable("##row", selected, 0, ImVec2(0, height));
    if (selected && scrollToCurrent) {
      ImGui::SetScrollHereY();
      scrollToCurrent = false;
    }
    if (ImGui::IsItemVisible()) {
      const ImVec2 end = ImGui::GetCursorPos();
      ImGui::SetCursorPos(start);
      ImGui::BeginGroup();
      content();
      ImGui::EndGroup();
      ImGui::SetCursorPos(end);
    }
    ImGui::PopID();
    return clicked;
  }
  void DrawElements(const std::vector<T>& elements) {
    ImGui::PushID(this);  // a separate id for each list, so that it keeps its scroll position
    ImGui::BeginChild("elements");
    std::string& current = GetCurrent();
    if (DrawRow(/*index=*/-1, current.empty(), ImGui::GetTextLineHeight(), [this] { ImGui::TextUnformatted(NoneText()); }))
      current.clear();
    for (size_t i = 0; i < elements.size(); ++i) {
      const std::string id = GetElementId(elements[i]);
      if (DrawRow(int(i), current == id, GetElementHeight(elements[i]), [&] { DrawElement(elements[i]); })) current = id;
    }
    ImGui::EndChild();
    ImGui::PopID();
  }

  std::string searchText;
  SearchUtil::Results<T> filteredElements;  // no value: nothing is searched, so the whole tab is shown
  size_t openTab = 0;
  bool scrollToCurrent = false;  // scrolls to the selected row in the next frame
  bool isTabChanged = false;     // the tab bar has yet to open openTab
};

}  // namespace KovraEngine
