// How Shader finds and reads its files.
#include <charconv>
#include <set>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Mesh.h"
#include "engine/core/Text.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"

namespace engine {

// Recognises a line such as "#keywords SHINES RUBBER"; rest: what follows its name, without blanks and outer quotes.
static bool ReadDirective(std::string_view line, std::string_view directive, std::string_view& rest) {
  if (!line.starts_with('#') || !line.substr(1).starts_with(directive)) return false;
  rest = line.substr(1 + directive.size());
  while (!rest.empty() && (rest.front() == ' ' || rest.front() == '"')) rest.remove_prefix(1);
  while (!rest.empty() && (rest.back() == ' ' || rest.back() == '"' || rest.back() == '\r')) rest.remove_suffix(1);
  return true;
}

static std::vector<std::string> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find(separator, at), text.size());
    if (end > at) parts.emplace_back(text.substr(at, end - at));
    at = end + separator.size();
  }
  return parts;
}

// ---- by name

namespace {
struct ShaderEntry {
  std::string file;
  std::unique_ptr<Shader> shader;  // null until it is first needed
};
using ShaderEntries = std::map<std::string, ShaderEntry, std::less<>>;  // by name
}  // namespace

static ShaderEntries& AllShaders() {
  constexpr std::string_view betweenNames = "\", \"";  // in a line such as: #shader "Road", "Kerb"
  static auto& all = *new ShaderEntries([] {
    ShaderEntries found;
    for (const std::string& file : ListAssets("shaders", ".frag")) {
      std::istringstream text(ReadAsset(file));
      std::string_view names;
      for (std::string line; std::getline(text, line);)
        if (ReadDirective(line, "shader", names))
          for (std::string& name : Split(names, betweenNames)) found[name].file = file;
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
static std::vector<std::string> KindsOf(std::string_view enumName) {
  std::vector<std::string> kinds;
  for (const EnumName& name : enumName == "Surface" ? EnumNames<Surface>::All() : EnumNames<ParticleLook>::All())
    kinds.push_back(ToUpper(name.name));
  return kinds;
}

static Shader::Blend BlendOf(std::string_view name) {
  if (name == "over") return Shader::Blend::Over;
  if (name == "add") return Shader::Blend::Add;
  return name == "multiply" ? Shader::Blend::Multiply : Shader::Blend::None;
}

Shader::Shader(std::string name, const std::string& file, const std::string& text) : name(std::move(name)) {
  std::istringstream lines(text);
  std::string_view rest;
  for (std::string line; std::getline(lines, line);) {
    if (ReadDirective(line, "vertex", rest)) vertexFile = rest;
    else if (ReadDirective(line, "keywords", rest)) keywords = Split(rest, " ");
    else if (ReadDirective(line, "volume", rest)) isVolume = true;
    else if (ReadDirective(line, "wide", rest)) wideKinds = rest.empty() ? std::vector<std::string>{""} : Split(rest, " ");
    else if (ReadDirective(line, "kinds", rest)) kinds = KindsOf(rest);
    else if (ReadDirective(line, "blend", rest)) blend = BlendOf(rest);
  }
  AppendSource("shaders/" + vertexFile, ReadAsset("shaders/" + vertexFile), vertexText);
  AppendSource(file, text, fragmentText);
}
Shader::~Shader() = default;

// Line numbers include the file, since compilers lose the number that GLSL has for it: 200014 is line 14 of file 2.
constexpr int linesPerFile = 100000;

// Replaces the engine's own directives by empty lines, so that the compiler's line numbers stay correct.
void Shader::AppendSource(const std::string& file, const std::string& text, std::string& to) {
  const int first = int(files.size()) * linesPerFile;
  files.push_back(file);
  std::istringstream lines(text);
  int count = 1;
  auto lineDirective = [&] { return "#line " + std::to_string(first + count); };
  to += lineDirective() + "\n";
  std::string_view rest;
  for (std::string line; std::getline(lines, line);) {
    ++count;
    if (line.starts_with("uniform ")) ReadUniform(line);
    if (ReadDirective(line, "include", rest)) {
      const std::string included = "shaders/" + std::string(rest);
      AppendSource(included, ReadAsset(included), to);
      line = lineDirective();
    }
    for (const char* directive : {"shader", "vertex", "blend", "keywords", "kinds", "volume", "wide"})
      if (ReadDirective(line, directive, rest)) line.clear();
    to += line + "\n";
  }
}

// Reads "0.5" or "vec4(1, 0, 0, 1)". A single number stands for all four.
static Vector4 ReadDefault(std::string_view text) {
  if (const size_t open = text.find('('); open != text.npos) text = text.substr(open + 1, text.find(')') - open - 1);
  Vector4 numbers(0);
  int count = 0;
  for (const std::string& number : Split(text, ",")) {
    std::string_view part = number;
    part.remove_prefix(std::min(part.find_first_not_of(' '), part.size()));
    if (count < 4) std::from_chars(part.data(), part.data() + part.size(), numbers[count++]);
  }
  return count == 1 ? Vector4(numbers[0]) : numbers;
}

// Reads a value and its default from a line such as "uniform vec4 _Color = vec4(1, 1, 1, 1);".
void Shader::ReadUniform(std::string_view line) {
  const size_t at = line.find(" _");
  if (at == std::string_view::npos) return;
  const size_t end = line.find_first_of(" =;[", at + 1);
  const PropertyId id = line.substr(at + 1, end - at - 1);
  const std::string_view rest = line.substr(end);
  const size_t equals = rest.find('=');
  const Vector4 numbers = equals == rest.npos ? Vector4(0) : ReadDefault(rest.substr(equals + 1, rest.find(';') - equals - 1));
  const bool isTexture = line.starts_with("uniform sampler");
  if (isTexture) {
    defaults.SetTexture(id, nullptr);
    textures.emplace_back(id.number, "HAS" + std::string(id.Name()));
  } else defaults.SetVector(id, numbers);
}

// ---- error messages

// Replaces the position at the start of a line by the file and its line number. One compiler writes "0:200014(5): error: ...",
// others "0(200014) : error ..." or "ERROR: 0:200014: ...".
static std::string ExplainLine(const std::string& line, const std::vector<std::string>& files) {
  size_t at = line.find_first_of("0123456789");
  while (at != line.npos) {
    char* end = nullptr;
    const size_t number = std::strtoul(&line[at], &end, 10), file = number / linesPerFile;
    const size_t after = size_t(end - line.data());
    if (number > 0 && file < files.size()) return files[file] + ":" + std::to_string(number % linesPerFile) + line.substr(after);
    at = line.find_first_of("0123456789", after);
  }
  return line;
}

std::string Shader::ExplainLog(const std::string& log) const {
  std::string text;
  std::istringstream lines(log);
  for (std::string line; std::getline(lines, line);) {
    if (!text.empty()) text += '\n';
    text += ExplainLine(line, files);
  }
  return text;
}

}  // namespace engine
