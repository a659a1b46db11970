#include "engine/core/EnumNames.h"
#include <utility>
#include <vector>

namespace engine {

// Values of the enumeration whose table is being built. The constructors of EnumValue add them, in the order of declaration.
static thread_local std::vector<int> enumValues;

EnumValue::EnumValue() : EnumValue(enumValues.empty() ? 0 : enumValues.back() + 1) {}
EnumValue::EnumValue(int value) : value(value) { enumValues.push_back(value); }

// Returns the length of the first enumerator with its initializer: up to a comma that isn't within parentheses.
static size_t EnumeratorLength(std::string_view text) {
  int depth = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '(') ++depth;
    if (text[i] == ')') --depth;
    if (text[i] == ',' && depth == 0) return i;
  }
  return text.size();
}

EnumTable EnumValue::BuildTable(std::string_view text) {
  auto& names = *new std::vector<EnumName>;  // never freed, since static objects still read names at the program's end
  for (int value : std::exchange(enumValues, {})) {
    text.remove_prefix(text.find_first_not_of(" ,"));
    std::string_view name = text.substr(0, text.find_first_of(" =,"));
    text.remove_prefix(EnumeratorLength(text));
    if (name.ends_with('_')) name.remove_suffix(1);
    names.push_back({name, value});
  }
  return {names.data(), names.data() + names.size()};
}

std::string_view EnumTable::NameOf(int value) const {
  for (auto& n : *this)
    if (n.value == value) return n.name;
  return "";
}

const EnumName* EnumTable::Find(std::string_view name) const {
  for (auto& n : *this)
    if (n.name == name) return &n;
  return nullptr;
}

}  // namespace engine
