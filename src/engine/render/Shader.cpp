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
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/ShaderText.h"
#include "engine/render/VertexUniforms.h"

namespace engine {

// Recognises a line such as "#shader Road, Kerb"; rest: the words after its name.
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
          for (std::string& name : Split(names, "\", \"")) found[name].file = file;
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
    if (ReadDirective(line, "keywords", rest)) keywords = Split(rest, " ");
    if (ReadDirective(line, "volume", rest)) isVolume = true;
    if (ReadDirective(line, "wide", rest)) wideKinds = rest.empty() ? std::vector<std::string>{""} : Split(rest, " ");
    if (ReadDirective(line, "kinds", rest)) kinds = KindsOf(rest);
    if (ReadDirective(line, "blend", rest)) blend = BlendOf(rest);
  }
  AppendSource("shaders/" + vertexFile, ReadAsset("shaders/" + vertexFile), vertexText);
  AppendSource(file, text, fragmentText);
}
Shader::~Shader() = default;

// Line numbers include the file, since compilers lose the number that GLSL has for it.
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

// Reads a value and its default from a line such as "uniform vec4 _Color = vec4(1, 1, 1, 1);".
void Shader::ReadUniform(std::string_view line) {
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
    if (count == 1) numbers = Vector4(numbers[0]);
  }
  if (line.find("sampler") != std::string_view::npos) {
    defaults.SetTexture(id, nullptr);
    textures.emplace_back(id.number, "HAS" + std::string(id.Name()));
  } else defaults.SetVector(id, numbers);
}

// ---- compiling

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

// Used if even the default shader is broken: draws shapes in their vertex colours.
static const std::shared_ptr<ShaderProgram>& FallbackProgram() {
  static std::shared_ptr<ShaderProgram> program;
  if (!program || !program->IsValid())
    program = std::make_shared<ShaderProgram>(
        "layout(location = 0) in vec3 position; layout(location = 2) in vec4 colour; uniform mat4 model, "
        "view; out vec4 tint; void main() { tint = colour; gl_Position = view * model * vec4(position, 1); }",
        "in vec4 tint; out vec4 result; void main() { result = tint; }", nullptr);
  return program;
}

// By the bits of Shader::GlobalKeyword.
static const char* const globalKeywordNames[] = {
    "NO_CLOUDS", "NO_HALO", "HARD_SHADOWS", "NO_LAMPS", "NO_BLUR", "SEPARATE_LAMPS", "FLAT", "IN_HALL", "BARE_ROAD"};
constexpr int qualityKeywordCount = 6;  // the first ones, which depend on the quality
static bool IsQualityKeyword(const std::string& word) {
  const auto end = globalKeywordNames + qualityKeywordCount;
  return std::find(globalKeywordNames, end, word) != end;
}

// Programs by their text: many shaders and keywords make no difference to it, and a driver needs megabytes for each program.
static std::unordered_map<std::string, std::weak_ptr<ShaderProgram>>& AllPrograms() {
  static auto& all = *new std::unordered_map<std::string, std::weak_ptr<ShaderProgram>>;
  return all;
}
static int compiledCount = 0;
static std::vector<std::string> compiledLate;

std::set<std::string> Shader::DefinedWords(uint32_t keywordBits, int kind) const {
  std::set<std::string> words;
  const auto addIfSet = [&](const std::string& word) {
    if (keywordBits & 1) words.insert(word);
    keywordBits >>= 1;
  };
  for (const char* keyword : globalKeywordNames) addIfSet(keyword);
  for (const std::string& keyword : keywords) addIfSet(keyword);
  for (const auto& [id, keyword] : textures) addIfSet(keyword);
  if (!kinds.empty()) words.insert(kinds.at(size_t(kind)));
  return words;
}

std::shared_ptr<ShaderProgram> Shader::CreateProgram(uint32_t keywordBits, int kind) {
  const std::set<std::string> words = DefinedWords(keywordBits, kind);
  std::string vertex = Preprocess(vertexText, words), fragment = Preprocess(fragmentText, words);
  const bool isWide = std::ranges::find(wideKinds, kinds.empty() ? "" : kinds[size_t(kind)]) != wideKinds.end();
  if (isWide && !Display::HasGpu()) FetchUniformsPerVertex(vertex, fragment);
  std::weak_ptr<ShaderProgram>& cached = AllPrograms()[vertex + fragment];
  if (const std::shared_ptr<ShaderProgram> program = cached.lock(); program && program->IsValid()) return program;
  ++compiledCount;
  std::string& line = compiledLate.emplace_back(name + ":");
  for (const std::string& word : words)
    if (!IsQualityKeyword(word)) line += " " + word;
  try {
    const auto program = std::make_shared<ShaderProgram>(vertex, fragment, &defaults);
    cached = program;
    return program;
  } catch (const std::runtime_error& error) {
    LogError("the shader " + name + " doesn't compile: " + ExplainLog(error.what()));
  }
  const Ref<Shader> fallback = Default();
  return fallback && fallback.Get() != this ? fallback->FindOrCreateProgram(globalKeywords, kind) : FallbackProgram();
}

const std::shared_ptr<ShaderProgram>& Shader::FindOrCreateProgram(uint32_t keywordBits, int kind) {
  if (kind != int(Surface::Road)) keywordBits &= ~BareRoad;  // otherwise all shaders would be compiled again where shops begin
  std::shared_ptr<ShaderProgram>& program = programs[{keywordBits, kinds.empty() ? 0 : kind}];
  if (!program || !program->IsValid()) program = CreateProgram(keywordBits, kind);
  return program;
}

void Shader::CompileAllKinds() {
  for (size_t kind = 0; kind < std::max(kinds.size(), size_t(1)); ++kind) FindOrCreateProgram(globalKeywords, int(kind));
}
void Shader::CompileWithAllKeywords() {
  const uint32_t allKeywords = ((1u << (keywords.size() + textures.size())) - 1) << std::size(globalKeywordNames);
  for (size_t kind = 0; kind < std::max(kinds.size(), size_t(1)); ++kind)
    FindOrCreateProgram(globalKeywords | allKeywords, int(kind));
}

Shader::Compilation Shader::CompileAhead(const std::set<std::string>& words) {
  const int countBefore = compiledCount;
  uint32_t keywordBits = KeywordsOfQuality(words.contains("IN_HALL")), bit = 1;
  const auto setIfContained = [&](const std::string& word) {
    if (words.contains(word)) keywordBits |= bit;
    bit <<= 1;
  };
  for (const char* keyword : globalKeywordNames) setIfContained(keyword);
  for (const std::string& keyword : keywords) setIfContained(keyword);
  for (const auto& [id, keyword] : textures) setIfContained(keyword);
  const auto kind = std::ranges::find_if(kinds, [&](const std::string& kindName) { return words.contains(kindName); });
  ShaderProgram& program = *FindOrCreateProgram(keywordBits, kind == kinds.end() ? 0 : int(kind - kinds.begin()));
  const bool isNew = compiledCount != countBefore;
  if (isNew) compiledLate.pop_back();  // it was compiled in advance, so not late
  return {program, isNew};
}

// With software rendering, moving lamps take half the time of all solid objects, even where none shines. So they are drawn in a
// pass of their own, or not at all. In halls they are part of the show.
uint32_t Shader::KeywordsOfQuality(bool isInHall) {
  const int level = Quality().level;
  const bool isSlow = !Display::HasGpu(), isLow = level < 3;
  uint32_t bits = 0;
  if (level < 1) bits |= NoClouds | NoHalo;
  if (isLow) bits |= HardShadows;
  if (isSlow && isLow) bits |= NoBlur;
  if (isSlow && !isInHall) {
    bits |= NoLamps;
    if (!isLow) bits |= SeparateLamps;
  }
  return bits;
}

const std::vector<std::string>& Shader::CompiledLate() { return compiledLate; }

ShaderProgram& Shader::ProgramFor(const std::vector<std::string>& enabled, int kind) {
  uint32_t keywordBits = globalKeywords, bit = 1 << std::size(globalKeywordNames);
  for (const std::string& keyword : keywords) {
    if (std::ranges::find(enabled, keyword) != enabled.end()) keywordBits |= bit;
    bit <<= 1;
  }
  return *FindOrCreateProgram(keywordBits, kind);
}

ShaderProgram& Shader::ProgramFor(const Material& material, const ShaderValues* block, int kind) {
  uint32_t keywordBits = globalKeywords, bit = 1 << std::size(globalKeywordNames);
  for (const std::string& keyword : keywords) {
    if (material.IsKeywordEnabled(keyword)) keywordBits |= bit;
    bit <<= 1;
  }
  for (const auto& [id, keyword] : textures) {
    const ShaderValues::Value* value = block ? block->Find(id) : nullptr;
    if (!value) value = material.Find(id);
    if (value && value->texture) keywordBits |= bit;
    bit <<= 1;
  }
  return *FindOrCreateProgram(keywordBits, kind);
}

}  // namespace engine
