#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Text.h"

namespace KovraEngine {

// Text search in developers' lists. The lists are divided into tabs. A search text that begins with * searches all tabs.
struct SearchUtil {
  // No value: nothing was searched, so callers show the whole list. An empty list: nothing was found.
  template <class T> using Results = std::optional<std::vector<T>>;

  static bool IsWildcard(std::string_view searchText) { return searchText.starts_with('*'); }

  // Ignores case. An empty text contains nothing, not even an empty search text.
  static bool StringContains(std::string_view text, std::string_view searchText) {
    return !text.empty() && engine::ToLower(text).find(engine::ToLower(searchText)) != std::string::npos;
  }

  // ---- searches. matches: (const T& element, const std::string& searchText) -> bool
  // Returns the elements that match.
  template <class T, class Matches>
  static Results<T> SearchInArray(const std::vector<T>& elements, const std::string& searchText, Matches matches) {
    if (searchText.empty()) return {};
    std::vector<T> found;
    for (const T& element : elements)
      if (matches(element, searchText)) found.push_back(element);
    return found;
  }

  // Returns true if any element matches.
  template <class T, class Matches>
  static bool ContainedInArray(const std::vector<T>& elements, const std::string& searchText, Matches matches) {
    return !searchText.empty() && std::ranges::any_of(elements, [&](const T& element) { return matches(element, searchText); });
  }

  // Searches the tab with this index, or all tabs if the text begins with *. Without such a tab, nothing is searched.
  template <class T, class Matches>
  static Results<T> SearchInArrays(
      const std::vector<std::vector<T>>& tabs, const std::string& searchText, size_t tab, Matches matches) {
    if (!IsWildcard(searchText)) {
      if (tab >= tabs.size()) return {};
      return SearchInArray(tabs[tab], searchText, matches);
    }
    const std::string query = searchText.substr(1);
    if (query.empty()) return {};
    std::vector<T> found;
    for (const std::vector<T>& elements : tabs)
      std::ranges::move(*SearchInArray(elements, query, matches), std::back_inserter(found));
    return found;
  }
};

}  // namespace KovraEngine
