#pragma once
#include <string>

namespace engine {

// The language that the player's system is set to, as "pt_BR"; "" when it doesn't say.
std::string SystemLanguage();

}  // namespace engine
