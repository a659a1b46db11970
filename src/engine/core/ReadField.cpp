#include "engine/core/ReadField.h"
#include <charconv>

namespace engine {

std::vector<std::string_view> SplitItems(std::string_view text) {
  std::vector<std::string_view> items;
  const bool isListOfLists = text.find(rowTerminator) != text.npos;
  const char separator = isListOfLists ? rowTerminator : itemSeparator;
  while (!text.empty()) {  // a separator at the end of the text adds no empty item
    const size_t end = std::min(text.find(separator), text.size());
    items.push_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return items;
}

template <class V> static std::span<float> ComponentsOf(V& vector) { return {&vector.x, size_t(V::length())}; }

// Reads a number for each component, or one number for all.
template <class V> static bool ReadVector(V& to, std::string_view text) {
  float numberForAll = 0;
  if (ReadNumbers(text, {&numberForAll, 1})) {
    to = V(numberForAll);
    return true;
  }
  V vector;
  if (!ReadNumbers(text, ComponentsOf(vector))) return false;
  to = vector;
  return true;
}

bool ReadField(Vector2& to, std::string_view text, SceneObject&) { return ReadVector(to, text); }
bool ReadField(Vector3& to, std::string_view text, SceneObject&) { return ReadVector(to, text); }

bool ReadField(Quaternion& to, std::string_view text, SceneObject&) {
  float aboutZ = 0;
  Vector3 angles;
  if (ReadNumbers(text, {&aboutZ, 1})) angles = {0, 0, aboutZ};
  else if (!ReadNumbers(text, ComponentsOf(angles))) return false;
  to = Euler(angles);
  return true;
}

bool ReadField(Vector4& to, std::string_view text, SceneObject&) {
  Vector2 sides;  // x for left and right, y for top and bottom
  if (!ReadNumbers(text, ComponentsOf(sides))) return ReadVector(to, text);
  to = {sides, sides};
  return true;
}

bool ReadNumbers(std::string_view text, std::span<float> numbers) {
  for (size_t i = 0; i < numbers.size(); ++i) {
    if (i > 0) {
      if (!text.starts_with(',') && !text.starts_with(itemSeparator)) return false;
      text.remove_prefix(1);
    }
    while (text.starts_with(' ')) text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), numbers[i]);
    if (error != std::errc()) return false;
    text.remove_prefix(end - text.data());
  }
  return text.empty();
}

}  // namespace engine
