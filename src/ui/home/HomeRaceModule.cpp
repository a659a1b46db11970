#include "ui/home/HomeRaceModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/DeprecatedCarsData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/garage/DeprecatedCarsPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

REGISTER(HomeRaceModule);

void HomeRaceModule::Declare(Declaration& d) {
  HomeScreenModule::Declare(d);
  FIELD(listModule);
  FIELD(versusModule);
}

void HomeRaceModule::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&HomeRaceModule::OnOrientationChanged>(this); }
void HomeRaceModule::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&HomeRaceModule::OnOrientationChanged>(this); }
void HomeRaceModule::OnOrientationChanged(bool) { listModule->VersusScrollToCurrentWithInt(); }

void HomeRaceModule::OnOpen() {
  HomeScreenModule::OnOpen();
  Data_Common::Tracking().Screen_Race()->LogScreen();
  listModule->SetVisible(true, Transition::Instant);
  versusModule->SetVisible(false, Transition::Instant);
  UI::Header::SetInfoPanelVisible(true);
  UI::Header::RefreshAvatar();
  listModule->VersusScrollToCurrentWithInt();
  CheckDeprecatedCars();
}

void HomeRaceModule::OnClose() {
  HomeScreenModule::OnClose();
  // The list fades together with the whole screen. After a change of tabs, it has slid out already.
  const Transition transition = UIScreenManager::Transitioning() ? Transition::Animated : Transition::Instant;
  if (listModule) listModule->SetVisible(false, transition);
  if (versusModule) versusModule->SetVisible(false, Transition::Instant);
}

// Tells the player about cars that were withdrawn. After the compensation for them, the garage has changed and is loaded again.
void HomeRaceModule::CheckDeprecatedCars() {
  const auto deprecatedCars = Storage::User().GarageData().DeprecatedCarsData();
  if (!deprecatedCars) return;
  const bool isCompensationPending = deprecatedCars->DataIsValid();
  if (isCompensationPending) {
    DeprecatedCarsPopup::ShowDeprecatedCarsPopup({});
    return;
  }
  Storage::User().GarageData().GetMyCarsDetails({.forceRefreshAll = true}, To<&HomeRaceModule::OnCarsRefreshed>(this));
  // The store offers cards for the player's cars.
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->StoreModule()->OnCardsRefreshNow();
}
void HomeRaceModule::OnCarsRefreshed(Row<DServerCall>, int) { UI::Header::UpdatePowerImmediately(); }

bool HomeRaceModule::IsFindingOpponents() const { return versusModule->IsVisible(); }
void HomeRaceModule::HandleBackButton() { versusModule->OnBackPressed(); }

void HomeRaceModule::OnScreenSlidingStarts(bool) {
  if (versusModule->IsVisible()) versusModule->SetVisible(false, Transition::Animated);
}
void HomeRaceModule::OnScreenOpenedWhenAlreadyOpened() {
  if (versusModule->IsVisible()) listModule->SetVisible(true, Transition::Animated);
}

void HomeRaceModule::ParseHistoryTag(const std::any& historyTag) {
  const UIPopupType* popup = std::any_cast<UIPopupType>(&historyTag);
  const Row<DGameMode>* mode = std::any_cast<Row<DGameMode>>(&historyTag);
  const bool comesFromMissions = std::any_cast<Shared<MissionData>>(&historyTag) || (popup && *popup == UIPopupType::Missions);
  const bool asksForMissions = mode && *mode && (*mode)->GameMode() == eGameMode::Mission;
  // Returning to the board is less important than an open popup, such as news.
  if (asksForMissions || (comesFromMissions && !UIPopupManager::IsAnyPopupOpen())) listModule->OnMissionsButtonPressed();
}
