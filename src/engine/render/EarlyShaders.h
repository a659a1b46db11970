#pragma once

namespace engine {

// Shaders are compiled before they are needed, one in a frame, or each would hold up the frame that draws with it first.
// assets/shaders/early.txt lists them.
struct EarlyShaders {
  static void Begin();
  static void CompileNext();  // the context must be current
};

}  // namespace engine
