#pragma once
#include <set>
#include <string>
#include <string_view>

namespace engine {

// Reduces a shader's text to what is needed if these names are defined: removes comments, the inactive branches of #if, and unused
// functions. Line numbers stay the same. Shaders with equal results need to be compiled only once.
std::string Preprocess(const std::string& text, const std::set<std::string>& defined);

// Returns the end of the word that begins at this position. Words consist of letters, digits and underscores. Returns the position
// itself if it has another character.
size_t WordEnd(std::string_view text, size_t begin);

}  // namespace engine
