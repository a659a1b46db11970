#include "engine/interface/Fields.h"
#include "engine/interface/Sprites.h"
#include "engine/render/Shader.h"

namespace engine {

std::optional<Point> Point::Find(std::string_view name) {
  Point point(.5f, .5f);
  while (!name.empty()) {
    const size_t wordEnd = std::min(name.find('-'), name.size());
    const std::string_view word = name.substr(0, wordEnd);
    if (word == "left") point.x = 0;
    else if (word == "right") point.x = 1;
    else if (word == "top") point.y = 1;
    else if (word == "bottom") point.y = 0;
    else if (word != "center") return {};
    name.remove_prefix(std::min(wordEnd + 1, name.size()));
  }
  return point;
}

bool ReadField(Point& to, std::string_view text, SceneObject&) {
  const auto point = Point::Find(text);
  if (point) to = *point;
  return point.has_value();
}

bool ReadField(SpriteName& to, std::string_view text, SceneObject&) {
  to = std::string(text);
  return to.empty() || Sprites::Find(to);
}

bool ReadField(ShaderName& to, std::string_view text, SceneObject&) {
  to = std::string(text);
  return to.empty() || Shader::Find(to);
}

}  // namespace engine
