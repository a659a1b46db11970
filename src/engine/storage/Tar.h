#pragma once
#include <map>
#include <string>
#include <string_view>

namespace engine {

// The contents of an archive as `tar cf` writes it, by path. Only files are read, not links.
using TarFiles = std::map<std::string, std::string>;
TarFiles ReadTar(std::string_view archive);  // throws std::invalid_argument if the archive is damaged or a path leads out of it
// The same files always give the same archive. Throws std::invalid_argument for a path of more than 100 bytes.
std::string WriteTar(const TarFiles& files);

}  // namespace engine
