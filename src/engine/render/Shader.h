#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/render/Material.h"

namespace engine {

class ShaderProgram;

// A shader from assets/shaders/, with the settings in its first lines; see the README there. It stays until the program ends, and
// is compiled for each set of keywords when it is first used.
class Shader : public Object {
 public:
  static Ref<Shader> Find(std::string_view name);  // null if no file defines it
  static std::vector<std::string> Names();
  static Ref<Shader> Default();  // shader for materials without one, and instead of shaders that don't compile
  Shader(std::string name, const std::string& file, const std::string& text);  // throws if an included file is missing
  ~Shader() override;

  const std::string name;

  // ---- purpose
  enum class Blend { None, Over, Add, Multiply };  // None: solid; the others test the depth, but don't write it
  Blend GetBlend() const { return blend; }
  bool IsForParticles() const { return vertexFile == "particle.vert"; }
  bool IsForRibbons() const { return vertexFile == "ribbon.vert"; }
  bool IsForSky() const { return vertexFile == "sky.vert"; }
  bool IsForScreen() const { return vertexFile == "screen.vert" || vertexFile == "finish.vert"; }
  bool IsForCanvases() const { return vertexFile == "interface.vert"; }
  bool IsVolume() const { return isVolume; }  // drawn by its inner faces, where there is a surface in front of them

  // ---- values for materials
  bool HasProperty(PropertyId id) const { return defaults.Find(id); }
  const ShaderValues::Value* DefaultOf(PropertyId id) const { return defaults.Find(id); }  // null: the shader has no such value

  // ---- programs, which are compiled at the first request; the context must be current
  // Returns the program for some keywords. kind: which variant of the shader, such as a value of the enumeration Surface; 0 if the
  // shader has no variants. Errors are logged with file and line, and the default shader's program is returned instead.
  ShaderProgram& ProgramFor(const std::vector<std::string>& keywords, int kind = 0);
  // Returns the program for a material's keywords, and for the textures that are set in the material or in the property block,
  // which may be null.
  ShaderProgram& ProgramFor(const Material& material, const ShaderValues* block, int kind);

  // ---- compiling in advance; the context must be current
  void CompileAllKinds();         // without keywords; at the start of a race
  void CompileWithAllKeywords();  // all kinds, each with all keywords enabled and all textures set; for tests

  // ---- for ShaderWarmup
  struct Compilation {
    ShaderProgram& program;
    bool isNew;  // the program wasn't compiled before
  };
  // Compiles the shader with these words defined, and the global keywords of the current quality.
  Compilation CompileAhead(const std::set<std::string>& words);
  void ForgetPrograms() { programs.clear(); }  // the next use compiles them again
  static void ForgetProgramsOfAllShaders();
  // Shaders that were only compiled when they were first drawn, as "name: words". They belong in assets/shaders/early.txt.
  static const std::vector<std::string>& CompiledLate();

  // ---- keywords for all shaders, as bits. Shader.cpp lists their names in the same order.
  enum GlobalKeyword : uint32_t {
    NoClouds = 1 << 0,
    NoHalo = 1 << 1,
    HardShadows = 1 << 2,  // without soft edges
    NoLamps = 1 << 3,      // moving lamps light nothing
    NoBlur = 1 << 4,
    SeparateLamps = 1 << 5,  // with NoLamps: a pass of its own adds their light later
    Flat = 1 << 6,           // for particles on canvases, where no depths of other objects are known
    InHall = 1 << 7,         // the surroundings are a hall instead of a sky
    BareRoad = 1 << 8        // roads without snow and reflections of shop windows
  };
  static void SetGlobalKeywords(uint32_t to) { globalKeywords = to; }  // for all programs that are requested from now on
  static uint32_t KeywordsOfQuality(bool isInHall);                    // global keywords for the current quality

 private:
  struct TextureKeyword {
    PropertyId texture;
    std::string keyword;  // defined while the texture is set: HAS_MainTex for _MainTex
  };

  // ---- reading, in ShaderFiles.cpp
  bool ApplyDirective(std::string_view line);  // false if the line isn't one of the engine's directives
  void AppendSource(const std::string& file, const std::string& text, std::string& to);
  void ReadUniform(std::string_view line);               // reads name and default of a uniform
  std::string ExplainLog(const std::string& log) const;  // replaces the compiler's line numbers by files and lines

  // ---- compiling. keywordBits, from the lowest bit on: a bit for each global keyword, for each of the shader's own, and for each
  // texture. isKeywordSet and isTextureSet choose the bits.
  template <class IsKeywordSet, class IsTextureSet>
  uint32_t OwnKeywordBits(IsKeywordSet isKeywordSet, IsTextureSet isTextureSet) const;
  int KindCount() const { return std::max(int(kinds.size()), 1); }  // 1 for a shader without kinds
  bool IsWide(int kind) const;
  std::set<std::string> DefinedWords(uint32_t keywordBits, int kind) const;
  const std::shared_ptr<ShaderProgram>& FindOrCreateProgram(uint32_t keywordBits, int kind);
  std::shared_ptr<ShaderProgram> CreateProgram(uint32_t keywordBits, int kind);

  static inline uint32_t globalKeywords = 0;

  // ---- read from the files
  std::vector<std::string> files;  // names of the source files; line numbers in error messages contain an index into this list
  std::string vertexFile = "surface.vert";
  std::string vertexText;
  std::string fragmentText;
  PropertyBlock defaults;
  Blend blend = Blend::None;
  bool isVolume = false;
  std::vector<std::string> keywords;            // keywords that the shader uses
  std::vector<TextureKeyword> textureKeywords;  // one for each texture
  std::vector<std::string> kinds;               // variants of the shader, which are compiled separately; may be empty
  // Wide shaders draw large triangles. With software rendering, their vertex shader reads the uniforms: see VertexUniforms.h.
  bool isWide = false;                 // for a shader without kinds
  std::vector<std::string> wideKinds;  // for a shader with kinds

  // compiled programs, by a bit mask of keywords and the kind
  std::map<std::pair<uint32_t, int>, std::shared_ptr<ShaderProgram>> programs;
};

}  // namespace engine
