#pragma once
#include <memory>
#include <vector>

namespace KovraEngine {

// A section of the test race's panel, with information or things to try out. Tools register themselves; define one as a static in
// its source file: static const RaceTool::Kind dial{[] { return RaceTool::Made(new TachoTool); }};
class RaceTool {
 public:
  using Made = std::unique_ptr<RaceTool>;
  struct Kind {
    explicit Kind(Made (*make)());
    Made (*make)();
  };
  static std::vector<Made> MakeAll();  // sorted by title

  virtual ~RaceTool() = default;
  virtual const char* Title() const = 0;
  virtual void Draw() = 0;      // its fields, within an ImGui window; called while the section is open
  virtual void DrawAlways() {}  // overlays on the race; also called while the section is closed
  virtual void Leave() {}       // called when the race ends or restarts, which destroys its objects
};

}  // namespace KovraEngine
