#include "engine/core/EnumNames.h"
#include <utility>

namespace engine {

thread_local std::vector<int> EnumValue::values;

std::vector<EnumName> EnumValue::Take(std::string_view text) {
  std::vector<EnumName> names;
  for (int value : std::exchange(values, {})) {
    text.remove_prefix(text.find_first_not_of(" ,"));
    std::string_view name = text.substr(0, text.find_first_of(" =,"));
    size_t end = 0;
    for (int depth = 0; end < text.size() && (depth || text[end] != ','); ++end)
      depth += (text[end] == '(') - (text[end] == ')');
    text.remove_prefix(end);
    if (name.ends_with('_')) name.remove_suffix(1);
    names.push_back({name, value});
  }
  return names;
}

}  // namespace engine
