#pragma once
#include <set>
#include <string>

namespace engine {

// What is left of a shader's text when only these words are defined: no other branches of #if, no comments, no functions that
// nobody calls. Lines keep their numbers. Two that come out alike need to be compiled only once.
std::string WhatRuns(const std::string& text, const std::set<std::string>& defined);

}  // namespace engine
