#include "ui/versus/VersusRace.h"
#include "engine/core/Log.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

void ChooseCarForVersus(Row<DVersus> versus) {
  const Shared<VersusInfo> info = versus ? versus->GetInfo() : nullptr;
  if (!info) return LogError("ChooseCarForVersus: no versus mode, or the server hasn't sent the player's data for it");
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home) return LogError("ChooseCarForVersus: the home screen isn't open");
  Progress().currentGameMode = versus;
  info->SetInitialVersusRace();            // draws a race
  versus->SetAsCurrent(/*race=*/nullptr);  // null: the race that was drawn
  const auto onCarChosen = [home](bool hasChosen) {
    if (!hasChosen || !home) return;
    UIPopupManager::CloseAllActivePopups();
    home->RaceModule()->VersusModule()->SetVisible(true, Transition::Animated);
  };
  // Choosing the car doesn't start the race yet, since the opponents are still to be found.
  versus->ShowCarSelectWithoutRace(info->Race(), Then(onCarChosen));
}
