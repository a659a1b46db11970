#include "app/demos/Demo.h"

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
  std::string list;
  for (auto& [name, description] : lines) {
    // Indents the further lines of a description like its first one.
    size_t lineEnd = description.find('\n');
    while (lineEnd != description.npos) {
      description.insert(lineEnd + 1, 14, ' ');
      lineEnd = description.find('\n', lineEnd + 1);
    }
    list += "  " + name + std::string(12 - std::min<size_t>(name.size(), 11), ' ') + description + "\n";
  }
  return list;
}
