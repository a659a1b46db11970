#pragma once
#include "engine/core/Text.h"

namespace KovraEngine {

// Text search in developers' lists, whose elements are grouped into tabs. A text that begins with * searches all tabs. An empty
// optional means that there was no search text, unlike an empty result.
struct SearchUtil {
  template <class T> using Found = std::optional<std::vector<T>>;

  static bool IsWildcard(std::string_view searchText) { return searchText.starts_with('*'); }
  static bool StringContains(std::string_view text, std::string_view searchText) {  // ignores case
    return !text.empty() && engine::ToLower(text).find(engine::ToLower(searchText)) != std::string::npos;
  }
  // fits: (const T& element, const std::string& searchText) -> bool
  template <class T, class Fits>
  static Found<T> SearchInArray(const std::vector<T>& elements, const std::string& searchText, Fits fits) {
    if (searchText.empty()) return {};
    std::vector<T> found;
    for (const T& element : elements)
      if (fits(element, searchText)) found.push_back(element);
    return found;
  }
  template <class T, class Fits>
  static bool ContainedInArray(const std::vector<T>& elements, const std::string& searchText, Fits fits) {
    return !searchText.empty() && std::ranges::any_of(elements, [&](const T& element) { return fits(element, searchText); });
  }
  template <class T, class Fits>
  static Found<T> SearchInArrays(const std::vector<std::vector<T>>& tabs, const std::string& searchText, size_t tab, Fits fits) {
    if (!IsWildcard(searchText)) return tab < tabs.size() ? SearchInArray(tabs[tab], searchText, fits) : Found<T>();
    const std::string wanted = searchText.substr(1);
    if (wanted.empty()) return {};
    std::vector<T> found;
    for (const std::vector<T>& elements : tabs)
      std::ranges::move(*SearchInArray(elements, wanted, fits), std::back_inserter(found));
    return found;
  }
};

}  // namespace KovraEngine
