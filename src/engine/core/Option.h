#pragma once
#include <string>

namespace engine {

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
  static bool BeginMode();    // calls the handler of the Mode that was given; returns false if there is none
  static std::string Help();  // the list of options that --help prints

  // For handlers: returns a whole number from 0 on, and throws std::invalid_argument for anything else.
  static int ParseNumber(const std::string& value);

 private:
  const char* valueName;
  const char* help;
  Handler handler;
  Kind kind;
};

}  // namespace engine
