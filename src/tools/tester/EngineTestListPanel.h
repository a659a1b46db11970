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

  void OnShow() override {
    if (tabs.empty()) Fill();
    filteredElements.reset();
    searchText.clear();

    // Opens the tab of the selected element, and scrolls to it.
    const std::string& current = GetCurrent();
    const auto containsCurrent = [&](const std::vector<T>& elements) {
      return std::ranges::any_of(elements, [&](const T& element) { return GetElementId(element) == current; });
    };
    const auto found = std::ranges::find_if(tabs, containsCurrent);
    openTab = found == tabs.end() ? 0 : size_t(found - tabs.begin());
    mustSelectTab = true;
    scrollToCurrent = !current.empty();
  }

  void Draw() override {
    DrawBackButton();
    DrawHeader(Title());
    const size_t previousTab = openTab;
    if (labels.size() > 1) DrawTabs();
    ImGui::SetNextItemWidth(-1);
    const bool isTextChanged = TextField("##search", searchText, SearchHint());
    if (isTextChanged || openTab != previousTab) filteredElements = GetFilteredElements(searchText, openTab);
    if (openTab < tabs.size()) DrawElements(filteredElements ? *filteredElements : tabs[openTab]);
  }

 protected:
  // ---- defined by each page
  virtual std::string Title() const = 0;
  virtual void Fill() = 0;                // calls AddElement for each element; runs once, when the page is first shown
  virtual std::string& GetCurrent() = 0;  // the selected value in the profile: the id of an element, or ""
  virtual std::string GetElementId(const T& element) const = 0;

  // ---- looks
  virtual const char* NoneText() const { return "None"; }  // the first row, which selects nothing
  virtual float GetElementHeight(const T&) const { return ImGui::GetTextLineHeight(); }
  virtual void DrawElement(const T& element) { ImGui::TextUnformatted(GetElementId(element).c_str()); }

  // ---- search. Pages override Matches to search other texts than the id, and GetFilteredElements to search by other rules.
  virtual const char* SearchHint() const { return "Search; start with * to search all tabs"; }
  virtual bool Matches(const T& element, const std::string& text) const {
    return SearchUtil::StringContains(GetElementId(element), text);
  }
  virtual SearchUtil::Results<T> GetFilteredElements(const std::string& text, size_t tab) {
    return SearchUtil::SearchInArrays(
        tabs, text, tab, [this](const T& element, const std::string& query) { return Matches(element, query); });
  }

  // ---- the tabs
  void AddElement(const std::string& label, T element) {  // creates the tab with this label if there is none
    const auto found = std::ranges::find(labels, label);
    if (found == labels.end()) {
      labels.push_back(label);
      tabs.push_back({std::move(element)});
    } else tabs[size_t(found - labels.begin())].push_back(std::move(element));
  }

  std::vector<std::vector<T>> tabs;             // the elements of each tab
  std::map<std::string, std::string> tooltips;  // of the tabs, by label; not all tabs have one

 private:
  void DrawTabs() {  // updates openTab if the user selects another tab
    if (!ImGui::BeginTabBar("tabs", ImGuiTabBarFlags_FittingPolicyScroll)) return;
    for (size_t i = 0; i < labels.size(); ++i) {
      const ImGuiTabItemFlags flags = mustSelectTab && i == openTab ? ImGuiTabItemFlags_SetSelected : ImGuiTabItemFlags_None;
      const bool isOpen = ImGui::BeginTabItem(labels[i].c_str(), nullptr, flags);
      if (const auto found = tooltips.find(labels[i]); found != tooltips.end() && ImGui::IsItemHovered())
        ImGui::SetTooltip("%s", found->second.c_str());
      if (!isOpen) continue;
      if (!mustSelectTab) openTab = i;
      ImGui::EndTabItem();
    }
    mustSelectTab = false;
    ImGui::EndTabBar();
  }

  // Returns true if the row was clicked. A selectable field fills the whole row, and the contents are drawn on top of it, so that a
  // click anywhere counts.
  template <class F> bool DrawRow(int id, bool selected, float height, F drawContent) {
    ImGui::PushID(id);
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
      drawContent();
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
    constexpr int noneId = -1;  // the rows of the elements have their indices as ids
    if (DrawRow(noneId, current.empty(), ImGui::GetTextLineHeight(), [this] { ImGui::TextUnformatted(NoneText()); }))
      current.clear();
    for (size_t i = 0; i < elements.size(); ++i) {
      const std::string id = GetElementId(elements[i]);
      if (DrawRow(int(i), current == id, GetElementHeight(elements[i]), [&] { DrawElement(elements[i]); })) current = id;
    }
    ImGui::EndChild();
    ImGui::PopID();
  }

  std::vector<std::string> labels;  // the label of each tab
  size_t openTab = 0;
  std::string searchText;
  SearchUtil::Results<T> filteredElements;  // no value: nothing is searched, so the whole tab is shown
  bool scrollToCurrent = false;             // scrolls to the selected row in the next frame
  bool mustSelectTab = false;               // the tab bar must still select openTab
};

}  // namespace KovraEngine
