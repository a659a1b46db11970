#pragma once
#include <set>
#include <string>
#include "engine/core/Object.h"

namespace engine {

// Shaders are compiled before they are needed, one in a frame, or each would hold up the frame that draws with it first.
// assets/shaders/early.txt lists them. Where the processor draws, compiling one takes up to half a second, and the driver keeps what
// came of it on the disk: there other processes compile each first, and the game finds it done.
struct EarlyShaders {
  static void Fork();  // that process; while the program has only one thread
  static void Begin();
  static void CompileNext();  // the context must be current

  // The interface, which lies above, tells here how it draws nothing with a shader of its own, with these words defined.
  static inline void (*rehearseCanvas)(Ref<class Shader> shader, const std::set<std::string>& words) = nullptr;
};

}  // namespace engine
