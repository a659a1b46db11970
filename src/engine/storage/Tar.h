#pragma once
#include <map>
#include <string>
#include <string_view>

namespace engine {

// Files in one, as `tar cf` writes them: by their paths, with folders in them.
using TarFiles = std::map<std::string, std::string>;
TarFiles ReadTar(std::string_view archive);   // std::invalid_argument when it is damaged, or a path leads out of it
std::string WriteTar(const TarFiles& files);  // paths of up to 100 bytes; the same files always give the same archive

}  // namespace engine
