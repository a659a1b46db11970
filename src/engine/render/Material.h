#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "engine/render/Texture.h"

namespace engine {

class Shader;

// Identifies a shader value by a number instead of its name. Any text converts to it. Looking up a text takes time, so store ids
// that are used every frame: static const PropertyId strength = "_Strength";
class PropertyId {
 public:
  PropertyId(std::string_view name);
  PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
  PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}
  std::string_view Name() const;
  auto operator<=>(const PropertyId&) const = default;

 private:
  int number;  // stays the same until the program ends
};

// Shader values by name. For a value that was never set, the getters return the default: in a material that of its shader,
// otherwise 0 or null. Nothing is clamped or rounded.
class ShaderValues {
 public:
  struct Value {
    PropertyId id;
    Vector4 numbers{0};
    bool isSrgb = false;  // a colour as it is displayed, which shaders get as linear light
    Ref<Texture> texture;
  };
  void SetFloat(PropertyId id, float value) { Set({.id = id, .numbers = Vector4(value, 0, 0, 0)}); }
  void SetColor(PropertyId id, Color value) { Set({.id = id, .numbers = {value.r, value.g, value.b, value.a}, .isSrgb = true}); }
  void SetVector(PropertyId id, Vector4 value) { Set({.id = id, .numbers = value}); }
  void SetTexture(PropertyId id, Ref<Texture> value) { Set({.id = id, .texture = value}); }

  float GetFloat(PropertyId id) const { return Numbers(id).x; }
  Color GetColor(PropertyId id) const {
    Vector4 v = Numbers(id);
    return {v.x, v.y, v.z, v.w};
  }
  Vector4 GetVector(PropertyId id) const { return Numbers(id); }
  Ref<Texture> GetTexture(PropertyId id) const;

  const Value* Find(PropertyId id) const;  // null if it was never set here
  const std::vector<Value>& All() const { return values; }
  bool IsEmpty() const { return values.empty(); }
  uint32_t Version() const { return version; }  // changes with each value that is set
  void Clear() {
    values.clear();
    ++version;
  }

 protected:
  virtual const Value* Default(PropertyId) const { return nullptr; }  // the value if none was set here; null: 0
  ~ShaderValues() = default;

 private:
  void Set(const Value& value);
  Vector4 Numbers(PropertyId id) const;

  std::vector<Value> values;  // sorted by id
  uint32_t version = 0;
};

// Values for all shaders. A renderer's property block takes precedence, then its material, then these values, and then the shader's
// own defaults.
class GlobalValues : public ShaderValues {};
GlobalValues& ShaderGlobals();

// Values for a single renderer, which keeps a copy of them.
class PropertyBlock final : public ShaderValues {};

// How something is drawn: a shader with its values and keywords.
class Material : public Object, public ShaderValues {
 public:
  static Owned<Material> Create(std::string_view shader);  // null if there is no such shader
  static Owned<Material> Create(Ref<Shader> shader);
  Owned<Material> Copy() const;

  std::string name;
  Ref<Shader> GetShader() const { return shader; }
  void SetShader(Ref<Shader> to) { shader = to; }  // keeps values and keywords; null: the default shader
  bool HasProperty(PropertyId id) const;           // true if its shader declares the property

  // Offset of the visible part of a texture, as a share of its size. The texture's scale stays the same. The shader reads both as
  // "<name>_ST".
  void SetTextureOffset(std::string_view texture, Vector2 offset);

  void EnableKeyword(std::string_view keyword);
  void DisableKeyword(std::string_view keyword);
  bool IsKeywordEnabled(std::string_view keyword) const;
  void SetKeywords(std::vector<std::string> to);                         // replaces all keywords
  const std::vector<std::string>& Keywords() const { return keywords; }  // sorted, so that equal sets have equal lists

 protected:
  const Value* Default(PropertyId id) const override;

 private:
  Ref<Shader> shader;
  std::vector<std::string> keywords;
};

}  // namespace engine
