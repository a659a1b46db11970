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

void HomeRaceModule::OnOrientationChanged(bool) { listModule->VersusScrollToCurrentWithInt(); }  // without animation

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
  // If the whole screen closes, the list fades with it. If only the tab changes, the list has already slid out and can disappear at
  // once.
  const Transition transition = UIScreenManager::Transitioning() ? Transition::Animated : Transition::Instant;
  if (listModule) listModule->SetVisible(false, transition);
  if (versusModule) versusModule->SetVisible(false, Transition::Instant);
}

// Deprecated cars were withdrawn from the game. Their owners are offered a compensation.
void HomeRaceModule::CheckDeprecatedCars() {
  const auto deprecatedCars = Storage::User().GarageData().DeprecatedCarsData();
  if (!deprecatedCars) return;
  const bool isCompensationPending = deprecatedCars->DataIsValid();
  if (isCompensationPending) DeprecatedCarsPopup::ShowDeprecatedCarsPopup({});
  else UpdateAfterCompensation();
}

// The player owns fewer cars now: updates the cars, the player's level, and the store's upgrade cards, which depend on the cars.
void HomeRaceModule::UpdateAfterCompensation() {
  Storage::User().GarageData().GetMyCarsDetails({.forceRefreshAll = true}, To<&HomeRaceModule::OnCarsRefreshed>(this));
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (home) home->StoreModule()->OnCardsRefreshNow();
}

void HomeRaceModule::OnCarsRefreshed(Row<DServerCall>, int) { UI::Header::UpdatePowerImmediately(); }

bool HomeRaceModule::IsFindingOpponents() const { return versusModule->IsVisible(); }

void HomeRaceModule::HandleBackButton() { versusModule->OnBackPressed(); }

void HomeRaceModule::OnScreenSlidingStarts(bool) {
  if (versusModule->IsVisible()) versusModule->SetVisible(false, Transition::Animated);
}

// Called during a search for opponents only if code selects this tab, since the navigation is hidden then. Shows the list again.
void HomeRaceModule::OnScreenOpenedWhenAlreadyOpened() {
  if (versusModule->IsVisible()) listModule->SetVisible(true, Transition::Animated);
}

void HomeRaceModule::ParseHistoryTag(const std::any& historyTag) {
  const auto* mode = std::any_cast<Row<DGameMode>>(&historyTag);
  const bool hasChosenMissions = mode && *mode && (*mode)->GameMode() == eGameMode::Mission;

  const auto* mission = std::any_cast<Shared<MissionData>>(&historyTag);
  const auto* popup = std::any_cast<UIPopupType>(&historyTag);
  const bool returnsFromMissions = mission || (popup && *popup == UIPopupType::Missions);

  // A player who only returns to the mission board sees open popups first, such as news.
  const bool canReturn = returnsFromMissions && !UIPopupManager::IsAnyPopupOpen();
  if (hasChosenMissions || canReturn) listModule->OnMissionsButtonPressed();
}
