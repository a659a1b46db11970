#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "engine/core/Declaration.h"

// Field types of interface components only.
namespace engine {

// A position in a rectangle by its name, "top-left", "center", "bottom"; stored as shares of width and height.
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

bool ReadField(ShaderName& to, std::string_view text, SceneObject&);
bool ReadField(Point& to, std::string_view text, SceneObject&);
bool ReadField(SpriteName& to, std::string_view text, SceneObject&);

}  // namespace engine
