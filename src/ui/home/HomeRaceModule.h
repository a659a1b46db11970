#pragma once
#include <any>
#include "game/profile/server/DServerCall.h"
#include "ui/home/HomeScreenModule.h"

class RaceListModule;
class VersusLoadingModule;

// The race tab, with which the home screen opens: the list of races, and the view in which a versus race searches for opponents.
class HomeRaceModule : public HomeScreenModule {
 public:
  engine::Ref<::RaceListModule> RaceListModule() const { return listModule; }
  engine::Ref<::VersusLoadingModule> VersusModule() const { return versusModule; }
  bool IsFindingOpponents() const;

  void HandleBackButton() override;  // returns from the search for opponents to the list
  void OnScreenSlidingStarts(bool slideIn) override;
  void OnScreenOpenedWhenAlreadyOpened() override;
  // Opens the mission board if the tag is a mission, the type of the board's popup, or the game mode of missions.
  void ParseHistoryTag(const std::any& historyTag) override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void OnOrientationChanged(bool isPortrait);

  // ---- the player's cars that were withdrawn from the game
  void CheckDeprecatedCars();
  void UpdateAfterCompensation();
  void OnCarsRefreshed(Row<DServerCall> item, int error);

  // ---- set by the template
  engine::Ref<::RaceListModule> listModule;
  engine::Ref<::VersusLoadingModule> versusModule;  // the search for opponents; covers the list
};
