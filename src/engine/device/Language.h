#pragma once
#include <string>

namespace engine {

// Returns the system's language, such as "pt_BR"; "" if it isn't set.
std::string SystemLanguage();

}  // namespace engine
