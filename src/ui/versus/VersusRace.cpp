/*
 * Makes the next versus race current, then opens the car choice and leaves the rest to a callback.
 * Without versus data or a home screen, it logs an error before it changes anything.
 */
#include "ui/versus/VersusRace.h"
#include "engine/core/Log.h"
#include "game/meta/versus/VersusInfo.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

void PrepareVersusRace(Row<DVersus> versus) {
  const Shared<VersusInfo> info = versus->GetInfo();
  if (!info) return LogError("PrepareVersusRace: the server hasn't sent the player's versus data");
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home) return LogError("PrepareVersusRace: the home screen isn't open");
  info->SetInitialVersusRace();
  versus->SetAsCurrent(info->Race());

  const auto onCarChosen = [home](bool hasChosen) {
    // Runs later, when the home screen may be gone, so home is tested a second time.
    if (!hasChosen || !home) return;
    UIPopupManager::CloseAllActivePopups();
    home->RaceModule()->VersusModule()->SetVisible(true, Transition::Animated);  // begins to search for opponents
  };
  versus->ShowCarSelectWithoutRace(info->Race(), Then(onCarChosen));
}
