#include <imgui/imgui.h>
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/profile/server/ServerSession.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Logs in first if necessary: the tester starts without a player, and server calls would then lead to the first screen. Creates a
// player if there is none yet.
void RunLoggedIn(void (*action)()) {
  UserData& user = Storage::User();
  if (user.IsLoggedIn()) return action();

  const delegateLoaded runAction(&user, [action](Row<DServerCall>, int error) {
    if (error == ErrorCode::SUCCESS) action();
  });

  const delegateLoaded createPlayerIfNeeded(&user, [&user, runAction](Row<DServerCall> item, int error) {
    const bool hasPlayer = user.UserID() != 0;
    if (error != ErrorCode::SUCCESS || hasPlayer) return runAction(item, error);
    // The test player doesn't consent to data collection, so that tests don't appear in the analytics.
    user.LoginGuest(runAction, {.age = UserData::ConsentingAge, .didConsentToGDPR = false});
  });

  user.InitUserAndServer(createPlayerIfNeeded);
}

// Tests the communication with the server: the protection against too many calls, and reloading the whole profile.
class ServerTool : public RaceTool {
 public:
  const char* Title() const override { return "Calls to the server"; }
  void Draw() override {
    ImGui::Checkbox("Log each call", &ServerCallFiltering::IsVerboseLog.value);
    if (ImGui::Button("Exceed the call limit")) RunLoggedIn(&ServerCallFiltering::ForceServerSpam);
    if (ImGui::IsItemHovered())
      ImGui::SetTooltip("Sends a call twice as often as allowed; the log then shows which ones are refused");
    ImGui::SameLine();
    if (ImGui::Button("Reload the profile")) RunLoggedIn([] { ServerSession().OnForceServerResync(); });
  }
};
const RaceTool::Registration registration = RaceTool::Register<ServerTool>();

}  // namespace
}  // namespace KovraEngine
