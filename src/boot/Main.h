#pragma once
#include "engine/core/NotBuilt.h"

// The component that starts the game and stays for all of its run.
class Main {
 public:
  static void OpenExternalURL(const std::string&) { engine::NotBuilt("Main::OpenExternalURL"); }
};
