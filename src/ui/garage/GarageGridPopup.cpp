#include "ui/garage/GarageGridPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/DRace.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/GarageGridFilterControl.h"
#include "ui/garage/GarageGridView.h"

using namespace engine;

REGISTER(GarageGridPopup);

void GarageGridPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(m_ButtonClose);
  FIELD(m_GridView);
  FIELD(m_FilterControl);
  CALL(ClosePopup);
}

void GarageGridPopup::AtCreation() {
  UIPopupBase::AtCreation();
  m_GridView->GarageCarPopupOpened = To<&GarageGridPopup::OnGarageOpened>(this);
  m_GridView->GarageCarPopupClosed = To<&GarageGridPopup::OnGarageClosed>(this);
}

void GarageGridPopup::OpenWith(const std::any& argument, ClosedCallback) {
  mSettings = std::any_cast<const GarageGridPopupSettings&>(argument);
  OnInitialise(std::exchange(mSettings.OnClosed, nullptr));
  m_ButtonClose->object->SetActive(mSettings.CanClose);
  SetAllowModalClickToClose(mSettings.CanClose);

  SetUpCarPopup();
  ShowFilterControl();
  ApplyFilterAndRefresh();
  UI::Spinner::Hide();  // in case the caller has shown it
}

void GarageGridPopup::HandleBackButton() {
  if (m_FilterControl->IsFilterListOpen()) m_FilterControl->HideFilterList();
  else UIPopupBase::HandleBackButton();
}

// ---- the list of cars

void GarageGridPopup::ShowFilterControl() {
  m_FilterControl->object->SetActive(AllowsTypeFiltering());
  m_FilterControl->UpdateFilters();
  m_FilterControl->SetActiveFilter(mSettings.InitialCarTypeFilter);
  m_FilterControl->FilterChanged.Add<&GarageGridPopup::OnCarTypeFilterChanged>(this);
}

bool GarageGridPopup::AllowsTypeFiltering() const {
  const bool allowsAllCars = !mSettings.CarFilter || dynamic_cast<const AnyCarFilter*>(mSettings.CarFilter.get());
  return mSettings.AllowTypeFilteringOverride.value_or(allowsAllCars);
}

// Combines the restrictions of the race with the type that the player has chosen.
CompoundAllCarFilter GarageGridPopup::MakeFilter() const {
  CompoundAllCarFilter filter;
  if (mSettings.CarFilter) filter.Filters.push_back(mSettings.CarFilter);
  // If the race allows only one type of car, the player's own filter would merely empty the list.
  const bool allowsOneType = dynamic_cast<const TypeCarFilter*>(mSettings.CarFilter.get());
  if (AllowsTypeFiltering() && !allowsOneType)
    filter.Filters.push_back(std::make_shared<TypeCarFilter>(m_FilterControl->CurrentFilter()));
  return filter;
}

void GarageGridPopup::ApplyFilterAndRefresh() {
  const CompoundAllCarFilter filter = MakeFilter();
  GarageCarCollection collection{.CarOverrides = mSettings.CarOverrides};
  if (mSettings.CarList.empty()) DCar::FilterCars(filter, collection.CarList);
  else DCar::FilterCars(filter, mSettings.CarList, collection.CarList);

  std::vector<Row<DCar>> recommended;
  if (const Row<DRace> race = mSettings.RaceContext) {
    std::ranges::stable_sort(collection.CarList, std::greater(), [&](Row<DCar> car) { return race->GetCarScore(car); });
    race->GetRecommendedCars(collection.CarList, recommended, MaxRecommendedCars);
  }
  m_GridView->SetCarCollection(collection).SetRace(mSettings.RaceContext).SetRecommendedCars(recommended).Refresh();
}

// ---- the popup of a single car

void GarageGridPopup::SetUpCarPopup() {
  GarageCarPopupSettings& carPopup = m_GridView->GarageCarPoupSettings();
  carPopup.GarageViewData.AllowRace = bool(mSettings.RaceContext);
  carPopup.GarageViewData.SelectedRace = mSettings.RaceContext;
  carPopup.OnRaceCarSelected = To<&GarageGridPopup::OnCarSelectedForRace>(this);
}

void GarageGridPopup::OnCarSelectedForRace(Row<DCar> car) {
  mSettings.OnCarSelected(car);
  ClosePopup();  // no-op if the race is loading now: the game mode then keeps the popup open, see onCheckCanClose
}
