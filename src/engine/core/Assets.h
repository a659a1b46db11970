#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Files of the folder assets/, named by their path below it. The folder beside the program is used if there is one, otherwise that
// of the source tree.
std::string AssetPath(std::string_view name);  // the full path of a file; "" if there is none
std::string ReadAsset(std::string_view name);  // throws if the file is missing
std::vector<std::string> ListAssets(std::string_view folder, std::string_view suffix);  // recursive, sorted by name

// Returns the path of a file that the build created beside the program, or "" if it is missing.
std::string BuiltPath(std::string_view name);

}  // namespace engine
