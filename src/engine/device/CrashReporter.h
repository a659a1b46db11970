#pragma once
#include "engine/core/Scene.h"

namespace engine {

// Component that reports crashes from when it is enabled: a crash adds its cause and the stack to the log, which is kept; see
// LogFile. Both are also printed. The program then ends as it would have done. Nothing is sent.
class CrashReporter : public Component {
 public:
  static void Install();  // the same for programs without scenes
  void AtEnable() override { Install(); }
};

}  // namespace engine
