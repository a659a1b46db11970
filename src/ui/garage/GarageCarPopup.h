#pragma once
#include "race/modes/DGameMode.h"
#include "ui/framework/UIPopupBase.h"
#include "ui/garage/GarageCarCollection.h"
#include "ui/garage/PerformanceDisplay.h"
#include "ui/widgets/ProgressBar.h"

class GarageShowroom;
class KovraButton;

// Which cars the view shows, and what the player may do with them.
struct GarageCarViewData : GarageCarCollection {
  ENUM_IN_CLASS(eMode, CarInfo, Customize)
  eMode Mode = eMode::CarInfo;
  Row<DCar> SelectedCar;
  Row<DRace> SelectedRace;                             // what it asks of the car
  Row<DGameMode> SelectedGameMode;
  bool AllowUpgrade = true, AllowCustomize = true, AllowRace = false;
};
struct GarageCarPopupSettings {
  GarageCarViewData GarageViewData;
  engine::Callback<Row<DCar>> OnRaceCarSelected;
  UIPopupBase::ClosedCallback OnClosed;
};

// One car in its garage, and on to the next: how good it is, upgrades, repairs, and the way to the race for which it is chosen.
class GarageCarPopup : public UIPopupBase {
 public:
  static engine::Ref<GarageCarPopup> Open(const GarageCarPopupSettings& settings);     // none: there is one already
  Row<DCar> SelectedCar() const { return car; }

  void AnimateIn() override {}
  void AnimateOut() override { OnPopupClosed(); }
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(const GarageCarPopupSettings& to);
  void SelectCar(Row<DCar> to);
  void Step(int by);
  void Next() { Step(1); }
  void Previous() { Step(-1); }
  void Refresh();
  void RefreshButtons();
  void ShowTutorial();
  bool CanUpgradeCar() const;
  bool CanRaceCar() const;
  bool IsStrongEnough() const;                         // for the race
  void OnUpgradeClicked();
  void OnRepairClicked();
  void OnRaceClicked();
  void OnCarChanged(Row<DServerCall> item, int error);
  void CountUp();

  engine::Ref<GarageShowroom> showroom;
  engine::Ref<engine::TextLabel> carName, manufacturer, level, unlockText, requiredPI;
  engine::Ref<engine::Image> rarityBadge;
  engine::Ref<CarPIBar> performanceIndex;
  engine::Ref<engine::SceneObject> ownedInfo, upgradeButton, repairButton, raceButton, previousButton, nextButton;
  engine::Ref<engine::TextLabel> upgradeCost, repairCost, repairTime;
  engine::Ref<ProgressBar> cards;
  std::vector<engine::Ref<StatBar>> stats;             // by eUpgradeInfoType

  GarageCarPopupSettings settings;
  Row<DCar> car;
  engine::Shared<UserCarData> userCar;                 // none: the player doesn't have it
  int strengthBefore = INT_MAX;                        // an upgrade
  float untilRefresh = 0;                              // s; damage goes down by itself
};
