#pragma once
#include <string>
#include <vector>

namespace engine {

// The running program as the game sees it. Its frames are in src/app/main.cpp.
struct Program {
  static inline bool isHeadless = false;  // no window, no sound device; frames of 1/60 s, as fast as they come
  static inline int frames = -1;          // ends after so many; -1: goes on
  static inline int frameRate = 60;       // a second, or some more where the screen shows these evenly; 0: as many as it takes
  static inline bool isQuitting = false;
  static inline std::vector<std::string> words;  // of the command line
  static inline int exitCode = 0;                // 0: all went well
  static void Quit(int code = 0) {               // after this frame
    isQuitting = true;
    exitCode = code;
  }
};

// An option of the command line, known from a static in its owner's source file:
//   static const Option race("race", "PROFILE", "begins with a race", [](const std::string& profile) { … }, Option::Mode);
// What a setting throws ends the program with that text. A mode takes the place of the game's first scene: it is called
// once everything stands, before the first frame.
class Option {
 public:
  enum Kind { Setting, Mode };
  using Take = void (*)(const std::string& value);
  Option(const char* name, const char* value, const char* help, Take take, Kind kind = Setting);  // value: "" for none

  // Calls the settings. What was wrong is a std::invalid_argument; asked for help, it prints the options and quits.
  static void Read(int count, const char* const* words);
  static bool BeginMode();  // false: none was asked for
  static std::string Help();

 private:
  const char *name, *value, *help;
  Take take;
  Kind kind;
};

}  // namespace engine
