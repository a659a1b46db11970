#pragma once
#include <set>
#include <string>
#include "engine/core/Object.h"

namespace engine {

class Shader;

// Compiles the shaders in assets/shaders/early.txt before they are needed. Otherwise each would delay the frame that first draws
// with it. With software rendering, a shader takes up to half a second. So helper processes compile it first, and the game then
// finds the result in the driver's disk cache.
struct ShaderWarmup {
  static void Fork();         // starts the helpers; main() calls it first, since only a program with a single thread can do so
  static void Begin();        // reads the list
  static void CompileNext();  // called in each frame, with the context current

  // Uses one of the interface's shaders with these keywords, without drawing anything visible. The interface sets this function,
  // since it is a higher layer, which the renderer can't call.
  static inline void (*warmUpCanvas)(Ref<Shader> shader, const std::set<std::string>& keywords) = nullptr;
};

}  // namespace engine
