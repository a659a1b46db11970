/*
 * Rewrites the text of a vertex and a fragment shader so that float and vector uniforms reach the
 * fragments as flat inputs. It collects the uniforms' names and types, renames their uses in the
 * fragment shader, and then wraps the vertex shader's main in a new one that copies the values.
 * For example, a vec3 tint is handed on as cornertint.
 */
#include "engine/render/CornerValues.h"
#include <map>
#include <regex>
#include <set>

namespace engine {

void FetchAtCorners(std::string& vertex, std::string& fragment) {
  static const std::regex member("(float|vec[234]) (\\w+);"), value("\\nuniform (float|vec[234]) (\\w+)( = [^;]*)?;");
  std::map<std::string, std::string, std::less<>> types;
  std::string declared, handedOn;
  const std::sregex_iterator none;
  for (std::sregex_iterator found(fragment.begin(), fragment.end(), value); found != none; ++found) {
    types[found->str(2)] = found->str(1);
    const std::string known = "uniform " + found->str(1) + " " + found->str(2);
    // The name may be followed by a semicolon or by a default value; checking for both keeps glow
    // from matching glowing.
    if (vertex.find(known + ";") == std::string::npos && vertex.find(known + " ") == std::string::npos) declared += found->str();
  }
  fragment = std::regex_replace(fragment, value, "\nflat in $1 $2;");

  // The uniform block stays there as well, for matrices and arrays.
  const size_t from = fragment.find("layout(std140) uniform Frame");
  const size_t to = from == std::string::npos ? from : fragment.find("};", from);
  if (from != std::string::npos) {
    const std::string frame = fragment.substr(from, to + 2 - from);
    if (vertex.find("uniform Frame") == std::string::npos) declared += "\n" + frame;
    for (std::sregex_iterator found(frame.begin(), frame.end(), member); found != none; ++found)
      types[found->str(2)] = found->str(1);
  }

  std::set<std::string> used;
  std::string renamed, inputs;
  for (size_t at = 0; at < fragment.size();) {
    size_t end = at;
    while (end < fragment.size() && (std::isalnum(static_cast<unsigned char>(fragment[end])) || fragment[end] == '_')) ++end;
    // A character outside a word is taken alone, so that the loop advances.
    const std::string word = fragment.substr(at, std::max(end - at, size_t(1)));
    const bool isHandedOn = (at < from || at > to) && types.count(word);
    // The declarations rewritten above contain the name too, so plain uniforms are handed on even
    // if nothing else uses them, but members of Frame only if named outside the block.
    if (isHandedOn) used.insert(word);
    renamed += isHandedOn ? "corner" + word : word;
    at += word.size();
  }
  fragment = renamed;
  for (const std::string& name : used) {
    declared += "\nflat out " + types[name] + " corner" + name + ";";
    handedOn += "\n  corner" + name + " = " + name + ";";
    if (fragment.find("flat in " + types[name] + " corner" + name + ";") == std::string::npos)
      inputs += "flat in " + types[name] + " corner" + name + "; ";
  }
  fragment = inputs + "\n" + fragment;
  const std::string main = "void main()";
  // The vertex shader must contain exactly this text, or replace throws std::out_of_range.
  vertex.replace(vertex.find(main), main.size(), "void Corner()");
  vertex += declared + "\n" + main + " {\n  Corner();" + handedOn + "\n}\n";
}

}  // namespace engine
