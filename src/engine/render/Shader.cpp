#include "engine/render/Shader.h"
#include <epoxy/gl.h>
#include <set>
#include <sstream>
#include <unordered_map>
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Mesh.h"
#include "engine/core/Text.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/CornerValues.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/ShaderText.h"

namespace engine {

// Recognises a line such as "#shader Road, Kerb"; rest: the words after its name.
static bool ReadDirective(std::string_view line, std::string_view what, std::string_view& rest) {
  if (!line.starts_with('#') || !line.substr(1).starts_with(what)) return false;
  rest = line.substr(1 + what.size());
  while (!rest.empty() && (rest.front() == ' ' || rest.front() == '"')) rest.remove_prefix(1);
  while (!rest.empty() && (rest.back() == ' ' || rest.back() == '"' || rest.back() == '\r')) rest.remove_suffix(1);
  return true;
}

static std::vector<std::string> Split(std::string_view text, std::string_view by) {
  std::vector<std::string> parts;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find(by, at), text.size());
    if (end > at) parts.emplace_back(text.substr(at, end - at));
    at = end + by.size();
  }
  return parts;
}

// ---- by name

struct Entry {
  std::string file;
  std::unique_ptr<Shader> shader;
};
static std::map<std::string, Entry, std::less<>>& AllShaders() {
  static auto& all = *new std::map<std::string, Entry, std::less<>>([] {
    std::map<std::string, Entry, std::less<>> found;
    for (const std::string& file : ListAssets("shaders", ".frag")) {
      std::istringstream text(ReadAsset(file));
      std::string_view names;
      for (std::string line; std::getline(text, line);)
        if (ReadDirective(line, "shader", names))
          for (std::string& one : Split(names, "\", \"")) found[one].file = file;
    }
    return found;
  }());
  return all;
}

Ref<Shader> Shader::Find(std::string_view name) {
  auto entry = AllShaders().find(name);
  if (entry == AllShaders().end()) return nullptr;
  auto& [file, shader] = entry->second;
  if (!shader) shader = std::make_unique<Shader>(std::string(name), file, ReadAsset(file));
  return shader.get();
}

std::vector<std::string> Shader::Names() {
  std::vector<std::string> names;
  for (auto& [name, entry] : AllShaders()) names.push_back(name);
  return names;
}

void Shader::ForgetAll() {
  for (auto& [name, entry] : AllShaders())
    if (entry.shader) entry.shader->ForgetPrograms();
}

Ref<Shader> Shader::Default() {
  static const Ref<Shader> surface = Find("Surface");
  return surface;
}

// ---- text

// "#kinds Surface": the names of an enumeration, in capitals.
static std::vector<std::string> KindsOf(std::string_view what) {
  std::vector<std::string> kinds;
  for (const EnumName& name : what == "Surface" ? EnumNames<Surface>::All() : EnumNames<ParticleLook>::All())
    kinds.push_back(ToUpper(name.name));
  return kinds;
}

Shader::Shader(std::string name, const std::string& file, const std::string& text) : name(std::move(name)) {
  std::istringstream lines(text);
  std::string_view rest;
  for (std::string line; std::getline(lines, line);) {
    if (ReadDirective(line, "vertex", rest)) vertexFile = rest;
    if (ReadDirective(line, "keywords", rest)) keywords = Split(rest, " ");
    if (ReadDirective(line, "volume", rest)) isVolume = true;
    if (ReadDirective(line, "wide", rest)) wide = rest.empty() ? std::vector<std::string>{""} : Split(rest, " ");
    if (ReadDirective(line, "kinds", rest)) kinds = KindsOf(rest);
    if (ReadDirective(line, "blend", rest))
      blend = rest == "over" ? Blend::Over : rest == "add" ? Blend::Add : rest == "multiply" ? Blend::Multiply : Blend::None;
  }
  Add("shaders/" + vertexFile, ReadAsset("shaders/" + vertexFile), vertex);
  Add(file, text, fragment);
}
Shader::~Shader() = default;

// Line numbers include the file, since compilers lose the number that GLSL has for it.
constexpr int fileLines = 100000;

// Replaces the engine's own directives by empty lines, so that the compiler's line numbers stay correct.
void Shader::Add(const std::string& file, const std::string& text, std::string& to) {
  const int first = int(files.size()) * fileLines;
  files.push_back(file);
  std::istringstream lines(text);
  int count = 1;
  auto number = [&] { return "#line " + std::to_string(first + count); };
  to += number() + "\n";
  std::string_view rest;
  for (std::string line; std::getline(lines, line); to += line + "\n") {
    ++count;
    if (line.starts_with("uniform ")) ReadValue(line);
    if (ReadDirective(line, "include", rest)) {
      const std::string other = "shaders/" + std::string(rest);
      Add(other, ReadAsset(other), to);
      line = number();
    }
    for (const char* own : {"shader", "vertex", "blend", "keywords", "kinds", "volume", "wide"})
      if (ReadDirective(line, own, rest)) line.clear();
  }
}

// Reads a value and its default from a line such as "uniform vec4 _Color = vec4(1, 1, 1, 1);".
void Shader::ReadValue(std::string_view line) {
  const size_t at = line.find(" _");
  if (at == std::string_view::npos) return;
  const size_t end = line.find_first_of(" =;[", at + 1);
  const PropertyId id = line.substr(at + 1, end - at - 1);
  Vector4 numbers(0);
  if (size_t equals = line.find('=', end); equals != std::string_view::npos) {
    std::string_view value = line.substr(equals + 1, line.find(';', equals) - equals - 1);
    if (size_t open = value.find('('); open != std::string_view::npos) value = value.substr(open + 1, value.find(')') - open - 1);
    int count = 0;
    for (const std::string& part : Split(value, ","))
      if (count < 4) numbers[count++] = std::strtof(part.c_str(), nullptr);
    for (int i = 1; count == 1 && i < 4; ++i) numbers[i] = numbers[0];
  }
  if (line.find("sampler") != std::string_view::npos) {
    defaults.SetTexture(id, nullptr);
    textures.emplace_back(id.number, "HAS" + std::string(id.Name()));
  } else defaults.SetVector(id, numbers);
}

// ---- compiling

// One compiler writes "0:200014(5): error: ...", others "0(200014) : error ..." or "ERROR: 0:200014: ...".
std::string Shader::Explain(const std::string& log) const {
  std::string text;
  std::istringstream lines(log);
  for (std::string line; std::getline(lines, line); text += (text.empty() ? "" : "\n") + line)
    for (size_t at = line.find_first_of("0123456789"); at != std::string::npos; at = line.find_first_of("0123456789", at)) {
      char* end = nullptr;
      const size_t number = std::strtoul(&line[at], &end, 10), file = number / fileLines;
      const size_t after = size_t(end - line.data());
      if (number > 0 && file < files.size()) {
        line = files[file] + ":" + std::to_string(number % fileLines) + line.substr(after);
        break;
      }
      at = after;
    }
  return text;
}

// Used if even the default shader is broken: draws shapes in their vertex colours.
static const std::shared_ptr<ShaderProgram>& Plain() {
  static std::shared_ptr<ShaderProgram> plain;
  if (!plain || !plain->IsThere())
    plain = std::make_shared<ShaderProgram>(
        "layout(location = 0) in vec3 position; layout(location = 2) in vec4 colour; uniform mat4 model, "
        "view; out vec4 tint; void main() { tint = colour; gl_Position = view * model * vec4(position, 1); }",
        "in vec4 tint; out vec4 result; void main() { result = tint; }", nullptr);
  return plain;
}

static const char* const withoutParts[] = {
    // by the bits of Part
    "NO_CLOUDS", "NO_HALO", "HARD_SHADOWS", "NO_LAMPS", "NO_BLUR", "LAMPS_APART", "FLAT", "IN_HALL", "BARE_ROAD"};
constexpr int qualityPartCount = 6;  // how many of them depend on the quality

// Programs by their text: many shaders, keywords and parts make no difference to it, and a driver needs megabytes for each program.
static std::unordered_map<std::string, std::weak_ptr<ShaderProgram>>& AllPrograms() {
  static auto& all = *new std::unordered_map<std::string, std::weak_ptr<ShaderProgram>>;
  return all;
}
static int compiled = 0;
static std::vector<std::string> compiledLate;

std::shared_ptr<ShaderProgram> Shader::Make(uint32_t bits, int kind) {
  std::set<std::string> defined;
  auto define = [&](const std::string& what) {
    if (bits & 1) defined.insert(what);
    bits >>= 1;
  };
  for (const char* what : withoutParts) define(what);
  for (const std::string& keyword : keywords) define(keyword);
  for (auto& [id, has] : textures) define(has);
  if (!kinds.empty()) defined.insert(kinds.at(size_t(kind)));
  std::string corners = Preprocess(vertex, defined), pixels = Preprocess(fragment, defined);
  if (std::find(wide.begin(), wide.end(), kinds.empty() ? "" : kinds[size_t(kind)]) != wide.end() && !Display::HasCard())
    FetchAtCorners(corners, pixels);
  std::weak_ptr<ShaderProgram>& known = AllPrograms()[corners + pixels];
  if (const std::shared_ptr<ShaderProgram> program = known.lock(); program && program->IsThere()) return program;
  ++compiled;
  std::string& line = compiledLate.emplace_back(name + ":");
  for (const std::string& word : defined)
    if (std::find(withoutParts, withoutParts + qualityPartCount, word) == withoutParts + qualityPartCount) line += " " + word;
  try {
    const auto made = std::make_shared<ShaderProgram>(corners, pixels, &defaults);
    known = made;
    return made;
  } catch (const std::runtime_error& fault) {
    LogError("the shader " + name + " doesn't compile: " + Explain(fault.what()));
  }
  const Ref<Shader> instead = Default();
  return instead && instead.Get() != this ? instead->Get(leftOut, kind) : Plain();
}

const std::shared_ptr<ShaderProgram>& Shader::Get(uint32_t bits, int kind) {
  if (kind != int(Surface::Road)) bits &= ~Roadside;  // otherwise all shaders would be compiled again where shops begin
  std::shared_ptr<ShaderProgram>& program = programs[{bits, kinds.empty() ? 0 : kind}];
  if (!program || !program->IsThere()) program = Make(bits, kind);
  return program;
}

void Shader::WarmUp(bool withEverything) {
  const uint32_t keys = ((1u << (keywords.size() + textures.size())) - 1) << std::size(withoutParts);
  for (size_t kind = 0; kind < std::max(kinds.size(), size_t(1)); ++kind) Get(leftOut | (withEverything ? keys : 0), int(kind));
}

ShaderProgram& Shader::Compile(const std::set<std::string>& words, bool& isNew) {
  const int before = compiled;
  uint32_t bits = BeyondQuality(words.contains("IN_HALL")), bit = 1;
  auto define = [&](const std::string& what) {
    bits |= words.contains(what) ? bit : 0;
    bit <<= 1;
  };
  for (const char* what : withoutParts) define(what);
  for (const std::string& keyword : keywords) define(keyword);
  for (auto& [id, has] : textures) define(has);
  const auto kind = std::ranges::find_if(kinds, [&](const std::string& one) { return words.contains(one); });
  ShaderProgram& program = *Get(bits, kind == kinds.end() ? 0 : int(kind - kinds.begin()));
  isNew = compiled != before;
  if (isNew) compiledLate.pop_back();
  return program;
}

// With software rendering, moving lamps take half the time of all solid objects, even where none shines. So they are drawn in a
// pass of their own, or not at all. In halls they are part of the show.
uint32_t Shader::BeyondQuality(bool isInHall) {
  const int level = Quality().level;
  const bool isSlow = !Display::HasCard(), isLow = level < 3;
  return uint32_t((level < 1) * (Clouds | Halo) | isLow * SoftShadows | (isSlow && isLow) * Blur |
      (isSlow && !isInHall) * (Lamps | !isLow * LampsApart));
}

const std::vector<std::string>& Shader::CompiledLate() { return compiledLate; }

ShaderProgram& Shader::Compiled(const std::vector<std::string>& enabled, int kind) {
  uint32_t bits = leftOut, bit = 1 << std::size(withoutParts);
  for (size_t i = 0; i < keywords.size(); ++i, bit <<= 1)
    if (std::find(enabled.begin(), enabled.end(), keywords[i]) != enabled.end()) bits |= bit;
  return *Get(bits, kind);
}

ShaderProgram& Shader::Compiled(const Material& material, const ShaderValues* block, int kind) {
  uint32_t bits = leftOut, bit = 1 << std::size(withoutParts);
  for (const std::string& keyword : keywords) {
    bits |= material.IsKeywordEnabled(keyword) ? bit : 0;
    bit <<= 1;
  }
  for (auto& [id, has] : textures) {
    const ShaderValues::Value* value = block ? block->Find(id) : nullptr;
    if (!value) value = material.Find(id);
    bits |= value && value->texture ? bit : 0;
    bit <<= 1;
  }
  return *Get(bits, kind);
}

}  // namespace engine
