#pragma once
#include <any>
#include <string>
#include <vector>
#include "game/data/Enums.h"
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

  // ---- tabs
  engine::Ref<MainNav> mainNav;  // the bar with the buttons of the tabs
  engine::Ref<HomeStoreModule> StoreModule() const;
  engine::Ref<HomeRaceModule> RaceModule() const;
  engine::Ref<HomeLiveEventsModule> liveEventsModule() const;
  void SelectTab(MainNavModules tab) { mainNav->SetIndex(tab, Transition::Animated); }
  void SetBottomNavbarVisible(bool visible) { mainNav->object->SetActive(visible); }
  static HomeHistoryTag StoreTag(eCurrencyType currency);  // the store's section for cash or gold

  // ---- cases and news
  void CheckSlotCases();  // shows won cases moving into free slots, or asks the player about them
  bool IsShowingCases() const;
  void CheckCriticalNews();  // shows pending news one after another

  // ---- callbacks of the screen manager and the engine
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
  void OpenTag(const std::any& tag);

  // ---- steps of OnScreenOpen
  void LeaveLastRace();  // ends its colours and slow motion, and clears what the profile remembers of it
  void AddDefaultCar();
  bool LeaveForRewards();  // switches to the rewards screen for a case or a new level; returns false if there is neither
  void UpdateProfile();    // updates those parts that are due
  void ShowSales();
  void ShowMaintenance();

  // ---- news
  void ForceCriticalNews();  // shows critical news that arrives while this screen is open
  void OnNameGeneratorClosed(engine::Ref<UIPopupBase> popup);

  std::vector<std::string> homeModuleTemplates;  // paths, in the order of MainNavModules
  std::vector<engine::Ref<HomeScreenModule>> homeModules;
};
