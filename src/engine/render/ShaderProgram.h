#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "engine/render/GpuObjects.h"
#include "engine/render/Material.h"

namespace engine {

// A compiled shader. It remembers the values on the card, so that only changes are sent.
class ShaderProgram {
 public:
  // Throws an exception with the compiler's log if the texts have errors. defaults: for values that aren't set; may be null, and
  // must outlive the program
  ShaderProgram(const std::string& vertex, const std::string& fragment, const ShaderValues* defaults);
  bool IsValid() const { return program; }  // false after its context was lost

  void Use();  // makes it the program for the following draw calls

  // Sets the values for drawing. Order of precedence: block, material, global values, defaults of the shader.
  // block, material: may be null
  void SetValues(const ShaderValues* block, const Material* material);

  // Sets a uniform that doesn't belong to materials. Its name has to be a string literal, since the address of the name is
  // remembered.
  void Set(const char* uniform, const Matrix4& value);
  void Set(const char* uniform, Vector4 value);
  void Set(const char* uniform, float value);

 private:
  struct MaterialUniform {
    PropertyId id;
    int location;
    unsigned type;                    // GL_FLOAT and so on
    std::optional<TextureUnit> unit;  // only for textures
    Vector4 lastSent;                 // only for numbers
  };
  struct Source {  // where the current values came from
    Identity material;
    uint32_t materialVersion = 0;
    uint32_t globalVersion = 0;
    bool operator==(const Source&) const = default;
  };

  void Link(const std::string& vertex, const std::string& fragment);
  // Assigns the textures that all shaders share, such as the shadow map, to the first units of TextureUnit.
  void AssignReservedUnits();
  void FindMaterialUniforms();
  static void SendTexture(const MaterialUniform& uniform, const ShaderValues::Value* value);  // value: may be null
  static void SendNumbers(MaterialUniform& uniform, const ShaderValues::Value* value);        // value: may be null
  int Location(const char* uniform);

  GlObject program;
  const ShaderValues* defaults;
  std::vector<MaterialUniform> materialUniforms;       // uniforms whose names begin with "_"
  std::vector<std::pair<const char*, int>> locations;  // locations of the other uniforms, by the address of their literal
  bool hasTextures = false;                            // materialUniforms contains textures

  // If the values come from the same source as last time, nothing has to be sent, except after the use of a property block, or
  // after other textures may have been bound.
  Source lastSource;
  bool mustSendAll = true;
};

}  // namespace engine
