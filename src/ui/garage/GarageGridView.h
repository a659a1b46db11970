#pragma once
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageGridList.h"

// A grid of cars: those that the player can have first, then what each level of his garage still locks. A tap on one opens its
// garage, unless someone else takes the car.
class GarageGridView : public engine::Component {
 public:
  using CarEventHandler = engine::Callback<Row<DCar>>;
  using Comparison = int (*)(Row<DCar>, Row<DCar>);
  GarageGridView& SetCarCollection(GarageCarCollection to) {
    cars = std::move(to);
    return *this;
  }
  GarageGridView& SetSortFunction(Comparison to) {  // none: as they are given
    sortFunction = to;
    return *this;
  }
  GarageGridView& SetRace(Row<DRace> race) {
    raceContext = race;
    return *this;
  }
  // the best first
  GarageGridView& SetRecommendedCars(std::vector<Row<DCar>> to) {
    recommendedCars = std::move(to);
    return *this;
  }
  void Refresh(bool refreshFinger);  // shows what was set; the finger of a tutorial points anew, or only moves
  void RefreshItemStates() { m_GridList->RefreshItemStates(); }
  void OpenCar(Row<DCar> car);  // its garage

  engine::Callback<engine::Ref<GarageCarPopup>> GarageCarPopupOpened, GarageCarPopupClosed;  // from here; once it is seen
  GarageCarPopupSettings& GarageCarPoupSettings() { return garageCarPopupSettings; }

  void AtCreation() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Model = engine::Shared<GarageGridSectionModel>;
  Model MakeModel(const std::string& viewPrefab) const;
  GarageGridList::Models MakeSections() const;
  void PointAtCar(bool refreshFinger);
  void PutCarBack();
  void PointAnew();
  void OnGridItemClicked(engine::Ref<GarageGridItemView> item);
  engine::Routine TellOnceSeen(engine::Ref<GarageCarPopup> popup);
  void OnGarageClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<GarageGridList> m_GridList;
  // Templates of the parts. Without the first, races aren't told of.
  std::string objectiveGroup, unlockedGroup = "garage/unlocked-cars", lockedGroup = "garage/locked-cars";
  bool takesLentCars = false;  // else they only say for which event they are
  bool wasPointing = false;    // a tutorial's finger, at one of these cars

  GarageCarCollection cars;
  Comparison sortFunction = nullptr;
  Row<DRace> raceContext;
  std::vector<Row<DCar>> recommendedCars;
  GarageCarPopupSettings garageCarPopupSettings;
};
