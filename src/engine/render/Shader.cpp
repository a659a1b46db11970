#include "engine/render/Shader.h"
#include <epoxy/gl.h>
#include <set>
#include <unordered_map>
#include "engine/core/Log.h"
#include "engine/core/Mesh.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/ShaderText.h"
#include "engine/render/VertexUniforms.h"

namespace engine {

// Used if even the default shader is broken: draws shapes in their vertex colours.
static const std::shared_ptr<ShaderProgram>& FallbackProgram() {
  static std::shared_ptr<ShaderProgram> program;
  if (!program || !program->IsValid())
    program = std::make_shared<ShaderProgram>(R"(
        layout(location = 0) in vec3 position;
        layout(location = 2) in vec4 colour;
        uniform mat4 model, view;
        out vec4 tint;
        void main() { tint = colour; gl_Position = view * model * vec4(position, 1); })",
        R"(
        in vec4 tint;
        out vec4 result;
        void main() { result = tint; })",
        nullptr);
  return program;
}

struct GlobalKeywordName {
  const char* name;
  bool dependsOnQuality;
};
static constexpr GlobalKeywordName globalKeywordNames[] = {
    // in the order of the bits of Shader::GlobalKeyword
    {"NO_CLOUDS", true},
    {"NO_HALO", true},
    {"HARD_SHADOWS", true},
    {"NO_LAMPS", true},
    {"NO_BLUR", true},
    {"SEPARATE_LAMPS", true},
    {"FLAT", false},
    {"IN_HALL", false},
    {"BARE_ROAD", false},
};
static_assert(1u << (std::size(globalKeywordNames) - 1) == Shader::BareRoad, "each Shader::GlobalKeyword needs a name");

// A program is chosen by a bit mask. From the lowest bit on, it has the global keywords, then the shader's own keywords, then its
// textures.
static constexpr uint32_t firstOwnBit = 1u << std::size(globalKeywordNames);

static bool IsQualityKeyword(const std::string& word) {
  return std::ranges::any_of(globalKeywordNames, [&](const auto& known) { return known.dependsOnQuality && known.name == word; });
}

// All compiled programs by their text. Many shaders and keywords result in the same text, and a driver needs megabytes for each
// program.
static std::unordered_map<std::string, std::weak_ptr<ShaderProgram>>& AllPrograms() {
  // Never destroyed, since static objects may still hold programs at exit.
  static auto& all = *new std::unordered_map<std::string, std::weak_ptr<ShaderProgram>>;
  return all;
}

static std::vector<std::string> compiledLate;  // a line for each program that was compiled without CompileAhead

// The bits of those keywords and textures for which the functions return true, in the order that DefinedWords expects.
template <class IsKeywordSet, class IsTextureSet>
uint32_t Shader::OwnKeywordBits(IsKeywordSet isKeywordSet, IsTextureSet isTextureSet) const {
  uint32_t bits = 0;
  uint32_t bit = firstOwnBit;
  for (const std::string& keyword : keywords) {
    if (isKeywordSet(keyword)) bits |= bit;
    bit <<= 1;
  }
  for (const TextureKeyword& texture : textureKeywords) {
    if (isTextureSet(texture)) bits |= bit;
    bit <<= 1;
  }
  return bits;
}

// Returns the words that are defined in the shader for these bits. The lower bits are global keywords, the others are those of
// OwnKeywordBits.
std::set<std::string> Shader::DefinedWords(uint32_t keywordBits, int kind) const {
  std::set<std::string> words;
  const auto addIfSet = [&](const std::string& word) {
    if (keywordBits & 1) words.insert(word);
    keywordBits >>= 1;
  };
  for (const GlobalKeywordName& keyword : globalKeywordNames) addIfSet(keyword.name);
  for (const std::string& keyword : keywords) addIfSet(keyword);
  for (const TextureKeyword& texture : textureKeywords) addIfSet(texture.keyword);
  if (!kinds.empty()) words.insert(kinds.at(size_t(kind)));
  return words;
}

static void NoteLateCompilation(const std::string& shader, const std::set<std::string>& words) {
  std::string line = shader + ":";
  for (const std::string& word : words)
    if (!IsQualityKeyword(word)) line += " " + word;
  compiledLate.push_back(std::move(line));
}

bool Shader::IsWide(int kind) const {
  if (kinds.empty()) return isWide;
  return std::ranges::find(wideKinds, kinds.at(size_t(kind))) != wideKinds.end();
}

std::shared_ptr<ShaderProgram> Shader::CreateProgram(uint32_t keywordBits, int kind) {
  const std::set<std::string> words = DefinedWords(keywordBits, kind);
  std::string vertex = Preprocess(vertexText, words);
  std::string fragment = Preprocess(fragmentText, words);
  if (IsWide(kind) && !Display::HasGpu()) FetchUniformsPerVertex(vertex, fragment);

  std::weak_ptr<ShaderProgram>& cached = AllPrograms()[vertex + fragment];
  if (const std::shared_ptr<ShaderProgram> program = cached.lock(); program && program->IsValid()) return program;

  NoteLateCompilation(name, words);  // CompileAhead removes this note again
  try {
    const auto program = std::make_shared<ShaderProgram>(vertex, fragment, &defaults);
    cached = program;
    return program;
  } catch (const std::runtime_error& error) {
    LogError("the shader " + name + " doesn't compile: " + ExplainLog(error.what()));
  }

  const Ref<Shader> defaultShader = Default();
  const bool isDefaultBroken = !defaultShader || defaultShader.Get() == this;
  return isDefaultBroken ? FallbackProgram() : defaultShader->FindOrCreateProgram(globalKeywords, kind);
}

const std::shared_ptr<ShaderProgram>& Shader::FindOrCreateProgram(uint32_t keywordBits, int kind) {
  // Only roads use the keyword BareRoad. Other kinds would be compiled again whenever it changes, so they don't get it.
  const bool isRoad = !kinds.empty() && kinds.at(size_t(kind)) == "ROAD";
  if (!isRoad) keywordBits &= ~BareRoad;
  std::shared_ptr<ShaderProgram>& program = programs[{keywordBits, kinds.empty() ? 0 : kind}];
  if (!program || !program->IsValid()) program = CreateProgram(keywordBits, kind);
  return program;
}

void Shader::CompileAllKinds() {
  for (int kind = 0; kind < KindCount(); ++kind) FindOrCreateProgram(globalKeywords, kind);
}

void Shader::CompileWithAllKeywords() {
  const auto always = [](const auto&) { return true; };
  const uint32_t allKeywords = OwnKeywordBits(always, always);
  for (int kind = 0; kind < KindCount(); ++kind) FindOrCreateProgram(globalKeywords | allKeywords, kind);
}

Shader::Compilation Shader::CompileAhead(const std::set<std::string>& words) {
  uint32_t keywordBits = KeywordsOfQuality(words.contains("IN_HALL"));
  for (size_t i = 0; i < std::size(globalKeywordNames); ++i)
    if (words.contains(globalKeywordNames[i].name)) keywordBits |= 1u << i;
  keywordBits |= OwnKeywordBits([&](const std::string& keyword) { return words.contains(keyword); },
      [&](const TextureKeyword& texture) { return words.contains(texture.keyword); });
  const auto named = std::ranges::find_if(kinds, [&](const std::string& kind) { return words.contains(kind); });
  const int kind = named == kinds.end() ? 0 : int(named - kinds.begin());

  // CreateProgram adds each new program to `compiledLate`. This one is compiled in advance, so it is removed from the list again.
  const size_t countBefore = compiledLate.size();
  ShaderProgram& program = *FindOrCreateProgram(keywordBits, kind);
  const bool isNew = compiledLate.size() > countBefore;
  compiledLate.resize(countBefore);
  return {program, isNew};
}

uint32_t Shader::KeywordsOfQuality(bool isInHall) {
  const bool isSlow = !Display::HasGpu();
  const bool isLow = !Quality().IsSmooth();
  uint32_t bits = 0;
  if (!Quality().HasCloudsAndGlow()) bits |= NoClouds | NoHalo;
  if (isLow) bits |= HardShadows;
  if (isSlow && isLow) bits |= NoBlur;
  // With software rendering, moving lamps take half the time of all solid objects, even where none shines. So they are drawn in a
  // separate pass, or not at all. In halls, such as the garage, lamps are part of the show, so they stay.
  if (isSlow && !isInHall) {
    bits |= NoLamps;
    if (!isLow) bits |= SeparateLamps;
  }
  return bits;
}

const std::vector<std::string>& Shader::CompiledLate() { return compiledLate; }

ShaderProgram& Shader::ProgramFor(const std::vector<std::string>& enabled, int kind) {
  const uint32_t ownBits =
      OwnKeywordBits([&](const std::string& keyword) { return std::ranges::find(enabled, keyword) != enabled.end(); },
          [](const auto&) { return false; });
  return *FindOrCreateProgram(globalKeywords | ownBits, kind);
}

ShaderProgram& Shader::ProgramFor(const Material& material, const ShaderValues* block, int kind) {
  const auto isTextureSet = [&](const TextureKeyword& keyword) {
    const ShaderValues::Value* value = block ? block->Find(keyword.texture) : nullptr;
    if (!value) value = material.Find(keyword.texture);
    return value && value->texture;
  };
  const uint32_t ownBits =
      OwnKeywordBits([&](const std::string& keyword) { return material.IsKeywordEnabled(keyword); }, isTextureSet);
  return *FindOrCreateProgram(globalKeywords | ownBits, kind);
}

}  // namespace engine
