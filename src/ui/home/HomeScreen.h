#pragma once
#include <any>
#include <string>
#include <vector>
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIScreenBase.h"
#include "ui/home/MainNav.h"

class HomeCrewsModule;
class HomeGarageGridModule;
class HomeLiveEventsModule;
class HomeRaceModule;
class HomeScreenModule;
class HomeStoreModule;
class UIPopupBase;

// The game's main screen: its tabs, with the main navigation. Each time it opens, it updates the profile from the server, and then
// shows what the player has to know first: rewards, a new level, news, sales, maintenance.
class HomeScreen : public UIScreenBase {
 public:
  HomeScreen();

  engine::Ref<MainNav> mainNav;  // the bar with the tabs
  engine::Ref<HomeStoreModule> StoreModule() const;
  engine::Ref<HomeRaceModule> RaceModule() const;
  engine::Ref<HomeLiveEventsModule> liveEventsModule() const;
  void SelectTab(MainNavModules tab) { mainNav->SetIndex(tab, Transition::Animated); }
  void SetBottomNavbarVisible(bool visible) { mainNav->object->SetActive(visible); }
  static HomeHistoryTag StoreTag(bool isCash);  // the store's section for cash or gold

  void CheckSlotCases();  // shows won cases moving into free slots, or asks the player about them
  bool IsShowingCases() const;
  void CheckCriticalNews();  // shows pending news one after another
  void ForceCriticalNews();  // called when critical news arrives while the player is here

  void HandleBackButton() override;
  std::any GetHistoryTag() override;
  void ParseHistoryTag(const std::any& tag) override;
  std::string ActivePart() const override;
  engine::Routine OnScreenOpen() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<HomeGarageGridModule> GarageModule() const;
  engine::Ref<HomeCrewsModule> CrewsModule() const;

 private:
  engine::Ref<HomeScreenModule> Module(MainNavModules tab) const;  // null if its template is missing
  void ForgetLastRace();
  void AddDefaultCar();
  bool ShowRewards();  // true if the player is sent there, so that this screen stays hidden
  void CheckSessionTimes();
  void ShowSales();
  void ShowMaintenance();
  void OnNameGeneratorClosed(engine::Ref<UIPopupBase> popup);

  std::vector<std::string> homeModuleTemplates;  // paths, in the order of MainNavModules
  std::vector<engine::Ref<HomeScreenModule>> homeModules;
};

// Requests from the server what may have changed since the player was last here, and calls back once all answers have arrived.
// Failures are reported by the owners of the data.
class HomeScreenUserUpdater {
 public:
  static void UpdateUserData(const engine::Callback<>& finishedCallback);

 private:
  static engine::Routine WaitForServerCalls(std::vector<Row<DServerCall>> serverCalls, engine::Callback<> finishedCallback);
};
