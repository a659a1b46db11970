#pragma once
#include <string>

namespace engine {

// Software rendering reads the uniforms again for every pixel. This changes the texts of both shaders of a program, so that the
// vertex shader reads them and passes them on to the fragment shader, which is faster for large triangles.
void FetchUniformsPerVertex(std::string& vertex, std::string& fragment);

}  // namespace engine
