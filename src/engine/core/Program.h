#pragma once
#include <string>
#include <vector>

namespace engine {

// The running program as the game sees it. The frame loop is in src/app/main.cpp.
struct Program {
  // ---- settings
  static inline bool isHeadless = false;  // no window and no sound device; frames of 1/60 s, run as fast as possible
  static inline int frameLimit = -1;      // frames after which the program ends; -1: no limit
  static inline int frameRate = 60;       // frames per second, or slightly more to suit the display's refresh rate; 0: no limit

  // ---- state: only to be read
  static inline std::vector<std::string> arguments;  // the command line, beginning with the program's name
  static inline bool isQuitting = false;
  static inline int exitCode = 0;  // 0: success

  static void Quit(int code = 0) {  // ends the program after this frame
    isQuitting = true;
    exitCode = code;
  }
};

}  // namespace engine
