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

void GarageGridPopup::HandleBackButton() {
  if (m_FilterControl->IsFilterListOpen()) m_FilterControl->HideFilterList();
  else UIPopupBase::HandleBackButton();
}

void GarageGridPopup::AtCreation() {
  UIPopupBase::AtCreation();
  m_FilterControl->FilterChanged.Add<&GarageGridPopup::OnCarTypeFilterChanged>(this);
  m_GridView->GarageCarPopupOpened = To<&GarageGridPopup::OnGarageOpened>(this);
  m_GridView->GarageCarPopupClosed = To<&GarageGridPopup::OnGarageClosed>(this);
}

void GarageGridPopup::OpenWith(const std::any& argument, ClosedCallback /*unused, since the settings have one*/) {
  const auto& settings = std::any_cast<const GarageGridPopupSettings&>(argument);
  mSettings = settings;
  mSettings.OnClosed = nullptr;  // the base keeps the callback until the popup closes; a copy would keep its owner alive
  OnInitialise(settings.OnClosed);
  m_ButtonClose->object->SetActive(settings.CanClose);
  SetAllowModalClickToClose(settings.CanClose);

  GarageCarPopupSettings& carPopup = m_GridView->GarageCarPoupSettings();
  carPopup.GarageViewData.AllowRace = bool(settings.RaceContext);
  carPopup.GarageViewData.SelectedRace = settings.RaceContext;
  carPopup.OnRaceCarSelected = To<&GarageGridPopup::OnCarSelectedForRace>(this);

  m_FilterControl->object->SetActive(AllowsTypeFiltering());
  m_FilterControl->UpdateFilters();
  // SetActiveFilter refreshes the list if the filter changes.
  if (settings.InitialCarTypeFilter != m_FilterControl->CurrentFilter())
    m_FilterControl->SetActiveFilter(settings.InitialCarTypeFilter);
  else ApplyFilterAndRefresh();
  UI::Spinner::Hide();  // the caller may have shown the spinner while the cars were loading
}

bool GarageGridPopup::AllowsTypeFiltering() const {
  const bool allowsAllCars = !mSettings.CarFilter || dynamic_cast<const AnyCarFilter*>(mSettings.CarFilter.get());
  return mSettings.AllowTypeFilteringOverride.value_or(allowsAllCars);
}

void GarageGridPopup::ApplyFilterAndRefresh() {
  CompoundAllCarFilter filter;
  if (mSettings.CarFilter) filter.Filters.push_back(mSettings.CarFilter);
  // If the race allows only one type of car, the player's own filter would merely empty the list.
  const bool allowsOneType = dynamic_cast<const TypeCarFilter*>(mSettings.CarFilter.get());
  if (AllowsTypeFiltering() && !allowsOneType)
    filter.Filters.push_back(std::make_shared<TypeCarFilter>(m_FilterControl->CurrentFilter()));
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

// Passes the chosen car to the game mode, which may keep this popup open while the race loads.
void GarageGridPopup::OnCarSelectedForRace(Row<DCar> car) {
  mSettings.OnCarSelected(car);
  ClosePopup();
}
