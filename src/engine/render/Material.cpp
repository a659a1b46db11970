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

static auto LowerBound(auto& values, int id) {
  return std::lower_bound(values.begin(), values.end(), id, [](const ShaderValues::Value& v, int id) { return v.id < id; });
}

void ShaderValues::Set(const Value& value) {
  auto entry = LowerBound(values, value.id);
  if (entry == values.end() || entry->id != value.id) values.insert(entry, value);
  else *entry = value;
  ++version;
}

const ShaderValues::Value* ShaderValues::Find(int id) const {
  auto entry = LowerBound(values, id);
  return entry != values.end() && entry->id == id ? &*entry : nullptr;
}

Vector4 ShaderValues::Numbers(PropertyId id) const {
  const Value* value = Find(id.number);
  if (!value) value = Default(id.number);
  return value ? value->numbers : Vector4(0);
}

// Doesn't return a default: ShaderProgram replaces a missing texture by a plain one.
Ref<Texture> ShaderValues::GetTexture(PropertyId id) const {
  const Value* value = Find(id.number);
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

bool Material::HasProperty(PropertyId id) const { return shader && shader->HasProperty(id.number); }
const ShaderValues::Value* Material::Default(int id) const { return shader ? shader->DefaultOf(id) : nullptr; }

void Material::SetTextureOffset(std::string_view texture, Vector2 offset) {
  const PropertyId id = std::string(texture) + "_ST";  // the shader's name for scale and offset
  const Vector4 old = Find(id.number) || HasProperty(id) ? GetVector(id) : Vector4(1, 1, 0, 0);  // scale, then offset
  SetVector(id, {old.x, old.y, offset.x, offset.y});
}

void Material::EnableKeyword(std::string_view keyword) {
  if (IsKeywordEnabled(keyword)) return;
  keywords.emplace_back(keyword);
  std::sort(keywords.begin(), keywords.end());  // so that the same set always finds the same program
}
void Material::DisableKeyword(std::string_view keyword) { std::erase(keywords, keyword); }
bool Material::IsKeywordEnabled(std::string_view keyword) const {
  return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}
void Material::SetKeywords(std::vector<std::string> to) {
  keywords = std::move(to);
  std::sort(keywords.begin(), keywords.end());
  keywords.erase(std::unique(keywords.begin(), keywords.end()), keywords.end());
}

}  // namespace engine
