#pragma once
#include <string>

namespace engine {

// A rasteriser without a card fetches each number of a uniform for every pixel anew. This changes a program so that the
// corners of triangles fetch them, and their pixels get them from there: a gain where triangles are large.
void FetchAtCorners(std::string& vertex, std::string& fragment);

}  // namespace engine
