#pragma once
#include <string>
#include <vector>

namespace engine {

// The running program as the game sees it. The frame loop is in src/app/main.cpp.
struct Program {
  static inline bool isHeadless = false;  // no window and no sound device; frames of 1/60 s, run as fast as possible
  static inline int frameLimit = -1;      // frames after which the program ends; -1: no limit
  static inline int frameRate = 60;       // per second, or slightly more to suit the display's refresh rate; 0: no limit
  static inline bool isQuitting = false;
  static inline std::vector<std::string> arguments;  // of the command line, with the program's name
  static inline int exitCode = 0;                    // 0: success
  static void Quit(int code = 0) {                   // ends the program after this frame
    isQuitting = true;
    exitCode = code;
  }
};

// A command-line option, registered by a static object in the source file that uses it:
//   static const Option race("race", "PROFILE", "begins with a race", [](const std::string& profile) { … }, Option::Mode);
// An exception of a Setting ends the program with its message. A Mode replaces the game's first scene: it is called after
// initialisation, before the first frame.
class Option {
 public:
  enum Kind { Setting, Mode };
  using Handler = void (*)(const std::string& value);
  // value: its name in the help, "" if the option takes none
  Option(const char* name, const char* value, const char* help, Handler handler, Kind kind = Setting);

  // Parses the command line and applies the settings. Throws std::invalid_argument for errors; --help prints the options and quits.
  static void Parse(int count, const char* const* arguments);
  static bool BeginMode();  // false if no Mode was given
  static std::string Help();

 private:
  const char* name;
  const char* value;  // name of its value in the help; "": it takes none
  const char* help;
  Handler handler;
  Kind kind;
};

}  // namespace engine
