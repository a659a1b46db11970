#pragma once
#include <string>
#include <vector>
#include "engine/render/Card.h"
#include "engine/render/Material.h"

namespace engine {

// A compiled shader. It remembers what the card was last told, so that only changes are sent.
class ShaderProgram {
 public:
  // defaults: what values are when nobody sets them; may be none. Throws with the compiler's log.
  ShaderProgram(const std::string& vertex, const std::string& fragment, const ShaderValues* defaults);
  bool IsThere() const { return name; }  // false: its context has gone

  void Use();
  // Values of a draw: the block's first, then the material's, the global ones, and the shader's own.
  void Set(const ShaderValues* block, const Material* material);
  void Set(const char* uniform, const Matrix4& value);
  void Set(const char* uniform, Vector4 value);
  void Set(const char* uniform, float value);

 private:
  struct Value {
    int id, place;
    unsigned type;
    int unit;
    Vector4 sent;
  };
  void Send(Value& value, const ShaderValues::Value* from);
  int Place(const char* uniform);

  CardName name;
  const ShaderValues* defaults;
  std::vector<Value> values;                        // those that materials set: named with a "_" in front
  std::vector<std::pair<const char*, int>> places;  // of the others, by the address of their literal
  bool hasPictures = false;
  struct Source {
    Identity material;
    uint32_t materialVersion = 0, globalVersion = 0;
    bool block = true;
  } last;
};

inline constexpr int firstFreeUnit = 5;  // of textures; those below are the drawing's own: see frame.glsl

}  // namespace engine
