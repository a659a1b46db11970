#pragma once
#include <string>
#include <string_view>

// Something to look at apart from the game: ./play --demo NAME --picture out.png. It makes itself known by standing in a
// source file: static const Demo drawing("drawing", "what it shows", &Begin);
class Demo {
 public:
  // Sets up the scene and says after how many seconds its picture is best. choice: what stands behind the name, as in
  // --demo drawing:rain
  using Begin = float (*)(const std::string& choice);
  Demo(const char* name, const char* about, Begin begin);

  static const Demo* Find(std::string_view name);
  static std::string List();

  const char *name, *about;
  Begin begin;

 private:
  const Demo* next;
};
