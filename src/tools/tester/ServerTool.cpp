#include <imgui/imgui.h>
#include "profile/server/ServerCallFiltering.h"
#include "profile/server/ServerSession.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// What goes between the game and its server: how a flood of calls is held back, and the whole profile fetched anew.
class ServerTool : public RaceTool {
 public:
  const char* Title() const override { return "Calls to the server"; }
  void Draw() override {
    ImGui::Checkbox("Log each call", &ServerCallFiltering::IsVerboseLog.value);
    if (ImGui::Button("Call too often")) ServerCallFiltering::ForceServerSpam();
    ImGui::SameLine();
    if (ImGui::Button("Fetch the profile anew")) ServerSession().OnForceServerResync();
  }
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new ServerTool); }};

}  // namespace
}  // namespace KovraEngine
