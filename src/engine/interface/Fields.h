#pragma once
#include <optional>
#include <string>
#include <string_view>
#include "engine/core/Declaration.h"

// Types for fields of interface components. ReadField refuses a template in which the text for such a field is invalid.
namespace engine {

// A point of a rectangle, as shares of its width and height from the bottom left. Templates name it: "top-left", "center",
// "bottom".
struct Point : Vector2 {
  using Vector2::Vector2;
  constexpr Point(float x, float y) : Vector2(x, y) {}
  static std::optional<Point> Find(std::string_view name);
};

// The name of a picture, such as "icon/gold"; "" for none.
struct SpriteName : std::string {
  using std::string::string;
  using std::string::operator=;
};

// The name of a shader that draws parts of the interface, such as "Interface/Grey"; "" for the default shader.
struct ShaderName : std::string {
  using std::string::string;
  using std::string::operator=;
};

bool ReadField(Point& to, std::string_view text, SceneObject&);
bool ReadField(SpriteName& to, std::string_view text, SceneObject&);
bool ReadField(ShaderName& to, std::string_view text, SceneObject&);

}  // namespace engine
