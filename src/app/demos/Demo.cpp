#include "app/demos/Demo.h"
#include "engine/core/Split.h"

// Head of the linked list of all demos.
static const Demo* first = nullptr;

Demo::Demo(const char* name, const char* description, Begin begin)
    : name(name), description(description), begin(begin), next(std::exchange(first, this)) {}

const Demo* Demo::Find(std::string_view name) {
  for (const Demo* demo = first; demo; demo = demo->next)
    if (demo->name == name) return demo;
  return nullptr;
}

std::string Demo::List() {
  std::map<std::string, std::string> lines;
  for (const Demo* demo = first; demo; demo = demo->next) lines[demo->name] = demo->description;
  constexpr size_t descriptionColumn = 14;
  std::string list;
  for (auto& [name, description] : lines) {
    std::string column = "  " + name + " ";
    column.resize(std::max(column.size(), descriptionColumn), ' ');
    for (const std::string& line : engine::Split(description, '\n')) {
      list += column + line + "\n";
      column.assign(descriptionColumn, ' ');
    }
  }
  return list;
}

std::pair<std::string, std::string> SplitChoice(const std::string& choice, const char* defaultFirst, const char* defaultSecond) {
  const size_t separator = choice.find('@');
  const std::string firstPart = choice.substr(0, separator);
  const std::string secondPart = separator == choice.npos ? "" : choice.substr(separator + 1);
  return {firstPart.empty() ? defaultFirst : firstPart, secondPart.empty() ? defaultSecond : secondPart};
}
