#pragma once
#include <string>

namespace engine {

// Software rendering reads the uniforms again for every pixel. This changes a program so that the vertex shader reads them and
// hands them on to the pixels, which is faster for large triangles.
void FetchAtCorners(std::string& vertex, std::string& fragment);

}  // namespace engine
