#include "engine/render/VertexUniforms.h"
#include <map>
#include <regex>
#include <set>

namespace engine {

// In the fragment shader, each uniform becomes an input with the prefix "corner". The vertex shader's main function is renamed to
// Corner; a new one calls it, and then copies the uniforms to these inputs.
void FetchUniformsPerVertex(std::string& vertex, std::string& fragment) {
  static const std::regex blockMember("(float|vec[234]) (\\w+);"), uniform("\\nuniform (float|vec[234]) (\\w+)( = [^;]*)?;");
  std::map<std::string, std::string, std::less<>> types;
  std::string declarations, assignments;
  const std::sregex_iterator none;
  for (std::sregex_iterator found(fragment.begin(), fragment.end(), uniform); found != none; ++found) {
    types[found->str(2)] = found->str(1);
    const std::string declaration = "uniform " + found->str(1) + " " + found->str(2);
    if (vertex.find(declaration + ";") == std::string::npos && vertex.find(declaration + " ") == std::string::npos)
      declarations += found->str();
  }
  fragment = std::regex_replace(fragment, uniform, "\nflat in $1 $2;");

  // The uniform block stays there as well, for matrices and arrays.
  const size_t from = fragment.find("layout(std140) uniform Frame");
  const size_t to = from == std::string::npos ? from : fragment.find("};", from);
  if (from != std::string::npos) {
    const std::string frame = fragment.substr(from, to + 2 - from);
    if (vertex.find("uniform Frame") == std::string::npos) declarations += "\n" + frame;
    for (std::sregex_iterator found(frame.begin(), frame.end(), blockMember); found != none; ++found)
      types[found->str(2)] = found->str(1);
  }

  std::set<std::string> used;
  std::string renamed, inputs;
  for (size_t at = 0; at < fragment.size();) {
    size_t end = at;
    while (end < fragment.size() && (std::isalnum(static_cast<unsigned char>(fragment[end])) || fragment[end] == '_')) ++end;
    const std::string word = fragment.substr(at, std::max(end - at, size_t(1)));
    const bool isPassedOn = (at < from || at > to) && types.count(word);
    if (isPassedOn) used.insert(word);
    renamed += isPassedOn ? "corner" + word : word;
    at += word.size();
  }
  fragment = renamed;
  for (const std::string& name : used) {
    declarations += "\nflat out " + types[name] + " corner" + name + ";";
    assignments += "\n  corner" + name + " = " + name + ";";
    if (fragment.find("flat in " + types[name] + " corner" + name + ";") == std::string::npos)
      inputs += "flat in " + types[name] + " corner" + name + "; ";
  }
  fragment = inputs + "\n" + fragment;
  const std::string main = "void main()";
  vertex.replace(vertex.find(main), main.size(), "void Corner()");
  vertex += declarations + "\n" + main + " {\n  Corner();" + assignments + "\n}\n";
}

}  // namespace engine
