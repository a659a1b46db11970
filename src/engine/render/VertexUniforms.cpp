#include "engine/render/VertexUniforms.h"
#include <map>
#include <regex>
#include <set>
#include "engine/render/ShaderText.h"

namespace engine {

// Software rendering reads uniforms for every pixel, which is slow. So the vertex shader reads them, and passes them on.
//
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

static bool Declares(const std::string& shader, const std::string& declaration) {
  // A blank follows if the uniform has a default value.
  return shader.find(declaration + ";") != shader.npos || shader.find(declaration + " ") != shader.npos;
}

// Turns the fragment shader's uniforms into inputs, and adds them to `types`. Returns the declarations of those that the vertex
// shader doesn't have yet.
static std::string MoveUniforms(std::string& fragment, const std::string& vertex, Types& types) {
  static const std::regex uniform("\\nuniform (float|vec[234]) (\\w+)( = [^;]*)?;");
  std::string declarations;
  for (std::sregex_iterator found(fragment.begin(), fragment.end(), uniform); found != noMatch; ++found) {
    types[found->str(2)] = found->str(1);
    const std::string declaration = "uniform " + found->str(1) + " " + found->str(2);
    if (!Declares(vertex, declaration)) declarations += found->str();
  }
  fragment = std::regex_replace(fragment, uniform, "\nflat in $1 $2;");  // RenameUniforms will rename them
  return declarations;
}

// Adds the members of a uniform block to `types`.
static void AddBlockMembers(const std::string& block, Types& types) {
  static const std::regex member("(float|vec[234]) (\\w+);");
  for (std::sregex_iterator found(block.begin(), block.end(), member); found != noMatch; ++found)
    types[found->str(2)] = found->str(1);
}

// Renames each uniform in the text to its input. Returns the names of those that occur.
static std::set<std::string> RenameUniforms(std::string& text, const Types& types) {
  std::set<std::string> used;
  std::string renamed;
  for (size_t at = 0; at < text.size();) {
    size_t end = at;
    while (end < text.size() && IsInWord(text[end])) ++end;
    const std::string word = text.substr(at, std::max(end - at, size_t(1)));  // other characters are copied one by one

    const bool isUniform = types.contains(word);
    if (isUniform) used.insert(word);
    renamed += isUniform ? InputName(word) : word;
    at += word.size();
  }
  text = renamed;
  return used;
}

// Returns the uniform block of a shader; "" if it has none.
static std::string FrameBlockOf(const std::string& shader) {
  const size_t begin = shader.find("layout(std140) uniform Frame");
  if (begin == shader.npos) return "";
  const size_t end = shader.find("};", begin) + 2;
  return shader.substr(begin, end - begin);
}

// Renames uniforms like RenameUniforms, but leaves the block as it is.
static std::set<std::string> RenameUniformsOutsideOf(const std::string& block, std::string& shader, const Types& types) {
  const size_t begin = shader.find(block);
  std::string before = shader.substr(0, begin);
  std::string after = shader.substr(begin + block.size());
  std::set<std::string> used = RenameUniforms(before, types);
  used.merge(RenameUniforms(after, types));
  shader = before + block + after;
  return used;
}

void FetchUniformsPerVertex(std::string& vertex, std::string& fragment) {
  Types types;
  std::string declarations = MoveUniforms(fragment, vertex, types);

  // Members of the uniform block become inputs as well. The block itself also stays in the fragment shader, for matrices and
  // arrays.
  const std::string block = FrameBlockOf(fragment);
  if (!block.empty() && vertex.find("uniform Frame") == vertex.npos) declarations += "\n" + block;
  AddBlockMembers(block, types);
  const std::set<std::string> used = RenameUniformsOutsideOf(block, fragment, types);

  // Declares an output and an input for each of them. MoveUniforms has already declared the inputs, except for the block's members.
  std::string inputs, assignments;
  for (const std::string& name : used) {
    const std::string input = types[name] + " " + InputName(name) + ";";
    declarations += "\nflat out " + input;
    assignments += "\n  " + InputName(name) + " = " + name + ";";
    const bool isDeclared = fragment.find("flat in " + input) != fragment.npos;
    if (!isDeclared) inputs += "flat in " + input + " ";
  }

  fragment = inputs + "\n" + fragment;  // ShaderProgram adds the #version line later
  const std::string main = "void main()";
  vertex.replace(vertex.find(main), main.size(), "void Corner()");
  vertex += declarations + "\n" + main + " {\n  Corner();" + assignments + "\n}\n";
}

}  // namespace engine
