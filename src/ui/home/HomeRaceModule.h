#pragma once
#include "profile/server/DServerCall.h"
#include "ui/home/HomeScreenModule.h"

class RaceListModule;
class UIPopupBase;

// The race tab, on which the home screen opens: the list of what to drive, and the view in which a versus race finds its
// opponents.
class HomeRaceModule : public HomeScreenModule {
 public:
  engine::Ref<::RaceListModule> RaceListModule() const { return listModule; }
  engine::Ref<UIModule> VersusModule() const { return versusModule; }

  void OnScreenSlidingStarts(bool slideIn) override;
  void OnScreenOpenedWhenAlreadyOpened() override;
  void ParseHistoryTag(const std::any& historyTag) override;  // a mission, or the type of the missions' popup
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void OnShapeChanged();
  void CheckDeprecatedCars();
  void OnCarsRefreshed(Row<DServerCall> item, int error);
  engine::Ref<::RaceListModule> listModule;
  engine::Ref<UIModule> versusModule;
};
