#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>
#include "engine/render/Material.h"

namespace engine {

class ShaderProgram;

// A shader's text from assets/shaders/, with what its first lines say of it; see the README there. It lasts for the
// whole run, and is compiled for each set of keywords when first drawn with it.
class Shader : public Object {
 public:
  static Ref<Shader> Find(std::string_view name);  // none when no file bears it
  static std::vector<std::string> Names();
  static Ref<Shader> Default();  // of materials without one, and of what doesn't compile
  Shader(std::string name, const std::string& file, const std::string& text);  // throws when it includes what is not there
  ~Shader() override;

  const std::string name;
  enum class Blend { None, Over, Add, Multiply };  // None: solid. All others test depth and leave it
  Blend GetBlend() const { return blend; }
  bool IsForMeshes() const { return vertexFile == "surface.vert"; }
  bool IsForParticles() const { return vertexFile == "particle.vert"; }
  bool IsForRibbons() const { return vertexFile == "ribbon.vert"; }
  bool IsForSky() const { return vertexFile == "sky.vert"; }
  bool IsForScreen() const { return vertexFile == "screen.vert" || vertexFile == "finish.vert"; }
  bool IsForCanvases() const { return vertexFile == "interface.vert"; }
  bool IsVolume() const { return isVolume; }  // drawn by its inner faces, whatever stands before them
  bool HasProperty(int id) const { return defaults.Find(id); }
  const ShaderValues::Value* Default(int id) const { return defaults.Find(id); }

  // Compiled for some keywords and one of its kinds, such as a Surface. The context must be current. What has a fault is
  // logged with its place, and the default shader stands in.
  ShaderProgram& Compiled(const std::vector<std::string>& keywords, int kind = 0);
  void WarmUp(bool withEverything = false);  // compiles all its kinds; with every keyword and texture, if asked
  // with these defined, and those of the present quality; isNew: it wasn't there
  ShaderProgram& Compile(const std::set<std::string>& words, bool& isNew);
  void ForgetPrograms() { programs.clear(); }
  static void ForgetAll();
  // Those that only their first picture compiled, as "name: words". They belong into assets/shaders/early.txt.
  static const std::vector<std::string>& CompiledLate();
  static void LeaveOut(uint32_t parts) { leftOut = parts; }  // of all shaders, from here on
  enum Part {
    Clouds = 1,
    Halo = 2,
    SoftShadows = 4,
    Lamps = 8,
    Blur = 16,
    LampsApart = 32,
    World = 64,
    OpenAir = 128,
    Roadside = 256
  };
  static uint32_t BeyondQuality(bool isInHall);  // the parts that a picture of the present quality does without
  ShaderProgram& Compiled(const Material& material, const ShaderValues* block, int kind);

 private:
  static inline uint32_t leftOut = 0;
  const std::shared_ptr<ShaderProgram>& Get(uint32_t bits, int kind);
  std::shared_ptr<ShaderProgram> Make(uint32_t bits, int kind);
  void Add(const std::string& file, const std::string& text, std::string& to);
  void ReadValue(std::string_view line);              // its name, and what it is when nobody sets it
  std::string Explain(const std::string& log) const;  // with files and lines in place of the compiler's numbers

  std::vector<std::string> files;  // by the number that the compiler is told
  std::string vertexFile = "surface.vert", vertex, fragment;
  PropertyBlock defaults;
  Blend blend = Blend::None;
  bool isVolume = false;
  std::vector<std::string> keywords;                  // those that make a difference
  std::vector<std::pair<int, std::string>> textures;  // "HAS_x" is one too, while the texture _x is set
  std::vector<std::string> kinds;                     // it is compiled for each apart
  std::vector<std::string> wide;                      // those drawn in large triangles; "" where there are no kinds
  std::map<std::pair<uint32_t, int>, std::shared_ptr<ShaderProgram>> programs;  // by a bit for each keyword, and the kind
};

}  // namespace engine
