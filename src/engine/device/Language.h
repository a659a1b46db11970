#pragma once
#include <string>

namespace engine {

// The system's language, such as "pt_BR"; "" if it isn't set.
std::string SystemLanguage();

}  // namespace engine
