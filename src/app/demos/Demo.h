#pragma once
#include <string>
#include <string_view>
#include <utility>

// A scene to look at outside the game: ./play --demo NAME --picture out.png. Demos register themselves; define one as a static in
// its source file: static const Demo drawing("drawing", "what it shows", &Begin);
class Demo {
 public:
  // Creates the scene, and returns the time in seconds at which --picture takes its picture. choice: the text after the demo's
  // name, as in --demo drawing:rain
  using Begin = float (*)(const std::string& choice);
  Demo(const char* name, const char* description, Begin begin);

  static const Demo* Find(std::string_view name);
  static std::string List();

  const char* name;
  const char* description;
  Begin begin;

 private:
  const Demo* next;  // in the list of all demos
};

// Splits a choice such as "gtx@front" at its "@". Missing parts are replaced by the defaults.
std::pair<std::string, std::string> SplitChoice(const std::string& choice, const char* defaultFirst, const char* defaultSecond);
