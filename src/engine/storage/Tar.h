#pragma once
#include <map>
#include <string>
#include <string_view>

namespace engine {

// The contents of an archive as `tar cf` writes it, by path. Only files are read, not links.
using TarFiles = std::map<std::string, std::string>;
TarFiles ReadTar(std::string_view archive);   // throws std::invalid_argument if the archive is damaged or a path leads out of it
std::string WriteTar(const TarFiles& files);  // paths have up to 100 bytes; the same files always give the same archive

}  // namespace engine
