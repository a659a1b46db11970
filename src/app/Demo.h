#pragma once
#include <string>
#include <string_view>

// Something to look at apart from the game: ./play --demo NAME --picture out.png. It makes itself known by standing in a
// source file: static const Demo drawing("drawing", "what it shows", &Begin);
class Demo {
 public:
  // Sets up the scene, before the first frame; choice is what was asked for behind the name: --demo drawing:rain
  using Begin = void (*)(const std::string& choice);
  Demo(const char* name, const char* about, Begin begin, float seconds = 1);

  static const Demo* Find(std::string_view name);
  static std::string List();

  const char *name, *about;
  Begin begin;
  float seconds;                                       // until its picture is taken, unless the choice says otherwise

 private:
  const Demo* next;
};
