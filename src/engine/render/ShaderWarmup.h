#pragma once
#include <set>
#include <string>
#include "engine/core/Object.h"

namespace engine {

class Shader;

// Compiles shaders before they are needed, a few at a time: otherwise each would delay the frame that first draws with it.
// assets/shaders/early.txt lists them. With software rendering, each takes up to half a second, and the driver caches the results
// on disk: there helper processes compile each shader first, and the game finds it in the cache.
struct ShaderWarmup {
  static void Fork();         // starts the helpers; main() calls it first, since only a program with a single thread can do so
  static void Begin();        // reads the list
  static void CompileNext();  // called in each frame, with the context current

  // Uses one of the interface's shaders with these keywords, without drawing anything visible. The interface sets this function,
  // since it is a higher layer, which the renderer can't call.
  static inline void (*warmUpCanvas)(Ref<Shader> shader, const std::set<std::string>& keywords) = nullptr;
};

}  // namespace engine
