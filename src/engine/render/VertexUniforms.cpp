#include "engine/render/VertexUniforms.h"
#include <map>
#include <regex>
#include <set>
#include "engine/render/ShaderText.h"

namespace engine {

// Example of a fragment shader:                       and what it becomes:
//   uniform float wet;                                  flat in float cornerwet;
//   void main() { result = vec4(wet); }                 void main() { result = vec4(cornerwet); }
// The vertex shader's main function is renamed to Corner, and this is added to its end:
//   uniform float wet;
//   flat out float cornerwet;
//   void main() { Corner(); cornerwet = wet; }

using Types = std::map<std::string, std::string, std::less<>>;  // types of uniforms, by the uniforms' names
static const std::sregex_iterator noMatch;

// Returns the name under which the vertex shader passes a uniform on. A corner is a vertex of a triangle.
static std::string InputName(const std::string& uniform) { return "corner" + uniform; }

// ---- uniforms

static bool Declares(const std::string& shader, const std::string& declaration) {
  // A blank follows if the uniform has a default value.
  return shader.find(declaration + ";") != shader.npos || shader.find(declaration + " ") != shader.npos;
}

// Moves the declarations of uniforms to the end of the vertex shader, which may have some of them already. Returns their types.
static Types MoveUniforms(std::string& fragment, std::string& vertex) {
  static const std::regex uniform("\\nuniform (float|vec[234]) (\\w+)( = [^;]*)?;");
  Types types;
  for (std::sregex_iterator found(fragment.begin(), fragment.end(), uniform); found != noMatch; ++found) {
    const std::string type = found->str(1), name = found->str(2);
    types[name] = type;
    if (!Declares(vertex, "uniform " + type + " " + name)) vertex += found->str();
  }
  fragment = std::regex_replace(fragment, uniform, "\n");
  return types;
}

// Returns the uniform block of a shader; "" if it has none.
static std::string FrameBlockOf(const std::string& shader) {
  const size_t begin = shader.find("layout(std140) uniform Frame");
  if (begin == shader.npos) return "";
  const size_t end = shader.find("};", begin) + 2;
  return shader.substr(begin, end - begin);
}

// Returns the types of a uniform block's members, except for matrices and arrays.
static Types TypesInBlock(const std::string& block) {
  static const std::regex member("(float|vec[234]) (\\w+);");
  Types types;
  for (std::sregex_iterator found(block.begin(), block.end(), member); found != noMatch; ++found)
    types[found->str(2)] = found->str(1);
  return types;
}

// ---- inputs

// Returns the text with inputs in place of the uniforms, and adds the names of these uniforms to `used`.
static std::string WithInputs(const std::string& text, const Types& uniforms, std::set<std::string>& used) {
  std::string result;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::max(WordEnd(text, at), at + 1);  // other characters are copied one by one
    const std::string word = text.substr(at, end - at);
    const bool isUniform = uniforms.contains(word);
    if (isUniform) used.insert(word);
    result += isUniform ? InputName(word) : word;
    at = end;
  }
  return result;
}

void FetchUniformsPerVertex(std::string& vertex, std::string& fragment) {
  const std::string main = "void main()";
  vertex.replace(vertex.find(main), main.size(), "void Corner()");

  // The fragment shader keeps its uniform block, for the matrices and arrays. The other members are passed on like other uniforms.
  Types uniforms = MoveUniforms(fragment, vertex);
  const std::string block = FrameBlockOf(fragment);
  uniforms.merge(TypesInBlock(block));
  if (!block.empty() && FrameBlockOf(vertex).empty()) vertex += "\n" + block;

  const size_t blockBegin = fragment.find(block);  // 0 if there is no block, since `block` is "" then
  std::set<std::string> used;
  const std::string beforeBlock = WithInputs(fragment.substr(0, blockBegin), uniforms, used);
  const std::string afterBlock = WithInputs(fragment.substr(blockBegin + block.size()), uniforms, used);

  std::string inputs, outputs, assignments;
  for (const std::string& name : used) {
    const std::string declaration = uniforms[name] + " " + InputName(name) + ";";
    inputs += "flat in " + declaration + " ";
    outputs += "\nflat out " + declaration;
    assignments += "\n  " + InputName(name) + " = " + name + ";";
  }
  vertex += outputs + "\n" + main + " {\n  Corner();" + assignments + "\n}\n";
  fragment = inputs + "\n" + beforeBlock + block + afterBlock;
}

}  // namespace engine
