#include "core/ExtensionsGizmos.h"
#include "engine/core/Frame.h"
#include "engine/interface/DeveloperPanel.h"
#include "tools/DebugDraw.h"
#include "tools/readouts/Readout.h"

using namespace engine;
using Norv::Extensions::ExtensionsGizmos;

namespace {

// Shows marks in the world, which developers draw with ExtensionsGizmos to find errors. Each mark is a line.
class MarksReadout : public DeveloperPanel {
 public:
  void AtEnable() override {
    DeveloperPanel::AtEnable();
    ExtensionsGizmos::Show = [](const ExtensionsGizmos::Line& line) { marks.push_back({line, Clock::realTime + line.duration}); };
  }
  void AtDisable() override {
    DeveloperPanel::AtDisable();
    ExtensionsGizmos::Show = nullptr;
    marks.clear();
  }
  void Draw() override {
    const DebugDraw debugDraw;
    for (const Mark& mark : marks) {
      const Color& color = mark.line.color;
      debugDraw.Line(mark.line.from, mark.line.to, ImGui::ColorConvertFloat4ToU32({color.r, color.g, color.b, color.a}));
    }
    std::erase_if(marks, [](const Mark& mark) { return mark.endTime <= Clock::realTime; });
  }

 private:
  struct Mark {
    ExtensionsGizmos::Line line;
    double endTime;  // real time in s at which the mark disappears
  };
  static inline std::vector<Mark> marks;  // static, since ExtensionsGizmos::Show is a plain function
};
const Readout marksReadout("marks", &AddReadout<MarksReadout>);

}  // namespace
