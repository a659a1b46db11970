#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The project's own files, named from assets/ on: beside the program, or in the source folder it was built from.
std::string AssetPath(std::string_view name);                                           // "" when there is no such file
std::string ReadAsset(std::string_view name);                                           // throws when there is none
std::vector<std::string> ListAssets(std::string_view folder, std::string_view ending);  // with folders below, by name

// What the build made beside the program, from its folder on. "" when there is no such file
std::string BuiltPath(std::string_view name);

}  // namespace engine
