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

// A command-line option, registered by a static object in the source file that uses it:
//   static const Option race("race", "PROFILE", "begins with a race", [](const std::string& profile) { … }, Option::Mode);
class Option {
 public:
  enum Kind {
    Setting,  // called while the command line is parsed; an exception ends the program with its message
    Mode      // replaces the game's first scene; called after initialization, before the first frame
  };
  using Handler = void (*)(const std::string& value);
  // valueName: name of the value in the help, such as "PROFILE"; "" if the option takes none
  Option(const char* name, const char* valueName, const char* help, Handler handler, Kind kind = Setting);

  // Parses the command line and applies the settings. Throws std::invalid_argument for errors; --help prints the options and quits.
  static void Parse(int count, const char* const* arguments);
  static bool BeginMode();  // calls the handler of the Mode that was given; returns false if there is none
  static std::string Help();

 private:
  const char* name;
  const char* valueName;
  const char* help;
  Handler handler;
  Kind kind;
};

}  // namespace engine
