#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "engine/core/Declaration.h"

// Field types of interface components only.
namespace engine {

// A point of a rectangle, as shares of its width and height. Templates name it: "top-left", "center", "bottom".
struct Point : Vector2 {
  using Vector2::Vector2;
  constexpr Point(float x, float y) : Vector2(x, y) {}
  static std::optional<Point> Find(std::string_view name);
};

// The name of a picture; a template with an unknown name is rejected.
struct SpriteName : std::string {
  using std::string::string;
  using std::string::operator=;
};

// The name of a shader that draws parts of the interface: "Interface/Grey".
struct ShaderName : std::string {
  using std::string::string;
  using std::string::operator=;
};

// Read these types from a template: see ReadField.h.
bool ReadField(Point& to, std::string_view text, SceneObject&);
bool ReadField(SpriteName& to, std::string_view text, SceneObject&);
bool ReadField(ShaderName& to, std::string_view text, SceneObject&);

}  // namespace engine
