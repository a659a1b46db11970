#pragma once
#include <set>
#include <string>

namespace engine {

// Reduces a shader's text to what is needed when these words are defined: without inactive branches of #if, comments and unused
// functions. Line numbers stay the same. Shaders with equal results need to be compiled only once.
std::string Preprocess(const std::string& text, const std::set<std::string>& defined);

bool IsInWord(char c);  // a letter, a digit or an underscore

}  // namespace engine
