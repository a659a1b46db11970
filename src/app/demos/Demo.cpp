#include "app/demos/Demo.h"

static const Demo* first = nullptr;

Demo::Demo(const char* name, const char* about, Begin begin)
    : name(name), about(about), begin(begin), next(std::exchange(first, this)) {}

const Demo* Demo::Find(std::string_view name) {
  for (const Demo* demo = first; demo; demo = demo->next) if (demo->name == name) return demo;
  return nullptr;
}

std::string Demo::List() {
  std::string list;
  for (const Demo* demo = first; demo; demo = demo->next) list += std::string("  ") + demo->name + ": " + demo->about + "\n";
  return list;
}
