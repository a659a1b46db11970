#include <imgui/imgui.h>
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/profile/server/ServerSession.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

// Logs in if necessary, since the tester starts without a player, and server calls would then lead to the first screen.
void AsPlayer(void (*does)()) {
  UserData& user = Storage::User();
  if (user.IsLoggedIn()) return does();
  const delegateLoaded begun(&user, [does](Row<DServerCall>, int error) {
    if (error == ErrorCode::SUCCESS) does();
  });
  user.InitUserAndServer({&user, [&user, begun](Row<DServerCall> item, int error) {
                            if (error != ErrorCode::SUCCESS || user.UserID()) return begun(item, error);
                            user.LoginGuest(begun, UserData::ConsentingAge, false);
                          }});
}

// Tests the communication with the server: the protection against too many calls, and reloading the whole profile.
class ServerTool : public RaceTool {
 public:
  const char* Title() const override { return "Calls to the server"; }
  void Draw() override {
    ImGui::Checkbox("Log each call", &ServerCallFiltering::IsVerboseLog.value);
    if (ImGui::Button("Call too often")) AsPlayer(&ServerCallFiltering::ForceServerSpam);
    ImGui::SameLine();
    if (ImGui::Button("Fetch all anew")) AsPlayer([] { ServerSession().OnForceServerResync(); });
  }
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new ServerTool); }};

}  // namespace
}  // namespace KovraEngine
