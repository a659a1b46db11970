#pragma once
#include "engine/core/Scene.h"

namespace engine {

// Reports crashes from the moment when this component is enabled. A crash writes its signal and the call stack to standard error
// and to the log, which is then kept as crash.txt: see LogFile. Then the program ends as it would without this component. Nothing
// is sent.
class CrashReporter : public Component {
 public:
  static void Install();  // starts reporting; to be called directly by programs without scenes
  void AtEnable() override { Install(); }
};

}  // namespace engine
