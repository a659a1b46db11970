#pragma once
#include <concepts>
#include <string>

// Command-line arguments of scripted runs, read by their names.
struct Automation {
  // Returns the argument after `name`, such as 5 for GetArgument<int>("--count") and "--count 5". Returns T() if it is missing, and
  // throws std::invalid_argument if it can't be read as a T. T: bool, int, float or std::string
  template <class T> static T GetArgument(const std::string& name) {
    static_assert(std::same_as<T, bool> || std::same_as<T, int> || std::same_as<T, float> || std::same_as<T, std::string>);
    T value{};
    Read(name, value);
    return value;
  }

  // Applies the option "--tutorial VersusRace1=2": sets the player's progress to that step, so that earlier tutorials are complete
  // and later ones haven't begun.
  static void CheckCommandLineForTutorial();

 private:
  static void Read(const std::string& name, bool& value);
  static void Read(const std::string& name, int& value);
  static void Read(const std::string& name, float& value);
  static void Read(const std::string& name, std::string& value);
};
