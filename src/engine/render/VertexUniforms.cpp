#include "engine/render/VertexUniforms.h"
#include <map>
#include <regex>
#include <set>

namespace engine {

using Types = std::map<std::string, std::string, std::less<>>;  // of uniforms, by name
static const std::sregex_iterator noMatch;

// Turns the fragment shader's uniforms into inputs. Returns the declarations of those that the vertex shader doesn't have yet.
static std::string MoveUniforms(std::string& fragment, const std::string& vertex, Types& types) {
  static const std::regex uniform("\\nuniform (float|vec[234]) (\\w+)( = [^;]*)?;");
  std::string declarations;
  for (std::sregex_iterator found(fragment.begin(), fragment.end(), uniform); found != noMatch; ++found) {
    types[found->str(2)] = found->str(1);
    const std::string declaration = "uniform " + found->str(1) + " " + found->str(2);
    if (vertex.find(declaration + ";") == std::string::npos && vertex.find(declaration + " ") == std::string::npos)
      declarations += found->str();
  }
  fragment = std::regex_replace(fragment, uniform, "\nflat in $1 $2;");
  return declarations;
}

static void AddBlockMembers(const std::string& block, Types& types) {
  static const std::regex member("(float|vec[234]) (\\w+);");
  for (std::sregex_iterator found(block.begin(), block.end(), member); found != noMatch; ++found)
    types[found->str(2)] = found->str(1);
}

// Adds the prefix to each uniform outside of the uniform block, which reaches from blockBegin to blockEnd. Returns their names.
static std::set<std::string> AddPrefixes(std::string& fragment, size_t blockBegin, size_t blockEnd, const Types& types) {
  const auto isWordCharacter = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
  std::set<std::string> used;
  std::string renamed;
  for (size_t at = 0; at < fragment.size();) {
    size_t end = at;
    while (end < fragment.size() && isWordCharacter(fragment[end])) ++end;
    const std::string word = fragment.substr(at, std::max(end - at, size_t(1)));
    const bool isPassedOn = (at < blockBegin || at > blockEnd) && types.count(word);
    if (isPassedOn) used.insert(word);
    renamed += isPassedOn ? "corner" + word : word;
    at += word.size();
  }
  fragment = renamed;
  return used;
}

// In the fragment shader, each uniform becomes an input with the prefix "corner". The vertex shader's main function is renamed to
// Corner; a new one calls it, and then copies the uniforms to these inputs.
void FetchUniformsPerVertex(std::string& vertex, std::string& fragment) {
  Types types;
  std::string declarations = MoveUniforms(fragment, vertex, types);

  // The uniform block stays there as well, for matrices and arrays.
  const size_t blockBegin = fragment.find("layout(std140) uniform Frame");
  const size_t blockEnd = blockBegin == std::string::npos ? blockBegin : fragment.find("};", blockBegin);
  if (blockBegin != std::string::npos) {
    const std::string block = fragment.substr(blockBegin, blockEnd + 2 - blockBegin);
    if (vertex.find("uniform Frame") == std::string::npos) declarations += "\n" + block;
    AddBlockMembers(block, types);
  }

  std::string inputs, assignments;
  for (const std::string& name : AddPrefixes(fragment, blockBegin, blockEnd, types)) {
    const std::string corner = types[name] + " corner" + name + ";";
    declarations += "\nflat out " + corner;
    assignments += "\n  corner" + name + " = " + name + ";";
    if (fragment.find("flat in " + corner) == std::string::npos) inputs += "flat in " + corner + " ";
  }
  fragment = inputs + "\n" + fragment;
  const std::string main = "void main()";
  vertex.replace(vertex.find(main), main.size(), "void Corner()");
  vertex += declarations + "\n" + main + " {\n  Corner();" + assignments + "\n}\n";
}

}  // namespace engine
