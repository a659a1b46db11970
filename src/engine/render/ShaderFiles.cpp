// How Shader finds and reads its files.
#include <charconv>
#include <optional>
#include <set>
#include <sstream>
#include "engine/core/Assets.h"
#include "engine/core/Mesh.h"
#include "engine/core/Text.h"
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"

namespace engine {

// Returns "SHINES RUBBER" for the directive "keywords" and the line "#keywords SHINES RUBBER", or nothing if the line is something
// else. assets/shaders/README.md explains the directives.
static std::optional<std::string_view> ReadDirective(std::string_view directive, std::string_view line) {
  if (!line.starts_with('#') || !line.substr(1).starts_with(directive)) return std::nullopt;
  std::string_view value = line.substr(1 + directive.size());
  while (value.starts_with(' ')) value.remove_prefix(1);
  while (value.ends_with(' ') || value.ends_with('\r')) value.remove_suffix(1);
  return value;
}

// Splits "SHINES RUBBER"; several separators in a row count as one.
static std::vector<std::string> SplitWords(std::string_view text, char separator = ' ') {
  std::vector<std::string> words;
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    if (end > 0) words.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return words;
}

// Returns the texts between quotation marks.
static std::vector<std::string> QuotedNames(std::string_view text) {
  std::vector<std::string> names;
  while (true) {
    const size_t begin = text.find('"');
    const size_t end = begin == text.npos ? text.npos : text.find('"', begin + 1);
    if (end == text.npos) return names;
    names.emplace_back(text.substr(begin + 1, end - begin - 1));
    text.remove_prefix(end + 1);
  }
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
  static auto& all = *new ShaderEntries([] {
    ShaderEntries found;
    for (const std::string& file : ListAssets("shaders", ".frag")) {
      std::istringstream text(ReadAsset(file));
      for (std::string line; std::getline(text, line);)
        if (const auto names = ReadDirective("shader", line))
          for (const std::string& name : QuotedNames(*names)) found[name].file = file;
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

void Shader::ForgetProgramsOfAllShaders() {
  for (auto& [name, entry] : AllShaders())
    if (entry.shader) entry.shader->ForgetPrograms();
}

Ref<Shader> Shader::Default() {
  static const Ref<Shader> surface = Find("Surface");
  return surface;
}

// ---- text

// Returns the names of the enumeration in "#kinds Surface", in capitals: ROAD, KERB …
static std::vector<std::string> KindsOf(std::string_view enumName) {
  const bool isSurface = enumName == "Surface";
  if (!isSurface && enumName != "ParticleLook") throw std::runtime_error("unknown #kinds: " + std::string(enumName));
  std::vector<std::string> kinds;
  for (const EnumName& name : isSurface ? EnumNames<Surface>::All() : EnumNames<ParticleLook>::All())
    kinds.push_back(ToUpper(name.name));
  return kinds;
}

static Shader::Blend BlendOf(std::string_view name) {
  if (name == "over") return Shader::Blend::Over;
  if (name == "add") return Shader::Blend::Add;
  if (name == "multiply") return Shader::Blend::Multiply;
  throw std::runtime_error("unknown #blend: " + std::string(name));
}

bool Shader::ApplyDirective(std::string_view line) {
  if (ReadDirective("shader", line)) return true;  // the names have been read by AllShaders
  if (const auto file = ReadDirective("vertex", line)) vertexFile = *file;
  else if (const auto words = ReadDirective("keywords", line)) keywords = SplitWords(*words);
  else if (ReadDirective("volume", line)) isVolume = true;
  else if (const auto wide = ReadDirective("wide", line)) {
    isWide = wide->empty();
    wideKinds = SplitWords(*wide);
  } else if (const auto enumName = ReadDirective("kinds", line)) kinds = KindsOf(*enumName);
  else if (const auto mode = ReadDirective("blend", line)) blend = BlendOf(*mode);
  else return false;
  return true;
}

Shader::Shader(std::string name, const std::string& file, const std::string& text) : name(std::move(name)) {
  std::istringstream lines(text);
  std::string glsl;  // directives become empty lines in it, so that the compiler's line numbers stay correct
  for (std::string line; std::getline(lines, line);) glsl += (ApplyDirective(line) ? "" : line) + "\n";
  AppendSource("shaders/" + vertexFile, ReadAsset("shaders/" + vertexFile), vertexText);
  AppendSource(file, glsl, fragmentText);
}

Shader::~Shader() = default;

// The line numbers that compilers report contain an index into `files`, so that ExplainLog can name the file: 200014 is line 14 of
// file 2. GLSL has a separate number for files, but compilers lose it.
constexpr int linesPerFile = 100000;

// Appends the text of a file together with the files that it includes.
void Shader::AppendSource(const std::string& file, const std::string& text, std::string& to) {
  const int numberOfLine0 = int(files.size()) * linesPerFile;
  files.push_back(file);
  int nextLine = 1;
  // Makes the compiler count the following line as `nextLine` of this file.
  const auto lineDirective = [&] { return "#line " + std::to_string(numberOfLine0 + nextLine); };
  to += lineDirective() + "\n";
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    ++nextLine;
    if (line.starts_with("uniform ")) ReadUniform(line);
    if (const auto includedFile = ReadDirective("include", line)) {
      const std::string included = "shaders/" + std::string(*includedFile);
      AppendSource(included, ReadAsset(included), to);
      line = lineDirective();
    }
    to += line + "\n";
  }
}

// Reads "0.5" or "vec4(1, 0, 0, 1)". A single number stands for all four.
static Vector4 ReadDefault(std::string_view text) {
  if (const size_t open = text.find('('); open != text.npos) text = text.substr(open + 1, text.find(')') - open - 1);
  Vector4 numbers(0);
  int count = 0;
  for (const std::string& number : SplitWords(text, ',')) {
    std::string_view part = number;
    part.remove_prefix(std::min(part.find_first_not_of(' '), part.size()));
    if (count < 4) std::from_chars(part.data(), part.data() + part.size(), numbers[count++]);
  }
  return count == 1 ? Vector4(numbers[0]) : numbers;
}

// Reads a value and its default from a line such as "uniform vec4 _Color = vec4(1, 1, 1, 1);". Only names that begin with "_"
// belong to materials.
void Shader::ReadUniform(std::string_view line) {
  const size_t blank = line.find(" _");
  if (blank == line.npos) return;
  const std::string_view declaration = line.substr(blank + 1, line.find(';') - blank - 1);  // "_Color = vec4(1, 1, 1, 1)"
  const PropertyId id = declaration.substr(0, declaration.find_first_of(" =["));
  const bool isTexture = line.starts_with("uniform sampler");
  if (isTexture) {
    defaults.SetTexture(id, nullptr);
    textureKeywords.push_back({.texture = id, .keyword = "HAS" + std::string(id.Name())});
    return;
  }
  const size_t equals = declaration.find('=');
  defaults.SetVector(id, equals == declaration.npos ? Vector4(0) : ReadDefault(declaration.substr(equals + 1)));
}

// ---- error messages

// Replaces the first position in a line of the compiler's log by the file and its line number. A position is a number that is
// greater than 0 and followed by a bracket or colon. One compiler writes "0:200014(5): error: ...", others "0(200014) : error ..."
// or "ERROR: 0:200014: ...".
static std::string ExplainLine(const std::string& line, const std::vector<std::string>& files) {
  constexpr const char* digits = "0123456789";
  size_t begin = line.find_first_of(digits);
  while (begin != line.npos) {
    const size_t end = std::min(line.find_first_not_of(digits, begin), line.size());
    const size_t number = std::strtoul(&line[begin], nullptr, 10);
    const size_t file = number / linesPerFile;
    const bool isFollowedByMark = end < line.size() && std::string_view("():").find(line[end]) != std::string_view::npos;
    if (number > 0 && isFollowedByMark && file < files.size())
      return files[file] + ":" + std::to_string(number % linesPerFile) + line.substr(end);
    begin = line.find_first_of(digits, end);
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
