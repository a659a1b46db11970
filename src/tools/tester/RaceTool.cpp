#include "tools/tester/RaceTool.h"

namespace KovraEngine {

static std::vector<RaceTool::Made (*)()>& Kinds() {
  static auto& all = *new std::vector<RaceTool::Made (*)()>;
  return all;
}
RaceTool::Kind::Kind(Made (*make)()) : make(make) { Kinds().push_back(make); }

std::vector<RaceTool::Made> RaceTool::MakeAll() {
  std::vector<Made> tools;
  for (auto* make : Kinds()) tools.push_back(make());
  std::ranges::sort(tools, {}, [](const Made& tool) { return std::string_view(tool->Title()); });
  return tools;
}

}  // namespace KovraEngine
