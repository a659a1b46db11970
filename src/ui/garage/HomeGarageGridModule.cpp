/*
 * Keeps the grid of cars in step with the filter control. When the tab opens, the filter changes
 * or the language changes, one method collects the cars that pass the current filter and hands
 * them to the grid with a sort function. The grid also reports when a car's popup opens and
 * closes, and the tab's canvas is switched off in between.
 */
#include "ui/garage/HomeGarageGridModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageGridFilterControl.h"
#include "ui/garage/GarageGridView.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(HomeGarageGridModule);

void HomeGarageGridModule::Declare(Declaration& d) {
  HomeScreenModule::Declare(d);
  FIELD(m_GridView);
  FIELD(m_FilterControl);
}

void HomeGarageGridModule::AtCreation() {
  HomeScreenModule::AtCreation();
  UIScreenManager::LanguageChanged.Add<&HomeGarageGridModule::ApplyCurrentCarFilters>(this);
  m_FilterControl->FilterChanged.Add<&HomeGarageGridModule::OnCarFilterChanged>(this);
  m_GridView->GarageCarPopupOpened = To<&HomeGarageGridModule::OnGarageOpened>(this);
  m_GridView->GarageCarPopupClosed = To<&HomeGarageGridModule::OnGarageClosed>(this);
}

void HomeGarageGridModule::HandleBackButton() { m_FilterControl->HideFilterList(); }

void HomeGarageGridModule::OnOpen() {
  HomeScreenModule::OnOpen();
  // The list is built from CurrentFilter, so the filters are brought up to date first.
  m_FilterControl->UpdateFilters();
  ApplyCurrentCarFilters();
  UI::Header::SetInfoPanelVisible(true);
  // The local Shared keeps the settings alive during Open, even if the cached ones are replaced
  // meanwhile.
  if (const Shared<GarageCarPopupSettings> settings = GarageCarPopup::cachedGarageCarPopupSettings) GarageCarPopup::Open(*settings);
}

void HomeGarageGridModule::ParseHistoryTag(const std::any& tag) {
  // Given a pointer, any_cast returns null for an empty tag or another type instead of throwing.
  const auto* car = std::any_cast<Row<DCar>>(&tag);
  // If OnOpen has opened a car's popup already, the tag is ignored.
  if (!car || !*car || GarageCarPopup::cachedGarageCarPopupSettings) return;
  m_FilterControl->SetActiveFilter(eCarType::None);  // another filter might hide the car
  m_GridView->OpenCar(*car);
}

void HomeGarageGridModule::ApplyCurrentCarFilters() {
  GarageCarCollection cars;
  DCar::FilterCars(m_FilterControl->CurrentFilter(), cars.CarList);
  m_GridView->SetCarCollection(std::move(cars)).SetSortFunction(&DCar::SortCars).Refresh();
}
