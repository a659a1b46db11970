#pragma once
#include <string>
#include <utility>
#include <vector>
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageGridList.h"

// A grid of cars: first those that the player can have, then those that each garage level unlocks. A tap on a car opens its popup.
//   grid->SetCarCollection(cars).SetRace(race).Refresh();
class GarageGridView : public engine::Component {
 public:
  // ---- contents, which Refresh shows
  GarageGridView& SetCarCollection(GarageCarCollection to) {
    cars = std::move(to);
    return *this;
  }
  using Comparison = int (*)(Row<DCar>, Row<DCar>);  // returns a number below 0 if the first car comes first
  GarageGridView& SetSortFunction(Comparison to) {   // null keeps the given order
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
  void Refresh();
  void RefreshItemStates() { m_GridList->RefreshItemStates(); }  // updates the cards after changes to their cars

  // ---- popups of single cars
  void OpenCar(Row<DCar> car);
  GarageCarPopupSettings& GarageCarPoupSettings() { return garageCarPopupSettings; }  // to be set before a popup opens
  engine::Callback<engine::Ref<GarageCarPopup>> GarageCarPopupOpened;                 // called once the popup is visible
  engine::Callback<engine::Ref<GarageCarPopup>> GarageCarPopupClosed;

  void AtCreation() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  // ---- sections
  using Model = engine::Shared<GarageGridSectionModel>;
  Model MakeModel(const std::string& viewPrefab) const;
  GarageGridList::Models MakeSections() const;

  // ---- the finger that points at the car that a tutorial requires
  engine::Ref<GarageGridItemView> FindViewOfTutorialCar() const;
  void ShowFinger();
  void ReleasePointedView();  // called before a new layout, which may use the view for another car
  void PointAgain();          // called after the new layout

  // ---- taps
  void OnGridItemClicked(engine::Ref<GarageGridItemView> item);
  void ShowEventOf(GarageGridItemView& carOnLoan);
  engine::Routine NotifyOnceVisible(engine::Ref<GarageCarPopup> popup);
  void OnGarageClosed(engine::Ref<UIPopupBase> popup);

  // ---- set by the template
  engine::Ref<GarageGridList> m_GridList;
  std::string objectiveGroup;  // path of a template that describes the race above the cars; "" for none
  bool takesLentCars = false;  // true: cars on loan open like others; false: a tap only says for which event a car is lent

  // ---- contents
  GarageCarCollection cars;
  Comparison sortFunction = nullptr;
  Row<DRace> raceContext;
  std::vector<Row<DCar>> recommendedCars;

  GarageCarPopupSettings garageCarPopupSettings;
  bool isFingerReleased = false;  // the finger points at nothing until the new layout is complete
};
