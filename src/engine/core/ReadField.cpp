#include "engine/core/ReadField.h"
#include <charconv>

namespace engine {

std::vector<std::string_view> SplitItems(std::string_view text) {
  std::vector<std::string_view> items;
  const char separator = text.find(rowTerminator) == text.npos ? itemSeparator : rowTerminator;
  while (!text.empty()) {
    size_t end = std::min(text.find(separator), text.size());
    items.push_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return items;
}

bool ReadField(Vector2& to, std::string_view text, SceneObject&) {
  if (ReadNumbers(text, {&to.x, 2})) return true;
  if (!ReadNumbers(text, {&to.x, 1})) return false;
  to.y = to.x;
  return true;
}

bool ReadField(Vector3& to, std::string_view text, SceneObject&) {
  if (float one; ReadNumbers(text, {&one, 1})) {
    to = Vector3(one);
    return true;
  }
  Vector3 xyz;
  if (!ReadNumbers(text, {&xyz.x, 3})) return false;
  to = xyz;
  return true;
}

bool ReadField(Quaternion& to, std::string_view text, SceneObject&) {
  Vector3 angles(0);
  if (!ReadNumbers(text, {&angles.z, 1}) && !ReadNumbers(text, {&angles.x, 3})) return false;
  to = Euler(angles);
  return true;
}

bool ReadField(Vector4& to, std::string_view text, SceneObject&) {
  if (ReadNumbers(text, {&to.x, 4})) return true;
  if (Vector2 two; ReadNumbers(text, {&two.x, 2})) {
    to = {two, two};
    return true;
  }
  float one;
  if (!ReadNumbers(text, {&one, 1})) return false;
  to = Vector4(one);
  return true;
}

bool ReadNumbers(std::string_view text, std::span<float> numbers) {
  for (float& number : numbers) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return false;
    text.remove_prefix(end - text.data());
    if (&number == &numbers.back()) return text.empty();
    if (!text.starts_with(',') && !text.starts_with(itemSeparator)) return false;
    text.remove_prefix(1);
  }
  return true;
}

}  // namespace engine
