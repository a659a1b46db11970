#include "app/demos/Demo.h"
#include "engine/core/Split.h"

// Head of the linked list of all demos. Unlike a vector, it is ready before the constructors of static objects run.
static const Demo* first = nullptr;

Demo::Demo(const char* name, const char* description, Begin begin)
    : name(name), description(description), begin(begin), next(std::exchange(first, this)) {}

const Demo* Demo::Find(std::string_view name) {
  for (const Demo* demo = first; demo; demo = demo->next)
    if (demo->name == name) return demo;
  return nullptr;
}

std::string Demo::List() {
  std::map<std::string, std::string> descriptions;  // by name, in alphabetical order
  for (const Demo* demo = first; demo; demo = demo->next) descriptions[demo->name] = demo->description;

  constexpr size_t indentation = 14;  // of the descriptions
  std::string list;
  for (auto& [name, description] : descriptions) {
    std::string leftColumn = "  " + name + " ";
    leftColumn.resize(std::max(leftColumn.size(), indentation), ' ');
    for (const std::string& line : engine::Split(description, '\n')) {
      list += leftColumn + line + "\n";
      leftColumn.assign(indentation, ' ');
    }
  }
  return list;
}

std::pair<std::string, std::string> SplitChoice(const std::string& choice, const char* defaultFirst, const char* defaultSecond) {
  const size_t separator = choice.find('@');
  const std::string before = choice.substr(0, separator);
  const std::string after = separator == choice.npos ? "" : choice.substr(separator + 1);
  return {before.empty() ? defaultFirst : before, after.empty() ? defaultSecond : after};
}
