#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>
#include "engine/render/GpuObjects.h"
#include "engine/render/Material.h"

namespace engine {

// A compiled shader. It remembers the values on the card, so that only changes are sent.
class ShaderProgram {
 public:
  // defaults: for values that aren't set; may be null. Throws with the compiler's log.
  ShaderProgram(const std::string& vertex, const std::string& fragment, const ShaderValues* defaults);
  bool IsValid() const { return name; }  // false after its context was lost

  void Use();
  // Sets the values for drawing: those of the block take precedence, then the material's, the global
  // ones, and the shader's defaults.
  void Set(const ShaderValues* block, const Material* material);
  void Set(const char* uniform, const Matrix4& value);
  void Set(const char* uniform, Vector4 value);
  void Set(const char* uniform, float value);

 private:
  struct Value {  // a uniform; unit: its texture unit, or -1
    int id;
    int location;
    unsigned type;
    int unit;
    Vector4 lastSent;
  };
  void Send(Value& value, const ShaderValues::Value* from);
  int Location(const char* uniform);

  GlObject name;
  const ShaderValues* defaults;
  std::vector<Value> values;                           // uniforms for materials, whose names begin with "_"
  std::vector<std::pair<const char*, int>> locations;  // locations of the other uniforms, by the address of their literal
  bool hasTextures = false;
  struct Source {  // where the current values came from: if it is the same again, nothing has to be sent
    Identity material;
    uint32_t materialVersion = 0;
    uint32_t globalVersion = 0;
    bool block = true;  // all values have to be sent again: there was a property block, or other textures were bound
  } lastSource;
};

inline constexpr int firstFreeUnit = 5;  // texture units below it are reserved: see frame.glsl

}  // namespace engine
