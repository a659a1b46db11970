#pragma once
#include <string>
#include <string_view>
#include <utility>

// The time from a demo's start until the option --picture takes its picture.
struct PictureAfter {
  float seconds;
};

// A scene to look at outside the game: ./play --demo NAME --picture out.png. Demos register themselves. Each one is a static object
// in its source file:
//   static const Demo drawing("drawing", "what it shows", &Begin);
class Demo {
 public:
  // Creates the scene. choice: the text after the demo's name, as in --demo drawing:rain
  using Begin = PictureAfter (*)(const std::string& choice);
  Demo(const char* name, const char* description, Begin begin);

  static const Demo* Find(std::string_view name);  // null if there is none
  static std::string List();                       // names and descriptions of all demos, one below the other

  const char* name;
  const char* description;
  Begin begin;

 private:
  const Demo* next;  // in the list of all demos
};

// Splits a choice such as "gtx@front" at its "@". Missing parts are replaced by the defaults.
std::pair<std::string, std::string> SplitChoice(const std::string& choice, const char* defaultFirst, const char* defaultSecond);
