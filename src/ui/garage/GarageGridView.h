#pragma once
#include <string>
#include <utility>
#include <vector>
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageGridList.h"

// A grid of cars: first those that the player can have, then those that each garage level unlocks. A tap on a car opens its popup.
class GarageGridView : public engine::Component {
 public:
  using Comparison = int (*)(Row<DCar>, Row<DCar>);  // returns a number below 0 if the first car comes first
  GarageGridView& SetCarCollection(GarageCarCollection to) {
    cars = std::move(to);
    return *this;
  }
  GarageGridView& SetSortFunction(Comparison to) {  // null keeps the given order
    sortFunction = to;
    return *this;
  }
  GarageGridView& SetRace(Row<DRace> race) {  // the race for which a car is chosen; GarageGridObjective describes it
    raceContext = race;
    return *this;
  }
  // The cards of these cars are marked as recommended.
  GarageGridView& SetRecommendedCars(std::vector<Row<DCar>> to) {
    recommendedCars = std::move(to);
    return *this;
  }
  void Refresh();  // applies what was set
  void RefreshItemStates() { m_GridList->RefreshItemStates(); }
  void OpenCar(Row<DCar> car);  // opens its popup

  // ---- popups opened by this grid
  engine::Callback<engine::Ref<GarageCarPopup>> GarageCarPopupOpened;  // once the popup is visible
  engine::Callback<engine::Ref<GarageCarPopup>> GarageCarPopupClosed;
  GarageCarPopupSettings& GarageCarPoupSettings() { return garageCarPopupSettings; }  // to be set before a popup opens

  void AtCreation() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Model = engine::Shared<GarageGridSectionModel>;
  Model MakeModel(const std::string& viewPrefab) const;
  GarageGridList::Models MakeSections() const;

  // ---- the finger that points at the car that a tutorial requires
  static std::string TutorialCarId();  // "" if no car is required
  engine::Ref<GarageGridItemView> FindViewOfTutorialCar() const;
  void ShowFinger();
  void MoveFinger();
  void ReleasePointedView();  // called before a new layout, which may use the view for another car
  void RestoreFinger();       // called after the new layout

  // ---- taps
  void OnGridItemClicked(engine::Ref<GarageGridItemView> item);
  void ShowEventOf(GarageGridItemView& carOnLoan);
  engine::Routine NotifyOnceVisible(engine::Ref<GarageCarPopup> popup);
  void OnGarageClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<GarageGridList> m_GridList;
  // ---- templates of the sections
  std::string objectiveGroup;  // describes the race, above the cars; "": no such section
  std::string unlockedGroup = "garage/unlocked-cars";
  std::string lockedGroup = "garage/locked-cars";
  bool takesLentCars = false;  // true: cars on loan open like others; false: a tap only says for which event a car is lent

  bool wasPointing = false;  // a tutorial's finger pointed at one of these cars before the layout changed
  GarageCarCollection cars;
  Comparison sortFunction = nullptr;
  Row<DRace> raceContext;
  std::vector<Row<DCar>> recommendedCars;
  GarageCarPopupSettings garageCarPopupSettings;
};
