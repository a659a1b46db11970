#pragma once
#include <string>
#include <type_traits>

// What scripted runs tell the game on the command line.
struct Automation {
  // The word behind that one, as a bool, int, float or text; without one, or for any other type, nothing: T().
  // A word that is no such value is a std::invalid_argument.
  template <class T> static T GetArgument(const std::string& name) {
    T value{};
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, int> || std::is_same_v<T, float> || std::is_same_v<T, std::string>)
      Read(name, value);
    return value;
  }
  // --tutorial VersusRace1=2 puts the player at that step of the lessons: those before it are done, those behind it have yet to come.
  static void CheckCommandLineForTutorial();

 private:
  static void Read(const std::string& name, bool& value);
  static void Read(const std::string& name, int& value);
  static void Read(const std::string& name, float& value);
  static void Read(const std::string& name, std::string& value);
};
