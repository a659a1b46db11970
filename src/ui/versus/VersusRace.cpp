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
  const auto info = versus ? versus->GetInfo() : nullptr;
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!info || !home)
    return LogError("ChooseCarForVersus: missing " + std::string(info ? "home screen" : "data about the versus mode"));
  Progress().currentGameMode = versus;
  info->SetInitialVersusRace();
  versus->SetAsCurrent(/*race=*/nullptr);
  const auto onCarChosen = [home](bool isValid) {
    if (!isValid || !home) return;
    UIPopupManager::CloseAllActivePopups();
    home->RaceModule()->VersusModule()->SetVisible(true, Transition::Animated);
  };
  versus->ShowCarSelectWithoutRace(info->Race(), Then(onCarChosen));
}
