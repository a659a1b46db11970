#include "engine/render/Material.h"
#include <deque>
#include "engine/core/Static.h"
#include "engine/render/Shader.h"

namespace engine {

// ---- names

struct PropertyNames {
  std::deque<std::string> all;  // all names, by number; a deque, since `numbers` refers to these texts
  std::unordered_map<std::string_view, int> numbers;
};
static PropertyNames& AllNames() {
  static auto& names = *new PropertyNames;  // never destroyed, since static PropertyIds are used until the program ends
  return names;
}

PropertyId::PropertyId(std::string_view name) {
  PropertyNames& names = AllNames();
  if (auto known = names.numbers.find(name); known != names.numbers.end()) {
    number = known->second;
    return;
  }
  number = int(names.all.size());
  const std::string& stored = names.all.emplace_back(name);
  names.numbers[stored] = number;
}
std::string_view PropertyId::Name() const { return AllNames().all[size_t(number)]; }

// ---- values

// Returns the position of a value in the sorted list, or the position at which it has to be inserted.
static auto PositionOf(PropertyId id, auto& values) { return std::ranges::lower_bound(values, id, {}, &ShaderValues::Value::id); }

void ShaderValues::Set(const Value& value) {
  const auto position = PositionOf(value.id, values);
  const bool exists = position != values.end() && position->id == value.id;
  if (exists) *position = value;
  else values.insert(position, value);
  ++version;
}

const ShaderValues::Value* ShaderValues::Find(PropertyId id) const {
  const auto position = PositionOf(id, values);
  return position != values.end() && position->id == id ? &*position : nullptr;
}

Vector4 ShaderValues::Numbers(PropertyId id) const {
  const Value* value = Find(id);
  if (!value) value = Default(id);
  return value ? value->numbers : Vector4(0);
}

// Doesn't return a default: ShaderProgram replaces a missing texture by a plain one.
Ref<Texture> ShaderValues::GetTexture(PropertyId id) const {
  const Value* value = Find(id);
  return value ? value->texture : nullptr;
}

GlobalValues& ShaderGlobals() {
  static Static<GlobalValues> globals;
  return globals;
}

// ---- materials

Owned<Material> Material::Create(Ref<Shader> shader) {
  if (!shader) return nullptr;
  Owned<Material> material(new Material);
  material->name = shader->name;
  material->shader = shader;
  return material;
}
Owned<Material> Material::Create(std::string_view shader) { return Create(Shader::Find(shader)); }

Owned<Material> Material::Copy() const {
  Owned<Material> copy(new Material);
  static_cast<ShaderValues&>(*copy) = *this;
  copy->name = name;
  copy->shader = shader;
  copy->keywords = keywords;
  return copy;
}

bool Material::HasProperty(PropertyId id) const { return shader && shader->HasProperty(id); }
const ShaderValues::Value* Material::Default(PropertyId id) const { return shader ? shader->DefaultOf(id) : nullptr; }

void Material::SetTextureOffset(std::string_view texture, Vector2 offset) {
  const PropertyId id = std::string(texture) + "_ST";  // the shader's name for scale and offset
  const bool hasScale = Find(id) || HasProperty(id);
  const Vector2 scale = hasScale ? Vector2(GetVector(id)) : Vector2(1);
  SetVector(id, {scale.x, scale.y, offset.x, offset.y});
}

void Material::EnableKeyword(std::string_view keyword) {
  if (IsKeywordEnabled(keyword)) return;
  keywords.emplace_back(keyword);
  std::ranges::sort(keywords);
}
void Material::DisableKeyword(std::string_view keyword) { std::erase(keywords, keyword); }
bool Material::IsKeywordEnabled(std::string_view keyword) const { return std::ranges::find(keywords, keyword) != keywords.end(); }
void Material::SetKeywords(std::vector<std::string> to) {
  keywords = std::move(to);
  std::ranges::sort(keywords);
  keywords.erase(std::unique(keywords.begin(), keywords.end()), keywords.end());
}

}  // namespace engine
