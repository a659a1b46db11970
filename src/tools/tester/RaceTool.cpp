#include "tools/tester/RaceTool.h"

namespace KovraEngine {

static std::vector<RaceTool::Factory>& Factories() {
  // The list is inside a function, so that it exists when tools register before main().
  static std::vector<RaceTool::Factory> factories;
  return factories;
}
RaceTool::Registration::Registration(Factory make) { Factories().push_back(make); }

std::vector<RaceTool::Pointer> RaceTool::MakeAll() {
  std::vector<Pointer> tools;
  for (const Factory make : Factories()) tools.push_back(make());
  std::ranges::sort(tools, {}, [](const Pointer& tool) { return std::string_view(tool->Title()); });
  return tools;
}

}  // namespace KovraEngine
