#pragma once
#include <memory>
#include <vector>

namespace KovraEngine {

// A section of the test race's panel, with information or controls. Each tool registers itself by a constant in its source file:
//   const RaceTool::Registration registration = RaceTool::Register<TachoTool>();
class RaceTool {
 public:
  using Pointer = std::unique_ptr<RaceTool>;
  using Factory = Pointer (*)();
  struct Registration {
    explicit Registration(Factory make);  // adds the tool to the list, before main() begins
  };
  template <class Tool> static Registration Register() {
    return Registration([] { return Pointer(new Tool); });
  }
  static std::vector<Pointer> MakeAll();  // sorted by title

  virtual ~RaceTool() = default;
  virtual const char* Title() const = 0;
  virtual void Draw() = 0;     // its fields, within an ImGui window; called while the section is open
  virtual void EachFrame() {}  // also called while the section is closed; for overlays on the race and for checks
  virtual void Reset() {}      // called when the race ends or restarts, which destroys its objects
};

}  // namespace KovraEngine
