#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Text.h"

// Conversions between enumerations and their names. Reading ignores case.
namespace EnumHelpers {

template <class E> E ToEnum(std::string_view text, E defaultValue) {
  for (const engine::EnumName& name : engine::EnumNames<E>::All())
    if (engine::EqualIgnoringCase(name.name, text)) return E(name.value);
  return defaultValue;
}

// Converts a list of names: "A_B" gives A and B. Unknown names give the default value.
template <class E> std::vector<E> ToEnumArray(std::string_view text, E defaultValue, std::string_view separators = "_") {
  std::vector<E> values;
  while (true) {
    const size_t end = text.find_first_of(separators);
    values.push_back(ToEnum(text.substr(0, end), defaultValue));
    if (end == text.npos) return values;
    text.remove_prefix(end + 1);
  }
}

// fallbackName: returned if the value isn't an enumerator
template <class E> std::string GetName(E value, std::string_view fallbackName) {
  const std::string_view name = engine::EnumNames<E>::Of(value);
  return std::string(name.empty() ? fallbackName : name);
}
template <class E> std::string GetName(E value, E fallbackValue) { return GetName(value, engine::EnumNames<E>::Of(fallbackValue)); }

}  // namespace EnumHelpers
