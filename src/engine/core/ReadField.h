#pragma once
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "engine/core/Text.h"

// Templates store the value of each field as a text. ReadField converts it to the field's type. It returns false if that is
// impossible. `owner` is the object whose component has the field.
namespace engine {

struct Color;
class Curve;

// ---- texts with several values

// The text of a list has `itemSeparator` between its items; a list of lists has `rowTerminator` after each inner list. These are
// control characters, since the items may contain any others.
inline constexpr char itemSeparator = '\x1f';
inline constexpr char rowTerminator = '\x1e';
std::vector<std::string_view> SplitItems(std::string_view text);  // the items, or the inner lists

// Reads exactly as many numbers as the span holds, separated by commas or `itemSeparator`. After a failure, their values are
// undefined.
bool ReadNumbers(std::string_view text, std::span<float> numbers);

// ---- values

bool ReadField(Color& to, std::string_view text, SceneObject&);    // "accent", "white/50" (percent), "#RRGGBB", "#RRGGBBAA"
bool ReadField(Curve& to, std::string_view text, SceneObject&);    // "0 0, 0.5 1, 1 0": straight lines; or the name of an Ease
bool ReadField(Vector2& to, std::string_view text, SceneObject&);  // one number sets both
bool ReadField(Vector3& to, std::string_view text, SceneObject&);  // one number sets all
// Left, top, right, bottom. One number is for all sides; two are for left and right, and for top and bottom.
bool ReadField(Vector4& to, std::string_view text, SceneObject&);
bool ReadField(Quaternion& to, std::string_view text, SceneObject&);  // Euler angles, or one angle about z

// Reads texts, bools, numbers and enumerations.
template <class T> bool ReadField(T& to, std::string_view text, SceneObject&) {
  if constexpr (std::is_same_v<T, std::string>) {
    to = text;
    return true;
  } else if constexpr (std::is_same_v<T, bool>) {
    to = text == "true";
    return to || text == "false";
  } else if constexpr (std::is_enum_v<T>) {
    const auto value = EnumNames<T>::Find(text);
    if (value) to = *value;
    return value.has_value();
  } else if constexpr (std::is_arithmetic_v<T>) return ReadNumber(text, to);
  else return false;  // any other type can only be set by code, so a template that has the field is refused
}

template <class T> bool ReadField(std::optional<T>& to, std::string_view text, SceneObject& owner) {
  T value{};
  if (!ReadField(value, text, owner)) return false;
  to = std::move(value);
  return true;
}

// ---- references

// Returns the object's component T, or the object itself if T is SceneObject.
template <class T> Ref<T> FindTarget(Ref<SceneObject> object) {
  if constexpr (std::is_same_v<T, SceneObject>) return object;
  else return object ? object->Get<T>() : nullptr;
}

// Reads a reference from the name or path of a descendant of the owner. If several have that name, the nearest one counts.
template <class T> bool ReadField(Ref<T>& to, std::string_view text, SceneObject& owner) {
  to = FindTarget<T>(owner.FindDescendant(text));
  return bool(to);
}

// ---- lists

template <class T> bool ReadField(std::vector<T>& to, std::string_view text, SceneObject& owner) {
  to.clear();
  for (std::string_view item : SplitItems(text))
    if (!ReadField(to.emplace_back(), item, owner)) return false;
  return true;
}

// Adds references to all children of an object, except those without a T. path: "Rows/*" for the children of Rows, or "*" for those
// of the owner.
template <class T> bool AddChildren(std::vector<Ref<T>>& to, std::string_view path, SceneObject& owner) {
  const std::string_view parentPath = path == "*" ? "." : path.substr(0, path.rfind('/'));
  const Ref<SceneObject> parent = owner.FindDescendant(parentPath);
  if (!parent) return false;
  for (auto& child : parent->Children())
    if (const Ref<T> target = FindTarget<T>(child.get())) to.push_back(target);
  return true;
}

// Reads a list of references. Its items are names or paths of single objects, or paths with "*" for all children: see AddChildren.
template <class T> bool ReadField(std::vector<Ref<T>>& to, std::string_view text, SceneObject& owner) {
  to.clear();
  for (std::string_view item : SplitItems(text)) {
    const bool isAllChildren = item == "*" || item.ends_with("/*");
    const bool isFound = isAllChildren ? AddChildren(to, item, owner) : ReadField(to.emplace_back(), item, owner);
    if (!isFound) return false;
  }
  return true;
}

}  // namespace engine
