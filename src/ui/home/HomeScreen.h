#pragma once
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

// The game's main screen, to which everything leads back: its tabs under the main navigation. Whenever it opens, it brings the
// profile up to date, and then shows what the player has to know first: rewards, a new level, news, sales, maintenance.
class HomeScreen : public UIScreenBase {
 public:
  HomeScreen();

  engine::Ref<MainNav> mainNav;
  engine::Ref<HomeStoreModule> StoreModule() const;
  engine::Ref<HomeGarageGridModule> GarageModule() const;
  engine::Ref<HomeRaceModule> RaceModule() const;
  engine::Ref<HomeLiveEventsModule> liveEventsModule() const;
  engine::Ref<HomeCrewsModule> CrewsModule() const;
  void SelectTab(MainNavModules tab) { mainNav->SetIndex(tab, false); }
  void SetBottomNavbarVisible(bool visible) { mainNav->object->SetActive(visible); }
  static HomeHistoryTag StoreTag(bool cash);  // the store, where it sells cash or gold

  void CheckSlotCases();  // shows how won cases come into free slots, or asks about them
  bool IsShowingCases() const;
  void CheckCriticalNews();  // one after another
  void ForceCriticalNews();  // they came while the player was here

  void HandleBackButton() override;
  std::any GetHistoryTag() override;
  void ParseHistoryTag(const std::any& tag) override;
  std::string ActivePart() const override;
  engine::Routine OnScreenOpen() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<HomeScreenModule> Module(MainNavModules tab) const;  // none: its template is missing
  void ForgetLastRace();
  void AddDefaultCar();
  bool ShowRewards();  // true: the player goes there, and this screen stays hidden
  void CheckSessionTimes();
  void ShowSales();
  void ShowMaintenance();
  void OnNameGeneratorClosed(engine::Ref<UIPopupBase> popup);

  std::vector<std::string> homeModuleTemplates;  // paths, in the order of MainNavModules
  std::vector<engine::Ref<HomeScreenModule>> homeModules;
};

// Asks the server for what may have changed since the player was last here, and tells when all answers are in. Their owners
// report what fails.
class HomeScreenUserUpdater {
 public:
  static void UpdateUserData(const engine::Callback<>& finishedCallback);

 private:
  static engine::Routine WaitForServerCalls(std::vector<Row<DServerCall>> serverCalls, engine::Callback<> finishedCallback);
};
