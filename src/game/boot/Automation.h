#pragma once
#include <string>
#include <type_traits>

// Command-line arguments of scripted runs.
struct Automation {
  // Returns the argument after `name` as a bool, int, float or text. If it is missing, or for other types: T(). Throws
  // std::invalid_argument if the text is no such value.
  template <class T> static T GetArgument(const std::string& name) {
    T value{};
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, int> || std::is_same_v<T, float> || std::is_same_v<T, std::string>)
      Read(name, value);
    return value;
  }
  // "--tutorial VersusRace1=2" sets the player's progress to that step: earlier tutorials are complete, later ones haven't begun.
  static void CheckCommandLineForTutorial();

 private:
  static void Read(const std::string& name, bool& value);
  static void Read(const std::string& name, int& value);
  static void Read(const std::string& name, float& value);
  static void Read(const std::string& name, std::string& value);
};
