#pragma once
#include <memory>
#include <vector>

namespace KovraEngine {

// Something to look at or to try out while a test race runs: a section of its panel. It makes itself known by standing in a
// source file: static const RaceTool::Kind dial{[] { return RaceTool::Made(new TachoTool); }};
class RaceTool {
 public:
  using Made = std::unique_ptr<RaceTool>;
  struct Kind {
    explicit Kind(Made (*make)());
    Made (*make)();
  };
  static std::vector<Made> MakeAll();  // by title

  virtual ~RaceTool() = default;
  virtual const char* Title() const = 0;
  virtual void Draw() = 0;      // its fields, while the section is open: within a window of ImGui
  virtual void DrawAlways() {}  // what it shows over the race, also while it is folded
  virtual void Leave() {}       // the race is over, or begins anew: its objects go
};

}  // namespace KovraEngine
